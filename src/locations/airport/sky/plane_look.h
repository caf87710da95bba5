#pragma once
#include "core/script.h"

// The base of all that shows the town's aircraft: pictures of it, and the screens that change its look.
class PlanePicture : public KTBehaviour {
    COMPONENT(PlanePicture, KTBehaviour)
    virtual void ShowLook(Color paint, int sticker) = 0;  // sticker 0: none
    virtual bool FollowsTown() const { return true; }     // it has the look of the town's aircraft

  protected:
    PlanePicture() = default;
};

// Keeps the paint and the sticker of the town's aircraft. They are saved with the room that has this component.
class KTCAirportPlaneSkinSaver : public KTBehaviour {
    COMPONENT(KTCAirportPlaneSkinSaver, KTBehaviour)
    static Ref<KTCAirportPlaneSkinSaver> Instance;  // null in a town without such a room

    Color paintColor = kWhite;
    int stickerIndex = 0;  // 0: none

    // These change the aircraft in every room.
    void SetColor(Color color);
    void SetSticker(int index);

    void Awake() override { Instance = this; }
    void WhenLoaded() override { ShowEverywhere(); }

  private:
    void ShowEverywhere() const;
};

// An aircraft that can be painted. All children of the painted picture are stickers. It keeps the look that it has; but
// with followsTown, in a town with a KTCAirportPlaneSkinSaver, it has the same paint and sticker in every room.
class KTCAirportForwardPlanePimps : public PlanePicture {
    COMPONENT(KTCAirportForwardPlanePimps, PlanePicture)

    RGameObject rPaintablePlane;
    bool followsTown = false;
    // The look when the town was saved last:
    Color planeColor = kWhite;
    List<Ref<GameObject>> stickerGos;
    List<Flag> stickers;  // for each of stickerGos, whether it is shown; empty: never saved

    Color Paint() const;
    List<Ref<GameObject>> Stickers() const;
    void ShowPaint(Color color);
    void ShowLook(Color paint, int sticker) override;  // in this room only
    bool FollowsTown() const override { return followsTown && KTCAirportPlaneSkinSaver::Instance; }
    void ShowTownLook();  // if it follows the town

    void Start() override;
    void BeforeSave() override;
};
