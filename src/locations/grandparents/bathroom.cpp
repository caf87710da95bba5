#include "behaviours/animation/frame_animation.h"
#include "behaviours/bathroom/sink.h"
#include "behaviours/characters/character.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"

// The bathroom.
namespace {

// The place where a toy duck swims, while there is water in one of the tubs.
class KTEDuckSwimmingArea : public KTBehaviour {
    COMPONENT(KTEDuckSwimmingArea, KTBehaviour)
    List<RComponent> bathtub;

    void WhenLoaded() override {
        bool isFull = false;
        for (auto& tub : bathtub) {
            if (auto water = tub.GetTarget<KTEGrandparentsSinkController>()) {
                Listen(water->onFull, &Self::HandleFull);
                Listen(water->onEmptyingTub, &Self::HandleEmptyingTub);
                isFull |= water->scaleThis && water->scaleThis->LocalScale().y >= 1;  // the tub was saved full
            }
        }
        Get<KTSocket>()->SetCollider(isFull || Get<KTSocket>()->Count() > 0);
    }

  private:
    void HandleFull() { Get<KTSocket>()->SetCollider(true); }
    void HandleEmptyingTub() {
        Get<KTSocket>()->DiscardAll();
        Get<KTSocket>()->SetCollider(false);
    }
};
DESCRIBE(KTEDuckSwimmingArea, bathtub).NotSaved();

// A scale. Its needle jumps to the weight of the person on it.
class KTCBathroomScale : public KTResponse {
    COMPONENT(KTCBathroomScale, KTResponse)
    RComponent rRotateThis;
    // The weight comes from the identifier, so that everybody keeps the same weight, also after a restart.
    void OnReceivedObject(KTDraggableObject* person) override {
        TurnNeedle(std::abs(person->IdentifierID()) % 8 * 10 - 25);
    }

    void OnRemovedObject(KTDraggableObject*) override { TurnNeedle(0); }

  private:
    void TurnNeedle(float angle) {
        if (rRotateThis.IsAssigned()) Tween::RotateTo(rRotateThis.target, angle, 0.4f).Local().Ease(Ease::OutBack);
    }
};
DESCRIBE(KTCBathroomScale, rRotateThis);

// A toilet. While its lid is open it takes a person, trash or a brush, but only one of these at a time.
class KTCGrandparentsToilet : public KTInteractive {
    COMPONENT(KTCGrandparentsToilet, KTInteractive)
    RComponent rSittingSocket, rTrashSocket, rBrushSocket;
    std::string brushAnimation;

    void WhenLoaded() override {
        lid = Within<KTEClickObjectAnimation>();
        Listen(lid->onStartAnimReached, &Self::UpdateSockets);
        Listen(lid->onEndAnimReached, &Self::UpdateSockets);
        for (auto* reference : {&rSittingSocket, &rTrashSocket, &rBrushSocket}) {
            auto socket = reference->GetTarget<KTSocket>();
            Listen(socket->OnReceivedObject, &Self::HandleReceived);
            Listen(socket->OnRemovedObject, &Self::UpdateSockets);
        }
        rTrashSocket.GetTarget<KTSocket>()->draggableIgnoreInterogations.Add(this, &Self::RefusesFigures);
        UpdateSockets();
    }

  private:
    bool RefusesFigures(KTDraggableObject* guest) { return bool(guest->Get<Figure>()); }  // they sit down
    void HandleReceived(Object* sender) {
        auto brushes = rBrushSocket.GetTarget<KTSocket>();
        auto animator = brushes->Get<Animator>();
        if (sender == brushes && animator) animator->Play(brushAnimation);
        UpdateSockets();
    }

    void UpdateSockets() {
        bool isOpen = lid->IsAtEnd();
        auto seat = rSittingSocket.GetTarget<KTSocket>();
        auto bowl = rTrashSocket.GetTarget<KTSocket>();
        auto brushes = rBrushSocket.GetTarget<KTSocket>();
        bool isUsed = seat->Count() || brushes->Count();
        for (auto& socket : {seat, bowl, brushes}) {
            if (!isOpen && socket->Count()) socket->DiscardAll();
            socket->SetCollider(isOpen && (!isUsed || socket->Count()));
        }
    }

    Ref<KTEClickObjectAnimation> lid;
};
DESCRIBE(KTCGrandparentsToilet, rSittingSocket, rTrashSocket, rBrushSocket, brushAnimation).NotSaved();

// The lid of a toilet. A tap opens and closes it while nobody sits there.
class KTCGrandparentsToiletCap : public KTInteractive {
    COMPONENT(KTCGrandparentsToiletCap, KTInteractive)
    Ref<KTSocket> sittingSocket;
    std::string open, close;  // the animator's states
    Ref<AudioClip> openSound, closeSound;
    Ref<GameObject> shutLook;  // hidden while the lid is open; without it, the lid is shut after every start

    void Start() override {
        if (!shutLook || shutLook->ActiveSelf()) return;
        isOpen = true;
        Get<Animator>()->Play(open);
    }

    void OnPointerDown(Vector2) override {
        if (sittingSocket && sittingSocket->Count()) return;
        isOpen = !isOpen;
        Get<Animator>()->Play(isOpen ? open : close);
        PlaySound(isOpen ? openSound : closeSound);
    }

  private:
    bool isOpen = false;
};
DESCRIBE(KTCGrandparentsToiletCap, sittingSocket, open, close, openSound, closeSound, shutLook).NotSaved();

}  // namespace
