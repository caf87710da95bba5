#include "behaviours/play/mole.h"
#include "behaviours/play/striking_hammer.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/town_opening.h"
#include "core/basics/touch_lock.h"
#include "engine/draw/text_mesh.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

// The games in the lobby. Both go on after a look at another app. After a restart they have ended.
namespace {

bool IsOfKind(const List<int>& kinds, const KTDraggableObject* thing) {
    auto data = thing->Get<KTEDataHolder>();
    return data && IsListed(kinds, data->ints);
}

// A game with holes. Fifteen times a figure pops out of one of them, and a hammer that is held over the figure hits it.
class KTCWhackGame : public KTBehaviour {
    COMPONENT(KTCWhackGame, KTBehaviour)
    RComponent outText;               // the number of hits
    List<Effect> psInst;              // this list and the next three: one for each hole
    List<Ref<KTSocket>> sockets;      // the holes, which notice the hammer
    List<Ref<SpriteRenderer>> nohit;  // the figure; its parent moves up and down
    List<Ref<SpriteRenderer>> hit;    // the same figure when it is dizzy
    Ref<AudioClip> popSound, hitSound;
    Ref<KTClickableObject> button;
    float minRot = -10, maxRot = 20;  // degrees of the hammer: after the blow, and before it (as -maxRot)

    void WhenLoaded() override {
        if (!opening.IsNow()) return;
        moles = List<Mole>(std::min({hit.size(), nohit.size(), sockets.size()}));
        for (size_t i = 0; i < moles.size(); ++i) {
            moles[i].figure = hit[i]->transform->Parent();
            moles[i].hidden.x = moles[i].shown.x = moles[i].figure->LocalPosition().x;
            moles[i].showLook = [this, i](bool struck) {
                hit[i]->gameObject->SetActive(struck);
                if (nohit[i]) nohit[i]->gameObject->SetActive(!struck);
            };
            if (sockets[i]) Listen(sockets[i]->OnDraggableEnterOverMe, &Self::HandleEnter);
        }
        if (button) {
            button->SetCollider(true);
            Listen(button->OnPointerUp, &Self::HandleUp);
        }
        EndGame();
    }

    void BeforeSave() override { EndGame(); }

  private:
    void EndGame() {
        if (game) ShowScore(0);
        StopAllRoutines();
        for (auto& mole : moles) mole.Hide();
        for (size_t hole = 0; hole < sockets.size(); ++hole) SetHittable(hole, false);
    }

    void SetHittable(size_t hole, bool on) {
        if (sockets[hole]) sockets[hole]->SetCollider(on);
    }

    void HandleUp() {
        if (!game && !moles.empty()) game = StartRoutine(YRunGame());
    }

    void HandleEnter(Object* hole, KTDraggableObject* hammer) {
        auto i = size_t(std::find(sockets.begin(), sockets.end(), hole) - sockets.begin());
        if (blow || i == sockets.size() || !moles[i].IsUp()) return;
        blow = StartRoutine(YHit(i, hammer));
    }

    Routine YRunGame() {
        constexpr int kPops = 15;
        constexpr float kPause = 0.5f;
        hits = 0;
        size_t hole = moles.size();
        for (int pops = 0; pops < kPops; ++pops) {
            auto nextHole = size_t(Random::Index(int(moles.size())));
            hole = nextHole == hole ? Wrap(nextHole + 1, moles.size()) : nextHole;
            PlaySoundHere(popSound);
            co_await moles[hole].Rise();
            SetHittable(hole, true);
            co_await moles[hole].Stay();
            SetHittable(hole, false);
            co_await moles[hole].Sink();
            co_await Seconds(kPause);
        }
        co_await Seconds(kPause);
        for (int blink = 0; blink < 8 && ScoreText(); ++blink) {
            ScoreText()->gameObject->SetActive(blink % 2);
            co_await Seconds(kPause);
        }
        ShowScore(0);
    }

    Routine YHit(size_t hole, Ref<KTDraggableObject> hammer) {
        constexpr float kSwing = 1 / 7.f;
        Vector2 position{0.5f, 0.3f}, grip{0.88f, 0.324f};  // relative to the hole
        moles[hole].Aim();
        Vector2 middle = sockets[hole]->WorldPosition();
        StrikingHammer strike(hammer, middle + position, middle + grip);
        co_await strike.Swing(-maxRot, kSwing);
        ++hits;
        ShowScore(hits);
        co_await strike.Swing(minRot, kSwing);
        if (hole < psInst.size()) psInst[hole].Play();
        PlaySound(hitSound);
        moles[hole].Hit();
    }

    Ref<TextMesh> ScoreText() const { return outText.GetTarget<TextMesh>(); }
    void ShowScore(int number) {
        auto display = ScoreText();
        if (!display) return;
        auto digits = std::to_string(number);
        display->SetText(std::string(3 - std::min<size_t>(digits.size(), 3), '0') + digits);
        display->gameObject->SetActive(true);
    }

    List<Mole> moles;
    RoutineHandle game, blow;
    int hits = 0;
    TownOpening opening;
};
DESCRIBE_WITH_UNUSED(KTCWhackGame, outText, psInst, sockets, nohit, hit, UNUSED_FIELD(float, upTime, 5),
                     UNUSED_FIELD(float, delay, 1.5f), UNUSED_FIELD(List<int>, ids), popSound, hitSound, button, minRot,
                     maxRot);

// A game with a pad and a tower of lights. A hammer that is held over the pad strikes it by itself, and the tower shows
// how strong the blow was. Chance decides how strong.
class KTCHammerGame : public KTBehaviour {
    COMPONENT(KTCHammerGame, KTBehaviour)
    Effect starPart, smokePart, smoke1Part, smoke2Part;  // smokePart plays at every blow, the others at the best
    Ref<KTSocket> hitPoint;                              // the pad
    List<Ref<GameObject>> rows;                          // at least ten lights, from below
    Ref<TextMesh> score;
    int testnum = -1;                       // above 0: the strength of every blow
    float hitRot = 32;                      // degrees to which the hammer jumps back
    Ref<AudioClip> hit1, hit2, hit3, hit4;  // from weak to strongest
    List<int> ids;                          // the kinds of things that are hammers
    Vector2 offset;                         // from the hammer's place to the pad
    int hammerOrder = 120;                  // its sorting order while it strikes; 0: it stays in front of everything

    void WhenLoaded() override {
        if (!opening.IsNow()) return;
        if (hitPoint) {
            hitPoint->SetCollider(true);
            Listen(hitPoint->OnDraggableDragOverMe, &Self::HandleDragEnter);
        }
        EndGame();
    }

    void BeforeSave() override { EndGame(); }
    void OnDestroy() override { ShowScore("000"); }
    void Play(int strength) {  // shows it on the tower, without a blow
        if (!blow) blow = StartRoutine(YPlay(strength));
    }

  private:
    static constexpr int kGreatestStrength = 10;

    void EndGame() {
        StopAllRoutines();
        for (auto& row : rows) row->SetActive(false);
        ShowScore("000");
    }

    void ShowScore(const std::string& text) const {
        if (score) score->SetText(text);
    }

    void HandleDragEnter(KTDraggableObject* hammer) {
        if (!blow && IsOfKind(ids, hammer)) blow = StartRoutine(YHit(hammer));
    }

    Routine YHit(Ref<KTDraggableObject> hammer) {
        constexpr float kSwingSeconds = 1 / 6.f, kRestSeconds = 0.5f;
        TouchLock lock;
        RoutineHandle tower;
        {  // at the end of this block the finger gets its hammer back
            Vector2 position = Vector2(hitPoint->WorldPosition()) - offset;
            StrikingHammer strike(hammer, position, position);
            int orderInHand = hammer->SortingOrder();
            if (hammerOrder != 0) StartRoutine(YSort(hammer));
            for (float angle : {-50.f, -120.f, hitRot}) co_await strike.Swing(angle, kSwingSeconds);
            lock.Close(hitPoint);
            tower = StartRoutine(YPlay(1 + Random::Index(kGreatestStrength)));
            co_await Seconds(kRestSeconds);
            co_await strike.Swing(hammer ? hammer->draggableRotation : 0, kSwingSeconds);
            if (hammer && hammer->IsMoving()) hammer->UpdateSorting(orderInHand, SpriteLayer::S_DRAGGABLE);
        }
        co_await tower;
    }

    // In every frame, because the finger that holds the hammer sorts it, too.
    Routine YSort(Ref<KTDraggableObject> hammer) const {
        for (; hammer && hammer->lockPosition; co_await NextFrame())
            hammer->UpdateSorting(hammerOrder, SpriteLayer::S_INTERACTIVE);
    }

    const Ref<AudioClip>& SoundOf(int strength) const {
        if (strength == kGreatestStrength) return hit4;
        if (strength >= 8) return hit3;
        return strength >= 4 ? hit2 : hit1;
    }

    // Shows on the tower how strong the blow was.
    Routine YPlay(int strength) {
        constexpr float kRow = 0.1f, kPause = 0.5f, kBlink = 0.3f;
        strength = std::min(testnum >= 1 ? testnum : strength, int(rows.size()));
        smokePart.Play();
        PlaySound(SoundOf(strength));
        for (int row = 0; row < strength; ++row) {
            rows[row]->SetActive(true);
            ShowScore(std::to_string((row + 1) * 100));
            co_await Seconds(kRow);
        }
        if (strength == kGreatestStrength)
            for (auto* effect : {&starPart, &smoke1Part, &smoke2Part}) effect->Play();
        co_await Seconds(kPause);
        for (int blink = 0; blink < 6; ++blink) {
            for (int row = 0; row < strength; ++row) rows[row]->SetActive(blink % 2);
            co_await Seconds(kBlink);
        }
        co_await Seconds(kPause);
        for (int row = strength; row-- > 0;) {
            rows[row]->SetActive(false);
            co_await Seconds(kRow);
        }
        ShowScore("000");
    }

    RoutineHandle blow;  // until the tower is dark again
    TownOpening opening;
};
DESCRIBE_WITH_UNUSED(KTCHammerGame, starPart, smokePart, smoke1Part, smoke2Part, hitPoint, rows, score, testnum,
                     UNUSED_FIELD(SensitiveType, socketTag), hitRot, UNUSED_FIELD(float, maxRot, -100), hit1, hit2,
                     hit3, hit4, ids, offset, hammerOrder)
    .ContentOnly({"hammerOrder"});
METHODS(KTCHammerGame, Play);

}  // namespace
