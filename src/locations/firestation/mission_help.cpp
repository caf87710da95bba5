// Who needs help in the street, and where.
#include "behaviours/characters/emotions.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/objects/placement.h"
#include "core/persistence/share_item.h"
#include "engine/math/random.h"
#include "locations/firestation/mission_run.h"

// Heights. Things that aren't needed wait above the view.
static constexpr float kStretcher = 1.089f, kBlanket = 1.234f, kAway = 13, kPetsAway = 6;

static void Lift(Transform* what, float height) {
    if (what) what->SetLocalPosition({what->LocalPosition().x, height, 0});
}
static Transform* Of(const RGameObject& what) { return what.Target() ? what.Target()->transform : nullptr; }

Ref<KTSocket> KTCFireStationMissionButton::Stretcher() const {
    auto place = characterPosition.Target();
    return GetBelow<KTSocket>(place);
}

void KTCFireStationMissionButton::ShowPlaces() {
    bool isCasualty = Number() == Casualty;
    if (!isCasualty) TakeCasualtyHome();
    Lift(Of(characterPosition), isCasualty ? kStretcher : kAway);
    Lift(Of(blanket), isCasualty ? kBlanket : kAway);
    if (!isCasualty) SetShown(equipment, false);
    for (auto& place : petPositions) {
        auto* sill = Of(place);
        auto surface = GetFrom<KTPlacementCollider>(sill);
        if (!surface) continue;
        if (Number() == LostPet)
            surface->EnableCollider();
        else
            surface->DisableCollider();  // a pet that still sits there gets down
    }
    if (!petPositions.empty() && Of(petPositions[0]))
        Lift(Of(petPositions[0])->Parent(), Number() == LostPet ? 0 : kPetsAway);
}

void KTCFireStationMissionButton::ShowHouse() {
    for (size_t i = 0; i < houses.size(); ++i) SetShown(houses[i], int(i) == housePos);
}

void KTCFireStationMissionButton::Burn(bool on) {
    housePos = on ? 1 : Random::Below(int(houses.size()));
    ShowHouse();
    for (auto& one : fires)
        if (auto fire = one.GetTarget<KTCMissionFire>()) fire->SetFireSize(on);
}

// ----------------------------------------------------------------------------------------------------------- casualty

void KTCFireStationMissionButton::BringCasualty() {
    auto stretcher = Stretcher();
    if (!stretcher) return;
    if (!stretcher->Count()) {
        std::vector<KTECharacterController*> candidates;
        for (auto* person : KTECharacterController::characters) {
            auto draggable = person->DraggableObject();
            if (person->bodyType == CharacterBodyType::Baby || !person->ActiveAndEnabled() || !draggable) continue;
            if (draggable->IsMoving() || Vehicle()->Seats(draggable) || Vehicle(true)->Seats(draggable)) continue;
            if (draggable->Physics()->DraggableCollider()->IsLocked()) continue;  // for example, in a shut cell
            if (draggable->ContainsSocketTag(stretcher->socketTag)) candidates.push_back(person);
        }
        if (teston && testChar) candidates = {testChar.get()};
        if (candidates.empty()) return;
        auto* person = OneOf(candidates);
        if (auto travels = person->Get<KTShareItem>()) travels->UpdateCurrentGame();  // or visitors stay in the menu
        person->PullOutFromMenu();
        auto draggable = person->DraggableObject();
        if (auto before = draggable->CurrentSocketParent()) before->Remove(draggable);
        stretcher->Receive(draggable);
        int chosen = Random::Below(int(equipment.size()));
        for (size_t i = 0; i < equipment.size(); ++i) SetShown(equipment[i], int(i) == chosen);
    }
    ShowPain();
}

// A casualty who still lies in the street rides home in the ambulance. If the ambulance is full, the casualty gets up.
void KTCFireStationMissionButton::TakeCasualtyHome() {
    auto stretcher = Stretcher();
    auto patient = stretcher ? stretcher->FirstChild() : nullptr;
    auto ambulance = AmbulanceTruck.GetTarget<KTCFireStationFireAmbulanceTruck>();
    if (!patient || !ambulance) return;
    if (auto person = patient->Get<KTECharacterController>()) person->PullOutFromMenu();  // they may be in the menu
    auto& seat = ambulance->charSockets.back();
    if (!seat->CanRecieve(patient)) {
        stretcher->Discard(patient);
        return;
    }
    stretcher->Remove(patient);
    seat->Receive(patient);
}

void KTCFireStationMissionButton::ShowPain() {
    auto first = Stretcher()->FirstChild();
    auto person = GetFrom<KTECharacterController>(first);
    if (!person) return;
    person->SleepSound().Stop();
    if (auto face = person->Face()) face->UpdateFace(KTEEmotions::Sad);
    person->OpenCharacterEyes(true);  // after UpdateFace, which closes a sleeper's eyes
    person->visualData.OpenEyes();
}

void KTCFireStationMissionButton::HandleRecieve(Object*, KTDraggableObject* who) {
    auto person = who->Get<KTECharacterController>();
    if (!person) return;
    SetShown(blanket, true);
    Unlisten(person->OnBecameVisible, &Self::ShowPain);
    Listen(person->OnBecameVisible, &Self::ShowPain);
    After(0.5f, &Self::ShowPain);  // when the person lies on the stretcher
}

void KTCFireStationMissionButton::HandleRemoved(Object*, KTDraggableObject* who) {
    SetShown(blanket, false);
    auto person = who->Get<KTECharacterController>();
    if (!person) return;
    Unlisten(person->OnBecameVisible, &Self::ShowPain);
    person->OpenCharacterEyes(false);
    if (auto face = person->Face()) face->UpdateFace(KTEEmotions::Smile);
}

// ---------------------------------------------------------------------------------------------------------------- pet

void KTCFireStationMissionButton::BringPet() {
    if (petPositions.empty()) return;
    std::vector<KTEPetController*> pets;
    for (auto* pet : GameObject::FindAll<KTEPetController>()) {
        pet->ResetDirtPatterns();
        for (auto& place : petPositions) {
            if (pet->transform->Parent() == Of(place)) return;
        }  // a pet still waits there
        bool canClimb = pet->bodyType != KTEPetController::PetBodyType::Bird;
        auto draggable = pet->DraggableObject();
        if (!canClimb || !draggable || draggable->IsMoving()) continue;
        auto outline = draggable->Physics()->DraggableCollider();
        bool isShutIn = outline->IsLocked() || (!pet->IsInMenu() && !outline->Enabled());
        if (!isShutIn) pets.push_back(pet);  // a finger couldn't take a pet from a locked kennel down again
    }
    auto* where = Of(OneOf(petPositions));
    if (pets.empty() || !where) return;
    auto* pet = OneOf(pets);
    pet->PullOutFromMenu();
    auto draggable = pet->DraggableObject();
    if (auto before = draggable->CurrentSocketParent()) before->Remove(draggable);
    pet->ChangeToStanding();
    draggable->StopFalling();
    draggable->Physics()->SetKinematic(true);
    pet->transform->SetParent(where, false);
    pet->SetLocalPosition({});
    if (auto surface = where->Get<KTPlacementCollider>()) surface->UpdateOrdering();
}
