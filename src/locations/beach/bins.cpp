#include "behaviours/characters/figure.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "locations/beach/water.h"

// Bins on the beach, which take rubbish.
namespace {

// A bin with a gauge. For every trashItems pieces of rubbish it gives a heart. All other things come out again at once.
class KTCBeachRecycleBin : public KTResponse {
    COMPONENT(KTCBeachRecycleBin, KTResponse)
    RGameObject indicator;  // the needle
    int trashItems = 4;
    Ref<GameObject> heartPrefab;
    List<Ref<AudioClip>> sounds;  // the first sound is for the last piece
    bool keepsCount = false;      // after a restart the needle tells how full the bin is; else the bin is empty then

    void WhenLoaded() override {
        MakeTouchable(this);
        if (items > 0) return;
        if (keepsCount)
            items = ItemsOnGauge();
        else
            ResetIndicator();
    }

    void ResetIndicator() {
        items = trashItems;
        MoveIndicator(items);
    }

    void BeforeSave() override {
        bool isWaiting = heart && !heart->IsTaken();
        if (owesHeart || isWaiting) items = 1;  // after a restart there is no heart, and the last piece lies outside
        auto needle = indicator.Target();
        if (!needle) return;
        Tween::Stop(needle);
        needle->transform->SetLocalEuler({0, 0, AngleFor(items)});
    }

    bool Refuses(KTDraggableObject* thing) override { return thing->Get<Figure>(); }
    void OnReceivedObject(KTDraggableObject* thing) override {
        LockFor(1);  // while the needle moves
        StartRoutine(Sort(thing));
    }

  private:
    static constexpr float kEmpty = 120;                 // degrees
    static constexpr float kForward = 0.9f, kAside = 1;  // units from the bin to things that come out
    int Step() const { return std::max(240 / std::max(trashItems, 1), 1); }  // whole degrees for each piece
    float AngleFor(int left) const { return kEmpty - float(Step() * (trashItems - left)); }

    int ItemsOnGauge() const {
        auto needle = indicator.Target();
        float turned = needle ? Repeat(kEmpty - needle->transform->LocalEuler().z + 1, 360) : 0;
        return trashItems - int(turned / float(Step()) + 0.5f) % std::max(trashItems, 1);
    }

    Tween MoveIndicator(int left) {
        if (!indicator.Target()) return {};
        return Tween::RotateTo(indicator.Target(), AngleFor(left)).Local().FullWay().Ease(Ease::InOutBack);
    }

    Vector2 Foot() const {  // the opening may be a part of the bin, or the bin itself
        auto bin = transform->Parent();
        return GetFrom<SpriteRenderer>(bin) ? bin->Position() : transform->Position();
    }

    Routine Sort(Ref<KTDraggableObject> thing) {
        co_await FrameEnd();
        if (!thing || !Socket()->Contains(thing)) co_return;
        auto data = thing->Get<KTEDataHolder>();
        if (!data || data->strings != "garbage") {
            Socket()->Remove(thing);
            thing->SetWorldPosition(Foot() + Vector2(Random::Range(-kAside, kAside), -kForward));
            thing->BeginDrop();  // on the sand, and not into the sea behind
            co_await MoveIndicator(items - 1);
            co_await MoveIndicator(items);
            co_return;
        }
        Socket()->Remove(thing);
        thing->DestroyMe();  // it grows back where it lay
        if (size_t(--items) < sounds.size()) PlaySoundHere(sounds[items]);
        bool isFull = items == 0;
        if (isFull) items = trashItems;
        owesHeart = isFull;
        co_await MoveIndicator(isFull ? 0 : items);
        if (!isFull) co_return;
        owesHeart = false;
        heart = LetHeartRise(heartPrefab, this, WorldPosition(), 0.5f);
        MoveIndicator(items);
    }

    int items = 0;  // pieces that are still missing for a heart
    bool owesHeart = false;
    Ref<KTCHeart> heart;  // the last one
};
DESCRIBE(KTCBeachRecycleBin, indicator, trashItems, heartPrefab, sounds, keepsCount).ContentOnly({"keepsCount"});
METHODS(KTCBeachRecycleBin, ResetIndicator);

// A bin. Its lid opens when something is held over it, or after a tap.
class KTCBeachTrashCanWithLid : public KTBehaviour {
    COMPONENT(KTCBeachTrashCanWithLid, KTBehaviour)
    Ref<AudioClip> openSound, closeSound;
    Ref<KTSocket> socket;
    Ref<KTClickableObject> clickable;
    Ref<SpriteRenderer> closedState, opennedState;
    bool isOpen = false;

    void Start() override {
        if (socket) {
            Listen(socket->OnDraggableEnterOverMe, &Self::HandleEnter);
            Listen(socket->OnDraggableExitOverMe, &Self::HandleLeft);
            Listen(socket->OnReceivedObject, &Self::HandleLeft);
        }
        if (clickable) Listen(clickable->OnPointerUp, &Self::HandleOnPointerUp);
        ShowLid();
    }

    void BeforeSave() override { SetOpen(false); }  // it shuts by itself, but not after a restart

  private:
    void SetOpen(bool on) {
        CancelAfter(&Self::CloseLid);
        isOpen = on;
        ShowLid();
    }

    void ShowLid() {
        SetPictureShown(closedState, !isOpen);
        SetPictureShown(opennedState, isOpen);
    }

    void HandleEnter() {
        if (!isOpen) PlaySoundHere(openSound, 0.8f);
        SetOpen(true);
    }

    void HandleLeft() {
        CancelAfter(&Self::CloseLid);
        if (isOpen) After(0.5f, &Self::CloseLid);
    }

    void HandleOnPointerUp() {
        if (isOpen) {
            SetOpen(false);
            return;
        }
        HandleEnter();
        After(1, &Self::CloseLid);
    }

    void CloseLid() {
        SetOpen(false);
        PlaySoundHere(closeSound, 0.8f);
    }
};
DESCRIBE(KTCBeachTrashCanWithLid, openSound, closeSound, socket, clickable, closedState, opennedState, isOpen);

}  // namespace
