/*
 * Lets a held brush scrub up and down in a bowl or in its holder. The bowl moves the brush from
 * its hold and exit calls, and asks at each hold whether the lid still lets it. In the holder the
 * brush moves itself, by the steps of the finger.
 */
#include "behaviours/bathroom/toilet_brush.h"

#include "behaviours/animation/frame_animation.h"

DESCRIBE(ScrubbedBowl);

void ScrubbedBowl::Start() { scrubbing = LoopSound(loopSound); }

void ScrubbedBowl::WhenLoaded() {
    if (click) Listen(click->OnPointerDown, &Self::Click_OnPointerDown);
}

bool ScrubbedBowl::IsShut() const {
    // An animated lid counts as shut as soon as it leaves its first picture. isOn decides only
    // when no such animation is watched or found.
    auto lid = watchesLid ? GetFrom<KTEClickObjectAnimation>(click) : nullptr;
    return lid ? !lid->IsAtStart() : isOn;
}

void ScrubbedBowl::OnDraggableHoldOverMe(KTDraggableObject* brush, Vector2) {
    if (!IsToiletBrush(brush)) return;
    if (IsShut()) {  // another finger has closed the lid
        OnDraggableExitOverMe(brush, {});
        return;
    }
    Scrub(brush, this, Bottom() + minY, Bottom() + maxY);
    brush->UpdateSorting(Socket()->SortingOrder() - OrdersBehindFront(), SpriteLayer::S_INTERACTIVE);
    if (!scrubbing.IsPlaying()) scrubbing.Play();
}

void ScrubbedBowl::OnDraggableExitOverMe(KTDraggableObject* brush, Vector2) {
    // Scrub makes the brush a sibling of the bowl. One with another parent is not in the bowl, so
    // there is nothing to take out.
    if (!IsToiletBrush(brush) || brush->transform->Parent() != transform->Parent()) return;
    scrubbing.Stop();
    TakeOutOfBowl(brush);
}

namespace {

// A toilet brush. In its holder it only moves up and down, with the finger.
class KTEToiletBrush2 : public KTInteractive {
    COMPONENT(KTEToiletBrush2, KTInteractive)
    SensitiveType socketTag;

    // Equal values make the first step zero, so the brush doesn't jump to the finger.
    void OnPointerDown(Vector2 position) override { mouseY = prevMouseY = position.y; }
    void OnPointerHold(Vector2 position) override { mouseY = position.y; }
    void OnOverSocketHold(KTSocket* socket) override {
        if (socket->socketTag != socketTag) return;
        float height = socket->Collider()->GetBounds().Size().y / 2;
        transform->SetParent(socket->transform);
        // With a limit of 1, a brush at 0.8 that should rise by 0.5 stops at 1. The rest is
        // dropped, so it follows at once when the finger turns back.
        heightInHolder = Clamp(heightInHolder + mouseY - prevMouseY, -height, height);
        SetLocalPosition({0, heightInHolder});
        Draggable()->UpdateSorting(socket->SortingOrder(), SpriteLayer::S_INTERACTIVE);
        prevMouseY = mouseY;
    }

    void OnOverSocketEnter(KTSocket* socket) override {
        heightInHolder = WorldPosition().y - socket->WorldPosition().y;
    }

    void OnOverSocketExit(KTSocket* socket) override {
        if (socket->socketTag == socketTag) KTUtilities::FreeTransform(this);
    }

  private:
    float mouseY = 0, prevMouseY = 0;
    float heightInHolder = 0;  // units above its middle
};
DESCRIBE(KTEToiletBrush2, socketTag);

}  // namespace
