#include "behaviours/animation/frame_animation.h"
#include "behaviours/containers/covers.h"
#include "core/script.h"
#include "engine/animate/animator.h"

// A treasure in the sand.
namespace {

// A chest. A tap opens and shuts it. While it is shut, nobody can see or take the things in it.
class KTCTreasureChest : public KTBehaviour {
    COMPONENT(KTCTreasureChest, KTBehaviour)
    void Start() override {
        auto lid = Get<KTEObjectAnimation>();
        Listen(Get<KTDraggableObject>()->OnTapped, &Self::HandleTap);
        Listen(lid->onEndAnimReached, &Self::HandleOpen);
        Listen(lid->onStartAnimReached, &Self::HandleShut);
    }

    void WhenLoaded() override {
        auto lid = Get<KTEObjectAnimation>();
        if (!lid->isPlaying) SetOpen(!lid->IsAtStart());
    }

    void ForceCloseTreasureChest() {  // like a tap, but only when it is open
        if (Get<KTEObjectAnimation>()->IsAtEnd()) HandleTap();
    }

    void SetOpen(bool open) {  // at once
        PutAtStartOrEnd(Get<KTEObjectAnimation>(), open);
        HandleMoved(open);
    }

  private:
    void HandleTap() { Get<KTEObjectAnimation>()->PlayTheAnimation(); }
    void HandleOpen() { HandleMoved(true); }
    void HandleShut() { HandleMoved(false); }
    void HandleMoved(bool isOpen) {
        Get<KTDraggableObject>()->Physics()->UpdateColliders();  // an open chest may have another size
        SetContentsHidden(!isOpen);
    }

    void SetContentsHidden(bool on) {
        auto place = Within<KTSocket>(Inactive::Include);
        if (!place) return;
        if (!on) BringIntoReach(*place);
        covers.SetHidden(place.get(), on);
    }

    // In a shut chest, content may have switched the loot off, and have moved the area of its place far up.
    static void BringIntoReach(KTSocket& place) {
        constexpr float kFar = 100, kInside = 0.114f;  // heights of this area
        auto area = place.Get<BoxCollider2D>();
        if (area && area->Offset().y >= kFar) area->SetOffset({area->Offset().x, kInside});
        for (auto& loot : place.DraggablesList())
            if (auto picture = loot->Sprites()->MainSprite()) picture->SetEnabled(true);
    }

    SocketCovers covers{this};
};
DESCRIBE(KTCTreasureChest);
METHODS(KTCTreasureChest, ForceCloseTreasureChest);

// A heap of sand over a chest. A shovel moves the sand to a second heap, in as many steps as the heaps have pictures.
// The shovel can also move it back. Then the chest is buried again, unless somebody has taken it.
class KTCBuriedTreasure : public KTBehaviour {
    COMPONENT(KTCBuriedTreasure, KTBehaviour)
    RComponent rAnim;                                       // an animator that shows the shovel at work
    RComponent rTargetSandPile, rDestinationSandPile;       // sockets that take or only notice the shovel
    RComponent rTreasureSocket, rShovelDefaultPosition;     // where the chest lies, and where the shovel belongs
    List<RGameObject> rTargetSprites, rDestinationSprites;  // full to low; low to full
    RComponent rTreasureChest;
    Ref<AudioClip> diggingSound;
    Ref<KTDraggableObject> shovelObject;  // while it digs
    int count = 0;                        // steps so far

    void WhenLoaded() override {
        for (auto* pile : {&rTargetSandPile, &rDestinationSandPile})
            if (auto socket = pile->GetTarget<KTSocket>()) Listen(socket->OnDraggableDropOverMe, &Self::ShovelSand);
        ShowAll();
    }

    void WhenPaused() override {
        if (!shovelObject) return;
        StopAllRoutines();
        EndDig();
    }

  private:
    int Steps() const { return int(std::min(rTargetSprites.size(), rDestinationSprites.size())); }

    void ShovelSand(Object* pile, KTDraggableObject* shovel) {
        bool uncovers = pile == rTargetSandPile.GetTarget<KTSocket>().get();
        int nextCount = count + (uncovers ? 1 : -1);
        if (shovelObject || nextCount < 0 || nextCount > Steps()) {
            if (shovel->Holder() == pile) As<KTSocket>(pile)->Discard(shovel);
            return;
        }
        shovelObject = shovel;
        count = nextCount;
        StartRoutine(Dig(As<KTSocket>(pile), uncovers));
    }

    Routine Dig(Ref<KTSocket> pile, bool uncovers) {
        co_await FrameEnd();
        shovelObject->StopFalling();
        shovelObject->Physics()->SetKinematic(true);
        shovelObject->Sprites()->SetActive(false);
        digging.Close(shovelObject->Physics()->DraggableCollider());  // it is hidden: no finger can take it
        pile->SetCollider(false);
        PlaySound(diggingSound);
        if (auto lid = GetFrom<KTCTreasureChest>(BuriedChest()); lid && !uncovers) lid->ForceCloseTreasureChest();
        if (auto anim = rAnim.GetTarget<Animator>())
            anim->Play(uncovers ? "left_treasure_chest_shovel" : "right_treasure_chest_shovel");
        co_await Seconds(0.4f);
        if (uncovers)
            ShowTarget();
        else
            ShowDestination();
        co_await Seconds(0.6f);  // the sand on the shovel arrives
        ShowAll();
        pile->SetCollider(false);
        co_await Seconds(1);
        EndDig();
    }

    void EndDig() {
        Ref<KTDraggableObject> shovel = shovelObject;
        shovelObject = nullptr;
        digging.Open();
        if (auto anim = rAnim.GetTarget<Animator>(); anim && HasRest(*anim)) anim->Play("default");
        ShowAll();
        if (!shovel) return;
        shovel->Sprites()->SetActive(true);
        shovel->LeaveSocket();
        auto home = rShovelDefaultPosition.GetTarget<KTSocket>();
        auto* tag = home ? shovel->ContainsSocketTag(home->socketTag) : nullptr;
        if (!tag || !home->Receive(shovel, tag)) shovel->BeginDrop();
    }

    static bool HasRest(const Animator& anim) {  // otherwise the shovel's animation only comes to its end
        auto controller = anim.Controller();
        return controller && std::ranges::count(controller->states, "default", &AnimatorState::name);
    }

    void ShowTarget() const {
        for (int i = 0; i < Steps(); ++i) SetShown(rTargetSprites[i], i == count);
    }

    void ShowDestination() const {
        for (int i = 0; i < Steps(); ++i) SetShown(rDestinationSprites[i], i == count - 1);
    }

    Transform* BuriedChest() const {  // null when somebody has taken it
        auto place = rTreasureSocket.GetTarget<KTSocket>();
        auto chest = rTreasureChest.GetTarget<Transform>();
        return place && chest && chest->Parent() == place->transform ? chest.get() : nullptr;
    }

    // Shows the heaps and the chest as they are after count steps.
    void ShowAll() {
        ShowTarget();
        ShowDestination();
        if (auto heap = rTargetSandPile.GetTarget<KTSocket>()) heap->SetCollider(count < Steps());
        if (auto heap = rDestinationSandPile.GetTarget<KTSocket>()) heap->SetCollider(count > 0);
        auto* chest = BuriedChest();
        if (!chest) return;
        bool isBuried = count < Steps();
        if (auto lid = chest->Get<KTCTreasureChest>(); lid && isBuried) lid->SetOpen(false);
        buried.Open();
        if (isBuried)
            buried.CloseAll(chest);
        else if (auto area = chest->Get<Collider2D>())
            area->SetEnabled(true);  // content may have switched it off
    }

    TouchLock buried, digging;
};
DESCRIBE(KTCBuriedTreasure, rAnim, rTargetSandPile, rDestinationSandPile, rTreasureSocket, rShovelDefaultPosition,
         rTargetSprites, rDestinationSprites, rTreasureChest, diggingSound, shovelObject, count);

// On a chest: while it is open, it is drawn in front of its neighbours.
class KTCBeachTreasureChestHelper : public KTBehaviour {
    COMPONENT(KTCBeachTreasureChestHelper, KTBehaviour)
    int targetSortingOrder = 14;

    void Start() override {
        auto lid = Get<KTEClickObjectAnimation>();
        defaultSortingOrder = Get<SortingGroup>()->SortingOrder();
        Listen(lid->onEndAnimReached, &Self::ChangeSortingOrder);
        Listen(lid->onStartAnimReached, &Self::ResetSortingOrder);
    }

    void WhenLoaded() override {
        if (Get<KTEClickObjectAnimation>()->IsAtEnd()) ChangeSortingOrder();
    }

    void BeforeSave() override { ResetSortingOrder(); }  // a restart takes the saved order for that of a shut chest

  private:
    void ChangeSortingOrder() { Get<SortingGroup>()->SetSortingOrder(targetSortingOrder); }
    void ResetSortingOrder() { Get<SortingGroup>()->SetSortingOrder(defaultSortingOrder); }
    int defaultSortingOrder = 0;
};
DESCRIBE(KTCBeachTreasureChestHelper, targetSortingOrder).NotSaved();

}  // namespace
