/*
 * Tests what the actions of state machines do to variables, things, sockets and sounds. Many of
 * the tests build a machine from content with Machine(), put objects made in code into its
 * variables, and let a frame pass so that the actions of its first state run. The variables have
 * to be filled before that frame, since the actions read them then. Afterwards a test looks at the
 * machine's state and values, or at the things it worked on.
 */
#include <gtest/gtest.h>

#include "core/objects/clickable.h"
#include "core/town.h"
#include "engine/audio/audio.h"
#include "engine/machine/state_machine.h"
#include "engine/scene/content.h"

namespace {

// A machine with the two states "On", where the actions are, and "Off".
Ref<StateMachineFSM> Machine(const std::string& variables, const std::string& actions,
                             const std::string& children = R"({"name": "a"}, {"name": "b"})") {
    // The texts are pasted into the JSON as they are. Variables and actions therefore come without
    // their outer brackets, and several actions need commas between them. The machine begins in
    // "On", which "leave" ends for good, while "Told" can go "back".
    return Content::Build(R"({"name": "Machine", "children": [)" + children +
                          R"(], "StateMachineFSM": {"fsm": {"variables": {)" + variables + R"(}, "states": [
            {"name": "On", "transitions": [["leave", "Off"], ["told", "Told"]], "actions": [)" +
                          actions + R"(]},
            {"name": "Off"}, {"name": "Told", "transitions": [["back", "On"]]}]}}})")
        ->Get<StateMachineFSM>();
}

// Town provides Socket and Thing, which the tests call to make their objects.
struct MachineActionTest : testing::Test, Town {};

TEST_F(MachineActionTest, AMachineHearsEventsWhileItsStateLasts) {
    auto* tray = Socket("Tray", {5, 5}, "Food");
    auto* apple = Thing("apple", {0, 1}, {{"Food"}});
    auto machine = Machine(R"("objectVariables": [["tray", null], ["item", null]])", R"({"type": "EventListener",
        "targetObject": "$tray", "eventName": "OnReceivedObject", "results": ["$item", "$item"], "calledEvent": "told"})");
    // Content left this variable null, because the tray was made in code and has no place in the
    // JSON.
    machine->Set<FsmObject>("tray", Ref<Object>(tray));
    Frame::Advance();
    tray->OnReceivedObject(tray, apple);
    Frame::Advance();
    EXPECT_EQ(machine->ActiveStateName(), "Told");
    // The event has two parameters, the tray and the apple. Both results go into the same variable
    // in order, so the second one stays.
    EXPECT_EQ(machine->Get<FsmObject>("item"), apple) << "the last parameter";
    // The variable is emptied first, so that a listener which was still there would show by
    // filling it again.
    machine->Set<FsmObject>("item", nullptr);
    tray->OnReceivedObject(tray, apple);
    EXPECT_FALSE(machine->Get<FsmObject>("item")) << "it listens no more";
}

TEST_F(MachineActionTest, ContentNamesWhatActionsWorkOn) {
    // The actions name the children "Left" and "Right" directly, without a variable. Both swaps
    // happen on entering the state, while the listener goes on waiting for a tap on "Left".
    auto machine = Machine(R"("objectVariables": [{"name": "tune", "typeName": "AudioClip", "value": "tap"}])", R"(
        {"type": "SwapProperty", "propertyOne": {"TargetObject": "Left", "PropertyName": "color"},
         "propertyTwo": {"TargetObject": "Right", "PropertyName": "color"}},
        {"type": "SwapProperty", "propertyOne": {"TargetObject": "Left", "PropertyName": "at"},
         "propertyTwo": {"TargetObject": "Right", "PropertyName": "at"}},
        {"type": "EventListener", "targetObject": "Left", "eventName": "OnPointerDown", "calledEvent": "told"})",
                           R"({"name": "Left", "KTClickableObject": {}, "SpriteRenderer": {"color": "#ff0000"}},
                              {"name": "Right", "at": [3, 0], "SpriteRenderer": {"color": "#0000ff"}})");
    Frame::Advance();
    // This is the renderer of "Left", which was red.
    EXPECT_EQ(machine->Within<SpriteRenderer>()->GetColor(), Color(0, 0, 1, 1));
    // "Left" had no place of its own in the content, so the 3 can only come from "Right".
    EXPECT_EQ(machine->transform->Child(0)->LocalPosition().x, 3);
    // The variable's typeName turns the text "tap" into a clip.
    EXPECT_TRUE(As<AudioClip>(machine->Get<FsmObject>("tune")));
    machine->Within<KTClickableObject>()->SimulatePointerDown({});
    Frame::Advance();
    EXPECT_EQ(machine->ActiveStateName(), "Told");
}

// Both components have such an event.
TEST_F(MachineActionTest, TheClassOfAVariableTellsWhichComponentIsMeant) {
    // The value "." means the object that holds the machine. It has a clickable and a socket, and
    // typeName picks the socket.
    auto* door =
        Content::Build(R"({"name": "Door", "KTClickableObject": {}, "KTSocket": {}, "StateMachineFSM": {"fsm": {
        "variables": {"objectVariables": [{"name": "socket", "typeName": "KTSocket", "value": "."}]}, "states": [
            {"name": "Wait", "transitions": [["gone", "Gone"]], "actions": [{"type": "EventListener",
                "targetObject": "$socket", "eventName": "OnDestroyEvent", "calledEvent": "gone"}]}, {"name": "Gone"}]}}})");
    Frame::Advance();
    // The wrong component speaks first. A machine that listened to it would be in "Gone" already.
    door->Get<KTClickableObject>()->OnDestroyEvent(nullptr);
    Frame::Advance();
    EXPECT_EQ(door->Get<StateMachineFSM>()->ActiveStateName(), "Wait");
    door->Get<KTSocket>()->OnDestroyEvent(nullptr);
    Frame::Advance();
    EXPECT_EQ(door->Get<StateMachineFSM>()->ActiveStateName(), "Gone");
}

TEST_F(MachineActionTest, AMachinePutsThingsIntoASocketAndThrowsThemOut) {
    auto* tray = Socket("Tray", {5, 5}, "Food");
    auto* apple = Thing("apple", {0, 1}, {{"Food"}});
    // The tray is kept as a component and the apple as a game object, so the two need different
    // kinds of variables. Receive has to cope with a game object as its argument.
    auto machine = Machine(R"("objectVariables": [["tray", null]], "gameObjectVariables": [["apple", null]])",
                           R"({"type": "CallMethodAction", "gameObject": "$tray", "method": "Receive",
                               "argument": "$apple"})");
    machine->Set<FsmObject>("tray", Ref<Object>(tray));
    machine->Set<FsmGameObject>("apple", apple->gameObject);
    Frame::Advance();
    EXPECT_TRUE(tray->Contains(apple));
    tray->gameObject->SendMessage("Discard", Ref<Object>(apple));
    EXPECT_FALSE(tray->Contains(apple));
    // There is nothing to compare here. Discarding without naming a thing must simply not crash.
    tray->gameObject->SendMessage("Discard", {});
}

TEST_F(MachineActionTest, AMachineThrowsAThing) {
    auto* ball = Thing("ball", {0, 1});
    // The order of the actions matters. Forces don't move a kinematic body, so the first action
    // makes the ball a free one before the second pushes it up.
    auto machine = Machine(R"("gameObjectVariables": [["ball", null]], "vector2Variables": [["push", [0, 900]]])",
                           R"({"type": "CallMethodAction", "gameObject": "$ball", "method": "Kinematic",
                               "argument": false},
                              {"type": "CallMethodAction", "gameObject": "$ball", "method": "AddForce",
                               "argument": "$push"})");
    machine->Set<FsmGameObject>("ball", ball->gameObject);
    Frame::Advance(2);
    EXPECT_GT(ball->Physics()->Velocity().y, 1);
}

TEST_F(MachineActionTest, AMachineKeepsThingsOutOfASocket) {
    auto* tray = Socket("Tray", {5, 5}, "Food");
    auto* apple = Thing("apple", {0, 1}, {{"Food"}});
    auto* pear = Thing("pear", {0, 1}, {{"Food"}});
    // Both things are "Food", so just this tag tells them apart.
    pear->gameObject->tag = "green";
    // Asks the socket's listeners whether they refuse the thing, held at the tray's own place.
    auto refuses = [&](KTDraggableObject* thing) { return tray->draggableIgnoreInterogations.Invoke(thing, {5, 5}); };
    auto machine = Machine(R"("objectVariables": [["tray", null], ["asked", null]])",
                           R"({"type": "SocketIgnoreDraggable", "socket": "$tray", "draggable": "$asked",
                               "onIgnoredObject": "leave", "ignore": {"ignoreOptions": [{"tag": "green"}]}})");
    machine->Set<FsmObject>("tray", Ref<Object>(tray));
    Frame::Advance();
    EXPECT_TRUE(refuses(pear));
    // Refusing also stores the thing that was asked about, and sends "leave".
    EXPECT_EQ(machine->Get<FsmObject>("asked"), pear);
    EXPECT_FALSE(refuses(apple));
    Frame::Advance();
    EXPECT_EQ(machine->ActiveStateName(), "Off");
    EXPECT_FALSE(refuses(pear)) << "its state has ended";
}

TEST_F(MachineActionTest, MachinesWorkWithTheirValues) {
    // Of 3, 5 and 3, the 5 is the value that occurs once, so it goes into "odd". Rotating hands
    // each variable the value of the next one, and the last gets that of the first: 3 5 3 becomes
    // 5 3 3. In the same way "none" receives the list of two children from "found".
    auto machine = Machine(R"("intVariables": [["x", 3], ["y", 5], ["z", 3], ["odd", 0], ["children", 0]],
                              "arrayVariables": [{"name": "found"}, {"name": "none"}])",
                           R"(
        {"type": "GetExceptions", "intVariables": ["$x", "$y", "$z"], "searchCount": 1, "storedValue": "$odd"},
        {"type": "RotateVariables", "vars": ["$x", "$y", "$z"]},
        {"type": "GetAllChildren", "storeChildren": "$found", "storeLenght": "$children"},
        {"type": "RotateVariables", "vars": ["$found", "$none"]})");
    auto asking = Machine(R"("intVariables": [["copy", 0]], "stringVariables": [["name", "old"]])",
                          R"({"type": "FsmVarTransfer", "eventName": "tell", "vars": ["$copy", "$name"]})");
    // Nobody answers "tell" yet, so the first question leaves the variables as they were.
    Frame::Advance();
    std::string values;
    for (auto* name : {"x", "y", "z", "odd", "children"}) values += std::to_string(machine->Get<FsmInt>(name)) + " ";
    EXPECT_EQ(values, "5 3 3 5 2 ");
    EXPECT_EQ(machine->fsm.variables.Find<FsmArray>("none")->objectReferences.size(), 2u);

    // The teller hands over two numbers in order. The first fits "copy", but the second meets a
    // text variable.
    Content::Build(R"({"name": "Teller", "StateMachineFSM": {"fsm": {"variables": {"intVariables": [["value", 7],
                           ["wrong", 1]]}, "states": [{"name": "Quiet", "transitions": [["tell", "Tell"]]},
                           {"name": "Tell", "actions": [{"type": "FsmVarTransfer", "transferType": "Set",
                              "vars": ["$value", "$wrong"]}]}]}}})");
    // Actions start when a state is entered, so the machine has to leave "On" and come back to ask
    // again.
    asking->SetState("Off");
    Frame::Advance();
    asking->SetState("On");
    Frame::Advance(2);
    EXPECT_EQ(asking->Get<FsmInt>("copy"), 7);
    EXPECT_EQ(asking->Get<FsmString>("name"), "old") << "a number is no text";
}

TEST_F(MachineActionTest, AMachineThatAskedGoesOnWithTheAnswer) {
    // "Ask" must not finish before the answer is there. Otherwise "Use" would copy the 0 that
    // "answer" began with.
    std::string asking = R"({"name": "Asking", "StateMachineFSM": {"fsm": {
        "variables": {"intVariables": [["answer", 0], ["used", 0]]}, "states": [
            {"name": "Wait", "transitions": [["ask", "Ask"]]},
            {"name": "Ask", "transitions": [["FINISHED", "Use"]],
             "actions": [{"type": "FsmVarTransfer", "eventName": "tell", "vars": ["$answer"]}]},
            {"name": "Use", "actions": [{"type": "SetValueAction", "variable": "$used", "value": "$answer"}]}]}}})";
    // One asking machine is built before the teller and one after it, so the answer has to arrive
    // in time whichever of them is older.
    Ref<StateMachineFSM> before = Content::Build(asking)->Get<StateMachineFSM>();
    // The teller returns to "Quiet" when it has finished, so it can answer the second machine too.
    Content::Build(R"({"name": "Teller", "StateMachineFSM": {"fsm": {"variables": {"intVariables": [["value", 7]]},
        "states": [{"name": "Quiet", "transitions": [["tell", "Tell"]]},
                   {"name": "Tell", "transitions": [["FINISHED", "Quiet"]],
                    "actions": [{"type": "FsmVarTransfer", "transferType": "Set", "vars": ["$value"]}]}]}}})");
    Ref<StateMachineFSM> after = Content::Build(asking)->Get<StateMachineFSM>();
    Frame::Advance();
    for (auto& machine : {before, after}) {
        machine->SendEvent("ask");
        Frame::Advance(3);
        EXPECT_EQ(machine->ActiveStateName(), "Use");
        EXPECT_EQ(machine->Get<FsmInt>("used"), 7);
    }
}

TEST_F(MachineActionTest, AMachineOwnsItsSound) {
    // The first action stores the controller in "sound", and the following ones call its methods
    // through that variable, so it must come first. Set3D gets the number 0 where a yes or no is
    // meant, and has to take it as no.
    auto machine =
        Machine(R"("objectVariables": [["clip", null], ["sound", null]])",
                R"({"type": "AudioControllerAllocation", "clip": "$clip", "lockController": true, "is3D": true,
                               "controller": "$sound"},
                   {"type": "CallMethodAction", "gameObject": "$sound", "method": "SetDistance", "argument": 7},
                   {"type": "CallMethodAction", "gameObject": "$sound", "method": "Set3D", "argument": 0},
                   {"type": "CallMethodAction", "gameObject": "$sound", "method": "FadeOutWithDelay", "argument": 1})");
    // These 800 samples last a tenth of a second.
    machine->Set<FsmObject>("clip", Ref<Object>(AudioClip::FromSamples("hum", 1, 8000, std::vector<float>(800))));
    Frame::Advance();
    auto* sound = As<KTAudioController>(machine->Get<FsmObject>("sound"));
    ASSERT_TRUE(sound);
    // The controller hangs below the machine's own object.
    EXPECT_EQ(sound->transform->Parent(), machine->transform);
    EXPECT_EQ(sound->Distance(), 7);
    EXPECT_FALSE(sound->is3D());
    // No action here calls Play, and the fade that was asked for hasn't silenced the sound after
    // one frame.
    EXPECT_TRUE(sound->IsPlaying());
}

}  // namespace
