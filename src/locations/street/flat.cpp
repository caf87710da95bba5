#include "behaviours/animation/frame_animation.h"
#include "behaviours/characters/figure.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"
#include "core/objects/response.h"
#include "core/objects/touch_lock.h"
#include "core/persistence/sharing.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/kept.h"
#include "engine/physics/physics.h"

namespace {

// The view from the window: morning, day and night follow each other, and now and then it rains.
class KCTStreetBedroomWeather : public KTBehaviour {
    COMPONENT(KCTStreetBedroomWeather, KTBehaviour)
    std::vector<Ref<GameObject>> dayCycles;
    Ref<GameObject> rain, rainBg;  // the drops, and the grey sky
    float waitTime = 15;           // seconds
    float rainChance = 0.3f;

    void Start() override {
        dayTime = Random::Below(int(dayCycles.size()));
        for (int i = 0; i < int(dayCycles.size()); ++i) Fade(dayCycles[size_t(i)], i == dayTime, 0);
        Fade(rainBg, false, 0);
        rain->SetActive(false);
        Every(waitTime, waitTime, &Self::ChangeWeather);
    }

  private:
    void ChangeWeather() {
        Fade(dayCycles[size_t(dayTime)], false, 1);
        dayTime = (dayTime + 1) % int(dayCycles.size());
        Fade(dayCycles[size_t(dayTime)], true, 1);
        bool rains = Random::Value() <= rainChance;
        if (rains != rain->ActiveSelf()) Fade(rainBg, rains, 1);
        rain->SetActive(rains);
    }

    static void Fade(const Ref<GameObject>& sky, bool in, float seconds) { Tween::FadeTo(sky, in, seconds); }
    int dayTime = 0;
};
DESCRIBE(KCTStreetBedroomWeather, dayCycles, rain, rainBg, waitTime, rainChance)
.NotSaved();

// A rug that covers a trap door and can be folded back. When the door opens, the things on it fall down in front of
// it. While the door is open, the rug can't be moved.
class KTCStreetBedroomRugColliderHandler : public KTBehaviour {
    COMPONENT(KTCStreetBedroomRugColliderHandler, KTBehaviour)
    RGameObject aboveRugCollider, belowRugCollider, hiddenDoorCollider;  // surfaces where things can stand
    Ref<KTEClickObjectAnimation> hiddenDoor;
    bool open = false, hiddenDoorOpened = false;

    void Start() override {
        Listen(Rug()->onEndAnimReached, &Self::Follow);
        Listen(Rug()->onStartAnimReached, &Self::Follow);
        Listen(hiddenDoor->onEndAnimReached, &Self::Follow);
        Listen(hiddenDoor->onStartAnimReached, &Self::Follow);
    }

    void WhenLoaded() override { Follow(); }

  private:
    Ref<KTEClickObjectAnimation> Rug() const { return Get<KTEClickObjectAnimation>(); }
    void Follow() {
        open = Rug()->index > 0;
        hiddenDoorOpened = hiddenDoor->index > 0;
        Switch(aboveRugCollider, !open);
        Switch(belowRugCollider, open);
        Switch(hiddenDoorCollider, open && !hiddenDoorOpened);
        hiddenDoor->SetCollider(open);
        SetCollider(!hiddenDoorOpened);
        if (hiddenDoorOpened) DropAll();
    }

    // Switches a surface on or off. When it is switched off, the things on it fall to the floor.
    static void Switch(const RGameObject& surface, bool on) {
        const std::vector<Transform*> all = surface.Target()->transform->Children();
        SetShown(surface, on);
        for (auto* node : on ? std::vector<Transform*>() : all) {
            if (auto thing = node->gameObject->Get<KTDraggableObject>()) {
                KTUtilities::FreeTransform(thing);
                thing->BeginDrop();
            }
        }
    }

    void DropAll() {
        constexpr float kBefore = 0.15f;
        const Bounds door = hiddenDoor->Get<Collider2D>()->GetBounds();
        for (auto* collider : Physics2D::OverlapBoxAll(door.center, door.Size(), 0)) {
            auto thing = collider->Get<KTDraggableObject>();
            if (!thing || thing->IsMoving() || thing->HaveASocketParent() || thing->Above<KTSocket>()) continue;
            const Vector2 feet(thing->WorldPosition().x, thing->Physics()->SupportBottom());
            if (!door.Contains({feet, door.center.z})) continue;
            thing->SetWorldPositionY(thing->WorldPosition().y - feet.y + door.Min().y - kBefore);
            thing->BeginDrop();
        }
    }
};
DESCRIBE(KTCStreetBedroomRugColliderHandler, aboveRugCollider, belowRugCollider, hiddenDoorCollider, hiddenDoor, open,
         hiddenDoorOpened)
.NotSaved();

// The hole below the trap door. Things lie completely inside of it, so it refuses things that are too tall.
class KTCStreetUnderRugSocket : public KTResponse {
    COMPONENT(KTCStreetUnderRugSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return Size(thing) > Hole().Size().y; }
    void OnReceivedObject(Object*, KTDraggableObject* thing) override {
        Bounds area = thing->Physics()->DraggableCollider()->GetBounds();
        float up = std::max(Hole().Min().y - area.Min().y, 0.f);
        float down = std::max(area.Max().y - Hole().Max().y, 0.f);
        thing->SetWorldPosition(thing->WorldPosition() + Vector2(0, up - down));
    }

  private:
    Bounds Hole() const { return Get<Collider2D>()->GetBounds(); }
    static float Size(KTDraggableObject* thing) { return thing->Physics()->DraggableCollider()->GetBounds().Size().y; }
};
DESCRIBE(KTCStreetUnderRugSocket);

// A wall calendar with three places for stickers. A while after one was stuck on, its poster appears.
class KTCStreetCalendar : public KTBehaviour {
    COMPONENT(KTCStreetCalendar, KTBehaviour)
    Ref<SpriteRenderer> firstPoster, secondPoster, thirdPoster;  // each is also the socket for its sticker

    void WhenLoaded() override {
        for (auto& poster : {firstPoster, secondPoster, thirdPoster}) {
            auto place = poster->Get<KTSocket>();
            Listen(place->OnReceivedObject, &Self::HandleChange);
            Listen(place->OnRemovedObject, &Self::HandleChange);
        }
        ShowPosters();
    }

  private:
    void HandleChange(Object* place, KTDraggableObject*) {
        constexpr float kWait = 35;  // seconds
        if (KTSharing::Instance()->IsLoading()) {
            ShowPosters();
            return;
        }
        auto poster = static_cast<KTSocket*>(place)->Get<SpriteRenderer>();
        if (poster->Enabled() && static_cast<KTSocket*>(place)->Count())
            return;  // the sticker was there already when the town was opened
        poster->SetEnabled(false);
        After(kWait, [poster] { Show(poster); });
    }

    void ShowPosters() {
        for (auto& poster : {firstPoster, secondPoster, thirdPoster}) Show(poster);
    }

    static void Show(const Ref<SpriteRenderer>& poster) { poster->SetEnabled(poster->Get<KTSocket>()->Count()); }
};
DESCRIBE(KTCStreetCalendar, firstPoster, secondPoster, thirdPoster);

// A part of the floor that notices each new thing on it. It looks for them only while the room is on the screen.
class NoticingSurface : public KTBehaviour {
    COMPONENT(NoticingSurface, KTBehaviour)
    void RoomShown(bool shown) override {
        constexpr float kPause = 0.3f;
        CancelAfter(&Self::Look);
        before = All();
        if (shown) Every(kPause, kPause, &Self::Look);
    }

    virtual void Noticed(KTDraggableObject* thing) = 0;
    bool Carries(KTDraggableObject* thing) const {
        Bounds area = Area();
        Vector2 feet(thing->WorldPosition().x, thing->Physics()->SupportBottom());
        return !thing->IsMoving() && !thing->HaveASocketParent() && area.Contains({feet, area.center.z});
    }

  protected:
    NoticingSurface() = default;

  private:
    Bounds Area() const {
        constexpr float kDepth = 0.4f;  // units in front of the collider's upper edge, and as much behind it
        Bounds area = Get<Collider2D>()->GetBounds();
        area.center.y = area.Max().y;
        area.extents.y = kDepth;
        return area;
    }

    std::vector<Ref<KTDraggableObject>> All() const {
        std::vector<Ref<KTDraggableObject>> all;
        Bounds area = Area();
        for (auto* collider : Physics2D::OverlapBoxAll(area.center, area.Size(), 0)) {
            if (auto thing = collider->Get<KTDraggableObject>(); thing && Carries(thing))
                if (!IsListed(all, thing)) all.push_back(thing);
        }
        return all;
    }

    void Look() {
        auto old = std::exchange(before, All());
        for (auto& thing : std::vector(before))
            if (thing && !IsListed(old, thing)) Noticed(thing);
    }

    std::vector<Ref<KTDraggableObject>> before;
};
DESCRIBE(NoticingSurface);

class KTCStreetRoomba;

// The strip of floor that a robot keeps clean. The robot comes for dropped things that can be thrown away.
class KTCStreetRoombaCollider : public NoticingSurface {
    COMPONENT(KTCStreetRoombaCollider, NoticingSurface)
    float waitTime = 2;  // seconds until it sets off

    void Noticed(KTDraggableObject* thing) override;
};
DESCRIBE(KTCStreetRoombaCollider, waitTime)
.NotSaved();

class KTCStreetRoomba : public KTBehaviour {
    COMPONENT(KTCStreetRoomba, KTBehaviour)
    Ref<GameObject> theRoomba;
    float speed = 3;  // units a second
    Ref<AudioClip> sound;

    void Start() override {
        startXPos = theRoomba->transform->LocalPosition().x;
        hum = LoopSound(sound, 0.5f);
    }

    void GoHere(const Ref<KTDraggableObject>& rubbish) {
        if (!Lies(rubbish)) return;
        hum.Play();
        Drive(transform->InverseTransformPoint(rubbish->WorldPosition3()).x).Then(this, [this, rubbish] {
            if (Lies(rubbish)) rubbish->DestroyMe();
            Drive(startXPos).Then(this, [this] { hum.Stop(); });
        });
    }

    void BeforeSave() override {
        Settle(theRoomba, OnlyX(startXPos));
        hum.Stop();
    }

  private:
    bool Lies(const Ref<KTDraggableObject>& rubbish) const {
        return rubbish && rubbish->canBeDestroyed && !rubbish->Below<Figure>() &&
               Below<KTCStreetRoombaCollider>()->Carries(rubbish);
    }

    Tween Drive(float x) { return Tween::MoveTo(theRoomba, OnlyX(x)).Local().Speed(speed).Ease(Ease::InOutSine); }
    float startXPos = 0;
    OwnSound hum;
};
DESCRIBE(KTCStreetRoomba, theRoomba, speed, sound)
.NotSaved();

void KTCStreetRoombaCollider::Noticed(KTDraggableObject* thing) {
    After(waitTime, [robot = Above<KTCStreetRoomba>(), rubbish = Ref(thing)] { robot->GoHere(rubbish); });
}

// A doormat that presses a button, for example a bell, when somebody or something is put on the mat.
class KTCStreetStandOnDoormat : public NoticingSurface {
    COMPONENT(KTCStreetStandOnDoormat, NoticingSurface)
    RComponent RClickable;

    void Noticed(KTDraggableObject*) override {
        if (auto bell = RClickable.GetTarget<KTClickableObject>()) bell->SimulatePointerDown(WorldPosition());
    }
};
DESCRIBE(KTCStreetStandOnDoormat, RClickable);

// When a thing falls onto this object, its collider is switched on again, so that a finger can take the thing.
class KTCStreetEnableColliderOfFallenItem : public KTBehaviour, public IContacts {
    COMPONENT(KTCStreetEnableColliderOfFallenItem, KTBehaviour)
    void OnCollisionEnter2D(const Collision2D& collision) override {
        if (auto thing = collision.gameObject->Get<KTDraggableObject>()) thing->SetCollider(true);
    }
};
DESCRIBE(KTCStreetEnableColliderOfFallenItem);

// A small fridge: magnets stick to its closed door, and its two shelves take food while it is open.
class KTCStreetFridgeMagnets : public KTBehaviour {
    COMPONENT(KTCStreetFridgeMagnets, KTBehaviour)
    Ref<GameObject> fridgeSocket1, fridgeSocket2;  // inside
    Ref<GameObject> socket;                        // on the door

    void Start() override { Open(!socket->ActiveSelf()); }
    void Open(bool open) {
        socket->SetActive(!open);
        food.Open();
        for (auto& shelf : {fridgeSocket1, fridgeSocket2}) {
            shelf->Get<Collider2D>()->SetEnabled(open);
            if (!open) food.CloseAll(shelf->transform);
        }
    }

  private:
    TouchLock food;  // locks the food while the door is closed
};
DESCRIBE_WITH_KEPT(KTCStreetFridgeMagnets, fridgeSocket1, fridgeSocket2, socket, KEPT(float, scale));

// A component on the picture of the open fridge door. It tells the fridge when the door opens and closes.
class KTCStreetFridgeDoor : public KTBehaviour {
    COMPONENT(KTCStreetFridgeDoor, KTBehaviour)
    Ref<KTCStreetFridgeMagnets> magnetScript;

    void OnEnable() override { Tell(true); }
    void OnDisable() override { Tell(false); }

  private:
    void Tell(bool open) {
        if (magnetScript) magnetScript->Open(open);
    }
};
DESCRIBE(KTCStreetFridgeDoor, magnetScript);

// Gives each thing that leaves this socket the depth newZ.
class KTCStreetRecalculateZ : public KTResponse {
    COMPONENT(KTCStreetRecalculateZ, KTResponse)
    float newZ = -0.1f;
    void OnRemovedObject(Object*, KTDraggableObject* thing) override { thing->SetWorldPositionZ(newZ); }
};
DESCRIBE(KTCStreetRecalculateZ, newZ);

}  // namespace
