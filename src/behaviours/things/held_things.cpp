#include "behaviours/characters/character.h"
#include "behaviours/characters/hands.h"
#include "core/game/debug_log.h"

// Things that are held in a way of their own.
namespace {

// A thing that needs both hands: while one hand holds it, the other hand is empty and closed.
class KTETwoHandObject : public KTInteractive {
    COMPONENT(KTETwoHandObject, KTInteractive)
    void OnOverSocketRecieve(Object*, KTSocket* socket) override { SetHandOpen(OtherHand(socket), false, this); }
    void OnRemovedFromSocket(Object*, KTSocket* socket) override { SetHandOpen(OtherHand(socket), true, this); }

  private:
    static Ref<KTSocket> OtherHand(KTSocket* hand) {
        auto person = hand->Above<KTECharacterController>();
        if (!person) return nullptr;
        auto& hands = person->socketData;
        return hand == hands.leftHand ? hands.rightHand : hand == hands.rightHand ? hands.leftHand : nullptr;
    }
};
DESCRIBE(KTETwoHandObject)
.NotSaved();

// A thing that shows another object while a finger holds it.
class KTEOnHoldObject : public KTInteractive {
    COMPONENT(KTEOnHoldObject, KTInteractive)
    Ref<GameObject> myObject;

    void Start() override {
        if (myObject) {
            myObject->SetActive(false);
            return;
        }
        KTCDebugLogDisplayer::OwnPrinter(GetName() + "KTEOnHoldObject has no myObject!", this);
        SetEnabled(false);
    }

    void OnPointerDown(Object*, Vector2) override { myObject->SetActive(true); }
    void OnPointerUp(Object*, Vector2) override { myObject->SetActive(false); }
};
DESCRIBE(KTEOnHoldObject, myObject)
.NotSaved();

// A picture for the wall. While a finger drags it, it bumps into nothing.
class KTEWallPicture : public KTInteractive {
    COMPONENT(KTEWallPicture, KTInteractive)
    void OnPointerDrag(Object*, Vector2) override { Draggable()->Physics()->SetSimulated(false); }
};
DESCRIBE(KTEWallPicture)
.NotSaved();

}  // namespace
