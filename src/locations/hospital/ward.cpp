#include "behaviours/animation/frame_animation.h"
#include "behaviours/animation/sprite_animation.h"
#include "behaviours/characters/character.h"
#include "behaviours/containers/covers.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/beckon.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/receive_below.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/objects/pool.h"
#include "core/script.h"
#include "engine/draw/line.h"
#include "engine/machine/state_machine.h"
#include "engine/object/unused_fields.h"
#include "engine/ui/image.h"

// The beds of patients, and the things around them.
namespace {

// A drip stand, for bags whose KTEDataHolder has a colour. While a patient lies in the bed, the bag gets emptier: its
// state machine counts "current" up to "max", and has a picture for each step in "states". A bag that was thrown away
// comes back full.
class KTCHospitalSetIV : public KTBehaviour {
    COMPONENT(KTCHospitalSetIV, KTBehaviour)
    Ref<KTSocket> bedSocket, ivSocket;
    RGameObject ivline;         // the line of the drip; its parent is shown and moved below the bag
    float waitTime = 4;         // seconds for each step
    bool canBeChanged = false;  // fingers can take a used bag while it doesn't drip
    bool waitsUnseen = false;   // it drips only while somebody sees it

    void Start() override {
        if (ivSocket) KTPoolManager::Instance()->StartListenToDestroy(this, &Self::HandleDestroyed);
    }

    void WhenLoaded() override {
        if (!bedSocket || !ivSocket) return;
        ivSocket->draggableIgnoreInterogations.Add(this, &Self::IgnoreSocket);
        Listen(ivSocket->OnDiscardObject, &Self::HandleDiscard);
        for (auto& socket : {bedSocket, ivSocket}) {
            Listen(socket->OnReceivedObject, &Self::HandleChanged);
            Listen(socket->OnRemovedObject, &Self::HandleChanged);
            Listen(socket->OnGrownBack, &Self::HandleChanged);
        }
        ScopedBool quiet(isQuiet, true);
        if (!flowing || !bedSocket->FirstPresent()) HandleChanged();
    }

    void UnsetLine() { SetLine(nullptr); }

  private:
    bool IgnoreSocket(KTDraggableObject* bag) {
        auto data = bag->Get<KTEDataHolder>();
        return !data || data->colors.a == 0;
    }

    void HandleChanged() {
        StopAllRoutines();
        bagLock.Open();
        auto bag = ivSocket->FirstPresent();
        bool drips = bag && bedSocket->FirstPresent();
        SetLine(drips ? bag : nullptr);
        auto steps = GetFrom<StateMachineFSM>(bag);
        bool isUsed = steps && steps->Get<FsmInt>("current") > 0;
        bool isFree = canBeChanged && (!drips || IsEmpty(bag));
        if (isUsed && !isFree) bagLock.Close(bag->Physics()->DraggableCollider());
        if (drips) flowing = StartRoutine(YFlow(bag));
    }

    void SetLine(const Ref<KTDraggableObject>& bag) {
        auto line = ivline.IsAssigned() ? ivline.Target()->Within<LineRenderer>(Inactive::Include) : nullptr;
        if (!line || !line->transform->Parent()) return;
        auto lineParent = line->transform->Parent();
        lineParent->gameObject->SetActive(bool(bag));
        auto data = GetFrom<KTEDataHolder>(bag);
        if (!data) return;
        auto color = IsEmpty(bag) ? kClear : data->colors;
        line->SetColors(color, color);
        lineParent->SetPosition({bag->WorldPosition().x, lineParent->Position().y, lineParent->Position().z});
    }

    static bool IsEmpty(const Ref<KTDraggableObject>& bag) {
        auto steps = bag->Get<StateMachineFSM>();
        return steps && steps->Get<FsmInt>("max") > 0 && steps->Get<FsmInt>("current") >= steps->Get<FsmInt>("max");
    }

    static void ShowState(KTDraggableObject* bag, int number) {
        auto* states = bag->Get<StateMachineFSM>()->Find<FsmArray>("states");
        if (!states || number >= int(states->objectReferences.size())) return;
        auto& state = states->objectReferences[number];
        auto* look = As<GameObject>(state);
        bag->Sprites()->MainSprite()->SetSprite(look ? look->Get<SpriteRenderer>()->GetSprite()
                                                     : Ref<Sprite>(As<Sprite>(state)));
    }

    Routine YFlow(Ref<KTDraggableObject> bag) {
        auto steps = bag->Get<StateMachineFSM>();
        auto* states = steps ? steps->Find<FsmArray>("states") : nullptr;
        if (!states || int(states->objectReferences.size()) != steps->Get<FsmInt>("max")) co_return;
        bool isNewHere = !isQuiet;  // after a restart the bag looks as it was left
        if (isNewHere && !IsEmpty(bag)) ShowState(bag, steps->Get<FsmInt>("current"));
        while (steps->Get<FsmInt>("current") < steps->Get<FsmInt>("max")) {
            co_await Seconds(waitTime);
            if (waitsUnseen && !IsRoomShown()) continue;
            int current = steps->Get<FsmInt>("current");
            ShowState(bag, current);
            steps->Set<FsmInt>("current", current + 1);
            if (!bagLock) bagLock.Close(bag->Physics()->DraggableCollider());
        }
        if (canBeChanged) bagLock.Open();
        SetLine(bag);
    }

    void HandleDiscard(KTDraggableObject* bag) { bag->DestroyMe(); }
    bool HandleDestroyed(KTBehaviour* thing) {
        auto bag = thing->Get<KTDraggableObject>();
        auto steps = bag && bag->ContainsSocketTag(ivSocket->socketTag) ? bag->Get<StateMachineFSM>() : nullptr;
        if (!steps) return true;
        steps->Set<FsmInt>("current", 0);
        ShowState(bag, 0);
        return true;
    }

    TouchLock bagLock;  // no finger can take a bag that has begun to drip
    RoutineHandle flowing;
};
DESCRIBE_WITH_UNUSED(KTCHospitalSetIV, bedSocket, ivSocket, UNUSED_FIELD(RGameObject, partObj), ivline, waitTime,
                     canBeChanged, waitsUnseen)
    .ContentOnly({"canBeChanged", "waitsUnseen"});
METHODS(KTCHospitalSetIV, SetLine, UnsetLine);

// A bed with a back that goes up and down. Its two buttons are below its pictures. The first button works only with a
// patient in the bed. While the back is up, things can stand on the blanket.
class KTCHospitalMedicalBed : public KTBehaviour {
    COMPONENT(KTCHospitalMedicalBed, KTBehaviour)
    Ref<KTSocket> bedSocket;
    RGameObject blanket, blanket_folded;  // seen with a patient, and without one; the first child of blanket turns
    RGameObject bed;                      // the pictures, from down to up; may be missing
    Ref<AudioClip> sound;
    Ref<Transform> colliders;              // the surfaces on the blanket
    bool rotateRight = false;              // the patient's head is on the right
    float lift = -0.24f, blanketLift = 0;  // heights of the patient and the blanket while the back is up

    void WhenLoaded() override {
        if (!bedSocket) return;
        Listen(bedSocket->OnReceivedObject, &Self::SettleBed);
        Listen(bedSocket->OnRemovedObject, &Self::HandleRemove);
        Listen(bedSocket->OnGrownBack, &Self::SettleBed);
        anim = GetFrom<FrameAnimation>(bed.Target());
        if (anim) ListenToBack();
        FreePatient();
        SettleBed();
    }

    // The bed does all of this by itself.
    void SetBlanket(bool isSpread) {
        SetShown(blanket, isSpread);
        SetShown(blanket_folded, !isSpread);
    }

    void ColliderEnable(bool on) {
        if (!colliders) return;
        for (auto* surface : colliders->gameObject->AllOwn<KTPlacementCollider>()) SetSolid(surface, on);
    }

    void Rotate() { SetTilted(bool(bedSocket->FirstPresent())); }
    void RotateZero() { SetTilted(false); }

  private:
    void ListenToBack() {
        Listen(anim->onEndAnimReached, &Self::HandleArrived);
        Listen(anim->onStartAnimReached, &Self::HandleArrived);
        auto buttons = anim->gameObject->AllWithin<KTClickableObject>(Inactive::Include);
        std::erase(buttons, anim->Get<KTClickableObject>().get());  // a frame that answers taps itself is no button
        if (buttons.size() > 0) Listen(buttons[0]->OnPointerDown, &Self::HandleClickClosed);
        if (buttons.size() > 1) Listen(buttons[1]->OnPointerDown, &Self::HandleClickOpen);
    }

    static constexpr float kTilt = -22, kBlanketTilt = -15.5f;  // degrees

    bool IsUp() const { return anim && !anim->isPlaying && anim->IsAtEnd(); }
    void SettleBed() {
        auto patient = bedSocket->FirstPresent();
        SetBlanket(bool(patient));
        SetTilted(patient && IsUp());
        bool isPerson = bool(GetFrom<KTECharacterController>(patient));  // pets lie there as in any bed
        if (isPerson) patient->SetLocalRotation(rotateRight ? 270 : 90);
    }

    void SetTilted(bool isRaised) {
        TiltBlanket(isRaised);
        bedSocket->SetLocalRotation(isRaised ? kTilt : 0);
        bedSocket->SetLocalPositionY(isRaised ? lift : 0);
        ColliderEnable(isRaised);
    }

    void TiltBlanket(bool isRaised) {
        if (!blanket.IsAssigned() || !blanket.Target()->transform->ChildCount()) return;
        auto* cover = blanket.Target()->transform->Child(0);
        cover->SetLocalEuler({0, 0, isRaised ? kBlanketTilt : 0});
        if (blanketLift != 0) PlaceAt(cover, OnlyY(isRaised ? blanketLift : 0));
    }

    void FreePatient() {
        MakeTouchable(bedSocket);
        MakeTouchable(bedSocket->FirstPresent());
    }

    void HandleArrived() {
        bedLock.Open();
        FreePatient();
        After(0, &Self::SettleBed);
    }

    void HandleClickClosed() {
        if (bedSocket->FirstPresent())
            MoveHeadrest();
        else if (blanket_folded.IsAssigned())
            Beckon(blanket_folded.Target());
    }

    void HandleClickOpen() {
        MoveHeadrest();
        SettleBed();  // level at once; after the first button only when the back has arrived
    }

    void MoveHeadrest() {
        if (anim->isPlaying) return;
        bedLock.CloseAll(bedSocket);
        PlaySoundHere(sound);
        anim->PlayAnimation();
    }

    void HandleRemove() {
        if (IsUp()) MoveHeadrest();
        SettleBed();
    }

    Ref<FrameAnimation> anim;
    TouchLock bedLock;
};
DESCRIBE_WITH_UNUSED(KTCHospitalMedicalBed, bedSocket, blanket, blanket_folded, bed, UNUSED_FIELD(bool, isOn), sound,
                     colliders, rotateRight, lift, blanketLift)
    .ContentOnly({"lift", "blanketLift"});
METHODS(KTCHospitalMedicalBed, SetBlanket, ColliderEnable, Rotate, RotateZero);

// A monitor. While it is on, it draws the heartbeat of the patient in a bed.
class KTCHospitalMonitor : public SwitchedProp {
    COMPONENT(KTCHospitalMonitor, SwitchedProp)
    RComponent R_socket;   // the bed
    Ref<AudioClip> sound;  // a beep
    bool mute = false;

    void Start() override {
        pressed = Within<KTClickableObject>();
        screen = Within<KTESpriteAnimation>();
        whileOn.sound = LoopSound(sound);
        SetMute(mute);
        isOn = screen && screen->playFromStart;
        Super::Start();
    }

    void WhenLoaded() override {
        if (auto bed = Bed()) Listen(bed->OnRemovedObject, &Self::HandleRemove);
    }

    void Switch(bool on) override {
        Super::Switch(on);
        if (!screen) return;
        if (auto& picture = screen->spriteRenderer) picture->SetEnabled(on);
        if (on)
            screen->PlayAnimation();
        else
            screen->StopAnimation();
    }

    void StopAnim() { Switch(false); }
    void PlaySound() { whileOn.sound.SetPlaying(true); }
    void StopSound() { whileOn.sound.Stop(); }
    void SetMute(bool on) {
        mute = on;
        whileOn.sound.SetVolume(on ? 0 : 1);
    }

  protected:
    void HandleTap() override {
        bool isRunning = screen ? screen->IsPlaying() : isOn;  // a screen may stop by itself
        Switch(!isRunning && Bed() && Bed()->FirstPresent());
    }

  private:
    Ref<KTSocket> Bed() const { return R_socket.GetTarget<KTSocket>(); }
    void HandleRemove() { Switch(false); }
    Ref<KTESpriteAnimation> screen;
};
DESCRIBE_WITH_UNUSED(KTCHospitalMonitor, R_socket, UNUSED_FIELD(Ref<GameObject>, button), sound, mute);
METHODS(KTCHospitalMonitor, SetMute, StopAnim, PlaySound, StopSound);

// A radio. It plays while its last picture is seen.
class KTCHospitalRadio : public KTBehaviour {
    COMPONENT(KTCHospitalRadio, KTBehaviour)
    Ref<AudioClip> sound;
    Ref<Transform> onSprite;  // this picture; may be missing

    void Start() override { music = LoopSound(sound); }
    void WhenLoaded() override {
        auto anim = Get<FrameAnimation>();
        if (anim) {
            Listen(anim->onStartAnimReached, &Self::HandleStart);
            Listen(anim->onEndAnimReached, &Self::HandleEnd);
        }
        SetSound(onSprite ? onSprite->gameObject->ActiveInHierarchy() : anim && anim->IsAtEnd());
    }

  private:
    void HandleStart() { SetSound(false); }
    void HandleEnd() { SetSound(true); }
    void SetSound(bool on) { music.SetPlaying(on); }
    OwnSound music;
};
DESCRIBE(KTCHospitalRadio, sound, onSprite).NotSaved();
METHODS(KTCHospitalRadio, SetSound);

// Turns a thing in a socket by the angle that its tag for this socket says, and by some more degrees.
void StraightenInSocket(KTDraggableObject* thing, const KTSocket& socket, float extraDegrees = 0) {
    if (auto* tag = thing->ContainsSocketTag(socket.socketTag)) thing->SetLocalRotation(tag->rotate + extraDegrees);
}

// A socket. Things that are in it at the start lie there as they do on the floor.
class KTCPutChildInSocket : public KTResponse {
    COMPONENT(KTCPutChildInSocket, KTResponse)
    void WhenLoaded() override {
        if (!Socket()) return;
        ReceiveAllBelow(Socket());
        for (auto& thing : Socket()->DraggablesList()) StraightenInSocket(thing, *Socket(), thing->defaultRotation);
    }
};
DESCRIBE_WITH_UNUSED(KTCPutChildInSocket, UNUSED_FIELD(bool, rotZero));

// Things of some kinds hang straight again after a restart.
class KTCFixLoadRotate : public KTResponse {
    COMPONENT(KTCFixLoadRotate, KTResponse)
    List<int> ids;  // the kinds, as in the field ints of their KTEDataHolder

    void WhenLoaded() override { Postpone(0.5f, &Self::StraightenAll); }

  private:
    void StraightenAll() {
        if (!Socket()) return;
        for (auto& thing : Socket()->DraggablesList()) {
            auto data = thing->Get<KTEDataHolder>();
            if (!data || !IsListed(ids, data->ints) || !thing->ContainsSocketTag(Socket()->socketTag)) continue;
            StraightenInSocket(thing, *Socket());
            thing->Sprites()->SetLocalRotation(thing->defaultRotation);
        }
    }
};
DESCRIBE(KTCFixLoadRotate, ids);

// A microphone that does nothing. Only saved rooms need the class.
class KTCMicrophone : public KTInteractive {
    COMPONENT(KTCMicrophone, KTInteractive)
};
DESCRIBE_WITH_UNUSED(KTCMicrophone, UNUSED_FIELD(Ref<GameObject>, used), UNUSED_FIELD(Ref<GameObject>, unused),
                     UNUSED_FIELD(Ref<Image>, progress), UNUSED_FIELD(float, recordingTime, 5))
    .NotInContent("only kept, for saved rooms");

}  // namespace
