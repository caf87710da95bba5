#pragma once
#include "behaviours/characters/character.h"

// A plaster cast, for one foot. The other one keeps its shoe.
class KTELegCast : public KTInteractive, public IWearable {
    COMPONENT(KTELegCast, KTInteractive)

    // Degrees, added to what the layout says of the foot.
    float leftRotationStanding = 0, rightRotationStanding = 0, leftRotationSitting = 0, rightRotationSitting = 0;
    bool left = false;  // which foot it is on

    bool IsOnFoot() const { return bool(feet); }

    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnOverSocketUp(Object* sender, KTSocket* socket) override;
    void OnOverSocketEnter(Object* sender, KTSocket* socket) override;
    void OnOverSocketDrag(Object* sender, KTSocket* socket) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnRemovedFromSocket(Object* sender, KTSocket* socket) override;

  private:
    void MoveToLeg(KTSocket* shoes);
    void SetVisuals();
    void ToggleShoes(const Ref<KTSocket>& shoes);
    void StartFade(float alpha);
    void ChangeState(CharState) { SetVisuals(); }

    Ref<KTSocket> feet;        // the place for shoes of whoever has it on, or would have
    Ref<KTSocket> keepsShoes;  // while the cast is let go there
    Ref<KTELegCast> preview;
    Ref<GameObject> grip;  // a finger can pull it off again
    RoutineHandle fade;
};
