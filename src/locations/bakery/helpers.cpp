#include "behaviours/containers/spawner_display.h"
#include "core/game/debug_log.h"
#include "core/objects/response.h"
#include "locations/bakery/ghosts.h"

// Small rules for places and for what comes out of spawners.
namespace {

// Only for things in whose names one of these stands, in large or small letters.
class KTCSocketAcceptByString : public KTResponse {
    COMPONENT(KTCSocketAcceptByString, KTResponse)
    std::vector<std::string> types;
    bool Refuses(KTDraggableObject* thing) override {
        auto isIt = [&](auto& type) { return NameContains(thing, type, Letters::AnyCase); };
        return std::none_of(types.begin(), types.end(), isIt);
    }
};
DESCRIBE(KTCSocketAcceptByString, types);

// For firewood, which can be taken from its pile again at once.
class KTCPizzaLogDestroyer : public KTResponse {
    COMPONENT(KTCPizzaLogDestroyer, KTResponse)
    Ref<KTESpawnerContentDisplay> spawner;  // the pile

    bool Refuses(KTDraggableObject* thing) override { return !NameContains(thing, "Log"); }
    void OnReceivedObject(Object*, KTDraggableObject* log) override {
        float delay = spawner ? std::exchange(spawner->delay, 0) : 0;
        log->DestroyMe();
        if (spawner) spawner->delay = delay;
    }
};
DESCRIBE(KTCPizzaLogDestroyer, spawner);

// What is put there goes back where it came from.
class KTCDestroyDraggableOnReceive : public KTBehaviour {
    COMPONENT(KTCDestroyDraggableOnReceive, KTBehaviour)
    Ref<KTSocket> socket;  // its own, unless set

    void Start() override {
        if (!socket) socket = Get<KTSocket>();
        if (socket) Listen(socket->OnReceivedObject, &Self::HandleReceived);
    }

  private:
    void HandleReceived(Object*, KTDraggableObject* thing) { thing->DestroyMe(); }
};
DESCRIBE(KTCDestroyDraggableOnReceive, socket)
.NotSaved();

// Goes back by itself after a while, unless it was put away.
class KTCDestroySpawnedItem : public KTInteractive {
    COMPONENT(KTCDestroySpawnedItem, KTInteractive)
    float destroyDelay = 10;  // seconds
    bool dontDestroyIfInSocket = true;

    void OnEnable() override { After(destroyDelay, &Self::DestroyItem); }
    void OnDisable() override { CancelAfter(&Self::DestroyItem); }
    void OnOverSocketRecieve(Object*, KTSocket*) override {
        if (dontDestroyIfInSocket) CancelAfter(&Self::DestroyItem);
    }

  private:
    void DestroyItem() {
        if (Draggable()->IsMoving()) return After(destroyDelay, &Self::DestroyItem);  // somebody holds it
        Draggable()->DestroyMe();
    }
};
DESCRIBE(KTCDestroySpawnedItem, destroyDelay, dontDestroyIfInSocket);

// What comes from the spawner beside it grows.
class KTCScaleOnSpawn : public KTBehaviour {
    COMPONENT(KTCScaleOnSpawn, KTBehaviour)
    Vector2 scaleFrom{0, 0}, scaleTo{1, 1};
    float time = 0.3f;

    void Start() override {
        if (auto spawner = Get<KTClickSpawner>()) Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
        if (auto spawner = Get<KTConstantSpawner>()) Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
    }

  private:
    void HandleSpawned(Object*, KTDraggableObject* thing) {
        auto pictures = thing->Below<KTSprites>();
        if (!pictures)
            return KTCDebugLogDisplayer::OwnPrinter(
                "[KTCScaleOnSpawn] Draggable " + thing->GetName() + " not setup properly!", this);
        pictures->SetScale(scaleFrom);
        Tween::ScaleTo(pictures, scaleTo, time);
    }
};
DESCRIBE(KTCScaleOnSpawn, scaleFrom, scaleTo, time);

// While one of its things is held, it is seen faintly in all places where it may go.
class KTCSocketItemPreviewer : public KTBehaviour {
    COMPONENT(KTCSocketItemPreviewer, KTBehaviour)
    struct SocketItemPreview {
        RECORD(SocketItemPreview)
        Ref<GameObject> socketItem;
        std::vector<Ref<KTSocket>> sockets;
    };
    std::vector<SocketItemPreview> previewItems;

    void WhenLoaded() override {
        for (auto& preview : previewItems) {
            auto thing = preview.socketItem ? preview.socketItem->Get<KTDraggableObject>() : nullptr;
            if (!thing) continue;
            Listen(thing->OnPointerDown, &Self::GeneratePreviews);
            Listen(thing->OnPointerUp, &Self::HandleLetGo);
        }
    }

  private:
    void GeneratePreviews(Object* held, Vector2) {
        constexpr float kFaint = 0.25f;
        ghosts.Clear();
        for (auto& preview : previewItems) {
            if (!preview.socketItem || preview.socketItem->name != held->GetName()) continue;
            for (auto& place : preview.sockets)
                if (place && (place->Count() == 0 || place->maxAcceptedItems == 0))
                    ghosts.Show(As<KTDraggableObject>(held), place->transform, kFaint);
        }
    }
    void HandleLetGo() { ghosts.Clear(); }
    Ghosts ghosts;
};
DESCRIBE(KTCSocketItemPreviewer::SocketItemPreview, socketItem, sockets);
DESCRIBE(KTCSocketItemPreviewer, previewItems)
.NotSaved();

}  // namespace
