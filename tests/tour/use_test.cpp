// Are all faces seen, and does everything work, when a room is in full use? The tour seats somebody everywhere,
// fills all hands and machines, and takes a picture.

#include "behaviours/characters/character.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"
#include "engine/device/device.h"
#include "engine/scene/content.h"
#include "player.h"
#include "visit.h"

namespace {

// Fills each room as children do while they play: doors are open, somebody is on every seat and in every bed, and
// hands, heads and machines hold the loose things. The picture is beside that of the room at rest.
class TourOfUse : public Visit, public testing::WithParamInterface<std::string> {
  protected:
    static constexpr Vector2Int kWide{1728, 720};
    TourOfUse() { isSecondDay = false; }
    void SetUp() override {
        OpenRooms({GetParam()});
        Device::SetScreenSize(kWide);
        GoTo(GetParam(), 0);
        Frame::Advance(5);
    }

    void OpenDoors();
    void SeatPeople();
    void ExpectSeenFaces();
    void FillPlaces();
    void FillHands();
    void PressButtons();
    void PauseOften();

  private:
    static bool IsInSight(const Component* component);
    template <class T>
    static std::vector<Ref<T>> AllInSight();
    static Ref<KTDraggableObject> Make(const std::string& name);
    static void GiveNearest(const Ref<KTSocket>& place);
};

// Only things in view count: streets are longer than the screen, and people out of view wait in the strip.
bool TourOfUse::IsInSight(const Component* component) {
    float x = KTCameraManager::Instance()->GameCamera()->WorldToScreen(component->transform->Position()).x;
    return RoomOf(component) == GetParam() && x > 0 && x < kWide.x;
}

template <class T>
std::vector<Ref<T>> TourOfUse::AllInSight() {
    std::vector<Ref<T>> inSight;
    for (auto* component : GameObject::FindAll<T>())
        if (IsInSight(component)) inSight.push_back(component);
    return inSight;
}

bool HasDoors(const KTClickableObject* button) {
    for (auto* script : button->gameObject->Components())
        for (std::string_view kind : {"Door", "Drawer", "Cabinet", "Fridge", "Lid", "ClickObjectAnimation"})
            if (script->GetType().name.find(kind) != std::string_view::npos) return true;
    return false;
}

// How many things and places of the furniture a finger can use.
size_t WithinReach(const Transform* furniture) {
    auto places = furniture->gameObject->AllWithin<ISensitive>();
    auto things = furniture->gameObject->AllWithin<KTDraggableObject>();
    auto isOpen = [](auto* target) {
        auto collider = target->template Get<Collider2D>();
        return collider && collider->Enabled() && !collider->IsLocked();
    };
    return std::ranges::count_if(places, isOpen) + std::ranges::count_if(things, isOpen);
}

void TourOfUse::OpenDoors() {
    for (auto& button : AllInSight<KTClickableObject>()) {
        if (!button || button->Get<KTRoomNavigator>() || !HasDoors(button.get())) continue;
        auto* furniture = FurnitureOf(button.get());
        size_t before = WithinReach(furniture);
        for (int taps = 0; taps < 2 && button && WithinReach(furniture) <= before; ++taps) {  // shuts it again
            button->SimulatePointerDown({});
            button->SimulatePointerUp({});
            Frame::Advance(20);
        }
    }
}

Ref<KTDraggableObject> TourOfUse::Make(const std::string& name) {
    Vector2 sky(KTCameraManager::Instance()->CameraTransform()->Position().x, 4);
    auto guest = Instantiate(Content::Template(name), Vector3(sky))->Get<KTDraggableObject>();
    guest->Physics()->SetKinematic(true);
    Frame::Advance(2);
    return guest;
}

bool IsForPeople(const KTSocket* place) {
    using Tag = KTTagsDefinitions::DefaultSocketTags;
    return place->HasTag(Tag::CharSitArea) || place->HasTag(Tag::CharStandArea) ||
           place->HasTag(Tag::CharSleepAreaLeft) || place->HasTag(Tag::CharSleepAreaRight);
}

bool Fits(const Ref<KTDraggableObject>& thing, KTSocket* place) {
    auto* tag = thing ? thing->ContainsSocketTag(place->socketTag) : nullptr;
    return tag && !tag->onlyDetectHover && TakesNow(place, thing.get());
}

// Seats the people who stand about, and then guests of all ages.
void TourOfUse::SeatPeople() {
    std::vector<std::string> guests{"people/Baby",  "people/Man", "people/Girl",
                                    "people/Woman", "pets/Dog",   "people/Boy"};
    size_t nextGuest = 0;
    for (auto& seat : AllInSight<KTSocket>()) {
        if (!seat || !IsForPeople(seat.get()) || seat->Count() > 0) continue;
        Ref<KTDraggableObject> sitter;
        for (auto& person : AllInSight<KTECharacterController>())
            if (auto figure = person->DraggableObject(); !figure->HaveASocketParent() && Fits(figure, seat.get()))
                sitter = figure;
        auto guest = sitter ? nullptr : Make(guests[nextGuest++ % guests.size()]);
        if (sitter || Fits(guest, seat.get()))
            seat->Receive(sitter ? sitter : guest);
        else
            Destroy(guest->gameObject);
        Frame::Advance(2);
    }
    Wait(1.2f);  // until all have reached their seats
}

bool IsHideout(const KTSocket* place) {
    static const std::set<std::string> kHideouts{
        "Police garage/Things/Police car/Seats/Front seat",        // squeezed in between three others
        "Rescue street/Things/Help/Casualty/Stretcher/Mattress"};  // behind the house until somebody calls for help
    return kHideouts.count(place->gameObject->Path()) > 0;
}

// How much of the picture's box looks different without the picture: 0 when something covers the picture.
float ShareOfBox(const Ref<SpriteRenderer>& picture) {
    constexpr Vector2Int kSmall{864, 360};
    auto camera = KTCameraManager::Instance()->GameCamera();
    auto with = camera->Photograph(kSmall.x, kSmall.y)->Pixels();
    picture->SetEnabled(false);
    auto without = camera->Photograph(kSmall.x, kSmall.y)->Pixels();
    picture->SetEnabled(true);
    int changed = 0;
    for (size_t i = 0; i < with.size(); i += 4)
        changed += !std::equal(&with[i], &with[i + 3], &without[i], [](int a, int b) { return std::abs(a - b) < 16; });
    Bounds box = picture->GetBounds();
    Vector2 size = (camera->WorldToScreen(box.Max()) - camera->WorldToScreen(box.Min())) / 2;
    return changed / (size.x * size.y);
}

// Every face can be seen, also a baby's behind a counter or at a window.
void TourOfUse::ExpectSeenFaces() {
    constexpr float kLeast = 0.15f;         // a third of both eyes, because eyes fill only a part of their box
    std::vector<Ref<KTSprites>> passersBy;  // hidden meanwhile, because they may stand anywhere
    for (auto& figure : AllInSight<Figure>())
        if (!figure->DraggableObject()->HaveASocketParent()) {
            passersBy.push_back(figure->DraggableObject()->Sprites());
            passersBy.back()->SetActive(false);
        }
    for (auto& person : AllInSight<KTECharacterController>()) {
        auto seat = person->DraggableObject()->CurrentSocketParent();
        auto& worn = person->socketData;
        if (!seat || !IsForPeople(seat.get()) || IsHideout(seat.get()) || worn.glasses->Count() || worn.mask->Count())
            continue;
        auto& look = person->visualData;
        bool laughs = look.IsLaughing();
        look.LaughingEyes(false);
        look.OpenEyes();
        EXPECT_GT(ShareOfBox(look.eyesOpenRenderer), kLeast) << person->Describe() << " can't be seen";
        if (person->charState() == CharState::Sleeping) look.CloseEyes();
        look.LaughingEyes(laughs);
    }
    for (auto& pictures : passersBy) pictures->SetActive(true);
}

// Puts the nearest loose thing that fits into this place.
void TourOfUse::GiveNearest(const Ref<KTSocket>& place) {
    if (!place || place->Count() > 0) return;
    Ref<KTDraggableObject> nearest;
    auto distance = [&](auto& thing) { return Distance(thing->WorldPosition(), place->WorldPosition()); };
    for (auto& thing : AllInSight<KTDraggableObject>()) {
        auto ground = thing->transform->Parent();
        bool isLoose = ground && ground->Get<KTPlacementCollider>() && !thing->Get<ICharacter>();
        if (isLoose && Fits(thing, place.get()) && (!nearest || distance(thing) < distance(nearest))) nearest = thing;
    }
    if (nearest) place->Receive(nearest);
}

void TourOfUse::FillPlaces() {
    for (auto& place : AllInSight<KTSocket>())
        if (place && !IsForPeople(place.get()) && !place->Above<ICharacter>()) GiveNearest(place);
}

void TourOfUse::FillHands() {
    for (auto& person : AllInSight<KTECharacterController>())
        for (auto& place : {person->socketData.hat, person->socketData.leftHand}) GiveNearest(place);
}

void TourOfUse::PressButtons() {
    for (auto& button : AllInSight<KTClickableObject>()) {
        if (!button || button->Get<KTRoomNavigator>() || HasDoors(button.get())) continue;
        button->SimulatePointerDown(button->WorldPosition());
        button->SimulatePointerUp(button->WorldPosition());
        Frame::Advance(2);
    }
    AwaitTown();
}

// A pause leaves nothing behind: no new listener, routine or lock.
void TourOfUse::PauseOften() {
    constexpr int kOften = 5;
    auto pause = [] {
        UseAnotherApp();
        Wait(2);
    };
    auto allComponents = [] { return GameObject::FindAll<Component>(Inactive::Include); };
    for (int i = 0; i < 3; ++i) pause();  // until all has come to rest
    std::map<int, int> holders;
    for (auto* component : allComponents()) holders[component->InstanceID()] = component->GetHandle()->holders;
    int routines = Routines::Count();
    for (int i = 0; i < kOften; ++i) pause();
    EXPECT_LT(Routines::Count(), routines + kOften);
    for (auto* component : allComponents()) {
        auto earlier = holders.find(component->InstanceID());
        if (earlier == holders.end()) continue;
        EXPECT_LT(component->GetHandle()->holders, earlier->second + kOften) << component->Describe();
    }
}

TEST_P(TourOfUse, FillsTheRoom) {
    OpenDoors();
    SeatPeople();
    ExpectSeenFaces();
    FillPlaces();
    FillHands();
    Wait(1.5f);
    TakePicture(GetParam() + " in use", kWide);
    Check("filling it");
    PressButtons();
    PauseOften();
}

INSTANTIATE_TEST_SUITE_P(Rooms, TourOfUse, testing::ValuesIn(Content::NamesIn("scenes/rooms", ".json")),
                         [](auto& room) {
                             std::string testName = room.param;
                             std::erase_if(testName, [](char c) { return !std::isalnum(uint8_t(c)); });
                             return testName;
                         });

}  // namespace
