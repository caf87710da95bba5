#pragma once
#include "core/objects/clickable.h"
#include "engine/animate/animator.h"
#include "engine/draw/camera.h"
#include "ui/glow.h"

struct RoomInformations;

// The hearts bar in the corner of the view: it shows the hearts for the next gift. A tap opens it for a moment. With
// enough hearts it glows, and a tap opens the gift screen.
class KTHeartsUI : public KTBehaviour {
    COMPONENT(KTHeartsUI, KTBehaviour)
    static constexpr int heartsRequiredForGift = 7;
    static inline Ref<KTHeartsUI> Instance;

    float showOffset = 1;                // distance of the open panel from the corner
    float leastWidth = 0;                // on a narrower screen the bar becomes smaller, as the buttons of a Canvas
    Ref<SpriteRenderer> boundsRenderer;  // the panel
    List<Ref<SpriteRenderer>> Hearts;    // in the order in which they fill
    Ref<Animator> glow;                  // with the states "Rest" and "Glow"; may be null

    void OpenHeartBar();
    void CloseHeartBar();
    bool IsBarShown() const { return isBarShown; }  // in the corner; without it no heart counts
    Ref<Transform> GetNextPosition() const;         // the place to which the next heart flies

    void Awake() override;
    void OnEnable() override;
    void Start() override;
    void LateUpdate() override;

  private:
    void HandleClicked();
    void HandleOnHeartsChaged(int value);
    void ShowHearts(int value);
    void RoomChanged(RoomInformations* room);
    void onAfterLoad();
    void SetGlowing(bool on);
    void SetBarShown(bool value);
    void SetOpen(bool open);
    Routine YSlide(bool open);

    Ref<Camera> gameCamera;
    RoutineHandle sliding;
    bool isBarShown = false, isBarOpened = false;
    int lastHeartCount = -1;
};
