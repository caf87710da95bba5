#include "behaviours/food/food_item.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/animator.h"
#include "engine/object/unused_fields.h"

namespace {

// A toaster. Fingers can't take the slices until they pop up.
class KTEToaster : public KTBehaviour {
    COMPONENT(KTEToaster, KTBehaviour)
    Ref<AudioClip> toasterOn;
    std::string animName;  // the animation; it calls ChangeStates when the slices pop up

    void BeforeSave() override {  // after a restart the toasting wouldn't end
        CancelAfter(&Self::PlayAnimation);
        if (isToasting) ChangeStates();
    }

    void StartAnimation() {
        CancelAfter(&Self::PlayAnimation);
        SetToasting(true);
        After(5, &Self::PlayAnimation);
    }

    void CancelAnimation() {
        CancelAfter(&Self::PlayAnimation);
        SetToasting(false);
    }

    void ChangeStates();
    void PlayOffSound() {}  // animations of partners call it

  private:
    void PlayAnimation() {
        if (auto toasting = Within<Animator>()) toasting->Play(animName);
        PlaySound(toasterOn);
    }

    void SetToasting(bool toasting);
    bool isToasting = false;
    TouchLock lock;  // keeps fingers away from the slices
};
DESCRIBE_WITH_UNUSED(KTEToaster, UNUSED_FIELD(Ref<AudioClip>, toasterOff), toasterOn, animName).NotSaved();
METHODS(KTEToaster, ChangeStates, PlayOffSound, StartAnimation, CancelAnimation);

// A slice of bread that can be toasted as long as nobody has bitten it.
class KTEToast : public KTInteractive {
    COMPONENT(KTEToast, KTInteractive)
    List<Ref<Sprite>> toastedStates;  // from whole to the last bite
    Ref<Sprite> rawBite;              // the bite on cutlery, before the slice is toasted; usually its foodSprite
    KTSocketTag toastSocket;          // the socket in the toaster
    bool canBetoasted = false;

    void Start() override { Listen(Get<KTEFoodItem>()->OnReset, &Self::HandleReset); }
    void OnOverSocketRecieve(KTSocket* socket) override {
        auto toaster = ToasterOf(socket);
        if (!toaster) return;
        auto food = Get<KTEFoodItem>();
        canBetoasted = food->currentState + 1 == food->StateCount();
        if (!canBetoasted)
            socket->Discard(Draggable());
        else if (Draggable()->IsGrowingBack())
            ListenOnce(socket->OnGrownBack, &Self::HandleGrownBack);
        else if (!KTSocket::isQuiet || !IsToasted())  // after a restart the slice has been toasted already
            toaster->StartAnimation();
    }

    void OnRemovedFromSocket(KTSocket* socket) override {
        if (auto toaster = ToasterOf(socket)) toaster->CancelAnimation();
    }

    void ChangeSprites() {
        auto food = Get<KTEFoodItem>();
        if (!rawBite) rawBite = food->foodSprite;
        auto looks = food->foodSprites;
        std::copy_n(toastedStates.begin(), std::min(looks.size(), toastedStates.size()), looks.begin());
        if (!toastedStates.empty()) food->foodSprite = toastedStates[0];
        food->ChangeLooks(looks);
    }

  private:
    void HandleReset() {
        if (rawBite) Get<KTEFoodItem>()->foodSprite = rawBite;
    }
    void HandleGrownBack() {
        if (auto socket = Draggable()->CurrentSocketParent()) OnOverSocketRecieve(socket.get());
    }
    bool IsToasted() const { return !toastedStates.empty() && Get<KTEFoodItem>()->foodSprite == toastedStates[0]; }
    Ref<KTEToaster> ToasterOf(KTSocket* socket) const {  // null: the socket isn't in a toaster
        return socket->socketTag == toastSocket.socketTag ? socket->Above<KTEToaster>() : nullptr;
    }
};
DESCRIBE_WITH_UNUSED(KTEToast, toastedStates, rawBite, UNUSED_FIELD(std::string, animationName), toastSocket,
                     canBetoasted)
    .NotSaved();
METHODS(KTEToast, ChangeSprites);

void KTEToaster::SetToasting(bool toasting) {
    isToasting = toasting;
    lock.Open();
    if (!toasting) return;
    for (auto* slice : gameObject->AllWithin<KTEToast>()) lock.Close(slice);
}

void KTEToaster::ChangeStates() {
    for (auto* slice : gameObject->AllWithin<KTEToast>())
        if (!slice->Get<KTDraggableObject>()->IsGrowingBack()) slice->ChangeSprites();
    SetToasting(false);
}

}  // namespace
