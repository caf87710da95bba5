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
    // Whether a script of the draggable or of this region refuses to let them meet at that position.
    virtual bool Refuses(KTDraggableObject* thing, Vector2 position);
    virtual bool Matches(const KTDraggableObject* thing) const = 0;  // the thing has a tag for this region

    HoveringData* GetHoverData(const KTDraggableObject* thing);  // null when it isn't over the region
    float GetHoverTime(const KTDraggableObject* thing);
    const std::list<HoveringData>& GetSensedObjects() const { return sensedObjects; }
    Ref<KTSensitiveTargetBase> GetTarget(KTDraggableObject* thing);  // null when none accepts the thing at its centre
    // Whether the region has targets and none of them accepts the thing there. The one that does becomes its
    // activeTarget.
    bool ShouldIgnoreDraggable(KTDraggableObject* thing, Vector2 position);

    // Chooses one of several regions under the caller. A region that refuses the caller doesn't count. A region with
    // a matching tag wins against its siblings and against regions of things that lie about. Otherwise the region in
    // front wins. Only a plain KTDraggableObject is refused here. For derived classes, like a laser gun, HoverTracker
    // asks the thing's own scripts later, and the region's scripts aren't asked.
    static Ref<ISensitive> GetSensitive(Object* caller, Vector2 position, const List<ISensitive*>& candidates);
    static bool FrontFirst(Object* caller, ISensitive* current, ISensitive* candidate);

    // How an input in front of the region belongs to it. Then the region may react all the same.
    bool Holds(const IRequireOrderAndLayerUpdate& input) const;  // the input lies in here, or in any socket
    bool IsPartOfSameObject(const IRequireOrderAndLayerUpdate& input) const;

    // Called by the held draggable. Overrides of Hold, Enter and Leave call their base.
    virtual void DragOverRegion(KTDraggableObject* thing, Vector2 position);
    virtual void HoldOverRegion(KTDraggableObject* thing, Vector2 position);
    virtual void DropOverRegion(KTDraggableObject* thing, Vector2 position);
    virtual void EnterRegion(KTDraggableObject* thing, Vector2 position);
    virtual void LeaveRegion(KTDraggableObject* thing, Vector2 position);

  protected:
    ISensitive() = default;
    void Prepare() override;

    Ref<KTSensitiveTargetBase> FindTarget(KTDraggableObject* thing, Vector2 position);  // null when none accepts it

    std::list<HoveringData> sensedObjects;
    List<Ref<KTSensitiveTargetBase>> sensitiveTargets;  // targets whose nearest region above is this one
};
