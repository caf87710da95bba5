/*
 * Runs the life of a pet: its pose, its answer to fingers, the sockets that hold it and its way
 * into the menu strip. Touches and sockets ask for a state, and ChangeState stores it, shows the
 * pose, lets the shared layout arrange the pet and then reports the change. In a hand, the pet
 * also listens to the character who holds it, until it is removed from the socket. When it gets
 * out of sight it moves to the menu strip, and its former place is kept so that it can be
 * restored.
 */
#include "behaviours/pets/pet.h"

#include "behaviours/characters/bed.h"
#include "behaviours/characters/character.h"
#include "behaviours/characters/hands.h"
#include "behaviours/characters/thrown_out.h"
#include "behaviours/pets/pet_data_holder.h"
#include "core/basics/in_front.h"
#include "core/game/audio_controller.h"
#include "core/game/utilities.h"
#include "core/persistence/sharing.h"
#include "engine/math/random.h"

DESCRIBE(KTEPetController, colorShades, bodyType, visualData, socketData, mouthOffset, hatOffset, sitDirtPattern,
         standDirtPattern, forcedHidden, editSession, _dirtPatterns)
    .Ignores({"visSprite"});
EVENTS(KTEPetController, OnChangeColor);
METHODS(KTEPetController, ChangeToStanding, ChangeToSit, ChangedToStand, ChangedToSit, ChangedToSleep,
        ForceUpdatePositions, ForceUpdateSprites, EnableBody, DisableBody, SetDirtPatterns, ResetDirtPatterns,
        ResetPatterns, ResetDye, removeShampooPS, HideCharacter, ShowCharacter, PullOutFromMenu,
        VisibilityStatusChanged, SaveState, RestoreState, playSound, pauseSound, stopSound);
// A call by name gives only the state. It is forced, so the pose is shown anew even if the state
// stays the same.
METHOD_AS(KTEPetController, ChangeState,
          [](KTEPetController& pet, CharState state) { pet.ChangeState(state, true, true); });
DESCRIBE(KTEPetController::PetVisualData, standSprites, sitSprites, headSprites, bodyTransform, headTransform,
         bodyRenderers, headRenderers, hairRenderer, rightShoe, leftShoe, eyesCloseRenderer, eyesOpenRenderer);
DESCRIBE(KTEPetController::PetSocketData, hat, mouth, shoesFront, shoesBack, outfit, neck, glasses);

namespace {

// On a socket in which people stand, for example below a shower: lets pets stand there, too.
class PetsToo : public Component {
    // It is empty on purpose: RefusesSocket only asks whether it is there.
    COMPONENT(PetsToo, Component)
};
DESCRIBE(PetsToo).NotSaved().Needs<KTSocket>();

// On a pet: of the sockets in which people stand, it only uses those with PetsToo. Without this script, the pet uses
// all sockets for which it has a tag.
class StandsWherePetsMay : public KTInteractive {
    COMPONENT(StandsWherePetsMay, KTInteractive)
    static constexpr auto kStanding = KTTagsDefinitions::DefaultSocketTags::CharStandArea;

    void Awake() override {
        auto pet = Draggable();  // a pet of an old save may have no tag yet
        if (!pet->ContainsSocketTag(kStanding)) pet->socketTags.push_back({kStanding});
    }

    // Sockets with any other tag are not refused here.
    bool RefusesSocket(KTSocket* socket) override {
        return socket->socketTag.IsEqual(kStanding) && !socket->Get<PetsToo>();
    }
};
DESCRIBE(StandsWherePetsMay).NotSaved();

}  // namespace

void KTEPetController::Awake() {
    TakeOutlineCollider();
    // Forced, because the state is compared with itself here and the pose would otherwise not be
    // shown.
    ChangeState(_charState, true, true);
    auto& layout = KTEPetDataHolder::Instance();
    auto* voice = layout ? layout->GetPetSettings(this) : nullptr;
    if (voice) purring = LoopSound(voice->handSound);
    // About half of the new pets start dirty. A pet that is being loaded is left out, so loading
    // doesn't roll the dice again.
    if (!Saving::IsLoading() && Random::Value() > 0.5f) SetDirtPatterns();
}

void KTEPetController::Start() {
    Draggable()->SetTapDelay(0);  // a touch lifts pets at once
    MakeMenuGap();
    auto stand = [this](auto&&...) {  // a seat may have thrown it out
        if (!Draggable()->HaveASocketParent()) StandUp();
    };
    Draggable()->OnGroundPlaced.Add(this, stand);
    Draggable()->OnGroundDroped.Add(this, stand);
    LandOnFeetWhenPushedOut(this, [this] { StandUp(); });
    // A pet that is thrown away together with the person who holds it must be standing when it grows back.
    Draggable()->OnDestroyEvent.Add(this, [this](auto&&...) { StandUp(); });
}

void KTEPetController::OnEnable() {
    if (auto socket = Draggable()->Holder()) {
        // Removal comes first, so that a pet which already listens to its holder doesn't listen
        // twice. If it has no character yet, as after loading, this step does nothing.
        OnRemovedFromSocket(socket);
        OnOverSocketRecieve(socket);
    } else {
        StandUp();
    }
    OpenEyes();
}

// ---- pose

void KTEPetController::ChangeState(CharState state, bool force, bool isReceiving) {
    // Without force, a repeated state ends here, with no new pose, layout or event. Callers that
    // want a redraw must force it.
    if (!force && state == _charState) return;
    _charState = state;
    // Sleeping takes no pose here. The state is stored before this line because TakePose and
    // SetDirtPatterns read it.
    if (state == CharState::Standing || state == CharState::Sitting) TakePose();
    if (auto& layout = KTEPetDataHolder::Instance(); layout && !editSession) layout->GetData(this, isReceiving);
    OnStateChanged(state);
}

void KTEPetController::TakePose() {
    bool sits = _charState == CharState::Sitting;
    if (sits) {
        transform->SetLocalScale({1, 1, 1});  // the pet may have been mirrored
        visualData.ChangeToSit();
    } else {
        visualData.ChangeToStand();
    }
    EnableBody();
    if (sits)
        OnSit(this);
    else
        OnStand(this);
    KTEPetDataHolder::LowerHead(*this);
    // The dirt has a picture for each pose and must follow the change. A clean pet stays clean, as
    // the object isn't created here.
    if (_dirtPatterns) SetDirtPatterns();
}

void KTEPetController::ForceUpdatePositions() {
    // Asked directly, because ChangeState leaves the layout out during an edit session.
    if (auto& layout = KTEPetDataHolder::Instance()) layout->GetData(this, true);
    ChangeState(_charState, true, true);
}

void KTEPetController::ForceUpdateSprites() {
    ChangeState(_charState, true, true);
    // The foam took its shape from the body's picture when it was made, so it isn't kept after a
    // redraw. Dirt below the foam goes with it.
    removeShampooPS();
}

// Pictures and renderers are matched by index. With three renderers and two pictures, the third is
// switched on too, but keeps its old picture and is reported. Pictures beyond the last renderer
// are ignored.
void KTEPetController::PetVisualData::ShowBody(const List<Ref<Sprite>>& sprites, const char* complaint) {
    for (size_t i = 0; i < bodyRenderers.size(); ++i) {
        if (!bodyRenderers[i]) continue;
        bodyRenderers[i]->gameObject->SetActive(true);
        if (i < sprites.size())
            bodyRenderers[i]->SetSprite(sprites[i]);
        else
            LogError(complaint, bodyRenderers[i]);
    }
    // A pose ends with open eyes, so whoever wants them closed must close them afterwards.
    OpenEyes();
}

void KTEPetController::PetVisualData::ShowEyes(bool open) {
    if (eyesCloseRenderer) eyesCloseRenderer->SetEnabled(!open);
    if (eyesOpenRenderer) eyesOpenRenderer->SetEnabled(open);
}

// A pet without a renderer for open eyes counts as having them closed.
bool KTEPetController::PetVisualData::AreEyesOpen() const { return eyesOpenRenderer && eyesOpenRenderer->Enabled(); }

void KTEPetController::SetWornThingsActive(bool areActive) {
    for (auto& socket : {socketData.outfit, socketData.shoesBack, socketData.shoesFront}) SetShown(socket, areActive);
}

void KTEPetController::HideCharacter() {
    // Set before the pet disappears, and in ShowCharacter cleared only after it is back: while it
    // is set, VisibilityStatusChanged doesn't move the pet to the menu.
    forcedHidden = true;
    SetActive(false);
}

void KTEPetController::ShowCharacter() {
    SetActive(true);
    forcedHidden = false;
}

// ---- finger

void KTEPetController::OnPointerDown(Vector2 position) {
    // The first OnPointerDrag compares its x with this one to find the direction.
    holdXPos = position.x;
    if (auto& menu = IMenu::Instance) {
        // A touch closes the strip unless it shows this pet's own group or DELETE.
        if (!IsItsGroupShown() && menu->GetActiveGroup() != "DELETE") menu->HideMenu();
        // True if the pet was taken out of the strip just now. Its sprites then get back their
        // full scale.
        if (menu->RemoveIfInMenu(GetGroupString(), gameObject)) {
            Draggable()->IgnoreSamePositionCheck();
            Draggable()->Sprites()->SetScale({1, 1});
        }
    }
    StandUp();
    if (IsItsGroupShown()) CheckMenu();
    OnPointerDownEvent(this);
    BeginHold();
    if (auto& layout = KTEPetDataHolder::Instance()) layout->PlayPickupSound(this);
}

// The pet looks in the direction of the drag. Pictures of birds look to the left, all others to the right.
void KTEPetController::OnPointerDrag(Vector2 position) {
    if (_charState == CharState::Sitting) {
        transform->SetLocalScale({1, 1, 1});
    } else {
        bool goesLeft = position.x < holdXPos;
        // A bird dragged from x = 3 to x = 2 goes left and isn't turned, while a dog on the same
        // way gets the scale -1. An equal x counts as going right.
        bool isTurned = goesLeft != (bodyType == PetBodyType::Bird);
        transform->SetLocalScale({isTurned ? -1.f : 1.f, 1, 1});
        holdXPos = position.x;
    }
    if (IsItsGroupShown()) CheckMenu();
}

void KTEPetController::OnPointerHold(Vector2) { CountHold(); }

void KTEPetController::OnPointerUp(Vector2) {
    // Only a pet that no socket has taken is set upright. In a socket it keeps the pose it got
    // there.
    if (Draggable()->DoNotHaveASocketParent()) {
        transform->SetLocalScale({1, 1, 1});
        StandUp();
    }
    CloseGap();
    CountTap();
    OnPointerUpEvent(this);
}

// ---- seats, baskets and hands

using Tag = KTTagsDefinitions::DefaultSocketTags;

// A seat is a place for people to sit, a hand, or one of the pets' own places, whose names must
// match in full. Beds are handled apart, in OnOverSocketRecieve.
static bool IsSeat(const KTSocket* socket) {
    static const std::string_view kForPets[] = {"Pets\\PetSitArea", "Pets\\PetSit_Dog", "Pets\\PetSit_Cat",
                                                "Pets\\PetSit_Hamster", "Pets\\PetSit_Bird"};
    return socket->socketTag.IsEqual(Tag::CharSitArea) || IsHand(socket) ||
           std::find(std::begin(kForPets), std::end(kForPets), socket->socketTag.name) != std::end(kForPets);
}

void KTEPetController::OnOverSocketEnter(KTSocket* socket) {
    // The pet sits down while it still hovers, to show that the seat would take it. A seat that
    // can't take it changes nothing.
    if (IsSeat(socket) && socket->CanRecieve(Draggable())) ChangeState(CharState::Sitting, false, false);
}

void KTEPetController::OnOverSocketExit(KTSocket* socket) {
    auto holder = Draggable()->CurrentSocketParent();
    // If another socket still holds the pet, leaving this one must not make it stand up.
    if (!holder || holder == socket) StandUp();
}

void KTEPetController::OnOverSocketRecieve(KTSocket* socket) {
    if (IsSeat(socket)) {
        // Not forced: a pet that sat down while hovering is already in this state, and its pose
        // isn't shown again.
        ChangeState(CharState::Sitting, false, true);
        SpreadOver(socket);
    }
    if (IsBed(socket)) {
        ChangeState(CharState::Sleeping, false, true);
        CloseEyes();
    }
    if (IsHand(socket)) SitInHand(socket);
}

void KTEPetController::SitInHand(KTSocket* hand) {
    // The hand may belong to no character. The pet then has nobody to listen to, but purrs all the
    // same.
    character = hand->Above<KTECharacterController>();
    if (character) {
        Listen(character->OnBecameVisible, &Self::HandleVisible);
        Listen(character->OnBecameInvisible, &Self::HandleInvisible);
        Listen(character->onManualAddToMenu, &Self::HandleManualAdd);
    }
    playSound();
}

void KTEPetController::OnRemovedFromSocket(KTSocket*) {
    // character also marks that the three listeners are set, so a pet that wasn't in a character's
    // hand has nothing to undo. It is cleared last, since Unlisten needs it.
    if (!character) return;
    Unlisten(character->OnBecameVisible, &Self::HandleVisible);
    Unlisten(character->OnBecameInvisible, &Self::HandleInvisible);
    Unlisten(character->onManualAddToMenu, &Self::HandleManualAdd);
    stopSound();
    character = nullptr;
}

void KTEPetController::playSound() {
    if (!purring || purring.IsPlaying()) return;
    auto source = purring.Controller()->Source();
    // A position above 0 means that the sound was paused, and it goes on from there.
    if (source->Position() > 0)
        source->UnPause();
    else
        purring.Play();
    // The time starts anew, also after a pause: with a duration of 5 seconds, a sound paused after
    // 2 gets 5 more. Without a layout no timer ends it.
    CancelAfter(&Self::stopSound);
    auto& layout = KTEPetDataHolder::Instance();
    if (layout) After(layout->soundInHandDuration, &Self::stopSound);
}

void KTEPetController::pauseSound() {
    if (!purring.IsPlaying()) return;
    purring.Controller()->Source()->Pause();
    // The timer would otherwise stop the sound while it is paused.
    CancelAfter(&Self::stopSound);
}

void KTEPetController::stopSound() { purring.Stop(); }

// ---- menu strip

bool KTEPetController::IsItsGroupShown() const {
    return IMenu::Instance && IMenu::Instance->GetActiveGroup() == GetGroupString();
}

void KTEPetController::VisibilityStatusChanged(bool status) {
    // Only a pet that has just got out of sight goes on. One hidden by HideCharacter, or already
    // in the strip, stays where it is.
    if (status || forcedHidden || !IMenu::Instance || IsInMenu()) return;
    // Must come before the steps below, which change the pose, the parent, the rotation and the
    // sorting that it stores.
    SaveState();
    Draggable()->Physics()->SetKinematic(true);
    StandUp();
    KTUtilities::FreeTransform(this);
    transform->SetRotation({});
    Draggable()->UpdateSorting(kInFront, SpriteLayer::S_DRAGGABLE);
    IMenu::Instance->AddObjectToMenu(GetGroupString(), gameObject, false, true);
}

void KTEPetController::SaveState() {
    // There is one slot, so a second call overwrites the first. The position is local to the
    // parent, but the rotation isn't.
    saved = {transform->Parent(), transform->LocalPosition(), transform->Rotation(), _charState,
             Draggable()->SortingOrder()};
}

void KTEPetController::RestoreState(bool fullRestore) {
    if (!fullRestore) return;
    // The parent comes first, because the saved position is counted from it.
    transform->SetParent(saved.parent);
    transform->SetLocalPosition(saved.position);
    transform->SetRotation(saved.rotation);
    Draggable()->UpdateSorting(saved.order, SpriteLayer::S_INTERACTIVE);
    // Not forced, so the pose is shown again only if the state has changed since SaveState.
    ChangeState(saved.state, false, true);
}
