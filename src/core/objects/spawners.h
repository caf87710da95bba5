#pragma once
#include "core/objects/clickable.h"
#include "core/objects/draggable.h"

class KTShareItem;

// Hands out ready-made things that wait below a pool, and takes them back after DestroyMe. It always has one more: when
// the pool is empty, the thing that has lain about longest comes back, but never a thing that is held, worn, cooked or
// in a machine. When all things are in use, the spawner adds a copy.
class KTSpawnerBase : public KTBehaviour {
    COMPONENT(KTSpawnerBase, KTBehaviour)

    DelegateDraggable OnDraggableSpawned;
    DelegateObject OnDraggableAdded;  // a thing came back into the pool
    Delegate OnRanOutOfItems, OnHaveItemsAgain;

    Ref<Transform> poolTransform;     // the first child, unless set
    std::vector<int> prefabsToSpawn;  // identifiers of its things, in order; those of the pool's children are added

    int AvailItemsCount();              // how many things are left to hand out; the count is remembered
    void ForceUpdateAvailItemsCount();  // call it after another script took a thing out of the pool or put one in

    bool runsOut = false;                            // it may become empty, like a cake without slices
    void Gather(int enough);                         // things that lie about come back until so many are in the pool
    void NoteGiven(const KTDraggableObject* piece);  // marks it as handed out last, so that others come back first
    // Whether no child will miss the piece. Nobody holds it, it isn't on a pile or tray, nothing is in or on it, and no
    // script uses it.
    static bool LiesAbout(KTDraggableObject* piece);

    void WhenLoaded() override;

  protected:
    KTSpawnerBase() = default;
    void Prepare() override;

    virtual bool GeneratePrefab(Vector2 position) = 0;
    void SetAvailItemsCount(int count);  // raises OnRanOutOfItems and OnHaveItemsAgain
    bool IsMine(int identifier) const;
    void FindStock(int& lastSpawned);  // call it before the first hand-out; changes -1 to the first identifier
    std::vector<GameObject*> PooledItems(int most = 0);
    void HidePool();
    // Moves the next item from the pool to the target. candidates becomes the number of items that were there.
    Ref<KTDraggableObject> TakeOne(bool random, Transform* target, int& candidates);
    void PutInto(KTSocket* socket, KTDraggableObject* draggable, bool playSound);

    virtual bool IsOffered(const KTDraggableObject*) const { return false; }  // the piece still waits to be taken

    std::vector<Ref<Transform>> poolChildrens;

  private:
    void KeepOneMore();
    void DropSurplus();
    std::vector<Ref<KTDraggableObject>> PiecesOut() const;  // those outside of the pool, the longest out first
    GameObject* AddLike(const GameObject* piece);           // adds a copy of piece to the pool
    size_t Copies() const;                                  // number of copies that AddLike added

    std::vector<int> given;  // identifiers of the things handed out, the latest one last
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
    void HandlePointerDown(Vector2 position);
    bool IsForeign(KTDraggableObject* draggable);
    void PlaceBack(KTDraggableObject* draggable);

    float oldTime = 0;
    Ref<KTClickableObject> clickableObject;
    Ref<KTDraggableObject> spawnedDraggable;
};

// Puts items on its targets by itself: on all of them when the room starts, then one after each pause while there is an
// item and a free target. When both times are -1, or equal and above 9999, it waits until a script asks for an item.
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
    void RestartLoop();
    bool IsThereWork();
    Wait Hang(float seconds);  // ends early when there is work
    Routine YStart();
    Routine YSpawnAll();
    Routine Loop();

    RoutineHandle loop;
    bool started = false;
};
