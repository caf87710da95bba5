#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/work.h"
#include "engine/object/unused_fields.h"

namespace {

enum class CarpentryTool { saw, handsaw, hammer, axe, screwDriver, planer };

// A piece of wood on a bench. What it becomes depends on the two tools that have worked it.
class KTECarpentryLog : public KTInteractive {
    COMPONENT(KTECarpentryLog, KTInteractive)
    struct Combinations {
        RECORD(Combinations)
        CarpentryTool tool1{};
        bool hasBeenWorkedTool1 = false;
        CarpentryTool tool2{};
        bool hasBeenWorkedTool2 = false;
        Ref<Sprite> result;
    };
    Ref<Sprite> normalSprite, inSocketSprite, treatedSprite;
    List<Combinations> combinations;
    bool canBeWorked = true;

    void Start() override { Listen(Draggable()->OnDestroyEvent, &Self::ResetLog); }  // it grows back as it was
    void OnOverSocketRecieve(KTSocket*) override { ShowUntreated(inSocketSprite); }
    void OnRemovedFromSocket(KTSocket*) override { ShowUntreated(normalSprite); }

    bool CanBeWorked(CarpentryTool tool) const {
        auto names = [&](auto& pair) { return pair.tool1 == tool || pair.tool2 == tool; };
        return canBeWorked && std::ranges::any_of(combinations, names);
    }

    void WorkingOnTheLog(CarpentryTool tool) {
        if (!canBeWorked) return;
        Show(treatedSprite);  // also for a tool of no combination, with which content may call this
        for (auto& pair : combinations) {
            if (pair.tool1 == tool) pair.hasBeenWorkedTool1 = true;
            if (pair.tool2 == tool) pair.hasBeenWorkedTool2 = true;
        }
        for (auto& pair : combinations) {
            if (!pair.hasBeenWorkedTool1 || !pair.hasBeenWorkedTool2) continue;
            canBeWorked = false;
            Show(pair.result);
            return;
        }
    }

    void ResetLog() {
        for (auto& pair : combinations) pair.hasBeenWorkedTool1 = pair.hasBeenWorkedTool2 = false;
        canBeWorked = true;
        Show(normalSprite);
    }

  private:
    Ref<SpriteRenderer> Picture() const { return Within<SpriteRenderer>(Inactive::Include); }
    void Show(const Ref<Sprite>& look) {  // without one it keeps its look
        if (look) Picture()->SetSprite(look);
    }
    void ShowUntreated(const Ref<Sprite>& look) {
        if (canBeWorked && Picture()->GetSprite() != treatedSprite) Show(look);
    }
};
DESCRIBE(KTECarpentryLog::Combinations, tool1, hasBeenWorkedTool1, tool2, hasBeenWorkedTool2, result);
DESCRIBE(KTECarpentryLog, normalSprite, inSocketSprite, treatedSprite, combinations, canBeWorked);
METHODS(KTECarpentryLog, WorkingOnTheLog, ResetLog);

// A carpenter's tool. When a finger holds it over a bench with wood that it can work, it makes three strokes by itself,
// after a second.
class KTECarpentry : public KTInteractive {
    COMPONENT(KTECarpentry, KTInteractive)
    using Tools = CarpentryTool;
    Tools tool{};
    KTSocketTag socket;  // a bench; how the tool stands over it while it works
    Ref<AudioClip> carpentrySound;

    void OnOverSocketHold(KTSocket* over) override {
        auto log = over->socketTag == socket.socketTag ? over->Within<KTECarpentryLog>() : nullptr;
        if (!log || !log->CanBeWorked(tool)) return;
        SetWorldPosition(over->WorldPosition() + socket.offset);
        SetLocalRotation(socket.rotate);
        if (alreadyCalled) return;
        alreadyCalled = true;
        lastSocket = over;
        After(1, &Self::YWork);
    }

    void OnOverSocketExit(KTSocket* over) override {
        if (over->socketTag == socket.socketTag) {
            alreadyCalled = false;
            SetLocalRotation(0);
        }
        ResetTool();
    }

    void OnPointerUp(Vector2) override {
        if (alreadyCalled) SetLocalRotation(0);
        alreadyCalled = false;
        ResetTool();
    }

  private:
    // Each stroke takes 0.2 s on the way out and 0.4 s on the way back.
    static constexpr float kStrikes = 0.2f, kStroke = 0.6f;

    Routine YWork() {
        Effect dust = lastSocket->Get<KTEInstantiateParticleSystem>();
        dust.Play();
        for (int stroke = 0; stroke < 3; ++stroke) {
            if (tool == Tools::planer) PlaySound(carpentrySound);  // heard all the way, others when they strike
            for (float time = 0; time < kStroke; co_await NextFrame()) {
                bool hadStruck = time >= kStrikes;
                time += Time::Delta();
                if (!hadStruck && time >= kStrikes && tool != Tools::planer) PlaySound(carpentrySound);
                ShowStroke(time);
            }
        }
        dust.Play();
        if (auto log = GetWithin<KTECarpentryLog>(lastSocket)) log->WorkingOnTheLog(tool);
    }

    // Saws and planers slide. The other tools turn, and wait a moment before they strike and before they go back.
    void ShowStroke(float time) const {
        bool slides = tool == Tools::saw || tool == Tools::handsaw || tool == Tools::planer;
        float begins = slides ? 0 : 0.08f;
        float returns = slides ? kStrikes : 0.48f;
        float part = InverseLerp(begins, kStrikes, time);
        if (time >= kStrikes) part = 1 - InverseLerp(returns, kStroke, time);
        if (slides)
            Picture()->SetLocalPosition({-0.4f * part, tool == Tools::planer ? 0 : -0.2f * part, 0});
        else
            Picture()->SetLocalEuler({0, 0, (tool == Tools::hammer ? -90 : 90) * part});
    }

    void ResetTool() {
        CancelAfter(&Self::YWork);
        StopAllRoutines();
        Picture()->SetLocalPosition({});
        Picture()->SetLocalEuler({});
    }

    Transform* Picture() const { return Within<SpriteRenderer>()->transform; }

    bool alreadyCalled = false;  // true until the tool leaves the bench or the finger
    Ref<KTSocket> lastSocket;
};
DESCRIBE_WITH_UNUSED(KTECarpentry, tool, socket, UNUSED_FIELD(std::string, animName), carpentrySound);

}  // namespace
