#include "behaviours/animation/frame_animation.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/lists.h"
#include "core/script.h"
#include "engine/object/unused_fields.h"

namespace {

// The lock of a hotel room's door. It takes keys and cards, and shows the one that is in it. After its own key has been
// in it, taps open the door.
class KTCHotelDoor : public KTBehaviour {
    COMPONENT(KTCHotelDoor, KTBehaviour)
    Ref<KTSocket> socket;                                              // the lock
    List<RGameObject> keySprite1, keySprite2, keySprite3, cardSprite;  // pictures of the key or card in the lock
    int keytype = 0;                                                   // the number of the lock's own key
    List<int> keyIDs;                                                  // numbers of the three kinds of keys
    int cardtype = 0;
    RGameObject rdoor;

    void WhenLoaded() override {
        if (!socket || !rdoor.IsAssigned()) return;
        auto leaf = rdoor.Target()->Get<KTEClickObjectAnimation>();
        Listen(leaf->onStartAnimReached, &Self::HandleClosed);
        Listen(leaf->onEndAnimReached, &Self::HandleOpen);
        socket->SetLocalPositionX(leaf->index != 0 ? kLockXWhenOpen : 0);
        Listen(socket->OnReceivedObject, &Self::HandleRecieve);
        Listen(socket->OnRemovedObject, &Self::HandleRemove);
        socket->draggableIgnoreInterogations.Add(this, &Self::IgnoreDraggable);
        auto key = socket->FirstChild();
        ShowKey(key ? KindOf(key) : kNone);
    }

  private:
    static constexpr int kNone = -1, kCard = 3;
    static constexpr float kLockXWhenOpen = -1;

    static int NumberOf(const KTDraggableObject* key) {
        auto data = key->Within<KTEDataHolder>();
        return data ? data->ints : -1;
    }

    int KindOf(const KTDraggableObject* key) const {
        int number = NumberOf(key);
        return IndexOf(keyIDs, number, number == cardtype ? kCard : kNone);
    }

    bool IgnoreDraggable(KTDraggableObject* key) { return KindOf(key) == kNone; }
    void HandleRecieve(KTDraggableObject* key) {
        ShowKey(KindOf(key));
        if (NumberOf(key) != keytype) return;
        if (auto handle = rdoor.Target()->Within<BoxCollider2D>(Inactive::Include)) handle->SetEnabled(true);
    }

    void HandleRemove() { ShowKey(kNone); }
    void HandleOpen() { socket->SetLocalPositionX(kLockXWhenOpen); }
    void HandleClosed() { socket->SetLocalPositionX(0); }
    void ShowKey(int kind) {
        int number = 0;
        for (auto* looks : {&keySprite1, &keySprite2, &keySprite3, &cardSprite}) {
            for (auto& look : *looks) SetShown(look, number == kind);
            ++number;
        }
    }
};
DESCRIBE_WITH_UNUSED(KTCHotelDoor, socket, keySprite1, keySprite2, keySprite3, cardSprite, keytype,
                     UNUSED_FIELD(bool, foreceUnlock), keyIDs, cardtype, rdoor);

// One half of a double door. When it closes, the other half closes, too.
class KTCCloseOtherDoor : public KTBehaviour {
    COMPONENT(KTCCloseOtherDoor, KTBehaviour)
    Ref<KTClickableObject> otherDoor;

    void WhenLoaded() override {
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleClick);
        Listen(Get<KTEClickObjectAnimation>()->onStartAnimReached, &Self::HandleStart);
    }

  private:
    void HandleClick() {
        auto otherLeaf = OtherLeaf();
        if (!otherLeaf || !Get<KTEClickObjectAnimation>()->inverse || otherLeaf->IsAtStart()) return;
        if (otherLeaf->IsAtEnd())
            otherLeaf->PlayAnimation();
        else
            PutAtStart(otherLeaf);
    }

    void HandleStart() { PutAtStart(OtherLeaf()); }
    Ref<KTEClickObjectAnimation> OtherLeaf() const {
        return otherDoor ? otherDoor->Get<KTEClickObjectAnimation>() : nullptr;
    }
};
DESCRIBE(KTCCloseOtherDoor, otherDoor);

}  // namespace
