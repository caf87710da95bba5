/*
 * Turns a drive over the field into digging, sowing and watering, and adds a bed that is dug by
 * taps and a sprinkler. The tractor remembers what hangs on its hitch and acts on pointer and
 * socket events accordingly: entering a bed sows, staying over it plows, and holding the pointer
 * waters. Seeders do their own sowing, while the tractor itself does the work of plow and sprayer.
 * It plows and waters beds with a KTESeedHole, which the sprinkler waters too. The tapped bed
 * keeps its own state and lets the packet seeder know through its socket's limit whether it is
 * dug.
 */
#include <set>

#include "behaviours/garden/seed_hole.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "engine/object/unused_fields.h"
#include "locations/farm/seeders.h"

// The tractor, which works the field with the tool that it pulls.
namespace {

// While a finger drives the tractor over the beds, its tool works there: a plow digs, a seeder sows, a sprayer waters.
class KTCFarmHouseTractor : public KTInteractive {
    COMPONENT(KTCFarmHouseTractor, KTInteractive)
    Vector2 wateringPoint;    // where the sprayer pours, seen from the tractor
    KTSocketTag plantSocket;  // of the beds
    Ref<AudioClip> fillSound;
    Effect instpart;  // of the sprayer
    Ref<GameObject> plowingParticle;
    Ref<AudioClip> plowNozzle, waterNozzle, seedNozzle;  // of the tools, when they are attached
    Ref<AudioClip> tractorLoop, soundWhenPlowing;
    float plowOnSocketDelay = 0.5f;  // seconds over a bed until it is plowed
    Effect smokePart;

    Vector2 WateringPoint() const { return WorldPosition() + wateringPoint; }

    void Start() override {
        engine = LoopSound(tractorLoop, 0.6f);
        pouring = LoopSound(fillSound);
        hitch = Within<KTSocket>();
        Listen(hitch->OnReceivedObject, &Self::HandleAttached);
        Listen(hitch->OnRemovedObject, &Self::HandleDetached);
    }

    // The tool isn't a described field, so after a load it is looked up again in the hitch.
    // HandleAttached sets it for tools that come later.
    void WhenLoaded() override { tool = hitch->FirstChild(); }

    void OnPointerDown(Vector2) override {
        engine.Play();
        smokePart.Play();
        // A new drive may work each bed again, so a second drive with the plow closes what the
        // first one opened.
        plowedBeds.clear();
        SetPreview(true);
    }

    void OnPointerUp(Vector2) override {
        engine.Stop();
        smokePart.Stop();
        SetWatering(false);
        SetPreview(false);
    }

    void OnPointerHold(Vector2) override {
        if (!IsSprayer(tool)) return;
        auto* bed = BedAt(WateringPoint());
        // Sound and spray run only while the pouring point is over a bed, and stop between beds
        // although the finger still holds.
        SetWatering(bed);
        if (bed) bed->Grow();
    }

    void OnOverSocketEnter(KTSocket* socket) override {
        // The bag seeder sows in whatever bed is entered and checks for itself whether it can. The
        // packet seeder does so only if it sows by itself.
        if (auto sower = GetFrom<KTCNewSeeder>(tool)) sower->AddPlant(socket);
        if (auto sower = GetFrom<KTCSeeder>(tool); sower && sower->sowsByItself) sower->AddPlant(socket);
    }

    void OnOverSocketExit(KTSocket*) override {
        // Ends the lock that KTCSeeder::AddPlant set, so that the next bed can be sown.
        if (auto sower = GetFrom<KTCSeeder>(tool)) sower->SetPlanting(false);
    }

    void OnOverSocketHold(KTSocket* socket) override {
        auto bed = socket->Get<KTESeedHole>();
        // These checks come before the hold time is taken, so a bed that is already done doesn't
        // use it up.
        if (!bed || !IsPlow(tool) || plowedBeds.contains(bed.get())) return;
        if (!TakeHoldTime(Draggable(), plowOnSocketDelay)) return;
        plowedBeds.insert(bed.get());  // only once during a drive
        if (plowingParticle) Instantiate(plowingParticle, nullptr)->transform->SetPosition(socket->WorldPosition3());
        PlaySound(soundWhenPlowing);
        // Plowing toggles the bed. Without plowedBeds, a tractor that stands still would open and
        // close the same bed again and again.
        if (bed->isPlowed)
            bed->UnPlow();
        else
            bed->Plow();
    }

  private:
    // Plow and sprayer are recognized by the names of their objects, so these must match exactly.
    // No tool counts as neither.
    static bool IsPlow(const Ref<KTDraggableObject>& tool) { return tool && tool->GetName() == "Plow"; }
    static bool IsSprayer(const Ref<KTDraggableObject>& tool) { return tool && tool->GetName() == "water_spray"; }

    void HandleAttached(KTDraggableObject* attached) {
        // The tool must be set before SetAttached, which reaches the seeder through it.
        tool = attached;
        if (attached->Get<KTCNewSeeder>() || attached->Get<KTCSeeder>())
            PlaySound(seedNozzle);
        else if (IsPlow(attached))
            PlaySound(plowNozzle);
        else if (IsSprayer(attached))
            PlaySound(waterNozzle);
        SetAttached(true);
    }

    void HandleDetached() {
        SetWatering(false);
        SetPreview(false);
        SetAttached(false);
        // Cleared last, because the calls above still need the tool to hide its preview and to
        // tell it that it is detached.
        tool = nullptr;
    }

    void SetAttached(bool on) {
        if (auto sower = GetFrom<KTCNewSeeder>(tool)) sower->attached = on;
        if (auto sower = GetFrom<KTCSeeder>(tool)) sower->attached = on;
    }

    // Follows the same rule as OnOverSocketEnter: a packet seeder that doesn't sow by itself is
    // left to content.
    void SetPreview(bool on) {
        if (auto sower = GetFrom<KTCNewSeeder>(tool)) sower->PreviewPlants(on);
        if (auto sower = GetFrom<KTCSeeder>(tool); sower && sower->sowsByItself) sower->PreviewPlants(on);
    }

    // Goes through the list of sockets and stops at the first one with the right tag under the
    // place. If that one has no KTESeedHole the result is null, even if another socket overlaps
    // it.
    KTESeedHole* BedAt(Vector2 place) const {
        for (auto* socket : KTSocket::sockets) {
            if (socket->socketTag == plantSocket.socketTag && socket->Collider()->Contains(place))
                return socket->Within<KTESeedHole>().get();
        }
        return nullptr;
    }

    void SetWatering(bool on) {
        // OnPointerHold calls this repeatedly, so sound and effect are touched only when the state
        // changes.
        if (on == isWatering) return;
        isWatering = on;
        pouring.PlayOrStop(on);
        instpart.PlayOrStop(on);
    }

    Ref<KTSocket> hitch;
    Ref<KTDraggableObject> tool;
    // The pointers serve only for comparison and are not followed, so a bed that disappears during
    // a drive does no harm here.
    std::set<const KTESeedHole*> plowedBeds;  // during this drive
    OwnSound engine, pouring;
    bool isWatering = false;
};
DESCRIBE_WITH_UNUSED(KTCFarmHouseTractor, wateringPoint, plantSocket, fillSound, instpart, plowingParticle, plowNozzle,
                     waterNozzle, seedNozzle, UNUSED_FIELD(Ref<AudioClip>, startTractor), tractorLoop, soundWhenPlowing,
                     UNUSED_FIELD(bool, soundIsPlaying), plowOnSocketDelay, smokePart);

// A bed for packets of seeds. A tap digs a hole, and the next tap fills it.
class KTCFarmHouseSeedArea : public KTBehaviour {
    COMPONENT(KTCFarmHouseSeedArea, KTBehaviour)
    bool isPlowed = false;
    Ref<KTClickableObject> clickable;
    Ref<AudioClip> digHoleSound;

    void Start() override {
        bed = Get<KTSocket>();
        // The picture of the undug earth has to be on the first child, so the order of the
        // children matters.
        dirt = transform->Child(0)->gameObject->Get<SpriteRenderer>();
        if (clickable) Listen(clickable->OnPointerDown, &Self::HandleTap);
    }

    // Any one of three signs makes the bed a dug one: the flag, hidden earth, or a sprout that
    // already grows there. SetPlowed then brings flag, limit and picture into line.
    void WhenLoaded() override { SetPlowed(isPlowed || !dirt->Enabled() || bed->Within<KTESprout>()); }

    void Plow() { SetPlowed(true); }
    void UnPlow() {
        SetPlowed(false);
        if (auto dead = bed->Within<KTESprout>()) dead->DestroyMe();
    }

  private:
    void HandleTap() {
        auto sprout = bed->Within<KTESprout>();
        // A living sprout protects its bed from taps. A dead one is removed together with the
        // hole, and an empty hole is closed.
        if (isPlowed && sprout && !sprout->isDead) return;
        if (isPlowed)
            UnPlow();
        else
            Plow();
        PlaySound(digHoleSound);
    }

    void SetPlowed(bool plowed) {
        isPlowed = plowed;
        // With a limit of 0 the bed takes nothing, and KTCSeeder::AddPlant refuses it too.
        bed->maxAcceptedItems = plowed ? 3 : 0;
        dirt->SetEnabled(!plowed);
    }

    Ref<KTSocket> bed;
    Ref<SpriteRenderer> dirt;
};
DESCRIBE(KTCFarmHouseSeedArea, isPlowed, clickable, digHoleSound).NotSaved();
METHODS(KTCFarmHouseSeedArea, Plow, UnPlow);

// A sprinkler. After a tap it waters all beds around it for five seconds.
class KTCFarmHouseWaterSpray : public KTBehaviour {
    COMPONENT(KTCFarmHouseWaterSpray, KTBehaviour)
    Effect leftParticle, rightParticle;
    Ref<Transform> seedAreas;
    List<Ref<KTSocket>> seedAreaSockets;  // the beds; those below seedAreas are added
    Ref<AudioClip> loopSound;
    bool isOn = false;

    void Start() override {
        hiss = LoopSound(loopSound);
        // Starts switched off whatever isOn was before, since the timers of an earlier run are not
        // there to end it.
        Switch(false);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap);
    }

    void WhenLoaded() override {
        // Entries that are empty or have no KTESeedHole go first. Then the beds below seedAreas
        // are added, without doubles.
        std::erase_if(seedAreaSockets, [](auto& socket) { return !GetFrom<KTESeedHole>(socket); });
        if (seedAreas)
            for (auto* bed : seedAreas->gameObject->AllWithin<KTESeedHole>())
                if (auto socket = bed->Get<KTSocket>(); socket && !IsListed(seedAreaSockets, socket))
                    seedAreaSockets.push_back(socket);
    }

  private:
    static constexpr float kRun = 5, kStep = 0.05f, kFar = 3;  // seconds; units

    void HandleTap() { Switch(!isOn); }
    void Stop() { Switch(false); }
    void Switch(bool on) {
        isOn = on;
        leftParticle.PlayOrStop(on);
        rightParticle.PlayOrStop(on);
        hiss.PlayOrStop(on);
        // Both timers are cancelled on each switch. Otherwise, after on at 0 s, off at 1 s and on
        // again at 2 s, the first Stop would come at 5 s and end the second run after 3 seconds
        // instead of 5.
        CancelAfter(&Self::WaterBeds);
        CancelAfter(&Self::Stop);
        if (!on) return;
        Every(0, kStep, &Self::WaterBeds);
        After(kRun, &Self::Stop);
    }

    void WaterBeds() {
        for (auto& socket : seedAreaSockets) {
            auto bed = GetFrom<KTESeedHole>(socket);
            // The distance is measured anew at each step, about 20 times a second, so it follows a
            // bed or sprinkler that moves. A bed at exactly 3 units gets no water.
            if (bed && Distance(bed->WorldPosition(), WorldPosition()) < kFar) bed->Grow();
        }
    }

    OwnSound hiss;
};
DESCRIBE_WITH_UNUSED(KTCFarmHouseWaterSpray, leftParticle, rightParticle, UNUSED_FIELD(KTSocketTag, seedArea),
                     seedAreas, seedAreaSockets, loopSound, isOn);

}  // namespace
