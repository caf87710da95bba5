#pragma once
#include "core/objects/spawners.h"
#include "core/script.h"

// A cake that can be cut. A finger that rests on it gets one slice, a finger that moves carries the cake. The slices
// come from a spawner below the cake. Its pool holds all five while the cake is whole. After the last slice the cake
// goes back to where it came from.
class SlicedCake : public KTBehaviour {
    COMPONENT(SlicedCake, KTBehaviour)

    static constexpr int kSlices = 5;
    static Ref<KTClickSpawner> SlicesOf(const Component* cake);  // null: a cake without slices
    static bool IsWhole(const Ref<KTClickSpawner>& slices);      // all slices are in the pool

    Ref<KTDraggableObject> Thing() const { return Get<KTDraggableObject>(); }
    bool IsUncut() const { return !slices || slices->itemsLeft < 0 || slices->itemsLeft >= kSlices; }
    void SetCuttable(bool isCuttable) {
        if (slices) slices->SetCollider(isCuttable);
    }

    void Start() override;

  protected:
    SlicedCake() = default;
    virtual KTDraggableObject* Carried() const { return Thing(); }  // what a moving finger carries
    virtual void HandleSlice(KTDraggableObject* /*slice*/, int /*left*/) {}
    virtual void HandleEaten() {}
    virtual void HandleReturned();  // called before it goes back to its pool

    Ref<KTClickSpawner> slices;

  private:
    void GrowAgain();
    void HandleHold(Object*, Vector2 position);
    void HandleUp(Vector2 position);
    void HandleSpawned(KTDraggableObject* slice);
    void HandleBack(KTBehaviour* slice);

    struct Press {
        Vector2 place;
        double since = 0;
        bool isAnswered = false;  // by a slice, or by carrying the cake
    };
    std::optional<Press> press;
};

// The base of machines and stands that serve such cakes, from spawners on them or below them. Before a cake is served,
// its slices are fetched back from all over the town, so that it is whole.
class CakeServer : public KTBehaviour {
    COMPONENT(CakeServer, KTBehaviour)

    List<Ref<KTDraggableObject>> missingSlice;  // hidden cakes that wait for a slice; subclasses save it

    void Awake() override;
    void WhenLoaded() override;

  protected:
    CakeServer() = default;
    bool MakeWhole(KTDraggableObject* cake, KTSocket* socket);  // false: a slice is missing, so the cake waits
    virtual void HandleLoaded() {}                              // a moment after the town was loaded

  private:
    bool HandleDestroyed(KTBehaviour* thing);
    void ReturnMissing();
};
