// The actions that content can use in state machines, by the names of their classes.
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "engine/machine/state_machine.h"
#include "engine/scene/frame.h"

namespace {

// TweenAction::Make turns each of these into the Tween function of the same name.
enum class TweenMotion { MoveTo, MoveBy, RotateTo, RotateBy, ScaleTo, PunchScale, ShakeRotation, ColorTo };

class WaitAction : public FsmStateAction {
    ASSET(WaitAction, FsmStateAction)
    FsmFloat time;
    FsmEvent finishEvent;
    // Not a described field, because it belongs to one visit of the state and not to the settings.
    float passed = 0;

    // The same action serves each visit of its state, so the time of the last visit must be
    // cleared.
    void OnEnter() override { passed = 0; }
    void OnUpdate() override {
        passed += Time::Delta();
        // The small tolerance makes up for rounding in the sum of frame times: with a time of 1, a
        // sum of 0.99995 is enough. The setting is read again in each frame, so a changed variable
        // counts at once. A time of 0 ends at the first update, not on entering.
        if (passed < Get(time) - 1e-4f) return;
        // Finishes before it sends, like the other actions here that do both.
        Finish();
        Send(finishEvent);
    }
};
DESCRIBE(WaitAction, time, finishEvent);

// Sends an event to its own machine, or to those that eventTarget names.
class SendEventAction : public FsmStateAction {
    ASSET(SendEventAction, FsmStateAction)
    FsmEventTarget eventTarget;
    FsmEvent sendEvent;

    void OnEnter() override {
        Finish();
        // This way goes straight to its own machine, so excludeSelf has no effect on it.
        if (eventTarget.target == EventTarget::Self) {
            Send(sendEvent);
            return;
        }
        // The receivers are gathered before the first event is sent. The list stays empty when no
        // object is found, and may hold a null for a component that isn't set, which the loop
        // skips.
        List<StateMachineFSM*> machines;
        if (eventTarget.target == EventTarget::FSMComponent)
            machines = {eventTarget.fsmComponent.get()};
        else if (eventTarget.target == EventTarget::BroadcastAll)
            machines = GameObject::FindAll<StateMachineFSM>();
        else if (auto* object = Owner(eventTarget.gameObject))
            machines = Get(eventTarget.sendToChildren) ? object->AllWithin<StateMachineFSM>()
                                                       : object->GetAll<StateMachineFSM>();
        // The name counts for GameObjectFSM alone. When it is empty, every machine in the list
        // gets the event.
        auto onlyName = eventTarget.target == EventTarget::GameObjectFSM ? Get(eventTarget.fsmName) : "";
        for (auto* receiver : machines) {
            if (!receiver || (receiver == machine && Get(eventTarget.excludeSelf))) continue;
            if (onlyName.empty() || receiver->fsm.name == onlyName) receiver->SendEvent(sendEvent.name);
        }
    }
};
DESCRIBE(SendEventAction, eventTarget, sendEvent);

class SetValueAction : public FsmStateAction {
    ASSET(SetValueAction, FsmStateAction)
    FsmVar variable, value;

    std::string ErrorCheck() const override {
        // An empty text means that there is no error. A constant in place of the variable is
        // reported too, because nothing can be stored in it.
        return VariableOf(variable) ? "" : "there is no variable " + variable.variableName;
    }

    void OnEnter() override {
        Finish();
        // A missing variable is passed over here, as ErrorCheck reports it. The log gets a line
        // when the variable exists but the value doesn't fit.
        if (auto* to = VariableOf(variable); to && !Copy(value, *to))
            LogErrorOnce(machine->Describe() + " can't put that value into " + to->name);
    }
};
DESCRIBE(SetValueAction, variable, value);

// A setting as a number, for comparisons and sums. true is 1, and a text is 0.
double Number(const FsmStateAction& action, const FsmVar& any) {
    // The result is a double because that holds every int32_t and every float exactly, so an
    // integer and a float can be compared without loss.
    auto* variable = action.VariableOf(any);
    auto* type = variable ? variable->RawType() : nullptr;
    // Reached for constants, for names that aren't found, and for variables without a raw type.
    if (!type) return any.type == VariableType::Bool ? any.boolValue : any.floatValue;
    switch (type->kind) {
        case Kind::Bool: return *static_cast<bool*>(variable->Raw());
        case Kind::Int32: return *static_cast<int32_t*>(variable->Raw());
        case Kind::Single: return *static_cast<float*>(variable->Raw());
        default: return 0;
    }
}

class AddAction : public FsmStateAction {
    ASSET(AddAction, FsmStateAction)
    FsmVar variable, add;

    void OnEnter() override {
        Finish();
        auto* to = VariableOf(variable);
        double sum = Number(*this, variable) + Number(*this, add);
        // The type of the variable decides how the sum is stored. An integer loses the fraction,
        // towards zero: 2 + 0.75 is stored as 2. A missing variable, or one of another type, fails
        // both casts and nothing is changed.
        if (auto* number = dynamic_cast<FsmInt*>(to)) number->value = int32_t(sum);
        if (auto* number = dynamic_cast<FsmFloat*>(to)) number->value = float(sum);
    }
};
DESCRIBE(AddAction, variable, add);

// Compares numbers or bools, and sends the event for the result. true is more than false.
class CompareAction : public FsmStateAction {
    ASSET(CompareAction, FsmStateAction)
    FsmVar first, second;
    FsmEvent equal, less, greater;
    // When set, the action doesn't finish by itself, and sends an event for the result in each
    // update.
    bool everyFrame = false;

    void OnEnter() override {
        if (!everyFrame) Finish();
        // The first comparison happens on entering, without waiting for an update.
        OnUpdate();
    }

    void OnUpdate() override {
        double difference = Number(*this, first) - Number(*this, second);
        // The comparison is exact, with no tolerance. true against 1 is equal, and true against
        // false gives 1, so greater. Results without an event need no check, since Send drops
        // empty names.
        if (difference == 0)
            Send(equal);
        else
            Send(difference < 0 ? less : greater);
    }
};
DESCRIBE(CompareAction, first, second, equal, less, greater, everyFrame);

class ActivateAction : public FsmStateAction {
    ASSET(ActivateAction, FsmStateAction)
    FsmOwnerDefault gameObject;
    FsmBool activate;

    // A new action switches its object on unless content says otherwise.
    ActivateAction() { activate.value = true; }
    void OnEnter() override {
        // The object may be the machine's own, so the action is finished before it is switched.
        Finish();
        if (auto* object = Owner(gameObject)) object->SetActive(Get(activate));
    }
};
DESCRIBE(ActivateAction, gameObject, activate);

// Calls a method by its name on an object's components, with an argument or without.
class CallMethodAction : public FsmStateAction {
    ASSET(CallMethodAction, FsmStateAction)
    FsmOwnerDefault gameObject;
    std::string method;
    FsmVar argument;

    void OnEnter() override {
        Finish();
        auto* object = Owner(gameObject);
        if (object) object->SendMessage(method, MakeArgument());
    }

    // The type of the variable comes before the type that the setting declares. Without a variable
    // all the casts give null, and the constant is used.
    Argument MakeArgument() const {
        auto* variable = VariableOf(argument);
        if (auto* text = dynamic_cast<FsmString*>(variable)) return text->value;
        if (auto* object = dynamic_cast<FsmGameObject*>(variable)) return Ref<Object>(object->value);
        if (auto* object = dynamic_cast<FsmObject*>(variable)) return object->value;
        if (auto* color = dynamic_cast<FsmColor*>(variable)) return color->value;
        if (auto* vector = dynamic_cast<FsmVector3*>(variable)) return vector->value;
        // Widened, so that methods get a Vector3 for both types of vector.
        if (auto* vector = dynamic_cast<FsmVector2*>(variable)) return Vector3(vector->value);
        if (argument.type == VariableType::String) return argument.stringValue;
        // Neither a variable nor a type: the method is called without an argument.
        if (!variable && argument.type == VariableType::Unknown) return {};
        // What is left is passed as a float, so a bool becomes 1 or 0. Large integers lose
        // precision: 16777217 arrives as 16777216.
        return float(Number(*this, argument));
    }
};
DESCRIBE(CallMethodAction, gameObject, method, argument);

// Sets anything that an animation can change (see animate/property.h): "SpriteRenderer.sprite", "Lid.turn".
class SetPropertyAction : public FsmStateAction {
    ASSET(SetPropertyAction, FsmStateAction)
    FsmOwnerDefault gameObject;
    std::string property;
    FsmVar value;

    void OnEnter() override {
        Finish();
        auto* object = Owner(gameObject);
        if (!object) return;
        Property target(object, property);
        // A name that leads to no property changes nothing, and nothing is logged.
        if (!target) return;
        // Text is set as text, from a variable or a constant. Anything else becomes a single
        // number, so a switch gets 1 or 0.
        auto* text = dynamic_cast<FsmString*>(VariableOf(value));
        if (text || value.type == VariableType::String)
            target.Set(text ? text->value : value.stringValue);
        else
            target.Set(Property::Numbers{float(Number(*this, value))});
    }
};
DESCRIBE(SetPropertyAction, gameObject, property, value);

class PlayAnimationAction : public FsmStateAction {
    ASSET(PlayAnimationAction, FsmStateAction)
    FsmOwnerDefault gameObject;
    FsmString state;

    // Finishes at once and doesn't wait for the end of the animation.
    void OnEnter() override {
        Finish();
        if (auto* object = Owner(gameObject)) object->Get<Animator>()->Play(Get(state));
    }
};
DESCRIBE(PlayAnimationAction, gameObject, state);

// Starts a tween. It stops when the state ends, unless goesOn is set.
class TweenAction : public FsmStateAction {
    ASSET(TweenAction, FsmStateAction)
    FsmOwnerDefault gameObject;
    TweenMotion motion = TweenMotion::MoveTo;
    FsmVector3 amount;
    FsmColor color;  // only for ColorTo, which has no amount
    FsmFloat time, delay;
    ::Ease ease = ::Ease::Linear;
    LoopType loop = LoopType::None;
    bool local = true, goesOn = false;
    FsmEvent finishEvent;
    // The tween of the latest visit. Like visit, it isn't described, because it isn't a setting.
    Tween tween;
    int visit = 0;  // counts the visits of the state, because the tween may end after its state

    TweenAction() { time.value = 1; }
    void OnEnter() override {
        auto* object = Owner(gameObject);
        // Without an object the action finishes, but finishEvent isn't sent.
        if (!object) {
            Finish();
            return;
        }
        tween = Make(object, Get(amount), Get(time)).Ease(ease).Loop(loop).Delay(Get(delay));
        if (local) tween.Local();
        // A loop has no end to report, so finishEvent is left to tweens that run once.
        if (loop == LoopType::None)
            tween.Then([self = Ref(this), startedIn = visit] {
                // If the state is entered with visit 0 and left, visit is 1. A tween that goes on
                // and ends later still carries 0, so it neither finishes nor sends anything in a
                // later visit.
                if (self && self->visit == startedIn) self->Done();
            });
        // The state needn't wait for such a tween. finishEvent still comes if the tween ends
        // during the same visit.
        if (goesOn) Finish();
    }

    Tween Make(GameObject* object, Vector3 v, float seconds) const {
        switch (motion) {
            case TweenMotion::MoveBy: return Tween::MoveBy(object, v, seconds);
            case TweenMotion::RotateTo: return Tween::RotateTo(object, v, seconds);
            case TweenMotion::RotateBy: return Tween::RotateBy(object, v, seconds);
            case TweenMotion::ScaleTo: return Tween::ScaleTo(object, v, seconds);
            case TweenMotion::PunchScale: return Tween::PunchScale(object, v, seconds);
            case TweenMotion::ShakeRotation: return Tween::ShakeRotation(object, v, seconds);
            // Takes its goal from color, so v is ignored here.
            case TweenMotion::ColorTo: return Tween::ColorTo(object, Get(color), seconds);
            default: return Tween::MoveTo(object, v, seconds);
        }
    }

    // Reached from the end of the tween, or from OnUpdate when the tween was replaced and its own
    // callback can't be relied on.
    void Done() {
        Finish();
        Send(finishEvent);
    }

    void OnUpdate() override {
        if (loop == LoopType::None && !tween) Done();  // another tween has replaced it
    }

    void OnExit() override {
        // Raised before the tween is stopped, so that a callback from this visit no longer reaches
        // Done. With goesOn the tween is left running, even if it loops.
        ++visit;
        if (!goesOn) tween.Stop();
    }
};

DESCRIBE(TweenAction, gameObject, motion, amount, color, time, delay, ease, loop, local, goesOn, finishEvent);

}  // namespace
