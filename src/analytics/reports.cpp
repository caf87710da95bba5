/*
 * Turns rows of settings into listeners, and sends a row's report when its event comes and its
 * conditions hold. On loading, Reporter takes the rows from its subclass, keeps them and has Watch
 * look up the named events on the components of each row's object. What is heard comes back to
 * HandleEvent with the row's index; it checks the conditions, fills in missing texts and logs.
 * Reports is the subclass whose rows come straight from content.
 */
#include "analytics/reports.h"

#include <sstream>

#include "behaviours/food/vessels.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/general_game_manager.h"
#include "core/game/rooms.h"
#include "core/objects/character.h"
#include "engine/machine/state_machine.h"
#include "engine/ui/selectable.h"
#include "shell/analytics.h"
#include "ui/interface_button.h"

EVENTS(KTInterfaceButton, pointerClick);
EVENTS(Button, onClick);
DESCRIBE(Report, of, on, event, parameter, value, after, flag, flagOf, full, empty, toFill, received, tags);
DESCRIBE(Reporter);

namespace {

// A room's reports about play. Each row of the table watches one event of one thing.
//
//     "Reports": {"reports": [
//         {"of": "Things/Bath", "on": "OnReceivedObject", "received": "KTECharacterController", "value": "bath"},
//         {"of": "Things/Scanner/Button", "on": "OnPointerUp", "flag": "!isOn", "full": "Things/Scanner/Bed",
//          "value": "scan"}]}
//
// Scripts name the events that can be watched: EVENTS(KTCVolcano, OnErupted);
class Reports : public Reporter {
    COMPONENT(Reports, Reporter)
    List<Report> reports;

  protected:
    List<Report> Rows() const override { return reports; }
};
DESCRIBE(Reports, reports).NotSaved();

// The first argument of an event that is a T; null when there is none.
template <class T>
T* FirstArgument(const List<Argument>& arguments) {
    for (auto& argument : arguments) {
        auto* object = std::get_if<Ref<Object>>(&argument);
        auto* wanted = object ? As<T>(object->get()) : nullptr;
        if (wanted) return wanted;
    }
    return nullptr;
}

// ---- conditions

bool IsCupUnfilled(const RGameObject& place) {
    auto cup = GetWithin<KTECup>(place.Target());
    return cup && !cup->IsFilled();
}

bool HoldsSomething(const RGameObject& place) {
    // A socket on the object itself decides by its count alone; only without one is a draggable
    // thing looked for within the object. The place must be assigned, so HandleEvent checks that
    // first.
    auto socket = place.Target()->Get<KTSocket>();
    return socket ? socket->Count() > 0 : bool(place.Target()->Within<KTDraggableObject>());
}

// Empty: the component has no such field or variable.
std::optional<bool> FlagOf(Component* component, const std::string& name) {
    // A machine's variables come before its fields. An object variable counts as on while it is
    // set and its object is active in the hierarchy.
    if (auto* machine = As<StateMachineFSM>(component)) {
        if (auto* flag = machine->Find<FsmBool>(name)) return flag->value;
        if (auto* object = machine->Find<FsmGameObject>(name))
            return object->value && object->value->ActiveInHierarchy();
    }
    auto* field = component->GetType().FindField(name);
    // A field of another kind counts as missing, so the search goes on and the cast below meets
    // only bools.
    if (!field || field->value->kind != Kind::Bool) return {};
    return *static_cast<const bool*>(field->In(component));
}

bool IsFlagOn(const Report& report, const std::string& name) {
    auto flagOwner = report.flagOf.IsAssigned() ? report.flagOf.Target() : report.of.Target();
    // The nearest owner of the name decides, even when its flag is off; nothing above it is asked.
    for (auto* part = flagOwner->transform; part; part = part->Parent())
        for (auto* component : part->gameObject->Components())
            if (auto flag = FlagOf(component, name)) return *flag;
    // A name that is found nowhere counts as off, so "!isOn" is met then.
    if (!report.flagOf.IsAssigned()) return false;
    for (auto* component : flagOwner->AllWithin<Component>())
        if (auto flag = FlagOf(component, name)) return *flag;
    return false;
}

bool MatchesFlags(const Report& report) {
    std::istringstream flags(report.flag);
    for (std::string flag; flags >> flag;) {
        // For "isOn !isOpen" the second round expects false and asks for "isOpen". An empty text
        // has no rounds and matches.
        bool expected = flag[0] != '!';
        if (IsFlagOn(report, expected ? flag : flag.substr(1)) != expected) return false;
    }
    return true;
}

bool MatchesTag(const Report& report, const List<Argument>& arguments) {
    auto* socket = report.tags.empty() ? nullptr : FirstArgument<KTSocket>(arguments);
    return !socket || IsListed(report.tags, socket->socketTag.name);
}

bool MatchesReceivedThing(const Report& report, const List<Argument>& arguments) {
    if (report.on == "OnReceivedObject" && KTSocket::isQuiet) return false;  // it was loaded, not dropped
    if (report.received.empty()) return true;
    auto* thing = FirstArgument<KTDraggableObject>(arguments);
    if (!thing) return false;
    // A script's name wins over an object's: the thing's own name is compared only when no type is
    // called so.
    auto* script = Type::Find(report.received);
    if (!script) return thing->GetName() == report.received;
    return thing->gameObject->Get(*script);
}

}  // namespace

void Reporter::WhenLoaded() {
    for (auto& [thing, event] : watched)
        if (thing) event->stopListening(thing, this);
    watched.clear();
    preparedRows.clear();
    rows = Rows();
    for (size_t row = 0; row < rows.size(); ++row) {
        // The listeners keep the row's index, which stays right until the next load replaces the
        // rows and their listeners together.
        Watch(rows[row], rows[row].on, [this, row](auto& heard) { HandleEvent(row, heard); });
        if (rows[row].after.empty()) continue;
        Watch(rows[row], rows[row].after, [this, row](auto& heard) {
            // The tags are asked here too, because this event may carry the socket while the later
            // one doesn't.
            if (MatchesTag(rows[row], heard)) preparedRows.insert(row);
        });
    }
}

void Reporter::Watch(const Report& report, const std::string& name, const NamedEvent::Callback& listener) {
    if (!report.of.IsAssigned()) return;  // the thing isn't here
    const Type* type = nullptr;           // of the first component that has the event; it may have several of them
    for (auto* component : report.of.Target()->Components()) {
        auto* event = NamedEvent::Find(component->GetType(), name);
        // With components A, B and A that all have the event, both As are watched and B is not.
        if (!event || (type && &component->GetType() != type)) continue;
        type = &component->GetType();
        event->listen(component, this, listener);
        watched.emplace_back(component, event);
    }
    if (!type) LogError(Describe() + ": " + report.of.Target()->Path() + " has no event " + name);
}

void Reporter::HandleEvent(size_t row, const List<Argument>& arguments) {
    auto& report = rows[row];
    // Erasing uses up the preparation even if a later condition fails: a drag allows one release
    // to report, and a second release needs a new drag.
    if (!report.after.empty() && !preparedRows.erase(row)) return;
    if (report.full.IsAssigned() && !HoldsSomething(report.full)) return;
    if (report.empty.IsAssigned() && HoldsSomething(report.empty)) return;
    if (report.toFill.IsAssigned() && !IsCupUnfilled(report.toFill)) return;
    if (!MatchesFlags(report) || !MatchesTag(report, arguments) || !MatchesReceivedThing(report, arguments)) return;
    auto room = Above<KTRoom>();
    auto& parameter = report.parameter.empty() && room ? room->Name() : report.parameter;
    auto* thing = FirstArgument<KTDraggableObject>(arguments);
    bool isSomebody = thing && thing->Get<ICharacter>();  // a child may have given the name, so it isn't told
    auto& value = report.value.empty() && thing && !isSomebody ? thing->GetName() : report.value;
    FBManager::LogEvent(report.event, parameter, value);
}
