/*
 * Lights a picture and plays a sound for whatever the held probe is over. On loading, the probes
 * go into one socket at their places of rest and their pointer events are connected. A press locks
 * the other probes, a hold over a socket picks the screen from the probe's number and the socket's
 * tag, and a release darkens the screens and sends the probe home. These handlers share one lock,
 * which opens again when the flight ends.
 */
#include "behaviours/characters/character.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/basics/touch_lock.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "locations/hospital/pregnancy.h"

namespace {

// A machine with three probes, which a finger holds to people. One hears the heart, one shows the inside of head, chest
// and belly, and one finds out whether a person expects a baby. A probe that is let go flies back.
class KTCHospitalMonitorMachine : public KTBehaviour {
    COMPONENT(KTCHospitalMonitorMachine, KTBehaviour)
    RComponent monitor1, monitor2, monitor3;       // the probes, in the order of Probe
    Ref<Transform> pos1, pos2, pos3;               // places of the probes at rest
    RGameObject R_screen1;                         // the heart
    RGameObject R_screen2, R_screen21, R_screen3;  // chest, head, belly
    RGameObject R_screen4, R_screen5;              // no baby, a baby
    Ref<AudioClip> heartSound, beepSound, babySound, noiseSound;

    void Start() override {
        heart = LoopSound(heartSound);
        baby = LoopSound(babySound);
        noise = LoopSound(noiseSound, 0.4f);
    }

    void WhenLoaded() override {
        holder = Within<KTSocket>();
        // A missing probe keeps its place as null, so an index still matches Probe and HomeOf.
        probes = {monitor1.GetTarget<KTDraggableObject>(), monitor2.GetTarget<KTDraggableObject>(),
                  monitor3.GetTarget<KTDraggableObject>()};
        for (auto& probe : probes) {
            if (!probe) continue;
            probe->lockPosition = false;
            Listen(probe->OnPointerDown, &Self::HandleDown);
            Listen(probe->OnOverSocketHold, &Self::HandleHold);
            Listen(probe->OnOverSocketExit, &Self::HandleExit);
            Listen(probe->OnPointerUp, &Self::HandleUp);
        }
        PutProbesBack();
    }

  private:
    static constexpr float kFlight = 0.18f;  // seconds
    static constexpr float kWaist = -0.5f;   // y of the waist, relative to the middle of the clothes
    static constexpr int kOrder = 200, kLockedOrder = 15;
    using Screen = const RGameObject*;  // null: all are dark
    enum Probe { HeartProbe, InsideProbe, BabyProbe };

    // Brings the machine to rest at once, without a flight. The lock opens first, because a flight
    // that is stopped here may not reach HandleBack. A probe that reports IsMoving stays where it
    // is.
    void PutProbesBack() {
        otherProbes.Open();
        ShowScreen(nullptr);
        for (int i = 0; i < 3; ++i) {
            if (auto& probe = probes[i]; probe && !probe->IsMoving()) {
                Tween::Stop(probe);
                SettleProbe(i);
                if (auto* home = HomeOf(i)) probe->SetWorldPosition(home->Position());
            }
        }
    }

    // Receive gets a tag copied from the holder, so the probe arrives under the holder's own tag.
    // The final position is left to the callers, which set it afterwards.
    void SettleProbe(int number) {
        auto& probe = probes[number];
        probe->StopFalling();
        if (holder && probe->CurrentSocketParent() != holder) {
            KTSocketTag tag;
            tag.socketTag = holder->socketTag;
            holder->Receive(probe, &tag, KTSocket::Entrance::Silent);
        }
        probe->Physics()->SetKinematic(true);
        probe->UpdateSorting(kOrder, SpriteLayer::S_INTERACTIVE);
    }

    Transform* HomeOf(int number) const {
        Transform* const homes[] = {pos1, pos2, pos3};
        return homes[number];
    }

    // Gives 0 to 2 for a probe in the array and 3 for anything else, so the sender must be one
    // that WhenLoaded connected.
    int NumberOf(const Object* probe) const {
        return int(std::find(probes.begin(), probes.end(), probe) - probes.begin());
    }

    void HandleDown(Object* sender) {
        for (auto& probe : probes) {
            if (!probe || probe == sender) continue;
            otherProbes.CloseAll(probe);
            probe->SetSortingOrder(kLockedOrder);
        }
    }

    void HandleHold(Object* sender, KTSocket* socket) { ShowScreen(ScreenFor(NumberOf(sender), socket)); }
    void HandleExit() { ShowScreen(nullptr); }
    void HandleUp(Object* sender) {
        ShowScreen(nullptr);
        int number = NumberOf(sender);
        // Settling may move the probe to the holder. Its place is kept and restored, so that the
        // flight starts where the finger let go.
        auto position = probes[number]->WorldPosition();
        SettleProbe(number);
        probes[number]->SetWorldPosition(position);
        // The released probe joins those locked by HandleDown, so none can be grabbed during the
        // flight.
        otherProbes.CloseAll(probes[number]);
        if (auto* home = HomeOf(number))
            Tween::MoveTo(probes[number], TweenGoal(Vector2(home->Position())), kFlight).Then(this, &Self::HandleBack);
        else
            HandleBack();
    }

    void HandleBack() {
        otherProbes.Open();
        for (auto& probe : probes) {
            MakeTouchable(probe);
            if (probe) probe->SetSortingOrder(kOrder);
        }
    }

    Screen ScreenFor(int probe, KTSocket* socket) const {
        using Tag = KTTagsDefinitions::DefaultSocketTags;
        if (probe == InsideProbe && socket->socketTag.IsEqual(Tag::CharHat)) return &R_screen21;
        if (!socket->socketTag.IsEqual(Tag::CharOutfit)) return nullptr;
        if (probe == HeartProbe) return &R_screen1;
        if (probe == InsideProbe) {
            // With the socket at y 2.0, a probe at 1.2 gives -0.8 and shows the belly, while one
            // at 1.6 gives -0.4 and shows the chest.
            bool isBelowWaist = probes[InsideProbe]->WorldPosition().y - socket->WorldPosition().y < kWaist;
            return isBelowWaist ? &R_screen3 : &R_screen2;
        }
        auto clothes = socket->FirstChild();
        // Without clothes the screen stays dark, but clothes without a state machine count as no
        // baby, since IsPregnant is false for null.
        if (!clothes) return nullptr;
        return IsPregnant(clothes->Get<StateMachineFSM>()) ? &R_screen5 : &R_screen4;
    }

    void ShowScreen(Screen screen) {
        // A repeated hold over the same part ends here, or the beep would sound again. Null goes
        // on even if nothing was shown, so the call on loading does darken the pictures.
        if (screen == shown && screen) return;
        shown = screen;
        for (auto* picture : {&R_screen1, &R_screen2, &R_screen21, &R_screen3, &R_screen4, &R_screen5})
            SetShown(*picture, false);
        if (screen) {  // last, because content may use one picture for several of them
            SetShown(*screen, true);
            PlaySound(beepSound, 0.5f);
        }
        // This compares fields, not pictures, so the right loop plays even when two fields share a
        // picture. Chest, head and belly have just the beep.
        heart.SetPlaying(screen == &R_screen1);
        noise.SetPlaying(screen == &R_screen4);
        baby.SetPlaying(screen == &R_screen5);
    }

    Ref<KTSocket> holder;
    std::array<Ref<KTDraggableObject>, 3> probes;
    Screen shown = nullptr;
    TouchLock otherProbes;  // closed until the held one is back
    OwnSound heart, baby, noise;
};
DESCRIBE(KTCHospitalMonitorMachine, monitor1, monitor2, monitor3, pos1, pos2, pos3, R_screen1, R_screen2, R_screen21,
         R_screen3, R_screen4, R_screen5, heartSound, beepSound, babySound, noiseSound);

}  // namespace
