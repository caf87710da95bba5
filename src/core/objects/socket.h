#pragma once
#include "core/objects/sensitive.h"
#include "engine/physics/colliders.h"

class KTPhysics;

// A region that takes draggables: a chair, a hand, a shelf's hook, a trash can. What it holds stands below it, oldest
// first. Its options may change at any time.
class KTSocket : public ISensitive {
    COMPONENT(KTSocket, ISensitive)

    DelegateDraggable OnBeforeReceivedObject;  // refuse with RemoveOnBeforeRecieveObject
    DelegateDraggable OnReceivedObject;        // it is in its place
    DelegateDraggable OnRemovedObject;
    DelegateDraggable OnGrownBack;  // what was thrown away and came back unseen can be seen now
    DelegateDraggable OnDiscardObject, OnBeforeDiscardObject;
    DelegatePositionedDraggable OnDraggableEnterOverMe, OnDraggableHoldOverMe, OnDraggableDragOverMe,
        OnDraggableExitOverMe, OnDraggableDropOverMe;

    using GetPosition = std::function<Vector2(Vector2)>;
    GetPosition OvverideDraggableLocalPosition;  // has the last word on where things go

    static std::vector<KTSocket*> sockets;  // all there are

    // While things come in by themselves, as those that were there before a restart or that grow back: short sounds are
    // silent, and scripts ask before they begin something.
    static inline bool isQuiet = false;

    SensitiveType socketTag;
    int maxAcceptedItems = 1;                       // below 0: any number
    bool DiscardLastItem = false;                   // a new one pushes the last one out
    bool MoveAnimation = false;                     // things glide to their place
    bool GoToAnchorX = false, GoToAnchorY = false;  // to the place their tag says, not where they were dropped
    bool CalcFromBase = false;                      // that place is for the lowest edge
    float AnimSpeed = 1;
    bool RemoveIfDraggableIsBigger = false;  // refuses what isn't smaller than the socket
    bool MakeShureIsInsideCollider = false;
    bool RecieveIfMiddleInside = false;
    bool ignoreWhenFull = false;  // not noticed after it has received something
    bool UpAnimation = false;     // things are lifted first, by UpDistance
    bool animateScale = false;    // and shrink to nothing
    float UpDistance = 2;
    int objectsSplits = 1;  // places side by side
    Ref<AudioClip> recieveClip;
    float recieveVolume = 1;

    // The draggable's own entry for this socket says how it stands here, unless another is given.
    bool Receive(KTDraggableObject* draggable);
    bool Receive(KTDraggableObject* draggable, const KTSocketTag* tagData, bool playSound = true,
                 KTSensitiveTargetBase* sensitiveTarget = nullptr, bool disableAnimation = false);
    bool CanRecieve(KTDraggableObject* draggable);
    void RemoveOnBeforeRecieveObject(KTDraggableObject* draggable);
    void PlayReceiveSound(KTDraggableObject* draggable, const KTSocketTag* draggableTagData);
    Ref<KTAudioController> AudioController() const { return audioController; }
    void SetAudioController(Ref<KTAudioController> controller) { audioController = std::move(controller); }

    void ReceiveChildren();  // what was put below the socket, or below one of its targets

    bool Remove(KTDraggableObject* draggable);
    bool ForceRemove(KTDraggableObject* draggable);  // without events
    void Discard(KTDraggableObject* draggable);      // removes it and lets it fall
    void RemoveAll();
    void DiscardAll();
    void RemoveNulls();  // those that were destroyed in here

    const std::vector<Ref<KTDraggableObject>>& DraggablesList() const { return socketDraggablesList; }
    bool Contains(const KTDraggableObject* draggable) const;
    int Count() const { return int(socketDraggablesList.size()); }
    Ref<KTDraggableObject> FirstChild() const;
    Ref<KTDraggableObject> FirstPresent() const;  // without what still grows back
    Ref<KTDraggableObject> GetDraggableAtIndex(int index) const { return socketDraggablesList.at(index); }
    bool AcceptMultipleObjects() const { return maxAcceptedItems < 0; }
    Ref<KTDraggableObject> DraggableParent() const;  // who carries this socket
    Ref<Collider2D> Collider();
    bool HasTag(const SensitiveType& tag) const { return tag == socketTag; }

    // Whether there is a free place for something of that size.
    bool IsFitting(const Ref<KTPhysics>& physics);
    bool IsFitting(const Bounds& bounds);
    bool IsFitting(const Bounds& bounds, const Bounds& myBounds);
    void UpdateSorting();   // draws later ones over earlier ones
    void SortCharacters();  // spreads what sits here over the places, in half a second

    void DragOverRegion(Object* sender, KTDraggableObject* draggable, Vector2 position) override;
    void HoldOverRegion(Object* sender, KTDraggableObject* draggable, Vector2 position) override;
    void DropOverRegion(Object* sender, KTDraggableObject* draggable, Vector2 position) override;
    void EnterRegion(Object* sender, KTDraggableObject* draggable, Vector2 position) override;
    void LeaveRegion(Object* sender, KTDraggableObject* draggable, Vector2 position) override;
    void Start() override;

  protected:
    void Prepare() override;
    void Retire() override;

  private:
    bool IsFull() const { return maxAcceptedItems >= 0 && Count() >= maxAcceptedItems; }
    bool TakeOut(KTDraggableObject* draggable, bool quietly);
    Vector2 PlaceFor(KTDraggableObject* draggable, const KTSocketTag& tag);
    Routine YSortItems();
    static Routine YSocketEnterAnimation(Ref<KTSocket> socket, Ref<KTDraggableObject> draggable, Vector2 offset,
                                         KTSocketTag tag, bool playSound);

    Ref<Collider2D> eventCollider;
    Ref<KTAudioController> audioController;
    std::vector<Ref<KTDraggableObject>> socketDraggablesList;
    RoutineHandle sortCorutine;
    bool started = false, isStarting = false;
};
