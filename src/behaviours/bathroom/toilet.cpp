#include "behaviours/bathroom/toilet_brush.h"
#include "behaviours/bathroom/toilet_paper.h"
#include "behaviours/characters/character.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/math/random.h"

namespace {

// A toilet with a lid. A person on it is heard now and then. It flushes when the person gets up, or falls off because
// the lid closes. A brush moves up and down in the bowl.
class KTCToilet : public KTBehaviour {
    COMPONENT(KTCToilet, KTBehaviour)
    RComponent rbutton;                         // the animator of its button, which has the state "flush"
    List<RGameObject> seat;                     // pictures of the lid, from open to closed
    Ref<AudioClip> upSound, downSound;          // as the lid begins to close, and to open
    Ref<AudioClip> flushSound, sound;           // of the water, and of the person who sits there
    Ref<KTSocket> toiletSocket, sitSocket;      // the bowl and the seat
    Ref<KTClickableObject> button, seatButton;  // flushes; moves the lid
    float minY = 0, maxY = 0;                   // between which heights the brush moves
    int sortingOffset = 0;                      // sorting orders from the seat back to the brush
    SpriteLayer sortingLayer{};
    bool isClosed = false;

    void Start() override {
        if (toiletSocket)
            Listen(toiletSocket->OnBeforeReceivedObject, &Self::HandleRecieve);
        else
            LogMissing("toilet socket");
        if (sitSocket) {
            Listen(sitSocket->OnBeforeReceivedObject, &Self::HandleSit);
            Listen(sitSocket->OnRemovedObject, &Self::HandleRemove);
            Listen(sitSocket->OnDraggableHoldOverMe, &Self::HandleHold);
            Listen(sitSocket->OnDraggableExitOverMe, &Self::HandleExit);
        } else {
            LogMissing("toiletseat socket");
        }
        if (seatButton)
            Listen(seatButton->OnPointerUp, &Self::HandleSeatClick);
        else
            LogMissing("toilet button");
        if (button)
            Listen(button->OnPointerUp, &Self::PlayFlush);
        else
            LogMissing("toilet flush button");
        SetSeat(!isClosed);
    }

  private:
    void LogMissing(const std::string& part) { LogWarning("TOILET == no " + part, this); }

    void SetLidTouchable(bool touchable) {
        if (seatButton) seatButton->SetColliders(touchable);
    }

    void SetSeat(bool open) { StartRoutine(YSetSeat(open)); }
    void HandleSeatClick() {
        SetSeat(isClosed);
        isClosed = !isClosed;
    }

    Routine YSetSeat(bool open) {
        SetLidTouchable(false);
        PlaySoundHere(open ? downSound : upSound);
        for (size_t i = 0; i < seat.size(); ++i) {
            co_await Seconds(0.1f);
            size_t seen = open ? seat.size() - 1 - i : i;
            for (size_t look = 0; look < seat.size(); ++look) SetShown(seat[look], look == seen);
        }
        if (sitSocket) sitSocket->SetColliders(open);
        if (!open) {
            co_await FrameEnd();
            PushOff();
        }
        if (toiletSocket) toiletSocket->SetColliders(open);
        co_await Seconds(0.1f);
        bool isTaken = sitSocket && sitSocket->Count() > 0;
        SetLidTouchable(!isTaken);
    }

    void PushOff() {
        auto sitting = sitSocket ? sitSocket->FirstChild() : nullptr;
        if (!sitting) return;
        sitSocket->Discard(sitting);
        if (auto person = sitting->Get<KTECharacterController>()) person->ChangeToStanding();
    }

    // The lid stays up as long as somebody sits there.
    void HandleSit() {
        SetLidTouchable(false);
        CancelAfter(&Self::PlaySound);
        Every(float(3 + Random::Index(4)), float(3 + Random::Index(4)), &Self::PlaySound);
    }

    void PlaySound() { PlaySoundHere(sound); }
    void HandleRemove() {
        CancelAfter(&Self::PlaySound);
        SetLidTouchable(true);
        PlayFlush();
    }

    void PlayFlush() {
        PlaySoundHere(flushSound);
        if (auto animator = rbutton.GetTarget<Animator>()) animator->Play("flush");
    }

    void HandleRecieve(KTDraggableObject* thing) {
        int order = sitSocket ? sitSocket->SortingOrder() : 0;
        thing->UpdateSorting(order - 2, SpriteLayer::S_INTERACTIVE);
    }

    void HandleHold(KTDraggableObject* brush) {
        if (!IsToiletBrush(brush)) return;
        Scrub(brush, sitSocket, minY, maxY);
        brush->UpdateSorting(sitSocket->SortingOrder() - sortingOffset, sortingLayer);
    }

    void HandleExit(KTDraggableObject* brush) {
        if (IsToiletBrush(brush)) TakeOutOfBowl(brush);
    }
};
DESCRIBE(KTCToilet, rbutton, seat, upSound, downSound, flushSound, sound, toiletSocket, sitSocket, button, seatButton,
         minY, maxY, sortingOffset, sortingLayer, isClosed);
METHODS(KTCToilet, SetSeat, PlayFlush, PlaySound);

}  // namespace
