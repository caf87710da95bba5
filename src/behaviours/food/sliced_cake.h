#pragma once
#include "core/objects/spawners.h"
#include "core/script.h"

// A cake that is cut: a finger that rests on it gets one slice, a finger that moves carries the cake. Its slices come
// from a spawner below it, whose pool holds all five while the cake is whole. When the last one is gone, so is the
// cake, back where it came from.
class SlicedCake : public KTBehaviour {
    COMPONENT(SlicedCake, KTBehaviour)

    static constexpr int kSlices = 5;
    static Ref<KTClickSpawner> SlicesOf(const Component* cake);  // null: it isn't cut
    static bool IsWhole(const Ref<KTClickSpawner>& slices);      // none of them lies about

    Ref<KTDraggableObject> Thing() const { return Get<KTDraggableObject>(); }
    bool IsUncut() const { return slices && (slices->itemsLeft < 0 || slices->itemsLeft >= kSlices); }
    void LetCut(bool on) {
        if (slices) slices->SetCollider(on);
    }

    void Start() override;
    void LateUpdate() override;

  protected:
    SlicedCake() = default;
    virtual KTDraggableObject* Carried() const { return Thing(); }  // by who pulls at it
    virtual void HandleSlice(KTDraggableObject* /*slice*/, int /*left*/) {}
    virtual void HandleEaten() {}
    virtual void HandleReturned();  // to its pool

    Ref<KTClickSpawner> slices;

  private:
    void GrowAgain();
    void HandleHold(Object*, Vector2 position);
    void HandleUp(Object*, Vector2 position);
    void HandleSpawned(Object*, KTDraggableObject* slice);
    void HandleBack(Object*, KTBehaviour* slice);

    struct Press {
        Vector2 place;
        float since = 0;
        bool isAnswered = false;
    };
    std::optional<Press> press;
};

// The base of what serves such cakes, from spawners on it or below it. A cake is whole again before it is served, even
// if its slices have to be fetched from all over the town.
class CakeServer : public KTBehaviour {
    COMPONENT(CakeServer, KTBehaviour)

    std::vector<Ref<KTDraggableObject>> missingSlice;  // cakes that wait, unseen, for theirs; named in DESCRIBE

    void Awake() override;
    void WhenLoaded() override;

  protected:
    CakeServer() = default;
    bool MakeWhole(KTDraggableObject* cake, KTSocket* place);  // false: it isn't there any more
    virtual void HandleLoaded() {}                             // a moment after the town was

  private:
    bool HandleDestroyed(KTBehaviour* thing);
    void ReturnMissing();
};
