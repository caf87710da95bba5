#include <map>

#include "behaviours/containers/data_holder.h"
#include "behaviours/food/food_item.h"
#include "behaviours/toolkit/effect.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"

// The machine that makes jam, yarn and cheese.
namespace {

// A machine that makes jam of fruit, yarn of wool, and cheese of a full glass of milk. It gives unknown things back.
class KTCFarmHouseMakingMachine : public KTBehaviour {
    COMPONENT(KTCFarmHouseMakingMachine, KTBehaviour)
    Ref<KTClickSpawner> appleSpawner, orangeSpawner, strawberrySpawner, tomatoSpawner, eggSpawner, milkSpawner,
        wool1Spawner, potatoSpawner, cornSpawner, wheatSpawner, cucumberSpawner, raspberrySpawner;
    Ref<KTClickSpawner> bucket1Spawner, bucket2Spawner, bucket3Spawner, bucket4Spawner, bucket5Spawner, bucket6Spawner,
        bucket7Spawner, bucket8Spawner, bucket9Spawner, bucket10Spawner;
    Ref<AudioClip> successSound, failSound;
    Effect instPart;

    // Makes a product of the thing that was in the machine, and uses this thing up. Or else gives it back.
    void CheckDraggable(KTDraggableObject* thing) {
        if (!thing) return;
        thing->Physics()->DraggableCollider()->SetEnabled(true);
        if (NameContains(thing, "box_", Letters::AnyCase)) return;
        auto spawner = IsEmptyGlass(thing) ? nullptr : SpawnerFor(GetItemName(thing));
        bool isMade = spawner && spawner->GenerateNewItem();
        if (!isMade) {
            PlayFailSound(thing);
            return;
        }
        PlaySoundHere(successSound);
        instPart.Play();
        thing->DestroyMe();
    }

  private:
    static bool IsEmptyGlass(const KTDraggableObject* thing) {
        auto food = thing->Get<KTEFoodItem>();
        return food && food->cookType == KTEFoodItem::CookType::Drink && food->currentState <= 0;
    }

    // What the thing is, in the words of SpawnerFor. Some things have a KTEDataHolder that tells it, others have its
    // name. The rest are known by their picture: an apple with another name still looks like an apple.
    static std::string GetItemName(const KTDraggableObject* thing) {
        if (NameContains(thing, "egg", Letters::AnyCase)) return "egg";
        auto holder = thing->Get<KTEDataHolder>();
        if (holder && !holder->strings.empty()) return holder->strings;
        std::string name = thing->GetName();
        for (char& letter : name) letter = char(std::tolower(letter));
        for (const char* material :
             {"apple", "strawberry", "orange", "tomato", "milk", "potato", "corn", "raspberry", "wheat"}) {
            if (name == material) return name;
        }
        return PictureName(thing);
    }

    static std::string PictureName(const KTDraggableObject* thing) {  // without its folders
        auto picture = thing->Below<SpriteRenderer>();
        std::string path = picture && picture->GetSprite() ? picture->GetSprite()->GetName() : "";
        return path.substr(path.rfind('/') + 1);
    }

    Ref<KTClickSpawner> SpawnerFor(const std::string& material) const {
        std::map<std::string_view, Ref<KTClickSpawner>> spawners = {
            {"apple", appleSpawner},
            {"orange", orangeSpawner},
            {"strawberry", strawberrySpawner},
            {"tomato", tomatoSpawner},
            {"egg", eggSpawner},
            {"milk", milkSpawner},
            {"wool", wool1Spawner},
            {"potato", potatoSpawner},
            {"corn", cornSpawner},
            {"wheat", wheatSpawner},
            {"cucumber", cucumberSpawner},
            {"raspberry", raspberrySpawner},
            {"farm_bucket1", bucket1Spawner},
            {"farm_bucket2", bucket2Spawner},
            {"farm_bucket3", bucket3Spawner},
            {"farm_bucket4", bucket4Spawner},
            {"farm_bucket5", bucket5Spawner},
            {"farm_bucket6", bucket6Spawner},
            {"farm_bucket7", bucket7Spawner},
            {"farm_bucket8", bucket8Spawner},
            {"farm_bucket9", bucket9Spawner},
            {"farm_bucket10", bucket10Spawner},
        };
        auto entry = spawners.find(material);
        return entry == spawners.end() ? nullptr : entry->second;
    }

    void PlayFailSound(KTDraggableObject* thing) {  // and gives the thing back
        if (auto socket = thing->CurrentSocketParent()) socket->Discard(thing);
        PlaySound(failSound);
    }
};
DESCRIBE(KTCFarmHouseMakingMachine, appleSpawner, orangeSpawner, strawberrySpawner, tomatoSpawner, eggSpawner,
         milkSpawner, wool1Spawner, potatoSpawner, cornSpawner, wheatSpawner, cucumberSpawner, raspberrySpawner,
         bucket1Spawner, bucket2Spawner, bucket3Spawner, bucket4Spawner, bucket5Spawner, bucket6Spawner, bucket7Spawner,
         bucket8Spawner, bucket9Spawner, bucket10Spawner, successSound, failSound, instPart);

// The button of this machine. The machine shakes for a moment. Meanwhile the thing in it can't be taken out.
class KTCFarmHouseMakingMachineButton : public KTBehaviour {
    COMPONENT(KTCFarmHouseMakingMachineButton, KTBehaviour)

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandlePointerDown); }
    void BeforeSave() override {
        if (working) Finish();
    }

  private:
    static constexpr float kWork = 1.2f;  // seconds

    void HandlePointerDown() {
        auto socket = Below<KTSocket>();
        auto thing = socket ? socket->FirstChild() : nullptr;
        if (working || !thing) return;
        working = thing;
        thing->Physics()->DraggableCollider()->SetEnabled(false);
        Tween::ShakeRotation(this, {0, 0, 3}, kWork);
        After(kWork, &Self::Finish);
    }

    void Finish() {
        CancelAfter(&Self::Finish);
        auto thing = working;
        working = nullptr;
        if (thing) Above<KTCFarmHouseMakingMachine>()->CheckDraggable(thing);
    }

    Ref<KTDraggableObject> working;  // the thing on which the machine works
};
DESCRIBE(KTCFarmHouseMakingMachineButton);

}  // namespace
