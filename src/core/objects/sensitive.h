#pragma once
#include <list>

#include "core/basics/veto.h"
#include "core/objects/sprites.h"

class KTSensitiveTargetBase;

// A region that notices things which a finger holds over it. A socket takes them; a hover region only raises events.
class ISensitive : public IRequireOrderAndLayerUpdate {
    COMPONENT(ISensitive, IRequireOrderAndLayerUpdate)

    // What a region knows of one draggable that is held over it.
    struct HoveringData {
        Ref<KTDraggableObject> draggable;
        Ref<KTSensitiveTargetBase> activeTarget;
        float hoverTime = 0;
        Vector2 pointerPosition;
    };

    // Scripts that may refuse a draggable at a position join here.
    ObjectInterogation<KTDraggableObject*, Vector2> draggableIgnoreInterogations;

    HoveringData* GetHoverData(const KTDraggableObject* draggable);  // null when it isn't over the region
    float GetHoverTime(const KTDraggableObject* draggable);
    const std::list<HoveringData>& GetSensedObjects() const { return sensedObjects; }
    Ref<KTSensitiveTargetBase> GetTarget(KTDraggableObject* draggable);  // one that accepts it at the target's centre
    bool ShouldIgnoreDraggable(KTDraggableObject* draggable, Vector2 position);

    // Chooses one of several regions under the caller. Refused regions don't count. A region with a matching tag wins
    // against its siblings and against regions of things that lie about. Otherwise the region in front wins.
    static Ref<ISensitive> GetSensitive(Object* caller, Vector2 position, const std::vector<ISensitive*>& candidates);
    static bool FrontFirst(Object* caller, ISensitive* current, ISensitive* test);

    // Called by the held draggable. Overrides of Hold, Enter and Leave call their base.
    virtual void DragOverRegion(KTDraggableObject* draggable, Vector2 position);
    virtual void HoldOverRegion(KTDraggableObject* draggable, Vector2 position);
    virtual void DropOverRegion(KTDraggableObject* draggable, Vector2 position);
    virtual void EnterRegion(KTDraggableObject* draggable, Vector2 position);
    virtual void LeaveRegion(KTDraggableObject* draggable, Vector2 position);

  protected:
    ISensitive() = default;
    void Prepare() override;

    std::list<HoveringData> sensedObjects;
    std::vector<Ref<KTSensitiveTargetBase>> sensitiveTargets;  // targets whose nearest region above is this one
};

// A target inside a region. It says where, and for which draggables, the region reacts. A region with targets refuses
// every draggable that none of them accepts.
class KTSensitiveTargetBase : public KTBehaviour {
    COMPONENT(KTSensitiveTargetBase, KTBehaviour)

    enum class SensitiveTarget : uint8_t { Socket = 1, Hover = 2 };  // bits
    SensitiveTarget targets{};
    bool animate = false;              // a thing that the socket receives here glides to its place
    float yOffset = 0, radius = 0.5f;  // around the object's position; radius 0 is everywhere

    virtual bool ValidateDraggable(KTDraggableObject* draggable, Vector2 pointerPosition) = 0;

    Vector2 Centre() const { return WorldPosition() + Vector2(0, yOffset); }
    bool IsComppatibleWith(SensitiveTarget target) const { return (int(targets) & int(target)) == int(target); }
    bool ShouldValidate(const ISensitive* region) const;
    bool IsDraggableInRadius(KTDraggableObject* draggable, Vector2 pointerPosition) const;
    bool Intersects(Vector2 circlePos, Vector2 boxSize, Vector2 boxPos) const;
    std::vector<KTDraggableObject*> DraggablesList() const;  // the draggables on this target

  protected:
    void Prepare() override;
};
ENUM(KTSensitiveTargetBase::SensitiveTarget, Socket, Hover)

// Accepts draggables with a certain tag, which may differ from the socket's own tag.
class KTTaggedSensitiveTarget : public KTSensitiveTargetBase {
    COMPONENT(KTTaggedSensitiveTarget, KTSensitiveTargetBase)
    SensitiveType tagName;
    bool discardLast = false;  // a new one pushes the others out

    bool ValidateDraggable(KTDraggableObject* draggable, Vector2 pointerPosition) override;

  protected:
    void Prepare() override;

  private:
    void OnReceivedObject(KTDraggableObject* draggable);
    Ref<KTSocket> parentSocket;
};
