#include "behaviours/characters/character.h"
#include "behaviours/things/fade_object.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/game/utilities.h"
#include "engine/animate/animator.h"

namespace {

// A toilet brush. In its holder it only moves up and down, with the finger.
class KTEToiletBrush2 : public KTInteractive {
    COMPONENT(KTEToiletBrush2, KTInteractive)
    SensitiveType socketTag;

    void OnPointerDown(Object*, Vector2 position) override { mouseY = prevMouseY = position.y; }
    void OnPointerHold(Object*, Vector2 position) override { mouseY = position.y; }
    void OnOverSocketHold(Object*, KTSocket* socket) override {
        if (socket->socketTag != socketTag) return;
        float height = socket->Collider()->GetBounds().Size().y / 2;
        transform->SetParent(socket->transform);
        depth = std::clamp(depth + mouseY - prevMouseY, -height, height);
        SetLocalPosition({0, depth});
        Draggable()->UpdateSorting(socket->SortingOrder(), SpriteLayer::S_INTERACTIVE);
        prevMouseY = mouseY;
    }

    void OnOverSocketEnter(Object*, KTSocket* socket) override {
        depth = WorldPosition().y - socket->WorldPosition().y;
    }

    void OnOverSocketExit(Object*, KTSocket* socket) override {
        if (socket->socketTag == socketTag) KTUtilities::FreeTransform(this);
    }

  private:
    float mouseY = 0, prevMouseY = 0;
    float depth = 0;  // units above the middle of the holder
};
DESCRIBE(KTEToiletBrush2, socketTag);

// A diaper. On a baby it is used at once, and falls off. From the trash it comes back clean.
class KTEDiaper : public KTInteractive {
    COMPONENT(KTEDiaper, KTInteractive)
    using DefaultSocketTags = KTTagsDefinitions::DefaultSocketTags;
    DefaultSocketTags mySocketTag = DefaultSocketTags::CharOutfit;
    Ref<SpriteRenderer> mySpriteRenderer;
    Ref<Sprite> usedSprite;
    bool disableScriptAfterUse = true;  // a used diaper does nothing until it is clean again

    void Start() override {
        if (!mySpriteRenderer) mySpriteRenderer = Below<SpriteRenderer>();
        if (!usedSprite || !mySpriteRenderer) {
            LogError(gameObject->GetName() + " KTEDiaper missing sprite");
            SetEnabled(false);
            return;
        }
        defaultSprite = mySpriteRenderer->GetSprite();
        Listen(Draggable()->OnDestroyEvent, &Self::Clean);
    }

    void BeforeSave() override {  // a used diaper is thrown away, or it would stay dirty
        if (defaultSprite && mySpriteRenderer->GetSprite() == usedSprite) Draggable()->DestroyMe();
    }

    void OnOverSocketEnter(Object*, KTSocket* socket) override { currentSocket = socket; }
    void OnPointerUp(Object*, Vector2) override {
        auto baby =
            currentSocket && Fits(currentSocket->socketTag) ? currentSocket->Above<KTECharacterController>() : nullptr;
        if (!baby || baby->bodyType != CharacterBodyType::Baby || !baby->Draggable()->IsVisibleByCamera()) return;
        UpdateSprite(usedSprite);
        if (auto fade = Get<KTEFadeObject>()) fade->StartFade();
        if (disableScriptAfterUse) SetEnabled(false);
        if (Draggable()->CurrentSocketParent() == currentSocket) currentSocket->DiscardAll();
        SetWorldPosition(baby->WorldPosition());
        Draggable()->BeginDrop();
    }

  private:
    bool Fits(const SensitiveType& socket) const {
        return socket.IsEqual(mySocketTag) || socket.IsEqual(DefaultSocketTags::CharLeftHand) ||
               socket.IsEqual(DefaultSocketTags::CharRightHand);
    }

    void UpdateSprite(const Ref<Sprite>& sprite) {
        mySpriteRenderer->SetSprite(sprite);
        Draggable()->Physics()->UpdateDragCollider();
        Draggable()->Physics()->UpdateSupportCollider();
    }

    void Clean() {
        UpdateSprite(defaultSprite);
        if (disableScriptAfterUse) SetEnabled(true);
    }

    Ref<KTSocket> currentSocket;  // the last socket over which a finger held it
    Ref<Sprite> defaultSprite;
};
DESCRIBE(KTEDiaper, mySocketTag, mySpriteRenderer, usedSprite, disableScriptAfterUse);

// A toy duck with a key. Once the key is turned, the duck swims from side to side in its water.
class KTEDuck : public SwitchedProp {
    COMPONENT(KTEDuck, SwitchedProp)
    Ref<AudioClip> duckSound;
    Ref<Transform> targetPoint;
    Ref<KTClickableObject> switcher;  // its animator has the states "On" and "Default"
    KTSocketTag sock;                 // of the water

    void Start() override {
        whileOn.sound = LoopSound(duckSound);
        pressed = switcher;
        isOn = switcher->Scale().x < 0;  // a mirrored key means that the duck swims
        Super::Start();
    }

    void WhenLoaded() override {
        auto water = Draggable()->CurrentSocketParent();
        isInWater = water && water->socketTag == sock.socketTag;
        Switch(isOn && isInWater);
    }

    void BeforeSave() override { switcher->SetScale({isOn ? -1.f : 1, 1}); }  // its key tells whether it swims
    void Switch(bool on) override {
        if (on && !isInWater) return;
        Super::Switch(on);
        if (auto key = switcher->Get<Animator>()) key->Play(on ? "On" : "Default");
        swimming.Stop();
        if (on) swimming = StartRoutine(YMove());
    }

    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        if (socket->socketTag == sock.socketTag) isInWater = true;
    }

    void OnRemovedFromSocket(Object*, KTSocket* socket) override {
        if (socket->socketTag != sock.socketTag) return;
        isInWater = false;
        Switch(false);
    }

  private:
    Routine YMove() {
        constexpr float kStep = 0.02f;  // units a frame
        auto water = Physics2D::OverlapCircleAll(WorldPosition(), 0.4f, LayerMask::Of("Water"));
        if (water.empty()) co_return;
        Vector2 left = water.front()->GetBounds().Min(), right = water.front()->GetBounds().Max();
        while (true) {
            bool toTheLeft = Scale().x > 0;
            float x = WorldPosition().x;
            if (toTheLeft ? x > left.x : x < right.x)
                SetWorldPositionX(x + (toTheLeft ? -kStep : kStep));
            else
                SetScale({toTheLeft ? -1.f : 1, 1});
            co_await NextFrame();
        }
    }

    bool isInWater = false;
    RoutineHandle swimming;
};
DESCRIBE(KTEDuck, duckSound, targetPoint, switcher, sock);

}  // namespace
