/*
 * Tells fruit from other things by the name of the picture they show, and gives the colour of
 * their juice. The jar refuses whatever has no such colour, and it locks its fruit against fingers
 * while a lid is on.
 */
#include "behaviours/food/juice.h"

#include "behaviours/food/food_item.h"
#include "core/basics/touch_lock.h"

std::optional<Color> JuiceOf(const KTDraggableObject* thing) {
    auto food = thing->Get<KTEFoodItem>();
    if (!food) return {};
    struct Fruit {
        const char* picture;
        int red, green, blue;
    };
    // The names are compared from their start, so "pineapple" is not taken for "apple". No entry
    // begins with another one, so their order doesn't matter.
    static constexpr Fruit kFruits[] = {
        {"apple", 226, 222, 122}, {"banana", 255, 226, 122},   {"berry", 239, 93, 110},
        {"carrot", 255, 156, 74}, {"melon", 255, 143, 154},    {"orange", 255, 171, 77},
        {"pear", 195, 230, 136},  {"pineapple", 255, 218, 92}, {"raspberry", 226, 70, 120},
        {"tomato", 226, 78, 62},  {"strawberry", 239, 93, 110}};
    auto picture = const_cast<KTDraggableObject*>(thing)->Sprites()->MainSprite();
    std::string look = picture && picture->GetSprite() ? picture->GetSprite()->GetName() : "";
    // Keeps what follows the last slash: "fruits/pear_2" becomes "pear_2". Without a slash, rfind
    // gives npos, which wraps to 0 when 1 is added, and nothing is erased.
    look.erase(0, look.rfind('/') + 1);
    for (auto& fruit : kFruits) {
        if (!look.starts_with(fruit.picture)) continue;
        if (food->eatParticleColor != kWhite) return food->eatParticleColor;  // an apple may be red or green
        return Color(float(fruit.red) / 255, float(fruit.green) / 255, float(fruit.blue) / 255, 1);
    }
    return {};
}

namespace {

// A jar that only takes fruit.
class FruitJar : public KTResponse {
    COMPONENT(FruitJar, KTResponse)
    Ref<KTSocket> lid;  // while the lid is on, a finger takes the jar, not the fruit in it

    bool Refuses(KTDraggableObject* thing) override { return !JuiceOf(thing); }
    void Start() override {
        if (!lid) return;
        Listen(lid->OnReceivedObject, &Self::UpdateLock);
        Listen(lid->OnRemovedObject, &Self::UpdateLock);
        // The lid may be on from the beginning, before there is an event.
        UpdateLock();
    }

    void OnReceivedObject(KTDraggableObject*) override { UpdateLock(); }
    void OnRemovedObject(KTDraggableObject*) override { UpdateLock(); }

  private:
    void UpdateLock() {
        // Opened first in any case, so that a fruit locked earlier doesn't stay locked when the
        // lid or the fruit has changed.
        shut.Open();
        if (!lid || lid->Count() == 0) return;
        if (auto fruit = Socket()->FirstChild()) shut.Close(fruit->Physics()->DraggableCollider());
    }

    TouchLock shut;
};
DESCRIBE(FruitJar, lid).NotSaved();

}  // namespace
