// Is anybody or anything lost when a child leaves in the middle of something? All people and things of a place must
// still be there, as large as before, and within a finger's reach.

#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "belongings.h"
#include "core/objects/clickable.h"
#include "core/objects/placement.h"
#include "core/objects/room_navigator.h"
#include "engine/device/device.h"
#include "engine/scene/content.h"
#include "player.h"
#include "ui/bottom_menu.h"

namespace {

// Something in a room that takes people or things, or answers a tap.
struct Furniture {
    std::string name;
    std::vector<Ref<KTSocket>> places;
    // Boards serve only to lay a toy on furniture that also has buttons, so furniture with boards
    // alone is left out of the tour.
    std::vector<Ref<KTPlacementCollider>> boards;
    std::vector<Ref<KTClickableObject>> buttons;
};

// Uses all furniture of every room, and interrupts each use: the camera looks into another room, the town closes, or a
// finger takes people out, or fetches them from the strip of people.
class TourOfInterruptions : public Search, public testing::WithParamInterface<std::string> {
  protected:
    // A place needs at least two rooms: looking elsewhere goes to the second room from the first,
    // and to the first from any other.
    void SetUp() override { OpenRooms(rooms = RoomsOf(GetParam())); }

    std::vector<Furniture> FurnitureIn(const std::string& room);
    void UseFurniture(Furniture& furniture);
    void UseAllAndRest(const std::string& room);
    void Then(const std::string& event);  // adds to the story, and looks for lost people and things
    void InspectAll();

    const std::vector<std::string>& Rooms() const { return rooms; }
    std::string done;  // the story so far
    // Empty until the test body fills it, after SetUp has opened the rooms. Then() and PauseApp()
    // read it unchecked, so neither may run earlier.
    std::optional<Belongings> belongings;

  private:
    struct Guest {  // a thing or somebody who was put into a place
        Ref<KTDraggableObject> thing;
        Ref<KTSocket> place;
    };
    Ref<KTDraggableObject> GuestFor(KTSocket* place);
    Ref<KTDraggableObject> GuestFor(KTPlacementCollider* board);
    template <class F>
    Ref<KTDraggableObject> Choose(const KTBehaviour* place, F&& fits);
    bool Carry(const Ref<KTDraggableObject>& thing, const Component* target, Vector2 place);
    bool PutInto(const Ref<KTDraggableObject>& thing, const Ref<KTSocket>& place);
    void PutInAgain(const Guest& guest, Furniture& furniture);
    void LayToyOn(const Ref<KTPlacementCollider>& board);
    void PressButtons(Furniture& furniture);
    static bool IsOnTheWay(const Ref<KTDraggableObject>& person);
    static KTDraggableObject* StuckInStrip();
    void LookElsewhere();
    bool FetchFromStrip(const Ref<KTDraggableObject>& guest);
    void TakeOut(const Ref<KTDraggableObject>& guest);
    void Inspect(const Ref<KTDraggableObject>& thing);
    void PauseApp();

    static constexpr int kAway = 40;  // frames out of sight until people move to the strip
    std::vector<std::string> rooms;
    // Counted when a thing is chosen, even if putting it down then fails. Choose() prefers low
    // counts, and TakeOut() picks its way by whether the count is odd.
    std::map<KTDraggableObject*, int> turns;  // how often each thing was put somewhere
};

// The event joins the story before the checks, so that a failure names the step that has just
// happened. The story grows until the next piece of furniture starts it anew.
void TourOfInterruptions::Then(const std::string& event) {
    done += ", " + event;
    belongings->NoteLost([&] { return done; });
    Check(done);
}

// Groups the parts of a room by the path of the furniture they belong to. The map sorts by path,
// so the order of use doesn't depend on the order in which objects are found.
std::vector<Furniture> TourOfInterruptions::FurnitureIn(const std::string& room) {
    std::map<std::string, Furniture> byName;
    auto furnitureWith = [&](const Component* part) -> Furniture& {
        auto name = FurnitureOf(part)->gameObject->Path();
        byName[name].name = name;
        return byName[name];
    };
    // Places on a person are left out here. UseFurniture() comes to a person's mask place by
    // itself, once that person is seated.
    for (auto* place : KTSocket::sockets) {
        if (!place->Above<ICharacter>() && place->socketTag.name != "Miscs\\TrashCan" && RoomOf(place) == room)
            furnitureWith(place).places.push_back(place);
    }
    for (auto* board : GameObject::FindAll<KTPlacementCollider>()) {
        if (board->gameObject->Layer() == PhysicsLayer::L_SHELF() && RoomOf(board) == room)
            furnitureWith(board).boards.push_back(board);
    }
    // Room navigators are no furniture: a tap on them is about changing rooms. Things that can be
    // dragged are guests, not buttons.
    for (auto* button : GameObject::FindAll<KTClickableObject>()) {
        if (!button->Get<KTRoomNavigator>() && !button->Get<KTDraggableObject>() && RoomOf(button) == room)
            furnitureWith(button).buttons.push_back(button);
    }
    std::vector<Furniture> list;
    for (auto& [name, furniture] : byName)
        if (!furniture.places.empty() || !furniture.buttons.empty()) list.push_back(furniture);
    return list;
}

// The fitting thing or person that has had the fewest turns; of several, the nearest one.
template <class F>
Ref<KTDraggableObject> TourOfInterruptions::Choose(const KTBehaviour* place, F&& fits) {
    // Tuples compare from left to right, so turns come before distance: a thing with 0 turns at
    // distance 5 is tried before one with 1 turn at distance 0.5.
    std::vector<std::tuple<int, float, KTDraggableObject*>> guests;
    std::string room = RoomOf(place);
    for (auto* thing : GameObject::FindAll<KTDraggableObject>()) {
        auto collider = thing->Physics()->DraggableCollider();
        bool isFree = thing->Enabled() && collider->Enabled() && !collider->IsLocked() && RoomOf(thing) == room;
        // Clothes on a person stay there; taking them would undress somebody instead of using a
        // loose thing.
        bool isWorn = thing->Get<IWearable>() && thing->Above<ICharacter>();
        if (isFree && !isWorn && fits(thing))
            guests.emplace_back(turns[thing], Distance(thing->WorldPosition(), place->WorldPosition()), thing);
    }
    std::sort(guests.begin(), guests.end());
    for (auto& [turnCount, distance, guest] : guests) {
        Show(guest);
        // A covered thing offers no point to touch. It is passed over without using up a turn, and
        // the next best one is tried.
        if (!TouchPlaceOf(guest)) continue;
        ++turns[guest];
        return guest;
    }
    return nullptr;
}

Ref<KTDraggableObject> TourOfInterruptions::GuestFor(KTSocket* place) {
    return Choose(place, [=](KTDraggableObject* thing) {
        // A tag that only detects hovering doesn't let the thing stay in the place, so it doesn't
        // count as fitting. Neither does the place where the thing already sits.
        auto* tag = thing->ContainsSocketTag(place->socketTag);
        return tag && !tag->onlyDetectHover && thing->CurrentSocketParent() != place && TakesNow(place, thing);
    });
}

Ref<KTDraggableObject> TourOfInterruptions::GuestFor(KTPlacementCollider* board) {
    return Choose(board, [](KTDraggableObject* thing) {
        return thing->DoNotHaveASocketParent() && !thing->Get<ICharacter>() &&
               thing->Physics()->placementLayers.Has(PhysicsLayer::L_SHELF());
    });
}

// Drags a thing until its middle is at the given point, and lets go. False means that it was never
// picked up; true says only that it was dropped, not where it ended.
bool TourOfInterruptions::Carry(const Ref<KTDraggableObject>& thing, const Component* target, Vector2 place) {
    Show(thing);
    auto grip = TouchPlaceOf(thing);
    if (!grip) return false;
    Press(*grip);
    // A short pull first shows whether the finger really got the thing. If not, the finger must
    // still be lifted, or the next press would start with it down.
    Move(*grip + Vector2(0, 0.3f), 3);
    if (!thing || !thing->IsMoving()) {
        Release();
        return false;
    }
    Show(target);
    // The finger seldom holds a thing by its middle, so each pass moves the finger by the gap that
    // is left. With the finger at x 7.5, the middle at 7 and the goal at 10, it goes to 10.5.
    // Later passes correct what changed on the way.
    for (int frames : {4, 2, 2})
        if (thing) Move(Finger() + place - Tour::Middle(thing), frames);
    Release();
    Frame::Advance(8);
    return true;
}

bool TourOfInterruptions::PutInto(const Ref<KTDraggableObject>& thing, const Ref<KTSocket>& place) {
    // The order matters: Carry() lets frames pass, in which the thing or the place may vanish, so
    // both are checked again before the place is asked.
    return Carry(thing, place, place->Collider()->GetBounds().center) && thing && place && place->Contains(thing);
}

void TourOfInterruptions::PressButtons(Furniture& furniture) {
    int buttonsLeft = 3;
    for (auto& button : furniture.buttons) {
        // Checked anew for each button, because an earlier tap may have removed or hidden it.
        // Buttons that drive away are skipped, since the tour still needs this furniture here.
        if (!button || !button->gameObject->ActiveInHierarchy() || DrivesAway(button)) continue;
        Show(button);
        auto place = TouchPlaceOf(button);
        if (!place) continue;
        Tap(*place);
        Frame::Advance(5);
        // Only buttons that were really tapped count towards the three.
        if (--buttonsLeft == 0) break;
    }
    Frame::Advance(5);
}

// Somebody who waits in the strip of people, and whom no finger can take; or null.
KTDraggableObject* TourOfInterruptions::StuckInStrip() {
    for (auto* person : KTECharacterController::characters) {
        auto thing = person->DraggableObject();
        if (person->IsInMenu() && thing->Physics()->DraggableCollider()->IsLocked() && !IsCaught(thing)) return thing;
    }
    return nullptr;
}

void TourOfInterruptions::LookElsewhere() {
    std::string room = Room();
    float x = KTCameraManager::Instance()->CameraTransform()->Position().x;
    GoTo(room == rooms[0] ? rooms[1] : rooms[0], 0);
    Frame::Advance(kAway);
    // Waits at most 5 times 30 frames more, and stops as soon as nobody is stuck. Whoever is still
    // locked after that is reported.
    for (int wait = 0; StuckInStrip() && wait < 5; ++wait) Frame::Advance(30);  // a short ride may still go on
    if (auto* person = StuckInStrip())
        ADD_FAILURE() << person->Describe() << " can't be called from the strip of people after " << done;
    // Returns to the same camera position, so that the furniture in use is in view again.
    GoTo(room, x);
    Frame::Advance(10);
}

void TourOfInterruptions::PauseApp() {
    std::string room = Room();
    float x = KTCameraManager::Instance()->CameraTransform()->Position().x;
    Device::ReportPause(true);
    // Looks while the app is still paused: whoever is between two rooms at this moment, such as in
    // flight, must already belong to one.
    for (auto& thing : belongings->All()) {
        if (thing && thing->gameObject->ActiveInHierarchy() && !thing->Above<KTRoom>())
            ADD_FAILURE() << thing->Describe() << " is in no room when the town closes after " << done;
    }
    Device::ReportPause(false);
    Frame::Advance(5);
    GoTo(room, x);
    Frame::Advance(10);
}

// Moves to another room, and drags the person there from the strip. False when the person is still in the old room.
bool TourOfInterruptions::FetchFromStrip(const Ref<KTDraggableObject>& guest) {
    auto person = guest->Get<KTECharacterController>();
    // Only people go to the strip. For a toy this returns before the room changes, and TakeOut()
    // uses the finger instead.
    if (!person) return false;
    std::string room = Room();
    GoTo(room == rooms[0] ? rooms[1] : rooms[0], 0);
    Frame::Advance(kAway);
    auto& strip = *BottomMenu::Instance();
    // People move to the strip only after some time out of sight, hence the wait above. Somebody
    // who isn't there by now is left alone, and the result tells where they are.
    if (person->IsInMenu()) {
        strip.SetActiveMenuGroup(person->GetGroupString());
        strip.ShowMenu();
        Frame::Advance(15);
        Press(person->WorldPosition() + Vector2(0, 1));
        Frame::Advance(4);
        Move(Finger() + Vector2(0, 5), 8);
        Release();
        Frame::Advance(20);
        strip.HideMenu(true);
    }
    return RoomOf(guest) != room;
}

void TourOfInterruptions::TakeOut(const Ref<KTDraggableObject>& guest) {
    std::string name = guest->GetName();
    // An odd count tries the strip first, an even one goes straight to the finger. So a person put
    // somewhere for the first time is fetched from the strip, and the second time is pulled out.
    if (turns[guest.get()] % 2 && FetchFromStrip(guest)) {
        Then(name + " fetched from the strip of people");
    } else {
        if (!guest) return;
        Show(guest);
        auto grip = TouchPlaceOf(guest);
        if (!grip) return;
        Press(*grip);
        Move(*grip + Vector2(1.5f, 1), 5);
        Release();
        if (guest) WaitUntilStill(guest);
        Then(name + " taken out");
    }
    Frame::Advance(20);  // a thing that was let go behind another one comes forward
    if (!guest) return;
    auto collider = guest->Physics()->DraggableCollider();
    bool isBroken = !guest->Physics()->Simulated() || !collider->Enabled() || collider->IsLocked();
    if (!isBroken) Inspect(guest);  // the test inspects broken things at the end, when they are whole again
}

// Checks shape first, and reach only when the shape is right, so a thing gets one message at most.
// Things in a place are skipped, because a place may change their size or cover them.
void TourOfInterruptions::Inspect(const Ref<KTDraggableObject>& thing) {
    bool isThere = thing && thing->gameObject->ActiveInHierarchy() && thing->Sprites()->Active();  // or it grows back
    if (!isThere || thing->CurrentSocketParent()) return;
    auto fault = DistortionOf(thing, belongings->SizeOf(thing));
    if (fault.empty()) fault = FaultOf(thing);
    if (!fault.empty()) ADD_FAILURE() << thing->Describe() << " " << fault << " after " << done;
}

// Puts a toy onto a free part of the board, because the furniture may fold, turn or drive away with the toy.
void TourOfInterruptions::LayToyOn(const Ref<KTPlacementCollider>& board) {
    auto toy = board && board->gameObject->ActiveInHierarchy() ? GuestFor(board) : nullptr;
    if (!toy) return;
    Show(board);
    Bounds top = board->Collider()->GetBounds();
    Bounds size = toy->Physics()->DraggableCollider()->GetBounds();
    // Tries the middle first, then points towards both ends. On a board 8 wide with its middle at
    // x 4, these are 4, 2, 6, 0.8 and 7.2. The toy's half height is added to the board's top, so
    // that its lower edge meets the board.
    for (float part : {0.f, -0.25f, 0.25f, -0.4f, 0.4f}) {
        Vector2 place(top.center.x + part * top.Size().x, top.Max().y + size.extents.y);
        // Something can already be touched here, so the toy would land on it or behind it. If all
        // five points are taken, no toy is laid down.
        if (KTCameraManager::Instance()->GetObjectAtPosition(place)) continue;
        std::string name = toy->GetName();
        Carry(toy, board, place);
        if (toy) WaitUntilStill(toy);
        Then(name + " laid on it");
        return;
    }
}

// Whether this person moves just now: flies, slides or climbs.
bool TourOfInterruptions::IsOnTheWay(const Ref<KTDraggableObject>& person) {
    if (!person || !person->Get<ICharacter>()) return false;
    // Compares positions two frames apart, so calling this lets time pass; the person may even be
    // gone afterwards.
    Vector2 before = person->WorldPosition();
    Frame::Advance(2);
    return person && Distance(before, person->WorldPosition()) > 0.01f;
}

void TourOfInterruptions::PutInAgain(const Guest& guest, Furniture& furniture) {
    auto& [thing, place] = guest;
    if (!thing || !place || !thing->gameObject->ActiveInHierarchy() || place->Contains(thing)) return;
    std::string name = thing->GetName();
    // A place may refuse while it is shut or busy. Each failed try waits 30 frames and presses the
    // buttons, which may open it. After four tries the tour goes on: a refusal is no loss.
    for (int tries = 0; tries < 4 && thing && place && !place->Contains(thing); ++tries) {
        if (!place->gameObject->ActiveInHierarchy() || !TakesNow(place, thing) || !PutInto(thing, place)) {
            Frame::Advance(30);
            PressButtons(furniture);
        }
    }
    Then(name + " put in again");
}

void TourOfInterruptions::UseFurniture(Furniture& furniture) {
    done = "in " + furniture.name;
    std::vector<Guest> guests;
    // Puts one guest into a place, and interrupts at once if the guest is a person still moving.
    // Only guests that really arrived are remembered for taking out, but the story tells of the
    // attempt in any case.
    auto put = [&](const Ref<KTSocket>& place) {
        auto guest = place && place->gameObject->ActiveInHierarchy() ? GuestFor(place) : nullptr;
        if (!guest) return;
        // The names are read before the drag, because guest and place may be gone after it.
        std::string event = guest->GetName() + " put into " + place->GetName();
        if (PutInto(guest, place)) guests.push_back({guest, place});
        if (IsOnTheWay(guest)) {
            PauseApp();
            LookElsewhere();
        }
        Then(event);
    };
    for (auto& place : furniture.places)
        if (guests.size() < 3) put(place);
    // A copy, because put() adds to guests, and growing a vector in a loop over it would
    // invalidate the loop's iterators.
    std::vector<Guest> seated = guests;
    for (auto& guest : seated) {
        auto person = GetFrom<KTECharacterController>(guest.thing);
        if (person) put(person->socketData.mask);  // like the dentist's
    }
    // Without buttons nothing would set the furniture in motion under the toy, so there is no
    // point in laying one.
    if (!furniture.buttons.empty() && !furniture.boards.empty()) LayToyOn(furniture.boards.front());
    if (!furniture.buttons.empty()) {
        PressButtons(furniture);
        Then("tapped");
    }
    LookElsewhere();
    Then("seen again after a look elsewhere");
    if (guests.empty()) return;
    // The furniture is started again, so that guests are taken out while it may be in motion.
    PressButtons(furniture);
    for (auto& guest : guests)
        if (guest.thing) TakeOut(guest.thing);
    PressButtons(furniture);
    for (auto& guest : guests) PutInAgain(guest, furniture);
}

// Starts all furniture of the room, closes the town several times, and then lets everything rest.
void TourOfInterruptions::UseAllAndRest(const std::string& room) {
    done = "all of " + room + " in use";
    constexpr int kAtOnce = 6;
    int inUse = 0;
    for (auto& furniture : FurnitureIn(room)) {
        PressButtons(furniture);
        // With 14 pieces of furniture the town closes after the 6th and the 12th, and once more
        // after the loop.
        if (++inUse % kAtOnce == 0) PauseApp();
    }
    PauseApp();
    Frame::Advance(20 * 30);  // a carousel turns for 18 seconds, and a pause doesn't end that
    Then("and a rest");
    for (auto& thing : belongings->All()) {
        bool isPet = thing && thing->Get<KTEPetController>();
        if (!thing || !(isPet || thing->Get<ICharacter>()) || !thing->CurrentSocketParent() || RoomOf(thing) != room)
            continue;
        // The sizes are compared without their signs, because a person or pet who faces the other
        // way may be mirrored, with a negative x.
        Vector3 size = thing->transform->LossyScale();
        EXPECT_NEAR(std::abs(size.x), std::abs(size.y), 0.02f)
            << thing->Describe() << " is out of shape after " << done;
        // DeltaAngle gives the short way round: 350 degrees count as 10, not as lying down.
        bool isOnItsSide = isPet && std::abs(DeltaAngle(0, thing->transform->Euler().z)) > 60;
        EXPECT_FALSE(isOnItsSide) << thing->Describe() << " lies on its side after " << done;
    }
}

void TourOfInterruptions::InspectAll() {
    std::vector<Ref<KTDraggableObject>> people;
    for (auto& thing : belongings->Loose()) {
        if (!thing) continue;
        Inspect(thing);
        if (!thing || !thing->Get<ICharacter>()) continue;
        // Compares only with people already passed, so each pair is looked at once and nobody is
        // compared with themselves.
        for (auto& neighbour : people) {
            if (neighbour && Distance(neighbour->WorldPosition(), thing->WorldPosition()) < 0.05f)
                ADD_FAILURE() << thing->Describe() << " stands in " << neighbour->Describe() << " after " << done;
        }
        people.push_back(thing);
    }
}

TEST_P(TourOfInterruptions, LoseNobodyAndNothing) {
    belongings.emplace();
    for (auto& room : Rooms()) {
        GoTo(room, 0);
        Frame::Advance(10);
        for (auto& furniture : FurnitureIn(room)) {
            // Every piece starts from the same view, because the one before may have left the
            // camera elsewhere, even in another room.
            GoTo(room, 0);
            UseFurniture(furniture);
        }
        UseAllAndRest(room);
    }
    Frame::Advance(40 * 30);  // until all has grown back
    Then("a long rest");
    belongings->Check("after a rest");
    InspectAll();
    CloseApp();
    OpenRooms(Rooms());
    done = "a restart";
    // The restart built all objects anew, so the belongings must be matched with the new ones
    // before anything is checked.
    belongings->FindAgain();
    belongings->Check("after a restart");
    InspectAll();
}

// One test for each place file. The file's name becomes part of the test's name, so it may hold
// only letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(Places, TourOfInterruptions, testing::ValuesIn(Content::NamesIn("data/places", ".json")),
                         [](auto& place) { return place.param; });

}  // namespace
