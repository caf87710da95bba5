#pragma once
#include "core/objects/spawners.h"
#include "core/script.h"

// All the pieces that a spawner gives out, wherever they are. When it has none left, the oldest one that is about goes
// back to it: so no child ever finds a machine empty, also after a restart.
class Stock {
  public:
    // Of a spawner that is there already, as in WhenLoaded.
    void Find(const Ref<KTSpawnerBase>& spawner);
    void HandleGiven(KTDraggableObject* piece);  // it is the newest one now
    // Nothing goes back while there are so many others, or when all are kept. What a finger holds stays there.
    void Refill(Function<bool(const KTDraggableObject*)> isKept = {}, int enough = 1);

  private:
    Ref<KTSpawnerBase> spawner;
    std::vector<Ref<KTDraggableObject>> pieces;  // the newest one at the end
};

// Beside a spawner of several pieces, or above it: there is always one more. The oldest one that is about comes back
// for that, but never the one that was just given, nor what still waits to be taken. Where pieces can be put back into
// their spawner, none comes by itself.
class NeverEmpty : public KTBehaviour {
    COMPONENT(NeverEmpty, KTBehaviour)
    float pause = 0;  // seconds for which it is seen to be empty

    void WhenLoaded() override;

  private:
    void HandleSpawned(Object*, KTDraggableObject* newest);
    void Tend();
    bool IsWanted() const;
    bool IsWaiting(const KTDraggableObject* piece) const;

    Ref<KTSpawnerBase> spawner;
    Ref<KTDraggableObject> newest;
    Stock pieces;
};
