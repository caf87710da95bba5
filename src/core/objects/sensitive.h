#pragma once
#include <list>

#include "core/objects/sprites.h"
#include "core/objects/veto.h"

class KTSensitiveTargetBase;

// A region that notices what a finger holds over it: a socket, which takes it, or a hover region, which only tells.
class ISensitive : public IRequireOrderAndLayerUpdate {
    COMPONENT(ISensitive, IRequireOrderAndLayerUpdate)

    // What a region knows of one draggable that is held over it.
    struct HoveringData {
        Ref<KTDraggableObject> draggable;
        Ref<KTSensitiveTargetBase> activeTarget;
        float hoverTime = 0;
        Vector2 pointerPosition;
    };

    // Whoever refuses a draggable at a position joins.
    ObjectInterogation<KTDraggableObject*, Vector2> draggableIgnoreInterogations;

    HoveringData* GetHoverData(const KTDraggableObject* draggable);  // null when it isn't over the region
    float GetHoverTime(const KTDraggableObject* draggable);
    const std::list<HoveringData>& GetSensedObjects() const { return sensedObjects; }
    Ref<KTSensitiveTargetBase> GetTarget(KTDraggableObject* draggable);  // the one that takes it at its own centre
    bool ShouldIgnoreDraggable(KTDraggableObject* draggable, Vector2 position);

    // The region that counts among several under the caller: vetoes first, then tags, among siblings and against those
    // of what lies about, then the front.
    static Ref<ISensitive> GetSensitive(Object* caller, Vector2 position, const std::vector<ISensitive*>& candidates);
    static bool FrontFirst(Object* caller, ISensitive* current, ISensitive* test);

    // Called by what is held. Subclasses that override one call the base.
    virtual void DragOverRegion(Object* sender, KTDraggableObject* draggable, Vector2 position);
    virtual void HoldOverRegion(Object* sender, KTDraggableObject* draggable, Vector2 position);
    virtual void DropOverRegion(Object* sender, KTDraggableObject* draggable, Vector2 position);
    virtual void EnterRegion(Object* sender, KTDraggableObject* draggable, Vector2 position);
    virtual void LeaveRegion(Object* sender, KTDraggableObject* draggable, Vector2 position);

  protected:
    ISensitive() = default;
    void Prepare() override;

    std::list<HoveringData> sensedObjects;
    std::vector<Ref<KTSensitiveTargetBase>> sensitiveTargets;  // those whose nearest region this is
};

// A place inside a region that says where, and for which draggables, the region answers. With at least one of them a
// region refuses whatever none accepts.
class KTSensitiveTargetBase : public KTBehaviour {
    COMPONENT(KTSensitiveTargetBase, KTBehaviour)

    enum class SensitiveTarget : uint8_t { Socket = 1, Hover = 2 };  // bits
    SensitiveTarget targets{};
    bool animate = false;              // what a socket receives here moves to its place
    float yOffset = 0, radius = 0.5f;  // around the object's position; radius 0 is everywhere

    virtual bool ValidateDraggable(KTDraggableObject* draggable, Vector2 pointerPosition) = 0;

    Vector2 Centre() const { return WorldPosition() + Vector2(0, yOffset); }
    bool IsComppatibleWith(SensitiveTarget target) const { return (int(targets) & int(target)) == int(target); }
    bool ShouldValidate(const ISensitive* region) const;
    bool IsDraggableInRadius(KTDraggableObject* draggable, Vector2 pointerPosition) const;
    bool Intersects(Vector2 circlePos, Vector2 boxSize, Vector2 boxPos) const;
    std::vector<KTDraggableObject*> DraggablesList() const;  // those that stand here

  protected:
    void Prepare() override;
};
ENUM(KTSensitiveTargetBase::SensitiveTarget, Socket, Hover)

// Accepts what carries a tag, which may be another than the socket's own.
class KTTaggedSensitiveTarget : public KTSensitiveTargetBase {
    COMPONENT(KTTaggedSensitiveTarget, KTSensitiveTargetBase)
    SensitiveType tagName;
    bool discardLast = false;  // a new one pushes the others out

    bool ValidateDraggable(KTDraggableObject* draggable, Vector2 pointerPosition) override;

  protected:
    void Prepare() override;

  private:
    void OnReceivedObject(Object* sender, KTDraggableObject* draggable);
    Ref<KTSocket> parentSocket;
};
