#include "behaviours/characters/character.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/work.h"
#include "engine/animate/animator.h"
#include "engine/animate/tween.h"

// Treatments for people who sit down in the spa.
namespace {

// A chair that massages bare feet. It rises for small people. Shoes are hidden while their owner sits in the chair.
class KTCSpaFootMassage : public KTBehaviour {
    COMPONENT(KTCSpaFootMassage, KTBehaviour)
    RGameObject seat;
    Vector3 seatPositions, socketPositions;  // heights: at rest, for teenagers, and for children and babies
    RGameObject onButton, offButton;
    Ref<AudioClip> switchOnSound, switchOffSound, onLoop;
    Ref<KTECharacterController> charInSocket;

    void Start() override { kneading = LoopSound(onLoop, 0.5f); }
    void WhenLoaded() override {
        auto socket = Get<KTSocket>();
        Listen(socket->OnReceivedObject, &Self::Socket_OnReceivedObject);
        Listen(socket->OnRemovedObject, &Self::Socket_OnRemovedObject);
        Listen(socket->OnGuestHidden, &Self::Character_OnBecameInvisible);
        Listen(socket->OnGuestSeen, &Self::Character_OnBecameVisible);
        charInSocket = socket->Within<KTECharacterController>();
        if (charInSocket) StartMassage();
    }

    void BeforeSave() override { SetShoesVisible(true); }

  private:
    void Socket_OnReceivedObject(KTDraggableObject* guest) {
        charInSocket = guest->Get<KTECharacterController>();
        if (!charInSocket) return;
        auto type = charInSocket->bodyType;
        if (type == CharacterBodyType::Teenager) DoTweens(seatPositions.y, socketPositions.y);
        if (type == CharacterBodyType::Child || type == CharacterBodyType::Baby)
            DoTweens(seatPositions.z, socketPositions.z);
        PlaySoundHere(switchOnSound);
        StartMassage();
    }

    void Socket_OnRemovedObject() {
        DoTweens(seatPositions.x, socketPositions.x);
        if (!charInSocket) return;
        SetShoesVisible(true);
        charInSocket = nullptr;
        PlaySoundHere(switchOffSound);
        SetMassaging(false);
    }

    void StartMassage() {
        SetShoesVisible(false);
        SetMassaging(true);
    }

    void SetMassaging(bool on) {
        kneading.SetPlaying(on);
        ShowOnOrOff(on, onButton, offButton);
    }

    void SetShoesVisible(bool on) {
        if (charInSocket && charInSocket->socketData.shoes) charInSocket->socketData.shoes->SetActive(on);
    }

    void DoTweens(float seatHeight, float socketHeight) {
        if (auto chair = seat.Target()) Tween::MoveTo(chair, OnlyY(seatHeight), 0.3f).Local().Ease(Ease::Linear);
        Tween::MoveTo(this, OnlyY(socketHeight), 0.3f).Local().Ease(Ease::Linear);
    }

    void Character_OnBecameInvisible() { SetShoesVisible(true); }
    void Character_OnBecameVisible() { SetShoesVisible(false); }
    OwnSound kneading;
};
DESCRIBE(KTCSpaFootMassage, seat, seatPositions, socketPositions, onButton, offButton, switchOnSound, switchOffSound,
         onLoop, charInSocket);

// A holder for nail polish. When a bottle stands in it and a person sits beside it, it paints the person's nails, but
// never those of babies.
class KTCSpaNailPolisher : public KTBehaviour {
    COMPONENT(KTCSpaNailPolisher, KTBehaviour)
    Ref<KTSocket> rightCharSock;
    Ref<Transform> animParent;  // holds the brush while it paints
    Ref<Animator> anim;
    Ref<AudioClip> sound;
    RComponent particle;

    void WhenLoaded() override {
        auto holder = Get<KTSocket>();
        if (!rightCharSock || !holder) return;
        Listen(holder->OnReceivedObject, &Self::StartPainting);
        Listen(rightCharSock->OnReceivedObject, &Self::StartPainting);
        Listen(rightCharSock->OnRemovedObject, &Self::RightCharSock_OnRemovedObject);
    }

    void WhenPaused() override { painting.Finish(); }

  private:
    // The state that moves the brush to the guest's hand. The names "Kid" and "Adult" are crossed.
    static const char* StateFor(CharacterBodyType type) {
        switch (type) {
            case CharacterBodyType::Adult: return "nailPolisherKid";
            case CharacterBodyType::Teenager: return "nailPolisherTeen";
            default: return "nailPolisherAdult";
        }
    }

    void StartPainting() {
        auto guest = GetWithin<KTECharacterController>(rightCharSock);
        polish = Get<KTSocket>()->FirstPresent();
        if (painting || !polish || !guest || guest->bodyType == CharacterBodyType::Baby) return;
        constexpr int kBrush = 1;  // among the pictures of a bottle
        brush = polish->Sprites()->transform->Child(kBrush);
        brush->SetParent(animParent);
        brush->SetLocalPosition({});
        anim->Play(StateFor(guest->bodyType));
        PlaySoundHere(sound);
        Effect glitter = particle.GetTarget<KTEInstantiateParticleSystem>();
        if (auto data = polish->Get<KTEDataHolder>()) glitter.SetColor(data->colors);
        glitter.PlayAt(guest->socketData.rightHand->WorldPosition());
        painting.Begin(this, 2.5f, &Self::Reset);
        painting.lock.Close(polish->Physics()->DraggableCollider());
    }

    void RightCharSock_OnRemovedObject() { painting.Finish(); }
    void Reset() {
        anim->Play("Default");
        if (!brush || !polish) return;
        MakeTouchable(polish);
        brush->SetParent(polish->Sprites()->transform);
        brush->SetEuler({});
        brush->SetLocalPosition({0, 0.25f, 0});
    }

    Ref<KTDraggableObject> polish;
    Ref<Transform> brush;  // of the polish
    TimedWork painting;
};
DESCRIBE(KTCSpaNailPolisher, rightCharSock, animParent, anim, sound, particle);

// The stove of the sauna. A ladle of water on its stones makes steam, and the thermometer rises. Then it falls slowly.
class KTCSpaSauna : public KTResponse {
    COMPONENT(KTCSpaSauna, KTResponse)
    RGameObject indicator;
    Effect burstPart;
    Ref<AudioClip> burstSound;

    void WhenPaused() override { CoolDown(); }
    void OnDraggableEnterOverMe(KTDraggableObject*, Vector2) override {
        constexpr float kHottest = -110, kStep = 30, kCooling = 2;  // degrees of the needle; kCooling: a second
        LockFor(3);
        burstPart.Play();
        PlaySoundHere(burstSound);
        if (!indicator.IsAssigned()) return;
        temperature = std::max(temperature - kStep, kHottest);
        cooling.Stop();
        cooling = Tween::Value(indicator.Target(), temperature, kColdAngle, (kColdAngle - temperature) / kCooling,
                               [this](float angle) { TurnNeedle(angle); })
                      .Ease(Ease::Linear);
    }

  private:
    static constexpr float kColdAngle = 110;  // degrees, of the needle
    void CoolDown() {
        cooling.Stop();
        TurnNeedle(kColdAngle);
    }

    void TurnNeedle(float angle) {
        temperature = angle;
        if (auto needle = indicator.Target()) needle->transform->SetLocalEuler({0, 0, angle});
    }

    float temperature = kColdAngle;  // the angle of the needle
    Tween cooling;
};
DESCRIBE(KTCSpaSauna, indicator, burstPart, burstSound);

}  // namespace
