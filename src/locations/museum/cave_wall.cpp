#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "core/objects/hovering.h"
#include "engine/animate/tween.h"

// Walls of a cave on which people draw.
namespace {

// A cave wall. A chalk that is held over it draws stroke after stroke, and the oldest stroke fades. Each chalk has a
// KTEDataHolder with the text "museum_chalk" and the chalk's number.
class KTCMuseumCaveDrawing : public KTBehaviour {
    COMPONENT(KTCMuseumCaveDrawing, KTBehaviour)
    List<Ref<GameObject>> pools;  // the strokes of each chalk
    List<Ref<AudioClip>> audioo;  // the scratching of each chalk

    void Start() override {
        if (!audioo.empty()) scratching = KeepSound(audioo[0]);
        for (auto& pool : pools) {
            trails.push_back({pool ? pool->AllWithin<SpriteRenderer>() : List<SpriteRenderer*>()});
            auto& strokes = trails.back().strokes;
            strokes.resize(std::min(strokes.size(), kLongest));
        }
        if (auto region = Get<KTHovering>()) Listen(region->OnDraggableHoldHover, &Self::OnHoldOverRegion);
    }

    void Update() override {
        if (!chalk) return;
        if (!isChalkOver) {
            HandleChalkGone();
            return;
        }
        isChalkOver = false;
        chalk->Sprites()->SetLocalRotation(13 * std::sin(15 * Time::Now()));
        if (Time::Now() >= nextStrokeTime) DrawStroke();
    }

  private:
    struct Trail {
        List<SpriteRenderer*> strokes;
        size_t nextIndex = 0;
    };
    static constexpr float kStroke = 1, kFade = 0.3f;  // seconds
    static constexpr size_t kLongest = 5;              // strokes of a chalk

    void OnHoldOverRegion(KTDraggableObject* held, Vector2 finger) {
        auto data = GetFrom<KTEDataHolder>(held);
        if (!data || data->strings != "museum_chalk" || data->ints < 0 || size_t(data->ints) >= trails.size()) return;
        if (chalk != held) {
            HandleChalkGone();
            nextStrokeTime = 0;
        }
        chalk = held;
        chalkNumber = size_t(data->ints);
        isChalkOver = true;
        constexpr float kHalfWidth = 1.2f, kHalfHeight = 0.7f;  // of the wall
        Vector2 middle = WorldPosition();
        chalkTip = {Clamp(finger.x, middle.x - kHalfWidth, middle.x + kHalfWidth),
                    Clamp(finger.y, middle.y - kHalfHeight, middle.y + kHalfHeight)};
    }

    void HandleChalkGone() {
        scratching.Stop();
        if (chalk) chalk->Sprites()->SetLocalRotation(0);
        chalk = nullptr;
    }

    void DrawStroke() {
        auto& [strokes, nextIndex] = trails[chalkNumber];
        if (strokes.empty()) return;
        nextStrokeTime = Time::Now() + kStroke;
        auto* stroke = strokes[nextIndex];
        nextIndex = Wrap(nextIndex + 1, strokes.size());
        Tween::Stop(stroke);
        stroke->SetEnabled(true);
        stroke->SetColor(Color(1, 1, 1, 0));
        stroke->transform->SetPosition({chalkTip, stroke->transform->Position().z});
        Tween::FadeTo(stroke, 1, kStroke).Ease(Ease::Linear);
        if (auto* oldest = strokes[nextIndex]; oldest != stroke && oldest->Enabled())
            Tween::FadeTo(oldest, 0, kFade).Ease(Ease::Linear).Then(this, [oldest] { oldest->SetEnabled(false); });
        if (auto dust = Within<ParticleSystem>()) {
            dust->transform->SetPosition({chalkTip, dust->transform->Position().z});
            dust->Play();
        }
        if (chalkNumber >= audioo.size()) return;
        scratching.SetClip(audioo[chalkNumber]);
        scratching.Play();
    }

    List<Trail> trails;
    Ref<KTDraggableObject> chalk;  // held over the wall; null: none
    size_t chalkNumber = 0;
    bool isChalkOver = false;  // in this frame
    Vector2 chalkTip;
    double nextStrokeTime = 0;
    OwnSound scratching;
};
DESCRIBE(KTCMuseumCaveDrawing, pools, audioo);

// A wall for stick figures. Every tap shows one of them, perhaps one that is there already. The wall is wiped when
// the player looks at another app.
class KTCMuseumDrawStickmans : public KTInteractive {
    COMPONENT(KTCMuseumDrawStickmans, KTInteractive)
    List<Ref<SpriteRenderer>> drawings;
    Ref<AudioClip> clickSound;
    int lastRandNum = 0;  // the drawing of the last tap; the next tap takes another one

    void Start() override { std::erase(drawings, nullptr); }
    void WhenPaused() override {
        for (auto& drawing : drawings) drawing->SetEnabled(false);
    }

    void OnPointerDown(Vector2) override {
        if (IsEnabledAll()) return;
        PlaySound(clickSound);
        lastRandNum = OtherIndex(lastRandNum, int(drawings.size()));
        drawings[lastRandNum]->SetEnabled(true);
    }

    bool IsEnabledAll() const {
        return std::ranges::all_of(drawings, [](auto& drawing) { return drawing->Enabled(); });
    }
};
DESCRIBE(KTCMuseumDrawStickmans, drawings, clickSound, lastRandNum).NotSaved();

}  // namespace
