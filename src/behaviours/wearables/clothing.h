#pragma once
#include "behaviours/wearables/cloth_item.h"

// An outfit: folded while it lies about, and on a body drawn for its age and pose.
class KTEClothing : public KTEClothItem {
    COMPONENT(KTEClothing, KTEClothItem)

    enum class ClothStateType : int32_t { Standing = 0, Sitting = 1, Folded = 4 };
    using StateChange = Event<ClothStateType>;

    // How it looks on a body of some age. Either may be missing.
    struct StateObjects {
        RECORD(StateObjects)
        Ref<GameObject> standing, sitting;
        void Enable(const GameObject* target) const;  // that one alone; null: neither
        void HideAll() const { Enable(nullptr); }
        void ToSit() const;
        void ToStand() const;
    };

    static inline Event<KTEClothing*> ShouldSendAnalyticsEvent;  // a person has put it on, to be heard
    StateChange onChangedState;
    Delegate onSit, onStand, onSleep, onFolded, onHanged;

    bool babySize = false;           // for babies alone; otherwise for everybody else
    StateObjects adultSet;           // also for teenagers
    StateObjects childSet, babySet;  // a baby's looks the same sitting
    Ref<GameObject> folded;
    bool forceGlovesBack = false, forceShoesBack = false;  // gloves and shoes go behind it

    ClothStateType ClothState() const { return clothState; }
    const StateObjects& CurrentStateObjects() const { return Set(currentSet); }

    void ChangeState(ClothStateType state, bool forceUpdate = false);
    void ChangeToFolded();
    void ChangeToCharacter(KTECharacterController* character, bool resize);
    void ChangeToCharacter(KTECharacterMannequin* mannequin);
    void UpdateStateObjects(CharacterBodyType type);
    void HideAll() const;
    void AddToSocket(Object* sender, KTSocket* socket) { OnOverSocketRecieve(sender, socket); }

    static float GetScale(CharacterBodyType type, CharacterGender gender);  // of a body's pictures
    bool GetSizeFit(CharacterBodyType type) const;  // and there is a look for it
    bool Fits(const KTSocket* socket) const;        // the body there, if it is one
    bool ShouldIgnoreSocket(KTSocket* socket) { return Enabled() && !Fits(socket); }
    void ActAsPreview(KTSocket* socket, bool active) override;

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnOverSocketEnter(Object* sender, KTSocket* socket) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnRemovedFromSocket(Object* sender, KTSocket* socket) override;

  private:
    enum class BodySet { Adult, Child, Baby };
    static BodySet SetOf(CharacterBodyType body);
    const StateObjects& Set(BodySet set) const;
    void CharacterStateChanged(CharState state);
    void SortShoesAndGloves(KTSocket* socket, KTEClothing* outfit);
    void SetScale(float scale);
    Routine UpdateScale(float scale);
    void WidenPointerBox();
    void FitPointerBoxTo(CharacterBodyType type);  // of a mannequin
    void LeaveWearer();
    void ShowOriginalRenderers();

    RoutineHandle scaling;
    ClothStateType clothState = ClothStateType::Standing;
    BodySet currentSet = BodySet::Adult;
};
ENUM(KTEClothing::ClothStateType, Standing, Sitting, Folded)
