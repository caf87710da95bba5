// Actions of state machines for the game's own objects. Content uses each class by its name.
#include "core/basics/named_events.h"
#include "core/game/identifier.h"
#include "core/game/sound_manager.h"
#include "core/objects/draggable.h"
#include "core/objects/socket.h"
#include "engine/machine/state_machine.h"

namespace {

// The value of a setting that content doesn't give.
template <class V>
V None() {
    // Marked as using a variable but naming none. This is how IsNone tells a setting that was left
    // out from one that was given as 0.
    V setting;
    setting.useVariable = true;
    return setting;
}

// The component that a setting means, because content can only name the component's object.
template <class T>
Ref<T> FindMeantComponent(const FsmStateAction& action, const FsmObject& setting) {
    // A setting may hold the game object or already the component, so both are tried. The result
    // is null when the object has no T or the setting holds something else, and callers have to
    // test for that.
    Ref<Object> held = action.Get(setting);
    auto* object = As<GameObject>(held);
    return object ? object->Get<T>() : Ref<T>(As<T>(held));
}

// Gives an object its own sound controller.
class AudioControllerAllocation : public FsmStateAction {
    ASSET(AudioControllerAllocation, FsmStateAction)
    FsmObject clip;
    FsmOwnerDefault gameObject;
    FsmBool lockController, is3D, playOnAwake;
    FsmObject controller;

    void OnEnter() override {
        // Finished before the checks, so that none of the early returns below can hold up the
        // state.
        Finish();
        Ref<AudioClip> sound = As<AudioClip>(Get(clip));
        if (!sound) {
            LogWarning("Missing Audio Clip!", machine);
            return;
        }
        auto sounds = KTSoundManager::Instance();
        if (!sounds) {
            LogWarning("KTSoundManager not initialised!", machine);
            return;
        }
        auto* target = Owner(gameObject);
        if (!target) return;
        auto newController = sounds->AllocForCustomUse(sound, Get(lockController), Get(is3D), target->transform);
        // The allocation takes the lock and 3D settings, but playOnAwake has to be set on the
        // source afterwards. The controller is stored last, when it is set up completely.
        newController->Source()->playOnAwake = Get(playOnAwake);
        Set(controller, newController);
    }
};
DESCRIBE(AudioControllerAllocation, clip, gameObject, lockController, is3D, playOnAwake, controller);

// Listens to an event of a game object while its state lasts. Stores the event's parameters in variables, and sends
// calledEvent to the machine.
class EventListener : public FsmStateAction {
    ASSET(EventListener, FsmStateAction)
    FsmObject targetObject;
    std::string eventName;
    List<FsmVar> results;  // one for each parameter
    FsmEvent calledEvent;

    void OnEnter() override {
        // Finishing at once doesn't end the listening. It only keeps this action from holding up
        // the state; the listener stays registered until OnExit.
        Finish();
        source = Get(targetObject);
        if (auto* object = As<GameObject>(source)) {
            auto* meant = Type::Find(targetObject.typeName);  // so a machine finds a script that isn't saved
            if (auto component = meant ? object->Get(*meant) : nullptr) source = component.get();
        }
        event = source ? NamedEvent::Find(source->GetType(), eventName) : nullptr;
        // When source is still a game object without such an event, the first component whose type
        // has the event takes its place, because listen and stopListening need the object that
        // raises it. Once event is set, the other components are passed over.
        if (auto* object = As<GameObject>(source))
            for (auto* component : object->Components())
                if (!event && (event = NamedEvent::Find(component->GetType(), eventName))) source = component;
        // A missing source is ignored silently. A source without the event is logged, because then
        // the name in the content doesn't fit.
        if (event)
            event->listen(source, this, [this](auto& parameters) { HandleEvent(parameters); });
        else if (source)
            LogErrorOnce(machine->Describe() + ": " + source->GetType().name + " has no event " + eventName);
    }

    void OnExit() override {
        // Uses the source and event that OnEnter kept. Reading targetObject again could give
        // another object if its variable has changed meanwhile, and the old one would keep its
        // listener.
        if (event && source) event->stopListening(source, this);
    }

    void HandleEvent(const List<Argument>& parameters) {
        // Parameters and results are paired by position, and a surplus on either side is left out.
        // With one parameter and two results, the second variable keeps its value.
        for (size_t i = 0; i < std::min(parameters.size(), results.size()); ++i)
            if (auto* result = VariableOf(results[i])) Store(parameters[i], *result);
        // Sent after the loop, so that whatever reacts to the event finds the new values in the
        // variables.
        Send(calledEvent);
    }

    // A value of another type leaves the variable as it is.
    static void Store(const Argument& parameter, NamedVariable& target) {
        auto* type = target.RawType();
        auto put = [&]<class T>(const T& value) {
            // The types must be identical, which is what makes the cast of the raw pointer valid.
            // Nothing is converted: an int parameter doesn't reach a float variable.
            if (type == &ValueTypeOf<T>()) *static_cast<T*>(target.Raw()) = value;
        };
        std::visit(
            [&]<class T>(const T& value) {
                if constexpr (std::same_as<T, Ref<Object>>) {
                    auto* variable = dynamic_cast<FsmObject*>(&target);
                    auto* allowedType = variable ? Type::Find(variable->typeName) : nullptr;
                    // When no type is found for the variable, there is no limit on the class. A
                    // null parameter is skipped, so the variable keeps its former object.
                    if (value && (!allowedType || value->GetType().Is(*allowedType))) put(value);
                    // A game object variable has another raw type than an object variable, so the
                    // put above can't fill it. A component is therefore also offered as its game
                    // object, and the type test in put lets at most one of the two through.
                    auto* component = As<Component>(value);
                    Ref<GameObject> object = component ? component->gameObject : As<GameObject>(value);
                    if (object) put(object);
                } else if constexpr (std::same_as<T, Vector3>) {
                    put(value);
                    // Offered in both sizes, so that a Vector2 variable gets x and y of the same
                    // parameter and z is dropped.
                    put(Vector2(value));
                } else if constexpr (!std::same_as<T, std::monostate>) {
                    put(value);
                }
            },
            parameter);
    }

  private:
    Ref<Object> source;
    const NamedEvent* event = nullptr;
};
DESCRIBE(EventListener, targetObject, eventName, results, calledEvent);

// Compares how far a held draggable is from its finger.
class DraggableDistanceFromPointer : public FsmStateAction {
    ASSET(DraggableDistanceFromPointer, FsmStateAction)
    FsmObject draggable;
    FsmFloat distance;
    FsmEvent bigger, smaller, equal;

    void OnEnter() override {
        Finish();
        // Kept in a field, because OnExit must remove the handler from this very thing, even if
        // the variable holds another one by then.
        heldThing = FindMeantComponent<KTDraggableObject>(*this, draggable);
        if (heldThing) heldThing->OnPointerHold.Add(this, &Self::HandleHold);
    }

    void OnExit() override {
        if (heldThing) heldThing->OnPointerHold.Remove(this, &Self::HandleHold);
    }

    void HandleHold(Vector2 pointer) {
        float heldDistance = Distance(heldThing->WorldPosition(), pointer);
        float limit = Get(distance);
        // With a limit of 0.5, a thing 0.7 away sends bigger and one 0.3 away sends smaller. For
        // equal both floats must be exactly the same. The test is repeated at each hold event
        // until the state ends.
        if (heldDistance > limit)
            Send(bigger);
        else if (heldDistance < limit)
            Send(smaller);
        else
            Send(equal);
    }

  private:
    Ref<KTDraggableObject> heldThing;
};
DESCRIBE(DraggableDistanceFromPointer, draggable, distance, bigger, smaller, equal);

// Finds the first value that exactly searchCount of the variables have.
class GetExceptions : public FsmStateAction {
    ASSET(GetExceptions, FsmStateAction)
    List<FsmInt> intVariables;
    FsmEvent groupEvent;
    FsmInt storedValue;
    int searchCount = 0;
    FsmInt searchValue = None<FsmInt>();
    bool everyFrame = false;

    void OnEnter() override {
        // Without everyFrame there is one search, and the action is done even if it finds nothing.
        // Otherwise it stays unfinished, so that OnUpdate goes on searching.
        if (!everyFrame) Finish();
        OnUpdate();
    }

    void OnUpdate() override {
        List<int> values;
        // Variables that were left out are dropped here; counted as numbers, they would distort
        // the result.
        for (auto& variable : intVariables)
            if (!IsNone(variable)) values.push_back(Get(variable));
        // With the values 3, 5, 3, 7 and a searchCount of 2, the result is 3. With a searchCount
        // of 1 it is 5, and if searchValue is 7 as well, 5 is passed over and 7 is stored. When
        // nothing fits, storedValue stays as it was and no event is sent.
        for (int value : values) {
            if (std::count(values.begin(), values.end(), value) != searchCount) continue;
            if (!IsNone(searchValue) && Get(searchValue) != value) continue;
            Set(storedValue, value);
            Send(groupEvent);
            return;
        }
    }
};
DESCRIBE(GetExceptions, intVariables, groupEvent, storedValue, searchCount, searchValue, everyFrame);

// The class that an object variable accepts, or the kind of an array's elements. "" for all others.
std::string AcceptedType(const NamedVariable& variable) {
    if (auto* object = dynamic_cast<const FsmObject*>(&variable)) return object->typeName;
    if (auto* choice = dynamic_cast<const FsmEnum*>(&variable)) return choice->enumName;
    auto* array = dynamic_cast<const FsmArray*>(&variable);
    // The number of the element kind comes first, so that arrays of different plain kinds differ
    // even though neither names a class. Kind 3 with the class Foo gives "3Foo".
    return array ? std::to_string(int(array->type)) + array->objectTypeName : "";
}

bool IsSameType(const NamedVariable* a, const NamedVariable* b) {
    // The raw type alone isn't enough: object variables of different classes share it, and arrays
    // have none, so that two arrays compare null with null. AcceptedType tells those apart. A
    // missing variable on either side counts as a different type.
    return a && b && a->RawType() == b->RawType() && AcceptedType(*a) == AcceptedType(*b);
}

// Passes the requests of FsmVarTransfer on to all machines of its object. A machine that can answer brings one along.
class FsmVarTransferCaller : public Component {
    COMPONENT(FsmVarTransferCaller, Component)
    static inline List<Ref<FsmVarTransferCaller>> instances;  // the oldest first

    void Awake() override { instances.push_back(this); }
    void OnDestroy() override { std::erase(instances, this); }
    void CallEvent(const std::string& name) {
        for (auto* machine : gameObject->GetAll<StateMachineFSM>()) machine->SendEvent(name);
    }
};
// Needn't be saved, because FsmVarTransfer::Initialise adds it again when a machine with a Set
// action is set up.
DESCRIBE(FsmVarTransferCaller).NotSaved().NotInContent("FsmVarTransfer adds it");

enum class TransferType { Get, Set };

// Gets values from the state machines of other objects. Get sends an event to all objects that have a machine with a
// Set action. The first machine that reaches its Set answers, variable by variable.
class FsmVarTransfer : public FsmStateAction {
    ASSET(FsmVarTransfer, FsmStateAction)
    TransferType transferType = TransferType::Get;
    std::string eventName;
    List<FsmVar> vars;

    void Initialise() override {
        auto* object = machine->gameObject;
        // One caller is enough for an object with several Set actions. A second one would send
        // each request to the same machines twice.
        if (transferType == TransferType::Set && !object->Get<FsmVarTransferCaller>())
            object->Add<FsmVarTransferCaller>();
    }

    void OnEnter() override {
        if (transferType == TransferType::Set) {
            Finish();
            Answer();
            return;
        }
        // Must be set before the events go out, so that a machine that reaches its Set finds the
        // request. A newer Get takes the place of one that still waits, and the older one then
        // gets no answer.
        waitingGet = this;
        requestFrame = Time::FrameCount();
        auto callers = FsmVarTransferCaller::instances;  // a copy, because an answer may change the list
        for (auto& caller : callers)
            if (caller) caller->CallEvent(eventName);
    }

    // The others answer in their next update. Before that, the next state would find the old values.
    void OnUpdate() override {
        // A request made in frame 100 finishes in frame 101, whether or not anybody has answered.
        // An update that still falls in frame 100 is passed over.
        if (Time::FrameCount() > requestFrame) Finish();
    }

    void Answer() {
        Ref<FsmVarTransfer> asking = waitingGet;
        // Cleared before the copying, so that a second machine that reaches its Set finds no
        // request and can't overwrite the first answer. A Set that runs without a request copies
        // nothing.
        waitingGet = nullptr;
        // The lists are paired by position, up to the end of the shorter one. The target is looked
        // up through the asking action, because the variable belongs to that action's machine. A
        // pair that doesn't fit is skipped, and the others are still copied.
        for (size_t i = 0; asking && i < std::min(vars.size(), asking->vars.size()); ++i)
            if (auto* to = asking->VariableOf(asking->vars[i]); to && Fits(vars[i], *to)) Copy(vars[i], *to);
    }

  private:
    bool Fits(const FsmVar& from, const NamedVariable& to) const {
        // A fixed value has no variable whose type could be compared, so it is let through.
        return !from.useVariable || IsSameType(VariableOf(from), &to);
    }

    int requestFrame = 0;
    static inline Ref<FsmVarTransfer> waitingGet;  // only one in the whole town
};
DESCRIBE(FsmVarTransfer, transferType, eventName, vars);

// One rule, which matches by ID or by tag. ID starts as None, so that an option that gives just a
// tag doesn't also match things with the ID 0.
struct IgnoreOption {
    RECORD(IgnoreOption)
    FsmInt ID = None<FsmInt>();
    FsmString tag;
};
struct IgnoreOptions {
    RECORD(IgnoreOptions)
    List<IgnoreOption> ignoreOptions;
    FsmBool ignoreAll;
};
DESCRIBE(IgnoreOption, ID, tag);
DESCRIBE(IgnoreOptions, ignoreOptions, ignoreAll);

// Keeps draggables and sockets apart while its state lasts.
class IgnoreAction : public FsmStateAction {
    ASSET(IgnoreAction, FsmStateAction)
    FsmObject socket, draggable;
    FsmEvent onIgnoredObject;  // sent for each question, whatever the answer is
    IgnoreOptions ignore;

  protected:
    bool ShouldIgnore(const FsmObject& store, const Component* candidate) {
        Send(onIgnoredObject);
        // The variable stores a mutable object, hence the const_cast. The candidate itself isn't
        // changed here.
        Set(store, Ref<Object>(const_cast<Component*>(candidate)));
        auto identifier = candidate->Get<KTIdentifier>();
        // With an option for ID 4 and another for a tag, a candidate needs to satisfy just one of
        // them. One without a KTIdentifier can match by tag only. An option without a tag skips
        // the tag test, or it would match objects whose tag is empty.
        return Get(ignore.ignoreAll) || std::ranges::any_of(ignore.ignoreOptions, [&](auto& option) {
                   if (!IsNone(option.ID) && identifier && identifier->ID == Get(option.ID)) return true;
                   auto tag = Get(option.tag);
                   return !tag.empty() && tag == candidate->gameObject->tag;
               });
    }
};
// Lists no fields, because each subclass lists the inherited ones itself, with its own input
// first.
DESCRIBE(IgnoreAction);

// Asks on behalf of one socket: socket is the input, and draggable receives the thing that is
// being judged.
class SocketIgnoreDraggable : public IgnoreAction {
    ASSET(SocketIgnoreDraggable, IgnoreAction)
    void OnEnter() override {
        Finish();
        if ((watchedSocket = FindMeantComponent<KTSocket>(*this, socket)))
            watchedSocket->draggableIgnoreInterogations.Add(this, &Self::Ignores);
    }

    void OnExit() override {
        if (watchedSocket) watchedSocket->draggableIgnoreInterogations.Remove(this, &Self::Ignores);
    }

    bool Ignores(KTDraggableObject* candidate) { return ShouldIgnore(draggable, candidate); }

  private:
    Ref<KTSocket> watchedSocket;
};
DESCRIBE(SocketIgnoreDraggable, socket, draggable, onIgnoredObject, ignore);

// The reverse of SocketIgnoreDraggable: draggable is the input, and socket receives the one that
// is being judged. The veto goes with the thing, so it holds for any socket that the thing asks
// about.
class DraggableIgnoreSocket : public IgnoreAction {
    ASSET(DraggableIgnoreSocket, IgnoreAction)
    void OnEnter() override {
        if ((watchedThing = FindMeantComponent<KTDraggableObject>(*this, draggable)))
            watchedThing->socketIgnoreInterogations.Add(this, &Self::Ignores);
    }

    void OnExit() override {
        if (watchedThing) watchedThing->socketIgnoreInterogations.Remove(this, &Self::Ignores);
    }

    bool Ignores(KTSocket* candidate) { return ShouldIgnore(socket, candidate); }

  private:
    Ref<KTDraggableObject> watchedThing;
};
DESCRIBE(DraggableIgnoreSocket, draggable, socket, onIgnoredObject, ignore);

// Both variables must have passed IsSameType before, because the raw swap and the cast to FsmArray
// rely on it.
void Swap(NamedVariable& a, NamedVariable& b) {
    if (a.RawType()) {
        a.RawType()->swap(a.Raw(), b.Raw());
        return;
    }
    // This is a copy and not a reference. Assign overwrites a, and b still needs its old content.
    auto first = static_cast<FsmArray&>(a);
    a.Assign(b);
    b.Assign(first);
}

// Each variable gets the value of the next one. The last variable gets the value of the first.
class RotateVariables : public FsmStateAction {
    ASSET(RotateVariables, FsmStateAction)
    List<FsmVar> vars;

    std::string ErrorCheck() const override {
        // Comparing neighbours is enough, because sameness carries on along the list. An entry
        // without a variable fails as well, which OnEnter needs before it dereferences the pairs.
        // Lists with fewer than two entries pass, and nothing is swapped.
        for (size_t i = 1; i < vars.size(); ++i)
            if (!IsSameType(VariableOf(vars[i - 1]), VariableOf(vars[i])))
                return "When swapping two variabiles make shure the types are the same!";
        return "";
    }

    void OnEnter() override {
        Finish();
        if (!ErrorCheck().empty()) {
            LogInfo("When swapping two properties make shure the types are the same!", machine);
            return;
        }
        // Each swap carries the first value one place further: 1, 2, 3 becomes 2, 1, 3 and then 2,
        // 3, 1.
        for (size_t i = 1; i < vars.size(); ++i) Swap(*VariableOf(vars[i - 1]), *VariableOf(vars[i]));
    }
};
DESCRIBE(RotateVariables, vars);

class SwapProperty : public FsmStateAction {
    ASSET(SwapProperty, FsmStateAction)
    FsmProperty propertyOne, propertyTwo;

    void OnEnter() override {
        Finish();
        // A refused swap is only logged. The state goes on, because the action has already
        // finished.
        if (!SwapProperties(propertyOne, propertyTwo))
            LogInfo("When swapping two properties make shure the types are the same!", machine);
    }
};
DESCRIBE(SwapProperty, propertyOne, propertyTwo);

class GetAllChildren : public FsmStateAction {
    ASSET(GetAllChildren, FsmStateAction)
    FsmOwnerDefault gameObject;
    FsmArray storeChildren;
    FsmInt storeLenght;

    void OnEnter() override {
        Finish();
        auto* object = Owner(gameObject);
        if (!object) return;
        Set(storeLenght, object->transform->ChildCount());
        if (auto* store = VariableOf(storeChildren)) {
            // Emptied first, so that entering the state again replaces the list and doesn't append
            // to it.
            store->objectReferences.clear();
            for (auto* child : object->transform->Children()) store->objectReferences.push_back(child->gameObject);
        }
    }
};
DESCRIBE(GetAllChildren, gameObject, storeChildren, storeLenght);

}  // namespace
