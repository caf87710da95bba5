// Does a child find the way to each room and back, and does nothing bar it? Arrows and signs must lead everywhere, and
// must be free to touch when the town begins.

#include "core/game/identifier.h"
#include "core/objects/room_navigator.h"
#include "engine/ui/canvas.h"
#include "player.h"
#include "tour.h"
#include "visit.h"

namespace {

// Doesn't follow the arrows with a finger, because some come out only by play: a manhole is opened, an aircraft takes
// off. Each room's own tour takes the arrows that it has.
TEST_F(Tour, ArrowsLeadToEveryRoomAndTheBackKeyHome) {
    std::multimap<std::string, std::string> ways;
    for (auto* arrow : GameObject::FindAll<KTRoomNavigator>(Inactive::Include)) {
        auto room = arrow->Above<KTRoom>();
        ways.emplace(room ? room->Name() : "", arrow->goToRoom.RoomName);
    }
    std::string start = KTGeneralGameManager::Instance()->startRoom.RoomName;
    std::set<std::string> reached{start, ""};  // "" stands for arrows that are in all rooms
    for (size_t reachedBefore = 0; reachedBefore < reached.size();) {
        reachedBefore = reached.size();
        for (auto& [from, to] : ways)
            if (reached.count(from)) reached.insert(to);
    }
    for (auto& room : KTGeneralGameManager::Instance()->rooms)
        EXPECT_TRUE(reached.count(room.RoomName)) << "no arrow leads to " << room.RoomName;

    std::map<std::string, std::string> back;
    for (auto* room : KTRoom::rooms()) back[room->Name()] = room->PreviousRoom.RoomName;
    for (auto& [from, to] : back) {
        std::string room = from;
        for (size_t steps = 0; room != start && steps < back.size(); ++steps) room = back[room];
        EXPECT_EQ(room, start) << "the back key runs in a circle from " << from;
    }
}

// Whoever arrives in a room sees the way back, also when a door leads into a long street.
TEST_F(Tour, WhoArrivesSeesWhereTheyCameFrom) {
    auto arrows = GameObject::FindAll<KTRoomNavigator>();
    float half = KTCameraManager::Instance()->GameCamera()->View().width / 2;
    for (auto* arrow : arrows) {
        auto from = arrow->Above<KTRoom>();
        auto* to = KTGeneralGameManager::Instance()->ReturnReferencedRoom(arrow->goToRoom);
        if (!from || !to || arrow->startLocation < 0) continue;
        float left = to->leftLimit + half, right = std::max(left, to->rightLimit - half);
        float x = std::clamp(Lerp(to->leftLimit, to->rightLimit, arrow->startLocation), left, right);
        std::optional<float> away;
        for (auto* back : arrows)
            if (back->Above<KTRoom>() == to->room && back->goToRoom.RoomName == from->Name())
                away = std::min(away.value_or(1000), std::abs(back->WorldPosition().x - x));
        EXPECT_LT(away.value_or(0), half + 1) << arrow->gameObject->Path();
    }
}

// Some rooms hide the buttons of the interface.
TEST_F(Tour, WhoComesFromTheStartScreenSeesAButtonOrAWayOut) {
    auto& cameras = *KTCameraManager::Instance();
    auto buttons = GameObject::Find("OverlayCanvas")->Get<Canvas>();
    auto arrows = GameObject::FindAll<KTRoomNavigator>();
    std::set<std::string> rooms;
    for (auto* card : GameObject::FindAll<KTRoomNavigator>(Inactive::Include)) {
        if (auto board = card->Above<KTRoom>(); !board || board->Name() != "Start") continue;
        cameras.GoToRoom(card->goToRoom, card->startLocation);
        Frame::Advance();
        auto isSeen = [&](auto* arrow) {
            return IsHere(arrow) && cameras.GameCamera()->View().Contains(arrow->WorldPosition());
        };
        EXPECT_TRUE(buttons->Enabled() || std::ranges::any_of(arrows, isSeen)) << Room();
        rooms.insert(Room());
    }
    EXPECT_GT(rooms.size(), 100u);
}

// Children who can't read find their way by the pictures on the signs.
TEST_F(Tour, EverySignShowsARoom) {
    int signs = 0;
    for (auto* arrow : GameObject::FindAll<KTRoomNavigator>()) {
        auto picture = arrow->transform->FindChild("Sign/Picture/Room/Picture");
        if (!picture || !picture->gameObject->ActiveInHierarchy()) continue;
        ++signs;
        EXPECT_TRUE(picture->gameObject->Get<SpriteRenderer>()->GetSprite()) << arrow->gameObject->Path();
    }
    EXPECT_GT(signs, 200);
}

// The smaller side of the button's largest touchable part. A door has one such part for each of its pictures.
float RoomForAFinger(const KTClickableObject* button) {
    bool isOut = button->gameObject->ActiveInHierarchy();  // else all parts count, as the button will be later
    float largest = 0;
    for (auto* part : button->gameObject->AllWithin<Collider2D>(isOut ? Inactive::Skip : Inactive::Include)) {
        auto owner = part->Get<IRequireOrderAndLayerUpdate>();
        if (!owner && part->Body()) owner = part->Body()->Get<IRequireOrderAndLayerUpdate>();
        auto size = part->GetBounds().Size();
        if (owner == button && part->IsTrigger() && part->Enabled())
            largest = std::max(largest, std::min(size.x, size.y));
    }
    return largest;
}

void ExpectRoomForFingers(const std::string& when) {
    constexpr float kFinger = 0.5f;  // world units; 0.7 is better
    // These may be thin: a finger takes a gathered curtain also from beside it, and a rolled-up screen does nothing.
    static const std::set<std::string> kThin{"Pet salon/Things/Fitting room/Curtains/Left",
                                             "Pet salon/Things/Fitting room/Curtains/Right",
                                             "Classroom/Things/Projector/Canvas"};
    for (auto* button : GameObject::FindAll<KTClickableObject>(Inactive::Include)) {
        if (button->Get<KTDraggableObject>() || button->Get<KTSocket>() || kThin.count(button->gameObject->Path()))
            continue;
        float room = RoomForAFinger(button);  // 0 while nobody can touch the button, or if it was never active
        EXPECT_TRUE(room == 0 || room > kFinger - 0.01f)
            << button->gameObject->Path() << " leaves " << room << " for a finger" << when;
    }
}

// At the start nothing stands in front of a door, and no button is behind a door or too small for a finger.
TEST_F(Tour, DoorsAndButtonsCanBeTouched) {
    constexpr float kMost = 0.2f;  // share of the door; pictures have empty corners
    constexpr float kBackdrop = 6;
    auto overlap = [](const Bounds& a, const Bounds& b) {
        float width = std::min(a.Max().x, b.Max().x) - std::max(a.Min().x, b.Min().x);
        float height = std::min(a.Max().y, b.Max().y) - std::max(a.Min().y, b.Min().y);
        return std::max(0.f, width) * std::max(0.f, height);
    };
    for (auto* arrow : GameObject::FindAll<KTRoomNavigator>()) {
        auto room = arrow->Above<KTRoom>();
        auto door = arrow->Get<SpriteRenderer>();
        if (!room || !door || !door->GetSprite()) continue;
        auto bounds = door->GetBounds();
        auto things = room->transform->FindChild("Things");
        for (auto* picture : things->gameObject->AllWithin<SpriteRenderer>()) {
            if (picture->transform->IsWithin(arrow->transform) || !picture->GetSprite()) continue;
            if (picture->GetBounds().Size().x > kBackdrop) continue;  // a background, like a sea or lamplight
            float covered = overlap(bounds, picture->GetBounds()) / (bounds.Size().x * bounds.Size().y);
            EXPECT_LT(covered, kMost) << room->Name() << ": " << picture->gameObject->Path() << " before "
                                      << arrow->gameObject->Path();
        }
        for (auto* button : things->gameObject->AllWithin<KTClickableObject>()) {
            auto collider = button->EventCollider();
            if (button->Get<KTRoomNavigator>() || !collider || !collider->Enabled()) continue;
            auto place = collider->GetBounds();
            float hidden = overlap(bounds, place) / (place.Size().x * place.Size().y);
            EXPECT_LT(hidden, 0.8f) << button->gameObject->Path() << " behind " << arrow->gameObject->name;
        }
    }

    ExpectRoomForFingers("");
    for (auto* door : GameObject::FindAll<KTClickableObject>())
        if (HasScript(door->gameObject, "KTEClickObjectAnimation") || HasScript(door->gameObject, "KTEDoor")) {
            door->SimulatePointerDown({});
            door->SimulatePointerUp({});
        }
    Frame::Advance(30);
    ExpectRoomForFingers(" once it was tapped");
}

// A record or a radio that plays before anybody touches it would disturb the music of the rooms.
TEST_F(Tour, NobodyPlaysMusicButTheRooms) {
    Frame::Advance(30);
    for (auto* source : GameObject::FindAll<AudioSource>()) {
        if (!source->IsPlaying() || source->volume <= 0 || !source->clip) continue;
        bool isMusic = source->clip->name.starts_with("music/");
        EXPECT_TRUE(!isMusic || source->Get<KTRoom>()) << source->gameObject->Path() << " plays " << source->clip->name;
    }
}

// Radios and films go on while the player is away.
TEST_F(Tour, NoRoomIsHeardInTheNext) {
    constexpr float kNextRoom = 30;  // units to the camera there, or more
    for (auto* source : GameObject::FindAll<AudioSource>(Inactive::Include)) {
        bool isHeardAfar = source->rolloffMode == AudioRolloffMode::Logarithmic || source->maxDistance > kNextRoom;
        EXPECT_FALSE(source->spatialBlend > 0 && isHeardAfar)
            << source->gameObject->Path() << " needs a linear rolloff and a shorter maxDistance";
    }
}

// Saves know a thing's place in the world, so a room mustn't move when others are added.
struct TourOfPlaces : Visit {};

TEST_F(TourOfPlaces, StayWhereTheyStoodWhenOthersAreBuilt) {
    Open("Kitchen", {"Street"});
    Vector2 kitchen = Place("Things"), street = Place("Street");
    EXPECT_NE(kitchen, street);
    Frame::Reset();
    Open("Kitchen", {"Bedroom", "Street"});
    EXPECT_EQ(Place("Things"), kitchen);
    EXPECT_EQ(Place("Street"), street);
    EXPECT_GT(Place("Bedroom").x, street.x);
}

// Saves also know a thing by its number.
TEST_F(TourOfPlaces, HaveThingsWithTheSameNumbersEveryTime) {
    std::map<int, std::string> first;
    for (int round = 0; round < 2; ++round) {
        Tour::Open("Town");
        std::map<int, std::string> numbers;
        for (auto* identifier : GameObject::FindAll<KTIdentifier>(Inactive::Include)) {
            bool isNew = numbers.emplace(identifier->ID, identifier->GetName()).second;
            EXPECT_TRUE(identifier->ID && isNew) << identifier->Describe();
        }
        EXPECT_GT(numbers.size(), 50u);
        if (round == 0) first = numbers;
        EXPECT_EQ(numbers, first);
    }
}

TEST_F(TourOfPlaces, HaveTheirPictureInTheMiddleOfASign) {
    OpenRooms({"Fire yard", "Fire garage"});
    for (int restarts = 0; restarts < 2; ++restarts) OpenAgain();
    int signs = 0;
    for (auto* arrow : GameObject::FindAll<KTRoomNavigator>()) {
        auto disc = arrow->transform->FindChild("Sign/Picture");
        if (!disc || !disc->gameObject->ActiveInHierarchy()) continue;
        ++signs;
        auto picture = disc->FindChild("Room/Picture")->gameObject->Get<SpriteRenderer>();
        EXPECT_LT(Distance(picture->GetBounds().center, disc->Position()), 0.1f) << arrow->gameObject->Path();
    }
    EXPECT_GT(signs, 2);
}

TEST_F(TourOfPlaces, ShowWhatFallsBeforeTheFurniture) {
    Open(R"({"use": "Standing", "name": "Books", "at": [0, 1.9], "picture": "furniture/bookcase"},
            {"use": "Food", "name": "Pie", "picture": "firestation/pie", "at": [4, 0.8]})");
    auto pie = At<KTDraggableObject>("Pie");
    pie->SetWorldPosition(Place("Books") + Vector2(0, 1));
    pie->BeginDrop();
    Wait(2);
    EXPECT_GT(pie->SortingOrder(), At<SortingGroup>("Books")->SortingOrder());
}

}  // namespace
