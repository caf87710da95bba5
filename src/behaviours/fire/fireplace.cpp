#include "behaviours/fire/fire.h"
#include "core/objects/response.h"
#include "core/objects/spawners.h"

namespace {

// A fireplace: everything that is put into it lights the fire. Firewood is used up there.
class KTEFirePlaceSocket : public KTResponse {
    COMPONENT(KTEFirePlaceSocket, KTResponse)
    Ref<KTEFire> fire;
    bool burnsEverything = false;  // uses up other things, too

    void OnReceivedObject(KTDraggableObject* wood) override;
};
DESCRIBE(KTEFirePlaceSocket, fire, burnsEverything).ContentOnly({"burnsEverything"});

// A log of wood. In the pile only its end is seen. The fire burns the log, and then it comes back to the pile.
class KTEWoodForFire : public KTInteractive {
    COMPONENT(KTEWoodForFire, KTInteractive)
    KTSocketTag sock;               // of the fireplace
    List<Ref<Sprite>> inContainer;  // looks in the pile; each log has one of them
    KTSocketTag initialSock;        // of the pile

    void Awake() override {
        picture = Within<SpriteRenderer>();
        currSprite = picture->GetSprite();
        defaultSprite = inContainer.empty() ? currSprite : inContainer[Wrap(IdentifierID(), inContainer.size())];
        if (auto pile = Above<KTSocket>()) OnOverSocketRecieve(pile);
    }

    void OnPointerDown(Vector2) override { picture->SetSprite(currSprite); }
    void OnOverSocketRecieve(KTSocket* socket) override {
        if (socket->socketTag == initialSock.socketTag) picture->SetSprite(defaultSprite);
        if (socket->socketTag == sock.socketTag) Draggable()->DestroyMe();
    }

    void SelfDestroy() { SetActive(false); }

  private:
    Ref<SpriteRenderer> picture;
    Ref<Sprite> currSprite, defaultSprite;
};
DESCRIBE(KTEWoodForFire, sock, inContainer, initialSock);
METHODS(KTEWoodForFire, SelfDestroy);

void KTEFirePlaceSocket::OnReceivedObject(KTDraggableObject* wood) {
    if (fire) fire->FireUp();
    if (burnsEverything && !wood->Get<KTEWoodForFire>()) wood->DestroyMe();
}

// Sets each thing on fire that the spawner has just made.
class KTEConstantSpawnerFireExtesion : public KTBehaviour {
    COMPONENT(KTEConstantSpawnerFireExtesion, KTBehaviour)
    Ref<KTConstantSpawner> constSpawner;
    bool needsFire = false;
    RGameObject fire;

    void Start() override {
        if (constSpawner) Listen(constSpawner->OnDraggableSpawned, &Self::HandleDraggable);
    }

  private:
    void HandleDraggable(KTDraggableObject* thing) {
        if (!needsFire || !fire.IsAssigned()) return;
        constexpr float kInFront = -9;
        fire.Target()->transform->SetParent(thing->Sprites()->transform);
        fire.Target()->transform->SetLocalPosition({0, 0, kInFront});
        for (auto* collider : thing->gameObject->AllWithin<BoxCollider2D>()) collider->SetEnabled(true);
        if (auto socket = Within<KTSocket>()) socket->DiscardAll();
    }
};
DESCRIBE(KTEConstantSpawnerFireExtesion, constSpawner, needsFire, fire);

}  // namespace
