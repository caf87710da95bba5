#include "behaviours/characters/figure.h"
#include "behaviours/toolkit/lists.h"
#include "engine/animate/tween.h"
#include "engine/physics/physics.h"

// Parts of the floor that notice what lies there.
namespace {

// A part of the floor that notices each new thing on it. It looks for them only while the room is on the screen.
class NoticingSurface : public KTBehaviour {
    COMPONENT(NoticingSurface, KTBehaviour)
    void OnRoomShownOrHidden(bool shown) override {
        constexpr float kPause = 0.3f;
        CancelAfter(&Self::NoticeNewThings);
        lastCarried = FindCarried();
        if (shown) Every(kPause, kPause, &Self::NoticeNewThings);
    }

    virtual void HandleNewThing(KTDraggableObject* thing) = 0;
    bool Carries(KTDraggableObject* thing) const {
        Bounds area = Area();
        Vector2 feet(thing->WorldPosition().x, thing->Physics()->SupportBottom());
        bool isHere = thing->transform->Parent() == transform || area.Contains({feet, area.center.z});
        return isHere && !thing->IsMoving() && !thing->HaveASocketParent();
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

    List<Ref<KTDraggableObject>> FindCarried() const {
        List<Ref<KTDraggableObject>> things;
        auto add = [&](const Component* part) {
            auto thing = part->Get<KTDraggableObject>();
            if (thing && Carries(thing) && !IsListed(things, thing)) things.push_back(thing);
        };
        Bounds area = Area();
        for (auto* collider : Physics2D::OverlapBoxAll(area.center, area.Size(), 0)) add(collider);
        for (auto* child : transform->Children()) add(child);  // on a deep floor, they may stand behind its edge
        return things;
    }

    void NoticeNewThings() {
        auto before = std::exchange(lastCarried, FindCarried());
        for (auto& thing : std::vector(lastCarried))
            if (thing && !IsListed(before, thing)) HandleNewThing(thing);
    }

    List<Ref<KTDraggableObject>> lastCarried;
};
DESCRIBE(NoticingSurface);

class KTCStreetRoomba;

// The strip of floor that a robot keeps clean. The robot comes for all dropped things that can be thrown away, also for
// the first one.
class KTCStreetRoombaCollider : public NoticingSurface {
    COMPONENT(KTCStreetRoombaCollider, NoticingSurface)
    float waitTime = 2;  // seconds until it sets off

    void HandleNewThing(KTDraggableObject* thing) override;
};
DESCRIBE(KTCStreetRoombaCollider, waitTime).NotSaved().Ignores({"draggableOnCollider"});

// The robot. It drives to a piece of rubbish, removes it and drives home.
class KTCStreetRoomba : public KTBehaviour {
    COMPONENT(KTCStreetRoomba, KTBehaviour)
    Ref<GameObject> theRoomba;  // this object, unless set
    float speed = 3;            // units a second
    Ref<AudioClip> sound;

    void Start() override {
        if (!theRoomba) theRoomba = gameObject;
        startXPos = theRoomba->transform->LocalPosition().x;
        hum = LoopSound(sound, 0.5f);
    }

    void GoHere(const Ref<KTDraggableObject>& rubbish) { StartRoutine(YGoHere(rubbish)); }

  private:
    Routine YGoHere(Ref<KTDraggableObject> rubbish) {
        while (wayOut) co_await wayOut;  // it fetches one thing after another
        if (!LiesHere(rubbish)) co_return;
        hum.Play();
        wayOut = Drive(rubbish->WorldPosition().x).Then(this, [this, rubbish] {
            if (LiesHere(rubbish)) rubbish->DestroyMe();
            Drive(startXPos).Local().Then(this, [this] { hum.Stop(); });
        });
    }

    bool LiesHere(const Ref<KTDraggableObject>& rubbish) const {
        return rubbish && rubbish->canBeDestroyed && !rubbish->Within<Figure>() &&
               Within<KTCStreetRoombaCollider>()->Carries(rubbish);
    }

    Tween Drive(float x) { return Tween::MoveTo(theRoomba, OnlyX(x)).Speed(speed).Ease(Ease::OutSine); }
    float startXPos = 0;
    Tween wayOut;
    OwnSound hum;
};
DESCRIBE(KTCStreetRoomba, theRoomba, speed, sound).NotSaved();

void KTCStreetRoombaCollider::HandleNewThing(KTDraggableObject* thing) {
    After(waitTime, [robot = Above<KTCStreetRoomba>(), rubbish = Ref(thing)] { robot->GoHere(rubbish); });
}

// A doormat that presses a button, for example a bell, when somebody or something is put on the mat.
class KTCStreetStandOnDoormat : public NoticingSurface {
    COMPONENT(KTCStreetStandOnDoormat, NoticingSurface)
    RComponent RClickable;

    void HandleNewThing(KTDraggableObject*) override {
        if (auto bell = RClickable.GetTarget<KTClickableObject>()) bell->SimulatePointerDown(WorldPosition());
    }
};
DESCRIBE(KTCStreetStandOnDoormat, RClickable);

// When a thing falls onto this object, its collider is switched on again, so that a finger can take the thing.
class KTCStreetEnableColliderOfFallenItem : public KTBehaviour, public IContacts {
    COMPONENT(KTCStreetEnableColliderOfFallenItem, KTBehaviour)
    void OnCollisionEnter2D(const Collision2D& collision) override {
        if (auto thing = collision.otherObject->Get<KTDraggableObject>()) thing->SetCollider(true);
    }
};
DESCRIBE(KTCStreetEnableColliderOfFallenItem);

}  // namespace
