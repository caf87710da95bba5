#pragma once
#include "behaviours/characters/character.h"

// A plaster cast, for one foot. The other one keeps its shoe.
class KTELegCast : public KTInteractive, public IWearable {
    COMPONENT(KTELegCast, KTInteractive)

    // Degrees that are added to the foot's rotation in the layout.
    float leftRotationStanding = 0, rightRotationStanding = 0, leftRotationSitting = 0, rightRotationSitting = 0;
    bool left = false;  // which foot it is on

    bool IsOnFoot() const { return bool(shoesSocket); }
    Ref<SpriteRenderer> GetRenderer();  // the picture that is mirrored on a right foot
    void SetRenderer(Ref<SpriteRenderer> renderer) { spriteRenderer = std::move(renderer); }

    void Start() override;
    void OnOverSocketEnter(KTSocket* socket) override;
    void OnOverSocketDrag(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket* socket) override;

  private:
    void MoveToLeg(KTSocket* shoes);
    float RotationIn(CharState pose) const;
    void SetVisuals();
    void ToggleShoes(const Ref<KTSocket>& shoes);
    void ChangeState() { SetVisuals(); }

    Ref<SpriteRenderer> spriteRenderer;  // null: the main picture
    Ref<KTSocket> shoesSocket;           // of the wearer, also on a preview; null: not worn
    Ref<KTELegCast> preview;
    Ref<GameObject> grip;  // a finger can pull it off again
    RoutineHandle fade;
};
