#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/basics/touch_lock.h"

namespace {

// The base of seesaws: a beam with seats at both ends. It tips to the side of a single rider, and rocks with two
// riders. The seats stay level, so that nobody slides off.
class Seesaw : public KTBehaviour {
    COMPONENT(Seesaw, KTBehaviour)
    bool acceptChars = true, acceptPets = true;
    bool isPlaying = false;  // unused, but saved rooms have it
    Ref<AudioClip> soundOnReceive, soundOnSwing;

    void WhenLoaded() override {
        for (auto& end : ends) end.seats.clear();
        setupSockets();
        for (auto& end : ends) end.LockFreeSeats();
        if (IsRidden() && !moving) MoveBeam();  // an empty one may rest on one side
    }

    void BeforeSave() override {
        if (moving && !IsRidden()) SetTilt(0);
    }

  protected:
    enum Side { Left, Right };
    Seesaw() = default;
    virtual void setupSockets() = 0;
    // At each end only one seat can be taken at a time. takes: whether this seat accepts riders at all.
    void AddSeat(Side side, const Ref<KTSocket>& seat, bool takes) {
        if (!seat) return;
        ends[side].seats.push_back(seat);
        float size = std::abs(seat->transform->LossyScale().x);
        if (std::abs(size - 1) > 0.05f)  // in older saves some seats make their riders larger or smaller
            seat->transform->SetLocalScale(seat->transform->LocalScale() * (1 / size));
        if (!takes) seat->maxAcceptedItems = 0;
    }

    void HandleRiderCame() {
        for (auto& end : ends) end.LockFreeSeats();
        MoveBeam();
        PlaySoundHere(soundOnReceive);
    }

    void HandleRiderLeft(Object* seat, KTDraggableObject* rider) {
        for (auto& end : ends) {
            if (IsListed(end.seats, seat))
                for (auto& freeSeat : end.seats) MakeTouchable(freeSeat);
            end.LockFreeSeats();
        }
        MoveBeam();
        rider->SetLocalRotation(0);
    }

  private:
    static constexpr float kTilt = 10;  // degrees

    struct End {
        List<Ref<KTSocket>> seats;
        TouchLock lock;

        bool HasRider() const {
            return std::ranges::any_of(seats, [](auto& seat) { return seat->Count() > 0; });
        }

        void LockFreeSeats() {  // beside a rider
            lock.Open();
            if (!HasRider()) return;
            for (auto& seat : seats)
                if (seat->Count() == 0) lock.Close(seat->Collider());
        }
    };

    bool IsRidden() const { return ends[Left].HasRider() || ends[Right].HasRider(); }
    void MoveBeam() {
        moving.Stop();
        bool isLeftTaken = ends[Left].HasRider();
        bool isRightTaken = ends[Right].HasRider();
        if (isLeftTaken && isRightTaken)
            moving = StartRoutine(Rock());
        else
            moving = StartRoutine(TurnTo(isLeftTaken ? kTilt : isRightTaken ? -kTilt : 0));
    }

    Routine TurnTo(float target) {
        float start = LocalRotation();
        co_await Over(1, [=, this](float part) { SetTilt(LerpAngle(start, target, part)); });
    }

    void SetTilt(float angle) {
        SetLocalRotation(angle);
        for (auto& end : ends)
            for (auto& seat : end.seats) seat->SetLocalRotation(-angle);
    }

    Routine Rock() {
        bool isRightDown = std::lround(DeltaAngle(0, LocalRotation())) == -std::lround(kTilt);
        for (float target = isRightDown ? kTilt : -kTilt;; target = -target) {
            co_await TurnTo(target);
            PlaySoundHere(soundOnSwing);
        }
    }

    End ends[2];
    RoutineHandle moving;
};
DESCRIBE(Seesaw);

// A seesaw that has a seat for a pet and a seat for a person at each end.
class KTCPetstoreTovermak : public Seesaw {
    COMPONENT(KTCPetstoreTovermak, Seesaw)
    struct CharAndPetSocket {
        RECORD(CharAndPetSocket)
        Ref<KTSocket> petSock, charSock;
    };
    CharAndPetSocket leftSide, rightSide;

  protected:
    void setupSockets() override {
        for (Side side : {Left, Right}) {
            auto& [petSeat, personSeat] = side == Right ? rightSide : leftSide;
            AddSeat(side, petSeat, acceptPets);
            AddSeat(side, personSeat, acceptChars);
            if (petSeat) Listen(petSeat->OnReceivedObject, &Self::PetHandleReceived);
            if (personSeat) Listen(personSeat->OnReceivedObject, &Self::CharHandleReceived);
            for (auto& seat : {petSeat, personSeat})
                if (seat) Listen(seat->OnRemovedObject, &Self::HandleRiderLeft);
        }
    }

    virtual void PetHandleReceived(KTDraggableObject*) { HandleRiderCame(); }
    virtual void CharHandleReceived(KTDraggableObject*) { HandleRiderCame(); }
};
DESCRIBE(KTCPetstoreTovermak::CharAndPetSocket, petSock, charSock);
DESCRIBE(KTCPetstoreTovermak, acceptChars, acceptPets, leftSide, rightSide, isPlaying, soundOnReceive, soundOnSwing);

// A seesaw for some kinds of pets. Other pets fall off.
class KTCPetstoreLimitedTovermak : public KTCPetstoreTovermak {
    COMPONENT(KTCPetstoreLimitedTovermak, KTCPetstoreTovermak)
    List<KTEPetController::PetBodyType> acceptedPetTypes;

  protected:
    void PetHandleReceived(KTDraggableObject* rider) override {
        auto pet = rider->Get<KTEPetController>();
        if (pet && IsListed(acceptedPetTypes, pet->bodyType))
            Super::PetHandleReceived(rider);
        else
            rider->CurrentSocketParent()->Discard(rider);
    }
};
DESCRIBE(KTCPetstoreLimitedTovermak, acceptedPetTypes);

// A seesaw that has one seat at each end.
class KTCSeeSaw : public Seesaw {
    COMPONENT(KTCSeeSaw, Seesaw)
    struct CharAndPetSocket {
        RECORD(CharAndPetSocket)
        Ref<KTSocket> charSock;
    };
    CharAndPetSocket leftSide, rightSide;

  protected:
    void setupSockets() override {
        for (Side side : {Left, Right}) {
            auto& seat = (side == Right ? rightSide : leftSide).charSock;
            if (!seat) continue;
            AddSeat(side, seat, acceptChars);
            Listen(seat->OnReceivedObject, &Self::CharHandleReceived);
            Listen(seat->OnRemovedObject, &Self::HandleRiderLeft);
        }
    }

    virtual void CharHandleReceived(KTDraggableObject*) { HandleRiderCame(); }
};
DESCRIBE(KTCSeeSaw::CharAndPetSocket, charSock);
DESCRIBE(KTCSeeSaw, acceptChars, acceptPets, leftSide, rightSide, isPlaying, soundOnReceive, soundOnSwing).NotSaved();

}  // namespace
