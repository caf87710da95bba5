#pragma once
#include "core/objects/clickable.h"
#include "core/objects/socket.h"

class KTShareItem;

// Hands out ready-made things that wait below a pool, and takes them back after DestroyMe. Unless it runs out, it
// always has one more: it adds copies. Once many things lie about, those that have lain there longest come back
// instead, but never a thing that is held, worn, cooked or in a machine.
class KTSpawnerBase : public KTBehaviour {
    COMPONENT(KTSpawnerBase, KTBehaviour)

    DelegateDraggable OnDraggableSpawned;
    DelegateObject OnDraggableAdded;  // a thing came back into the pool
    Delegate OnRanOutOfItems, OnHaveItemsAgain;

    Ref<Transform> poolTransform;         // the first child, unless set
    List<int> prefabsToSpawn;             // identifiers of its things, in order; those of a pool of its own are added
    int lastSpawned = -1;                 // identifier of the thing that was handed out last
    bool runsOut = false;                 // it may become empty; always true without KTPoolManager::spawnersNeverRunOut
    bool spawnAfterOldDestroyed = false;  // a thing only comes out when the last one is back
    bool randomItem = false;
    float TimeBetweenSpawnsStart = 0, TimeBetweenSpawnsEnd = 0;  // the shortest and the longest pause, in seconds
    SpriteLayer layer = SpriteLayer::S_INTERACTIVE;              // where a new thing is drawn
    int sortOrder = 0;

    int AvailItemsCount();              // how many things are left to hand out; the count is remembered
    void ForceUpdateAvailItemsCount();  // call it after another script took a thing out of the pool or put one in

    void FillPool(int leastCount);  // things that lie about come back until so many are in the pool
    void RememberHandedOut(const KTDraggableObject* piece);  // as the last one, so that others come back first
    // Whether no child will miss the piece. Nobody holds it, it isn't on a pile or tray, nothing is in or on it, and no
    // script uses it.
    static bool IsUnused(KTDraggableObject* piece);

    void WhenLoaded() override;

  protected:
    KTSpawnerBase() = default;
    void Prepare() override;

    virtual bool GeneratePrefab(Vector2 position) = 0;
    void SetAvailItemsCount(int count);  // raises OnRanOutOfItems and OnHaveItemsAgain
    bool IsMine(int identifier) const;
    void PrepareStock();                              // call it before the first hand-out
    List<GameObject*> PooledItems(int maxCount = 0);  // 0: all
    void HidePool();
    struct TakenItem {
        Ref<KTDraggableObject> thing;  // null when there was none
        int itemsLeft = 0;
    };
    TakenItem TakeOne(Transform* target);  // moves the next item from the pool to the target
    void PutIntoSocket(KTSocket* socket, KTDraggableObject* thing, KTSocket::Entrance entrance);

    virtual bool IsOffered(const KTDraggableObject*) const { return false; }  // the piece still waits to be taken

    List<Ref<Transform>> poolChildrens;

  private:
    bool IsPoolShared() const;
    void KeepOneMore();
    void DestroySurplus();
    List<Ref<KTDraggableObject>> PiecesOutsidePool() const;  // those outside of the pool, the longest out first
    GameObject* AddCopyOf(const GameObject* piece);          // adds a copy of piece to the pool
    size_t CountCopies() const;                              // number of copies that AddCopyOf added

    List<GameObject*> GetAvailItems();
    void PutIntoPool(KTBehaviour* object);
    bool HandleDestroyObject(KTBehaviour* object);
    void HandleCreatedObject(KTShareItem* item);

    List<int> handedOutIDs;    // the latest one last
    int availItemsCount = -1;  // not counted yet
};

// Hands out an item when the clickable on its object is pressed, or when code asks.
class KTClickSpawner : public KTSpawnerBase {
    COMPONENT(KTClickSpawner, KTSpawnerBase)
    KTClickSpawner() { TimeBetweenSpawnsEnd = 1; }
    // Seconds after an item came out: a finger that lets the item go sooner has only tapped the spawner.
    static constexpr float kTappedOut = 0.4f;

    bool generateInPointer = false;  // straight into the finger that pressed
    Ref<Transform> spawnTarget;      // the spawner itself, unless set; a socket on another object receives the item
    int16_t itemsLeft = -1;          // -1: no limit
    bool canSpawn = true;
    bool answersTaps = true;  // false: only code gets items

    bool GenerateNewItem() { return GeneratePrefab(WorldPosition()); }
    bool GenerateNewItemOffseted(float offsetX, float offsetY);
    bool GenerateNewItemOffsetedAndDrop(float offsetX, float offsetY);
    void Refill(int16_t bonus);
    const List<Ref<Transform>>& PoolChildrens() const { return poolChildrens; }
    Ref<KTDraggableObject> SpawnedDraggable() const { return spawnedDraggable; }

    void Start() override;

  protected:
    void Prepare() override;
    bool GeneratePrefab(Vector2 position) override;

  private:
    void HandlePointerDown(Vector2 position);
    bool IsForeign(KTDraggableObject* thing);
    void PlaceBack(KTDraggableObject* thing);

    double oldTime = 0;  // until then, a press brings nothing out
    double pressTime = 0;
    Ref<KTClickableObject> clickableObject;
    Ref<KTDraggableObject> spawnedDraggable;
};

// Puts items on its targets by itself: on all of them when the room starts, then one after each pause while there is an
// item and a free target. When both times are -1, or equal and above 9999, a script has to ask for the items, until the
// pool has been empty once and an item comes back.
class KTConstantSpawner : public KTSpawnerBase {
    COMPONENT(KTConstantSpawner, KTSpawnerBase)

    List<Ref<Transform>> spawnTargets;
    bool randomSpawnTarget = false;
    int lastSpawnIndex = 0;  // the target where the search for a free one begins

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
    void PopUp(KTDraggableObject* thing);
    void OnBeforeSave();
    void RestartLoop();
    bool IsThereWork();
    Wait WaitForWork(float seconds);  // ends early when there is work
    Routine YStart();
    Routine YSpawnAll();
    Routine Loop();

    RoutineHandle loop;
    bool started = false;
};
