#pragma once
#include "core/objects/clickable.h"
#include "core/objects/draggable.h"

class KTShareItem;

// Hands out ready-made things that sleep below a pool, known by their identifiers, and takes them back when they are
// disposed of. It always has one more: what has lain about longest comes back for that, but nothing that is held, worn,
// cooked or in a machine; and when all are in use, the pool grows.
class KTSpawnerBase : public KTBehaviour {
    COMPONENT(KTSpawnerBase, KTBehaviour)

    DelegateDraggable OnDraggableSpawned;
    DelegateObject OnDraggableAdded;  // came back
    Delegate OnRanOutOfItems, OnHaveItemsAgain;

    Ref<Transform> poolTransform;     // the first child, unless set
    std::vector<int> prefabsToSpawn;  // identifiers, in order; those of the pool's children join them

    int AvailItemsCount();              // how many are left to hand out: remembered, and told when it changes
    void ForceUpdateAvailItemsCount();  // after somebody else took one out of the pool, or put one there

    bool runsOut = false;     // on purpose, as the slices of a cake
    void Gather(int enough);  // what lies about comes back, until so many are in the pool
    void NoteGiven(const KTDraggableObject* piece);  // just now: the others come back before it
    // In nobody's hand, on no pile or tray, with nothing in or on it, and no script busy with it: no child misses it.
    static bool LiesAbout(KTDraggableObject* piece);

    void WhenLoaded() override;

  protected:
    KTSpawnerBase() = default;
    void Prepare() override;

    virtual bool GeneratePrefab(Vector2 position) = 0;
    void SetAvailItemsCount(int count);  // tells when they ran out, and when there are some again
    bool IsMine(int identifier) const;
    void FindStock(int& lastSpawned);  // before the first is handed out; -1 becomes that one
    std::vector<GameObject*> PooledItems(int most = 0);
    void HidePool();
    // The next item, out of the pool and at the target; candidates is how many there were.
    Ref<KTDraggableObject> TakeOne(bool random, Transform* target, int& candidates);
    void PutInto(KTSocket* socket, KTDraggableObject* draggable, bool playSound);

    virtual bool IsOffered(const KTDraggableObject*) const { return false; }  // still waits to be taken

    std::vector<Ref<Transform>> poolChildrens;

  private:
    void KeepOneMore();
    void DropSurplus();
    std::vector<Ref<KTDraggableObject>> PiecesOut() const;  // the one that was given longest ago first
    GameObject* AddLike(const GameObject* piece);           // to the pool
    size_t Copies() const;                                  // that were added so

    std::vector<int> given;  // identifiers, the newest one at the end
    int GetAvailItems(std::vector<GameObject*>& items);
    int Recount();
    void TakeBack(KTBehaviour* object);
    bool HandleDestroyObject(KTBehaviour* object);
    void HandleCreatedObject(KTShareItem* item);

    int availItemsCount = -1;  // not counted yet
};

// Hands out an item when the clickable on its object is pressed, or when code asks.
class KTClickSpawner : public KTSpawnerBase {
    COMPONENT(KTClickSpawner, KTSpawnerBase)

    bool randomItem = false;
    bool generateInPointer = false;  // straight into the finger that pressed
    float TimeBetweenSpawnsStart = 0, TimeBetweenSpawnsEnd = 1;
    Ref<Transform> spawnTarget;  // itself, unless set; a socket there receives the item
    int lastSpawned = -1;
    bool spawnAfterOldDestroyed = false;
    int16_t itemsLeft = -1;  // -1: no limit
    SpriteLayer layer = SpriteLayer::S_INTERACTIVE;
    int sortOrder = 0;
    bool canSpawn = true;

    bool GenerateNewItem() { return GeneratePrefab(WorldPosition()); }
    bool GenerateNewItemOffseted(float offsetX, float offsetY);
    bool GenerateNewItemOffsetedAndDrop(float offsetX, float offsetY);
    void Refill(int16_t bonus);
    const std::vector<Ref<Transform>>& PoolChildrens() const { return poolChildrens; }
    Ref<KTDraggableObject> SpawnedDraggable() const { return spawnedDraggable; }

    void Start() override;

  protected:
    void Prepare() override;
    bool GeneratePrefab(Vector2 position) override;

  private:
    void HandlePointerDown(Object* sender, Vector2 position);
    bool IsForeign(KTDraggableObject* draggable, Vector2 position);
    void PlaceBack(Object* sender, KTDraggableObject* draggable);

    float oldTime = 0;
    Ref<KTClickableObject> clickableObject;
    Ref<KTDraggableObject> spawnedDraggable;
};

// Keeps items coming at its targets by itself: all at once when the room starts, then one after a pause whenever there
// is an item and a free target. Equal times of -1 or above 9999 leave it to others to ask.
class KTConstantSpawner : public KTSpawnerBase {
    COMPONENT(KTConstantSpawner, KTSpawnerBase)

    std::vector<Ref<Transform>> spawnTargets;
    bool randomSpawnTarget = false, randomItem = false;
    float TimeBetweenSpawnsStart = 0, TimeBetweenSpawnsEnd = 0;
    int lastSpawned = -1, lastSpawnIndex = 0;
    bool spawnAfterOldDestroyed = false;  // with one target: only when the last item is back
    SpriteLayer layer = SpriteLayer::S_INTERACTIVE;
    int sortOrder = 0;

    void SpawnAll();
    bool GenerateNewItem();

    void Start() override;
    void OnEnable() override;
    void OnDisable() override;

  protected:
    void Prepare() override;
    bool GeneratePrefab(Vector2 position) override;
    bool IsOffered(const KTDraggableObject* piece) const override;

  private:
    Transform* GetSpawnTarget();
    void PopUp(KTDraggableObject* draggable);
    void OnBeforeSave();
    void RestartLoop(Object* sender);
    bool IsThereWork();
    Wait Hang(float seconds);  // ends early when there is work
    Routine YStart();
    Routine YSpawnAll();
    Routine YLoop();

    RoutineHandle loop;
    bool started = false;
};
