/*
 * Runs hearts from the touch to the hearts bar, and decides which hearts of a room can be found. A
 * touch starts a routine that pops the heart, flies it to the bar, adds it to the saved count and
 * calls HandleArrived, where each kind of heart ends differently. Room hearts go back to a shared
 * list of hidden ones, from which GenereateHearts draws; reward hearts are destroyed. If the bar
 * isn't shown at the touch, the heart only shrinks away and adds nothing.
 */
#include "behaviours/town/heart.h"

#include "behaviours/toolkit/lists.h"
#include "core/basics/in_front.h"
#include "core/basics/surroundings.h"
#include "core/game/save_manager.h"
#include "core/game/sound_manager.h"
#include "engine/animate/tween.h"
#include "engine/scene/frame.h"
#include "ui/gifts.h"
#include "ui/hearts_bar.h"

DESCRIBE(FlyingHeart);
METHODS(FlyingHeart, SendToMenu);
DESCRIBE(KTEHeart);
METHODS(KTEHeart, EnableMe, HideSprites, ShowSprites);
DESCRIBE(KTCHeart).NotSaved();
METHODS(KTCHeart, EnableMe);

constexpr float kPop = 1 / 6.f;  // seconds for each change of size

// ---- the flight

// The heart flies to the next free place of the hearts bar, and gets smaller on its way. The flight also ends when the
// bar has moved too far away.
static Routine Fly(Ref<KTBehaviour> heart, float speed) {
    // The place is asked for anew each frame, because the bar can move during the flight.
    auto target = [] { return Vector2(KTHeartsUI::Instance->GetNextPosition()->Position()); };
    float whole = Distance(heart->WorldPosition(), target());
    // With a whole way of 8, a heart that has 2 left is drawn at a quarter of its size. A way of
    // 0.05 or less skips the loop, so the division never meets a zero.
    for (float left = whole; left > 0.05f && left < whole + 1; left = Distance(heart->WorldPosition(), target())) {
        heart->SetScale(Vector2(1, 1) * std::min(left / whole, 1.f));
        co_await NextFrame();
        heart->SetWorldPosition(MoveTowards(heart->WorldPosition(), target(), speed * Time::Delta()));
    }
}

void FlyingHeart::Awake() {
    // The orders are noted before a flight raises them to kOnTop, so that LetTouch can put them
    // back.
    for (auto* picture : gameObject->GetAll<Sorted>()) ordersBeforeFlight.push_back(picture->SortingOrder());
    SetCollider(false);
}

void FlyingHeart::LetTouch() {
    isTaken = false;
    StopAllRoutines();
    SetScale({1, 1});
    auto pictures = gameObject->GetAll<Sorted>();
    for (size_t i = 0; i < std::min(pictures.size(), ordersBeforeFlight.size()); ++i)
        pictures[i]->SetSortingOrder(ordersBeforeFlight[i]);
    SetCollider(true);
}

void FlyingHeart::SendToMenu() {
    isTaken = true;
    // A flight that is still running ends here, so that two routines can't both count the same
    // heart.
    StopAllRoutines();
    SetCollider(false);
    KTSoundManager::Instance()->PlayGiftSound("PickHeart");
    // This is read before the routine opens the bar itself.
    counts = KTHeartsUI::Instance && KTHeartsUI::Instance->IsBarShown();
    flight = StartRoutine(YGoToMenu());
}

void FlyingHeart::WhenPaused() {
    if (!flight) return;
    // The routine must stop first, or it could add the heart a second time after the pause.
    flight.Stop();
    if (counts) KTSaveManager::Instance()->AddHearts(1);
    HandleArrived();
}

Routine FlyingHeart::Grow(float size) {
    // The starting size is taken when Grow is called, so each change goes on from the size the
    // heart has then.
    return Over(kPop, [this, from = Scale(), size](float part) { SetScale(Lerp(from, {size, size}, part)); });
}

// A second heart grows out of this one and fades.
void FlyingHeart::Echo() {
    auto picture = Within<SpriteRenderer>();
    if (!picture) return;
    // The echo hangs on the heart's parent, so it stays behind when the heart flies off.
    auto echo = GameObject::Create("Echo", transform->Parent())->Add<SpriteRenderer>();
    echo->gameObject->hideFlags |= GameObject::DontSave;
    echo->transform->SetPosition(transform->Position());
    echo->SetSprite(picture->GetSprite());
    echo->SetColor(picture->GetColor());
    echo->SetSortingLayer("S_INTERACTIVE");
    echo->SetSortingOrder(kOnTop);
    // It starts at 1.5, the size the heart has just reached. Halfway it is 2.25 times as large and
    // half transparent.
    Tween::Value(echo, 0, 1, kPop, [=](float part) {
        echo->transform->SetLocalScale(Vector3(1, 1, 1) * Lerp(1.5f, 3, part));
        echo->SetAlpha(1 - part);
    });
    // The extra frame lets the fade finish before the object goes.
    Destroy(echo->gameObject, kPop + Time::kFrame);
}

Routine FlyingHeart::YGoToMenu() {
    if (auto bar = KTHeartsUI::Instance) bar->OpenHeartBar();
    co_await Grow(1.5f);
    Echo();
    co_await Grow(1);
    if (counts) {
        for (auto* picture : gameObject->GetAll<Sorted>()) picture->SetSortingOrder(kOnTop);
        co_await Fly(this, 13);
        KTSaveManager::Instance()->AddHearts(1);
    } else {
        co_await Grow(0);
    }
    // This comes last, since for a reward heart it destroys the object.
    HandleArrived();
}

// ---- those of rooms

namespace {
List<KTEHeart*> activeHearts, innactiveHearts;
const struct : ISurroundings {
    void GenerateHearts() const override { KTEHeart::GenereateHearts(); }
    void EndHearts() const override { KTEHeart::Disable(); }
} surroundings;
}  // namespace

void KTEHeart::GenereateHearts() {
    if (!KTGiftsManager::Instance() || !KTGiftsManager::Instance()->GetRandomGift()) return;
    // With four hearts shown, only one more appears. EnableMe moves a heart from one list to the
    // other, so both conditions change with each pass.
    for (int i = 0; i < 3 && activeHearts.size() < 5 && !innactiveHearts.empty(); ++i)
        RandomOf(innactiveHearts)->EnableMe();
}

void KTEHeart::Disable() {
    for (auto* list : {&innactiveHearts, &activeHearts})
        for (auto* heart : std::vector(*list)) heart->SetActive(false);
}

void KTEHeart::Awake() {
    Super::Awake();
    for (auto* picture : gameObject->GetAll<Sorted>()) picture->SetSortingLayer("S_INTERACTIVE");
    startPosition = LocalPosition();
}

void KTEHeart::OnDisable() {
    // Both lists are cleared of the heart, so whoever adds it afterwards keeps it in just one of
    // them.
    std::erase(activeHearts, this);
    std::erase(innactiveHearts, this);
}

void KTEHeart::EnableMe() {
    OnDisable();  // it may be shown already
    activeHearts.push_back(this);
    SetLocalPosition(startPosition);
    LetTouch();
    ShowSprites();
}

void KTEHeart::HandleArrived() {
    OnDisable();
    innactiveHearts.push_back(this);
    // The object itself stays active. Switching it off would run OnDisable and take the heart out
    // of the list of hidden ones again.
    SetCollider(false);
    HideSprites();
}

void KTEHeart::SetVisible(bool visible) {
    for (auto* renderer : gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) renderer->SetEnabled(visible);
}

void KTCHeart::Awake() {
    Super::Awake();
    gameObject->hideFlags |= GameObject::DontSave;
}

void KTCHeart::EnableMe() { LetTouch(); }

// ---- those of days

namespace {

// A heart of the daily reward. It flies into the hearts bar at once, and doesn't count there.
class KTEDayHeart : public KTBehaviour {
    COMPONENT(KTEDayHeart, KTBehaviour)
    float animationSpeed = 4;  // units a second

    void Start() override { SendToMenu(); }
    void SendToMenu() {
        // Start already sends the heart off, so another call must replace that flight rather than
        // add a second.
        StopAllRoutines();
        StartRoutine(YGoToMenu());
    }

  private:
    Routine YGoToMenu() {
        KTHeartsUI::Instance->OpenHeartBar();
        for (auto* renderer : gameObject->GetAll<SpriteRenderer>()) {
            renderer->SetSortingOrder(kOnTop);
            renderer->SetSortingLayer("S_DRAGGABLE");
        }
        for (float size : {0.2f, 1.f}) { co_await Tween::ScaleTo(this, {size, size}, kPop).Ease(Ease::Linear); }
        co_await Fly(this, animationSpeed);
        Destroy(gameObject);
    }
};
DESCRIBE(KTEDayHeart, animationSpeed).NotSaved();
METHODS(KTEDayHeart, SendToMenu);

}  // namespace
