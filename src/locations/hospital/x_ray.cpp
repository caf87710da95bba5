#include "behaviours/characters/character.h"
#include "behaviours/characters/shifter.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/work.h"
#include "core/basics/touch_lock.h"
#include "core/game/rooms.h"
#include "core/game/utilities.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

// The room where people are X-rayed.
namespace {

// The X-ray machine. Its head hangs on a carriage. A finger drags the head, or a button moves the head and the carriage
// sideways. The picture of the bones slides on the screen with the head.
class KTCHospitalXray : public KTBehaviour {
    COMPONENT(KTCHospitalXray, KTBehaviour)
    Ref<KTClickableObject> leftBut, rightBut;
    RGameObject xrayscreen;   // the picture of the bones
    RGameObject rhead;        // the head, which a finger can press; a child of the carriage
    RGameObject rbackground;  // the machine's light, seen while the head moves
    Ref<AudioClip> sound, holdSound;
    Ref<BoxCollider2D> area;  // the region in which the head moves; kArea, unless set

    void Start() override {
        start = KeepSound(sound);
        humming = LoopSound(holdSound);
    }

    void WhenLoaded() override {
        head = GetFrom<KTClickableObject>(rhead.Target());
        for (auto& button : {leftBut, rightBut}) {
            if (!button) continue;
            Listen(button->OnPointerDown, &Self::HandleButtonDown);
            Listen(button->OnPointerUp, &Self::HandleButtonUp);
        }
        SetLight(false);
        if (!head) return;
        if (leftBut) Listen(leftBut->OnPointerHold, &Self::HandleLeft);
        if (rightBut) Listen(rightBut->OnPointerHold, &Self::HandleRight);
        head->SetCollider(true);
        Listen(head->OnPointerDown, &Self::HandleDown);
        Listen(head->OnPointerHold, &Self::HandleHold);
        Listen(head->OnPointerUp, &Self::HandleUp);
        MoveImage();
    }

  private:
    static constexpr float kSpeed = 1.5f;  // units a second while a button is held
    static constexpr float kSlide = 1.2f;  // units that the picture moves from one end to the other
    static constexpr Bounds kArea{{147.5f, 4.625f}, {1.3f, 0.325f}};  // in the world, for towns of one large scene

    Bounds Area() const { return area ? area->GetBounds() : kArea; }

    void SetLight(bool on) { SetShown(rbackground, on); }
    void HandleDown() { SetLight(true); }
    void HandleUp() { SetLight(false); }
    void HandleButtonDown() {
        SetLight(true);
        headLock.Close(head.get());
        start.Play();
        humming.Play();
    }

    void HandleButtonUp() {
        SetLight(false);
        headLock.Open();
        start.Stop();
        humming.Stop();
    }

    void HandleLeft() { MoveCarriage(-kSpeed * Time::Delta()); }
    void HandleRight() { MoveCarriage(kSpeed * Time::Delta()); }
    void MoveCarriage(float step) {  // until the head is at the end of its region
        auto limits = Area();
        float x = head->WorldPosition().x + step;
        if (step < 0 ? x < limits.Min().x : x > limits.Max().x) return;
        PlaceCarriage(head->transform->Parent()->Position().x + step);
    }

    void HandleHold(Vector2 finger) {
        auto limits = Area();
        PlaceCarriage(Clamp(finger.x, limits.Min().x, limits.Max().x));
        head->SetWorldPositionY(Clamp(finger.y, limits.Min().y, limits.Max().y));
    }

    void PlaceCarriage(float x) {
        Ref<Transform> carriage = head->transform->Parent();
        carriage->SetPosition({x, carriage->Position().y, carriage->Position().z});
        MoveImage();
    }

    void MoveImage() {
        if (!xrayscreen.IsAssigned()) return;
        auto limits = Area();
        float part = (head->WorldPosition().x - limits.Min().x) / std::max(limits.Max().x - limits.Min().x, 0.01f);
        auto* picture = xrayscreen.Target()->transform;
        picture->SetLocalPosition({picture->LocalPosition().x, Clamp01(part) * kSlide, 0});
    }

    Ref<KTClickableObject> head;
    TouchLock headLock;
    OwnSound start, humming;
};
DESCRIBE(KTCHospitalXray, leftBut, rightBut, xrayscreen, rhead, rbackground, sound, holdSound, area)
    .ContentOnly({"area"});

// The bed of the X-ray machine. It shows the patient's bones and the broken one, which is always the same for the same
// patient. A hint tells which plaster helps.
class KTCHospitalXrayBed : public KTBehaviour {
    COMPONENT(KTCHospitalXrayBed, KTBehaviour)
    RGameObject image;      // children: bones of man, woman, teenager, child, baby; below each the possible breaks
    RComponent background;  // tinted while a patient lies there
    RComponent rspawner_hand, rspawner_leg;  // spawners of plaster
    RGameObject displayHand, displayLeg;     // the hints
    RGameObject gui, buttons;                // seen, and two that can be pressed, while a patient lies there
    Ref<GameObject> blanket;
    int breakPoint = 0;  // the broken bone of the last patient; 0 and 1: an arm, 2 and 3: a leg

    void WhenLoaded() override {
        socket = Within<KTSocket>();
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::ShowPatient);
        Listen(socket->OnRemovedObject, &Self::ShowPatient);
        Listen(socket->OnGrownBack, &Self::ShowPatient);
        spawnerHand = rspawner_hand.GetTarget<KTClickSpawner>();
        spawnerLeg = rspawner_leg.GetTarget<KTClickSpawner>();
        for (auto& spawner : {spawnerHand, spawnerLeg}) {
            if (!spawner) continue;
            Listen(spawner->OnRanOutOfItems, &Self::SetBreakPoint);
            Listen(spawner->OnHaveItemsAgain, &Self::SetBreakPoint);
        }
        ShowPatient();
    }

  private:
    static constexpr Color kCalm{0.336f, 0.713f, 0.494f, 1};
    static constexpr int kBreakPoints = 4;

    static int NumberOfBones(const KTECharacterController* patient) {
        switch (patient->bodyType) {
            case CharacterBodyType::Adult: return patient->gender == CharacterGender::Female ? 1 : 0;
            case CharacterBodyType::Teenager: return 2;
            case CharacterBodyType::Child: return 3;
            default: return 4;
        }
    }

    void ShowBones(const KTECharacterController* patient) {
        auto* bones = image.Target()->transform;
        int number = patient ? std::min(NumberOfBones(patient), bones->ChildCount() - 1) : -1;
        ShowOnlyChild(bones, number);
        if (number < 0) return;
        auto* breaks = bones->Child(number);  // further children, like a frame, stay as they are
        for (int i = 0; i < std::min(kBreakPoints, breaks->ChildCount()); ++i)
            breaks->Child(i)->gameObject->SetActive(i == breakPoint);
    }

    void ShowPatient() {
        auto lyingThing = socket->FirstPresent();
        auto patient = GetFrom<KTECharacterController>(lyingThing);
        if (patient) patient->removeShampooPS();
        if (patient) breakPoint = std::abs(lyingThing->IdentifierID() % 10) % kBreakPoints;
        if (image.IsAssigned()) ShowBones(patient.get());
        SetShown(gui, bool(patient));
        SetShown(blanket, bool(patient));
        if (buttons.IsAssigned())
            if (auto pair = buttons.Target()->AllWithin<KTClickableObject>(); pair.size() == 2)
                for (auto* button : pair) button->SetColliders(bool(patient));
        if (auto picture = background.GetTarget<SpriteRenderer>()) picture->SetColor(patient ? kCalm : kWhite);
        SetBreakPoint();
    }

    void SetBreakPoint() {
        int hands = spawnerHand ? spawnerHand->AvailItemsCount() : 0;
        int legs = spawnerLeg ? spawnerLeg->AvailItemsCount() : 0;
        bool isHand = (breakPoint <= 1 && hands > 0) || legs < 1;
        SetShown(displayHand, isHand);
        SetShown(displayLeg, !isHand);
    }

    Ref<KTSocket> socket;
    Ref<KTClickSpawner> spawnerHand, spawnerLeg;
};
DESCRIBE(KTCHospitalXrayBed, image, background, rspawner_hand, rspawner_leg, displayHand, displayLeg, gui, buttons,
         blanket);

// A region on the apron or at the hint. Plaster that is let go there goes onto the patient in the bed, because the feet
// can't be seen.
class PlasterPlace : public KTResponse {
    COMPONENT(PlasterPlace, KTResponse)
    Ref<KTSocket> bed;

    bool Refuses(KTDraggableObject*) override { return !LimbSocket(); }
    void OnReceivedObject(KTDraggableObject* plaster) override {
        auto limb = LimbSocket();
        Socket()->Remove(plaster);
        if (!limb || !limb->Receive(plaster)) plaster->BeginDrop();
    }

  private:
    Ref<KTSocket> LimbSocket() {
        auto lyingThing = bed->FirstPresent();
        auto patient = GetFrom<KTECharacterController>(lyingThing);
        if (!patient) return nullptr;
        auto& body = patient->socketData;
        return Socket()->HasTag(KTTagsDefinitions::DefaultSocketTags::CharShoes) ? body.shoes : body.gloveLeft;
    }
};
DESCRIBE(PlasterPlace, bed).NotSaved();

// A light box for X-ray films. It lights those films on it whose KTEDataHolder has the box's id in ints.
class KTCHospitalDisplay : public KTBehaviour {
    COMPONENT(KTCHospitalDisplay, KTBehaviour)
    RGameObject backScreen;  // covers the box while it is dark
    Ref<AudioClip> soundOn, soundOff;
    int id = 0;
    bool isOn = false;
    bool staysAsLeft = false;                    // after a restart; begins lit when content hides backScreen
    Color colorBase{0.184f, 0.184f, 0.184f, 1};  // of films while the box is dark

    void WhenLoaded() override {
        socket = Within<KTSocket>();
        click = Within<KTClickableObject>();
        if (!socket || !click) return;
        Listen(socket->OnReceivedObject, &Self::HandleRecieve);
        Listen(socket->OnRemovedObject, &Self::HandleRemove);
        click->SetLocalPosition({});
        click->SetColliders(true);
        Listen(click->OnPointerUp, &Self::HandleClick);
        if (staysAsLeft && backScreen.IsAssigned()) isOn = !backScreen.Target()->ActiveSelf();
        SetSocketLights();
    }

  private:
    static constexpr float kPress = 0.4f;  // seconds

    void SetSocketLights() {
        SetShown(backScreen, !isOn);
        for (auto& film : socket->DraggablesList()) SetFilmLit(film, isOn);
    }

    void SetFilmLit(KTDraggableObject* film, bool on) const {
        auto data = film->Get<KTEDataHolder>();
        if (data && data->ints == id) film->Sprites()->MainSprite()->SetColor(on ? kWhite : colorBase);
    }

    void HandleRecieve(KTDraggableObject* film) { SetFilmLit(film, isOn); }
    void HandleRemove(KTDraggableObject* film) { SetFilmLit(film, false); }
    void HandleClick() {
        click->LockFor(kPress);
        Tween::PunchPosition(click, {0, -0.15f, 0}, kPress);
        After(kPress / 2, &Self::HandlePressed);
        switching.Begin(this, kPress, &Self::ChangeLight);
    }

    void HandlePressed() { click->PlaySoundHere(isOn ? soundOff : soundOn); }
    void ChangeLight() {
        isOn = !isOn;
        SetSocketLights();
    }

    Ref<KTSocket> socket;
    Ref<KTClickableObject> click;
    TimedWork switching;
};
DESCRIBE(KTCHospitalDisplay, backScreen, soundOn, soundOff, id, isOn, staysAsLeft, colorBase)
    .ContentOnly({"isOn", "staysAsLeft", "colorBase"});

// A place to lie. A person who is laid there loses things that are fastened to them, like clips in the hair.
class KTCRemoveShifter : public KTResponse {
    COMPONENT(KTCRemoveShifter, KTResponse)
    bool removeHiden = false;

    void OnReceivedObject(KTDraggableObject* person) override {
        for (auto* clip :
             person->gameObject->AllWithin<KTEDraggableShifter>(removeHiden ? Inactive::Include : Inactive::Skip)) {
            auto thing = clip->Get<KTDraggableObject>();
            if (!thing) continue;
            thing->SetActive(true);
            if (auto socket = thing->CurrentSocketParent())
                socket->Discard(thing);
            else
                LetFallInRoom(thing);
        }
    }

  private:
    void LetFallInRoom(const Ref<KTDraggableObject>& thing) {
        auto room = Above<KTRoom>();
        KTUtilities::SetParent(thing, room && room->SaveHierarchy ? room->SaveHierarchy->transform : nullptr);
        thing->SetLocalRotation(thing->defaultRotation);
        thing->BeginDrop();
    }
};
DESCRIBE_WITH_UNUSED(KTCRemoveShifter, UNUSED_FIELD(bool, onlyHide), removeHiden);

}  // namespace
