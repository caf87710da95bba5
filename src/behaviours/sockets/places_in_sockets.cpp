/*
 * These behaviours decide where and at what angle a received thing sits, and two of them can also
 * limit which things fit. Most correct the thing after the socket has received it, by an angle, an
 * offset or a fixed place; the hook also supplies the position that the socket itself uses. The
 * row of places moves things under its own transforms, so the child count of a place tells whether
 * it is free. The two behaviours for people also treat guests who are already inside.
 */
#include "behaviours/characters/character.h"
#include "core/game/utilities.h"
#include "core/objects/response.h"
#include "core/objects/sensitive_targets.h"
#include "core/script.h"

namespace {

// On a socket: turns the things that it receives. The angle depends on the thing's name.
class KTERotateInSocket : public KTResponse {
    COMPONENT(KTERotateInSocket, KTResponse)
    struct DraggRotate {
        RECORD(DraggRotate)
        std::string containName;
        float rotate = 0;  // degrees
    };
    List<DraggRotate> rotateList;
    bool onlyAcceptList = false;

    void Start() override {
        if (onlyAcceptList) Get<KTSocket>()->draggableIgnoreInterogations.Add(this, &Self::IgnoreDraggable);
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        // A thing that no rule fits keeps its angle.
        if (auto* rule = RuleFor(thing, Letters::AnyCase)) thing->SetLocalRotation(rule->rotate);
    }

  private:
    const DraggRotate* RuleFor(KTDraggableObject* thing, Letters letters) const {
        // The first rule whose text is part of the name wins, so a rule for "cupboard" has to
        // stand before one for "cup".
        for (auto& rule : rotateList)
            if (NameContains(thing, rule.containName, letters)) return &rule;
        return nullptr;
    }

    // Letter case counts here, but not for the angle: a rule "Cup" turns a thing named "cup_red",
    // yet with onlyAcceptList that thing is refused.
    bool IgnoreDraggable(KTDraggableObject* thing) { return !RuleFor(thing, Letters::Exact); }
};
DESCRIBE(KTERotateInSocket::DraggRotate, containName, rotate);
DESCRIBE(KTERotateInSocket, rotateList, onlyAcceptList);

// A hook: things hang from it by the upper edge of their picture.
class HangingPlace : public KTResponse {
    COMPONENT(HangingPlace, KTResponse)
    void Awake() override {
        // Keeps the x that the socket passes in and replaces only the height. It measures the last
        // thing in the list, so it relies on the newcomer being there already.
        Socket()->OvverideDraggableLocalPosition = [this](Vector2 position) {
            return Vector2(position.x, HeightFor(*Socket()->DraggablesList().back()));
        };
    }

    // Some things look different now, as a towel that was folded.
    void OnReceivedObject(KTDraggableObject* thing) override { thing->SetLocalPositionY(HeightFor(*thing)); }

  private:
    static float HeightFor(KTDraggableObject& thing) {
        auto pictures = thing.Sprites();
        // Without pictures there is no edge to hang by, so the height stays as it is.
        if (!pictures) return thing.LocalPosition().y;
        // The way from the upper edge down to the thing's origin, as a negative height. With the
        // origin at 3 and the edge at 5 this gives -2, which at scale 1 brings the edge level with
        // the hook. Both are world heights, so it doesn't matter where the thing is at the moment.
        return thing.WorldPosition().y - KTUtilities::CalculateBoundsFromRenderers(pictures->gameObject).yMax();
    }
};
DESCRIBE(HangingPlace).NotSaved();

// On a socket with a row of places. Things fill it from the beginning, and move up when one of them leaves.
class KTEOrderedSocketPositions : public KTResponse {
    COMPONENT(KTEOrderedSocketPositions, KTResponse)
    List<Ref<Transform>> positions;

    void Start() override {
        // The other methods use the positions without a null check, so empty entries have to go
        // first.
        std::erase(positions, nullptr);
        // A discarded thing leaves a gap too, so it takes the same path as a removed one.
        if (auto socket = Get<KTSocket>()) Listen(socket->OnDiscardObject, &Self::OnRemovedObject);
    }
    void WhenLoaded() override {  // the socket itself only finds its direct children
        for (auto& position : positions) {
            for (auto* thing : position->gameObject->AllWithin<KTDraggableObject>()) {
                // Counts only things directly in a place, not those nested deeper, such as
                // something held by a person there. The second test keeps a thing from being
                // received twice.
                if (thing->transform->Parent() == position && !Socket()->Contains(thing))
                    Socket()->Receive(thing, KTSocket::Entrance::AtOnce);
            }
        }
    }

    void OnReceivedObject(KTDraggableObject* thing) override {
        // Takes the first place that has no child of any kind. When all are full, the thing stays
        // where the socket put it.
        for (auto& position : positions)
            if (position->ChildCount() == 0) {
                PutAt(position, thing);
                return;
            }
    }

    void OnRemovedObject(KTDraggableObject*) override {
        // Runs from front to back, so that a move frees the place for the next thing. When A
        // leaves the row A, B, C, B moves to the first place and then C to the second, and their
        // order is kept.
        for (size_t i = 0; i + 1 < positions.size(); ++i) {
            auto nextThing = positions[i + 1]->gameObject->Within<KTDraggableObject>();
            if (nextThing && !positions[i]->ChildCount()) PutAt(positions[i], nextThing);
        }
    }

  private:
    static void PutAt(Transform* target, KTDraggableObject* thing) {
        // The parent changes first, because the position, angle and scale set below are meant
        // relative to the new place.
        thing->transform->SetParent(target);
        thing->SetLocalPosition({});
        thing->transform->SetLocalEuler({});
        thing->SetScale({1, 1});
    }
};
DESCRIBE(KTEOrderedSocketPositions, positions);

// Moves a person in the socket a little aside, depending on their size.
class KTCSetCharacterInSocket : public KTBehaviour {
    COMPONENT(KTCSetCharacterInSocket, KTBehaviour)
    Vector2 adultMaleOffset, adultFemaleOffset, teenMaleOffset, teenFemaleOffset, kidMaleOffset, kidFemaleOffset,
        babyOffset;

    void Start() override {
        auto socket = Get<KTSocket>();
        if (!socket) return;
        socket->Start();  // puts whoever was saved in it back to its anchor
        for (auto& guest : socket->DraggablesList()) {
            Vector2 offset = OffsetFor(guest);
            // Move adds to the current position, so only an axis that was just put back to the
            // anchor gets its offset; on the other, a saved offset would be added again. With
            // GoToAnchorX alone, an offset of (0.2, 0.1) moves the guest by (0.2, 0).
            Move(guest, {socket->GoToAnchorX ? offset.x : 0, socket->GoToAnchorY ? offset.y : 0});
        }
        Listen(socket->OnReceivedObject, &Self::HandleRecieve);
    }

  private:
    void HandleRecieve(KTDraggableObject* thing) { Move(thing, OffsetFor(thing)); }
    static void Move(KTDraggableObject* thing, Vector2 way) { thing->SetLocalPosition(thing->LocalPosition() + way); }

    Vector2 OffsetFor(const KTDraggableObject* thing) const {
        auto character = thing->Get<KTECharacterController>();
        if (!character) return {};
        bool isMale = character->gender == CharacterGender::Male;
        switch (character->bodyType) {
            case CharacterBodyType::Adult: return isMale ? adultMaleOffset : adultFemaleOffset;
            case CharacterBodyType::Teenager: return isMale ? teenMaleOffset : teenFemaleOffset;
            case CharacterBodyType::Child: return isMale ? kidMaleOffset : kidFemaleOffset;
            case CharacterBodyType::Baby: return isMale ? babyOffset : Vector2();
        }
        return {};
    }
};
DESCRIBE(KTCSetCharacterInSocket, adultMaleOffset, adultFemaleOffset, teenMaleOffset, teenFemaleOffset, kidMaleOffset,
         kidFemaleOffset, babyOffset);

// A place for one certain thing.
class KTEMultipleSocketPositionWithID : public KTSensitiveTargetBase {
    COMPONENT(KTEMultipleSocketPositionWithID, KTSensitiveTargetBase)
    KTIdentifierHolder ID;

    bool ValidateDraggable(KTDraggableObject* thing, Vector2) override {
        // An ID of 0 fits nothing, not even a thing whose own ID is 0.
        return ID.ID() && thing->IdentifierID() == ID.ID();
    }
};
DESCRIBE(KTEMultipleSocketPositionWithID, ID);

// A seat on which adults, teenagers, kids and babies sit in different places.
class KTCCharCustomSocketPositions : public KTBehaviour {
    COMPONENT(KTCCharCustomSocketPositions, KTBehaviour)
    bool setAdults = true;
    Vector2 adultsPositions;
    bool setTeens = true;
    Vector2 teensPositions;
    bool setKids = true;
    Vector2 kidsPositions;
    bool setBabies = true;
    Vector2 babiesPositions;

    void WhenLoaded() override {
        auto seat = Get<KTSocket>();
        if (!seat) return;
        Listen(seat->OnReceivedObject, &Self::Socket_OnReceivedObject);
        // Guests who are already seated get their place too. It is set outright and not added, so
        // a repeated call does no more.
        for (auto& guest : seat->DraggablesList()) Socket_OnReceivedObject(guest);
    }

  private:
    void Socket_OnReceivedObject(KTDraggableObject* guest) {
        auto person = guest->Above<KTECharacterController>();
        if (!person) return;
        // The body type's number picks the row below, so the rows must keep the order of
        // CharacterBodyType, and a new body type needs its own row.
        const std::pair<bool, Vector2> places[] = {{setAdults, adultsPositions},
                                                   {setTeens, teensPositions},
                                                   {setKids, kidsPositions},
                                                   {setBabies, babiesPositions}};
        auto& [isSet, place] = places[int(person->bodyType)];
        // The flag is separate because (0, 0) is a valid place. When it is off, guests of that
        // size stay where the socket put them.
        if (isSet) guest->transform->SetLocalPosition(place);
    }
};
DESCRIBE(KTCCharCustomSocketPositions, setAdults, adultsPositions, setTeens, teensPositions, setKids, kidsPositions,
         setBabies, babiesPositions);

}  // namespace
