#include "behaviours/doors/door_follower.h"
#include "core/basics/touch_lock.h"

// Shelves: when they take things, and which things they take.
namespace {

// Places behind a door. They can be used only while the door is open.
class KTCBakeryDisableSocketObjectAnim : public DoorFollower {
    COMPONENT(KTCBakeryDisableSocketObjectAnim, DoorFollower)
    RGameObject door;  // an animation, from closed to open
    List<Ref<BoxCollider2D>> socketsBxcl;

  protected:
    Ref<KTEClickObjectAnimation> Door() const override { return GetFrom<KTEClickObjectAnimation>(door.Target()); }
    void Follow(bool isOpen) override {
        for (auto& place : socketsBxcl)
            if (place) place->SetEnabled(isOpen);
    }
};
DESCRIBE(KTCBakeryDisableSocketObjectAnim, door, socketsBxcl);

// Shelves that a tap opens and closes, with their doors if they have any. Nothing goes in while they are closed, and
// nothing comes out through closed doors.
class KTCBakeryShelves : public KTInteractive {
    COMPONENT(KTCBakeryShelves, KTInteractive)
    List<Ref<KTSocket>> socketList;
    bool isOpen = false;

    void WhenLoaded() override {
        doors = Get<KTEClickObjectAnimation>();
        if (!doors) {
            SetOpen(isOpen);
            return;
        }
        Listen(doors->onStartAnimReached, &Self::FollowDoors);
        Listen(doors->onEndAnimReached, &Self::FollowDoors);
        FollowDoors();
    }

    void OnEnable() override {  // the folding bed had hidden the shelves and shut their doors
        if (doors) FollowDoors();
    }

    void OnPointerDown(Vector2) override {
        if (!doors) SetOpen(!isOpen);
    }

  private:
    void FollowDoors() { SetOpen(!doors->IsAtStart()); }  // moving doors ignore taps
    void SetOpen(bool open) {
        isOpen = open;
        behindDoors.Open();
        for (auto& place : socketList) {
            if (!place) continue;
            place->SetCollider(open || doors);
            if (!open && doors) behindDoors.CloseAll(place);
        }
    }

    Ref<KTEClickObjectAnimation> doors;
    TouchLock behindDoors;
};
DESCRIBE(KTCBakeryShelves, socketList, isOpen);

// A place that refuses all things with namee in their name.
class KTCBakeryComponentAccepter : public KTResponse {
    COMPONENT(KTCBakeryComponentAccepter, KTResponse)
    std::string namee;

    bool Refuses(KTDraggableObject* thing) override { return NameContains(thing, namee, Letters::AnyCase); }
};
DESCRIBE(KTCBakeryComponentAccepter, namee);

}  // namespace
