#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/touch_lock.h"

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
        for (auto& end : ends) end.LetIn();
        Move();
    }

  protected:
    Seesaw() = default;
    virtual void setupSockets() = 0;
    // At each end only one seat can be taken at a time. takes: whether this seat accepts riders at all.
    void AddSeat(bool right, const Ref<KTSocket>& seat, bool takes) {
        if (!seat) return;
        ends[right].seats.push_back(seat);
        const float size = std::abs(seat->transform->LossyScale().x);
        if (std::abs(size - 1) > 0.05f)  // in older saves some seats make their riders larger or smaller
            seat->transform->SetLocalScale(seat->transform->LocalScale() * (1 / size));
        if (!takes) seat->maxAcceptedItems = 0;
    }

    void Welcome() {
        for (auto& end : ends) end.LetIn();
        Move();
        PlaySoundHere(soundOnReceive);
    }

    void SayGoodbye(Object*, KTDraggableObject* rider) {
        for (auto& end : ends) end.LetIn();
        Move();
        rider->SetLocalRotation(0);
    }

  private:
    static constexpr float kTilt = 10;  // degrees

    struct End {
        std::vector<Ref<KTSocket>> seats;
        TouchLock lock;

        bool Rider() const {
            return std::any_of(seats.begin(), seats.end(), [](auto& seat) { return seat->Count() > 0; });
        }

        void LetIn() {
            lock.Open();
            if (!Rider()) return;
            for (auto& seat : seats)
                if (seat->Count() == 0) lock.Close(seat->Collider());
        }
    };

    void Move() {
        StopAllRoutines();
        bool left = ends[0].Rider();
        bool right = ends[1].Rider();
        StartRoutine(left && right ? Rock() : Turn(left ? kTilt : right ? -kTilt : 0));
    }

    Routine Turn(float angle) {
        float from = LocalRotation();
        co_await Over(1, [=, this](float part) {
            float now = LerpAngle(from, angle, part);
            SetLocalRotation(now);
            for (auto& end : ends)
                for (auto& seat : end.seats) seat->SetLocalRotation(-now);
        });
    }

    Routine Rock() {
        for (float side = std::lround(DeltaAngle(0, LocalRotation())) == -std::lround(kTilt) ? kTilt : -kTilt;;
             side = -side) {
            co_await Turn(side);
            PlaySoundHere(soundOnSwing);
        }
    }

    End ends[2];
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
        for (bool right : {false, true}) {
            auto& side = right ? rightSide : leftSide;
            AddSeat(right, side.petSock, acceptPets);
            AddSeat(right, side.charSock, acceptChars);
            if (side.petSock) Listen(side.petSock->OnReceivedObject, &Self::PetHandleReceived);
            if (side.charSock) Listen(side.charSock->OnReceivedObject, &Self::CharHandleReceived);
            for (auto& seat : {side.petSock, side.charSock})
                if (seat) Listen(seat->OnRemovedObject, &Self::SayGoodbye);
        }
    }

    virtual void PetHandleReceived(Object*, KTDraggableObject*) { Welcome(); }
    virtual void CharHandleReceived(Object*, KTDraggableObject*) { Welcome(); }
};
DESCRIBE(KTCPetstoreTovermak::CharAndPetSocket, petSock, charSock);
DESCRIBE(KTCPetstoreTovermak, acceptChars, acceptPets, leftSide, rightSide, isPlaying, soundOnReceive, soundOnSwing);

// A seesaw for some kinds of pets. Other pets fall off.
class KTCPetstoreLimitedTovermak : public KTCPetstoreTovermak {
    COMPONENT(KTCPetstoreLimitedTovermak, KTCPetstoreTovermak)
    std::vector<KTEPetController::PetBodyType> acceptedPetTypes;

  protected:
    void PetHandleReceived(Object* seat, KTDraggableObject* rider) override {
        auto pet = rider->Get<KTEPetController>();
        if (pet && IsListed(acceptedPetTypes, pet->bodyType))
            Super::PetHandleReceived(seat, rider);
        else
            As<KTSocket>(seat)->Discard(rider);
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
        for (bool right : {false, true}) {
            auto& seat = (right ? rightSide : leftSide).charSock;
            if (!seat) continue;
            AddSeat(right, seat, acceptChars);
            Listen(seat->OnReceivedObject, &Self::CharHandleReceived);
            Listen(seat->OnRemovedObject, &Self::SayGoodbye);
        }
    }

    virtual void CharHandleReceived(Object*, KTDraggableObject*) { Welcome(); }
};
DESCRIBE(KTCSeeSaw::CharAndPetSocket, charSock);
DESCRIBE(KTCSeeSaw, acceptChars, acceptPets, leftSide, rightSide, isPlaying, soundOnReceive, soundOnSwing)
.NotSaved();

}  // namespace
