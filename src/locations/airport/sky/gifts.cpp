#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/first_children.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "behaviours/town/heart.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "locations/airport/sky/customising.h"

// Presents that come down by parachute.
namespace {

// A new paint or sticker. It floats where its box was opened. After somebody has touched it, it can be chosen in the
// control room.
class KTCAirportGiftFromParachute : public KTInteractive {
    COMPONENT(KTCAirportGiftFromParachute, KTInteractive)
    Ref<Transform> stuffToUnlock;                   // this paint or sticker on its screen
    Ref<UnlockableSaver> paintSaver, stickerSaver;  // that of the same screen is set
    Ref<Transform> flyTo;                           // null: it only shrinks

    bool IsStillToWin() const {
        auto& saver = paintSaver ? paintSaver : stickerSaver;
        return !lock && !Active() && (!saver || !stuffToUnlock || !saver->IsUnlocked(stuffToUnlock->SiblingIndex()));
    }

    void OnEnable() override {
        Tween::ScaleFrom(this, {0, 0}, 0.5f).Ease(Ease::OutBack);
        Tween::MoveBy(this, {0, 0.5f}, 2).Delay(1).Ease(Ease::InOutSine).PingPong();
    }

    void OnPointerDown(Vector2) override {
        if (lock) return;
        lock.Close(this);
        if (stuffToUnlock) ShowOnly(FirstChildren(stuffToUnlock.get(), 2), 1);
        for (auto& saver : {paintSaver, stickerSaver})
            if (saver && stuffToUnlock) saver->Unlock(stuffToUnlock->SiblingIndex());
        Tween::Stop(this);
        if (flyTo) Tween::MoveTo(this, Vector2(flyTo->Position())).Ease(Ease::InSine);
        Tween::ScaleTo(this, {0, 0}).Ease(Ease::InSine).Then(this, [this] { SetActive(false); });
    }

  private:
    TouchLock lock;
};
DESCRIBE(KTCAirportGiftFromParachute, stuffToUnlock, paintSaver, stickerSaver, flyTo).NotSaved();

// The box. A picture on it tells what is inside: a heart, a paint or a sticker. After somebody has opened the box, it
// comes down again with another present.
class KTCAirportGiftParachute : public KTInteractive {
    COMPONENT(KTCAirportGiftParachute, KTInteractive)
    Ref<GameObject> heartPrefab;
    int heartOrder = 14;         // sorting order of the heart
    float heartHeight = -3.43f;  // of the heart above the place of the box
    Ref<Transform> ground;       // where the box lands; null: 12 units below its first place
    float timeToMoveDown = 7, waitTime = 3;
    bool waitsForPlayer = false;                   // it comes down only while its room is shown
    float soundAhead = 1.9f;                       // seconds: the landing is heard so much earlier, less half a swing
    float rotateToLeft = 12, rotateToRight = -12;  // degrees at the ends of the swing
    float rotateToTime = 1.5f;                     // seconds of a swing to one side
    Effect particleInst;
    Ref<AudioClip> landingSound, poofSound;
    List<Ref<KTCAirportGiftFromParachute>> stickerUnlockables, colourUnlockables;  // given in this order
    List<Ref<GameObject>> blankUnlockables;  // the pictures on the box: paint, sticker, heart
    Ref<GameObject> parachute;               // the second child, unless set

    void Start() override {
        if (!parachute && NumOfChilds() > 1) parachute = transform->Child(1)->gameObject;
        skyPosition = LocalPosition();
        StartRoutine(DropGifts());
    }

    void OnPointerDown(Vector2) override { isOpened = true; }
    void BeforeSave() override { Settle(this, skyPosition); }  // Start takes the saved place for that in the sky

  private:
    enum Gift { Paint, Sticker, Heart };
    Routine DropGifts() {
        for (;;) {
            lock.Close(this);
            SetShown(parachute, true);
            particleInst.Stop();
            SetLocalPosition(skyPosition);
            while (waitsForPlayer && !IsRoomShown()) co_await NextFrame();
            co_await Seconds(waitTime);
            ChooseKind();
            float lastSwing = timeToMoveDown + rotateToTime / 2;
            After(std::max(0.f, lastSwing - soundAhead), [this] { PlaySoundHere(landingSound); });
            co_await ComeDown();
            SetShown(parachute, false);
            isOpened = false;
            OpenFor(lock, this);
            co_await Until([this] { return isOpened; });

            lock.Close(this);
            PlaySound(poofSound);
            Tween::ShakeRotation(this, {0, 0, 14});
            co_await Seconds(1);
            particleInst.PlayAt(WorldPosition());
            GivePrize();
            co_await Seconds(0.3f);
        }
    }

    Routine ComeDown() {  // swings, and hangs still at the end
        Vector2 end = skyPosition - Vector2(0, 12);
        if (ground) end = transform->Parent()->InverseTransformPoint(ground->Position());
        return Over(timeToMoveDown, [=, this](float part) {
            SetLocalPosition(Lerp(skyPosition, end, std::sin(part * kPi / 2)));
            float swings = timeToMoveDown / rotateToTime;
            float swing = std::sin(part * swings * kPi) * std::min(1.f, 2 * (1 - part) * swings);  // 1: left, -1: right
            SetLocalRotation((swing > 0 ? rotateToLeft : -rotateToRight) * swing);
        });
    }

    Ref<KTCAirportGiftFromParachute> NextPrize(Gift kind) const {
        if (kind != Heart)
            for (auto& prize : kind == Paint ? colourUnlockables : stickerUnlockables)
                if (prize && prize->IsStillToWin()) return prize;
        return nullptr;
    }

    void ChooseKind() {
        kind = Gift(Random::Index(3));
        if (!NextPrize(kind)) kind = Heart;
        ShowOnly(blankUnlockables, kind);
    }

    void GivePrize() {
        if (auto prize = NextPrize(kind)) {
            prize->SetActive(true);
            return;
        }
        if (!heartPrefab) return;
        auto heart = Instantiate(heartPrefab, transform->Parent());
        heart->transform->SetPosition(transform->Position() + Vector3(0, heartHeight));
        if (auto group = heart->Get<SortingGroup>()) {
            group->SetSortingLayer("S_INTERACTIVE");
            group->SetSortingOrder(heartOrder);
        }
        if (auto known = heart->Get<KTCHeart>()) known->EnableMe();
        if (auto picture = heart->Get<SpriteRenderer>()) picture->SetEnabled(true);
        if (auto collider = heart->Get<BoxCollider2D>()) collider->SetEnabled(true);
    }

    Vector2 skyPosition;
    Gift kind = Heart;
    bool isOpened = false;
    TouchLock lock;
};
DESCRIBE(KTCAirportGiftParachute, heartPrefab, heartOrder, heartHeight, ground, timeToMoveDown, waitTime,
         waitsForPlayer, soundAhead, rotateToLeft, rotateToRight, rotateToTime, particleInst, landingSound, poofSound,
         stickerUnlockables, colourUnlockables, blankUnlockables, parachute)
    .NotSaved()
    .Ignores({"newColors", "newStickers"});

}  // namespace
