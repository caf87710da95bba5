#include "behaviours/play/floating_balloon.h"

#include "behaviours/things/data_holder.h"
#include "engine/animate/tween.h"

DESCRIBE(FloatingBalloon).NotSaved();

bool FloatingBalloon::IsOfKind(const KTDraggableObject* thing, int kind) {
    auto data = GetFrom<KTEDataHolder>(thing);
    return data && data->ints == kind;
}

void FloatingBalloon::AddTo(KTDraggableObject* balloon) {
    if (!balloon->Get<FloatingBalloon>()) balloon->gameObject->Add<FloatingBalloon>()->isForToday = true;
}

void FloatingBalloon::LetRise(KTDraggableObject* balloon, float lift) {
    auto physics = balloon->Physics();
    physics->SwitchOn();
    physics->SupportCollider()->SetEnabled(false);  // so that it passes shelves and lamps
    physics->SetKinematic(false);
    physics->Body2D()->SetGravityScale(-lift);
}

void FloatingBalloon::Resize(KTDraggableObject* balloon, float size) {
    constexpr float kStringLength = 1.5f;  // of a full balloon
    Tween::Stop(balloon);                  // else it goes on growing in the next hand
    balloon->SetScale({size, size});
    using Tag = KTTagsDefinitions::DefaultSocketTags;
    for (auto& tag : balloon->socketTags) {
        if (tag.socketTag.IsEqual(Tag::CharLeftHand) || tag.socketTag.IsEqual(Tag::CharRightHand))
            tag.offset = {0, kStringLength * size};
    }
}

void FloatingBalloon::Start() {
    Listen(Draggable()->OnEndResetRotation, &Self::KeepSize);
    bool wasFloating = !Draggable()->Physics()->Kinematic();  // when the town was saved
    if (wasFloating && !Draggable()->CurrentSocketParent()) OnAir();
}

void FloatingBalloon::BeforeSave() {
    if (Draggable()->CurrentSocketParent()) return;
    if (!isForToday) {
        bool rises = Draggable()->Physics()->Body2D()->GravityScale() < 0;
        if (rises) OnAir();  // a finger that lets it go only now has put it on the floor
        return;
    }
    Draggable()->Physics()->SwitchOn();
    Draggable()->Physics()->SetKinematic(true);  // or it would fall through the floor after a restart
}

void FloatingBalloon::OnAir() {
    if (Scale().x < 1 || Draggable()->Sprites()->Scale().x < 1) return;
    Draggable()->StopFalling();
    LetRise(Draggable());
}

void FloatingBalloon::Update() {
    constexpr float kOutOfSight = 15;
    bool isFree = !Draggable()->IsMoving() && !Draggable()->CurrentSocketParent();
    if (isFree && WorldPosition().y > kOutOfSight) Draggable()->DestroyMe();
}

// Things that leave a socket get their full size back, but only a blower may fill a balloon.
void FloatingBalloon::KeepSize() {
    if (!leavesSocketSmall) return;
    leavesSocketSmall = false;
    SetScale({kSmallScale, kSmallScale});
}
