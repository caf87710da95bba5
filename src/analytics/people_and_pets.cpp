#include "analytics/parameters.h"
#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "core/game/saved_references.h"
#include "core/objects/camera_manager.h"
#include "core/objects/share_item.h"
#include "core/script.h"
#include "engine/machine/state_machine.h"
#include "shell/analytics.h"

namespace {

constexpr auto kAllFigures = "FigureReports tells of all figures";

// The figure's name in content. One that was made in play is called "made", because a child has given its name.
std::string PublicName(const KTDraggableObject& figure) {
    return figure.gameObject->sceneOrigin.IsShipped() ? figure.GetName() : "made";
}

// A thing can be tapped as soon as somebody listens to its taps. So a report listens only if somebody else does.
template <class C, class... P>
void ListenToTaps(C* report, KTDraggableObject& thing, void (C::*handler)(P...)) {
    report->Unlisten(thing.OnTapped, handler);
    if (thing.OnTapped || thing.Get<StateMachineFSM>()) report->Listen(thing.OnTapped, handler);
}

// Tells which of the town's people and pets a finger has moved, and which pets are tapped.
class FigureReports : public KTBehaviour {
    COMPONENT(FigureReports, KTBehaviour)

    // Loading a save may have made new people and pets.
    void WhenLoaded() override {
        for (auto* person : GameObject::FindAll<KTECharacterController>(Inactive::Include)) Watch(person);
        for (auto* pet : GameObject::FindAll<KTEPetController>(Inactive::Include)) Watch(pet);
    }

  private:
    void Watch(const KTBehaviour* figure) {
        auto thing = figure->Get<KTDraggableObject>();
        if (!thing) return;
        Listen(thing->OnPointerDrag, &Self::HandleCharacterOnPointerDrag);
        Listen(thing->OnPointerUp, &Self::HandleCharacterOnPointerUp);
        ListenToTaps(this, *thing, &Self::HandleOnTapped);
    }

    void HandleCharacterOnPointerDrag(Object* sender) { dragged = As<KTDraggableObject>(sender); }
    void HandleOnTapped(Object* sender) {
        auto* figure = As<KTDraggableObject>(sender);
        if (!figure->Get<KTEPetController>() || Time::Now() - lastTapReportTime < 1) return;
        lastTapReportTime = Time::Now();
        FBManager::LogEvent("PET_" + PublicName(*figure));
    }

    void HandleCharacterOnPointerUp(Object* sender) {
        HandleOnTapped(sender);
        auto* figure = As<KTDraggableObject>(sender);
        bool wasDragged = dragged == figure;
        dragged = nullptr;
        if (!wasDragged) return;
        auto person = figure->Get<KTECharacterController>();
        if (person)
            FBManager::LogEvent("characters", AgeAndGenderOf(*person), PublicName(*figure));
        else
            FBManager::LogEvent("pets", "Pets", PublicName(*figure));
    }

    static std::string AgeAndGenderOf(const KTECharacterController& person) {
        static constexpr const char* kAges[] = {"Adult", "Teenager", "Kid"};
        if (person.bodyType == CharacterBodyType::Baby) return "Babies";
        return kAges[int(person.bodyType)] + std::string(person.gender == CharacterGender::Male ? "Males" : "Females");
    }

    Ref<KTDraggableObject> dragged;
    double lastTapReportTime = -1;
};
DESCRIBE(FigureReports).NotSaved();
WITHOUT_EFFECT(KTCPetsAnalytics);  // FigureReports tells of taps on pets

// ---- one chosen person or pet

// The base: tells each time that a finger has carried it somewhere, in any room.
class CarriedFigureReporter : public KTBehaviour {
    COMPONENT(CarriedFigureReporter, KTBehaviour)
    void WhenLoaded() override {
        auto thing = GetFrom<KTDraggableObject>(Figure().Target());
        if (!thing) return;  // it is in another town now
        Listen(thing->OnPointerDrag, &Self::HandleCharacterOnPointerDrag);
        Listen(thing->OnPointerUp, &Self::HandleCharacterOnPointerUp);
    }

  protected:
    CarriedFigureReporter() = default;
    virtual const RShareItem& Figure() const = 0;
    virtual void Tell(const KTDraggableObject& figure) const = 0;

  private:
    void HandleCharacterOnPointerDrag() { shouldSendEvent = true; }
    void HandleCharacterOnPointerUp(Object* sender) {
        if (std::exchange(shouldSendEvent, false)) Tell(*As<KTDraggableObject>(sender));
    }

    bool shouldSendEvent = false;
};
DESCRIBE(CarriedFigureReporter);

enum class CharactersParameters {
    AdultMales,
    AdultFemales,
    TeenagerMales,
    TeenagerFemales,
    KidMales,
    KidFemales,
    Babies
};

class FB_Character_Event : public CarriedFigureReporter {
    COMPONENT(FB_Character_Event, CarriedFigureReporter)
    RShareItem characterReference;
    CharactersParameters parameterName{};
    std::string parameterValue;

  protected:
    const RShareItem& Figure() const override { return characterReference; }
    void Tell(const KTDraggableObject&) const override {
        FBManager::LogEvent("characters", std::string(NameOf(parameterName)), parameterValue);
    }
};
DESCRIBE(FB_Character_Event, characterReference, parameterName, parameterValue).NotSaved().NotInContent(kAllFigures);

class FB_Pet_Event : public CarriedFigureReporter {
    COMPONENT(FB_Pet_Event, CarriedFigureReporter)
    RShareItem petReference;
    PetsParameters parameterName{};
    std::string parameterValue;

  protected:
    const RShareItem& Figure() const override { return petReference; }
    void Tell(const KTDraggableObject&) const override {
        FBManager::LogEvent("pets", std::string(NameOf(parameterName)), parameterValue);
    }
};
DESCRIBE(FB_Pet_Event, petReference, parameterName, parameterValue).NotSaved().NotInContent(kAllFigures);

// Tells with event names of its own.
class FB_Character_UsageEvent : public CarriedFigureReporter {
    COMPONENT(FB_Character_UsageEvent, CarriedFigureReporter)
    std::string eventName, parameterName;
    RShareItem characterReference;

  protected:
    const RShareItem& Figure() const override { return characterReference; }
    void Tell(const KTDraggableObject& figure) const override {
        if (figure.Get<KTECharacterController>()) FBManager::LogEvent(eventName, parameterName, PublicName(figure));
    }
};
DESCRIBE(FB_Character_UsageEvent, eventName, parameterName, characterReference).NotSaved();

// ---- the little toy

// Counts how often a finger lets go of a toy that stands in many rooms.
class UA_Fizzorin_Click_Event : public KTBehaviour {
    COMPONENT(UA_Fizzorin_Click_Event, KTBehaviour)
    RShareItem fizzorinReference;  // the toy; null: this object

    void WhenLoaded() override {
        auto toy = Toy()->Get<KTDraggableObject>();
        if (!toy) return;
        Listen(toy->OnPointerUp, &Self::HandleOnPointerUp);
        ListenToTaps(this, *toy, &Self::HandleOnPointerUp);
    }

    GameObject* Toy() const {
        auto other = fizzorinReference.Target();
        return other ? other->gameObject : gameObject;
    }

  private:
    void HandleOnPointerUp() { FBManager::LogEvent("lv_num_fizzoran_interactions"); }
};
DESCRIBE(UA_Fizzorin_Click_Event, fizzorinReference).NotSaved().Ignores({"fizzorinType"});

// Counts how often one of these toys was in view when a room was left, or when the player comes back to the app: of
// those below this object, or if there are none, of all.
class UA_Fizzorin_Rooms_Event : public KTBehaviour {
    COMPONENT(UA_Fizzorin_Rooms_Event, KTBehaviour)
    void Start() override { Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleOnRoomChanged); }

  private:
    void HandleOnRoomChanged(RoomInformations* entered) {
        if (entered->RoomName == room) return;
        room = entered->RoomName;
        bool isFirst = !std::exchange(hasStarted, true);
        if (isFirst || KTGeneralGameManager::Instance()->IsStartRoom(entered)) return;
        auto toys = gameObject->AllWithin<UA_Fizzorin_Click_Event>();
        if (toys.empty()) toys = GameObject::FindAll<UA_Fizzorin_Click_Event>();
        for (auto* toy : toys) {
            if (auto picture = toy->Toy()->Within<SpriteRenderer>(); picture && picture->IsVisible()) {
                FBManager::LogEvent("lv_num_fizzoran_impressions");
                return;
            }
        }
    }

    std::string room;
    bool hasStarted = false;
};
DESCRIBE(UA_Fizzorin_Rooms_Event).NotSaved();

}  // namespace
