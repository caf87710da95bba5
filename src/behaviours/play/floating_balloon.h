#pragma once
#include "core/script.h"

// A balloon. When a finger lets go a full one, it rises again. When it is out of sight, it goes back to the place where
// it came from, in any room. The field ints of its KTEDataHolder tells its kind: other things, like roses, should have
// another number there.
class FloatingBalloon : public KTInteractive {
    COMPONENT(FloatingBalloon, KTInteractive)

    static constexpr float kSmallScale = 0.7f;  // of a full balloon

    // Whether the field ints of its KTEDataHolder is this number. False for null.
    static bool IsOfKind(const KTDraggableObject* thing, int kind);
    // Gives this script to a thing without it, until the next restart. Call it before the thing may rise.
    static void AddTo(KTDraggableObject* balloon);
    static void LetRise(KTDraggableObject* balloon, float lift = 0.1f);  // lift: a part of gravity
    // Changes a balloon's size, 1 when it is full. Also its height in a hand, which holds the end of its string.
    static void Resize(KTDraggableObject* balloon, float size);

    void Start() override;
    void BeforeSave() override;
    void Update() override;
    void OnAir() override;
    void OnGroundPlaced(Collider2D*) override { OnAir(); }  // also when let go low over the floor
    void OnRemovedFromSocket(KTSocket*) override { leavesSocketSmall = std::abs(Scale().x - kSmallScale) < 0.01f; }

  private:
    void KeepSize();
    bool leavesSocketSmall = false;
    bool isForToday = false;  // after a restart it is a plain thing again
};
