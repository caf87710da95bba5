#include "behaviours/characters/character.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "core/objects/placement.h"
#include "core/script.h"
#include "engine/animate/tween.h"

namespace {

// The base of seats that become beds. A person in the seat lies down with it, and sits up with it again.
class PlaneSeat : public KTBehaviour {
    COMPONENT(PlaneSeat, KTBehaviour)
    void WhenLoaded() override { SetUp(UpState()); }

  protected:
    PlaneSeat() = default;
    virtual bool& UpState() = 0;                          // whether the seat is upright; the subclass's own field
    virtual Ref<GameObject> SeatPart(bool up) const = 0;  // the part with the place to sit, or to lie
    virtual Ref<KTSocket> Place(bool up) const {
        auto part = SeatPart(up);
        return part ? part->Within<KTSocket>(Inactive::Include) : nullptr;
    }

    virtual void ShowParts(bool up) = 0;

    void SetUp(bool up) {
        auto from = SeatPart(!up);
        auto to = SeatPart(up);
        auto seat = Place(!up);
        auto person = seat ? seat->FirstChild() : nullptr;
        UpState() = up;
        SetShown(to, true);
        ShowParts(up);
        if (person && Place(up)) {
            seat->Remove(person);
            // Without gliding, because people stay asleep until they arrive, and then their eyes don't open.
            bool isReceived = Place(up)->Receive(person, KTSocket::Entrance::WithoutGliding);
            if (!isReceived && !person->HaveASocketParent()) person->BeginDrop();
            auto sleeper = up ? person->Get<KTECharacterController>() : nullptr;
            if (sleeper) sleeper->OpenCharacterEyes();
        }
        if (auto surface = to ? to->Own<KTPlacementCollider>() : nullptr) surface->EnableCollider();
        if (!from) return;
        if (auto surface = from->Own<KTPlacementCollider>(Inactive::Include)) surface->DisableCollider();
        from->SetActive(false);
    }

    static void ShowOneOf(const RGameObject& whenUp, const RGameObject& whenDown, bool up) {
        SetShown(whenUp, up);
        SetShown(whenDown, !up);
    }
};
DESCRIBE(PlaneSeat);

// A seat for passengers. A button lets its back down, and puts it up again.
class KTCAirportReclinerChair : public PlaneSeat {
    COMPONENT(KTCAirportReclinerChair, PlaneSeat)
    float reclinerRotUp = 0, reclinerRotDown = 0;  // degrees of the back
    RGameObject layButtonOn, sitButtonOn;
    Ref<KTClickableObject> clickable;
    Ref<GameObject> socketGOSit, socketGOSleep;  // the objects of the sockets below, unless set
    RGameObject recliner;                        // the back
    Ref<GameObject> blanket;                     // covers a person who lies there
    Ref<KTSocket> socketSit, socketSleep;        // the first ones on these objects or below them, unless set
    bool sit = true;                             // the same as isUp, for saved rooms
    bool isUp = true;

    void Start() override {
        if (clickable) Listen(clickable->OnPointerDown, &Self::ClickedButton);
        auto bed = Bed();
        if (!bed) return;
        Listen(bed->OnReceivedObject, &Self::UpdateBlanket);
        Listen(bed->OnRemovedObject, &Self::UpdateBlanket);
    }

  protected:
    bool& UpState() override { return isUp; }
    Ref<GameObject> SeatPart(bool up) const override {
        if (up && socketSit) return socketSit->gameObject;  // the rest of the seat is still seen when it lies
        auto& part = up ? socketGOSit : socketGOSleep;
        if (part || up || !socketSleep) return part;
        return socketSleep->gameObject;
    }

    Ref<KTSocket> Place(bool up) const override {
        auto& socket = up ? socketSit : socketSleep;
        return socket ? socket : Super::Place(up);
    }

    void ShowParts(bool up) override {
        sit = up;
        auto place = Place(up);
        constexpr float kAway = 100;  // content may keep an unused place that far above its own, the local (0, 0)
        if (place && place->LocalPosition().y > kAway) PlaceAt(place, Vector2());
        ShowOneOf(sitButtonOn, layButtonOn, up);
        UpdateBlanket();
        bool isOccupied = CountIn(Place(!up));  // then the back moves at once, as the person does
        if (recliner.IsAssigned())
            Tween::RotateTo(recliner.Target(), up ? reclinerRotUp : reclinerRotDown, isOccupied ? 0 : 0.3f)
                .Ease(Ease::OutSine);
    }

  private:
    Ref<KTSocket> Bed() const { return Place(false); }
    static int CountIn(const Ref<KTSocket>& place) { return place ? place->Count() : 0; }
    void ClickedButton() { SetUp(!isUp); }
    void UpdateBlanket() { SetShown(blanket, CountIn(Bed())); }
};
DESCRIBE(KTCAirportReclinerChair, reclinerRotUp, reclinerRotDown, layButtonOn, sitButtonOn, clickable, socketGOSit,
         socketGOSleep, recliner, blanket, socketSit, socketSleep, sit, isUp);

// An armchair in first class that becomes a bed. It has one button to sit and one to lie.
class KTCAirportVIPSeat : public PlaneSeat {
    COMPONENT(KTCAirportVIPSeat, PlaneSeat)
    Ref<KTClickableObject> seatBtn, layBtn;
    Ref<GameObject> seatSeating, seatLaying;  // with their sockets
    Ref<Transform> seatPockets;
    RGameObject seatSeatingSprite, seatLayingSprite;
    RGameObject seatOnSpr, seatOffSpr, layOnSpr, layOffSpr;  // the buttons' lights
    bool isSeat = true;
    Vector2 pocketPlaces{3.448f, 2.238f};  // x of the pockets at the seat, and at the bed

    void Start() override {
        if (seatBtn) Listen(seatBtn->OnPointerDown, &Self::OnSeatClicked);
        if (layBtn) Listen(layBtn->OnPointerDown, &Self::OnLayClicked);
    }

  protected:
    bool& UpState() override { return isSeat; }
    Ref<GameObject> SeatPart(bool up) const override { return up ? seatSeating : seatLaying; }
    void ShowParts(bool up) override {
        for (auto& button : {seatBtn, layBtn}) MakeTouchable(button);
        ShowOneOf(seatSeatingSprite, seatLayingSprite, up);
        ShowOneOf(seatOnSpr, seatOffSpr, up);
        ShowOneOf(layOffSpr, layOnSpr, up);
        if (seatPockets) PlaceAt(seatPockets, OnlyX(up ? pocketPlaces.x : pocketPlaces.y));
    }

  private:
    void OnSeatClicked() {
        if (!isSeat) SetUp(true);
    }

    void OnLayClicked() {
        if (isSeat) SetUp(false);
    }
};
DESCRIBE(KTCAirportVIPSeat, seatBtn, layBtn, seatSeating, seatLaying, seatPockets, seatSeatingSprite, seatLayingSprite,
         seatOnSpr, seatOffSpr, layOnSpr, layOffSpr, isSeat, pocketPlaces)
    .ContentOnly({"pocketPlaces"});

}  // namespace
