#include "core/objects/interactive.h"
#include "core/objects/socket.h"
#include "engine/animate/animator.h"
#include "engine/math/random.h"

namespace {

// The family's dog and cat: they laugh while they are held, sit on chairs and sleep in beds. The animator below has a
// state for each.
class FamilyMember : public KTInteractive {
    COMPONENT(FamilyMember, KTInteractive)

    void Start() override {  // they don't all blink at once
        if (auto poses = Below<Animator>(); poses->IsInState("Stand")) poses->Play("Stand", Random::Value());
    }
    void OnPointerDown(Object*, Vector2) override { Below<Animator>()->Play("Laugh"); }
    void OnPointerUp(Object*, Vector2) override {
        if (!Draggable()->HaveASocketParent()) Below<Animator>()->Play("Stand");
    }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        bool sits = socket->socketTag.IsEqual(KTTagsDefinitions::DefaultSocketTags::CharSitArea);
        Below<Animator>()->Play(sits ? "Sit" : "Sleep");
    }
};
DESCRIBE(FamilyMember);

}  // namespace
