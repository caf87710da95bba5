#pragma once
#include "core/objects/sensitive.h"
#include "engine/object/scoped_bool.h"
#include "engine/physics/colliders.h"

class KTPhysics;

// A region that takes draggables: a chair, a hand, a shelf's hook, a trash can. Its things are placed below it in the
// hierarchy, the oldest one first. Its options may change at any time.
//
// Whether a held thing gets into a socket is asked in this order:
// 1. Does a script of the thing or of the socket refuse it? Do all of the socket's targets? Then the region behind the
//    socket counts instead: ISensitive::Refuses, GetSensitive.
// 2. Does an object lie in front of the socket there? Then that object may count instead: HoverTracker::FindHovered.
// 3. Has the thing a tag for the socket? HoverTracker::FindHovered.
// 4. Is there a free place of its size? HoverTracker::FindSocket.
// 5. When the finger lets go: does the tag let the thing in (not with onlyDetectHover)? Is the socket still active and
//    enabled? Release::EnterSocket.
// 6. Is the socket full? Is there still a free place? Does a listener of OnBeforeReceivedObject refuse? Receive.
//
// When a script calls Receive(thing), only the questions 3 and 6 are asked; with a tag, only question 6.
class KTSocket : public ISensitive {
    COMPONENT(KTSocket, ISensitive)

    // Refuse with RemoveOnBeforeRecieveObject, but not in a socket with DiscardLastItem: its old thing is out already.
    DelegateDraggable OnBeforeReceivedObject;
    DelegateDraggable OnReceivedObject;  // the draggable is in its place
    DelegateDraggable OnRemovedObject;
    DelegateDraggable OnGrownBack;                 // a thing that grew back in here is visible now
    DelegateDraggable OnGuestHidden, OnGuestSeen;  // a person in here has gone into the menu strip; is back from there
    DelegateDraggable OnDiscardObject, OnBeforeDiscardObject;
    DelegatePositionedDraggable OnDraggableEnterOverMe, OnDraggableHoldOverMe, OnDraggableDragOverMe,
        OnDraggableExitOverMe, OnDraggableDropOverMe;

    using GetPosition = std::function<Vector2(Vector2)>;
    GetPosition OvverideDraggableLocalPosition;  // gets the default place of a thing and returns another one

    static List<KTSocket*> sockets;  // all that exist

    SensitiveType socketTag;
    int maxAcceptedItems = 1;                       // below 0: any number
    bool DiscardLastItem = false;                   // a new thing pushes the last one out; not if the socket is full
    bool MoveAnimation = false;                     // things glide to their place
    bool GoToAnchorX = false, GoToAnchorY = false;  // things go to their tag's offset, not where they were dropped
    bool CalcFromBase = false;                      // the offset is for the thing's lowest edge
    float AnimSpeed = 1;
    bool RemoveIfDraggableIsBigger = false;  // refuses things that aren't smaller than the socket
    bool MakeShureIsInsideCollider = false;
    bool RecieveIfMiddleInside = false;
    bool ignoreWhenFull = false;  // nothing notices the socket after it has received a thing
    bool UpAnimation = false;     // things are lifted first, by UpDistance
    bool animateScale = false;    // things shrink to nothing on their way in
    float UpDistance = 2;
    int objectsSplits = 1;  // places side by side
    Ref<AudioClip> recieveClip;
    float recieveVolume = 1;

    enum class Entrance : uint8_t {
        Default,         // with a sound, and gliding if the socket's options say so
        Silent,          // without a sound; isQuiet is true meanwhile
        WithoutGliding,  // with a sound
        AtOnce           // silent, and never gliding
    };
    // Puts the draggable into the socket. False when the socket refuses it; then the draggable stays where it is.
    // tagData says how the draggable stands in here. Without it, the draggable's own tag for this socket counts.
    bool Receive(KTDraggableObject* thing, Entrance entrance = Entrance::Default);
    // target: on which of the socket's targets it goes; null: on the first one that accepts it, if there is any.
    bool Receive(KTDraggableObject* thing, const KTSocketTag* tagData, Entrance entrance = Entrance::Default,
                 KTSensitiveTargetBase* target = nullptr);
    // Only whether there is a free place of its size. Tags and scripts may still refuse it: see above.
    bool CanRecieve(KTDraggableObject* thing);
    void RemoveOnBeforeRecieveObject(KTDraggableObject* thing);
    void PlayReceiveSound(KTDraggableObject* thing, const KTSocketTag* draggableTagData);
    Ref<KTAudioController> AudioController() const { return audioController; }
    void SetAudioController(Ref<KTAudioController> controller) { audioController = std::move(controller); }

    void ReceiveChildren();  // receives the draggables below the socket or below one of its targets

    bool Remove(KTDraggableObject* thing);
    bool ForceRemove(KTDraggableObject* thing);  // without OnRemovedObject; the thing keeps its scale
    void Discard(KTDraggableObject* thing);      // removes it and lets it fall
    void RemoveAll();
    void DiscardAll();
    void RemoveNulls();  // forgets things that were destroyed in here

    const List<Ref<KTDraggableObject>>& DraggablesList() const { return socketDraggablesList; }
    bool Contains(const KTDraggableObject* thing) const;
    int Count() const { return int(socketDraggablesList.size()); }
    Ref<KTDraggableObject> FirstChild() const;
    Ref<KTDraggableObject> FirstPresent() const;  // skips things that still grow back
    Ref<KTDraggableObject> GetDraggableAtIndex(int index) const { return socketDraggablesList.at(index); }
    bool AcceptMultipleObjects() const { return maxAcceptedItems < 0; }
    Ref<KTDraggableObject> DraggableParent() const;  // the person or thing that carries this socket, or null
    Ref<Collider2D> Collider();
    bool HasTag(const SensitiveType& tag) const { return tag == socketTag; }

    // Whether there is a free place for something of that size. With a tag, a thing is measured as it would stand here.
    bool IsFitting(KTDraggableObject* thing, const KTSocketTag& tag);
    bool IsFitting(const Ref<KTPhysics>& physics);
    bool IsFitting(const Bounds& bounds);
    bool IsFitting(const Bounds& bounds, const Bounds& myBounds);
    void UpdateSorting();   // draws later ones over earlier ones
    void SortCharacters();  // spreads the people who sit here over the places, in half a second

    // While a held thing has room here, HoldOverRegion is called twice in each frame: once for any region, and once for
    // the socket. So the thing's hover time runs faster: kHoverSpeed for each second.
    static constexpr float kHoverSpeed = 2;

    bool Refuses(KTDraggableObject* thing, Vector2 position) override;
    bool Matches(const KTDraggableObject* thing) const override;
    void DragOverRegion(KTDraggableObject* thing, Vector2 position) override;
    void HoldOverRegion(KTDraggableObject* thing, Vector2 position) override;
    void DropOverRegion(KTDraggableObject* thing, Vector2 position) override;
    void EnterRegion(KTDraggableObject* thing, Vector2 position) override;
    void LeaveRegion(KTDraggableObject* thing, Vector2 position) override;
    void Start() override;

  protected:
    void Prepare() override;
    void AfterDestroy() override;

  private:
    bool IsFull() const { return maxAcceptedItems >= 0 && Count() >= maxAcceptedItems; }
    bool HasSpace() const;  // for any thing that fits
    bool HasPlaceFor(KTDraggableObject* thing, const KTSocketTag& tag);
    bool MakeSpace(const Ref<KTDraggableObject>& growingThing);
    bool TakeIn(KTDraggableObject* thing, KTSocketTag tag, Entrance entrance, KTSensitiveTargetBase* target);
    void PutInPlace(KTDraggableObject* thing, const KTSocketTag& tag, Vector2 position, bool playSound);
    void Attach(KTDraggableObject* thing, const KTSocketTag& tag, KTSensitiveTargetBase* target);
    Vector2 PositionFor(KTDraggableObject* thing, const KTSocketTag& tag);
    enum class Removal : uint8_t { Default, Forced };
    bool TakeOut(KTDraggableObject* thing, Removal removal);
    Routine YSortItems();
    static Routine YSocketEnterAnimation(Ref<KTSocket> socket, Ref<KTDraggableObject> thing, Vector2 position,
                                         KTSocketTag tag, bool playSound);

    Ref<Collider2D> eventCollider;
    Ref<KTAudioController> audioController;
    List<Ref<KTDraggableObject>> socketDraggablesList;
    RoutineHandle sortCorutine;
    bool started = false, isStarting = false;
};

namespace KTUtilities {
// Places a thing that is below the socket as its tag for the socket says. Fingers can't touch it any more, unless
// disableDragCollider is false. Neither of the two hears of it.
void SocketTagTransform(KTSocket* socket, KTDraggableObject* thing, bool disableDragCollider = true);
}  // namespace KTUtilities
