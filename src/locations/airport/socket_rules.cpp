#include "behaviours/characters/character.h"
#include "core/game/debug_log.h"
#include "core/objects/spawners.h"
#include "core/objects/touch_lock.h"

// Rules for sockets: how things lie in them, which things they take, and which things must leave when others come.
namespace {

// Turns the picture of the thing in the socket.
class KTCAirportRotateInSocket : public KTResponse {
    COMPONENT(KTCAirportRotateInSocket, KTResponse)
    float rotation = 0;
    bool beforeReceive = false;  // true: already on the way to the thing's place

    void OnBeforeReceivedObject(Object*, KTDraggableObject* thing) override {
        if (beforeReceive) thing->Sprites()->SetLocalRotation(rotation);
    }

    void OnReceivedObject(Object*, KTDraggableObject* thing) override {
        if (!beforeReceive) thing->Sprites()->SetLocalRotation(rotation);
    }

    void OnRemovedObject(Object*, KTDraggableObject* thing) override { thing->Sprites()->SetLocalRotation(0); }
};
DESCRIBE(KTCAirportRotateInSocket, rotation, beforeReceive)
.NotSaved();

// Turns each thing by the angle for its name. If several names fit, the last one counts; if none fits, it is refused.
class KTCAirportRotateInSocketByName : public KTResponse {
    COMPONENT(KTCAirportRotateInSocketByName, KTResponse)
    std::vector<std::string> namesList;
    std::vector<float> rotateList;  // in the same order

    bool Refuses(KTDraggableObject* thing) override { return !AngleOf(thing); }
    void OnReceivedObject(Object*, KTDraggableObject* thing) override {
        if (auto* angle = AngleOf(thing)) thing->SetWorldRotation(*angle);
    }

  private:
    const float* AngleOf(const KTDraggableObject* thing) const {
        for (size_t i = std::min(namesList.size(), rotateList.size()); i-- > 0;)
            if (NameContains(thing, namesList[i])) return &rotateList[i];
        return nullptr;
    }
};
DESCRIBE(KTCAirportRotateInSocketByName, namesList, rotateList);

// Takes only things with one of these names. If there are no names, it takes everything.
class KTCAirportFakeSocketTag : public KTResponse {
    COMPONENT(KTCAirportFakeSocketTag, KTResponse)
    std::string Tooltip = "Make sure to only use lower case names in the 'names' array!";
    std::vector<std::string> names;

    bool Refuses(KTDraggableObject* thing) override {
        return !names.empty() && std::none_of(names.begin(), names.end(),
                                              [&](auto& name) { return NameContains(thing, name, Letters::AnyCase); });
    }
};
DESCRIBE(KTCAirportFakeSocketTag, Tooltip, names);

// Things with this name can have any size. All other things must be smaller than the socket.
class KTCAirportOnBeforeReceiveByName : public KTResponse {
    COMPONENT(KTCAirportOnBeforeReceiveByName, KTResponse)
    std::string nameToReceive;

    void WhenLoaded() override { SetStrict(false); }
    void OnDraggableEnterOverMe(Object*, KTDraggableObject* thing, Vector2) override {
        SetStrict(!NameContains(thing, nameToReceive, Letters::AnyCase));
    }

    void OnDraggableExitOverMe(Object*, KTDraggableObject*, Vector2) override { SetStrict(false); }

  private:
    void SetStrict(bool on) { Socket()->RemoveIfDraggableIsBigger = on; }
};
DESCRIBE(KTCAirportOnBeforeReceiveByName, nameToReceive);

// One thing belongs to this socket. Wherever this thing is let go, it comes back.
class KTCAirportBindToSocket : public KTBehaviour {
    COMPONENT(KTCAirportBindToSocket, KTBehaviour)
    Ref<KTDraggableObject> bindedItem;

    void WhenLoaded() override {
        if (bindedItem) Listen(bindedItem->OnPointerUp, &Self::HandleBindedItemRecovery);
    }

    void BeforeSave() override { HandleBindedItemRecovery(); }

  private:
    void HandleBindedItemRecovery() {
        auto home = Get<KTSocket>();
        if (!bindedItem || home->Contains(bindedItem)) return;
        if (bindedItem->HaveASocketParent()) bindedItem->CurrentSocketParent()->Remove(bindedItem);
        bindedItem->StopFalling();
        home->Receive(bindedItem);
    }
};
DESCRIBE(KTCAirportBindToSocket, bindedItem);

// A seat on which people drop some of the things that they wear or hold. While they sit, they can't take new ones.
class KTCAirportDiscardSockets : public KTResponse {
    COMPONENT(KTCAirportDiscardSockets, KTResponse)
    bool hat = false, mask = false, glasses = false, leftHand = false, rightHand = false, leftGlove = false,
         rightGlove = false, accessory = false;

    void WhenLoaded() override {
        if (auto sitting = Socket()->FirstChild(); sitting && !lock) Discard(sitting);
    }

    void OnBeforeReceivedObject(Object*, KTDraggableObject* thing) override { Discard(thing); }
    void OnRemovedObject(Object*, KTDraggableObject*) override { lock.Open(); }

  private:
    void Discard(KTDraggableObject* thing) {
        auto ktc = thing->Get<KTECharacterController>();
        if (!ktc) return;
        auto& on = ktc->socketData;
        const std::pair<bool, Ref<KTSocket>> all[] = {
            {leftHand, on.leftHand},  {rightHand, on.rightHand}, {leftGlove, on.gloveLeft}, {rightGlove, on.gloveRight},
            {accessory, on.accesory}, {mask, on.mask},           {glasses, on.glasses},     {hat, on.hat}};
        for (auto& [isMeant, socket] : all) {
            if (!isMeant || !socket) continue;
            socket->DiscardAll();
            lock.Close(socket);
        }
    }

    TouchLock lock;
};
DESCRIBE(KTCAirportDiscardSockets, hat, mask, glasses, leftHand, rightHand, leftGlove, rightGlove, accessory);

// People who come into this socket lose their flippers.
class KTCRemoceScubaShoes : public KTResponse {
    COMPONENT(KTCRemoceScubaShoes, KTResponse)
    void OnReceivedObject(Object*, KTDraggableObject* thing) override {
        auto ktc = thing->Get<KTECharacterController>();
        auto shoes = ktc ? ktc->socketData.shoes : nullptr;
        if (shoes && NameContains(shoes->FirstChild(), "scuba", Letters::AnyCase)) shoes->DiscardAll();
    }
};
DESCRIBE(KTCRemoceScubaShoes);

// Only the newest thing of a spawner stays in its place. The older ones fall down.
class KTCAirportDiscardLast : public KTBehaviour {
    COMPONENT(KTCAirportDiscardLast, KTBehaviour)
    void WhenLoaded() override {
        if (auto spawner = Get<KTSpawnerBase>())
            return Listen(spawner->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned);
        KTCDebugLogDisplayer::OwnPrinter(Describe() + " spawner not found.", this);
    }

  private:
    void Spawner_OnDraggableSpawned(Object*, KTDraggableObject* newest) {
        auto* place = newest->transform->Parent();
        if (!place) return;
        auto socket = place->gameObject->Get<KTSocket>();
        for (auto* child : place->Children()) {
            auto old = child->Get<KTDraggableObject>();
            if (!old || old == newest) continue;
            socket ? socket->Discard(old) : old->BeginDrop();
        }
    }
};
DESCRIBE(KTCAirportDiscardLast);

}  // namespace
