#include "behaviours/animation/run_animation.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

// A toy train. It leaves to the right on the upper track, drives back on the lower one, and comes to its platform from
// the left.
namespace {

const char* const kLocomotive = "train_1";

// The lever of the train, with the barriers and lamps as children. A tap does nothing without a locomotive. In a saved
// town, the train and its passengers are at the platform.
class KTCTrain : public KTInteractive {
    COMPONENT(KTCTrain, KTInteractive)
    List<Vector2> listOfPos;  // places of the wagons on the platform, in the world
    RComponent rSocket;       // the train: all that it holds moves with it
    // The parent of the train and of the ends of its tracks. The platform is at its local (0, 0), and listOfPos has
    // places within the train: that of the locomotive, then those of the wagons. Null: the train begins where content
    // has it, the tracks are short, and it never turns round.
    Ref<Transform> tracks;
    Ref<GameObject> swich;
    Ref<AudioClip> sound;

    void Start() override {
        puffing = LoopSound(sound);
        if (!tracks) platformPlace = Train()->LocalPosition();
    }

    void WhenLoaded() override {
        Listen(Train()->OnReceivedObject, &Self::LineUp);
        Listen(Train()->OnRemovedObject, &Self::LineUp);
        LineUp();
    }

    void BeforeSave() override {
        if (!going) return;
        going.Stop();
        isOn = false;
        Tween::Stop(swich);
        if (swich) swich->transform->SetLocalEuler({0, 0, kLeverOff});
        MoveTrain(platformPlace, kToTheRight);
        for (auto* side : {"Right", "Left"})
            for (auto* signal : {kBarrier, kLamp}) PutAtStart(SignalAt(signal, side));
        EndDrive();
    }

    void OnRoomShownOrHidden(bool shown) override {  // from another room, people can call passengers to the menu strip
        locked.Open();
        if (shown && going) locked.CloseAll(Train());
    }

    void OnPointerDown(Vector2) override {
        if (!Locomotive()) return;
        isOn = !isOn;
        if (swich) Tween::RotateTo(swich, isOn ? -kLeverOff : kLeverOff, kThrow).Local().Ease(Ease::Linear);
        if (isOn && !going) going = StartRoutine(DriveRounds());
    }

  private:
    static constexpr float kLeverOff = 60, kThrow = 0.1f;       // degrees of the lever, and seconds that it turns
    static constexpr float kToTheRight = 1, kToTheLeft = -1;    // scale of the train, which faces the way it drives
    static constexpr const char* kBarrier = "BarierControler";  // names of children, before the name of their side
    static constexpr const char* kLamp = "LampControler";

    Ref<KTSocket> Train() const { return rSocket.GetTarget<KTSocket>(); }
    Ref<KTDraggableObject> Locomotive() const {
        for (auto& part : Train()->DraggablesList())
            if (part->GetName() == kLocomotive) return part;
        return nullptr;
    }

    void LineUp() {  // the wagons behind the locomotive
        if (going) return;
        size_t wagons = 0;
        for (auto& part : Train()->DraggablesList()) {
            bool isLocomotive = part->GetName() == kLocomotive;
            if (!isLocomotive) ++wagons;
            if (!tracks && isLocomotive) part->SetLocalPosition({0.6f, 0});
            size_t place = isLocomotive ? 0 : wagons;
            if (!tracks) --place;  // the list has no place for the locomotive
            if (place >= listOfPos.size()) continue;
            part->SetLocalPosition(tracks ? listOfPos[place] : Train()->WorldToLocal(listOfPos[place]));
        }
    }

    void MoveTrain(Vector2 place, float direction) {
        Train()->SetLocalPosition(place);
        if (tracks) Train()->SetScale({direction, 1});
    }

    struct TrackEnd {
        const char* name;
        Vector2 usualFromPlatform;
    };
    static constexpr TrackEnd kUpperRight{"Upper right", {5.7f, 0}}, kLowerRight{"Lower right", {5.7f, -2.75f}},
        kLowerLeft{"Lower left", {-5.9f, -2.75f}}, kUpperLeft{"Upper left", {-5.9f, 0}};

    Vector2 PlaceOf(const TrackEnd& end) const {
        if (!tracks) return platformPlace + end.usualFromPlatform;
        return tracks->FindChild(end.name)->LocalPosition();
    }

    Routine DriveRounds() {
        locked.CloseAll(Train());  // nobody gets on or off
        for (auto& wagon : Train()->DraggablesList()) {
            auto seat = wagon->Within<KTSocket>();
            if (!seat) continue;
            Listen(seat->OnRemovedObject, &Self::UnlockLeavingPassenger);
        }
        co_await Seconds(kThrow);
        puffing.Play();
        while (isOn) {
            co_await Drive(platformPlace, PlaceOf(kUpperRight), "Right", kToTheRight);
            co_await Drive(PlaceOf(kLowerRight), PlaceOf(kLowerLeft), nullptr, kToTheLeft);
            co_await Drive(PlaceOf(kUpperLeft), platformPlace, "Left", kToTheRight);
        }
        EndDrive();
    }

    // Passengers can leave the driving train through the menu strip.
    void UnlockLeavingPassenger() {
        if (!locked) return;
        locked.Open();
        locked.CloseAll(Train());
    }

    void EndDrive() {
        puffing.Stop();
        locked.Open();
        Train()->SetCollider(true);  // content may have it and its wagons switched off until now
        for (auto& part : Train()->DraggablesList()) MakeTouchable(part);
    }

    // Moves the train, and switches the barrier and the lamp of that side. side is null where there are none.
    Routine Drive(Vector2 from, Vector2 to, const char* side, float direction) {
        float speed = tracks ? 5 : 2.3f;  // units a second
        PlaySignal(kBarrier, side);       // it shuts
        PlaySignal(kLamp, side);
        co_await Over(Distance(from, to) / speed,
                      [=, this](float part) { MoveTrain(Lerp(from, to, part), direction); });
        PlaySignal(kBarrier, side);  // it opens
        RunOrReset(SignalAt(kLamp, side), false);
    }

    void PlaySignal(const char* name, const char* side) const {
        if (auto signal = SignalAt(name, side)) signal->PlayTheAnimation();
    }

    Ref<KTEObjectAnimation> SignalAt(std::string name, const char* side) const {
        return side ? GetFrom<KTEObjectAnimation>(transform->FindChild(name + side)) : nullptr;
    }

    bool isOn = false;
    Vector2 platformPlace;  // in the train's parent
    RoutineHandle going;
    TouchLock locked;
    OwnSound puffing;
};
DESCRIBE_WITH_UNUSED(KTCTrain, listOfPos, UNUSED_FIELD(List<Ref<KTDraggableObject>>, listOfVagons), rSocket, swich,
                     sound, tracks)
    .ContentOnly({"tracks"});

// A place beside the track. A locomotive that is put there joins the train.
class KTCDaycareTrainPos : public KTResponse {
    COMPONENT(KTCDaycareTrainPos, KTResponse)
    Ref<GameObject> trainsocket;
    bool keepsWagons = true;  // false: it refuses them

    bool Refuses(KTDraggableObject* thing) override { return !keepsWagons && !IsLocomotive(thing); }
    void OnReceivedObject(KTDraggableObject* thing) override {
        if (!IsLocomotive(thing)) return;
        Socket()->Remove(thing);
        auto train = GetFrom<KTSocket>(trainsocket);
        if (!train || !train->Receive(thing)) thing->BeginDrop();
    }

  private:
    static bool IsLocomotive(const Object* thing) { return thing->GetName() == kLocomotive; }
};
DESCRIBE(KTCDaycareTrainPos, trainsocket, keepsWagons).NotSaved();

// A socket over the whole train. A wagon that is dropped anywhere on it joins the train. It ignores everything else.
class Coupling : public KTResponse {
    COMPONENT(Coupling, KTResponse)
    Ref<KTSocket> train;

    bool Refuses(KTDraggableObject* thing) override { return !thing->ContainsSocketTag(train->socketTag); }
    void OnReceivedObject(KTDraggableObject* wagon) override {
        Socket()->Remove(wagon);
        if (!train->Receive(wagon)) wagon->BeginDrop();
    }
};
DESCRIBE(Coupling, train).NotSaved();

}  // namespace
