#include "behaviours/animation/frame_animation.h"
#include "core/objects/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/object/kept.h"

// A toy train. It leaves to the right on the upper track, drives back on the lower one, and comes to its platform from
// the left.
namespace {

const char* const kLocomotive = "train_1";

// The lever of the train, with the barriers and lamps as children. The ends of the tracks are siblings of the train.
// A tap does nothing without a locomotive. Every save puts the train and its passengers back to the platform.
class KTCTrain : public KTInteractive {
    COMPONENT(KTCTrain, KTInteractive)
    std::vector<Vector2> listOfPos;  // of the locomotive, then of its wagons, relative to the train
    RComponent rSocket;              // the train: all that it holds moves with it
    Ref<GameObject> swich;
    Ref<AudioClip> sound;

    void Start() override { puffing = LoopSound(sound); }
    void WhenLoaded() override {
        Listen(Train()->OnReceivedObject, &Self::Order);
        Listen(Train()->OnRemovedObject, &Self::Order);
        Order();
    }

    void BeforeSave() override {
        if (!going) return;
        going.Stop();
        isOn = false;
        Tween::Stop(swich);
        swich->transform->SetLocalEuler({0, 0, kOff});
        Place({}, 1);
        for (auto* side : {"Right", "Left"})
            for (auto* signal : {"BarierControler", "LampControler"}) PutAtStart(Below(signal, side));
        Rest();
    }

    void RoomShown(bool shown) override {  // from another room, people can call passengers to the menu strip
        locked.Open();
        if (shown && going) locked.CloseAll(Train());
    }

    void OnPointerDown(Object*, Vector2) override {
        if (!Locomotive()) return;
        isOn = !isOn;
        Tween::RotateTo(swich, isOn ? -kOff : kOff, 0.1f).Local().Ease(Ease::Linear);
        if (isOn && !going) going = StartRoutine(Go());
    }

  private:
    static constexpr float kOff = 60;  // degrees of the lever

    Ref<KTSocket> Train() const { return rSocket.GetTarget<KTSocket>(); }
    Ref<KTDraggableObject> Locomotive() const {
        for (auto& part : Train()->DraggablesList())
            if (part->GetName() == kLocomotive) return part;
        return nullptr;
    }

    void Order() {
        size_t next = 1;
        for (auto& part : Train()->DraggablesList()) {
            size_t place = part->GetName() == kLocomotive ? 0 : next++;
            if (place < listOfPos.size()) part->SetLocalPosition(listOfPos[place]);
        }
    }

    void Place(Vector2 place, float direction) {
        Train()->SetLocalPosition(place);
        Train()->SetScale({direction, 1});
    }

    Vector2 End(const char* name) const { return Train()->transform->Parent()->FindChild(name)->LocalPosition(); }

    Routine Go() {
        locked.CloseAll(Train());  // nobody gets on or off
        for (auto& wagon : Train()->DraggablesList())
            if (auto seat = wagon->Below<KTSocket>()) {
                Unlisten(seat->OnRemovedObject, &Self::LetGo);
                Listen(seat->OnRemovedObject, &Self::LetGo);
            }
        puffing.Play();
        while (isOn) {
            co_await Drive({}, End("Upper right"), "Right", 1);
            co_await Drive(End("Lower right"), End("Lower left"), nullptr, -1);
            co_await Drive(End("Upper left"), {}, "Left", 1);
        }
        Rest();
    }

    // Unlocks a passenger who has left the train through the menu strip.
    void LetGo() {
        if (!locked) return;
        locked.Open();
        locked.CloseAll(Train());
    }

    void Rest() {
        puffing.Stop();
        locked.Open();
    }

    // Moves the train, and switches the barrier and the lamp of that side. side is null where there are none.
    Routine Drive(Vector2 from, Vector2 to, const char* side, float direction) {
        constexpr float kSpeed = 5;  // units a second
        Signal(side, true);
        co_await Over(Distance(from, to) / kSpeed, [=, this](float part) { Place(Lerp(from, to, part), direction); });
        Signal(side, false);
    }

    void Signal(const char* side, bool on) {
        if (!side) return;
        Below("BarierControler", side)->PlayTheAnimation();
        auto lamp = Below("LampControler", side);
        if (on) {
            lamp->PlayTheAnimation();
            return;
        }
        lamp->StopAnimation();
        lamp->ResetAnimation();
    }

    Ref<KTEObjectAnimation> Below(std::string name, const char* side) const {
        return transform->FindChild(name + side)->Get<KTEObjectAnimation>();
    }

    bool isOn = false;
    RoutineHandle going;
    TouchLock locked;
    OwnSound puffing;
};
DESCRIBE_WITH_KEPT(KTCTrain, listOfPos, KEPT(std::vector<Ref<KTDraggableObject>>, listOfVagons), rSocket, swich, sound);

// A place beside the track. A locomotive that is put there joins the train.
class KTCDaycareTrainPos : public KTResponse {
    COMPONENT(KTCDaycareTrainPos, KTResponse)
    Ref<GameObject> trainsocket;

    bool Refuses(KTDraggableObject* thing) override { return thing->GetName() != kLocomotive; }
    void OnReceivedObject(Object*, KTDraggableObject* locomotive) override {
        Socket()->Remove(locomotive);
        if (!trainsocket->Get<KTSocket>()->Receive(locomotive)) locomotive->BeginDrop();
    }
};
DESCRIBE(KTCDaycareTrainPos, trainsocket)
.NotSaved();

// A socket over the whole train. A wagon that is dropped anywhere on it joins the train. It ignores everything else.
class Coupling : public KTResponse {
    COMPONENT(Coupling, KTResponse)
    Ref<KTSocket> train;

    bool Refuses(KTDraggableObject* thing) override { return !thing->ContainsSocketTag(train->socketTag); }
    void OnReceivedObject(Object*, KTDraggableObject* wagon) override {
        Socket()->Remove(wagon);
        if (!train->Receive(wagon)) wagon->BeginDrop();
    }
};
DESCRIBE(Coupling, train)
.NotSaved();

}  // namespace
