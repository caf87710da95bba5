#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/town_opening.h"
#include "behaviours/toolkit/turn_part.h"
#include "core/game/game_manager.h"
#include "core/objects/response.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/draw/text_mesh.h"
#include "engine/object/unused_fields.h"

namespace {

// The dentist's scanner: two rods with a head that follows the finger.
class KTCStreetDentistScanner : public KTInteractive {
    COMPONENT(KTCStreetDentistScanner, KTInteractive)
    Ref<Transform> mainRod, shortRod, scanner;
    float mainRodSpeed = 0.2f, shortRodSpeed = 0.2f;  // part of the remaining turn, at each drag
    bool hangs = false;                               // from the ceiling, so no rod ever points upwards

    void Start() override {
        if (!mainRod || !shortRod || !scanner) return SetEnabled(false);
        length1 = Distance(Vector2(mainRod->Position()), Vector2(shortRod->Position()));
        length2 = Distance(Vector2(shortRod->Position()), Vector2(scanner->Position()));
    }

    void OnPointerDown(Vector2 position) override { lastPos = position; }
    void OnPointerHold(Vector2 position) override { lastPos = position; }
    void OnPointerDrag(Vector2 position) override {
        Vector2 direction = (position - lastPos).Normalized();
        if (direction == Vector2()) return;
        Vector2 toFinger = (position - mainRod->Position()).Normalized();
        Vector2 elbow = TurnRod(mainRod, toFinger + direction * length2, mainRodSpeed, length1);
        shortRod->SetPosition({elbow, shortRod->Position().z});
        Vector2 hand = TurnRod(shortRod, direction, shortRodSpeed, length2);
        scanner->SetPosition({hand, scanner->Position().z});
    }

  private:
    // Turns the rod, and returns the new place of its far end.
    Vector2 TurnRod(const Ref<Transform>& rod, Vector2 towards, float speed, float length) const {
        if (hangs) towards.y = std::min(towards.y, -0.2f);
        Vector2 to = Lerp(Vector2(rod->Right()), towards, speed).Normalized();
        rod->SetEuler({0, 0, std::atan2(to.y, to.x) * kDegrees});
        return rod->Position() + to * length;
    }

    float length1 = 0, length2 = 0;
    Vector2 lastPos;
};
DESCRIBE(KTCStreetDentistScanner, mainRod, shortRod, scanner, mainRodSpeed, shortRodSpeed, hangs).NotSaved();

// A lamp on an arm that a finger swivels. A tap switches it.
class KTCStreetDentistLamp : public KTInteractive {
    COMPONENT(KTCStreetDentistLamp, KTInteractive)
    Ref<Transform> lampRod, lamp;
    Ref<GameObject> lights;
    Vector2 angleLimits;       // degrees
    float headAngle = -27.5f;  // degrees of the lamp, however the rod turns
    Ref<AudioClip> lampClickSound;

    void OnPointerDrag(Vector2 position) override {
        isMoving = true;
        if (!lampRod) return;
        Vector2 fromFinger = lampRod->Position() - position;
        float angle = std::atan2(fromFinger.y, fromFinger.x) * kDegrees;
        TurnPart(lampRod, Clamp(angle, angleLimits.x, angleLimits.y));
        if (lamp) lamp->SetEuler({lamp->Euler().x, lamp->Euler().y, headAngle});
    }

    void OnPointerUp(Vector2) override {
        if (!isMoving) {
            if (lights) lights->SetActive(!lights->ActiveSelf());
            PlaySoundHere(lampClickSound);
        }
        isMoving = false;
    }

  private:
    bool isMoving = false;
};
DESCRIBE(KTCStreetDentistLamp, lampRod, lamp, lights, angleLimits, headAngle, lampClickSound).NotSaved();

// Two teeth that move apart while they are pressed, as if they would bite.
class KTCStreetTeethSign : public KTInteractive {
    COMPONENT(KTCStreetTeethSign, KTInteractive)
    Ref<GameObject> leftTooth, rightTooth;
    float enumerateTime = 0.3f;  // seconds
    List<Color> colours;         // the more there are, the faster the teeth move
    Vector3 leftPos, rightPos;   // within the sign, while they are pressed
    Ref<AudioClip> bite;

    void Start() override {
        if (leftTooth) leftOrig = leftTooth->transform->LocalPosition();
        if (rightTooth) rightOrig = rightTooth->transform->LocalPosition();
    }

    void OnPointerDown(Vector2) override { MoveTeeth(leftPos, rightPos); }
    void OnPointerUp(Vector2) override {
        MoveTeeth(leftOrig, rightOrig);
        for (auto& tooth : {leftTooth, rightTooth})
            if (auto picture = GetFrom<SpriteRenderer>(tooth)) picture->SetColor(kWhite);
        PlaySoundHere(bite);
        LockFor(1);
    }

  private:
    void MoveTeeth(Vector3 left, Vector3 right) {
        float seconds = colours.empty() ? enumerateTime : enumerateTime / float(colours.size()) / 2;
        if (leftTooth) Tween::MoveTo(leftTooth, left, seconds).Local().Ease(Ease::InOutSine);
        if (rightTooth) Tween::MoveTo(rightTooth, right, seconds).Local().Ease(Ease::InOutSine);
    }

    Vector3 leftOrig, rightOrig;
};
DESCRIBE(KTCStreetTeethSign, leftTooth, rightTooth, colours, enumerateTime, leftPos, rightPos, bite).NotSaved();

// The X-ray machine. A button shows the next picture. The last picture is the patient's, and appears as soon as
// somebody sits in the chair.
class KTCStreetXRayMachine : public KTBehaviour {
    COMPONENT(KTCStreetXRayMachine, KTBehaviour)
    Ref<KTClickableObject> onBtn, offBtn;
    Ref<GameObject> playBtn;  // seen with the picture of the patient
    RComponent rSitSocket;
    Ref<SpriteRenderer> screen;
    List<Ref<Sprite>> sprites;

    void Start() override {
        if (onBtn) Listen(onBtn->OnPointerUp, &Self::TurnOn);
        if (offBtn) Listen(offBtn->OnPointerUp, &Self::TurnOff);
    }

    void WhenLoaded() override {
        if (auto chair = rSitSocket.GetTarget<KTSocket>()) {
            Listen(chair->OnReceivedObject, &Self::OnPatientSitDown);
            Listen(chair->OnRemovedObject, &Self::OnPatientStandUp);
        }
        if (!opening.IsNow()) return;
        if (HasPatient())
            ShowPicture(LastIndex());
        else
            TurnOff();
    }

  private:
    int LastIndex() const { return int(sprites.size()) - 1; }
    bool HasPatient() const { return GetWithin<KTECharacterController>(rSitSocket.GetTarget<KTSocket>()); }
    void OnPatientSitDown() {
        if (HasPatient()) ShowPicture(LastIndex());
    }

    void OnPatientStandUp() {
        TurnOff();
        index = 0;
    }

    void TurnOn() {
        int pictures = HasPatient() ? LastIndex() + 1 : LastIndex();
        if (pictures > 0) ShowPicture((index + 1) % pictures);
    }

    void TurnOff() {
        SetShown(screen, false);
        SetShown(playBtn, false);
    }

    void ShowPicture(int number) {
        if (!screen || sprites.empty()) return;
        index = number;
        screen->SetSprite(sprites.at(number));
        SetPictureShown(screen->gameObject, true);
        SetShown(playBtn, number == LastIndex());
    }

    int index = 0;
    TownOpening opening;
};
DESCRIBE(KTCStreetXRayMachine, onBtn, offBtn, playBtn, rSitSocket, screen, sprites).NotSaved();

// A step of a stair. People who sit on it look a little smaller, because it is further away.
class KTCStreetWaitingRoomStairSit : public KTResponse {
    COMPONENT(KTCStreetWaitingRoomStairSit, KTResponse)
    float scale = 1;

    void OnReceivedObject(KTDraggableObject* guest) override { guest->SetScale({scale, scale}); }
    void OnRemovedObject(KTDraggableObject* guest) override { guest->SetScale({1, 1}); }
    void WhenLoaded() override { StartRoutine(ScaleGuest()); }

  private:
    Routine ScaleGuest() {  // after people have taken their usual size
        co_await Until([] { return KTGameManager::GameStarted(); });
        co_await FrameEnd();
        co_await NextFrame();
        if (auto guest = Socket()->FirstChild()) guest->SetScale({scale, scale});
    }
};
DESCRIBE(KTCStreetWaitingRoomStairSit, scale);

// The slot of the ticket machine in the waiting room. Each press gives one ticket, with the next number.
class KTCStreetTicketMachineSpawner : public KTBehaviour {
    COMPONENT(KTCStreetTicketMachineSpawner, KTBehaviour)
    RComponent statesAnim, buttonAnim;          // of the machine
    List<Ref<KTDraggableObject>> poolChildren;  // all tickets, the oldest first; if empty, no ticket comes back

    void Start() override {
        SetCollider(false);
        Listen(Get<KTClickSpawner>()->OnDraggableSpawned, &Self::PrintNumber);
    }

    void PrintNumber(KTDraggableObject* ticket) {
        constexpr int kNumbers = 1000;
        for (auto& moving : {statesAnim.GetTarget<KTEObjectAnimation>(), buttonAnim.GetTarget<KTEObjectAnimation>()})
            if (moving) moving->ResetAnimation();
        SetCollider(false);
        index = (index + 1) % kNumbers;
        if (auto text = ticket->Within<TextMesh>(Inactive::Include)) text->SetText(std::to_string(index));
        if (!poolChildren.empty()) KeepOneMore(ticket);
    }

  private:
    // The oldest ticket outside comes back while the last one still waits.
    void KeepOneMore(KTDraggableObject* ticket) {
        std::erase(poolChildren, ticket);
        auto isOutside = [](auto& printed) { return printed && printed->gameObject->ActiveInHierarchy(); };
        auto oldest = std::ranges::find_if(poolChildren, isOutside);
        bool isLast = Get<KTClickSpawner>()->AvailItemsCount() < 2;
        if (isLast && oldest != poolChildren.end()) (*oldest)->After(0, &KTBehaviour::DestroyMe);
        poolChildren.push_back(ticket);
    }

    int index = 0;
};
DESCRIBE(KTCStreetTicketMachineSpawner, statesAnim, buttonAnim, poolChildren);

// The ticket machine. A tap prints a ticket, which hangs in the slot until somebody takes it.
class KTCStreetTicketMachine : public KTInteractive {
    COMPONENT(KTCStreetTicketMachine, KTInteractive)
    Ref<KTEObjectAnimation> button, states;  // of the button that goes down, and of the ticket that comes out
    RComponent ticketSpawner;

    void BeforeSave() override {  // the slot is empty after a restart, so no ticket may be seen there
        for (auto& moving : {button, states}) PutAtStart(moving);
    }

    void OnPointerDown(Vector2) override {
        auto slot = ticketSpawner.GetTarget<Collider2D>();
        if (slot && slot->Enabled()) return;  // a ticket hangs in the slot already
        for (auto& moving : {button, states})
            if (moving) moving->PlayTheAnimation();
        if (slot) slot->SetEnabled(true);
    }
};
DESCRIBE(KTCStreetTicketMachine, button, states, ticketSpawner).NotSaved();

}  // namespace
