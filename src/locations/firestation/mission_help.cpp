// Who needs help in the street, and where.
#include "behaviours/characters/emotions.h"
#include "behaviours/containers/covers.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/share_item.h"
#include "core/script.h"
#include "engine/math/random.h"
#include "locations/firestation/mission_run.h"

// Heights. Things that aren't needed wait above the view.
static constexpr float kStretcher = 1.089f, kBlanket = 1.234f, kAway = 13, kPetsAway = 6;

// Changes the height and keeps x; z becomes 0. A missing part is ignored, so the result of
// TransformOf can be passed on unchecked.
static void SetHeight(Transform* part, float height) {
    if (part) part->SetLocalPosition({part->LocalPosition().x, height, 0});
}

static Transform* TransformOf(const RGameObject& reference) {
    return reference.Target() ? reference.Target()->transform : nullptr;
}

// Null if there is no place or no socket in it. ChooseCasualty and LayOnStretcher use the result
// unchecked, so BringCasualty tests it before it calls them.
Ref<KTSocket> KTCFireStationMissionButton::Stretcher() const {
    auto place = characterPosition.Target();
    return GetWithin<KTSocket>(place);
}

// Goes by the called mission, so it must run after the panel has taken a new one, as in
// TakeMission.
void KTCFireStationMissionButton::ShowPlaces() {
    if (CalledMission() == HelicopterFlight) return;  // the street stays as it was
    bool isCasualty = CalledMission() == Casualty;
    // Comes before the heights change, so that the patient is off the stretcher before it is
    // lifted out of view.
    if (!isCasualty) TakeCasualtyHome();
    SetHeight(TransformOf(characterPosition), isCasualty ? kStretcher : kAway);
    SetHeight(TransformOf(blanket), isCasualty ? kBlanket : kAway);
    if (!isCasualty) SetShown(equipment, false);
    for (auto& sill : petPositions)  // a pet that still sits there gets down
        SetSolid(GetFrom<KTPlacementCollider>(sill.Target()), CalledMission() == LostPet);
    // Moves the parent of the first sill, and with it whatever hangs below that parent.
    if (!petPositions.empty() && TransformOf(petPositions[0]))
        SetHeight(TransformOf(petPositions[0])->Parent(), CalledMission() == LostPet ? 0 : kPetsAway);
}

void KTCFireStationMissionButton::ShowHouse() {
    for (size_t i = 0; i < houses.size(); ++i) SetShown(houses[i], int(i) == housePos);
}

// A fire is always in house 1. Otherwise any house can be drawn, house 1 too, and then its fires
// are out.
void KTCFireStationMissionButton::SetHouseBurning(bool on) {
    housePos = on ? 1 : Random::Index(int(houses.size()));
    ShowHouse();
    SetFires(on);
}

void KTCFireStationMissionButton::SetFires(bool on) {
    for (auto& reference : fires) {
        auto fire = reference.GetTarget<KTCMissionFire>();
        if (!fire) continue;
        constexpr float kOutOfSight = 100;  // for the fire's picture, which SetFireSize doesn't hide
        if (fire->NumOfChilds()) fire->transform->Child(0)->SetLocalPosition({0, on ? 0 : kOutOfSight, 0});
        // The flag becomes the size: 1 for a burning fire, 0 for none.
        fire->SetFireSize(on);
    }
}

// ---- casualty

KTECharacterController* KTCFireStationMissionButton::ChooseCasualty() const {
    // The test person skips the checks of CanBeCasualty. Without one, an empty list of candidates
    // gives null, which BringCasualty handles.
    if (teston && testChar) return testChar.get();
    List<KTECharacterController*> candidates;
    for (auto* person : KTECharacterController::characters)
        if (CanBeCasualty(*person)) candidates.push_back(person);
    return RandomOf(candidates);
}

// Needs a stretcher, because the last check compares socket tags with it. Babies, people who are
// being moved and passengers of either vehicle are left where they are.
bool KTCFireStationMissionButton::CanBeCasualty(KTECharacterController& person) const {
    auto draggable = person.DraggableObject();
    if (person.bodyType == CharacterBodyType::Baby || !person.ActiveAndEnabled()) return false;
    if (!draggable || draggable->IsMoving()) return false;
    auto carries = [&](const auto& vehicle) { return vehicle && vehicle->HasPassenger(draggable); };
    bool isPassenger = carries(CalledVehicle()) || carries(OtherVehicle());
    bool isLocked = draggable->Physics()->DraggableCollider()->IsLocked();  // for example, in a shut cell
    return !isPassenger && !isLocked && draggable->ContainsSocketTag(Stretcher()->socketTag);
}

void KTCFireStationMissionButton::BringCasualty() {
    auto stretcher = Stretcher();
    SetShown(equipment, false);
    // Whoever already lies there stays the casualty, and no new equipment is laid out for them.
    // Something else on the stretcher also counts as taking the place.
    if (!stretcher || !stretcher->Count()) {
        if (auto* person = stretcher ? ChooseCasualty() : nullptr)
            LayOnStretcher(*person);
        else
            LogInfo("NULLRANDOMCHAR", this);
        // Shown even if nobody could be chosen, so the place isn't bare.
        SetShown(RandomOf(equipment), true);
    }
    ShowPain();
}

void KTCFireStationMissionButton::LayOnStretcher(KTECharacterController& person) {
    if (auto travels = person.Get<KTShareItem>()) travels->UpdateCurrentGame();  // or visitors stay in the menu
    person.PullOutFromMenu();
    auto draggable = person.DraggableObject();
    // The person may sit somewhere else, and has to leave that socket before the stretcher
    // receives them.
    draggable->LeaveSocket();
    Stretcher()->Receive(draggable);
}

// If the ambulance is full, the casualty gets up.
void KTCFireStationMissionButton::TakeCasualtyHome() {
    // Without takesHome the patient stays on the stretcher, even when it is lifted out of view.
    if (!takesHome) return;
    auto stretcher = Stretcher();
    auto patient = stretcher ? stretcher->FirstChild() : nullptr;
    auto ambulance = AmbulanceTruck.GetTarget<KTCFireStationFireAmbulanceTruck>();
    if (!patient || !ambulance) return;
    if (auto person = patient->Get<KTECharacterController>()) person->PullOutFromMenu();  // they may be in the menu
    auto& seats = ambulance->charSockets;
    // The last socket of the ambulance is the patient's. It is asked before the patient leaves the
    // stretcher, so nobody is taken off without a place to go.
    if (seats.empty() || !seats.back() || !seats.back()->CanRecieve(patient)) {
        stretcher->Discard(patient);
        return;
    }
    stretcher->Remove(patient);
    seats.back()->Receive(patient);
}

// Can be called at any time: with no stretcher, an empty one, or a pet on it, nothing happens.
// FinishDrive, BringCasualty and the stretcher's events rely on that.
void KTCFireStationMissionButton::ShowPain() {
    auto stretcher = Stretcher();
    auto patient = stretcher ? stretcher->FirstChild() : nullptr;
    auto person = GetFrom<KTECharacterController>(patient);
    if (!person) return;
    if (!liesAsTagged) PlaceCasualty(*person);
    person->SleepSound().Stop();
    if (auto face = person->Face()) face->UpdateFace(KTEEmotions::Sad);
    person->OpenCharacterEyes(true);  // after UpdateFace, which closes a sleeper's eyes
    person->visualData.OpenEyes();
}

// Moves smaller people up to the pillow.
void KTCFireStationMissionButton::PlaceCasualty(KTECharacterController& person) {
    bool isMale = person.gender == CharacterGender::Male;
    // Starts from the present x, so a baby keeps its own. The smaller the body, the further x goes
    // below zero: a man lies at 0, a teenager at about -0.4 and a boy at -0.53. The height is 0
    // for all.
    float x = person.LocalPosition().x;
    switch (person.bodyType) {
        case CharacterBodyType::Adult: x = isMale ? 0 : -0.14999f; break;
        case CharacterBodyType::Teenager: x = -0.3999f; break;
        case CharacterBodyType::Child: x = isMale ? -0.53f : -0.55f; break;
        case CharacterBodyType::Baby: break;
    }
    person.SetLocalPosition({x, 0});
}

void KTCFireStationMissionButton::HandleRecieve(KTDraggableObject* thing) {
    if (!thing->Get<KTECharacterController>()) return;
    SetShown(blanket, true);
    // If the person is gone again by then, ShowPain finds nobody and does nothing.
    After(0.5f, &Self::ShowPain);  // when the person lies on the stretcher
}

// Undoes what HandleRecieve and ShowPain did: the blanket goes whatever was removed, and a person
// stands up and smiles again.
void KTCFireStationMissionButton::HandleRemoved(KTDraggableObject* thing) {
    SetShown(blanket, false);
    auto person = thing->Get<KTECharacterController>();
    if (!person) return;
    person->EnableBody();
    person->ChangeToStanding();
    person->OpenCharacterEyes(false);
    if (auto face = person->Face()) face->UpdateFace(KTEEmotions::Smile);
}

// ---- pet

// A pet from a locked kennel isn't among them, because a finger couldn't take it down again.
List<KTEPetController*> KTCFireStationMissionButton::PetsThatCanClimb() {
    List<KTEPetController*> pets;
    for (auto* pet : GameObject::FindAll<KTEPetController>()) {
        bool canClimb = pet->bodyType != KTEPetController::PetBodyType::Bird;
        auto draggable = pet->DraggableObject();
        if (!canClimb || !draggable || draggable->IsMoving()) continue;
        auto outline = draggable->Physics()->DraggableCollider();
        // A switched-off outline counts as shut in only outside the menu. A pet in the menu can be
        // chosen without it.
        bool isShutIn = outline->IsLocked() || (!pet->IsInMenu() && !outline->Enabled());
        if (!isShutIn) pets.push_back(pet);
    }
    return pets;
}

void KTCFireStationMissionButton::CleanAllPets() {
    for (auto* pet : GameObject::FindAll<KTEPetController>()) pet->ResetDirtPatterns();
}

void KTCFireStationMissionButton::BringPet() {
    // Pets are cleaned on each such mission, even if one already waits on a sill and no other is
    // brought.
    CleanAllPets();
    auto isPetWaiting = [](const RGameObject& sill) { return bool(GetWithin<KTEPetController>(sill.Target())); };
    if (std::ranges::any_of(petPositions, isPetWaiting)) return;
    auto pets = PetsThatCanClimb();
    auto* sill = TransformOf(RandomOf(petPositions));
    // Nothing has been moved yet, so a town without a suitable pet, or a missing sill, leaves
    // everything as it was.
    if (pets.empty() || !sill) return;
    auto* pet = RandomOf(pets);
    auto draggable = pet->DraggableObject();
    draggable->LeaveSocket();
    pet->ChangeToStanding();
    draggable->StopFalling();
    // Without this, physics could pull the pet off the sill. Socket, pose and fall are dealt with
    // first, and the pet then goes to the sill's own origin.
    draggable->Physics()->SetKinematic(true);
    pet->transform->SetParent(sill, KeepPlace::InParent);
    pet->SetLocalPosition({});
    if (auto surface = sill->Get<KTPlacementCollider>()) surface->UpdateOrdering();
}
