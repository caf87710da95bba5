#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "core/game/saved_references.h"
#include "core/objects/camera_manager.h"
#include "core/objects/share_item.h"
#include "core/script.h"
#include "engine/machine/state_machine.h"
#include "shell/analytics.h"

namespace {

// The figure's name in content. One that was made in play is called "made", because a child has given its name.
std::string PublicName(const KTDraggableObject& figure) {
    auto& origin = figure.gameObject->sceneOrigin;
    return origin.IsInScene() && !origin.IsCopy() ? figure.GetName() : "made";
}

// Tells which of the town's people and pets a finger has moved, and which pets are tapped.
class FB_Character_Event : public KTBehaviour {
    COMPONENT(FB_Character_Event, KTBehaviour)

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
        // A thing can be tapped as soon as somebody listens to its taps. So a report listens only if somebody else
        // does.
        Unlisten(thing->OnTapped, &Self::HandleOnTapped);
        if (thing->OnTapped || thing->Get<StateMachineFSM>()) Listen(thing->OnTapped, &Self::HandleOnTapped);
    }

    void HandleCharacterOnPointerDrag(Object* sender) { dragged = As<KTDraggableObject>(sender); }
    void HandleOnTapped(Object* sender) {
        auto* figure = As<KTDraggableObject>(sender);
        if (!figure->Get<KTEPetController>() || Time::Now() - lastTapReport < 1) return;
        lastTapReport = Time::Now();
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
    float lastTapReport = -1;  // when a pet's tap was last reported
};
DESCRIBE(FB_Character_Event).NotSaved();

// Tells, with event names of its own, how often one chosen person or pet is moved, in any room.
class FB_Character_UsageEvent : public KTBehaviour {
    COMPONENT(FB_Character_UsageEvent, KTBehaviour)
    std::string eventName, parameterName;
    RShareItem characterReference;

    void WhenLoaded() override {
        auto item = characterReference.Target();
        auto thing = GetFrom<KTDraggableObject>(item);
        if (!thing) return;  // it is in another town now
        Listen(thing->OnPointerDrag, &Self::HandleCharacterOnPointerDrag);
        Listen(thing->OnPointerUp, &Self::HandleCharacterOnPointerUp);
    }

  private:
    void HandleCharacterOnPointerDrag() { shouldSendEvent = true; }
    void HandleCharacterOnPointerUp(Object* sender) {
        if (!shouldSendEvent) return;
        shouldSendEvent = false;
        FBManager::LogEvent(eventName, parameterName, PublicName(*As<KTDraggableObject>(sender)));
    }

    bool shouldSendEvent = false;
};
DESCRIBE(FB_Character_UsageEvent, eventName, parameterName, characterReference).NotSaved();

// ---- the little toy

// Counts how often a finger lets go of a toy that stands in many rooms.
class UA_Fizzorin_Click_Event : public KTInteractive {
    COMPONENT(UA_Fizzorin_Click_Event, KTInteractive)
    void OnPointerUp(Vector2) override { FBManager::LogEvent("lv_num_fizzoran_interactions"); }
    void OnTapped(Vector2 position) override { OnPointerUp(position); }
};
DESCRIBE(UA_Fizzorin_Click_Event).NotSaved();

// Counts how often one of these toys was in view when a room was left.
class UA_Fizzorin_Rooms_Event : public KTBehaviour {
    COMPONENT(UA_Fizzorin_Rooms_Event, KTBehaviour)
    void Start() override { Listen(KTCameraManager::Instance()->onRoomChanged, &Self::HandleOnRoomChanged); }

  private:
    void HandleOnRoomChanged(RoomInformations* entered) {
        if (entered->RoomName == room) return;
        bool isFirst = room.empty();
        room = entered->RoomName;
        if (isFirst || KTGeneralGameManager::Instance()->IsStartRoom(entered)) return;
        for (auto* toy : GameObject::FindAll<UA_Fizzorin_Click_Event>()) {
            if (auto picture = toy->Within<SpriteRenderer>(); picture && picture->IsVisible()) {
                FBManager::LogEvent("lv_num_fizzoran_impressions");
                return;
            }
        }
    }

    std::string room;
};
DESCRIBE(UA_Fizzorin_Rooms_Event).NotSaved();

}  // namespace
