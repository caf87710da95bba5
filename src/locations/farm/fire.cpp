/*
 * Runs a fireplace, a chopping block and a log bucket, each driven by what its sockets receive or
 * lose. In the fireplace, taps, logs, room changes and a timer all go through one switch that
 * keeps the flames, the sound and the countdown in step. On the block, the log's arrival opens a
 * second socket for the axe; the axe's arrival there starts a timed swing, which ends with the log
 * replaced by spawned pieces and the axe discarded. The bucket derives its pictures from the
 * number of things in its socket.
 */
#include "behaviours/fire/firewood.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/basics/touch_lock.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

// The fireplace, and the wood for it.
namespace {

bool IsAxe(const KTDraggableObject* thing) { return NameContains(thing, "Axe_"); }
bool IsBigLog(const KTDraggableObject* thing) { return NameContains(thing, "Log_big"); }

// An axe has one picture for when it is free, and one for when it is stuck in the block.
void ShowAxe(KTDraggableObject* axe, bool isStuck) {
    // The order of the children matters: 0 is the free axe, 1 the stuck one.
    auto* pictures = axe->Sprites()->transform;
    pictures->Child(0)->gameObject->SetActive(!isStuck);
    pictures->Child(1)->gameObject->SetActive(isStuck);
}

// A fireplace. A tap lights the fire, or puts it out. A log lights it, too, or makes a burning fire larger. While its
// room is shown, the fire goes out after a while.
class KTCFirePlace : public KTBehaviour {
    COMPONENT(KTCFirePlace, KTBehaviour)
    Ref<KTSocket> logSocket;
    List<Effect> partInst;
    // These flare up only when a log lands in a fire that already burns; lighting the fire plays
    // just partInst.
    Effect bigFire, bigFire1;
    Ref<AudioClip> sound;
    bool fireIsOn = false;

    void Start() override { crackling = LoopSound(sound); }
    void WhenLoaded() override {
        Listen(Within<KTClickableObject>()->OnPointerDown, &Self::HandleTap);
        if (logSocket) Listen(logSocket->OnReceivedObject, &Self::HandleReceived);
        // Brings flames, sound and countdown in line with the stored flag.
        SetBurning(fireIsOn);
    }

    void OnRoomShownOrHidden(bool) override { SetBurning(fireIsOn); }  // the time until it goes out begins again

  private:
    static constexpr float kBurning = 120;  // seconds

    void HandleTap() { SetBurning(!fireIsOn); }
    // Anything but a log is thrown out again. A log is used up either way, but when it feeds a
    // burning fire, the countdown isn't restarted.
    void HandleReceived(KTDraggableObject* thing) {
        if (!IsLog(thing)) {
            logSocket->DiscardAll();
            return;
        }
        thing->DestroyMe();
        if (!fireIsOn) {
            SetBurning(true);
            return;
        }
        bigFire.Play();
        bigFire1.Play();
    }

    void SetBurning(bool on) {
        fireIsOn = on;
        crackling.PlayOrStop(on);
        for (auto& flame : partInst) flame.PlayOrStop(on);
        // Without this, an older countdown could end a newer fire. Lit at 0 s, put out at 50 s and
        // lit again at 60 s, it burns until 180 s, not 120 s.
        CancelAfter(&Self::PutOut);
        if (on) {
            After(kBurning, &Self::PutOut);
            return;
        }
        bigFire.Stop();
        bigFire1.Stop();
    }

    void PutOut() {
        // In a hidden room the fire stays lit when the time is up; showing the room starts a new
        // countdown.
        if (IsRoomShown()) SetBurning(false);
    }

    OwnSound crackling;
};
DESCRIBE_WITH_UNUSED(KTCFirePlace, logSocket, UNUSED_FIELD(List<Ref<ParticleSystem>>, particles), partInst, bigFire,
                     bigFire1, sound, fireIsOn);

// A block with a big log on it. When the axe is let go beside this log, it splits the log into three.
class KTCLogAndAxeSocket : public KTBehaviour {
    COMPONENT(KTCLogAndAxeSocket, KTBehaviour)
    Ref<KTSocket> axeSocket, logorAxeSocket;  // the second is for the log, or for the resting axe
    Ref<KTClickSpawner> logSpawner1, logSpawner2, logSpawner3;
    Effect puffPart, splinterPart;
    // An angle, despite the name: the axe's local rotation after it leaves either socket.
    float resetPosForAxe = 0;  // degrees
    Vector2 axePosInLogSock, axePosInAxeSock;
    Ref<AudioClip> chopSound;

    void Awake() override {
        // These checks answer true to refuse a thing.
        if (logorAxeSocket) logorAxeSocket->draggableIgnoreInterogations.Add(this, &Self::RefusesOnBlock);
        if (axeSocket) axeSocket->draggableIgnoreInterogations.Add(this, &Self::RefusesInAxeSocket);
    }

    void Start() override {
        if (axeSocket) {
            Listen(axeSocket->OnDraggableHoldOverMe, &Self::HandleHold);
            Listen(axeSocket->OnReceivedObject, &Self::Swing);
            Listen(axeSocket->OnRemovedObject, &Self::HandleAxeRemoved);
        }
        if (!logorAxeSocket) return;
        Listen(logorAxeSocket->OnReceivedObject, &Self::HandleReceived);
        Listen(logorAxeSocket->OnRemovedObject, &Self::HandleRemoved);
    }

    void WhenLoaded() override {
        auto thing = OnBlock();
        // The axe socket is open only while something other than an axe lies on the block.
        OpenAxeSocket(thing && !IsAxe(thing));
    }

    void BeforeSave() override {
        // Finishes a swing at once, so that the log is split before the room is saved.
        if (auto axe = axeSocket ? axeSocket->FirstChild() : nullptr) DestroyingLog(axe);
    }

    void PlaySound() {
        splinterPart.Play();
        PlaySoundHere(chopSound);
    }

    void PlaySplinterParticle() { splinterPart.Play(); }

  private:
    Ref<KTDraggableObject> OnBlock() const { return logorAxeSocket ? logorAxeSocket->FirstChild() : nullptr; }
    void OpenAxeSocket(bool open) {
        if (axeSocket) axeSocket->Collider()->SetEnabled(open);
    }

    bool RefusesOnBlock(KTDraggableObject* thing) { return !IsAxe(thing) && !IsBigLog(thing); }

    bool RefusesInAxeSocket(KTDraggableObject* thing) {
        auto bigLog = OnBlock();
        // A log that is still growing back can't be chopped yet.
        return !IsAxe(thing) || !bigLog || bigLog->IsGrowingBack();
    }

    void HandleHold(KTDraggableObject* axe) {
        // Holds the axe at the spot from which it will swing.
        if (IsAxe(axe)) axe->SetWorldPosition(axeSocket->WorldPosition() + axePosInAxeSock);
    }

    void HandleReceived(KTDraggableObject* thing) {
        if (!IsAxe(thing)) {
            OpenAxeSocket(true);
            return;
        }
        thing->SetLocalPosition(axePosInLogSock);
        ShowAxe(thing, true);
    }

    void HandleRemoved(KTDraggableObject* thing) {
        if (!IsAxe(thing)) {
            OpenAxeSocket(false);
            return;
        }
        thing->SetLocalRotation(resetPosForAxe);
        ShowAxe(thing, false);
    }

    void Swing(KTDraggableObject* axe) {
        MakeTouchable(OnBlock());  // after the blow
        // The log stays locked during the swing; both the blow and the removal of the axe unlock
        // it.
        logLock.Close(OnBlock());
        axe->SetLocalPosition(axePosInAxeSock);
        StartRoutine(YSwing(axe));
    }

    Routine YSwing(Ref<KTDraggableObject> axe) {
        // The axe can be taken away during either tween, so this is asked again after each wait.
        // An undisturbed blow lands after 0.2 + 1.3 + 0.2 = 1.7 seconds.
        auto isStillThere = [&] { return axe && axeSocket->FirstChild() == axe; };
        co_await Tween::RotateTo(axe, -40, 1.3f).Local().Delay(0.2f).Ease(Ease::InOutSine);
        if (!isStillThere()) co_return;
        co_await Tween::RotateTo(axe, 0, 0.2f).Local().Ease(Ease::InSine);
        if (isStillThere()) DestroyingLog(axe);
    }

    void HandleAxeRemoved(KTDraggableObject* axe) {
        logLock.Open();
        // Stopped before the rotation is reset, or a running tween would go on turning the axe.
        Tween::Stop(axe);
        axe->SetLocalRotation(resetPosForAxe);
    }

    void DestroyingLog(Ref<KTDraggableObject> axe) {
        // When saving cuts a swing short, this keeps the routine from striking a second time.
        StopAllRoutines();
        logLock.Open();
        // With no log on the block, the axe is just discarded.
        if (auto bigLog = OnBlock()) {
            puffPart.Play();
            PlaySound();
            bigLog->DestroyMe();
            for (auto& spawner : {logSpawner1, logSpawner2, logSpawner3})
                if (spawner) spawner->GenerateNewItem();
        }
        axeSocket->Discard(axe);
    }

    TouchLock logLock;
};
DESCRIBE(KTCLogAndAxeSocket, axeSocket, logorAxeSocket, logSpawner1, logSpawner2, logSpawner3, puffPart, splinterPart,
         resetPosForAxe, axePosInLogSock, axePosInAxeSock, chopSound);
METHODS(KTCLogAndAxeSocket, PlaySound, PlaySplinterParticle);

// A bucket for logs. It shows one more picture for each log in it.
class KTCLogBucket : public KTBehaviour {
    COMPONENT(KTCLogBucket, KTBehaviour)
    Ref<KTSocket> socket;
    List<Ref<SpriteRenderer>> logSprites;
    int index = 0;  // how many pictures are shown

    void Start() override {
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        Listen(socket->OnRemovedObject, &Self::ShowLogs);
    }

    void WhenLoaded() override { ShowLogs(); }

  private:
    void HandleReceived(KTDraggableObject* thing) {
        if (!IsLog(thing))
            socket->Discard(thing);
        else
            ShowLogs();
    }

    void ShowLogs() {
        // Counted afresh each time, so no error can add up. With 3 pictures, 2 logs show the first
        // two, and 5 logs show all three.
        index = std::min(socket ? socket->Count() : 0, int(logSprites.size()));
        for (int i = 0; i < int(logSprites.size()); ++i)
            if (logSprites[i]) SetPictureShown(logSprites[i]->gameObject, i < index);
    }
};
DESCRIBE(KTCLogBucket, socket, logSprites, index);

}  // namespace
