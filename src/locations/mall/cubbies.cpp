#include "core/game/utilities.h"
#include "core/script.h"

// Shelves with a place for each thing.
namespace {

// Each thing has a place of its own, which is found by the thing's name. There the thing's parts can stand differently.
// Things without a place fall down.
class KTCMallSocketPositions : public KTResponse {
    COMPONENT(KTCMallSocketPositions, KTResponse)
    struct Item {
        RECORD(Item)
        std::string name;
        Ref<Transform> position;
        List<Item> childs;  // the parts
        Vector2 offset;     // of a part, when the thing is taken away
        Vector3 rotation;
    };
    List<Item> items;

    void WhenLoaded() override {  // for things that already stand at their places
        for (auto* thing : gameObject->AllWithin<KTDraggableObject>()) {
            if (thing->transform->Parent() != transform && FindItem(thing) && Socket()->CanRecieve(thing))
                Socket()->Receive(thing, KTSocket::Entrance::Silent);
        }
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        auto* item = FindItem(thing);
        if (!item || !item->position) {
            Socket()->Discard(thing);
            return;
        }
        KTUtilities::SetParent(thing, item->position.get());
        thing->SetLocalPosition({});
        thing->SetLocalRotation(0);
        ForEachPart(thing, *item, [](Transform* part, const Item& partItem) {
            if (!partItem.position) return;
            part->SetPosition(partItem.position->Position());
            part->SetLocalEuler(partItem.position->Euler());
        });
    }

    void OnRemovedObject(KTDraggableObject* thing) override {
        if (auto* item = FindItem(thing))
            ForEachPart(thing, *item, [](Transform* part, const Item& partItem) {
                part->SetLocalPosition(Vector3(partItem.offset, 0));
                part->SetEuler(partItem.rotation);
            });
    }

  private:
    const Item* FindItem(const KTDraggableObject* thing) const {
        for (auto& item : items)
            if (!item.name.empty() && item.name == thing->GetName()) return &item;
        return nullptr;
    }

    static void ForEachPart(KTDraggableObject* thing, const Item& item, void (*arrange)(Transform*, const Item&)) {
        for (auto& child : item.childs) {
            for (auto* part : thing->Sprites()->gameObject->AllWithin<SpriteRenderer>())
                if (part->GetName() == child.name) arrange(part->transform, child);
        }
    }
};
DESCRIBE(KTCMallSocketPositions::Item, name, position, childs, offset, rotation);
DESCRIBE(KTCMallSocketPositions, items);

}  // namespace
