#include "behaviours/containers/gift_box.h"
#include "behaviours/containers/tagged.h"
#include "behaviours/food/vessels.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/names.h"
#include "core/objects/spawners.h"
#include "engine/object/unused_fields.h"

// The place where presents are wrapped. Two wrapped presents are there from the start.
namespace {

// Puts a thing into a gift box, or into the socket of any other box, high above the room.
void PackInto(const Ref<KTDraggableObject>& box, const Ref<KTDraggableObject>& thing) {
    if (auto giftBox = box->Get<KTEMallGiftBox>()) {
        giftBox->Pack(thing.get());
        return;
    }
    constexpr Vector2 kOutOfSight(0, 100);
    box->canBeDestroyed = thing->canBeDestroyed;
    auto inside = box->Within<KTSocket>();
    if (inside && inside->Receive(thing.get(), KTSocket::Entrance::AtOnce)) thing->SetLocalPosition(kOutOfSight);
}

// Packs each thing that is put here into a gift box. It refuses flowers, wrapped presents, and things that carry other
// things.
class KTCWeddingGiftWrapper : public KTResponse {
    COMPONENT(KTCWeddingGiftWrapper, KTResponse)
    Ref<KTClickSpawner> spawner;  // of the boxes
    Ref<AudioClip> sound;
    List<std::string> gifts{"giftbox", "flower"};  // parts of the names of flowers and presents
    List<std::string> noGifts;                     // parts of other names that contain one of these

    void WhenLoaded() override { WrapWaitingThing(); }

    // It also refuses everything until somebody has taken away the last gift box.
    bool Refuses(KTDraggableObject* thing) override {
        return (spawner && spawner->spawnTarget->Within<KTDraggableObject>()) || IsCarrier(thing) || IsGift(thing) ||
               thing->Get<KTECup>() || thing->Within<KTSpawnerBase>(Inactive::Include) ||
               thing->Within<KTSocket>(Inactive::Include);
    }

    void OnReceivedObject(KTDraggableObject*) override { WrapWaitingThing(); }

  private:
    bool IsGift(const KTDraggableObject* thing) const {  // a wrapped present or a flower
        return NameContainsAny(thing, gifts) && !NameContainsAny(thing, noGifts);
    }

    // Wraps the thing that lies here. If every box is full, the thing waits until somebody has unwrapped one.
    void WrapWaitingThing() {
        constexpr float kLookAgain = 1;  // second
        CancelAfter(&Self::WrapWaitingThing);
        auto thing = Socket()->FirstChild();
        if (!thing || !spawner) return;
        if (spawner->AvailItemsCount() < 1 || !spawner->GenerateNewItem()) {
            After(kLookAgain, &Self::WrapWaitingThing);
            return;
        }
        PlaySoundHere(sound);
        Socket()->Remove(thing);
        auto box = spawner->SpawnedDraggable();
        PackInto(box, thing);
        if (!thing->CurrentSocketParent()) thing->BeginDrop();  // it has no place in this box
        List<KTEInstantiateParticleSystem*> sparkles;
        if (auto pictures = box->Sprites()) sparkles = pictures->gameObject->AllOwn<KTEInstantiateParticleSystem>();
        if (sparkles.empty()) sparkles = box->gameObject->AllOwn<KTEInstantiateParticleSystem>();
        for (auto* effect : sparkles) Effect(effect).Play();
    }
};
DESCRIBE_WITH_UNUSED(KTCWeddingGiftWrapper, spawner, sound, UNUSED_FIELD(bool, isWrapping), gifts, noGifts)
    .ContentOnly({"gifts", "noGifts"});

// Wraps two presents when the town is new, and then removes itself.
class KTCWeddingGiftBoxes : public KTBehaviour {
    COMPONENT(KTCWeddingGiftBoxes, KTBehaviour)
    Ref<KTDraggableObject> giftBox1, giftBox2, itemToWrap1, itemToWrap2;

    void WhenLoaded() override {
        for (auto& [box, item] : {std::pair(giftBox1, itemToWrap1), std::pair(giftBox2, itemToWrap2)}) {
            if (!box) continue;
            box->SetActive(true);
            if (item) PackInto(box, item);
        }
        Destroy(this);
    }
};
DESCRIBE(KTCWeddingGiftBoxes, giftBox1, giftBox2, itemToWrap1, itemToWrap2);

}  // namespace
