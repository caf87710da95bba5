#include "behaviours/tools/fire.h"
#include "behaviours/tools/fire_box.h"
#include "behaviours/tools/held_tool.h"
#include "core/objects/response.h"
#include "core/objects/spawners.h"

// Things that feed fires, and tools that put them out.
namespace {

// A fire extinguisher. It sprays foam onto the fire at its nozzle or behind it, and makes the fire smaller in every
// frame.
class KTEExtinguisher : public HeldTool {
    COMPONENT(KTEExtinguisher, HeldTool)
    Delegate onStartExtinguish, onStopExtinguish;
    Vector2 hitPoint;  // the nozzle
    Effect psInstantiate;
    float extinguishAngle = 30;
    float extinguishTime = 5;
    Ref<AudioClip> sound;

    void Start() override {
        whileOn.sound = LoopSound(sound);
        whileOn.effect = psInstantiate;
        workingAngle = extinguishAngle;
        Super::Start();
    }

    void OnPointerHold(Object*, Vector2) override {
        auto fire = Find<KTEFire>(WorldPosition() + hitPoint);
        if (!fire) fire = Find<KTEFire>(WorldPosition() + Vector2(0, hitPoint.y));  // held right before the flames
        WorkOn(fire);
        if (fire) fire->Extinguish();
    }

    void Switch(bool on) override {
        if (on != isOn) (on ? onStartExtinguish : onStopExtinguish)(this);
        Super::Switch(on);
    }
};
DESCRIBE(KTEExtinguisher, hitPoint, psInstantiate, extinguishAngle, extinguishTime, sound);

// An emergency hammer. Held to the right of a glass box, it breaks the glass. When a finger drops it on the glass, it
// strikes once.
class KTEEmergencyHammer : public HeldTool {
    COMPONENT(KTEEmergencyHammer, HeldTool)
    Ref<AudioClip> hitGlass, breakGlass;
    float rotateZ = 0;  // degrees, at the end of a blow

    void OnPointerHold(Object*, Vector2) override {
        constexpr float kReach = 2;
        WorkOn(Find<KTCMuseumFirebox>(WorldPosition(), 1, [this](auto* box) {
            float way = WorldPosition().x - box->WorldPosition().x;
            return box->canBreak && way > 0 && way < kReach;
        }));
    }

    void OnPointerUp(Object* sender, Vector2 finger) override {
        Super::OnPointerUp(sender, finger);
        auto box = Find<KTCMuseumFirebox>(WorldPosition(), 1, [](auto* found) { return found->canBreak; });
        if (box) box->OnPointerDown(this, finger);
    }

  private:
    Routine Work() override {
        constexpr int kBlows = 3;
        Ref<KTCMuseumFirebox> box = Target<KTCMuseumFirebox>();
        co_await Seconds(0.5f);
        for (int blow = 1; blow <= kBlows; ++blow) {
            co_await Tip(rotateZ, 0.3f);
            box->ChangeWindowState();
            PlaySound(blow < kBlows ? hitGlass : breakGlass);
            co_await Tip(0, 0.5f);
        }
        box->ChangeWindowState();
    }
};
DESCRIBE(KTEEmergencyHammer, hitGlass, breakGlass, rotateZ);

// A fireplace: everything that is put into it lights the fire.
class KTEFirePlaceSocket : public KTResponse {
    COMPONENT(KTEFirePlaceSocket, KTResponse)
    Ref<KTEFire> fire;

    void OnReceivedObject(Object*, KTDraggableObject* wood) override;
};
DESCRIBE(KTEFirePlaceSocket, fire);

// A log of wood. In the pile only its end is seen. The fire burns the log, and then it comes back to the pile.
class KTEWoodForFire : public KTInteractive {
    COMPONENT(KTEWoodForFire, KTInteractive)
    KTSocketTag sock;                      // of the fireplace
    std::vector<Ref<Sprite>> inContainer;  // looks in the pile; each log has one of them
    KTSocketTag initialSock;               // of the pile

    void Awake() override {
        picture = Below<SpriteRenderer>();
        currSprite = picture->GetSprite();
        defaultSprite = inContainer.at(size_t(std::abs(IdentifierID())) % inContainer.size());
        if (auto pile = Above<KTSocket>()) OnOverSocketRecieve(this, pile);
    }

    void OnPointerDown(Object*, Vector2) override { picture->SetSprite(currSprite); }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        if (socket->socketTag == initialSock.socketTag) picture->SetSprite(defaultSprite);
        if (socket->socketTag == sock.socketTag) Draggable()->DestroyMe();
    }

  private:
    Ref<SpriteRenderer> picture;
    Ref<Sprite> currSprite, defaultSprite;
};
DESCRIBE(KTEWoodForFire, sock, inContainer, initialSock);

void KTEFirePlaceSocket::OnReceivedObject(Object*, KTDraggableObject* wood) {
    fire->FireUp();
    const bool isTorch = wood->ContainsTagType("Garden\\Torch");
    if (!isTorch && !wood->Get<KTEWoodForFire>()) wood->DestroyMe();  // wood from other places burns, too
}

// Sets each thing on fire that the spawner has just made.
class KTEConstantSpawnerFireExtesion : public KTBehaviour {
    COMPONENT(KTEConstantSpawnerFireExtesion, KTBehaviour)
    Ref<KTConstantSpawner> constSpawner;
    bool needsFire = false;
    RGameObject fire;

    void Start() override { Listen(constSpawner->OnDraggableSpawned, &Self::HandleDraggable); }

  private:
    void HandleDraggable(Object*, KTDraggableObject* draggable) {
        if (!needsFire || !fire.IsAssigned()) return;
        constexpr float kInFront = -9;
        fire.Target()->transform->SetParent(draggable->Sprites()->transform);
        fire.Target()->transform->SetLocalPosition({0, 0, kInFront});
        for (auto* collider : draggable->gameObject->AllBelow<BoxCollider2D>()) collider->SetEnabled(true);
        if (auto socket = Below<KTSocket>()) socket->DiscardAll();
    }
};
DESCRIBE(KTEConstantSpawnerFireExtesion, constSpawner, needsFire, fire);

}  // namespace
