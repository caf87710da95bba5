#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/utilities.h"
#include "engine/object/kept.h"
#include "locations/mall/click_sprite.h"

// Rules for the mall's sockets: which things they take, and how things stand in them.
namespace {

// Refuses people and things that have one of these scripts.
class KTCMallSocketIgnore : public KTResponse {
    COMPONENT(KTCMallSocketIgnore, KTResponse)
    std::vector<std::string> ignoreComponent;

    bool Refuses(KTDraggableObject* thing) override {
        for (auto* script : thing->gameObject->GetAll<Component>()) {
            for (auto& name : ignoreComponent)
                if (auto* type = Type::Find(name); type && script->GetType().Is(*type)) return true;
        }
        return false;
    }
};
DESCRIBE_WITH_KEPT(KTCMallSocketIgnore, KEPT(Ref<KTSocket>, socket), ignoreComponent);

// Takes only things that were below objectsParent at the first start, like the balls of a game. It remembers their
// identifiers, so that it knows them after a restart, wherever they lie.
class KTCMallDraggableFilter : public KTBehaviour {
    COMPONENT(KTCMallDraggableFilter, KTBehaviour)
    Ref<KTSocket> socket;
    Ref<Transform> objectsParent;
    std::vector<int> id;

    void Start() override {
        if (objectsParent)
            for (auto* thing : objectsParent->gameObject->AllBelow<KTDraggableObject>())
                if (!IsKnown(thing)) id.push_back(thing->IdentifierID());
        if (socket) socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreThis);
    }

  private:
    bool IsKnown(const KTDraggableObject* thing) const { return IsListed(id, thing->IdentifierID()); }
    bool IgnoreThis(KTDraggableObject* thing, Vector2) { return !IsKnown(thing); }
};
DESCRIBE(KTCMallDraggableFilter, socket, objectsParent, id);

// Takes only some kinds of pets.
class KTCMallPetFilter : public KTBehaviour {
    COMPONENT(KTCMallPetFilter, KTBehaviour)
    Ref<KTSocket> socket;
    std::vector<KTEPetController::PetBodyType> bodies;

    void Start() override {
        if (socket) socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreThis);
    }

  private:
    bool IgnoreThis(KTDraggableObject* thing, Vector2) {
        auto pet = thing->Get<KTEPetController>();
        return !pet || !IsListed(bodies, pet->bodyType);
    }
};
DESCRIBE(KTCMallPetFilter, socket, bodies);

// The drawing order depends on the person's body type, so that people of all sizes can be seen well.
class KTCMallSocketOrderByCharacter : public KTResponse {
    COMPONENT(KTCMallSocketOrderByCharacter, KTResponse)
    struct Item {
        RECORD(Item)
        CharacterBodyType body{};
        int order = 0;
    };
    int defaultOrder = 11;
    std::vector<Item> items;

    void OnReceivedObject(Object*, KTDraggableObject* thing) override {
        auto who = thing->Get<KTECharacterController>();
        auto same =
            std::find_if(items.begin(), items.end(), [&](auto& item) { return who && item.body == who->bodyType; });
        Socket()->SetSortingOrder(same == items.end() ? defaultOrder : same->order);
    }

    void OnRemovedObject(Object*, KTDraggableObject*) override { Socket()->SetSortingOrder(defaultOrder); }
};
DESCRIBE(KTCMallSocketOrderByCharacter::Item, body, order);
DESCRIBE(KTCMallSocketOrderByCharacter, defaultOrder, items);

// Has another drawing order while something is in the socket.
class KTCMallSocketSortOrder : public KTResponse {
    COMPONENT(KTCMallSocketSortOrder, KTResponse)
    int defaultSortOrder = 0, onReceiveSortOrder = 0;

    void WhenLoaded() override {
        if (Socket()->Count() > 0) Sort(onReceiveSortOrder);
    }

    void OnBeforeReceivedObject(Object*, KTDraggableObject*) override {
        if (Socket()->Count() == 0) Sort(onReceiveSortOrder);
    }

    void OnRemovedObject(Object*, KTDraggableObject*) override {
        if (Socket()->Count() == 0) Sort(defaultSortOrder);
    }

  private:
    void Sort(int order) {
        if (auto group = Get<SortingGroup>()) group->SetSortingOrder(order);
    }
};
DESCRIBE(KTCMallSocketSortOrder, defaultSortOrder, onReceiveSortOrder);

// Each thing has a place of its own, which is found by the thing's name. There the thing's parts can stand differently.
// Things without a place fall down.
class KTCMallSocketPositions : public KTResponse {
    COMPONENT(KTCMallSocketPositions, KTResponse)
    struct Item {
        RECORD(Item)
        std::string name;
        Ref<Transform> position;
        std::vector<Item> childs;  // the parts
        Vector2 offset;            // of a part, when the thing is taken away
        Vector3 rotation;
    };
    std::vector<Item> items;

    void WhenLoaded() override {  // for things that already stand at their places
        for (auto* thing : gameObject->AllBelow<KTDraggableObject>()) {
            if (thing->transform->Parent() != transform && Find(thing) && Socket()->CanRecieve(thing))
                Socket()->Receive(thing, thing->ContainsSocketTag(Socket()->socketTag), false);
        }
    }

    void OnReceivedObject(Object*, KTDraggableObject* thing) override {
        auto* item = Find(thing);
        if (!item || !item->position) {
            Socket()->Discard(thing);
            return;
        }
        KTUtilities::SetParent(thing, item->position.get());
        thing->SetLocalPosition({});
        thing->SetLocalRotation(0);
        EachPart(thing, *item, [](Transform* part, const Item& place) {
            part->SetPosition(place.position->Position());
            part->SetLocalEuler(place.position->Euler());
        });
    }

    void OnRemovedObject(Object*, KTDraggableObject* thing) override {
        if (auto* item = Find(thing))
            EachPart(thing, *item, [](Transform* part, const Item& place) {
                part->SetLocalPosition(Vector3(place.offset, 0));
                part->SetEuler(place.rotation);
            });
    }

  private:
    const Item* Find(const KTDraggableObject* thing) const {
        for (auto& item : items)
            if (!item.name.empty() && item.name == thing->GetName()) return &item;
        return nullptr;
    }

    static void EachPart(KTDraggableObject* thing, const Item& item, void (*place)(Transform*, const Item&)) {
        for (auto& child : item.childs) {
            for (auto* part : thing->Sprites()->gameObject->AllBelow<SpriteRenderer>())
                if (part->GetName() == child.name) place(part->transform, child);
        }
    }
};
DESCRIBE(KTCMallSocketPositions::Item, name, position, childs, offset, rotation);
DESCRIBE(KTCMallSocketPositions, items);

// Things in this socket lean.
class KTCMallReceivedRotation : public KTResponse {
    COMPONENT(KTCMallReceivedRotation, KTResponse)
    float rotation = 0;  // degrees

    void WhenLoaded() override {
        for (auto& thing : Socket()->DraggablesList()) StartRoutine(Turn(thing));
    }

    void OnReceivedObject(Object*, KTDraggableObject* thing) override { StartRoutine(Turn(thing)); }

  private:
    Routine Turn(Ref<KTDraggableObject> thing) {
        co_await FrameEnd();
        if (thing && Socket()->Contains(thing)) thing->SetLocalRotation(rotation);
    }
};
DESCRIBE(KTCMallReceivedRotation, rotation);

struct FirstReceiveItem {
    RECORD(FirstReceiveItem)
    std::string name;
    Vector2 localPosition;
};
DESCRIBE(FirstReceiveItem, name, localPosition);

// The first things that are put into this socket lie at fixed places, which depend on their names.
class KTCMallFirstReceive : public KTBehaviour {
    COMPONENT(KTCMallFirstReceive, KTBehaviour)
    int receivesToDestroy = 2;  // how many are still to come
    Ref<KTSocket> socket;
    std::vector<FirstReceiveItem> items;

    void WhenLoaded() override {
        if (socket) Listen(socket->OnReceivedObject, &Self::HandleReceived);
    }

  private:
    void HandleReceived(Object*, KTDraggableObject* thing) { StartRoutine(Place(thing)); }
    Routine Place(Ref<KTDraggableObject> thing) {
        co_await FrameEnd();
        if (receivesToDestroy <= 0) co_return;
        --receivesToDestroy;
        if (!thing || !socket->Contains(thing)) co_return;
        Vector2 place;
        for (auto& item : items)
            if (item.name == thing->GetName()) place = item.localPosition;
        thing->SetLocalPosition(place);
    }
};
DESCRIBE(KTCMallFirstReceive, receivesToDestroy, socket, items);

// A picture that taps can change only while something is in the socket. Without a thing it is the first picture again.
class KTCMallOnRemoveResetSprite : public KTBehaviour {
    COMPONENT(KTCMallOnRemoveResetSprite, KTBehaviour)
    RComponent rOnClickSprite;
    Ref<KTSocket> socket;

    void WhenLoaded() override {
        picture = rOnClickSprite.GetTarget<KTCMallOnClickSprite>();
        if (!picture || !socket) return;
        Listen(socket->OnReceivedObject, &Self::Arrange);
        Listen(socket->OnRemovedObject, &Self::Arrange);
        Arrange();
    }

  private:
    void Arrange() {
        bool isFull = socket->Count() > 0;
        picture->SetCollider(isFull);
        if (!isFull) picture->SetSprite(0);
    }

    Ref<KTCMallOnClickSprite> picture;
};
DESCRIBE(KTCMallOnRemoveResetSprite, rOnClickSprite, socket);

// A mask that covers the thing in the socket. It is drawn among the thing's pictures, just in front of the main one.
class KTCMallMaskOrder : public KTBehaviour {
    COMPONENT(KTCMallMaskOrder, KTBehaviour)
    enum class Position : int32_t { behind, between, front };
    Ref<KTSocket> socket;
    Ref<SpriteRenderer> mask;
    Ref<Transform> maskDefaultParent;

    void WhenLoaded() override {
        if (!socket || !mask) return;
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        Listen(socket->OnRemovedObject, &Self::TakeBack);
        if (auto thing = socket->FirstChild()) HandleReceived(this, thing);
    }

  private:
    void HandleReceived(Object*, KTDraggableObject* thing) {
        KTUtilities::SetParent(mask.get(), thing->Sprites().get());
        mask->SetSortingOrder(thing->Sprites()->MainSprite()->SortingOrder() + 1);
    }

    void TakeBack() { KTUtilities::SetParent(mask.get(), maskDefaultParent.get()); }
};
ENUM(KTCMallMaskOrder::Position, behind, between, front)
DESCRIBE_WITH_KEPT(KTCMallMaskOrder, socket, mask, maskDefaultParent, KEPT(Position, position));

}  // namespace
