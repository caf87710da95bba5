/*
 * Saves a town, opens it again and compares what came back: references, saver states, variables of
 * state machines and content that an update has changed. The tests add objects to the content
 * first, then Open, change things as play would, Pause to save and OpenAgain to load. Several load
 * twice, so that a save made from a loaded town is checked as well. Components are looked up again
 * after OpenAgain, since older pointers belong to the town before. The small component classes are
 * there for the content of these tests to name.
 */
#include "core/game/saved_references.h"
#include "core/persistence/static_savers.h"
#include "engine/machine/state_machine.h"
#include "saved_town.h"

namespace {

// Stands outside of the rooms, and refers to things in them.
class Signpost : public KTBehaviour {
    COMPONENT(Signpost, KTBehaviour)
    RGameObject thing;
    std::vector<RComponent> parts;
    RShareItem visitor;
    std::string text;
    std::vector<int> distances;
    std::vector<Ref<GameObject>> neighbours;
    Color32 ink;
    LayerMask layers;
    Bounds board;
};
DESCRIBE(Signpost, thing, parts, visitor, text, distances, neighbours, ink, layers, board);

class Flipbook : public KTBehaviour, public StaticLoaded {
    COMPONENT(Flipbook, KTBehaviour)
    float frameSpeed = 0.1f;
    bool loop = false, circularPlay = false, playFromStart = false, stopIfLooping = false;
    bool playAudioAtAnimationStart = false, persistentAudio = false, isPlaying = false, inverse = false;
    int index = 0, shown = 0;
    // The test compares shown as well as setting index, so it passes only if this call came after
    // index was loaded: shown starts at 0 and must be 3.
    void LoadedStaticData() override { shown = index; }
};
DESCRIBE(Flipbook, frameSpeed, loop, circularPlay, playFromStart, stopIfLooping, playAudioAtAnimationStart,
         persistentAudio, index, isPlaying, inverse);

// A saver that sometimes fails, like one whose picture isn't available just now.
class FickleSaver : public StaticSaverBase {
    COMPONENT(FickleSaver, StaticSaverBase)
    std::string state = "none";
    bool fails = false;
    // The exception reaches the code that saves, which is expected to log its text and go on.
    std::string GetData() override { return fails ? throw std::runtime_error("not now") : state; }
    void SetData(const std::string& data) override { state = data; }
};
DESCRIBE(FickleSaver);

struct StatesTest : SavedTown {
    template <class T>
    static Ref<T> On(const char* name) {
        // Switched-off objects count too, which Jug and Attic need. With several of one name, the
        // first found wins.
        for (T* found : GameObject::FindAll<T>(Inactive::Include))
            if (found->gameObject->name == name) return found;
        return nullptr;
    }
};

TEST_F(StatesTest, ReferencesFindTheirObjectsAgain) {
    Add(R"({"name": "Signpost", "Signpost": {"thing": {"target": "/Kitchen/Saved/Floor/Ball"},
        "parts": [{"target": "/Cellar/Saved/Floor/Duck"}], "visitor": {"_shareItem": "/Kitchen/Saved/Floor/Anna"}}})");
    Open();
    // This radio is built while playing, so the references that are set below have to come back
    // from the save.
    auto* radio = Content::Build(R"({"name": "Radio", "StateMachineFSM": {"fsm": {
        "states": [{"name": "On"}, {"name": "Off", "actions": [{"type": "ActivateAction", "activate": false,
            "gameObject": ["R_clock", "/Clock"]}]}],
        "variables": {"gameObjectVariables": [["R_clock", null], ["clock", null]], "objectVariables": [["R_hand", null]],
            "textureVariables": [{"name": "face", "typeName": "Texture2D", "value": "toys/ball"}]}}}})",
                                 Floor("Kitchen"));
    Content::Build(R"({"name": "Shut radio", "active": false, "StateMachineFSM": {"fsm": {"variables": {
        "objectVariables": [{"name": "R_hand", "typeName": "KTIdentifier", "value": "/Clock"}]}}}})",
                   Floor("Kitchen"));
    auto machine = radio->Get<StateMachineFSM>();
    // Two variables get the same clock and differ in their names: R_clock must come back, clock
    // must be null afterwards.
    machine->Set<FsmGameObject>("R_clock", Find("Clock"));
    machine->Set<FsmGameObject>("clock", Find("Clock"));
    machine->Set<FsmObject>("R_hand", Ref<Object>(Find("Clock")->Get<KTIdentifier>()));
    // The short form ["R_hand", null] names no type, so it is set here. The second radio names
    // KTIdentifier in its content instead.
    machine->Find<FsmObject>("R_hand")->typeName = "KTIdentifier";
    Pause();
    OpenAgain();

    auto signpost = On<Signpost>("Signpost");
    EXPECT_EQ(signpost->thing.Target(), Find("Ball"));
    EXPECT_EQ(signpost->parts[0].GetTarget<Transform>(), Find("Duck")->transform);
    EXPECT_EQ(signpost->visitor.Target(), Find("Anna")->Get<KTShareItem>());
    machine = On<StateMachineFSM>("Radio");
    EXPECT_EQ(machine->Get<FsmGameObject>("R_clock"), Find("Clock"));
    EXPECT_EQ(machine->Get<FsmGameObject>("clock"), nullptr) << "it is outside of the room";
    EXPECT_EQ(machine->Get<FsmObject>("R_hand"), Find("Clock")->Get<KTIdentifier>());
    EXPECT_EQ(On<StateMachineFSM>("Shut radio")->Get<FsmObject>("R_hand"), Find("Clock")->Get<KTIdentifier>());
    EXPECT_TRUE(machine->Get<FsmTexture>("face"));
    auto* clock = Find("Clock");
    // Entering Off runs ActivateAction, whose gameObject setting names R_clock. The clock is
    // switched off only if that setting found its object after loading.
    machine->SetState("Off");
    EXPECT_FALSE(clock->ActiveSelf()) << "settings of actions find their objects, too";
}

TEST_F(StatesTest, WhatStandsOutsideOfTheRoomsKeepsItsState) {
    // The savers are told apart by ID, but Attic and Twin share the number 6, and Attic must still
    // get its own position back.
    Add(R"({"name": "Door", "Flipbook": {}, "ClickObjectAnimationSaver": {"ID": 2}},
        {"name": "Cupboard", "ChildrensActiveSaver": {"ID": 3}, "children": [
            {"name": "Cup", "KTIdentifier": {"ID": 12}}, {"name": "Jug", "KTIdentifier": {"ID": 13}, "active": false}]},
        {"name": "Note", "Signpost": {"distances": [1]}, "KTComponentSaver": {"ID": 4, "component": "."}},
        {"name": "Radio", "StateMachineSaver": {"ID": 5, "saveState": true, "saveInt": true, "saveColor": true},
            "StateMachineFSM": {"fsm": {"states": [{"name": "Off"}, {"name": "On"}], "variables": {
                "intVariables": [["channel", 1]], "stringVariables": [["song", "old"]],
                "colorVariables": [["light", "#000000"]]}}}},
        {"name": "Attic", "active": false, "TransformSaver": {"ID": 6}},
        {"name": "Twin", "TransformSaver": {"ID": 6}, "active": false})");
    Open();
    auto door = On<Flipbook>("Door");
    door->index = 3;
    door->inverse = true;
    door->frameSpeed = 0.25f;
    Find("Cup")->SetActive(false);
    On<KTIdentifier>("Jug")->gameObject->SetActive(true);
    auto note = On<Signpost>("Note");
    note->text = "Für 🦊";
    // Two empty records are enough, since the check is on the size of the list. The numbers in
    // distances go from [1] to {2, 3} and must be [1] again after loading.
    note->parts.resize(2);
    note->distances = {2, 3};
    note->neighbours = {Find("Clock")};
    note->ink = {10, 20, 30, 40};
    note->layers = {5};
    note->board = {{1, 2, 3}, {4, 5, 6}};
    auto radio = On<StateMachineFSM>("Radio");
    radio->SetState("On");
    radio->Set<FsmInt>("channel", 7);
    radio->Set<FsmString>("song", "new");
    radio->Set<FsmColor>("light", kWhite);
    auto* attic = On<StaticSaverBase>("Attic")->transform;
    attic->gameObject->SetActive(true);
    attic->SetLocalPosition({1, 2, 3});
    Pause();

    // The first pass doesn't touch the attic and saves again. The second opens that save, switches
    // the attic on and still expects (1, 2, 3), so a saver that hasn't woken must have its old
    // state passed on instead of dropped.
    for (bool isLate : {false, true}) {  // whether the attic opens later than the other rooms
        OpenAgain();
        door = On<Flipbook>("Door");
        EXPECT_EQ(door->shown, 3);
        EXPECT_TRUE(door->inverse);
        EXPECT_EQ(door->frameSpeed, 0.25f);
        EXPECT_FALSE(On<KTIdentifier>("Cup")->gameObject->ActiveSelf());
        EXPECT_TRUE(On<KTIdentifier>("Jug")->gameObject->ActiveSelf());
        note = On<Signpost>("Note");
        EXPECT_EQ(note->text, "Für 🦊");
        EXPECT_EQ(note->parts.size(), 2u);
        EXPECT_EQ(note->distances, std::vector{1}) << "lists are content, unless they hold records";
        EXPECT_TRUE(note->neighbours.empty());
        EXPECT_EQ(note->ink, Color32(10, 20, 30, 40));
        EXPECT_EQ(note->layers, LayerMask{5});
        EXPECT_EQ(note->board, (Bounds{{1, 2, 3}, {4, 5, 6}}));
        radio = On<StateMachineFSM>("Radio");
        EXPECT_EQ(radio->ActiveStateName(), "On");
        EXPECT_EQ(radio->Get<FsmInt>("channel"), 7);
        EXPECT_EQ(radio->Get<FsmColor>("light"), kWhite);
        EXPECT_EQ(radio->Get<FsmString>("song"), "old") << "this kind isn't kept";
        if (isLate) {
            attic = On<StaticSaverBase>("Attic")->transform;
            attic->gameObject->SetActive(true);
            Frame::Advance();
            EXPECT_EQ(attic->LocalPosition(), Vector3(1, 2, 3));
        }
        Pause();
    }
}

TEST_F(StatesTest, ReferencesFindWhatAnUpdateHasMoved) {
    Replace("scenes/SavedTown.json", R"("KTIdentifier": {"ID": 1})", R"("KTIdentifier": {})");
    Add(R"({"name": "Signpost", "Signpost": {"thing": {"target": "/Kitchen/Saved/Floor/Ball"},
        "parts": [{"target": "/Kitchen/Saved/Floor/Ball"}]}})");
    Open();
    Pause();
    // The save was written while the object was called Floor. Both content files change together,
    // so the signpost in the content names /Kitchen/Saved/Ground/Ball, and what the save holds has
    // to lead to the same ball.
    Replace("scenes/SavedTown.json", R"("name": "Floor")", R"("name": "Ground")");
    Replace("scenes/SavedExtras.json", "Floor", "Ground");
    // The second start loads what the first one saved after the update.
    for (int start = 0; start < 2; ++start) {
        OpenAgain();
        auto signpost = On<Signpost>("Signpost");
        EXPECT_EQ(signpost->thing.Target(), Find("Ball"));
        EXPECT_EQ(signpost->parts[0].GetTarget<Transform>(), Find("Ball")->transform);
        Pause();
    }
}

TEST_F(StatesTest, AnUpdateChangesWhatPlayHasNot) {
    // Play leaves some values alone and changes others: text and layers on the note, the places of
    // train and boat. What was left alone follows the update, what was changed stays.
    Add(R"({"name": "Note", "Signpost": {"text": "old"}, "KTComponentSaver": {"ID": 4, "component": "."}},
        {"name": "Train", "at": [1, 0], "TransformSaver": {"ID": 5}},
        {"name": "Boat", "at": [1, 0], "TransformSaver": {"ID": 6}})");
    Furnish(R"({"name": "Radio", "StateMachineFSM": {"fsm": {"states": [{"name": "On"}],
        "variables": {"gameObjectVariables": [["R_clock", null]]}}}})",
            "");
    Open();
    On<StateMachineFSM>("Radio")->Set<FsmGameObject>("R_clock", Find("Clock"));
    On<Signpost>("Note")->layers = {7};
    GameObject::Find("Boat")->transform->SetPosition({3, 0, 0});
    Pause();
    // The update comes between save and load. Train goes from 1 to 2 because nobody moved it,
    // while Boat was moved to 3 and stays there.
    Replace("scenes/SavedExtras.json", R"("old")", R"("new")");
    Replace("scenes/SavedExtras.json", "[1, 0]", "[2, 0]");
    // The machine gains a second state from the new content and must keep the clock that play put
    // into R_clock.
    Replace("templates/SavedKitchen.json", R"({"name": "On"})", R"({"name": "On"}, {"name": "Off"})");
    for (int start = 0; start < 2; ++start) {
        OpenAgain();
        EXPECT_EQ(On<Signpost>("Note")->text, "new");
        EXPECT_EQ(On<Signpost>("Note")->layers, LayerMask{7});
        EXPECT_EQ(GameObject::Find("Train")->transform->Position().x, 2);
        EXPECT_EQ(GameObject::Find("Boat")->transform->Position().x, 3);
        EXPECT_EQ(On<StateMachineFSM>("Radio")->fsm.states.size(), 2u);
        EXPECT_EQ(On<StateMachineFSM>("Radio")->Get<FsmGameObject>("R_clock"), Find("Clock"));
        Pause();
    }
}

TEST_F(StatesTest, ASaverThatFailsForAMomentKeepsItsLastState) {
    Add(R"({"name": "Board", "FickleSaver": {"ID": 2}})");
    Open();
    On<FickleSaver>("Board")->state = "a house";
    Pause();
    Resume();
    On<FickleSaver>("Board")->fails = true;
    {
        LogCapture log;
        // Pauses, returns and pauses again, so that the kept state has to survive more than one
        // save.
        Pause();
        Resume();
        Pause();
        EXPECT_TRUE(log.Has("not now"));
    }
    // A new FickleSaver starts with "none", so "a house" can only come from the save.
    OpenAgain();
    EXPECT_EQ(On<FickleSaver>("Board")->state, "a house");
}

// Rooms that were saved long ago hold these numbers.
TEST(SavedReferencesTest, FieldsKeepTheirKeys) {
    // The lists are compared whole, so a key that is missing, added or in another place fails as
    // well as a changed one.
    const std::pair<const char*, std::vector<uint32_t>> classes[] = {
        {"KTIdentifierHolder", {0xD571333D}},
        {"RGameObject", {0x2218DC59, 0xD571333D}},
        {"RComponent", {0xE6A4798E, 0x72E5ED75, 0xD571333D}}};
    for (auto& [name, expected] : classes) {
        std::vector<uint32_t> keys;
        for (auto& field : Type::Find(name)->fields) keys.push_back(uint32_t(field.key));
        EXPECT_EQ(keys, expected) << name;
    }
}

}  // namespace
