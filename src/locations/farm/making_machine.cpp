#include "behaviours/food/egg.h"
#include "behaviours/food/food_item.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/names.h"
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
        if (NameContains(thing, "box_", Letters::AnyCase)) return;  // a box stays in the machine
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

    void PlayFailSound(KTDraggableObject* thing) {  // and gives the thing back
        if (!thing) return;
        thing->Physics()->DraggableCollider()->SetEnabled(true);
        if (auto socket = thing->CurrentSocketParent()) socket->Discard(thing);
        PlaySound(failSound);
    }

  private:
    static bool IsEmptyGlass(const KTDraggableObject* thing) {
        auto food = thing->Get<KTEFoodItem>();
        bool isGlass = food && food->cookType == KTEFoodItem::CookType::Drink && food->StateCount() > 1;
        return isGlass && food->currentState <= 0;
    }

    // What the thing is, in the words of SpawnerFor. Some things have a KTEDataHolder that tells it, others have its
    // name. The rest are known by their picture: an apple with another name still looks like an apple.
    static std::string GetItemName(const KTDraggableObject* thing) {
        if (IsEgg(thing)) return "egg";
        auto holder = thing->Get<KTEDataHolder>();
        std::string name = holder ? holder->strings : MaterialNamed(InSmallLetters(thing->GetName()));
        return name.empty() ? PictureName(thing) : name;
    }

    // The first material whose word contains the name. Names that are part of another word are no material.
    static std::string MaterialNamed(const std::string& name) {
        constexpr std::string_view kNoMaterials[] = {"lotion", "juice", "glass", "pop", "shampoo"};
        constexpr std::string_view kMaterials[] = {"apple",  "strawberry", "orange",    "tomato", "milk",
                                                   "potato", "corn",       "raspberry", "wheat"};
        auto containsName = [&](std::string_view word) { return word.find(name) != word.npos; };
        if (name.empty() || std::ranges::any_of(kNoMaterials, containsName)) return "";
        auto material = std::ranges::find_if(kMaterials, containsName);
        return material == std::end(kMaterials) ? "" : std::string(*material);
    }

    static std::string PictureName(const KTDraggableObject* thing) {  // without its folders
        auto picture = thing->Within<SpriteRenderer>();
        std::string path = picture && picture->GetSprite() ? picture->GetSprite()->GetName() : "";
        return path.substr(path.rfind('/') + 1);
    }

    Ref<KTClickSpawner> SpawnerFor(std::string_view material) const {
        static constexpr std::pair<std::string_view, Ref<KTClickSpawner> Self::*> kSpawners[] = {
            {"apple", &Self::appleSpawner},
            {"orange", &Self::orangeSpawner},
            {"strawberry", &Self::strawberrySpawner},
            {"tomato", &Self::tomatoSpawner},
            {"egg", &Self::eggSpawner},
            {"milk", &Self::milkSpawner},
            {"wool", &Self::wool1Spawner},
            {"potato", &Self::potatoSpawner},
            {"corn", &Self::cornSpawner},
            {"wheat", &Self::wheatSpawner},
            {"cucumber", &Self::cucumberSpawner},
            {"raspberry", &Self::raspberrySpawner},
            {"farm_bucket1", &Self::bucket1Spawner},
            {"farm_bucket2", &Self::bucket2Spawner},
            {"farm_bucket3", &Self::bucket3Spawner},
            {"farm_bucket4", &Self::bucket4Spawner},
            {"farm_bucket5", &Self::bucket5Spawner},
            {"farm_bucket6", &Self::bucket6Spawner},
            {"farm_bucket7", &Self::bucket7Spawner},
            {"farm_bucket8", &Self::bucket8Spawner},
            {"farm_bucket9", &Self::bucket9Spawner},
            {"farm_bucket10", &Self::bucket10Spawner},
        };
        for (auto& [name, spawner] : kSpawners)
            if (name == material) return this->*spawner;
        return nullptr;
    }
};
DESCRIBE(KTCFarmHouseMakingMachine, appleSpawner, orangeSpawner, strawberrySpawner, tomatoSpawner, eggSpawner,
         milkSpawner, wool1Spawner, potatoSpawner, cornSpawner, wheatSpawner, cucumberSpawner, raspberrySpawner,
         bucket1Spawner, bucket2Spawner, bucket3Spawner, bucket4Spawner, bucket5Spawner, bucket6Spawner, bucket7Spawner,
         bucket8Spawner, bucket9Spawner, bucket10Spawner, successSound, failSound, instPart);
METHODS(KTCFarmHouseMakingMachine, CheckDraggable, PlayFailSound);

// The button of this machine. It locks the thing inside, until content calls CheckDraggable. With a working time, the
// machine above it shakes so long, and then makes the product by itself.
class KTCFarmHouseMakingMachineButton : public KTBehaviour {
    COMPONENT(KTCFarmHouseMakingMachineButton, KTBehaviour)
    float workingTime = 0;  // seconds; 0: content tells when the work is done

    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandlePointerDown); }
    void BeforeSave() override {
        if (thingAtWork)
            FinishWork();
        else if (auto thing = ThingInside())
            thing->Physics()->DraggableCollider()->SetEnabled(true);
    }

  private:
    Ref<KTDraggableObject> ThingInside() const {
        auto socket = Within<KTSocket>();
        return socket ? socket->FirstChild() : nullptr;
    }

    void HandlePointerDown() {
        auto thing = ThingInside();
        if (thingAtWork || !thing) return;
        thing->Physics()->DraggableCollider()->SetEnabled(false);
        if (workingTime <= 0) return;
        thingAtWork = thing;
        Tween::ShakeRotation(this, {0, 0, 3}, workingTime);
        After(workingTime, &Self::FinishWork);
    }

    void FinishWork() {
        CancelAfter(&Self::FinishWork);
        auto thing = thingAtWork;
        thingAtWork = nullptr;
        if (!thing || thing != ThingInside()) return;  // content has called CheckDraggable already
        Above<KTCFarmHouseMakingMachine>()->CheckDraggable(thing);
    }

    Ref<KTDraggableObject> thingAtWork;  // the thing on which the machine works
};
DESCRIBE(KTCFarmHouseMakingMachineButton, workingTime).ContentOnly({"workingTime"});

}  // namespace
