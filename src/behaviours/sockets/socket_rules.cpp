#include "behaviours/characters/character.h"
#include "behaviours/containers/data_holder.h"
#include "behaviours/containers/spawner_display.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"
#include "engine/object/kept.h"

// Rules for a socket on the same object: what it takes, and how things lie in it.
namespace {

bool HasAnyName(const KTDraggableObject* draggable, const std::vector<std::string>& parts) {
    return std::any_of(parts.begin(), parts.end(), [&](auto& part) { return NameContains(draggable, part); });
}

class KTESocketOnlyReceiveDragsWithName : public KTResponse {
    COMPONENT(KTESocketOnlyReceiveDragsWithName, KTResponse)
    std::vector<std::string> allowDraggablesWithName;

    bool Refuses(KTDraggableObject* draggable) override { return !HasAnyName(draggable, allowDraggablesWithName); }
};
DESCRIBE(KTESocketOnlyReceiveDragsWithName, allowDraggablesWithName);

// A socket that takes only things with this name. In a dispenser, it makes the display notice sooner what was put back.
class KTCAllowSocketWithName : public KTResponse {
    COMPONENT(KTCAllowSocketWithName, KTResponse)
    std::string allowDraggableWithName;

    bool Refuses(KTDraggableObject* draggable) override { return !NameContains(draggable, allowDraggableWithName); }
    void OnBeforeReceivedObject(Object*, KTDraggableObject*) override {
        display = Above<KTESpawnerContentDisplay>();
        if (!display || IsWaiting()) return;
        contentOldDelay = std::exchange(display->delay, 0.05f);
        After(0.15f, &Self::ResetDelay);
    }

  private:
    void ResetDelay() {
        if (display) display->delay = contentOldDelay;
    }

    Ref<KTESpawnerContentDisplay> display;
    float contentOldDelay = 0;
};
DESCRIBE(KTCAllowSocketWithName, allowDraggableWithName);

// Refuses the things whose KTEDataHolder has a listed number, or takes only those.
class KTCIgnoreObject : public KTResponse {
    COMPONENT(KTCIgnoreObject, KTResponse)
    std::vector<int> ignoreList;
    bool acceptOnlyList = false;

    bool Refuses(KTDraggableObject* draggable) override {
        auto data = draggable->Get<KTEDataHolder>();
        if (!data) return acceptOnlyList;
        bool isListed = IsListed(ignoreList, data->ints);
        return isListed != acceptOnlyList;
    }
};
DESCRIBE(KTCIgnoreObject, ignoreList, acceptOnlyList);

// Lets things fall out again whose name isn't listed.
class KTCAllowDraggablesWhitName : public KTBehaviour {
    COMPONENT(KTCAllowDraggablesWhitName, KTBehaviour)
    std::vector<std::string> list;

    void Start() override {
        if (auto socket = Get<KTSocket>()) Listen(socket->OnBeforeReceivedObject, &Self::Socket_OnBeforeReceivedObject);
    }

  private:
    void Socket_OnBeforeReceivedObject(Object*, KTDraggableObject* draggable) {
        if (!HasAnyName(draggable, list)) Get<KTSocket>()->Discard(draggable);
    }
};
DESCRIBE(KTCAllowDraggablesWhitName, list);

// A mattress. While somebody lies on it, a blanket covers them, and neither the mattress nor the pillow can be taken.
class KTCCharacterSocket : public KTBehaviour {
    COMPONENT(KTCCharacterSocket, KTBehaviour)
    RGameObject placeHolder;  // seen where the mattress was, while it is carried
    Ref<GameObject> blanket, pilowsocket;
    Ref<GameObject> character;  // has the socket to lie in

    void Start() override {
        if (auto mattress = Get<KTDraggableObject>()) {
            Listen(mattress->OnPointerDrag, &Self::ThisObject_OnPointerDrag);
            Listen(mattress->OnPointerUp, &Self::ThisObject_OnPointerUp);
        }
        auto bed = GetFrom<KTSocket>(character);
        if (!bed) return;
        Listen(bed->OnReceivedObject, &Self::Changed);
        Listen(bed->OnRemovedObject, &Self::Changed);
        Changed();
    }

  private:
    void ThisObject_OnPointerDrag() { ShowPlace(true); }
    void ThisObject_OnPointerUp() { ShowPlace(false); }
    void ShowPlace(bool on) { SetShown(placeHolder, on); }
    void Changed() {
        bool isTaken = character->Get<KTSocket>()->Count() > 0;
        if (blanket) blanket->SetActive(isTaken);
        KTUtilities::ComponentSetActive<KTSocket>(pilowsocket, !isTaken);
        if (auto pillow = GetBelow<KTDraggableObject>(pilowsocket)) pillow->SetEnabled(!isTaken);
        KTUtilities::ComponentSetActive<KTDraggableObject>(this, !isTaken);
    }
};
DESCRIBE_WITH_KEPT(KTCCharacterSocket, KEPT(Ref<KTSocket>, cabinet), placeHolder, blanket, pilowsocket, character);

// Moves a person in the socket a little aside, depending on their size.
class KTCSetCharacterInSocket : public KTBehaviour {
    COMPONENT(KTCSetCharacterInSocket, KTBehaviour)
    Vector2 adultMaleOffset, adultFemaleOffset, teenMaleOffset, teenFemaleOffset, kidMaleOffset, kidFemaleOffset,
        babyOffset;

    void Start() override {
        if (auto socket = Get<KTSocket>()) Listen(socket->OnReceivedObject, &Self::HandleRecieve);
    }

  private:
    void HandleRecieve(Object*, KTDraggableObject* draggable) {
        auto character = draggable->Get<KTECharacterController>();
        if (!character) return;
        bool isMale = character->gender == CharacterGender::Male;
        Vector2 offset = isMale ? babyOffset : Vector2();
        if (character->bodyType == CharacterBodyType::Adult) offset = isMale ? adultMaleOffset : adultFemaleOffset;
        if (character->bodyType == CharacterBodyType::Teenager) offset = isMale ? teenMaleOffset : teenFemaleOffset;
        if (character->bodyType == CharacterBodyType::Child) offset = isMale ? kidMaleOffset : kidFemaleOffset;
        character->SetLocalPosition(character->LocalPosition() + offset);
    }
};
DESCRIBE(KTCSetCharacterInSocket, adultMaleOffset, adultFemaleOffset, teenMaleOffset, teenFemaleOffset, kidMaleOffset,
         kidFemaleOffset, babyOffset);

// A shelf that pushes things back when they land at its very end.
class KTCPlacementColliderHelper : public KTBehaviour {
    COMPONENT(KTCPlacementColliderHelper, KTBehaviour)
    float offset = 0;
    bool leftSide = false, bothSide = false;

    void Start() override {
        if (auto surface = Get<KTPlacementCollider>()) Listen(surface->OnCollision, &Self::AdjustPosition);
    }

  private:
    void AdjustPosition(Object*, const Collision2D& collision) {
        auto thing = collision.gameObject->Get<KTDraggableObject>();
        auto edge = Get<EdgeCollider2D>();
        if (!thing || !edge || edge->Points().size() < 2) return;
        float half = KTUtilities::CalculateBoundsFromRenderers(thing->gameObject).width / 2;
        float first = edge->Points()[0].x;
        float second = edge->Points()[1].x;
        float x = thing->LocalPosition().x;
        if (half >= std::abs(first)) return;  // wider than the shelf
        bool atFirst = bothSide ? std::abs(x - first) < std::abs(x - second) : leftSide;
        float to = atFirst ? std::max(x, first + half + offset) : std::min(x, second - half - offset);
        if (to == x) return;
        float lift = WorldPosition().y + edge->EdgeRadius() - thing->Physics()->SupportBottom();
        thing->SetLocalPosition({to, thing->LocalPosition().y + lift});
        thing->Physics()->SetVelocity({0, thing->Physics()->Velocity().y});  // else it slides out again
    }
};
DESCRIBE(KTCPlacementColliderHelper, offset, leftSide, bothSide);

}  // namespace
