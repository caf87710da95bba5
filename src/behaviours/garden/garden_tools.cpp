#include "behaviours/containers/fill_and_spawn.h"
#include "behaviours/garden/seed_hole.h"
#include "behaviours/garden/sprout.h"
#include "behaviours/toolkit/fill_in.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/tools/held_tool.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"

// Tools for garden and farm. They work once a finger has held them in place for a while.
namespace {

// A shovel that digs a hole, or fills it in again.
class KTEShovel : public HeldTool {
    COMPONENT(KTEShovel, HeldTool)
    Effect partInst;
    SensitiveType sockTag;    // of the holes
    bool digsAll = false;     // also digs holes with another tag
    Ref<Transform> moveThis;  // the blade
    Ref<AudioClip> digSound;

    void Start() override {
        FillIn(moveThis, this);
        Super::Start();
    }

    void OnPointerHold(Vector2) override {
        auto isSoil = [&](KTSocket* socket) {
            return socket->HasTag(sockTag) || (digsAll && socket->Get<KTESeedHole>());
        };
        constexpr float kBlade = 0.6f;  // units: any part of the blade may touch the soil
        auto soil = Find<KTSocket>(WorldPosition() + Vector2(0, kBlade), kBlade, isSoil);
        auto below = Draggable()->CurrentSocketParent();  // by the area with which the shovel finds sockets
        if (!soil && below && isSoil(below)) soil = below;
        WorkOn(soil);
    }

  private:
    Routine YWork() override {
        constexpr int kDigs = 3;
        co_await Seconds(0.5f);
        for (int dig = 0; dig < kDigs; ++dig) {
            co_await Tween::MoveBy(moveThis, {-0.3f, 0}, 0.5f).Local();
            partInst.Play();
            PlaySound(digSound);
            co_await Tween::MoveBy(moveThis, {0.3f, 0}, 0.5f).Local();
        }
        if (auto hole = Target<KTSocket>()->Within<KTESeedHole>()) hole->TogglePlowed();
    }

    void Rest() override { Settle(moveThis, Vector2()); }
};
DESCRIBE(KTEShovel, partInst, sockTag, digsAll, moveThis, digSound).ContentOnly({"digsAll"});

// A pitchfork that rakes hay.
class KTEPitchFork : public HeldTool {
    COMPONENT(KTEPitchFork, HeldTool)
    Effect partInst;
    Ref<Transform> target;  // the tines
    Ref<AudioClip> rakingSound;

    void Start() override {
        FillIn(target, this);
        Super::Start();
    }

    void OnPointerHold(Vector2) override { WorkOn(Find<Collider2D>(target->Position(), 1, IsHay)); }

  private:
    static bool IsHay(const Collider2D* ground) { return NameContains(ground, "Hay"); }
    Routine YWork() override {
        while (true) {
            co_await Seconds(1.5f);
            PlaySound(rakingSound);
            partInst.Play();
            co_await Seconds(0.5f);
        }
    }

    void Rest() override {}
};
DESCRIBE(KTEPitchFork, partInst, target, rakingSound);

// Garden scissors that trim a bush. They jump onto the bush, and finish the work even when the finger lets go.
class KTEScissors : public HeldTool {
    COMPONENT(KTEScissors, HeldTool)
    Ref<AudioClip> scissorSound;
    Ref<SpriteRenderer> scissorSprite;  // the blade that moves
    KTSocketTag socket;                 // its offset is their place at the bush

    void Start() override {
        FillIn(scissorSprite, this);
        Super::Start();
    }

    void OnPointerDown(Vector2) override { WorkOn(nullptr); }
    void OnPointerHold(Vector2) override {
        auto sprout = Find<KTESprout>(WorldPosition(), 1, [](auto* plant) { return plant->CanBeCut(); });
        if (sprout) SetWorldPosition(sprout->WorldPosition() + socket.offset);
        WorkOn(sprout);
    }

    void OnPointerUp(Vector2) override {}

  private:
    Routine YWork() override {
        constexpr int kSnips = 3;
        Ref<KTESprout> bush = Target<KTESprout>();
        co_await Seconds(1.2f);
        for (int snip = 0; snip < kSnips; ++snip) {
            co_await Tween::RotateTo(scissorSprite, 15, 0.2f).Local();
            PlaySound(scissorSound);
            co_await Tween::RotateTo(scissorSprite, 0, 0.2f).Local();
        }
        if (bush && bush->isBush && bush->CanBeCut()) bush->Cut();
    }

    void Rest() override {
        Tween::Stop(scissorSprite);
        scissorSprite->transform->SetLocalEuler({});
    }
};
DESCRIBE(KTEScissors, scissorSound, scissorSprite, socket).Ignores({"isOver", "alreadyCalled"});

// A clipper for wool. It buzzes while a finger holds it, and shears the animal below it, except in the water.
class KTEWoolClipper : public SwitchedProp {
    COMPONENT(KTEWoolClipper, SwitchedProp)
    Ref<AudioClip> loopSound;
    KTSocketTag sheepSocket;
    bool wasStarted = false;

    void Start() override {
        auto* pictures = Draggable()->Sprites()->transform;
        if (pictures->ChildCount()) head = pictures->Child(0);
        whileOn.sound = LoopSound(loopSound);
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        wasStarted = on;
        Settle(head, OnlyX(0));
        if (on && head) Tween::ShakePosition(head, {0.024f, 0, 0}, 0.1f).PingPong();
    }

    void OnPointerDown(Vector2) override { Switch(true); }
    void OnPointerUp(Vector2) override { Switch(false); }
    void OnPointerHold(Vector2) override {
        if (isResting || Physics2D::OverlapPoint(WorldPosition(), LayerMask::Of("Water"))) return;
        for (auto* touched : Physics2D::OverlapPointAll(WorldPosition())) {
            auto fur = touched->Get<KTSocket>();
            auto animal = fur && fur->socketTag == sheepSocket.socketTag ? fur->Above<KTDraggableObject>() : nullptr;
            if (animal) {
                Shear(animal->Within<KTClickSpawner>());
                return;
            }
        }
    }

  private:
    void Shear(Ref<KTClickSpawner> wool) {
        if (!wool || !wool->GenerateNewItem()) return;
        auto tuft = wool->SpawnedDraggable();
        tuft->SetWorldPositionX(tuft->WorldPosition().x + Random::Range(-0.5f, 0.5f));
        tuft->BeginDrop();
        isResting = true;
        After(2, [this] { isResting = false; });
    }

    Ref<Transform> head;  // the part that shakes: the first child of its pictures, if they have one
    bool isResting = false;
};
DESCRIBE(KTEWoolClipper, loopSound, sheepSocket, wasStarted);

// A toy shovel. It takes sand from a region that has some, and fills buckets with it.
class KTESandShovel : public KTInteractive {
    COMPONENT(KTESandShovel, KTInteractive)
    Ref<GameObject> sand;  // on the blade
    Ref<AudioClip> sandSound;

    void Start() override { FillIn(sand, this); }
    void OnOverHoverEnter(KTHovering*) override {
        if (sand->ActiveSelf()) return;
        sand->SetActive(true);
        PlaySoundHere(sandSound);
    }

    void OnOverSocketHold(KTSocket* socket) override {
        auto bucket = socket->socketTag == "Miscs\\FillBucketArea" ? socket->Above<KTEFillAndSpawn>() : nullptr;
        if (!bucket || bucket->state > 1 || !sand->ActiveSelf()) return;
        sand->SetActive(false);
        PlaySoundHere(sandSound);
        bucket->AdvanceState();
    }

    bool RefusesSocket(KTSocket* socket) override {  // of the places where pets sit, it only takes those with sand
        return socket->HasTag("Pets\\PetSitArea") && socket->gameObject->tag != "Sand";
    }
};
DESCRIBE(KTESandShovel, sand, sandSound);

}  // namespace
