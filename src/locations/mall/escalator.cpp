#include "behaviours/characters/away.h"
#include "behaviours/sounds/object_sound.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/free_place.h"
#include "core/objects/camera_manager.h"
#include "core/objects/room_navigator.h"

namespace {

// One end of an escalator.
struct Room {
    RECORD(Room)
    RoomInformations room;
    Ref<Transform> start;     // where a step waits, and where a ride from the other floor ends
    Ref<Transform> teleport;  // where a step disappears from sight
    RComponent rNavigator;    // leads to the other floor
};
DESCRIBE(Room, room, start, teleport, rNavigator);

// An escalator. People who are put onto a step ride to the other floor, and the camera follows them. Either one
// escalator has the places of both ends: then its steps wait on the floor where the player is. It stands outside of
// Things, because a room's file keeps no places of other rooms. Or each floor has its own half of the escalator: a half
// knows its own end, but of the other end only the room.
class KTCMallEscalator : public KTBehaviour {
    COMPONENT(KTCMallEscalator, KTBehaviour)
    List<Ref<KTSocket>> sockets;                   // the steps
    int sortingOrderBot = 0, sortingOrderTop = 0;  // of the steps, on each floor
    float speed = 0.015f;                          // part of a floor's way in a frame, of which there are 30 a second
    float moveAwayX = 0;                           // how far people walk away from the step at the end
    Room bottom, top;
    List<Ref<KTCMallSoundManager>> soundManagers;

    void WhenLoaded() override {
        std::erase(sockets, nullptr);
        for (auto& step : sockets) {
            Listen(step->OnReceivedObject, &Self::HandleReceived);
            Listen(step->OnRemovedObject, &Self::HandleRemoved);
        }
        for (auto& sound : soundManagers) PlayOrStop(sound, false);
        auto camera = KTCameraManager::Instance();
        if (IsWhole()) Listen(camera->onRoomChanged, &Self::HandleRoomChanged);
        HandleRoomChanged(camera->CurrentRoom());
    }

    void WhenPaused() override {
        for (auto& ride : std::vector(rides)) LetRiderOff(ride.step);
    }

  private:
    struct Ride {
        Ref<KTSocket> step;
        RoutineHandle routine;
    };

    bool IsWhole() const { return bottom.start && top.start; }
    bool IsUpstairs() const { return IsWhole() ? isPlayerUpstairs : bool(top.start); }
    const Room& Here() const { return IsUpstairs() ? top : bottom; }
    const Room& There() const { return IsUpstairs() ? bottom : top; }
    // The half on the other floor.
    Ref<KTCMallEscalator> OtherHalf() const {
        for (auto* half : GameObject::FindAll<KTCMallEscalator>()) {
            if (half != this && half->Here().room.RoomName == There().room.RoomName &&
                half->There().room.RoomName == Here().room.RoomName)
                return half;
        }
        return nullptr;
    }

    void HandleRoomChanged(const RoomInformations* room) {
        if (room && room->RoomName == top.room.RoomName) isPlayerUpstairs = true;
        if (room && room->RoomName == bottom.room.RoomName) isPlayerUpstairs = false;
        for (auto& step : sockets)
            if (step->Count() == 0) ReturnToStart(step.get());
    }

    void HandleReceived(Object* sender, KTDraggableObject* rider) {
        if (!rider->Get<KTECharacterController>() || isArriving) return;
        auto* step = As<KTSocket>(sender);
        StartRide(step, IsWhole() ? ChangeFloor(step) : LeaveFloor(step));
    }

    void HandleRemoved(Object* step) {
        StopRide(As<KTSocket>(step));
        ReturnToStart(As<KTSocket>(step));
    }

    void StartRide(KTSocket* step, Routine routine) {
        if (rides.empty())
            for (auto& sound : soundManagers) PlayOrStop(sound, true);
        rides.push_back({step, {}});
        auto handle = StartRoutine(std::move(routine));
        for (auto& ride : rides)
            if (ride.step == step) ride.routine = handle;
    }

    void StopRide(const KTSocket* step) {
        for (auto& ride : rides)
            if (ride.step == step) ride.routine.Stop();
        if (std::erase_if(rides, [step](auto& ride) { return ride.step == step; }) && rides.empty())
            for (auto& sound : soundManagers) PlayOrStop(sound, false);
    }

    void ReturnToStart(KTSocket* step) const {
        step->SetWorldPosition(Here().start->Position());
        step->SetSortingOrder(IsUpstairs() ? sortingOrderTop : sortingOrderBot);
    }

    void LetRiderOff(Ref<KTSocket> step) {
        for (auto& rider : step->DraggablesList())
            rider->SetWorldPosition(FreePlace(rider.get(), rider->WorldPosition() + Vector2(moveAwayX, 0), 1.2f));
        StopRide(step.get());
        step->DiscardAll();
        ReturnToStart(step.get());
    }

    Routine MoveStep(Ref<KTSocket> step, Ref<Transform> from, Ref<Transform> to) const {
        co_await Over(1 / (30 * speed), [=](float part) {
            step->SetWorldPosition(Lerp(Vector2(from->Position()), Vector2(to->Position()), part));
        });
    }

    static bool IsRiderAway(const Ref<KTSocket>& step) { return step->Count() > 0 && IsAway(step->FirstChild().get()); }
    // Waits while the rider is in the menu strip: there nobody would see how he gets off.
    static Routine WaitUntilSeen(Ref<KTSocket> step) {
        while (IsRiderAway(step)) co_await NextFrame();
    }

    // The step of a whole escalator brings its rider to the other floor itself.
    Routine ChangeFloor(Ref<KTSocket> step) {
        bool rises = !IsUpstairs();
        auto &from = Here(), &to = There();
        co_await MoveStep(step, from.start, from.teleport);
        auto arrow = from.rNavigator.GetTarget<KTRoomNavigator>();
        if (arrow && isPlayerUpstairs != rises) arrow->ChangeRoom(true, false);
        while (isPlayerUpstairs != rises) co_await NextFrame();  // there nobody would see the rider
        step->SetSortingOrder(rises ? sortingOrderTop : sortingOrderBot);
        co_await YArrive(step, &to);
    }

    Routine LeaveFloor(Ref<KTSocket> step) {
        co_await MoveStep(step, Here().start, Here().teleport);
        auto otherHalf = OtherHalf();
        while (IsRiderAway(step) && !(otherHalf && otherHalf->IsRoomShown())) co_await NextFrame();
        auto rider = step->FirstChild();
        if (IsRiderAway(step))
            rider->Get<KTECharacterController>()->PullOutFromMenu();  // the player is on the other floor already
        bool isWatched = IsRoomShown();
        if (!rider || !otherHalf || !otherHalf->TakeRider(rider)) {
            co_await MoveStep(step, Here().teleport, Here().start);  // no floor or no free step there: back again
            LetRiderOff(step);
            co_return;
        }
        if (auto arrow = Here().rNavigator.GetTarget<KTRoomNavigator>(); arrow && isWatched)
            arrow->ChangeRoom(true, false);
    }

    // False when every step is taken.
    bool TakeRider(KTDraggableObject* rider) {
        for (auto& step : sockets) {
            if (step->Count() > 0) continue;
            rider->CurrentSocketParent()->Remove(rider);
            step->SetWorldPosition(Here().teleport->Position());
            rider->SetWorldPosition(step->WorldPosition());
            isArriving = true;
            bool isOn = step->Receive(rider, KTSocket::Entrance::AtOnce);
            isArriving = false;
            if (isOn) StartRide(step.get(), YArrive(step, &Here()));
            return isOn;
        }
        return false;
    }

    Routine YArrive(Ref<KTSocket> step, const Room* end) {
        constexpr float kStep = 0.66f;  // seconds
        co_await MoveStep(step, end->teleport, end->start);
        co_await WaitUntilSeen(step);
        if (auto rider = step->FirstChild()) {
            Vector2 from = rider->WorldPosition(), to = FreePlace(rider.get(), from + Vector2(moveAwayX, 0), 1.2f);
            co_await Over(kStep, [=](float part) {
                if (!IsAway(rider.get())) rider->SetWorldPosition(Lerp(from, to, part));
            });
        }
        co_await WaitUntilSeen(step);
        step->DiscardAll();
    }

    List<Ride> rides;
    bool isArriving = false;
    bool isPlayerUpstairs = false;
};
DESCRIBE(KTCMallEscalator, sockets, sortingOrderBot, sortingOrderTop, speed, moveAwayX, bottom, top, soundManagers);

}  // namespace
