#include "behaviours/toolkit/names.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/animate/tween.h"

// The bowls of toppings, and what comes out of them.
namespace {

// A socket that takes only things with one of these types in their name, in large or small letters.
class KTCSocketAcceptByString : public KTResponse {
    COMPONENT(KTCSocketAcceptByString, KTResponse)
    List<std::string> types;
    bool Refuses(KTDraggableObject* thing) override { return !NameContainsAny(thing, types); }
};
DESCRIBE(KTCSocketAcceptByString, types);

// Sends each thing that is put into a socket back to where it came from.
class KTCDestroyDraggableOnReceive : public KTBehaviour {
    COMPONENT(KTCDestroyDraggableOnReceive, KTBehaviour)
    Ref<KTSocket> socket;  // null: the one on this object

    void Start() override {
        if (!socket) socket = Get<KTSocket>();
        if (socket) Listen(socket->OnReceivedObject, &Self::HandleReceived);
    }

  private:
    void HandleReceived(KTDraggableObject* thing) { thing->DestroyMe(); }
};
DESCRIBE(KTCDestroyDraggableOnReceive, socket).NotSaved();

// A thing that goes back by itself after a while, unless somebody puts it into a socket.
class KTCDestroySpawnedItem : public KTInteractive {
    COMPONENT(KTCDestroySpawnedItem, KTInteractive)
    float destroyDelay = 10;  // seconds
    bool dontDestroyIfInSocket = true;

    void OnEnable() override {
        bool isKept = dontDestroyIfInSocket && Draggable()->CurrentSocketParent();  // by somebody from the menu strip
        if (!isKept) After(destroyDelay, &Self::DestroyItem);
    }

    void OnDisable() override { CancelAfter(&Self::DestroyItem); }
    void OnOverSocketRecieve(KTSocket*) override {
        if (dontDestroyIfInSocket) CancelAfter(&Self::DestroyItem);
    }

  private:
    void DestroyItem() {
        if (Draggable()->IsMoving()) {  // somebody holds it
            After(destroyDelay, &Self::DestroyItem);
            return;
        }
        Draggable()->DestroyMe();
    }
};
DESCRIBE(KTCDestroySpawnedItem, destroyDelay, dontDestroyIfInSocket);

// Lets each new thing from this object's spawner grow.
class KTCScaleOnSpawn : public KTBehaviour {
    COMPONENT(KTCScaleOnSpawn, KTBehaviour)
    Vector2 scaleFrom{0, 0}, scaleTo{1, 1};
    float time = 0.3f;

    void Start() override {
        if (auto spawner = Get<KTClickSpawner>()) Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
        if (auto spawner = Get<KTConstantSpawner>()) Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
    }

  private:
    void HandleSpawned(KTDraggableObject* thing) {
        auto pictures = thing->Within<KTSprites>();
        if (!pictures) {
            LogWarning("[KTCScaleOnSpawn] Draggable " + thing->GetName() + " not setup properly!", this);
            return;
        }
        pictures->SetScale(scaleFrom);
        Tween::ScaleTo(pictures, scaleTo, time);
    }
};
DESCRIBE(KTCScaleOnSpawn, scaleFrom, scaleTo, time);

}  // namespace
