#include "behaviours/animation/frame_animation.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/work.h"
#include "core/game/rooms.h"
#include "core/objects/camera_manager.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"
#include "locations/garage/entrance.h"
#include "ui/object_list.h"

// The showroom, where a new car is chosen.
namespace {

// The base of scripts that open the showroom's door, drive a model out, and then show the road.
class ShowroomDoor : public KTBehaviour {
    COMPONENT(ShowroomDoor, KTBehaviour)
    RComponent SalonDoor;

  protected:
    ShowroomDoor() = default;
    void DriveOut(GameObject* model, std::function<void()> isOut) {
        constexpr float kDriveSeconds = 1.5f;
        constexpr float kMiddleOfDoor = 1.1f;  // units above its position
        leaving.Begin(this, kDriveSeconds, std::move(isOut));
        auto door = SalonDoor.GetTarget<KTEClickObjectAnimation>();
        if (!door || !model) return;
        if (!door->IsAtEnd()) door->PlayAnimation();
        Vector2 through = door->WorldPosition() + Vector2(0, kMiddleOfDoor);
        through.y = std::min(through.y, model->transform->Position().y);  // toy cars come down from their shelf
        Tween::MoveTo(model, through, kDriveSeconds).Ease(Ease::InSine);
    }

    void GoToRoad() const {
        if (!IsRoomShown()) return;
        std::string road = "Exterior";
        for (auto* entrance : GameObject::FindAll<KTCGarageEntranceButton>())
            if (auto room = entrance->Above<KTRoom>(); room && entrance->isEntrance) road = room->Name();
        KTCameraManager::Instance()->GoToRoom(road, 0);
    }

    TimedWork leaving;
};
DESCRIBE(ShowroomDoor);

// One of the cars on offer.
class KTCGarageCarInShop : public KTBehaviour {
    COMPONENT(KTCGarageCarInShop, KTBehaviour)
    RGameObject realCar;                      // waits beside the road
    Ref<GameObject> carPreview, carOnScreen;  // may be missing

    void ShowOnScreen(bool shown) const { SetShown(carOnScreen, shown); }
};
DESCRIBE(KTCGarageCarInShop, realCar, carPreview, carOnScreen);

// Shows the cars on offer one by one: the old car goes up on its hook, and the next one comes down. A chosen car leaves
// the showroom and stands on the road.
class KTCGarageCarScroller : public ShowroomDoor {
    COMPONENT(KTCGarageCarScroller, ShowroomDoor)
    List<Ref<KTCGarageCarInShop>> scrollableCarList;
    int prevIndex = 0, currentIndex = 0;
    Ref<Transform> parentTransform;  // of the model that drives out
    List<RGameObject> psArray;
    Ref<KTClickableObject> upButton, downButton, selectButton;
    float distance = 10;          // the way down to the cars' place
    bool mirrorsPreview = false;  // on their hooks, the models face away from the door
    bool hasHolder = true;        // otherwise new cars wait switched off on the road
    bool refills = false;         // after the last one, all cars are on offer again

    void ButtonAnimationComplete() {
        sliding.Stop();
        ShowCurrent();
        EnableButtons();
    }

    void WhenLoaded() override {
        if (upButton) Listen(upButton->OnPointerDown, &Self::UpButton_OnPointerDown);
        if (downButton) Listen(downButton->OnPointerDown, &Self::DownButton_OnPointerDown);
        if (selectButton) Listen(selectButton->OnPointerDown, &Self::SelectButton_OnPointerDown);
        std::erase(scrollableCarList, nullptr);
        if (scrollableCarList.empty() && refills) Restock(parentTransform);
        currentIndex = Clamp(currentIndex, 0, std::max(int(scrollableCarList.size()) - 1, 0));
        if (!sliding) ShowCurrent();
    }

  private:
    static constexpr float kSlide = 0.8f;

    void UpButton_OnPointerDown() { ChangeCar(1); }
    void DownButton_OnPointerDown() { ChangeCar(-1); }
    void ChangeCar(int by) {
        int count = int(scrollableCarList.size());
        if (sliding || leaving || count == 0) return;
        prevIndex = currentIndex;
        currentIndex = Wrap(currentIndex + by, count);
        auto& lastCar = scrollableCarList[prevIndex];
        lastCar->ShowOnScreen(false);
        Tween::MoveTo(lastCar, OnlyY(-distance), kSlide).Local().Ease(Ease::InSine);
        sliding.Begin(this, kSlide, &Self::CarUpAnimation);
    }

    void EnableButtons() {
        for (auto& button : {upButton, downButton, selectButton}) MakeTouchable(button);
    }

    void CarUpAnimation() {
        ShowCurrent();
        EnableButtons();
        auto& car = scrollableCarList[currentIndex];
        car->SetLocalPosition({0, -distance});
        Tween::MoveTo(car, {0, 0}, kSlide).Local().Ease(Ease::OutSine);
    }

    void ShowCurrent() {
        for (int i = 0; i < int(scrollableCarList.size()); ++i) {
            auto& car = scrollableCarList[i];
            Tween::Stop(car);
            car->SetLocalPosition({});
            car->SetActive(i == currentIndex);
            car->ShowOnScreen(i == currentIndex);
        }
    }

    void SelectButton_OnPointerDown() {
        if (sliding || leaving || scrollableCarList.empty()) return;
        SetEffectsOn(true);
        auto model = scrollableCarList[currentIndex]->carPreview;
        if (model && parentTransform) model->transform->SetParent(parentTransform);
        if (model && mirrorsPreview) {
            auto size = model->transform->LocalScale();
            model->transform->SetLocalScale({-size.x, size.y, 1});
        }
        DriveOut(model, [this] { SendToRoad(); });
    }

    void SetEffectsOn(bool on) {
        for (auto& effect : psArray) PlayOrStop(GetWithin<ParticleSystem>(effect.Target()), on);
    }

    void SendToRoad() {
        auto chosen = scrollableCarList[currentIndex];
        auto car = GetFrom<KTCGarageCarTire>(chosen->realCar.Target());
        if (chosen->carPreview) chosen->carPreview->SetActive(false);
        chosen->ShowOnScreen(false);
        chosen->SetActive(false);
        scrollableCarList.erase(scrollableCarList.begin() + currentIndex);
        if (++currentIndex >= int(scrollableCarList.size())) currentIndex = 0;  // skips one car
        if (scrollableCarList.empty() && refills)
            Restock(chosen->transform->Parent());
        else if (scrollableCarList.empty())
            chosen->SetActive(true);  // its stand stays, without a car
        ShowCurrent();
        SetEffectsOn(false);
        EnableButtons();
        if (car)
            WaitOutside(*car);
        else if (auto other = chosen->realCar.Target())
            LeaveHolder(*other);
        GoToRoad();
    }

    static constexpr Vector3 kRoadFromHolder{35, 9.2f, 0};  // a new car leaves the holder for the road

    static void LeaveHolder(GameObject& car) {  // for cars that the garage can't mend
        car.SetActive(true);
        auto holder = car.transform->Parent();
        if (!holder || !car.HasOriginalParent()) return;
        car.transform->SetLocalPosition(kRoadFromHolder);
        car.transform->SetParent(holder->Parent());
    }

    void WaitOutside(KTCGarageCarTire& car) const {
        constexpr float kBeforeShop = -6;
        car.SetActive(true);
        if (car.IsTowed()) return;
        // The car may have been chosen before, and be in the car wash or the garage now.
        for (auto* exit : GameObject::FindAll<KTCGarageEntranceButton>())
            if (!exit->isEntrance && exit->CarInside() == &car) exit->SendOut(&car);
        auto road = car.transform->Parent();
        if (!hasHolder)
            car.StandOnRoad({road->Position().x + kBeforeShop, car.WorldPosition().y}, road);
        else if (car.gameObject->HasOriginalParent())  // it is new
            car.StandOnRoad(road->TransformPoint(kRoadFromHolder), road->Parent());
    }

    void Restock(const Transform* podium) {
        if (!podium) return;
        for (auto* car : podium->gameObject->AllWithin<KTCGarageCarInShop>(Inactive::Include)) {
            scrollableCarList.emplace_back(car);
            if (!car->carPreview) continue;
            auto* model = car->carPreview->transform;
            model->SetParent(car->transform);
            model->SetLocalPosition({});
            model->SetLocalScale({1, 1, 1});
            model->gameObject->SetActive(true);
        }
    }

    TimedWork sliding;
};
DESCRIBE_WITH_UNUSED(KTCGarageCarScroller, scrollableCarList, SalonDoor, prevIndex, currentIndex, parentTransform,
                     psArray, upButton, downButton, selectButton, distance, UNUSED_FIELD(float, speed, 1),
                     mirrorsPreview, hasHolder, refills)
    .ContentOnly({"mirrorsPreview", "hasHolder", "refills"});
METHODS(KTCGarageCarScroller, ButtonAnimationComplete);

// The button for the toy cars in the window. The toy car on the shown page drives out, and then is back in its place.
class KTCGarageCarShopBuyButton : public ShowroomDoor {
    COMPONENT(KTCGarageCarShopBuyButton, ShowroomDoor)
    Ref<KTEScrollableObjectList> scrollable;
    List<Ref<GameObject>> carsInScrollable;

    void WhenLoaded() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Button_OnPointerDown); }

  private:
    void Button_OnPointerDown() {
        if (leaving || !scrollable || !scrollable->DoShow()) return;
        auto page = size_t(std::max(scrollable->currentPage, 0));
        Ref<GameObject> model = page < carsInScrollable.size() ? carsInScrollable[page] : nullptr;
        if (!model) return;
        auto home = model->transform->LocalPosition();
        DriveOut(model, [this, model, home] {
            Tween::Stop(model);
            model->transform->SetLocalPosition(home);
            GoToRoad();
        });
    }
};
DESCRIBE_WITH_UNUSED(KTCGarageCarShopBuyButton, scrollable, UNUSED_FIELD(List<Ref<GameObject>>, carsList),
                     carsInScrollable, SalonDoor);

}  // namespace
