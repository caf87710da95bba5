/*
 * Keeps a person's pose, sockets, face and standing height in step with each other. Awake connects
 * the sockets and lays the body out, OnEnable makes the person stand, and YStart repeats the
 * layout once the game has started. Each change of pose runs through ChangeState, which swaps the
 * pictures, opens or closes the body for sleep, and then arranges face and gloves. The current
 * pose, _charState, is also read by DisableBody to tell somebody who falls asleep from somebody
 * who sleeps on, so the moment when it is set matters.
 */
#include "behaviours/characters/character.h"

#include "behaviours/characters/character_data_holder.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/characters/hands.h"
#include "behaviours/characters/thrown_out.h"
#include "behaviours/sockets/socket_filters.h"
#include "behaviours/wearables/head_items.h"
#include "behaviours/wearables/leg_cast.h"
#include "behaviours/wearables/shoes.h"
#include "core/game/audio_controller.h"
#include "core/game/game_manager.h"
#include "core/objects/pool.h"
#include "core/script.h"

DESCRIBE(KTECharacterController, bodyType, gender, visualData, socketData, addToMenu, forcedHidden);
METHODS(KTECharacterController, ChangeToStanding, ChangeToSit, EnableBody, DisableBody, ForceUpdatePositions,
        HideCharacter, ShowCharacter, HideWig, ShowWig, HandleHatRemove, HandleWigDiscard, ChangeHairColor,
        ChangeBackHairColor, Personality, MouthOffset, SetFaceRenderersPosition, removeShampooPS, PullOutFromMenu,
        SortLegcast);
METHOD_AS(KTECharacterController, ChangeState,
          [](KTECharacterController& person, CharState state) { person.ChangeState(state); });
METHOD_AS(KTECharacterController, SortHatMaskAndWig,
          [](KTECharacterController& person) { person.SortHatMaskAndWig(); });
DESCRIBE(KTECharacterController::CharacterSocketData, leftHand, rightHand, hat, mouth, shoes, outfit, wig, neck, mask,
         glasses, accesory, gloveLeft, gloveRight);
DESCRIBE(KTECharacterController::CharacterVisualData, standSprite, sitSprite, hairSprite, hairSafeSprite, hairRenderer,
         hairRenderer2, headRenderer, rightShoe, leftShoe, eyesCloseRenderer, eyesOpenRenderer, eyesLaughRenderer,
         makeupRenderer, originalLipsColor, originalHairColor, isMakeupChanged, isLipsColorChanged, isHairColorChanged,
         bodyRenderer)
    .ContentOnly({"standSprite", "sitSprite"});

List<KTECharacterController*> KTECharacterController::characters;

// The mouth isn't among them, and entries can be null when a person lacks a socket, so callers
// have to check each one.
List<Ref<KTSocket>> KTECharacterController::GetBodySockets() const {
    auto& s = socketData;
    return {s.accesory, s.glasses,   s.hat,      s.gloveLeft, s.gloveRight, s.mask,
            s.neck,     s.rightHand, s.leftHand, s.wig,       s.outfit,     s.shoes};
}

void KTECharacterController::Awake() {
    // Somebody disabled is neither listed in characters nor connected to their sockets.
    if (!Enabled()) return;
    characters.push_back(this);
    visualData.NormalHair();
    if (!visualData.eyesLaughRenderer || !visualData.hairRenderer2)
        LogError("<b>Please make sure you update the Character" + GetName() +
                     "</b>\nSelect the character, Click ''Character Editor'' and close the new window. Done.",
                 this);
    for (auto& socket : GetBodySockets())
        if (socket) Listen(socket->OnReceivedObject, &Self::SocketRecieve);
    for (auto& hand : Hands()) {
        hand->draggableIgnoreInterogations.Add(this, &Self::SocketIgnoreChecks_Hands);
        KeepFaceFree(socketData.neck, hand);
    }
    if (socketData.mouth) socketData.mouth->draggableIgnoreInterogations.Add(this, &Self::RefusesFigures);
    for (auto& wide : {socketData.hat, socketData.mask, socketData.glasses, socketData.leftHand, socketData.rightHand})
        if (wide) wide->gameObject->Add<OnlyForItsOwn>();
    if (visualData.hairRenderer) hairColor = visualData.hairRenderer->GetColor();
    // Dyed hair keeps the original colour that was saved; taking the present colour would make the
    // dye the original.
    if (!visualData.isHairColorChanged) visualData.originalHairColor = hairColor;
    auto pointerCollider = Draggable()->Physics()->DraggableCollider();
    // Without a collider, or with a plain box, the person gets one from the outline. Other shapes
    // are kept.
    if (!pointerCollider || As<BoxCollider2D>(pointerCollider)) TakeOutlineCollider();
    // Inactive sockets are included, and those that have the limit already don't get a second one.
    for (auto* socket : gameObject->AllWithin<KTSocket>(Inactive::Include))
        if (!socket->Get<KTELimitSocketInteractionToOne>()) socket->gameObject->Add<KTELimitSocketInteractionToOne>();
    // Must be read before the positions are updated, because that applies the pose again and may
    // replace the picture the person was saved with.
    Ref<Sprite> savedBody = visualData.bodyRenderer ? visualData.bodyRenderer->GetSprite() : nullptr;
    ForceUpdatePositions();
    RefitSupport();
    // People whom content has put into a seat sit there, whatever their picture shows.
    bool wasPutIntoSeat = GetFrom<KTSocket>(transform->Parent()) && !gameObject->HasOriginalParent();
    // If standing and sitting share one picture, it can't tell which of them was meant, so the
    // person doesn't count as having stood.
    bool mayHaveSat = savedBody == visualData.sitSprite;  // babies look the same sitting
    stoodInSeat = wasPutIntoSeat && savedBody && savedBody == visualData.standSprite && !mayHaveSat;
}

void KTECharacterController::OnEnable() {
    // Called directly, because ChangeState opens the body only when it leaves sleep and returns at
    // once for somebody who stands already.
    EnableBody();
    ChangeState(CharState::Standing);
    OpenEyes();
}

// The list holds plain pointers, so people must be taken out before they vanish. For those who
// were never listed this does nothing.
void KTECharacterController::OnDestroy() { std::erase(characters, this); }

void KTECharacterController::Start() {
    Draggable()->SetTapDelay(0);  // a touch lifts people at once
    if (IMenu::Instance) IMenu::Instance->AddMenuGroup(GetGroupString());
    MakeMenuGap();
    for (auto& socket : {socketData.leftHand, socketData.rightHand, socketData.outfit, socketData.accesory}) {
        if (!socket) continue;
        Listen(socket->OnReceivedObject, &Self::SocketUpdated);
        Listen(socket->OnRemovedObject, &Self::SocketUpdated);
    }
    Draggable()->socketIgnoreInterogations.Add(this, &Self::ShouldIgnoreSocket);
    LandOnFeetWhenPushedOut(this, [this] { ChangeToStanding(); });
    StartRoutine(YStart());
}

// People of normal size keep that size, also on rides that are drawn smaller. They face the same way as their seat.
static Vector3 SizeAtStart(const Transform* person) {
    // Mirrored people count as normal size too, and so does a deviation of less than one
    // hundredth: -1 and 1.005 pass, 0.9 doesn't.
    auto isOne = [](float size) { return std::abs(std::abs(size) - 1) < 0.01f; };
    Vector3 size = person->LossyScale();
    if (!isOne(size.x) || !isOne(size.y)) return {1, 1, 1};
    Vector3 localSize = person->LocalScale();
    // Keeps the local size that makes up for a scaled parent: at local size 2 under a parent of
    // 0.5 the person looks normal and stays at 2. Dropping the sign makes them face like the seat.
    return {std::abs(localSize.x), std::abs(localSize.y), 1};
}

// Waits until the game has started and that frame is over, then lays the person out again and
// corrects the size before the watch begins.
Routine KTECharacterController::YStart() {
    co_await Until([] { return KTGameManager::GameStarted(); });
    co_await FrameEnd();
    ForceUpdatePositions();
    transform->SetLocalScale(SizeAtStart(transform));
    BeginWatch();
}

// ---- menu strip

std::string KTECharacterController::GetGroupString(CharacterBodyType type, CharacterGender gender) {
    return std::string(NameOf(type)) + std::string(NameOf(gender));
}

Vector2 KTECharacterController::GetOffsetInMenu() {
    auto& body = visualData.bodyRenderer;
    // Worked out once and then kept. A picture 3 high at scale 1 gives 3 / 2 + 0.5 = 2. Without a
    // picture the value stays 0, and the next call tries again.
    if (supportColliderOffset == 0 && body && body->GetSprite())
        supportColliderOffset = body->GetSprite()->Size().y / 2 * body->transform->LocalScale().y + 0.5f;
    return {0, supportColliderOffset};
}

void KTECharacterController::HandleArrival(bool visiting) {
    if (visiting && !IMenu::Instance) {  // or else hundreds would stand on one spot
        gameObject->SetActive(false);
        return;
    }
    if (visiting && Enabled()) ForceUpdatePositions();
    // People who aren't visiting go into the menu in any case, visitors only if they are marked
    // for it.
    if (addToMenu || !visiting) ForceAddToMenu(!visiting, visiting);
}

void KTECharacterController::HandleSeen() {
    if (hasShampooPS()) shampooSound.Play();
}

void KTECharacterController::HandleUnseen() {
    if (hasShampooPS()) shampooSound.Stop();
}

// ---- pose

void KTECharacterController::ForceUpdatePositions() {
    if (auto& layout = KTECharacterDataHolder::Instance()) layout->GetData(this);
    MouthOffset(Face());
    // Forced, because the pose is the same as before and would otherwise be skipped. Everything
    // tied to the pose runs again, including its events.
    ChangeState(_charState, true);
}

// Copies local values, so glove and hand line up only if both sockets have the same parent or
// matching ones.
static void PutGloveOnHand(const Ref<KTSocket>& glove, const Ref<KTSocket>& hand) {
    if (!glove || !hand) return;
    glove->transform->SetLocalRotation(hand->transform->LocalRotation());
    glove->transform->SetLocalPosition(hand->transform->LocalPosition());
}

void KTECharacterController::TakePose(CharState pose) {
    bool sleepsOn = pose == CharState::Sleeping;
    if (sleepsOn) _charState = pose;  // so that what has come home to a sleeper stays in the hand
    // A sleeper's pose has just been set above, so without force this call would see no change and
    // return.
    ChangeState(pose, sleepsOn);
}

void KTECharacterController::ChangeState(CharState state, bool force) {
    if (!force && state == _charState) return;
    // Compares with the old pose, so it must come before _charState is overwritten. Going from
    // sleep to None leaves the body closed.
    if (_charState == CharState::Sleeping && (state == CharState::Standing || state == CharState::Sitting))
        EnableBody();
    switch (state) {
        case CharState::Standing:
            visualData.ChangeToStand();
            StopSleepSound();
            OnStand(this);
            break;
        case CharState::Sitting:
            visualData.ChangeToSit();
            StopSleepSound();
            OnSit(this);
            break;
        case CharState::Sleeping:
            visualData.ChangeToSleep();
            DisableBody();
            SleepSound().Play();
            // The routine is remembered so that StopSleepSound can end it when the person wakes
            // early.
            if (auto sound = SleepAudioController()) fadeOutSoundRoutine = StartRoutine(sound->FadeOutWithDelay(3, 1));
            OnSleep(this);
            break;
        case CharState::None: break;
    }
    // Set only after the switch: while DisableBody runs, somebody who falls asleep still has the
    // old pose and therefore drops what they hold. Layout and listeners below already find the new
    // one.
    _charState = state;
    if (auto& layout = KTECharacterDataHolder::Instance()) {
        layout->GetData(this);
        MouthOffset(Face(Inactive::Include));
    }
    SetFaceRenderersPosition();
    OnStateChanged(state);
    // The gloves follow after the layout, so that they take over the final place of the hands.
    PutGloveOnHand(socketData.gloveLeft, socketData.leftHand);
    PutGloveOnHand(socketData.gloveRight, socketData.rightHand);
    // The support is measured for a standing body, so other poses keep the last measurement.
    if (state == CharState::Standing) RefitSupport();
}

// Measures a standing person at rest: without the growth while a finger drags them, and without things in their hands.
void KTECharacterController::RefitSupport() {
    auto sprites = Draggable()->Sprites();
    // Remembered and put back at the end, because the measurement needs the plain size of 1.
    Vector2 scale = sprites->Scale();
    auto raiseHands = [this](float by) {
        for (auto& hand : Hands()) hand->SetLocalPositionY(hand->LocalPosition().y + by);
    };
    constexpr float kOutOfReach = 16;
    sprites->SetScale({1, 1});
    // Lifts the hands with all they hold by 16 so that they don't count, and lowers them by the
    // same amount right after.
    raiseHands(kOutOfReach);
    Draggable()->Physics()->UpdateSupportCollider();
    raiseHands(-kOutOfReach);
    auto feet = Draggable()->Physics()->SupportCollider();
    auto* shoes = GivenOrWorn<KTEShoes>(nullptr, socketData.shoes);
    // Shoes with a lift move the support down: an offset of -1 and a lift of 0.2 give -1.2.
    // Without shoes nothing is subtracted.
    feet->SetOffset({0, feet->Offset().y - (shoes ? shoes->Lift() : 0)});
    sprites->SetScale(scale);
}

using Sockets = std::initializer_list<Ref<KTSocket>>;

// The sockets that are closed while a person sleeps.
static void SetUpperSocketsOpen(const BodySockets& s, bool isOpen) {
    // Only the colliders are switched; the sockets themselves stay active.
    for (auto& socket : {s.leftHand, s.rightHand, s.hat, s.wig, s.mask, s.accesory, s.glasses, s.neck})
        if (socket) socket->Collider()->SetEnabled(isOpen);
}

static void SetSocketsActive(Sockets sockets, bool isActive) {
    for (auto& socket : sockets) SetShown(socket, isActive);
}

// Shows or hides the things that are worn now. On a person in bed, only things that are put on later are seen, like a
// plaster.
static void SetWornThingsShown(Sockets sockets, bool isShown) {
    for (auto& socket : sockets) {
        if (!socket) continue;
        // Inactive things are included because DisableBody may have switched their sockets off
        // just before.
        for (auto* worn : socket->gameObject->AllWithin<KTDraggableObject>(Inactive::Include))
            worn->Sprites()->SetActive(isShown);
    }
}

// Lets fall what a sleeper can't keep in this socket. sleepsOn: what has come home to the sleeper stays, but what they
// got while they stood in the menu strip falls. blanket: things fall there, not on the face.
static void DropForSleep(const Ref<KTSocket>& socket, bool sleepsOn, std::optional<Vector2> blanket = {}) {
    if (!socket) return;
    // The loop runs over a list of its own, since Discard takes things out of the socket.
    auto things = socket->DraggablesList();
    for (auto& thing : things) {
        // A thing is at home here if its start socket is this one. When somebody is only just
        // falling asleep, even those things fall.
        bool staysHere = thing && sleepsOn && thing->startSocket == socket->IdentifierID();
        if (staysHere || !socket->Contains(thing)) continue;
        // Moves the thing three quarters of the way to the blanket: from 2 above it to 0.5 above
        // it.
        if (blanket) thing->SetWorldPosition(Lerp(thing->WorldPosition(), *blanket, 0.75f));
        socket->Discard(thing);
    }
}

void KTECharacterController::EnableBody() {
    auto& body = socketData;
    SetUpperSocketsOpen(body, true);
    auto mask = GetWithin<KTEMask>(body.mask);
    // Opening the upper sockets has also opened the one for glasses, so a mask that blocks it must
    // close it again.
    if (mask && mask->disabledGlassesSocket && body.glasses) body.glasses->SetCollider(false);
    if (body.mouth) body.mouth->SetCollider(true);
    // The sockets come back before the worn things are shown, in the reverse of what DisableBody
    // did.
    SetSocketsActive({body.gloveLeft, body.gloveRight, body.outfit, body.shoes}, true);
    SetWornThingsShown({body.outfit, body.shoes}, true);
}

void KTECharacterController::DisableBody() {
    auto& body = socketData;
    bool sleepsOn = _charState == CharState::Sleeping;
    // No blanket is given, so things from the hands fall from where they are.
    for (auto& hand : Hands()) DropForSleep(hand, sleepsOn);
    auto hat = body.hat && body.hat->Count() ? body.hat->Within<KTEHat>() : nullptr;
    // A hat falls only if it is enabled and made to come off in sleep; other hats stay on.
    if (hat && hat->Enabled() && hat->discardWhenSleeping) DropForSleep(body.hat, sleepsOn, WorldPosition());
    for (auto& socket : {body.wig, body.mask, body.accesory, body.glasses, body.neck})
        DropForSleep(socket, sleepsOn, WorldPosition());
    if (bodyType != CharacterBodyType::Baby && body.mouth) {  // a baby keeps its dummy
        for (auto* held : body.mouth->gameObject->AllWithin<KTDraggableObject>(Inactive::Include)) held->BeginDrop();
        body.mouth->SetCollider(false);
    }
    SetUpperSocketsOpen(body, false);
    SetSocketsActive({body.gloveLeft, body.gloveRight}, false);
    // In a sickbed the clothes stay active but unseen, because plasters and probes need their sockets. In other beds
    // they would be in the way of the next person.
    auto bed = Above<KTSocket>();
    // Somebody who sleeps outside any socket is treated as in an ordinary bed, so the sockets for
    // clothes and shoes are switched off.
    bool isSickbed = bed && bed->gameObject->tag == "sickbed";
    SetSocketsActive({body.outfit, body.shoes}, isSickbed);
    SetWornThingsShown({body.outfit, body.shoes}, false);
}

OwnSound& KTECharacterController::SleepSound() {
    auto& pool = KTPoolManager::Instance();
    // The sound is made at the first sleep and then reused. Without a pool it stays empty, and the
    // next call tries again.
    if (!sleepSound && pool) {
        Ref<AudioClip> breath = pool->sleepAudioGeneral;
        if (bodyType == CharacterBodyType::Baby) breath = pool->sleepAudioBaby;
        if (gender == CharacterGender::Female) breath = pool->sleepAudioGirl;
        sleepSound = LoopSound(breath);
    }
    return sleepSound;
}

void KTECharacterController::StopSleepSound() {
    sleepSound.Stop();
    // The delayed fade-out must end together with the sound. Otherwise somebody who wakes and soon
    // falls asleep again could have the new breathing faded out by the old routine.
    fadeOutSoundRoutine.Stop();
}
