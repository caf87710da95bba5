/*
 * Checks what becomes of a played town when the app is closed and opened again, with the same
 * content or with content that was edited in between. A test typically writes content, opens the
 * town, changes it as play would, pauses so that the town is saved, perhaps edits content or
 * damages saved files, and opens the town anew to compare. Edits come after Pause, so that the
 * save still belongs to the older content. Many tests then start more than once: the first start
 * applies the edit to the old save, and the later ones load what the start before them has saved.
 * The small scripts at the top are probes that show whether fields, references and events were
 * restored in the right order.
 */
#include "core/game/saved_references.h"
#include "core/objects/sensitive.h"
#include "core/objects/socket.h"
#include "core/objects/spawners.h"
#include "core/persistence/sharing.h"
#include "engine/animate/animator.h"
#include "engine/device/touch.h"
#include "engine/draw/camera.h"
#include "engine/draw/mesh.h"
#include "engine/machine/state_machine.h"
#include "engine/scene/record_json.h"
#include "engine/scene/scene.h"
#include "engine/ui/selectable.h"
#include "failing_disk.h"
#include "sibling_app.h"
#include "wait_until.h"

namespace {

// A script of a thing. It isn't saved, like most scripts.
class Winder : public KTBehaviour {
    COMPONENT(Winder, KTBehaviour)
    Ref<Transform> wheel;
    Ref<KTDraggableObject> friendly;
    int32_t turns = 0;
    void Awake() override {
        // Multiplying makes a second pass visible: content's 4 must read 40 afterwards. If the
        // result were saved and went through here again, or Awake ran twice, it would read 400.
        turns *= 10;
        // Notes whether the reference was already set at this very moment. If wheel were filled in
        // later, it would look right to a test, but ready would stay false.
        ready = wheel;
    }

    bool ready = false;
};
DESCRIBE(Winder, wheel, friendly, turns).NotSaved();

// A saved script. Its field winder refers to a script that isn't saved. Only content sets teeth and turned.
class Key : public KTBehaviour {
    COMPONENT(Key, KTBehaviour)
    Ref<Winder> winder;
    std::string ID;
    int32_t uses = 0, teeth = 0;
    Ref<Transform> turned, fits;
    RGameObject opens;
    // It isn't among the described fields, so it starts at 0 in a new Key and counts the loads
    // that this one object has heard of.
    int loads = 0;
    // Listening begins in Start, so a load event sent before Start has run would be missed, and
    // loads would stay 0.
    void Start() override { Listen(KTSharing::Instance()->onAfterLoad, &Self::Count); }
    void Count() { ++loads; }
};
DESCRIBE(Key, winder, ID, uses, teeth, turned, fits, opens).ContentOnly({"teeth", "turned"});

// Stands beside the rooms' saved parts and counts who touches the ball.
class Keeper : public KTBehaviour {
    COMPONENT(Keeper, KTBehaviour)
    RGameObject ball;
    // Content points this at the component of the same object that ball refers to, so that a
    // reference to an object and one to a component can be checked against each other.
    RComponent same;
    int touched = 0;
    void WhenLoaded() override {
        EXPECT_EQ(same.GetTarget<KTDraggableObject>()->gameObject, ball.Target());
        // The listener hangs on the ball that is found at this moment. If a later step put another
        // ball in its place, touches of that one wouldn't be counted.
        Listen(same.GetTarget<KTDraggableObject>()->OnPointerDown, &Self::Count);
    }

    void Count() { ++touched; }
};
DESCRIBE(Keeper, ball, same).NotSaved();

struct RestartTest : SavedTown {
    // Saves and opens again with unchanged content. The log capture begins after Pause, so an
    // error logged while opening fails the test, but one logged while saving doesn't. As this is
    // an EXPECT, the calling test goes on after a failure.
    static void Restart() {
        Pause();
        LogCapture log;
        OpenAgain();
        EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
    }

    // Saves the town. The rooms' files also have good copies then.
    static void SaveWithCopies() {
        // The app is left paused at the end. A test that wants to play on has to call Resume
        // first; the others go on to change files and open the town again.
        Restart();
        Frame::Advance(20);  // until this counts as a start that went well
        Pause();
    }

    // Opens the app for the first time after an update, or once more.
    static void StartUpdated(int earlierStarts) {
        // Before the first start the test has already paused and then edited the content, so this
        // only opens. Pausing again would save after the edit. Later starts go through Restart,
        // which first saves the updated town, so that they check what the update has written.
        // Restart also demands a log without errors, which the first start doesn't.
        if (earlierStarts)
            Restart();
        else
            OpenAgain();
    }

    static void RemoveCellar() {
        auto town = ReadFile(Content::Find("scenes/SavedTown.json"));
        auto cellar = town.find(R"({"name": "Cellar")");
        // Cuts from the beginning of the cellar's entry up to the beginning of the clock's. The
        // clock has to come right after the cellar in the scene, or what stands between them goes
        // as well. Without a cellar in the text, erase gets npos as its position and throws.
        Write("scenes/SavedTown.json", town.erase(cellar, town.find(R"({"name": "Clock")") - cellar));
    }

    // Moves a finger as a child would: press, hold for 10 frames, go to the target in ten equal
    // steps with a frame after each, rest for 5 frames, let go, and wait 30 frames for the thing
    // to settle. The target is in world coordinates.
    static void Drag(const std::string& name, Vector2 to) {
        auto& camera = *KTCameraManager::Instance()->GameCamera();
        Vector2 from = Find(name)->transform->Position();
        Input::Press(0, camera.WorldToScreen(from));
        Frame::Advance(10);
        for (int i = 1; i <= 10; ++i) {
            // The screen position is worked out anew at each step, so the finger stays over the
            // right place in the world even if the camera moves during the drag. The last step has
            // i / 10.f = 1, which is the target itself.
            Input::Move(0, camera.WorldToScreen(Lerp(from, to, i / 10.f)));
            Frame::Advance();
        }
        Frame::Advance(5);
        Input::Release(0);
        Frame::Advance(30);
    }

    // The result is null if the object has no KTDraggableObject. One test uses this to tell a
    // piece of furniture from a thing of the same name.
    static KTDraggableObject* Thing(const std::string& name) { return Find(name)->Get<KTDraggableObject>(); }
};

TEST_F(RestartTest, WhatIsntSavedIsAsContentGivesIt) {
    // The template gives turns as 4, and both scripts refer to parts of their own toy: winder to
    // the toy itself, turned and wheel to its child. After a load these must be the toy's own
    // parts again, not those of another clockwork.
    Write(
        "templates/Clockwork.json",
        R"({"use": "SavedThing", "Winder": {"turns": 4, "wheel": "Wheel"}, "Key": {"winder": ".", "teeth": 5, "turned": "Wheel"},
        "children": [{"name": "Wheel"}]})");
    Furnish(R"({"use": "Clockwork", "name": "Mouse", "at": [3, 1], "Winder": {"turns": 7, "friendly": "../Frog"}},
               {"use": "Clockwork", "name": "Frog", "at": [4, 1], "Winder": {"enabled": false}},
               {"use": "Clockwork", "name": "Train", "at": [5, 1]})");
    Open();
    // Hen and Duckling are made in play, so the scene has no entry for them. What their unsaved
    // Winder contains can only come from the template.
    for (auto* name : {"Hen", "Duckling"}) Instantiate(Content::Template("Clockwork"), Floor("Kitchen"))->name = name;
    // The toys are scattered so that references have to cross rooms and levels: the Mouse's friend
    // goes to the cellar, the Hen goes into the Mouse, and the Train loses its wheel to the
    // cellar.
    Find("Frog")->transform->SetParent(Floor("Cellar"));
    Find("Hen")->transform->SetParent(Find("Mouse")->transform);
    Find("Train")->transform->FindChild("Wheel")->SetParent(Floor("Cellar"));
    Find("Mouse")->Get<Key>()->uses = 3;
    // The first restart loads what play has left, the second what a loaded town has saved. A value
    // that is multiplied or added once per load would show by the second round.
    for (int restart = 0; restart < 2; ++restart) {
        Restart();
        for (std::string name : {"Mouse", "Frog", "Train", "Hen", "Duckling"}) {
            auto* toy = Find(name);
            auto scripts = toy->GetAll<KTBehaviour>();
            // A load that took the script from the template and once more from elsewhere would
            // give two. This is an ASSERT because the lines below use the script without asking
            // whether it is there.
            ASSERT_EQ(toy->GetAll<Winder>().size(), 1u) << name;
            auto winder = toy->Get<Winder>();
            // The Mouse overrides the template's 4 with 7, so it reads 7 * 10 = 70, and the others
            // 4 * 10 = 40. The Hen stands inside the Mouse but must not get the Mouse's value.
            EXPECT_EQ(winder->turns, name == "Mouse" ? 70 : 40) << name;
            EXPECT_TRUE(winder->ready) << name << ": its wheel must be there when it is created";
            // The Train's wheel lies in the cellar by now. Its reference has to follow that wheel,
            // not a second one made anew under the Train.
            EXPECT_EQ(winder->wheel->Parent(), name == "Train" ? Floor("Cellar") : toy->transform) << name;
            EXPECT_EQ(winder->Enabled(), name != "Frog") << name;
            EXPECT_EQ(toy->Get<Key>()->winder, winder) << name;
            EXPECT_EQ(toy->Get<Key>()->teeth, 5) << name;
            EXPECT_EQ(toy->Get<Key>()->turned, winder->wheel) << name;
            // Each restart makes a new Key whose count begins at 0. So 1 means that Start ran
            // before the event of this load was sent, and that the event was sent once.
            EXPECT_EQ(toy->Get<Key>()->loads, 1) << name << " must hear of the load that brought it";
            // The template names Winder before Key. A load that restored the saved Key first and
            // then appended the unsaved Winder would turn this order round.
            EXPECT_EQ(scripts.back(), toy->Get<Key>()) << name << ": look-ups go by the order";
        }
        EXPECT_EQ(Find("Mouse")->Get<Winder>()->friendly, Thing("Frog"));
        EXPECT_EQ(Find("Mouse")->Get<Key>()->uses, 3);
    }

    // Another build of the app, with another mouse and clockworks that aren't wound up.
    Pause();
    Write("templates/Clockwork.json", R"({"use": "SavedThing"})");
    Furnish(R"({"use": "Clockwork", "name": "Mouse", "Winder": {"turns": 1}})");
    OpenAgain();
    // The scene now gives 1, so Awake makes it 10. The Mouse was played with, yet what isn't saved
    // comes from the new content alone.
    EXPECT_EQ(Find("Mouse")->Get<Winder>()->turns, 10);
    // The save still holds a Key with uses at 3, but the new template has none, so the script
    // goes. The Hen below loses its Winder in the same way, though it was made in play from the
    // older template.
    EXPECT_FALSE(Find("Mouse")->Get<Key>());
    EXPECT_FALSE(Find("Hen")->Get<Winder>());
}

// Content also sets what buttons do, what cameras see, and the triangles of meshes.
TEST_F(RestartTest, ButtonsCamerasAndMeshesAreAsContentGivesThem) {
    // The second call of the switch refers to "../..", which lies outside the saved things,
    // whereas "../Lamp" is one of them. Both kinds of target must be found again.
    Furnish(R"({"use": "SavedThing", "name": "Lamp"},
               {"use": "SavedThing", "name": "Switch",
                "Button": {"onClick": [["../Lamp", "SetActive", false], ["../..", "SetActive", true]]}},
               {"use": "SavedThing", "name": "Eye", "Camera": {"enabled": false, "orthographicSize": 3}},
               {"use": "SavedThing", "name": "Gem",
                "MeshFilter": {"mesh": {"vertices": [[0, 0], [1, 0], [0, 1]], "parts": [[0, 1, 2]]}}})");
    Open();
    // Play changes the size from content's 3 to 7. After the restart it must be 3 again, which
    // shows that this value isn't taken from the save.
    Find("Eye")->Get<Camera>()->orthographicSize = 7;
    Restart();
    auto& onClick = Find("Switch")->Get<Button>()->onClick;
    ASSERT_EQ(onClick.calls.size(), 2u);
    EXPECT_TRUE(onClick.calls[1].object) << "it isn't among the saved things";
    auto* lamp = Find("Lamp");
    // Running the event shows that its first call reaches the lamp that is there now. A reference
    // to an object from before the restart would leave this lamp active.
    onClick();
    EXPECT_FALSE(lamp->ActiveSelf());
    EXPECT_EQ(Find("Eye")->Get<Camera>()->orthographicSize, 3);
    EXPECT_EQ(Find("Gem")->Get<MeshFilter>()->GetMesh()->vertices.size(), 3u);
}

// The two refer to each other from different rooms. Whichever room is loaded first, one of the
// references points at a thing that isn't there yet, so references can't be settled before both
// rooms are loaded.
TEST_F(RestartTest, PartnersFindEachOtherFromRoomToRoom) {
    Furnish(R"({"use": "SavedThing", "name": "Opener", "Key": {"fits": "../Box"}},
               {"use": "SavedThing", "name": "Box", "Key": {"fits": "../Opener"}})");
    Open();
    Find("Opener")->transform->SetParent(Floor("Cellar"));
    for (int restart = 0; restart < 2; ++restart) {
        Restart();
        EXPECT_EQ(Find("Opener")->Get<Key>()->fits, Find("Box")->transform);
        EXPECT_EQ(Find("Box")->Get<Key>()->fits, Find("Opener")->transform);
    }
}

TEST_F(RestartTest, WhatAFingerTouchesTooEarlyIsNotThereTwice) {
    Open();
    Pause();
    // These steps open the town by hand, because the finger has to come down as soon as the game
    // counts as started, without further frames in between.
    Frame::Reset();
    Scene::Load("SavedTown");
    WaitUntil([] { return KTGameManager::GameStarted(); }, 60);
    Vector2 place = Find("Anna")->transform->Position();
    Input::Press(0, KTCameraManager::Instance()->GameCamera()->WorldToScreen(place));
    Frame::Advance(10);
    Input::Release(0);
    Frame::Advance(10);
    // Two would mean that the touched Anna and another one from the load both stayed.
    EXPECT_EQ(Count("Anna"), 1);
}

TEST_F(RestartTest, EverythingIsWhereItWas) {
    Write("data/tags/test.json",
          R"({"type": "KTTagsDefinitions", "categories": [{"name": "Test", "socketTypes": ["Place"]}]})");
    // A place that can hold things, used as it is for the belt and the dolls' hands. The bench
    // overrides its tag with the one for sitting. Toys accept both tags, so dolls, which are toys
    // too, can sit down, and other toys can be held.
    Write("templates/Place.json", R"({"layer": "L_INTERACTIVE", "KTIdentifier": {}, "SortingGroup": {},
        "BoxCollider2D": {"isTrigger": true, "size": [3, 1]}, "KTSocket": {"socketTag": "Test\\Place", "maxAcceptedItems": -1}})");
    Write("templates/Toy.json",
          R"({"use": "SavedThing", "KTDraggableObject": {"socketTags": ["Test\\Place", "Default\\CharSitArea"]}})");
    Write("templates/Doll.json", R"({"use": "Toy", "KTShareItem": {}, "Traveller": {},
        "children": [{"use": "Place", "name": "Hand", "at": [0.5, 0]}]})");
    Furnish(R"({"use": "Place", "name": "Bench", "at": [5, 2],
                "KTSocket": {"socketTag": "Default\\CharSitArea", "objectsSplits": 3}},
               {"use": "Doll", "name": "Ida", "at": [4, 2]}, {"use": "Doll", "name": "Eva", "at": [5, 2]},
               {"use": "Doll", "name": "Tom", "at": [6, 2]}, {"use": "Toy", "name": "Apple", "at": [4, 2]},
               {"use": "Toy", "name": "Boat", "at": [8, 1]}, {"use": "Toy", "name": "Kite", "at": [9, 1]})",
            R"({"use": "Place", "name": "Belt", "at": [13, 3]},
               {"name": "Wheel", "at": [10, 5], "turn": 30, "children": [{"name": "Seat", "at": [2, 0]}]},
               {"use": "Toy", "name": "Bell", "at": [13, 6]}, {"use": "Toy", "name": "Drum", "at": [14, 6]})");
    Open();
    for (auto* name : {"Ida", "Eva", "Tom"}) EXPECT_TRUE(Find("Bench")->Get<KTSocket>()->Receive(Thing(name))) << name;
    // This makes a chain: the bench holds Ida, and a place inside her holds the apple. After a
    // load the apple has to be back in her place while she is back on the bench.
    EXPECT_TRUE(Thing("Ida")->Within<KTSocket>()->Receive(Thing("Apple")));
    Drag("Bell", {13, 3});  // from a place beside the saved part of the room onto the machine
    Drag("Drum", {14, 1});  // from a place beside the saved part of the room onto the floor
    Thing("Boat")->transform->SetParent(GameObject::Find("Kitchen/Machines/Wheel/Seat")->transform);
    // Without a parent the kite is in no room at all, so nothing in a room's hierarchy leads to
    // it. It still has to be saved and must end up in a room.
    Thing("Kite")->transform->SetParent(nullptr);  // like a thing that something flies about
    Thing("Kite")->transform->SetPosition({9, 7, 0});

    // Puts the path of the parent, the exact local position and whether a socket holds the thing
    // into one string. One comparison then covers all three, and a failure shows them side by
    // side.
    auto where = [](const std::string& name) {
        auto* place = Thing(name)->transform;
        return place->Parent()->gameObject->Path() + " " + ToJson(place->LocalPosition()) +
               (Thing(name)->HaveASocketParent() ? " held" : "");
    };
    std::map<std::string, std::string> places;
    for (auto* name : {"Ida", "Eva", "Tom", "Apple", "Bell", "Drum", "Boat"}) places[name] = where(name);
    // Makes sure that the drag above has worked. The finger let go at (13, 3), where the belt
    // stands, so the bell sits at the belt's origin and is held. Otherwise the comparisons below
    // could pass with a bell that never got there.
    EXPECT_EQ(places["Bell"], R"(Kitchen/Machines/Belt {"x":0.0,"y":0.0,"z":0.0} held)");
    for (int restart = 0; restart < 2; ++restart) {
        Restart();
        for (auto& [name, place] : places) EXPECT_EQ(where(name), place) << name;
        // The kite is left out of the exact comparison because it falls. From height 7 it must be
        // below 2 after 60 frames, still at x 9, and have a room above it in the hierarchy.
        Frame::Advance(60);
        EXPECT_LT(Thing("Kite")->WorldPosition().y, 2) << "nothing holds it up";
        EXPECT_NEAR(Thing("Kite")->WorldPosition().x, 9, 0.01);
        EXPECT_TRUE(Thing("Kite")->Above<KTRoom>());
    }
}

TEST_F(RestartTest, WhoStandsBesideTheRoomsFindsWhatIsNewThere) {
    // The second argument puts the Keeper beside the saved part of the room. Both of its paths
    // lead into the saved part, to the same ball.
    Furnish("",
            R"({"name": "Keeper", "Keeper": {"ball": "../../Saved/Floor/Ball", "same": "../../Saved/Floor/Ball"}})");
    Open();
    for (int touches = 1; touches < 4; ++touches) {
        // The ball goes to x 6, 7 and 8 in turn, so that each round is a real drag with one press.
        Drag("Ball", {float(touches + 5), 1});
        EXPECT_EQ(GameObject::FindAny<Keeper>()->touched, 1);
        // After a restart there is a new Keeper that has counted nothing yet. Pause and Resume
        // happen without opening the town anew, so the counter is set back by hand, and the next
        // drag shows whether the Keeper still listens to the ball that is there.
        if (touches == 1) {
            Restart();
        } else {
            Pause();
            Resume();
            GameObject::FindAny<Keeper>()->touched = 0;
        }
    }
}

// Three states meet here: the content the town was made from, what play has left, and the new
// content. Where play left a value as the old content had it, the new content decides. Where play
// changed it, the change stays. This goes value by value, not thing by thing: the Lamp keeps the
// uses that play gave it, yet gets the new target for fits in the same Key.
TEST_F(RestartTest, WhatIsEditedComesIntoATownThatWasPlayed) {
    std::string old =
        R"({"use": "SavedThing", "name": "Cart", "at": [3, 1], "Key": {"ID": "Red", "uses": 1, "teeth": 1}},
        {"use": "SavedThing", "name": "Doll", "at": [4, 1]}, {"use": "SavedThing", "name": "Top", "at": [5, 1]},
        {"use": "SavedThing", "name": "Kite", "at": [2.5, 1]},
        {"use": "SavedThing", "name": "Drum", "at": [5.5, 1]}, {"use": "SavedThing", "name": "Harp", "at": [6.5, 1]},
        {"name": "Table", "KTIdentifier": {}, "at": [7, 1], "Key": {"uses": 1}, "children": [{"use": "SavedThing", "name": "Cup", "at": [1, 1]}]},
        {"name": "Lamp", "KTIdentifier": {}, "at": [8, 1], "Key": {"uses": 1, "fits": "../Table"}})";
    Furnish(old);
    Open();
    // What play does: the Doll and the Drum are moved, the Cup is carried to another room, the
    // Lamp gets a new state, and the Top is thrown away. Cart, Kite, Harp and Table stay as
    // content had them.
    Find("Doll")->transform->SetLocalPosition({2, 1, 0});
    Find("Cup")->transform->SetParent(Floor("Cellar"));
    Find("Drum")->transform->SetLocalPosition({9, 1, 0});
    Find("Lamp")->Get<Key>()->uses = 5;
    DestroyNow(Find("Top"));
    Restart();

    // A build with a higher table and another lamp, without harp and drum; the kite lies in a new box, beside a ring.
    Pause();
    Furnish(R"({"use": "SavedThing", "name": "Cart", "at": [3.5, 1], "Key": {"ID": "Blue", "uses": 2, "teeth": 1}},
               {"use": "SavedThing", "name": "Doll", "at": [4.5, 1]},
               {"use": "SavedThing", "name": "Top", "at": [5, 1]},
               {"name": "Table", "KTIdentifier": {}, "at": [7, 2], "Key": {"uses": 1, "fits": "../Box/Ring"},
                "children": [{"use": "SavedThing", "name": "Cup", "at": [1, 2]}]},
               {"name": "Lamp", "KTIdentifier": {}, "at": [8, 1], "Key": {"uses": 3, "fits": "../Box"}},
               {"name": "Box", "KTIdentifier": {}, "at": [1, 1], "Key": {"uses": 4, "fits": "../Table"},
                "Winder": {"turns": 2, "wheel": "Ring"},
                "children": [{"use": "SavedThing", "name": "Ring", "at": [0, 1]},
                 {"use": "SavedThing", "name": "Kite", "at": [1, 1]}]})");
    // Start 0 brings the update into the old save. Starts 1 and 2 show that the result was saved
    // whole, and that the update is neither undone nor applied a second time.
    for (int start = 0; start < 3; ++start) {
        SCOPED_TRACE(start);
        StartUpdated(start);
        auto x = [](const char* name) { return Find(name)->transform->LocalPosition().x; };
        auto y = [](const char* name) { return Find(name)->transform->LocalPosition().y; };
        EXPECT_EQ(x("Cart"), 3.5f) << "nobody had moved it";
        EXPECT_EQ(Find("Cart")->Get<Key>()->uses, 2);
        EXPECT_EQ(Find("Cart")->Get<Key>()->ID, "Blue");
        // The old content had x 4, a child made it 2, and the new content says 4.5. The Doll stays
        // at 2, but the place it belongs to moves on to 4.5.
        EXPECT_EQ(x("Doll"), 2) << "a child had put it there";
        EXPECT_EQ(Thing("Doll")->startXPos, 4.5f) << "where it belongs now";
        // The new content still lists the Top. It must not be taken for something new just because
        // the save has no Top.
        EXPECT_EQ(Count("Top"), 0) << "it was thrown away";
        // Harp and Drum are both missing from the new content. Nobody had touched the Harp, so it
        // goes; the Drum was moved, so it stays where it was put.
        EXPECT_EQ(Count("Harp"), 0) << "it is no longer in the content";
        EXPECT_EQ(x("Drum"), 9) << "a child plays with it";
        EXPECT_EQ(y("Table"), 2);
        EXPECT_EQ(Find("Cup")->transform->Parent(), Floor("Cellar"));
        // Old content had 1, play made it 5, new content says 3. The value from play wins.
        EXPECT_EQ(Find("Lamp")->Get<Key>()->uses, 5) << "a state that play had changed";
        auto* box = Find("Box");
        EXPECT_EQ(box->transform->Parent(), Find("Table")->transform->Parent());
        // The Kite had not been moved from its old place, so it follows content into the Box, a
        // parent that the saved town didn't know.
        EXPECT_EQ(Find("Kite")->transform->Parent(), box->transform) << "content has put it there";
        EXPECT_EQ(Find("Lamp")->Get<Key>()->fits, box->transform);
        EXPECT_EQ(Find("Table")->Get<Key>()->fits, Find("Ring")->transform);
        EXPECT_EQ(box->Get<Key>()->fits, Find("Table")->transform);
        EXPECT_EQ(box->Get<Key>()->uses, 4);
        // The Box is new, so its Winder starts from content: 2 * 10 = 20. Its wheel is the Ring,
        // which has to be there before the Box's script wakes.
        EXPECT_EQ(box->Get<Winder>()->turns, 20);
        EXPECT_TRUE(box->Get<Winder>()->ready);
        EXPECT_TRUE(Thing("Ring")->belongsToRooms);
    }
}

// Many scripts know the parts of their machine by number.
TEST_F(RestartTest, NewPartsOfAMachineStandWhereContentHasThem) {
    // The duck's entry serves as a fixed point in the scene's text. The helper below puts it at
    // the end of what it builds, so that the whole piece can be found and replaced once more for
    // the second build.
    const std::string duck = R"({"use": "SavedThing", "name": "Duck")";
    auto machines = [&](const std::string& partsOfStove, const std::string& partsOfTable) {
        return R"({"name": "Stove", "KTIdentifier": {}, "children": [)" + partsOfStove +
               R"(]}, {"name": "Table", "KTIdentifier": {}, "children": [)" + partsOfTable + "]}, " + duck;
    };
    auto before = machines(R"({"name": "Door"}, {"name": "Old knob"}, {"name": "Cold"}, {"name": "Hot"})",
                           R"({"use": "SavedThing", "name": "Kettle"})");
    Replace("scenes/SavedTown.json", duck, before);
    Open();
    Restart();
    Pause();
    // Between the builds the Stove gets Shade, Warm and Glow, loses the Old knob, and takes over
    // the Kettle from the Table, which keeps no parts.
    Replace("scenes/SavedTown.json", before,
            machines(R"({"name": "Shade"}, {"name": "Door"}, {"use": "SavedThing", "name": "Kettle"}, {"name": "Cold"},
                        {"name": "Warm"}, {"name": "Glow"}, {"name": "Hot"})",
                     ""));
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        std::string parts;
        for (auto* part : Find("Stove")->transform->Children()) parts += part->gameObject->name + " ";
        // New parts must be put in between the old ones. If they were appended instead, Door would
        // be first rather than second, and a script that asks for a part by its number would get
        // the wrong one.
        EXPECT_EQ(parts, "Shade Door Kettle Cold Warm Glow Hot ") << start;
    }
}

// Stoves and jars are new at each start, and give out things like these.
TEST_F(RestartTest, EditsReachThingsFromBesideTheRooms) {
    // Keeps the scene's first text, so each call begins from the unedited town and replaces what
    // an earlier call had put in. The first argument goes among the saved things of the kitchen,
    // the second beside them.
    auto furnish = [room = ReadFile(Content::Find("scenes/SavedTown.json"))](std::string saved, std::string beside) {
        std::string town = room;
        town.insert(town.find(R"({"use": "SavedKitchen"})"), saved);
        Write("scenes/SavedTown.json", town.insert(town.find(R"({"use": "BesideKitchen"})"), beside));
    };
    // These pieces stop in the middle of an entry, just before a value. That way each build adds
    // its own number or mood, and the rest of the text is the same in both.
    std::string bell = R"({"use": "SavedThing", "name": "Bell", "Key": {"uses": )";
    std::string drum = R"({"use": "SavedThing", "name": "Drum", "Key": {"uses": )";
    std::string fork = R"({"use": "SavedThing", "name": "Fork"},)";
    std::string ida = R"({"use": "SavedThing", "name": "Ida", "KTShareItem": {}, "Traveller": {"mood": )";
    furnish("", bell + R"(1}, "Winder": {"turns": 1}},)" + drum + "1}}," + fork + ida + R"("Calm"}},)" +
                    R"({"use": "SavedThing", "name": "Harp"},
                       {"name": "Rack", "children": [{"use": "SavedThing", "name": "Cup", "at": [2, 1]}]},)");
    Open();
    auto carried = {"Bell", "Drum", "Fork", "Ida", "Harp"};
    for (auto* name : carried) Find(name)->transform->SetParent(Floor("Cellar"));
    Find("Drum")->Get<Key>()->uses = 5;
    // The Cup stays on its rack beside the saved part of the room. This flag alone marks it as a
    // thing that play has had in hand.
    Thing("Cup")->belongsToRooms = true;  // like a cup that was taken up and put back
    Restart();

    // A build without harp and rack, but with a second fork. That fork and the cup now lie in the saved part of the
    // room.
    Pause();
    furnish(fork + R"({"use": "SavedThing", "name": "Cup", "at": [4, 1]},)",
            bell + R"(2}, "Winder": {"turns": 2}},)" + drum + "2}}," + fork + ida + R"("Glad"}},)");
    for (int start = 0; start < 3; ++start) {
        SCOPED_TRACE(start);
        StartUpdated(start);
        for (std::string name : carried) {
            // The new content has a Fork among the saved things and another beside them. The
            // carried Fork is the one from beside, so only the new one is added: two in all. Three
            // would mean that the carried one was made again. The Harp is no longer in the
            // content, but stays because it was carried away.
            EXPECT_EQ(Count(name), name == "Fork" ? 2 : 1) << name;
            EXPECT_TRUE(Floor("Cellar")->FindChild(name)) << name;
        }
        EXPECT_TRUE(Find("Cup")->transform->IsWithin(GameObject::Find("Kitchen/Saved")->transform));
        EXPECT_EQ(Thing("Cup")->startXPos, 4) << "it belongs there now";
        EXPECT_EQ(Find("Bell")->Get<Key>()->uses, 2);
        auto winder = Find("Bell")->Get<Winder>();
        // The Winder may be missing if the update went wrong. Taking 0 then makes the check fail
        // with a message instead of crashing on a null script. The right value is 2 * 10 = 20.
        EXPECT_EQ(winder ? winder->turns : 0, 20);
        EXPECT_EQ(Find("Drum")->Get<Key>()->uses, 5) << "a child had played with it";
        // Content changed the mood from Calm to Glad, and nobody had changed it in play, so the
        // new one holds, although Ida herself was carried to another room.
        EXPECT_EQ(Find("Ida")->Get<Traveller>()->mood, "Glad");
    }
}

// A child has carried the people away, dressed them, sent them to the menu, or only made them glad.
TEST_F(RestartTest, PeopleStayWhoTheyAreWhenContentGivesThemANewRoom) {
    std::string town = ReadFile(Content::Find("scenes/SavedTown.json"));
    // Starts from the scene's first text each time. So the second call takes the people out of the
    // kitchen and leaves them only in the bakery, instead of having them in both.
    auto put = [&](const std::string& what, const std::string& before) {
        Write("scenes/SavedTown.json", std::string(town).insert(town.find(before), what + ","));
    };
    auto names = {"Ida", "Eva", "Mia", "Tom"};
    std::string people;
    for (std::string name : names)
        people += (people.empty() ? "" : ",") + (R"({"use": "SavedThing", "name": ")" + name) +
                  R"(", "KTShareItem": {}, "Traveller": {"mood": "Calm"}})";
    put(people, R"({"use": "SavedKitchen"})");
    Open();
    // Content says Calm in both builds. Glad therefore tells the person who was played with from
    // one who was made anew out of the content.
    for (auto* name : names) Find(name)->Get<Traveller>()->mood = "Glad";
    Find("Ida")->transform->SetParent(Floor("Cellar"));
    Find("Ball")->transform->SetParent(Find("Eva")->transform);
    Find("Mia")->transform->SetParent(KTGameManager::Instance()->transform);
    Restart();

    Pause();
    put(R"({"name": "Bakery", "at": [40, 0], "KTRoom": {"RoomTag": {"RoomName": "Bakery"}, "SaveHierarchy": "Saved"},
            "children": [{"name": "Saved", "children": [)" +
            people + "]}]}",
        R"({"name": "Clock")");
    for (int start = 0; start < 3; ++start) {
        SCOPED_TRACE(start);
        StartUpdated(start);
        for (auto* name : names) EXPECT_EQ(Find(name)->Get<Traveller>()->mood, "Glad") << name;
        // Tom's mood was changed, but not his place. So he goes with the content to the new room
        // and takes his mood along.
        EXPECT_TRUE(GameObject::Find("Bakery/Saved/Tom")) << "nobody had taken him away";
    }
}

TEST_F(RestartTest, AGivenHatIsThereOnceWhenContentMovesBothPeople) {
    // The text for the people has no comma at its end, because it is used twice: in a row before
    // the ball, where the comma is added, and as the last children of a bench.
    const std::string file = "scenes/SavedTown.json", ball = R"({"use": "SavedThing", "name": "Ball")", people = R"(
        {"use": "SavedThing", "name": "Ida", "KTShareItem": {}, "Traveller": {}, "children": [
            {"name": "Hand", "children": [{"use": "SavedThing", "name": "Hat"}]}]},
        {"use": "SavedThing", "name": "Tom", "KTShareItem": {}, "Traveller": {}, "children": [{"name": "Hand"}]})";
    Replace(file, ball, people + "," + ball);
    Open();
    // In content the Hat lies in Ida's hand, also after the update. When both people are moved,
    // the saved Hat must stay with Tom.
    Find("Hat")->transform->SetParent(GameObject::Find("Tom/Hand")->transform);
    Pause();
    Replace(file, people, R"({"name": "Bench", "children": [)" + people + "]}");
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        EXPECT_TRUE(Find("Hat")->transform->IsWithin(Find("Tom")->transform));
    }
}

// Until there is room for another save, the saved town is older than the update.
TEST_F(RestartTest, WhomContentHasTakenOutStaysAwayWhileTheDiskIsFull) {
    Furnish(R"({"use": "SavedThing", "name": "Ida", "KTShareItem": {}, "Traveller": {}})");
    Open();
    Pause();
    Furnish("");
    LogCapture log;
    Frame::Reset();
    // Set after Frame::Reset and before Open, so that space is already short when the updated town
    // is opened and wants to be saved.
    Device::PretendFreeSpaceMB(50);
    Open();
    // The second round looks again after a Pause and a Resume. The save on disk still has Ida, and
    // reading it again must not bring her back.
    for (int pause = 0; pause < 2; ++pause) {
        EXPECT_EQ(Count("Ida"), 0) << pause;
        Pause();
        Resume();
    }
}

TEST_F(RestartTest, WhatSomebodyHoldsOutlivesAnUpdateThatTakesHimOut) {
    for (bool isInMenu : {false, true}) {
        SCOPED_TRACE(isInMenu);
        Furnish(R"({"use": "SavedThing", "name": "Ida", "KTShareItem": {}, "Traveller": {}})");
        OpenAgain();
        // The Ball is what keeps Ida here. Someone whom content takes out and who holds nothing
        // goes away, as the test before this one shows.
        Find("Ball")->transform->SetParent(Find("Ida")->transform);
        if (isInMenu) Find("Ida")->transform->SetParent(KTGameManager::Instance()->transform);
        Pause();
        Furnish("");
        for (int start = 0; start < 2; ++start) {
            OpenAgain();
            // These two look-ups are the whole check. They come after both starts, so neither the
            // update nor the save written after it may lose Ida or the Ball.
            Find("Ball");
            Find("Ida");
            Pause();
        }
        // The next round needs a town without any saves, or it would start with what this round
        // has left.
        KTSharing::Instance()->DeleteAllSavesOfGames();
    }
}

// Only furniture among the saved things can wait until nobody is in it. Carts beside them are as content has them.
TEST_F(RestartTest, WhatLayOnACartThatIsGoneComesHome) {
    Furnish("", R"({"name": "Cart", "at": [7, 2]})");
    Open();
    // Taken before anything is moved, because later the Duck is put on exactly this spot, and the
    // distance of the Ball is measured from it.
    Vector2 home = Find("Ball")->transform->Position();
    auto* cart = GameObject::Find("Kitchen/Machines/Cart")->transform;
    Find("Ball")->transform->SetParent(cart);
    auto* cake = Instantiate(Content::Template("SavedThing"), cart);
    cake->name = "Cake";
    cake->Get<KTDraggableObject>()->belongsToRooms = true;
    // No room reaches to x 500, so this thing has no home to go back to. It must land in a room
    // all the same, and the check below expects it near x 30.
    cake->Get<KTDraggableObject>()->startXPos = 500;  // the room where a machine made it is gone, too
    Find("Duck")->transform->SetParent(Floor("Kitchen"));
    Find("Duck")->transform->SetPosition({home, 0});  // meanwhile it has taken the ball's place
    Pause();
    Furnish("");
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        EXPECT_EQ(Find("Ball")->transform->Parent(), Floor("Kitchen"));
        float distance = Distance(Find("Ball")->transform->Position(), home);
        // The Ball goes home, but the Duck is there now. So it must lie beside its old place:
        // further than 0.1 away, but less than 1. The Duck must not give way.
        EXPECT_TRUE(distance > 0.1f && distance < 1) << distance;
        EXPECT_EQ(Vector2(Find("Duck")->transform->Position()), home);
        EXPECT_NEAR(Find("Cake")->transform->Position().x, 30, 1) << "in the first room to play in";
    }
}

TEST_F(RestartTest, WhatADriverHoldsStaysWithHimWhenHisCarIsGone) {
    Furnish("", R"({"name": "Car", "children": [
        {"use": "SavedThing", "name": "Max", "at": [7, 2], "KTShareItem": {}, "Traveller": {}}]})");
    Open();
    Find("Ball")->transform->SetParent(Find("Max")->transform);
    Pause();
    Furnish("");
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        // Both the car and its driver are gone from the content. Max outlives that because he
        // holds the Ball, and the Ball must still be in his hands, not lying on a floor.
        EXPECT_EQ(Find("Ball")->transform->Parent(), Find("Max")->transform);
    }
}

// The height 0.05 is on the border between two of the steps to which a record rounds heights.
TEST_F(RestartTest, WhatHasSunkALittleStillFollowsAnUpdate) {
    Furnish(R"({"name": "Stove", "KTIdentifier": {}, "at": [7, 0.05]})");
    Open();
    // The Stove has sunk by 0.001, as physics may do. After rounding, 0.049 and 0.05 fall on
    // different steps, so comparing rounded heights would take this for a move by a child, and the
    // Stove would stay at x 7 instead of following content to 9.
    Find("Stove")->transform->SetLocalPosition({7, 0.049f, 0});
    Pause();
    Furnish(R"({"name": "Stove", "KTIdentifier": {}, "at": [9, 0.05]})");
    OpenAgain();
    EXPECT_EQ(Find("Stove")->transform->LocalPosition().x, 9);
}

// It has no place in the content: a machine has made it.
TEST_F(RestartTest, WhatWasMadeInPlayOutlivesWhatItStandsOn) {
    Furnish(R"({"name": "Table", "KTIdentifier": {}, "at": [7, 1]})");
    Open();
    // The scene has no entry for the Cake, so the removal of the Table says nothing about it. It
    // must not vanish together with what it stood on.
    Instantiate(Content::Template("SavedThing"), Find("Table")->transform)->name = "Cake";
    Restart();
    Pause();
    Furnish("");
    for (int start = 0; start < 2; ++start) {
        OpenAgain();
        Find("Cake");
        Pause();
    }
}

TEST_F(RestartTest, WhatIsNewComesAlsoWhenTheDiskRefusesACall) {
    Open();
    for (std::string file : {"Content.data", "Cellar.roominfo"}) {
        // Refuses one call on this file per round: first call 1, then call 2, and so on. The limit
        // calls grows to the number that was seen, so if opening makes 3 calls, the loop runs for
        // 1, 2 and 3. Taking the maximum keeps a refused call that cuts the work short from ending
        // the loop too early.
        for (int call = 1, calls = 1; call <= calls; ++call) {
            // The name differs from round to round, for example Content.data1, then Content.data2,
            // so a cup of an earlier round can't pass for the new one.
            std::string cup = file + std::to_string(call);
            SCOPED_TRACE(cup);
            Pause();
            Furnish(R"({"use": "SavedThing", "name": ")" + cup + "\"}");
            LogCapture log;
            {
                FailingDisk disk(Shared() / "home" / file, call);
                OpenAgain();
                calls = std::max(calls, disk.Calls());
            }
            Frame::Advance(6 * 30);  // the app tries again
            EXPECT_EQ(Count(cup), 1) << log.All();
        }
    }
}

TEST_F(RestartTest, WhatIsBuiltAnewWorksInATownThatWasPlayed) {
    Write("templates/Wagon.json", R"({"use": "SavedThing", "Key": {}, "children": [{"name": "Deck"}]})");
    // Radio and Pot end in the middle of their entries, so that the two builds share the beginning
    // and each adds its own scripts or children.
    std::string radio = R"({"name": "Radio", "KTIdentifier": {}, "at": [2, 1], )";
    std::string pot = R"({"name": "Pot", "KTIdentifier": {}, "BoxCollider2D": {}, "KTClickableObject": {},
        "KTClickSpawner": {}, "children": [
            {"name": "Pool", "active": false, "children": [{"use": "SavedThing", "name": "Chalk"}, )";
    Furnish(radio + R"("Key": {"opens": "../Table"}, "Animator": {}, "StateMachineFSM": {"fsm": {
            "variables": {"intVariables": [["channel", 1]]}, "states": [{"name": "Off"}, {"name": "On"}]}}},
        {"name": "Table", "KTIdentifier": {}}, {"name": "Chest", "KTIdentifier": {}},
        {"use": "Wagon", "name": "Old wagon", "at": [4, 1]}, {"use": "SavedThing", "name": "Board", "at": [5, 1]},
        {"use": "SavedThing", "name": "Star", "at": [6, 1]}, {"name": "Shelf", "KTIdentifier": {}, "SortByHeight": {}},)" +
            pot + R"({"use": "SavedThing", "name": "Pencil"}]}]},
        {"use": "SavedThing", "name": "Drum", "at": [7, 1], "Key": {"uses": 1}},
        {"name": "Bell", "KTIdentifier": {}, "Key": {"teeth": 1}})");
    Open();
    // Play switches the radio on and changes the channel from 1 to 7. The update then changes the
    // machine itself, so state and variable have to be carried into one with other states.
    Find("Radio")->Get<StateMachineFSM>()->SetState("On");
    Find("Radio")->Get<StateMachineFSM>()->Set<FsmInt>("channel", 7);
    // Only content may set this field, so the change doesn't make the Bell's Key something that
    // play has to keep. The next build has no Key there.
    Find("Bell")->Get<Key>()->teeth = 5;
    Restart();

    Pause();
    // Among other things the update gives the radio a third state with a way to it, puts the Drum
    // into the Table, makes the Star a piece of furniture inside the Chest, gives the Board
    // another template, and swaps the Pencil in the Pot for a Crayon.
    Furnish(radio + R"("Key": {"opens": "../Chest"}, "StateMachineFSM": {"fsm": {
            "variables": {"intVariables": [["channel", 1]]},
            "states": [{"name": "Off"}, {"name": "On", "transitions": [["Louder", "Loud"]]}, {"name": "Loud"}]}}},
        {"name": "Table", "KTIdentifier": {}, "children": [{"use": "SavedThing", "name": "Drum", "Key": {"uses": 2}}]},
        {"name": "Chest", "KTIdentifier": {}, "children": [{"name": "Star", "KTIdentifier": {}}]},
        {"name": "Shelf", "KTIdentifier": {}, "SortingGroup": {"sortingOrder": 3}},)" +
            pot + R"({"use": "SavedThing", "name": "Crayon"}]}]},
        {"use": "Wagon", "name": "Old wagon", "at": [4, 1]}, {"use": "Wagon", "name": "Board", "at": [5, 1]},
        {"name": "Bell", "KTIdentifier": {}})");
    for (int start = 0; start < 2; ++start) {
        SCOPED_TRACE(start);
        StartUpdated(start);
        auto machine = Find("Radio")->Get<StateMachineFSM>();
        EXPECT_EQ(machine->Get<FsmInt>("channel"), 7) << "a child had chosen it";
        // At the first start the radio is still On from play. The event below takes it to Loud,
        // which is saved, so the second start begins there.
        EXPECT_EQ(machine->ActiveStateName(), start ? "Loud" : "On");
        // This transition exists only in the new content. It works only if the restored state On
        // belongs to the new machine, not to the saved one.
        machine->SendEvent("Louder");
        Frame::Advance(2);
        EXPECT_EQ(machine->ActiveStateName(), "Loud");
        EXPECT_EQ(Find("Radio")->Get<Key>()->opens.Target(), Find("Chest"));
        EXPECT_FALSE(Find("Radio")->Get<Animator>()) << "it has none any more";
        EXPECT_FALSE(Find("Bell")->Get<Key>()) << "nor that, though it was played with";
        // The Board was a plain thing and is now a Wagon like the Old wagon, so it must have got
        // the Wagon's Deck too.
        EXPECT_EQ(Find("Board")->transform->ChildCount(), Find("Old wagon")->transform->ChildCount());
        EXPECT_FALSE(Thing("Star")) << "another thing of that name";
        EXPECT_EQ(Find("Drum")->Get<Key>()->uses, 2);
        // Chalk and Crayon make 2. If the saved Pencil stayed in the pool beside the Crayon, there
        // would be 3.
        EXPECT_EQ(Find("Pot")->Get<KTClickSpawner>()->AvailItemsCount(), 2) << "chalk, and crayons for pencils";
        EXPECT_EQ(Find("Shelf")->Get<SortingGroup>()->SortingOrder(), 3) << "it stood before what is on it";
    }
}

// The thing's parts look like those of the new template, except for what play has changed.
TEST_F(RestartTest, AThingIsMadeOfAnotherTemplateInATownThatWasPlayed) {
    // Two templates with the same text. The Duck uses Cart from the start, so the first town
    // already has a thing of that template, whereas NewCart first appears with the update.
    for (std::string cart : {"Cart", "NewCart"})
        Write("templates/" + cart + ".json", R"({"use": "SavedThing", "Key": {}, "below": {
            "Pictures": {"at": [0, 2]}, "Pictures/Picture": {"at": [1, 0], "color": "#ff0000"}}})");
    // Exchanges the template of one thing by replacing its "use" together with its name, so the
    // other things made of SavedThing stay as they are.
    auto make = [](const std::string& name, const std::string& of) {
        std::string town = ReadFile(Content::Find("scenes/SavedTown.json"));
        std::string thing = R"(SavedThing", "name": ")" + name;
        Write("scenes/SavedTown.json", town.replace(town.find(thing), thing.size(), of + R"(", "name": ")" + name));
    };
    make("Duck", "Cart");
    Open();
    Thing("Ball")->Sprites()->transform->FindChild("Picture")->SetLocalPosition({5, 0, 0});
    Restart();

    Pause();
    make("Ball", "Cart");
    make("Zoe", "NewCart");  // the first town had no thing of this template
    OpenAgain();
    for (auto* name : {"Ball", "Zoe"}) {
        auto* pictures = Thing(name)->Sprites()->transform;
        EXPECT_EQ(pictures->LocalPosition().y, 2) << name;
        // Both templates say x 1. A child had moved the picture of the Ball to 5, and that stays,
        // while the picture of Zoe takes the template's place.
        EXPECT_EQ(pictures->FindChild("Picture")->LocalPosition().x, name[0] == 'B' ? 5 : 1) << name;
        // Going back to the original colours must lead to the red of the new template, #ff0000,
        // which has no green in it.
        Thing(name)->Sprites()->ResetColors();
        EXPECT_EQ(pictures->Within<SpriteRenderer>()->GetColor().g, 0) << name << " is red now";
    }
}

TEST_F(RestartTest, WhatWasInARoomThatIsGoneComesHome) {
    Furnish(R"({"use": "SavedThing", "name": "Bob", "at": [3, 1], "Traveller": {}})");  // he never travels
    Open();
    for (auto* name : {"Ball", "Anna", "Bob"}) Find(name)->transform->SetParent(Floor("Cellar"));
    Pause();
    RemoveCellar();
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        for (auto* name : {"Ball", "Anna", "Zoe", "Bob"}) EXPECT_EQ(Count(name), 1) << name;
    }
    DestroyNow(Find("Ball"));
    Pause();
    // Any edit will do: it makes the content differ once more, so that the next start is an update
    // again. The cellar is still missing then, and the Ball that was thrown away must not be
    // fetched from its old records a second time.
    Replace("scenes/SavedTown.json", "4.5", "4.6");
    OpenAgain();
    EXPECT_EQ(Count("Ball"), 0) << "only the first update brings it back";
}

TEST_F(RestartTest, WhatWasInARoomThatIsGoneComesHomeAlsoWhenItsFileIsDamaged) {
    Open();
    Find("Ball")->transform->SetParent(Floor("Cellar"));
    // The copies matter here, because the cellar's own file is damaged below, and it was the one
    // that had the Ball.
    SaveWithCopies();
    constexpr auto kAll = std::filesystem::copy_options::recursive;
    // Keeps all saves aside. Each round below begins by putting them back, so that no round sees
    // what another one has saved.
    std::filesystem::copy(Shared(), folder / "saved", kAll);
    RemoveCellar();
    for (int bytesLeft : {100, 0, -1}) {
        std::filesystem::remove_all(Shared());
        std::filesystem::copy(folder / "saved", Shared(), kAll);
        auto file = Shared() / "home/Cellar.roominfo";
        // 100 cuts the file short, 0 leaves it empty, and -1 stands for removing it. The cast is
        // there because remove returns a bool and resize_file nothing, and both sides of the
        // choice need the same type.
        bytesLeft < 0 ? void(std::filesystem::remove(file)) : std::filesystem::resize_file(file, uintmax_t(bytesLeft));
        for (int start = 0; start < 2; ++start) {
            StartUpdated(start);
            EXPECT_EQ(Count("Ball"), 1) << bytesLeft;
        }
        Pause();
    }
}

// The kitchen gets the name of the cellar, which is gone. The next update takes that back. Nobody has saved in between.
TEST_F(RestartTest, WhatWasInARoomThatIsGoneComesHomeAlsoWhenAnotherRoomGetsItsName) {
    Open();
    Find("Ball")->transform->SetParent(Floor("Cellar"));
    Pause();
    RemoveCellar();
    for (std::string name : {"Cellar", "Kitchen"}) {
        // The closing brace in the text matters: it matches the room's name, which is the last
        // value in its object, and leaves the name of the game object alone. The first round turns
        // Kitchen into Cellar, the second turns it back. In the first, the kitchen finds a file
        // under its name that belongs to the room that is gone.
        Replace("scenes/SavedTown.json", name == "Cellar" ? "\"Kitchen\"}" : "\"Cellar\"}", "\"" + name + "\"}");
        OpenAgain();
        EXPECT_EQ(Count("Ball"), 1) << name;
    }
}

TEST_F(RestartTest, WhatCameHomeFromARoomThatIsGoneStaysAlsoAfterTrouble) {
    Open();
    Find("Ball")->transform->SetParent(Floor("Cellar"));
    SaveWithCopies();
    RemoveCellar();
    std::filesystem::resize_file(Shared() / "home/Cellar.roominfo", 100);
    // The rounds build on each other. The first start brings the Ball home, using the cellar's
    // copy, because its file is cut short. The second comes without a Pause before it. The third
    // has saved, but must do without the kitchen's file, so the kitchen's copy has to contain the
    // Ball by then.
    for (std::string trouble : {"none", "nothing was saved", "the kitchen's file is lost"}) {
        if (trouble == "the kitchen's file is lost") {
            Pause();
            std::filesystem::remove(Shared() / "home/Kitchen.roominfo");
        }
        OpenAgain();
        Frame::Advance(20);
        EXPECT_EQ(Count("Ball"), 1) << trouble;
    }
}

// Only a copy is left of the cellar. The cake was made in play, so only the kitchen's file has it.
TEST_F(RestartTest, RoomsGetNewCopiesAlsoWhenTheFileOfOneThatIsGoneIsLost) {
    Open();
    SaveWithCopies();
    Resume();
    // Made after the copies were written, so the kitchen's copy from before doesn't have the Cake.
    Instantiate(Content::Template("SavedThing"), Floor("Kitchen"))->name = "Cake";
    Pause();
    std::filesystem::remove(Shared() / "home/Cellar.roominfo");
    RemoveCellar();
    OpenAgain();
    // Long enough for the start to count as one that went well, so that new copies are made. When
    // the kitchen's file is removed next, the Cake can only come from such a new copy.
    Frame::Advance(20);
    std::filesystem::remove(Shared() / "home/Kitchen.roominfo");
    OpenAgain();
    EXPECT_EQ(Count("Cake"), 1);
}

// The cake was made in play, so only the kitchen's file has it.
TEST_F(RestartTest, ARoomThatLostItsFileMayGetTheNameOfOneThatIsGone) {
    Open();
    Instantiate(Content::Template("SavedThing"), Floor("Kitchen"))->name = "Cake";
    SaveWithCopies();
    std::filesystem::remove(Shared() / "home/Kitchen.roominfo");
    RemoveCellar();
    // Now the kitchen looks for a file by the name of Cellar, and there is one, left by the room
    // that is gone. It doesn't contain the Cake; the copy of the kitchen's own lost file does.
    Replace("scenes/SavedTown.json", "\"Kitchen\"}", "\"Cellar\"}");
    OpenAgain();
    EXPECT_EQ(Count("Cake"), 1);
}

// She waits in the menu strip, with what she holds.
TEST_F(RestartTest, WhoLivedInARoomThatIsGoneIsThereOnce) {
    const std::string duck = R"({"use": "SavedThing", "name": "Duck")";
    for (std::string name : {"Ida", "Tom"})
        Replace("scenes/SavedTown.json", duck,
                R"({"use": "SavedThing", "name": ")" + name + R"(", "KTShareItem": {}, "Traveller": {}},)" + duck);
    Furnish("", R"({"use": "SavedThing", "name": "Egg", "at": [7, 1]})");  // as content has it at each start
    Open();
    for (auto* name : {"Ida", "Tom"}) Find(name)->Get<Traveller>()->mood = "Glad";
    // Tom has left the cellar before it vanishes, Ida hasn't. Both must keep the mood from play,
    // though only Ida loses the room she is in.
    Find("Tom")->transform->SetParent(Floor("Kitchen"));
    Find("Egg")->transform->SetParent(Find("Ida")->transform);
    Pause();
    RemoveCellar();
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        for (auto* name : {"Ida", "Tom"}) EXPECT_EQ(Find(name)->Get<Traveller>()->mood, "Glad") << name;
        // The content puts an Egg into the kitchen at each start. The one that Ida holds has to
        // stay with her all the same.
        EXPECT_EQ(Find("Egg")->transform->Parent(), Find("Ida")->transform);
    }
}

// The update has moved Ida to the kitchen. A child had laid down her hat.
TEST_F(RestartTest, WhatSomebodyPutDownInARoomThatIsGoneComesBack) {
    const std::string file = "scenes/SavedTown.json";
    const std::string ida = R"({"use": "SavedThing", "name": "Ida", "KTShareItem": {}, "Traveller": {}, "children": [
        {"name": "Hand", "children": [{"use": "SavedThing", "name": "Hat"}]}]},)";
    const std::string ball = R"({"use": "SavedThing", "name": "Ball")",
                      duck = R"({"use": "SavedThing", "name": "Duck")";
    Replace(file, duck, ida + duck);
    Open();
    Find("Hat")->transform->SetParent(Floor("Cellar"));
    Pause();
    RemoveCellar();
    // Done after the cellar's entry was cut out with Ida in it, so the content has her once, now
    // in the kitchen and again with a Hat in her hand. The saved Hat lay on the floor of the lost
    // cellar. Bringing it back and also making the one from content would give two.
    Replace(file, ball, ida + ball);
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        for (auto* name : {"Ida", "Hat"}) EXPECT_EQ(Count(name), 1) << name;
    }
}

// Anna took the ball along to another app, and back. That app wasn't opened since then, so its room still has both.
TEST_F(RestartTest, WhatWasInAnotherAppComesHomeFromARoomThatIsGone) {
    // Static, so that the lambdas given to Run can use it without capturing anything.
    static constexpr auto takeAnna = [] {
        Frame::Advance(5);
        auto* anna = Thing("Anna");
        // Touches Anna as a finger would before she is moved, so that the app takes her as picked
        // up and not just as having another parent.
        anna->OnPointerDown(anna, anna->WorldPosition());
        anna->transform->SetParent(Floor("Kitchen"));
    };
    SiblingApp home(folder, "home"), away(folder, "away");
    home.Run([] {
        Open();
        Find("Ball")->transform->SetParent(Find("Anna")->transform);
        Pause();
    });
    away.Run([] {
        Open();
        takeAnna();
        Pause();
    });
    home.Run([] {
        // The first app is resumed here, not opened again, so it has to notice that Anna comes
        // back from the other app with the Ball.
        Resume();
        takeAnna();
        Find("Ball")->transform->SetParent(Floor("Cellar"));
        Pause();
        RemoveCellar();
        OpenAgain();
        // Two records speak of the Ball: that of the lost cellar and that of the other app, which
        // still has it with Anna. They must lead to one Ball.
        EXPECT_EQ(Count("Ball"), 1);
    });
}

// The duck gets a new name, too. A child has carried it away, and put the ball there, and an egg onto a machine.
TEST_F(RestartTest, ARoomWithANewNameStaysAsItWasLeft) {
    const std::string file = "scenes/SavedTown.json";
    Write("templates/BesideCellar.json", R"({"name": "Machines", "children": [{"name": "Cart", "at": [7, 2]}]})");
    Furnish(R"({"use": "SavedThing", "name": "Egg"})");
    Open();
    Find("Egg")->transform->SetParent(GameObject::Find("Cellar/Machines/Cart")->transform);
    Find("Duck")->transform->SetParent(Floor("Kitchen"));
    Find("Ball")->transform->SetParent(Floor("Cellar"));
    Pause();
    Replace(file, R"("name": "Duck")", R"("name": "Drake")");
    for (std::string room : {"Loft", "Attic"}) {
        // Only the name in the room's script changes, first from Cellar to Loft, then from Loft to
        // Attic. The game object is still called Cellar, which is why the paths and floors below
        // keep that name.
        Replace(file, room == "Loft" ? R"("RoomName": "Cellar")" : R"("RoomName": "Loft")",
                R"("RoomName": ")" + room + "\"");
        for (int start = 0; start < 2; ++start) {
            StartUpdated(start);
            EXPECT_EQ(Count("Duck"), 0);
            EXPECT_EQ(Find("Drake")->transform->Parent(), Floor("Kitchen"));
            EXPECT_EQ(Find("Ball")->transform->Parent(), Floor("Cellar"));
            EXPECT_EQ(Find("Egg")->transform->Parent()->gameObject->Path(), "Cellar/Machines/Cart");
        }
        Pause();
        EXPECT_TRUE(std::filesystem::exists(Shared() / "home" / (room + ".roominfo"))) << "where older builds look";
    }
}

// First the kitchen becomes the pantry and the cellar the kitchen, then these two swap their names.
TEST_F(RestartTest, RoomsMayGetNamesThatOthersHad) {
    using Names = List<std::pair<std::string, std::string>>;
    Open();
    Find("Ball")->transform->SetParent(Floor("Cellar"));
    Find("Duck")->transform->SetParent(Floor("Kitchen"));
    Pause();
    // The order inside each list matters. Kitchen has to become Pantry before Cellar becomes
    // Kitchen, or both rooms would have one name. In the second list Cellar is free and serves as
    // a stopgap: Kitchen, Pantry and Cellar are passed on in turn, so that the two rooms end up
    // with exchanged names.
    for (auto& newNames : {Names{{"Kitchen", "Pantry"}, {"Cellar", "Kitchen"}},
                           Names{{"Kitchen", "Cellar"}, {"Pantry", "Kitchen"}, {"Cellar", "Pantry"}}}) {
        for (auto& [from, to] : newNames)
            for (auto* file : {"scenes/SavedTown.json", "data/SavedRooms.json"})
                Replace(file, R"("RoomName": ")" + from + "\"", R"("RoomName": ")" + to + "\"");
        OpenAgain();
        EXPECT_EQ(Find("Ball")->transform->Parent(), Floor("Cellar"));
        EXPECT_EQ(Find("Duck")->transform->Parent(), Floor("Kitchen"));
        Pause();
    }
}

// The cellar and the kitchen swap their names. The cake was made in play, so only the cellar's file has it.
TEST_F(RestartTest, RoomsGetNewNamesAlsoAfterTrouble) {
    namespace fs = std::filesystem;
    // The name that the cellar's room has now, and the one it gets in this round. They are swapped
    // at the end of the round, so the next one changes the rooms back.
    std::string name = "Cellar", newName = "Kitchen";
    Open();
    Instantiate(Content::Template("SavedThing"), Floor("Cellar"))->name = "Cake";
    for (std::string trouble : {"its file is lost", "it has crashed", "its file is on its way", "a read is refused"}) {
        SCOPED_TRACE(trouble);
        SaveWithCopies();
        auto home = Shared() / "home", file = home / (name + ".roominfo");
        if (trouble == "its file is lost") fs::remove(file);
        if (trouble == "it has crashed") std::ofstream(home / "Starts.note") << name << "\n";
        // Leaves the file just where a save puts it on its way. The good copies are deleted as
        // well, so the Cake can be found only there.
        if (trouble == "its file is on its way") {  // the power was cut off soon after a save
            fs::create_directories(Shared() / "Save.moving/home");
            fs::rename(file, Shared() / "Save.moving/home" / file.filename());
            fs::remove_all(home / "Good");
        }
        // Swaps two names in three steps with "?" in between: Cellar becomes ?, Kitchen becomes
        // Cellar, ? becomes Kitchen. Without the detour both rooms would have the same name after
        // the first step.
        for (auto* content : {"scenes/SavedTown.json", "data/SavedRooms.json"})
            for (auto& [from, to] : {std::pair(name, std::string("?")), {newName, name}, {"?", newName}})
                Replace(content, R"("RoomName": ")" + from + "\"", R"("RoomName": ")" + to + "\"");
        std::optional<FailingDisk> disk;
        // Refuses the first call on the file that has the Cake. The guard lives until the end of
        // the round, so it also covers the checks below.
        if (trouble == "a read is refused") disk.emplace(file, 1);
        OpenAgain();
        ASSERT_EQ(Count("Cake"), 1);
        EXPECT_EQ(Find("Cake")->transform->Parent(), Floor("Cellar"));
        std::swap(name, newName);
    }
}

// A child has laid down Ida's hat there, and carried the duck into the kitchen. Perhaps one edition lacks the room.
TEST_F(RestartTest, WhatBelongsToARoomWithANewNameIsThereOnce) {
    const std::string file = "scenes/SavedTown.json", duck = R"({"use": "SavedThing", "name": "Duck")";
    const std::string ida = R"({"use": "SavedThing", "name": "Ida", "KTShareItem": {}, "Traveller": {}, "children": [
        {"name": "Hand", "children": [{"use": "SavedThing", "name": "Hat"}]}]},)";
    for (bool isAwayForAWhile : {false, true}) {
        SCOPED_TRACE(isAwayForAWhile);
        Replace(file, duck, ida + duck);
        OpenAgain();
        if (!isAwayForAWhile) Find("Hat")->transform->SetParent(Floor("Cellar"));
        Find("Duck")->transform->SetParent(Floor("Kitchen"));
        Pause();
        Replace(file, R"("RoomName": "Cellar")", R"("RoomName": "Loft")");
        // In this round an edition in between has no Ida, though it already has the room's new
        // name. She is untouched and holds just her own hat, so she may go, and the next edition
        // brings her in again. Both she and the hat must then be there once.
        if (isAwayForAWhile) {
            Replace(file, ida, "");
            OpenAgain();
            Pause();
            Replace(file, duck, ida + duck);
        }
        for (int start = 0; start < 2; ++start) {
            OpenAgain();
            for (auto* name : {"Ida", "Hat", "Duck"}) EXPECT_EQ(Count(name), 1) << name;
            EXPECT_TRUE(Floor("Kitchen")->FindChild("Duck"));
            Pause();
        }
        // Brings saves and content back to where the first round began, or the second one would
        // meet the room under its new name and Ida already in place.
        KTSharing::Instance()->DeleteAllSavesOfGames();
        Replace(file, ida, "");
        Replace(file, "Loft", "Cellar");
    }
}

// The box went to the kitchen, but its basket was laid down in the cellar.
TEST_F(RestartTest, WhatLayInAThingOfARoomWithANewNameIsThereOnce) {
    const std::string file = "scenes/SavedTown.json", duck = R"({"use": "SavedThing", "name": "Duck")";
    const std::string box = R"({"use": "SavedThing", "name": "Box", "children": [
        {"use": "SavedThing", "name": "Basket", "children": [{"use": "SavedThing", "name": "Apple"}]}]},)";
    Replace(file, duck, box + duck);
    Open();
    // The saved Apple lies in the Basket in the cellar, while the Box is in the kitchen. Content
    // still describes all three as one thing in the renamed room. Making the Box anew from it
    // would also make a second Basket and Apple.
    Find("Basket")->transform->SetParent(Floor("Cellar"));
    Find("Box")->transform->SetParent(Floor("Kitchen"));
    Pause();
    Replace(file, R"("RoomName": "Cellar")", R"("RoomName": "Loft")");
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        for (auto* name : {"Box", "Basket", "Apple"}) EXPECT_EQ(Count(name), 1) << name;
    }
}

TEST_F(RestartTest, ARoomThatIsNoLongerSavedHoldsNothingTwice) {
    Open();
    Find("Ball")->transform->SetParent(Floor("Cellar"));
    Pause();
    // Takes away only the entry that has the room saved; the room itself stays. Content then
    // supplies the Duck at each start, so the saved Duck must not appear beside it. The Ball,
    // which belongs to the kitchen, goes back there.
    Replace("scenes/SavedTown.json", R"("Cellar"}, "SaveHierarchy": "Saved")", R"("Cellar"})");
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        for (auto* name : {"Ball", "Duck"}) EXPECT_EQ(Count(name), 1) << name;
        EXPECT_EQ(Find("Ball")->Above<KTRoom>()->Name(), "Kitchen");
    }
}

// The boxes differ only by the things in them.
TEST_F(RestartTest, BoxesWithNewNamesAreTheSameBoxes) {
    const std::string file = "scenes/SavedTown.json", ball = R"({"use": "SavedThing", "name": "Ball")";
    std::string boxes;
    for (std::string thing : {"Trophy", "Crown", "Sash"})
        boxes += R"({"name": ")" + thing +
                 R"( box", "KTIdentifier": {}, "children": [{"use": "SavedThing", "name": ")" + thing + R"("}]}, )";
    Replace(file, ball, boxes + ball);
    Open();
    // Marks one of the three boxes. If the new names were handed out by order or at random, the
    // Duck could turn up in another case.
    Find("Duck")->transform->SetParent(Find("Sash box")->transform);
    Restart();
    Pause();
    Replace(file, " box", " case");
    StartUpdated(0);
    EXPECT_EQ(Find("Duck")->transform->Parent(), Find("Sash case")->transform);
}

TEST_F(RestartTest, WhatGetsANewNameStaysOneThing) {
    const std::string file = "scenes/SavedTown.json", ball = R"({"use": "SavedThing", "name": "Ball")";
    std::string things;
    // Drum and Kite have names of the same length, so both stand at x 4 and have the same colour.
    // Up to the update they differ only in their names and those of their lids.
    for (std::string name : {"Table", "Drum", "Kite"})
        things += R"({"use": "SavedThing", "name": ")" + name + R"(", "at": [)" + std::to_string(name.size()) +
                  R"(, 1], "below": {"Pictures/Picture": {"color": "#0000ff"}}, "Key": {"fits": "Lock"}, "children": [
                      {"name": "Lock"}, {"use": "SavedThing", "name": ")" +
                  name + R"( lid"}]},)";
    Write("templates/SavedStack.json", R"({"name": "Stack", "children": [
        {"name": "Pool", "children": [{"use": "SavedThing", "name": "Cup"}]}, {"name": "Next"}]})");
    Replace(file, ball, things + R"({"use": "SavedStack", "name": "Cups"},)" + ball);
    Open();
    // Moves the Cup from the pool to the next part of the stack. The stack gets a new name later,
    // and the Cup must be found in the same part then.
    Find("Cup")->transform->SetParent(GameObject::Find("Cups/Next")->transform);
    Find("Duck")->transform->SetParent(Find("Table")->transform);
    for (auto* name : {"Drum", "Kite", "Anna"}) Find(name)->transform->SetParent(Floor("Cellar"));
    Pause();
    Replace(file, "Table", "Desk");
    Replace(file, "Drum", "Bongo");
    Replace(file, "Anna", "Annie");
    Replace(file, "Cups", "Mugs");
    // The Kite gets another colour together with the new name. So the Boat counts as a new thing
    // at its place in the content, and the Kite, which a child had carried away, stays in the
    // cellar under its old name.
    Replace(file, R"(Kite", "at": [4, 1], "below": {"Pictures/Picture": {"color": "#0000ff")",
            R"(Boat", "at": [4, 1], "below": {"Pictures/Picture": {"color": "#ff0000")");
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        for (auto* gone : {"Table", "Table lid", "Drum", "Drum lid", "Anna"}) EXPECT_EQ(Count(gone), 0) << gone;
        EXPECT_EQ(Find("Cup")->transform->Parent(), GameObject::Find("Mugs/Next")->transform);
        // The old names must be gone also for the parts, and the lid must be inside the renamed
        // table, not left over beside it.
        EXPECT_EQ(Find("Desk lid")->transform->Parent(), Find("Desk")->transform);
        EXPECT_EQ(Find("Duck")->transform->Parent(), Find("Desk")->transform);
        EXPECT_EQ(Find("Bongo")->transform->Parent(), Floor("Cellar"));
        EXPECT_EQ(Find("Annie")->transform->Parent(), Floor("Cellar"));
        EXPECT_EQ(Find("Kite")->transform->Parent(), Floor("Cellar"));
        EXPECT_NE(Find("Boat")->transform->Parent(), Floor("Cellar")) << "it looks otherwise, so it is another thing";
    }
}

TEST_F(RestartTest, WhatWasCarriedOffAShelfIsThereOnceWhenBothGetNewNames) {
    const std::string file = "scenes/SavedTown.json", ball = R"({"use": "SavedThing", "name": "Ball")";
    Replace(file, ball, R"({"name": "Shelf", "children": [{"use": "SavedThing", "name": "Pot"}]}, )" + ball);
    Open();
    Find("Pot")->transform->SetParent(Floor("Cellar"));
    Pause();
    // Neither the thing nor what it stood on keeps its name, so a name can't help to find either.
    // Taking the Pan for something new would give a second one on the Board, while the old Pot
    // stayed in the cellar.
    Replace(file, "Shelf", "Board");
    Replace(file, "Pot", "Pan");
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        EXPECT_EQ(Count("Pot"), 0);
        EXPECT_EQ(Find("Pan")->transform->Parent(), Floor("Cellar"));
    }
}

// One rack holds the ball. A child has taken a pot off the other one.
TEST_F(RestartTest, FurnitureStaysOnePieceWhenItsPartsGetNewNames) {
    const std::string file = "scenes/SavedTown.json", ball = R"({"use": "SavedThing", "name": "Ball")";
    std::string racks;
    for (std::string name : {"Upper", "Lower"})
        racks += R"({"name": ")" + name + R"( rack", "KTIdentifier": {}, "KTOffset": {}, "children": [
            {"name": ")" +
                 name + R"( board", "KTIdentifier": {}, "children": [
                {"use": "SavedThing", "name": ")" +
                 name + R"( pot"}]}]}, )";
    Replace(file, ball, racks + ball);
    Open();
    // Uses the first letter as a number to mark each rack with a value that content doesn't have:
    // 85 for U and 76 for L. After the update these values tell which rack became which.
    for (auto* name : {"Upper rack", "Lower rack"}) Find(name)->Get<KTOffset>()->offset.x = float(name[0]);
    Find("Ball")->transform->SetParent(Find("Lower board")->transform);
    Find("Upper pot")->transform->SetParent(Floor("Cellar"));
    Pause();
    // Skips the leading space of the old name and puts " new" before the rest, so "Upper rack"
    // becomes "Upper newrack". None of the old names can be found in the new ones.
    for (auto* name : {" rack", " board", " pot"}) Replace(file, name, std::string(" new") + (name + 1));
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        for (std::string name : {"Upper", "Lower"}) {
            for (std::string part : {" rack", " board", " pot"}) EXPECT_EQ(Count(name + part), 0) << name << part;
            EXPECT_EQ(Find(name + " newrack")->Get<KTOffset>()->offset.x, float(name[0])) << name;
        }
        EXPECT_EQ(Find("Ball")->transform->Parent(), Find("Lower newboard")->transform);
        EXPECT_EQ(Find("Upper newpot")->transform->Parent(), Floor("Cellar"));
    }
}

TEST_F(RestartTest, WhatLiesOnAFloorWithANewNameStaysThere) {
    Open();
    Find("Ball")->transform->SetPosition({7, 1.5f, 0});
    Pause();
    Replace("scenes/SavedTown.json", R"("name": "Floor")", R"("name": "Ground")");
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        // The Ball was moved to x 7 in play. If the renamed floor were taken for another one, the
        // Ball would have lost its parent and might be sent back to its first place.
        EXPECT_EQ(Find("Ball")->transform->Position().x, 7);
        EXPECT_EQ(Find("Ball")->transform->Parent()->gameObject->name, "Ground");
    }
}

TEST_F(RestartTest, PicturesWithNewNamesAreSeen) {
    auto art = Content::Roots().front() / "art/toys";
    // The kite's picture is an exact copy of the ball's. When both files get new names, their
    // pixels alone can't tell which new file stands for which old one.
    std::filesystem::copy_file(art / "ball@2x.pixels", art / "kite@2x.pixels");
    Furnish(R"({"use": "SavedThing", "name": "Kite", "at": [3, 1],
        "below": {"Pictures/Picture": {"SpriteRenderer": {"sprite": "toys/kite"}}}})");
    Open();
    Find("Kite")->transform->SetParent(Floor("Cellar"));
    // This thing has no entry in the scene, so its picture must be found by way of its record and
    // its template. The Kite has a picture of its own that overrides the template's.
    Instantiate(Content::Template("SavedThing"), Floor("Kitchen"))->name = "Made in play";
    Pause();
    std::filesystem::rename(art / "ball@2x.pixels", art / "globe@2x.pixels");
    std::filesystem::rename(art / "kite@2x.pixels", art / "dragon@2x.pixels");
    Replace("templates/SavedThing.json", "toys/ball", "toys/globe");
    Replace("templates/SavedKitchen.json", "toys/kite", "toys/dragon");
    for (int start = 0; start < 2; ++start) {
        StartUpdated(start);
        auto see = [](const char* name, const char* picture) {
            EXPECT_EQ(Find(name)->Within<SpriteRenderer>()->GetSprite(), Assets::Load<Sprite>(picture)) << name;
        };
        see("Ball", "toys/globe");
        see("Made in play", "toys/globe");
        see("Kite", "toys/dragon");
    }
}

}  // namespace
