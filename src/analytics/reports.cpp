#include <set>

#include "behaviours/food/vessels.h"
#include "core/basics/named_events.h"
#include "core/game/general_game_manager.h"
#include "core/game/rooms.h"
#include "core/script.h"
#include "engine/ui/selectable.h"
#include "shell/analytics.h"
#include "ui/interface_button.h"

EVENTS(KTInterfaceButton, pointerClick);
EVENTS(Button, onClick);

// A room's reports about play, sent only if a grown-up allows it. Each row of the table watches one event of one thing.
//
//     "Reports": {"reports": [
//         {"of": "Things/Bath", "on": "OnReceivedObject", "received": "KTECharacterController", "value": "bath"},
//         {"of": "Things/Scanner/Button", "on": "OnPointerUp", "flag": "!isOn", "full": "Things/Scanner/Bed",
//          "value": "scan"}]}
//
// Scripts name the events that can be watched: EVENTS(KTCVolcano, OnErupted);
class Reports : public KTBehaviour {
    COMPONENT(Reports, KTBehaviour)
    struct Report {
        RECORD(Report)
        RGameObject of;
        std::string on;
        std::string event = "room", parameter, value;  // parameter "": the room's name; value "": the thing's name
        // Conditions, if they are set:
        std::string after;     // this event has come before: "OnPointerDrag"
        std::string flag;      // this field of the thing, or of an object above it, is on; with a ! before it, off
        RGameObject full;      // something is in there
        RGameObject toFill;    // a cup is there that isn't full
        std::string received;  // the received thing has this script, or a name that begins so
    };
    List<Report> reports;

    // Loading a save may have replaced the things.
    void WhenLoaded() override {
        for (auto& [thing, event] : watched)
            if (thing) event->stopListening(thing, this);
        watched.clear();
        startedRows.clear();
        for (size_t row = 0; row < reports.size(); ++row) {
            Watch(reports[row], reports[row].on, [this, row](auto& heard) { HandleEvent(row, heard); });
            if (!reports[row].after.empty())
                Watch(reports[row], reports[row].after, [this, row](auto&) { startedRows.insert(row); });
        }
    }

  private:
    void Watch(const Report& report, const std::string& name, const NamedEvent::Callback& listener) {
        if (!report.of.IsAssigned()) return;  // the thing isn't here
        for (auto* component : report.of.Target()->Components()) {
            if (auto* event = NamedEvent::Find(component->GetType(), name)) {
                event->listen(component, this, listener);
                watched.emplace_back(component, event);
                return;
            }
        }
        LogError(Describe() + ": " + report.of.Target()->Path() + " has no event " + name);
    }

    void HandleEvent(size_t row, const List<Argument>& arguments) {
        auto& report = reports[row];
        if (!report.after.empty() && !startedRows.erase(row)) return;
        if (!IsPlaceTaken(report) || !IsCupUnfilled(report) || !MatchesFlag(report) ||
            !MatchesReceivedThing(report, arguments))
            return;
        auto room = Above<KTRoom>();
        auto& about = report.parameter.empty() && room ? room->Name() : report.parameter;
        auto* thing = FirstArgument<KTDraggableObject>(arguments);
        auto& value = report.value.empty() && thing ? thing->GetName() : report.value;
        FBManager::LogEvent(report.event, about, value);
    }

    // The first argument of an event that is a T; null when there is none.
    template <class T>
    static T* FirstArgument(const List<Argument>& arguments) {
        for (auto& argument : arguments) {
            auto* object = std::get_if<Ref<Object>>(&argument);
            auto* wanted = object ? As<T>(object->get()) : nullptr;
            if (wanted) return wanted;
        }
        return nullptr;
    }

    static bool IsCupUnfilled(const Report& report) {
        if (!report.toFill.IsAssigned()) return true;
        auto cup = report.toFill.Target()->Within<KTECup>();
        return cup && !cup->IsFilled();
    }

    static bool IsPlaceTaken(const Report& report) {
        if (!report.full.IsAssigned()) return true;
        auto socket = report.full.Target()->Get<KTSocket>();
        return socket ? socket->Count() > 0 : bool(report.full.Target()->Within<KTDraggableObject>());
    }

    static bool MatchesFlag(const Report& report) {
        if (report.flag.empty()) return true;
        bool expected = report.flag[0] != '!';
        auto name = expected ? report.flag : report.flag.substr(1);
        for (auto* part = report.of.Target()->transform; part; part = part->Parent()) {
            for (auto* component : part->gameObject->Components()) {
                auto* field = component->GetType().FindField(name);
                if (!field) continue;
                bool isBool = field->value->kind == Kind::Bool;
                return isBool && *static_cast<const bool*>(field->In(component)) == expected;
            }
        }
        return false;
    }

    static bool MatchesReceivedThing(const Report& report, const List<Argument>& arguments) {
        if (report.on == "OnReceivedObject" && KTSocket::isQuiet) return false;  // it was loaded, not dropped
        if (report.received.empty()) return true;
        auto* thing = FirstArgument<KTDraggableObject>(arguments);
        if (!thing) return false;
        auto* script = Type::Find(report.received);
        if (!script) return thing->GetName().starts_with(report.received);
        return std::ranges::any_of(thing->gameObject->Components(),
                                   [&](auto* component) { return component->GetType().Is(*script); });
    }

    std::set<size_t> startedRows;  // those whose "after" event has come
    List<std::pair<Ref<Component>, const NamedEvent*>> watched;
};
DESCRIBE(Reports::Report, of, on, event, parameter, value, after, flag, full, toFill, received);
DESCRIBE(Reports, reports).NotSaved();
