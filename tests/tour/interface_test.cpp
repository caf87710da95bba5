#include "behaviours/generic/heart.h"
#include "core/persistence/save_manager.h"
#include "engine/device/touch.h"
#include "engine/ui/pointer.h"
#include "map/map_car.h"
#include "map/map_room.h"
#include "shell/main_canvas.h"
#include "tour.h"
#include <iostream>
#include "ui/bottom_menu.h"
#include "ui/button_list_popup.h"
#include "ui/daily_reward.h"
#include "ui/gift_system.h"
#include "ui/hearts_bar.h"

namespace {

struct TourOfInterface : Tour {
    void SetUp() override { Open("Town"); }

    static GameObject* At(const std::string& path) {
        auto* object = GameObject::Find(path);
        if (!object) throw std::runtime_error("there is no " + path);
        return object;
    }
    // A widget, wherever its canvas is.
    static void TapWidget(const std::string& path) {
        Frame::Advance();
        auto* widget = At(path);
        Vector2 pixel = Canvas::Of(widget->transform)->Eye()->WorldToScreen(
            static_cast<RectTransform*>(widget->transform)->WorldRect().Center());
        auto* g = Canvas::AnyAt(pixel);
        std::cout << path << " at " << Where(pixel) << " " << (g ? g->Describe() : "nothing") << "\n";
        Input::Press(0, pixel);
        Frame::Advance(2);
        Input::Release(0);
        Frame::Advance(2);
    }
};

TEST_F(TourOfInterface, Map) {
    GoTo("Street", 100);
    Frame::Advance(30);
    std::cout << GPSMap::ArrivalRoom()->RoomName << At("OverlayCanvas/Cars/Row")->transform->ChildCount() << "\n";
    for (auto* car : GameObject::FindAll<GPSMapCar>()) std::cout << car->GetName() << car->IsVisible() << " " << car->WorldPosition().x << "\n";
    TapWidget("OverlayCanvas/Cars");
    Frame::Advance(30);
    TakePicture("m1", kPhone);
}

TEST_F(TourOfInterface, Pictures) {
    GoTo("Home", 30);
    Frame::Advance(40);
    TakePicture("i1", kPhone);
    TapWidget("OverlayCanvas/People");
    Frame::Advance(60);
    TakePicture("i2", kPhone);
    TakePicture("i2t", kTablet);
    TapWidget("OverlayCanvas/People/Row/Women");
    std::cout << BottomMenu::Instance()->IsVisible() << BottomMenu::Instance()->GetActiveGroup() << " " << BottomMenu::Instance()->gameObject->ActiveInHierarchy() << "\n";
    Frame::Advance(40);
    std::cout << BottomMenu::Instance()->IsVisible() << BottomMenu::Instance()->GetActiveGroup() << "\n";
    TakePicture("i3", kPhone);
    TakePicture("i3t", kTablet);
    TapWidget("OverlayCanvas/People/Row/Women");
    Frame::Advance(40);
    KTHeartsUI::Instance->OpenHeartBar();
    KTSaveManager::Instance()->commonData.SetHearts(4);
    Frame::Advance(40);
    TakePicture("i4", kPhone);
    KTSaveManager::Instance()->commonData.SetHearts(8);
    KTSaveManager::Instance()->Save();
    Tap(At("Camera/Hearts bar/Button")->transform->Position());
    Frame::Advance(40);
    TapWidget("Gift canvas/Shade/Bubble(Clone)");
    Frame::Advance(10);
    TakePicture("i5", kPhone);
    TakePicture("i5t", kTablet);
    TapWidget("Gift canvas/Shade/Bubble(Clone)");
    Frame::Advance(20);
    TakePicture("i6", kPhone);
    Frame::Advance(150);
    TakePicture("i7", kPhone);
    GameObject::FindAny<KTDayReward>()->BeginDailyGift();
    Frame::Advance(40);
    TakePicture("i8", kPhone);
    Frame::Advance(140);
    TakePicture("i9", kPhone);
    TakePicture("i9t", kTablet);
    TapWidget("Day canvas/Days of presents/Collect");
    Frame::Advance(25);
    TakePicture("i10", kPhone);
    Frame::Advance(60);
    UICanvasMainScene::Instance()->ShowScreen(UIScreen::Type::ParentalControl);
    Frame::Advance(10);
    TakePicture("i11", kPhone);
    TakePicture("i11t", kTablet);
    UICanvasMainScene::Instance()->HideAll();
    UICanvasMainScene::Instance()->ConnectionError();
    Frame::Advance(10);
    TakePicture("i12", kPhone);
    Check("all that");
}

}  // namespace
