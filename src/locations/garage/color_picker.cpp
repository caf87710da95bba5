#include "engine/object/unused_fields.h"
#include "locations/garage/lift.h"
#include "locations/garage/wash.h"

// The place where cars are painted.
namespace {

// Two arrows that change the colour of the car below them.
class KTCGarageColorPicker : public KTBehaviour {
    COMPONENT(KTCGarageColorPicker, KTBehaviour)
    List<Color> colors;
    Ref<KTCGarageCarColor> carColor;
    Ref<KTClickableObject> left, right;

    void WhenLoaded() override {
        if (left) Listen(left->OnPointerDown, &Self::HandleLeft);
        if (right) Listen(right->OnPointerDown, &Self::HandleRight);
    }

    void SetCarBelow(KTCGarageCarColor* car, bool isBelow) {
        if (isBelow)
            carColor = car;
        else if (carColor == car)
            carColor = nullptr;
    }

  private:
    void HandleLeft() { ChangeColor(int(colors.size()) - 1); }
    void HandleRight() { ChangeColor(1); }
    void ChangeColor(int by) {
        if (colors.empty()) return;
        // The next colour after the car's own, or else a tap might show nothing. A colour may be there twice.
        if (carColor && colors[chosen] != carColor->color) {
            auto own = std::ranges::find(colors, carColor->color);
            if (own != colors.end()) chosen = int(own - colors.begin());
        }
        chosen = Wrap(chosen + by, colors.size());
        if (!carColor) return;
        carColor->color = colors[chosen];
        carColor->UpdateColor();
    }

    int chosen = 0;
};
DESCRIBE(KTCGarageColorPicker, colors, carColor, left, right);

// On a car: tells the colour pickers whether this car stands below them, and the car wash that the car is in it.
class KTCGarageParking : public KTBehaviour {
    COMPONENT(KTCGarageParking, KTBehaviour)
    RComponent carWash;       // its panel; may be missing when a KTCGarageControlPanel tells it
    RGameObject garage;       // a place for cars that the lift carries
    RComponent pullUp;        // this lift
    Ref<Transform> exterior;  // the road, where a second car on the lift goes

    void WhenLoaded() override {
        if (auto lift = pullUp.GetTarget<CarLift>()) lift->Carry(garage.Target());
        LeaveTakenLift();
        Listen(Get<KTCGarageCarTire>()->onMoved, &Self::TellPickers);
        TellPickers();
        auto panel = carWash.GetTarget<KTCGarageCarWasher>();
        if (auto car = Get<KTCGarageCarTire>(); panel && car->inCarWash) panel->SetCar(car.get());
    }

  private:
    void LeaveTakenLift() const {
        constexpr float kRoadHeight = 0.73f;  // above the bottom of the room
        auto car = Get<KTCGarageCarTire>();
        auto* first = KTCGarageCarTire::FindAt(garage.Target());
        if (!exterior || !first || first == car || !transform->IsWithin(garage.Target()->transform)) return;
        car->StandOnRoad(exterior->Position() + Vector3(0, kRoadHeight, 0), exterior.get());
        car->SetPlace(KTCGarageCarTire::Road);
    }

    void TellPickers() {
        constexpr float kNear = 2;
        for (auto* picker : GameObject::FindAll<KTCGarageColorPicker>())
            picker->SetCarBelow(Get<KTCGarageCarColor>(),
                                std::abs(picker->WorldPosition().x - WorldPosition().x) < kNear);
    }
};
DESCRIBE_WITH_UNUSED(KTCGarageParking, carWash, garage, exterior, pullUp, UNUSED_FIELD(RComponent, picker1),
                     UNUSED_FIELD(RComponent, picker2));

}  // namespace
