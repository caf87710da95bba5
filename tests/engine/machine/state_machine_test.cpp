/*
 * Builds state machines from JSON, runs them frame by frame and checks the active state, the
 * variables and the order in which actions are entered and left. The test actions write into one
 * shared story: "+" on entering, "-" on leaving. Tell reads and empties it, and the fixture clears
 * it before each test, so no test sees the words of another. Events wait for the machine's next
 * update, while SetState and switching the machine on or off act at once, which is why some checks
 * need Frame::Advance and others don't.
 */
#include "engine/machine/state_machine.h"

#include <gtest/gtest.h>

#include "engine/animate/tween.h"
#include "engine/scene/content.h"
#include "engine/scene/frame.h"

namespace {

std::string story;
std::string Tell() { return std::exchange(story, ""); }

// A record inside an action's list, with one plain field and one that may refer to a variable.
struct Note {
    RECORD(Note)
    std::string text;
    FsmInt number;
};
DESCRIBE(Note, text, number);

// Tells when it is called, and holds every kind of setting.
class TellAction : public FsmStateAction {
    ASSET(TellAction, FsmStateAction)
    FsmString what;
    int frames = 0;  // until the action finishes
    Vector2 place;
    std::vector<Note> notes;
    FsmOwnerDefault where;
    Ref<GameObject> friendly;
    int passed = 0;

    // The counter begins anew here because a state can be entered again. With frames = 0 the
    // action finishes at once, otherwise in its update of that number.
    void OnEnter() override {
        story += "+" + Get(what) + " ";
        passed = 0;
        if (!frames) Finish();
    }

    void OnUpdate() override {
        if (++passed == frames) Finish();
    }

    void OnExit() override { story += "-" + Get(what) + " "; }
};
// Names the fields that are read from data. The counter is left out, as it belongs to the running
// action.
DESCRIBE(TellAction, what, frames, place, notes, where, friendly);

class Radio : public Component {
    COMPONENT(Radio, Component)
    int channel = 0;
    LoopType mode = LoopType::None;
    void Tune(int to) { channel = to; }
};
DESCRIBE(Radio, channel, mode);
// Lets an action call Tune by its name.
METHODS(Radio, Tune);

// Changes the machine while the machine runs it.
class UpsetAction : public FsmStateAction {
    ASSET(UpsetAction, FsmStateAction)
    bool destroy = false;
    // Both ways pull the state away while its actions are still being entered: one jumps to B, the
    // other destroys the object that holds the machine.
    void OnEnter() override { destroy ? DestroyNow(machine->gameObject) : machine->SetState("B"); }
};
DESCRIBE(UpsetAction, destroy);

// Wraps the machine's JSON in an object "Lamp" with an inactive child "Bulb", which actions can
// name as their target.
Ref<StateMachineFSM> Build(std::string fsm) {
    return Content::Build(
               R"({"name": "Lamp", "children": [{"name": "Bulb", "active": false}], "StateMachineFSM": {"fsm": )" +
               fsm + "}}")
        ->Get<StateMachineFSM>();
}

struct MachineTest : testing::Test {
    MachineTest() { story.clear(); }
};

TEST_F(MachineTest, AnswersEventsInItsNextUpdate) {
    auto lamp = Build(R"({
        "variables": {"boolVariables": [["isOn", false]], "intVariables": [["power", 1]]},
        "globalTransitions": [["break", "Broken"]],
        "states": [
            {"name": "Off", "transitions": [["tap", "Try"]]},
            {"name": "Try", "transitions": [["enough", "On"], ["FINISHED", "Off"]], "actions": [
                {"type": "CompareAction", "first": "$power", "second": 2, "greater": "enough"}]},
            {"name": "On", "transitions": [["tap", "Off"]], "actions": [
                {"type": "SetValueAction", "variable": "$isOn", "value": true},
                {"type": "AddAction", "variable": "$power", "add": -0.5},
                {"type": "ActivateAction", "gameObject": "Bulb"}]},
            {"name": "Broken"}]})");
    Frame::Advance();
    EXPECT_EQ(lamp->ActiveStateName(), "Off");
    lamp->SendEvent("tap");
    EXPECT_EQ(lamp->ActiveStateName(), "Off");
    Frame::Advance();
    // Power 1 isn't greater than 2, so Try finishes and goes back to Off, all within one update.
    EXPECT_EQ(lamp->ActiveStateName(), "Off") << "there and back, with too little power";
    lamp->SendEvent("tap");
    lamp->Set<FsmInt>("power", 3);  // counts, although the machine gets it after the event
    Frame::Advance();
    EXPECT_EQ(lamp->ActiveStateName(), "On");
    EXPECT_TRUE(lamp->Get<FsmBool>("isOn"));
    // 3 - 0.5 is 2.5, and the whole number variable keeps 2.
    EXPECT_EQ(lamp->Get<FsmInt>("power"), 2);
    EXPECT_TRUE(lamp->transform->Child(0)->gameObject->ActiveSelf());
    // No state knows the first event. The global transition for "break" works from any state, and
    // Broken has no way out for "tap".
    lamp->SendEvent("unknown");
    lamp->SendEvent("break");
    lamp->SendEvent("tap");
    Frame::Advance();
    EXPECT_EQ(lamp->ActiveStateName(), "Broken");
    lamp->SetState("Off");
    EXPECT_EQ(lamp->ActiveStateName(), "Off");

    LogCapture log;
    // A variable asked for as the wrong kind gives the default value and a message. Names are told
    // apart by case, so "Power" isn't found.
    EXPECT_EQ(lamp->Get<FsmBool>("power"), false);
    EXPECT_EQ(lamp->Find<FsmInt>("Power"), nullptr);
    lamp->SetState("of");
    EXPECT_TRUE(log.Has("has no variable power of that kind")) << log.All();
    EXPECT_TRUE(log.Has("did you mean Off?")) << log.All();
}

TEST_F(MachineTest, RunsItsActionsUntilTheStateIsLeft) {
    auto lamp = Build(R"({"states": [
        {"name": "A", "isSequence": true, "transitions": [["FINISHED", "B"]],
         "actions": [{"type": "TellAction", "what": "one", "frames": 2}, {"type": "TellAction", "what": "two"}]},
        {"name": "B", "actions": [{"type": "TellAction", "what": "three", "frames": 1}, {"type": "TellAction", "what": "four", "frames": 99}]}]})");
    Frame::Advance();
    // The first frame enters the state and already counts as the first update of "one". In a
    // sequence, "two" has to wait until "one" finishes.
    EXPECT_EQ(Tell(), "+one ");
    Frame::Advance();
    // "one" finishes in its second update, and "two" at once after it. Both are left only when the
    // whole state is left, not when each finishes. B isn't a sequence, so its two actions are
    // entered together.
    EXPECT_EQ(Tell(), "+two -one -two +three +four ");
    lamp->gameObject->SetActive(false);
    EXPECT_EQ(Tell(), "-three -four ");
    // An event sent to an inactive machine is lost and isn't kept for later.
    lamp->SendEvent("nobody hears it");
    lamp->gameObject->SetActive(true);
    EXPECT_EQ(Tell(), "+one ") << "it starts anew";
    lamp->fsm.RestartOnEnable = false;
    lamp->SetState("B");
    lamp->SetEnabled(false);
    // Throws away what leaving A and switching off have told, so that only the return to B is
    // checked.
    Tell();
    lamp->SetEnabled(true);
    // Without RestartOnEnable the machine enters its last state again, not its first.
    EXPECT_EQ(Tell(), "+three +four ");
    DestroyNow(lamp->gameObject);
    EXPECT_EQ(Tell(), "-three -four ");

    Build(R"({"states": [
        {"name": "A", "isSequence": true, "actions": [{"type": "UpsetAction"}, {"type": "TellAction", "what": "never"}]},
        {"name": "B", "actions": [{"type": "TellAction", "what": "five"}, {"type": "UpsetAction", "destroy": true}]}]})");
    Frame::Advance(2);
    // The jump to B must keep "never" from being entered. Destroying the machine from inside B
    // must still leave "five", which had been entered.
    EXPECT_EQ(Tell(), "+five -five ");

    LogCapture log;
    Build(
        R"({"states": [{"name": "A", "transitions": [["FINISHED", "B"]]}, {"name": "B", "transitions": [["FINISHED", "A"]]}]})");
    // Two states without actions finish at once and pass the turn to each other, so one update
    // would have no end if it weren't broken off.
    Frame::Advance();
    EXPECT_TRUE(log.Has("runs in circles")) << log.All();
    auto lost =
        Build(R"({"activeStateName": "Gone", "states": [{"name": "A", "transitions": [["FINISHED", "Nowhere"]]}]})");
    Frame::Advance(2);
    // An unknown active state falls back to the first one, and a transition to an unknown state
    // leaves the machine where it is.
    EXPECT_EQ(lost->ActiveStateName(), "A");
    EXPECT_TRUE(log.Has("has no state Nowhere")) << log.All();
}

TEST_F(MachineTest, MovesAndCallsWhatItIsTold) {
    auto* radio = GameObject::Create("radio")->Add<Radio>();
    auto machine =
        Build(R"({"variables": {"gameObjectVariables": [["radio", null]], "intVariables": [["channel", 7]]}, "states": [
        {"name": "A", "transitions": [["FINISHED", "B"]], "actions": [
            {"type": "WaitAction", "time": 0.1},
            {"type": "TweenAction", "gameObject": "Bulb", "amount": [3, 0], "time": 0.2},
            {"type": "TweenAction", "motion": "RotateBy", "amount": [0, 0, 1], "loop": "Restart", "goesOn": true},
            {"type": "TweenAction", "motion": "ScaleTo", "time": 0.4, "goesOn": true, "finishEvent": "grown"}]},
        {"name": "B", "transitions": [["grown", "A"]], "actions": [
            {"type": "CallMethodAction", "gameObject": "$radio", "method": "Tune", "argument": "$channel"},
            {"type": "SetPropertyAction", "gameObject": "$radio", "property": "Radio.mode", "value": "PingPong"},
            {"type": "SendEventAction", "sendEvent": "hello", "eventTarget": {"target": "GameObject", "gameObject": "$radio"}}]}]})");
    // The radio isn't part of the JSON, so its variable is null there and is filled in here,
    // before the first update.
    machine->Set<FsmGameObject>("radio", radio->gameObject);
    auto* bulb = machine->transform->Child(0);
    bulb->gameObject->SetActive(true);
    Frame::Advance(6);
    // The actions of A run side by side: the wait takes 3 frames and the move 6. The machine goes
    // to B in the seventh frame. The two that go on aren't waited for, and the endless turning
    // would never let A finish.
    EXPECT_EQ(bulb->LocalPosition(), Vector3(3, 0));
    EXPECT_EQ(radio->channel, 0);
    Frame::Advance();
    EXPECT_EQ(radio->channel, 7);
    EXPECT_EQ(radio->mode, LoopType::PingPong);
    float turned = machine->transform->LocalEuler().z;
    Frame::Advance();
    EXPECT_GT(machine->transform->LocalEuler().z, turned);
    // The growing takes 12 frames and so ends while B is active. B has a transition for "grown",
    // which would lead back to A if the event still reached the machine.
    Frame::Advance(10);
    EXPECT_EQ(machine->ActiveStateName(), "B")
        << "what went on from before tells its own state alone that it has ended";
}

TEST_F(MachineTest, GoesOnWhenItsTweenIsReplaced) {
    auto lamp = Build(R"({"states": [
        {"name": "A", "transitions": [["FINISHED", "B"]], "actions": [{"type": "TweenAction", "motion": "PunchScale"}]},
        {"name": "B"}]})");
    Frame::Advance(2);
    // A second punch on the same object replaces the one the action waits for. The action must
    // take that as an end, or the machine would stay in A.
    Tween::PunchScale(lamp, {1, 1, 0});
    Frame::Advance(3);
    EXPECT_EQ(lamp->ActiveStateName(), "B");
}

TEST_F(MachineTest, ActionsComeBackFromTheirData) {
    auto lamp = Build(R"({"variables": {"stringVariables": [["word", "hello"]]}, "states": [{"name": "A", "actions": [
        {"type": "TellAction", "what": "$word", "frames": 3, "place": [1, 2], "where": "Bulb", "friendly": "Bulb",
         "notes": [{"text": "x", "number": 7}, {"text": "y", "number": "$word"}]},
        {"type": "TellAction", "what": "last"}]}]})");
    auto* copy = Instantiate(lamp.get());
    // Makes the actions from the copy's stored data, apart from those that the running machine
    // will use.
    auto actions = copy->fsm.states[0].actionData.Make();
    ASSERT_EQ(actions.size(), 2u);
    auto* action = As<TellAction>(actions[0]);
    EXPECT_EQ(action->place, Vector2(1, 2));
    ASSERT_EQ(action->notes.size(), 2u);
    EXPECT_EQ(action->notes[0].number.value, 7);
    // The number of this note refers to a string variable, and the note is still read.
    EXPECT_EQ(action->notes[1].text, "y");
    auto* bulb = copy->transform->Child(0)->gameObject;
    EXPECT_EQ(action->where.gameObject.value, bulb) << "a copy speaks of its own parts";
    EXPECT_EQ(action->friendly, bulb);
    // The original goes before its first update, so the story below comes from the copy alone,
    // which must not depend on it.
    DestroyNow(lamp->gameObject);
    Frame::Advance();
    EXPECT_EQ(Tell(), "+hello +last ");

    // Damaged data still gives its sound part.
    auto& data = copy->fsm.states[0].actionData;
    for (int damage = 0; damage < 40; ++damage) {
        auto broken = data;
        // Each round spoils a fresh copy. Positions alternate between -5 and about a billion,
        // sizes are -1 or the largest int, the second action's start runs from -3 to 38997, and up
        // to two names are missing.
        broken.paramDataPos[damage % broken.paramDataPos.size()] = damage % 2 ? 1 << 30 : -5;
        broken.paramByteDataSize[damage * 7 % broken.paramByteDataSize.size()] = damage % 3 ? INT32_MAX : -1;
        broken.actionStartIndex[1] = damage * 1000 - 3;
        broken.stringParams.clear();
        broken.paramName.resize(broken.paramName.size() - damage % 3);
        // However little can be read, both actions are still made.
        EXPECT_EQ(broken.Make().size(), 2u);
    }
}

TEST_F(MachineTest, ATemplateServesMany) {
    auto machineTemplate = Make<FsmTemplate>();
    machineTemplate->fsm = Build(R"({"variables": {"stringVariables": [["word", "hello"], ["other", "same"]]},
        "states": [{"name": "A", "actions": [{"type": "TellAction", "what": "$word"}]}]})")
                               ->fsm;
    auto* lamp = GameObject::Create("lamp")->Add<StateMachineFSM>();
    lamp->fsmTemplate = machineTemplate;
    // Only "word" is set on the lamp itself. It goes before the template's value, and "other"
    // comes from the template.
    lamp->fsm.variables.stringVariables = {FsmString()};
    lamp->fsm.variables.stringVariables[0].name = "word";
    lamp->fsm.variables.stringVariables[0].value = "own";
    // The fields were set by hand and not read from content, so the step that follows reading must
    // be called here.
    lamp->OnFieldsRead();
    EXPECT_EQ(lamp->Get<FsmString>("other"), "same");
    Frame::Advance();
    // The machine that the template was taken from is still in the scene and tells "hello" first.
    EXPECT_EQ(Tell(), "+hello +own ");
}

}  // namespace
