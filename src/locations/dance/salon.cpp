#include "behaviours/characters/character.h"
#include "behaviours/toolkit/lists.h"
#include "core/basics/touch_lock.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"
#include "locations/dance/music.h"

// The machine that gives hair another colour.
namespace {

// A hood that swings down over the person who sits below it. After a while the hair gets the colour of the liquid.
class KTCFashionShowHairConditionerMachine : public KTInteractive {
    COMPONENT(KTCFashionShowHairConditionerMachine, KTInteractive)
    Event<> OnConditionerStart;

    RGameObject top;     // the hood, with its steam
    RGameObject liquid;  // its picture has the colour for the hair
    Ref<KTSocket> charSocket;
    List<KTTagsDefinitions::SensitiveType> disableSockets;  // places on a person that are closed below the hood
    Ref<Transform> upBxcd, adultBxcd, babyBxcd;             // for fingers: hood up, over an adult, over a baby
    Ref<AudioClip> goeson, goesoff, onloop;
    RGameObject colliderDown, colliderUp;
    RGameObject liquidAnim;
    RGameObject buttonOff, buttonOn;
    bool nods = false;  // when it is tapped over an empty seat

    void Start() override {
        down = KeepSound(goeson);
        up = KeepSound(goesoff);
        hum = LoopSound(onloop);
    }

    void WhenLoaded() override {
        if (charSocket) {
            Listen(charSocket->OnReceivedObject, &Self::HandleSeated);
            Listen(charSocket->OnRemovedObject, &Self::HandleGuestLeft);
        }
        for (auto& shape : {upBxcd, adultBxcd, babyBxcd}) {
            if (auto hood = GetFrom<KTClickableObject>(shape)) Listen(hood->OnPointerDown, &Self::HandleHood);
        }
        if (auto person = Person()) HandleSeated(person->Get<KTDraggableObject>());
        if (!isDown && !swingLock) LiftHoodAtOnce();  // after a restart; after a pause it may be down, or moving
    }

    void BeforeSave() override { SetHairColor(); }  // a restart lifts the hood, and the dye may not have worked yet

    void OnPointerDown(Vector2) override {
        if (Person()) {
            SwingHood();
            return;
        }
        if (!nods) return;
        LiftHoodAtOnce();
        up.Play();
        Tween::PunchRotation(top.Target(), {0, 0, 8}, kSwing);
    }

    void HandleTop(bool down) {  // swings the hood down or up
        if (down != isDown) SwingHood();
    }

    void InvSetHairColor() { Postpone(2.5f, &Self::SetHairColor); }

  private:
    static constexpr float kUp = 44, kSwing = 0.5f;

    void HandleHood() {
        if (!swingLock) OnPointerDown({});
    }

    Ref<KTECharacterController> Person() const {
        auto sitting = charSocket ? charSocket->FirstChild() : nullptr;
        return GetFrom<KTECharacterController>(sitting);
    }

    bool IsBaby() const {
        auto person = Person();
        return person && person->bodyType == CharacterBodyType::Baby;
    }

    float HoodAngle() const {
        if (!isDown) return kUp;
        auto person = Person();
        if (!person || person->bodyType == CharacterBodyType::Adult) return -20;
        return IsBaby() ? -40 : -30;
    }

    void SwingHood() {  // down over the person, or up again
        isDown = !isDown;
        CancelAfter(&Self::SetHairColor);
        if (isDown) OnConditionerStart();
        hum.Stop();
        (isDown ? down : up).Play();
        CloseSockets();
        ShowButton();
        swingLock.Close(this);
        if (auto hood = top.Target()) Tween::RotateTo(hood, HoodAngle(), kSwing).Ease(Ease::Linear).Local();
        Postpone(kSwing, &Self::HandleArrived);
    }

    void LiftHoodAtOnce() {
        isDown = false;
        CancelAfter(&Self::SetHairColor);
        hum.Stop();
        CloseSockets();
        ShowButton();
        if (auto hood = top.Target()) {
            Tween::Stop(hood);
            hood->transform->SetLocalEuler({0, 0, kUp});
        }
        HandleArrived();
    }

    void HandleArrived() {
        swingLock.Open();
        SetShown(colliderDown, isDown);
        SetShown(colliderUp, !isDown);
        SetShown(upBxcd, !isDown);
        SetShown(adultBxcd, isDown && !IsBaby());
        SetShown(babyBxcd, isDown && IsBaby());
        Effect(GetWithin<KTEInstantiateParticleSystem>(top.Target())).PlayOrStop(isDown);
        for (auto* area : gameObject->AllOwn<BoxCollider2D>()) area->SetEnabled(true);  // content may have some off
        RunOrReset(GetFrom<FrameAnimation>(liquidAnim.Target()), isDown);
        if (!isDown) return;
        hum.Play();
        InvSetHairColor();
    }

    void ShowButton() const {
        SetShown(buttonOn, isDown);
        SetShown(buttonOff, !isDown);
    }

    // Below the hood a person can't wear anything in disableSockets.
    void CloseSockets() {
        closedSockets.Open();
        auto person = isDown ? Person() : nullptr;
        if (!person) return;
        for (auto* place : person->gameObject->AllOwn<KTSocket>(Inactive::Include)) {
            if (!IsListed(disableSockets, place->socketTag)) continue;
            place->DiscardAll();
            place->SetActive(true);  // content may have it hidden until the hood is up again
            closedSockets.Close(place);
        }
    }

    void HandleSeated(KTDraggableObject* guest) {
        auto person = guest->Get<KTECharacterController>();
        if (!person) return;
        for (auto& hand : {person->socketData.leftHand, person->socketData.rightHand}) {
            if (!hand) continue;
            Listen(hand->OnReceivedObject, &Self::HandleHeld);
            for (auto heldThings = hand->DraggablesList(); auto& thing : heldThings) HandleHeld(thing);
        }
    }

    void HandleHeld(KTDraggableObject* thing) {
        auto hand = thing->CurrentSocketParent();
        if (hand && thing->Get<KTECharacterController>()) hand->Discard(thing);
    }

    void HandleGuestLeft(KTDraggableObject* guest) {
        if (auto person = guest->Get<KTECharacterController>())
            for (auto& hand : {person->socketData.leftHand, person->socketData.rightHand})
                if (hand) Unlisten(hand->OnReceivedObject, &Self::HandleHeld);
        closedSockets.Open();
        if (isDown) SwingHood();
    }

    void SetHairColor() {
        auto person = Person();
        if (!person || !isDown || !liquid.IsAssigned()) return;
        auto& look = person->visualData;
        look.isHairColorChanged = true;
        for (auto& hair : {look.hairRenderer, look.hairRenderer2})
            if (hair) hair->SetColor(liquid.Target()->Get<SpriteRenderer>()->GetColor());
    }

    bool isDown = false;
    OwnSound down, up, hum;
    TouchLock swingLock, closedSockets;
};
DESCRIBE(KTCFashionShowHairConditionerMachine, top, liquid, charSocket, disableSockets, upBxcd, adultBxcd, babyBxcd,
         goeson, goesoff, onloop, colliderDown, colliderUp, liquidAnim, buttonOff, buttonOn, nods)
    .ContentOnly({"nods"});
METHODS(KTCFashionShowHairConditionerMachine, HandleTop, InvSetHairColor, SetHairColor);
EVENTS(KTCFashionShowHairConditionerMachine, OnConditionerStart);

// The opening of that machine. A bottle that is held over it pours its colour in, and a second later the machine has
// this colour. The bottle's name contains the colour.
class KTCFashionShowHairConditionerColors : public KTResponse {
    COMPONENT(KTCFashionShowHairConditionerColors, KTResponse)
    RGameObject liquidAnimation;  // the stream; its animator has the states "Play" and "Default"
    List<RGameObject> coloringSprites;
    Ref<KTCFashionShowHairConditionerMachine> machine;
    Ref<AudioClip> pouringSound;

    void Start() override { pouring = LoopSound(pouringSound); }
    void OnDraggableHoldOverMe(KTDraggableObject* thing, Vector2 finger) override {
        if (!bottle && (Socket()->Collider()->Contains(finger) || IsClose(finger - WorldPosition()))) {
            fingerWhenPouringBegan = finger;
            StartPouring(thing);
        }
        if (thing == bottle && !IsClose(finger - fingerWhenPouringBegan)) StopPouring();
    }

  private:
    static bool IsClose(Vector2 way) {  // a finger that moves farther takes the bottle along
        constexpr float kFar = 1.2f;
        return std::max(std::abs(way.x), std::abs(way.y)) <= kFar;
    }

    static const Color* ColorOf(const KTDraggableObject* bottle) {
        static const std::pair<const char*, Color> colors[] = {{"blue", Color32(7, 174, 238, 255)},
                                                               {"green", Color32(81, 206, 84, 255)},
                                                               {"orange", Color32(255, 156, 67, 255)}};
        for (auto& [name, color] : colors)
            if (NameContains(bottle, name)) return &color;
        return nullptr;
    }

    void StartPouring(KTDraggableObject* thing) {
        bottle = thing;
        Listen(thing->OnPointerUp, &Self::StopPouring);
        thing->lockPosition = true;
        thing->SetWorldPosition(WorldPosition());
        TipBottle(-80, 60);
        pouring.Play();
        PlayStream("Play");
        auto* color = ColorOf(thing);
        if (!color) return;
        if (auto stream = liquidAnimation.Target()) stream->Within<SpriteRenderer>(Inactive::Include)->SetColor(*color);
        After(1, &Self::ColorMachine);
        if (machine) machine->InvSetHairColor();
    }

    void TipBottle(float degrees, float lidDegrees) {
        constexpr int kLidChild = 1;  // of the bottle's picture
        bottle->Sprites()->SetLocalRotation(degrees);
        auto* picture = bottle->Sprites()->transform;
        if (picture->ChildCount() > kLidChild) picture->Child(kLidChild)->SetLocalEuler({0, 0, lidDegrees});
    }

    void ColorMachine() {
        auto* color = bottle ? ColorOf(bottle) : nullptr;
        if (!color) return;
        if (machine) Effect(GetWithin<KTEInstantiateParticleSystem>(machine->top.Target())).SetColor(*color);
        for (auto& colored : coloringSprites)
            if (auto picture = GetFrom<SpriteRenderer>(colored.Target())) picture->SetColor(*color);
    }

    void StopPouring() {
        CancelAfter(&Self::ColorMachine);
        pouring.Stop();
        PlayStream("Default");
        if (!bottle) return;
        TipBottle(0, 0);
        bottle->lockPosition = false;
        Unlisten(bottle->OnPointerUp, &Self::StopPouring);
        bottle = nullptr;
    }

    void PlayStream(const char* state) const {
        if (auto stream = liquidAnimation.Target())
            if (auto animator = stream->Get<Animator>()) animator->Play(state);
    }

    Ref<KTDraggableObject> bottle;
    Vector2 fingerWhenPouringBegan;
    OwnSound pouring;
};
DESCRIBE(KTCFashionShowHairConditionerColors, liquidAnimation, coloringSprites, machine, pouringSound);

}  // namespace
