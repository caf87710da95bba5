#include "behaviours/generic/frame_animation.h"

// What decides whether the shelves of the bakery's rooms take anything.
namespace {

void Open(const std::vector<Ref<KTSocket>>& places, bool open) {
    for (auto& place : places)
        if (place) place->SetCollider(open);
}

// Places behind a door, which can be had while it stands open.
class KTCBakeryDisableSocketObjectAnim : public KTBehaviour {
    COMPONENT(KTCBakeryDisableSocketObjectAnim, KTBehaviour)
    RGameObject door;  // an animation, from closed to open
    std::vector<Ref<BoxCollider2D>> socketsBxcl;

    void WhenLoaded() override {
        auto leaf = door.IsAssigned() ? door.Target()->Get<KTEClickObjectAnimation>() : nullptr;
        if (!leaf) return;
        Listen(leaf->onStartAnimReached, &Self::Door_onStartAnimReached);
        Listen(leaf->onEndAnimReached, &Self::Door_onEndAnimReached);
    }

  private:
    void Door_onStartAnimReached() { Open(false); }
    void Door_onEndAnimReached() { Open(true); }
    void Open(bool open) {
        for (auto& place : socketsBxcl) place->SetEnabled(open);
    }
};
DESCRIBE(KTCBakeryDisableSocketObjectAnim, door, socketsBxcl);

// Shelves that a tap opens and closes.
class KTCBakeryShelves : public KTInteractive {
    COMPONENT(KTCBakeryShelves, KTInteractive)
    std::vector<Ref<KTSocket>> socketList;
    bool isOpen = false;

    void WhenLoaded() override { Open(socketList, isOpen); }
    void OnPointerDown(Object*, Vector2) override { Open(socketList, isOpen = !isOpen); }
};
DESCRIBE(KTCBakeryShelves, socketList, isOpen);

// Doesn't take what has this in its name.
class KTCBakeryComponentAccepter : public KTResponse {
    COMPONENT(KTCBakeryComponentAccepter, KTResponse)
    std::string namee;

    bool Refuses(KTDraggableObject* thing) override { return NameContains(thing, namee, Letters::AnyCase); }
};
DESCRIBE(KTCBakeryComponentAccepter, namee);

}  // namespace
