#pragma once
#include "behaviours/wearables/cloth_item.h"

// An outfit: folded while it lies about, and on a body drawn for its age and pose.
class KTEClothing : public KTEClothItem {
    COMPONENT(KTEClothing, KTEClothItem)

    enum class ClothStateType : int32_t { Standing = 0, Sitting = 1, Folded = 4 };
    using StateChange = Event<ClothStateType>;

    // The looks of an outfit on bodies of one age. Each can be null.
    struct StateObjects {
        RECORD(StateObjects)
        Ref<GameObject> standing, sitting;
        void Enable(const GameObject* target) const;  // shows only this look; null: none
        void HideAll() const { Enable(nullptr); }
        void ToSit() const;
        void ToStand() const;
    };

    static inline Event<KTEClothing*> ShouldSendAnalyticsEvent;  // a player has dressed a person in it
    StateChange onChangedState;
    Delegate onSit, onStand, onFolded;
    Delegate onSleep, onHanged;

    bool babySize = false;           // true: only for babies; false: for all others
    StateObjects adultSet;           // also for teenagers
    StateObjects childSet, babySet;  // babies look the same when they sit
    Ref<GameObject> folded;
    bool forceGlovesBack = false, forceShoesBack = false;  // are drawn behind the outfit
    bool hasLookOfRole = false;                            // a KTEPolyInteractive shows it on a body

    const StateObjects& CurrentStateObjects() const { return Set(currentSet); }

    void ChangeState(ClothStateType state, bool forceUpdate = false);
    void ChangeToFolded();
    void ChangeToCharacter(KTECharacterController* character, bool resize);
    void ChangeToCharacter(KTECharacterMannequin* mannequin);
    void UpdateStateObjects(CharacterBodyType type);
    void HideAll();

    static float GetScale(CharacterBodyType type, CharacterGender gender);  // the scale of a body's pictures
    bool GetSizeFit(CharacterBodyType type) const;                          // size and look fit this body
    bool Fits(const KTSocket* socket) const;  // true if it fits the body there, or no body is there
    bool ShouldIgnoreSocket(KTSocket* socket) { return Enabled() && !Fits(socket); }
    void ActAsPreview(KTSocket* socket, bool active) override;

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnPointerDown(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnOverSocketEnter(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket* socket) override;

    // ---- Partners call these.
    ClothStateType ClothState() const { return clothState; }
    void AddToSocket(KTSocket* socket) {
        if (socket) OnOverSocketRecieve(socket);
    }
    // These only raise the event, for example from an animation.
    void Folded() { onFolded(this); }
    void Sitting() { onSit(this); }
    void Standing() { onStand(this); }
    void Sleeping() { onSleep(this); }
    void Hanged() { onHanged(this); }

  private:
    enum class BodySet { Adult, Child, Baby };
    static BodySet SetOf(CharacterBodyType body);
    const StateObjects& Set(BodySet set) const;
    void CharacterStateChanged();
    void SortShoesAndGloves(KTSocket* socket, KTEClothing* outfit);
    void SetScale(float scale);
    Routine UpdateScale(float scale);
    void WidenPointerBox();
    void FitPointerBoxTo(CharacterBodyType type);  // for an outfit on a mannequin
    void LeaveWearer();
    void ShowOriginalRenderers();

    RoutineHandle scaling;
    ClothStateType clothState = ClothStateType::Standing;
    BodySet currentSet = BodySet::Adult;
};
ENUM(KTEClothing::ClothStateType, Standing, Sitting, Folded)
