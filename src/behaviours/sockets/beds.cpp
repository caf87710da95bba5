#include "behaviours/characters/character.h"
#include "core/game/utilities.h"
#include "core/objects/response.h"
#include "core/script.h"
#include "engine/object/unused_fields.h"

namespace {

// A bed with one or two blankets. A person who is dropped onto it lies below a free blanket: below the second one if
// the finger comes from above, otherwise below the first one.
class KTEAutoPositionBed : public KTBehaviour {
    COMPONENT(KTEAutoPositionBed, KTBehaviour)
    Ref<GameObject> firstBlanket, secondBlanket;

    void Start() override {
        bed = Within<KTSocket>();
        if (!bed || !firstBlanket) {
            LogError(bed ? "[KTEAutoPositionedBed]Top blanked not set. Component won't work!"
                         : "[KTEAutoPositionBed] Requires socket to work!",
                     this);
            return;
        }
        for (auto& blanket : {firstBlanket, secondBlanket}) {
            if (!blanket) continue;
            Listen(SocketOf(blanket)->OnRemovedObject, &Self::HandleLeftBlanket);
            if (!blanket->Within<KTDraggableObject>()) blanket->SetActive(false);
        }
        bed->maxAcceptedItems = secondBlanket ? 2 : 1;
        bed->draggableIgnoreInterogations.Add(this, &Self::IsFull);
        Listen(bed->OnDraggableEnterOverMe, &Self::HandleCameOver);
        Listen(bed->OnReceivedObject, &Self::HandleReceived);
    }

  private:
    static Ref<KTSocket> SocketOf(const Ref<GameObject>& blanket) {
        return blanket->Within<KTSocket>(Inactive::Include);
    }

    bool IsFull() {  // also counts people who slept here in the saved room
        return SocketOf(firstBlanket)->Count() && (!secondBlanket || SocketOf(secondBlanket)->Count());
    }

    void HandleCameOver(KTDraggableObject* thing) {
        if (thing->Get<KTECharacterController>()) fromBelow = thing->WorldPosition().y <= bed->WorldPosition().y;
    }

    void HandleReceived(KTDraggableObject* thing) {
        if (!thing->Get<KTECharacterController>()) return;
        for (auto& blanket :
             fromBelow ? std::array{firstBlanket, secondBlanket} : std::array{secondBlanket, firstBlanket}) {
            if (!blanket || SocketOf(blanket)->Count()) continue;
            blanket->SetActive(true);
            SocketOf(blanket)->Receive(thing);
            return;
        }
    }

    void HandleLeftBlanket(Object* sender, KTDraggableObject* thing) {
        for (auto& blanket : {firstBlanket, secondBlanket})
            if (blanket && SocketOf(blanket) == As<KTSocket>(sender)) blanket->SetActive(false);
        if (bed->Contains(thing)) bed->Remove(thing);
    }

    Ref<KTSocket> bed;
    bool fromBelow = false;
};
DESCRIBE(KTEAutoPositionBed, firstBlanket, secondBlanket);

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
        if (auto place = GetFrom<KTSocket>(pilowsocket)) Listen(place->OnRemovedObject, &Self::HandlePillowTaken);
        auto bed = GetFrom<KTSocket>(character);
        if (!bed) return;
        Listen(bed->OnReceivedObject, &Self::HandleChanged);
        Listen(bed->OnRemovedObject, &Self::HandleChanged);
        HandleChanged();
    }

  private:
    void ThisObject_OnPointerDrag() { SetShown(placeHolder, true); }
    void ThisObject_OnPointerUp() { SetShown(placeHolder, false); }
    // Somebody may lie down while another finger is already on the pillow.
    void HandlePillowTaken(KTDraggableObject* pillow) { pillow->SetEnabled(true); }
    void HandleChanged() {
        bool isTaken = character->Get<KTSocket>()->Count() > 0;
        SetShown(blanket, isTaken);
        KTUtilities::ComponentSetActive<KTSocket>(pilowsocket, !isTaken);
        if (auto pillow = GetWithin<KTDraggableObject>(pilowsocket)) pillow->SetEnabled(!isTaken);
        KTUtilities::ComponentSetActive<KTDraggableObject>(this, !isTaken);
    }
};
DESCRIBE_WITH_UNUSED(KTCCharacterSocket, UNUSED_FIELD(Ref<KTSocket>, cabinet), placeHolder, blanket, pilowsocket,
                     character);

// The blanket of a bed. It covers whoever lies there.
class KTCBakeryBlanket : public KTResponse {
    COMPONENT(KTCBakeryBlanket, KTResponse)
    RGameObject blanket;
    bool peopleOnly = false;  // pets may sit on the bed, and would stick out of the blanket

    void WhenLoaded() override { Show(); }
    void OnReceivedObject(KTDraggableObject*) override { Show(); }
    void OnRemovedObject(KTDraggableObject*) override { Show(); }

  private:
    void Show() {
        auto sleeper = Socket()->FirstChild();
        SetShown(blanket, sleeper && (!peopleOnly || sleeper->Get<KTECharacterController>()));
    }
};
DESCRIBE(KTCBakeryBlanket, blanket, peopleOnly).NotSaved();

}  // namespace
