/*
 * Changes pictures and animator states over time or on events. KTESpriteAnimation is driven by a
 * timer: PlayAnimation sets the first one, and GoNext shows a picture, moves the index and sets
 * the next, until an end is reached without loop or somebody stops it. KTESpriteManager reacts to
 * holding, sockets and destruction, and brings each look through SetMainSprite. KTEToggleAnimation
 * switches between two animator states with its closed flag.
 */
#include "behaviours/generic/sprite_animation.h"

#include "behaviours/containers/stackable.h"
#include "behaviours/generic/tag_list.h"
#include "engine/animate/animator.h"

DESCRIBE(KTESpriteAnimation, spriteRenderer, sprites, frameSpeed, loop, circularPlay, playFromStart);

void KTESpriteAnimation::Start() {
    if (playFromStart) PlayAnimation();
}
void KTESpriteAnimation::PlayAnimation() {
    // A second call during a run does nothing, so there is never a second timer that would double
    // the speed. The index is kept, so a stopped run continues where it was.
    if (std::exchange(isPlaying, true)) return;
    After(frameSpeed, &Self::GoNext);
}
void KTESpriteAnimation::StopAnimation() {
    isPlaying = false;
    CancelAfter(&Self::GoNext);
}
void KTESpriteAnimation::ResetAnimation() {
    if (!sprites.empty()) spriteRenderer->SetSprite(sprites[0]);
}
// When a forward run has the last picture next, its end is less than two steps away. Loop is then
// cleared only after that end, and the run stops at a later one.
void KTESpriteAnimation::StopLooping() {
    index == int(sprites.size()) - 1 ? After(2 * frameSpeed, &Self::ClearLoop) : ClearLoop();
}
void KTESpriteAnimation::GoNext() {
    int count = int(sprites.size());
    if (!count) return StopAnimation();
    // The list may have become shorter since the last step. The check for an empty list must come
    // first, as clamp needs a valid range.
    index = std::clamp(index, 0, count - 1);
    spriteRenderer->SetSprite(sprites[size_t(index)]);
    index += inverse ? -1 : 1;
    if (index < 0 || index == count) {
        bool isEnd = index == count;
        if (!circularPlay) inverse = !inverse;
        // Turning back shows the end picture twice: three pictures run 0, 1, 2, 2, 1, 0, 0, 1.
        // With circularPlay they run 0, 1, 2, 0.
        index = isEnd == circularPlay ? 0 : count - 1;
        // Set before the listeners are called, so that at the end of a single run they see it as
        // stopped and PlayAnimation can start another.
        const bool goesOn = isPlaying = loop;
        if (isEnd) onEndAnim(this);
        if (goesOn && !isPlaying) return;  // a listener has stopped it
        // With circularPlay a finished run comes to rest on the first picture, otherwise on the
        // one at the end it reached.
        if (!isPlaying) return spriteRenderer->SetSprite(sprites[size_t(index)]);
        CancelAfter(&Self::GoNext);  // a listener may have begun a new run
    }
    After(frameSpeed, &Self::GoNext);
}

namespace {

// Gives a thing one look while it is held, one on the ground, and one in some sockets, as a towel has.
class KTESpriteManager : public KTInteractive {
    COMPONENT(KTESpriteManager, KTInteractive)
    bool setDragStateOnDestroy = false;
    Ref<Sprite> onDrag;
    float onDragRotation = 0;
    bool setGroundStateOnDestroy = false;
    Ref<Sprite> onGround;
    float onGroundRotation = 0;
    Ref<Sprite> inSocket;
    float inSocketRotation = 0;
    std::vector<SensitiveType> sockets;
    bool noStackInGivenSockets = false;

    void Start() override {
        // A thing that starts out inside a socket gets its look and its stacking rule here.
        if (auto socket = Above<KTSocket>()) OnBeforeSocketReceive(this, socket);
        Listen(Draggable()->OnDestroyEvent, &Self::DestroyHandler);
    }
    void OnPointerDown(Object*, Vector2) override { SetMainSprite(onDrag, onDragRotation); }
    void OnPointerUp(Object*, Vector2) override {
        if (!IsListed(sockets, Above<KTSocket>())) SetMainSprite(onGround, onGroundRotation);
    }
    void OnBeforeSocketReceive(Object*, KTSocket* socket) override {
        IsListed(sockets, socket) ? ShowInSocket() : SetMainSprite(onGround, onGroundRotation);
    }
    void OnOverHoverUp(Object*, KTHovering* hover) override {
        if (IsListed(sockets, hover->hoverTag)) ShowInSocket();
    }
    void OnRemovedFromSocket(Object*, KTSocket*) override {
        SetMainSprite(onGround, onGroundRotation);
        SetCanStack(true);
    }
    void OnDestroy() override {
        if (setDragStateOnDestroy)
            SetMainSprite(onDrag, onDragRotation);
        else if (setGroundStateOnDestroy)
            SetMainSprite(onGround, onGroundRotation);
    }

  private:
    void ShowInSocket() {
        SetMainSprite(inSocket, inSocketRotation);
        SetCanStack(false);
    }
    void SetCanStack(bool can) {
        if (auto stackable = noStackInGivenSockets ? Get<KTEStackable>() : nullptr) stackable->canStack = can;
    }
    void DestroyHandler() {
        if (onGround)
            SetMainSprite(onGround, onGroundRotation);
        else if (onDrag)
            SetMainSprite(onDrag, onDragRotation);
        else
            SetMainSprite(inSocket, inSocketRotation);
    }
    // A pile with something in it keeps its look. The rotation changes only together with the
    // picture.
    void SetMainSprite(const Ref<Sprite>& look, float rotation) {
        auto pile = Get<KTEStackable>();
        auto thing = Draggable();
        auto main = thing && thing->Sprites() ? thing->Sprites()->MainSprite() : nullptr;
        if (!main || !look || main->GetSprite() == look || (pile && !pile->stack.empty())) return;
        main->transform->SetLocalEuler({0, 0, rotation});
        ShowPicture(thing, look);
    }
};
DESCRIBE(KTESpriteManager, setDragStateOnDestroy, onDrag, onDragRotation, setGroundStateOnDestroy, onGround,
         onGroundRotation, inSocket, inSocketRotation, sockets, noStackInGivenSockets);

}  // namespace

DESCRIBE(KTEToggleAnimation, closed, Anim, AnimationName1, AnimationName2, loopTheSound, sound1, sound2);

void KTEToggleAnimation::Start() {
    if (!Anim) Anim = Get<Animator>();
    if (!closed) Anim->Play(AnimationName1);
    Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Toggle);
}

// Sound and state are both chosen by the old value of closed, so it is flipped last.
void KTEToggleAnimation::Toggle() {
    PlaySound(closed ? sound1 : sound2);
    Anim->Play(closed ? AnimationName1 : AnimationName2);
    closed = !closed;
}
