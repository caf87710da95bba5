#pragma once
#include "core/game/identifier.h"
#include "core/objects/sensitive.h"

class KTSocket;

// A target inside a region. It says where, and for which draggables, the region reacts. A region with targets refuses
// every draggable that none of them accepts.
class KTSensitiveTargetBase : public KTBehaviour {
    COMPONENT(KTSensitiveTargetBase, KTBehaviour)

    enum class SensitiveTarget : uint8_t { Socket = 1, Hover = 2 };  // bits
    SensitiveTarget targets{};
    bool animate = false;              // a thing that the socket receives here glides to its place
    float yOffset = 0, radius = 0.5f;  // the centre is yOffset above the object; radius 0 is everywhere

    virtual bool ValidateDraggable(KTDraggableObject* thing, Vector2 pointerPosition) = 0;
    // Whether the target stands for this region and wants the draggable at that position.
    bool Accepts(KTDraggableObject* thing, const ISensitive& region, Vector2 position);

    Vector2 Centre() const { return WorldPosition() + Vector2(0, yOffset); }
    bool IsComppatibleWith(SensitiveTarget target) const { return (int(targets) & int(target)) == int(target); }
    bool ShouldValidate(const ISensitive* region) const;  // only for a KTSocket or KTHovering itself, no derived class
    bool IsDraggableInRadius(KTDraggableObject* thing, Vector2 pointerPosition) const;
    bool Intersects(Vector2 circlePos, Vector2 boxSize, Vector2 boxPos) const;
    List<KTDraggableObject*> DraggablesList() const;  // the draggables on this target

  protected:
    void Prepare() override;
};
ENUM(KTSensitiveTargetBase::SensitiveTarget, Socket, Hover)
OPEN_ENUM(KTSensitiveTargetBase::SensitiveTarget)

// Accepts draggables with a certain tag, which may differ from the socket's own tag.
class KTTaggedSensitiveTarget : public KTSensitiveTargetBase {
    COMPONENT(KTTaggedSensitiveTarget, KTSensitiveTargetBase)
    SensitiveType tagName;
    bool discardLast = false;  // a new one pushes the others out

    bool ValidateDraggable(KTDraggableObject* thing, Vector2 pointerPosition) override;

  protected:
    void Prepare() override;

  private:
    void OnReceivedObject(KTDraggableObject* thing);
    Ref<KTSocket> parentSocket;
};

// Accepts one particular object.
class KTSimpleSensitiveTarget : public KTSensitiveTargetBase {
    COMPONENT(KTSimpleSensitiveTarget, KTSensitiveTargetBase)
    KTIdentifierHolder ID;

    bool ValidateDraggable(KTDraggableObject* thing, Vector2 pointerPosition) override;
};
