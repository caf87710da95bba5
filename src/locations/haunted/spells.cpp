#include "behaviours/food/potion.h"
#include "behaviours/taps/tap_switch.h"
#include "behaviours/toolkit/carried.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/signs.h"
#include "core/basics/touch_lock.h"
#include "core/objects/spawners.h"
#include "engine/animate/animator.h"
#include "engine/object/unused_fields.h"

// The spellbook, and the potions beside it.
namespace {

// The base of the pages of the spellbook. The spell works while a finger presses the page. Until the finger leaves, the
// page can't be turned.
class SpellPage : public KTInteractive {
    COMPONENT(SpellPage, KTInteractive)
    void OnPointerDown(Vector2) override { StartSpell(); }
    void OnPointerUp(Vector2) override { StopSpell(); }
    void BeforeSave() override { StopSpell(); }
    void OnDisable() override { StopSpell(); }

  protected:
    SpellPage() = default;
    virtual std::array<Ref<Collider2D>, 2> Arrows() const = 0;
    virtual void SetSpellOn(bool on) = 0;
    void StartSpell() {
        arrows.Open();
        for (auto& arrow : Arrows()) arrows.Close(arrow);
        SetSpellOn(true);
    }

    void StopSpell() {
        SetSpellOn(false);
        arrows.Open();
        for (auto& arrow : Arrows()) MakeTouchable(arrow);
    }

  private:
    TouchLock arrows;
};
DESCRIBE(SpellPage);

// The page with a sleeping dragon. The dragon is awake and breathes fire only while a finger is on it. It sleeps on if
// the finger presses the page beside it.
class KTCCinemaDragonFireSpellbook : public SpellPage {
    COMPONENT(KTCCinemaDragonFireSpellbook, SpellPage)
    Ref<SpriteRenderer> dragonsHead;
    Ref<Sprite> sleepingHead, awakeHead;
    Ref<AudioClip> fireSound;
    Effect partInst;
    Ref<BoxCollider2D> leftButton, rightButton;
    float reach = 0.3f;  // units from the dragon's middle to its edge

    void Start() override { fire = {.sound = LoopSound(fireSound), .effect = partInst}; }

    void OnPointerDown(Vector2 position) override {
        StartSpell();
        SetSpellOn(IsOnDragon(position));
    }

    void OnPointerHold(Vector2 position) override { SetSpellOn(IsOnDragon(position)); }
    void PutToSleep() { SetSpellOn(false); }

  protected:
    std::array<Ref<Collider2D>, 2> Arrows() const override { return {leftButton, rightButton}; }
    void SetSpellOn(bool on) override {
        if (on == isAwake) return;
        isAwake = on;
        if (dragonsHead) dragonsHead->SetSprite(on ? awakeHead : sleepingHead);
        fire.Switch(on);
    }

  private:
    bool IsOnDragon(Vector2 finger) const { return Distance(finger, WorldPosition()) < reach; }
    bool isAwake = false;
    Signs fire;
};
DESCRIBE_WITH_UNUSED(KTCCinemaDragonFireSpellbook, UNUSED_FIELD(Ref<ParticleSystem>, ps), dragonsHead, sleepingHead,
                     awakeHead, fireSound, partInst, leftButton, rightButton, reach)
    .ContentOnly({"reach"});

// The page with lightning.
class KTCCinemaLightningSpellbook : public SpellPage {
    COMPONENT(KTCCinemaLightningSpellbook, SpellPage)
    Ref<AudioClip> thunder;
    RGameObject lightningSpell;         // the effects are below it
    Ref<KTClickableObject> otherClick;  // works like the page itself
    Ref<BoxCollider2D> leftButton, rightButton;

    void Start() override { sound = LoopSound(thunder); }
    void WhenLoaded() override {
        if (!otherClick) return;
        Listen(otherClick->OnPointerDown, &Self::StartSpell);
        Listen(otherClick->OnPointerUp, &Self::StopSpell);
    }

  protected:
    std::array<Ref<Collider2D>, 2> Arrows() const override { return {leftButton, rightButton}; }
    void SetSpellOn(bool on) override {
        sound.PlayOrStop(on);
        if (!lightningSpell.IsAssigned()) return;
        for (auto* flash : lightningSpell.Target()->AllWithin<ParticleSystem>()) {
            if (on)
                flash->Play();
            else
                flash->Stop();
        }
    }

  private:
    OwnSound sound;
};
DESCRIBE(KTCCinemaLightningSpellbook, thunder, lightningSpell, otherClick, leftButton, rightButton);

// The page with bubbles.
class KTCCinemaBubbleSpellbook : public SpellPage {
    COMPONENT(KTCCinemaBubbleSpellbook, SpellPage)
    Ref<ParticleSystem> ps1, ps2;
    Ref<AudioClip> sound;
    Effect psInst, psInst2;  // they may create ps1 and ps2
    Ref<BoxCollider2D> leftButton, rightButton;

    void Start() override {
        blowing = LoopSound(sound);
        if (psInst.System()) ps1 = psInst.System();
        if (psInst2.System()) ps2 = psInst2.System();
        for (auto& bubbles : {ps1, ps2})
            if (bubbles) bubbles->emission = true;  // the template may have it off
    }

  protected:
    std::array<Ref<Collider2D>, 2> Arrows() const override { return {leftButton, rightButton}; }
    void SetSpellOn(bool on) override {
        blowing.PlayOrStop(on);
        PlayOrStop(ps1.get(), on);
        PlayOrStop(ps2.get(), on);
    }

  private:
    OwnSound blowing;
};
DESCRIBE_WITH_UNUSED(KTCCinemaBubbleSpellbook, ps1, ps2, sound, psInst, psInst2,
                     UNUSED_FIELD(Ref<KTCHomeOnClickObject>, onClickBubbles), leftButton, rightButton);

// The spellbook. Two arrows turn its pages. After the last page comes the first one.
class KTCCinemaSpellController : public KTBehaviour {
    COMPONENT(KTCCinemaSpellController, KTBehaviour)
    List<Ref<GameObject>> sets;  // the pages; the first active one is seen
    Ref<KTClickableObject> leftButton, rightButton;
    Ref<SpriteRenderer> image1, image2;  // a page that is being turned
    Ref<AudioClip> changePage;
    bool shareBugFixer = false;  // false until the first load, which prefers every other page to the first one
    Ref<KTCCinemaDragonFireSpellbook> dragonFire;

    void WhenLoaded() override {
        std::erase(sets, nullptr);
        if (leftButton) Listen(leftButton->OnPointerDown, &Self::HandleLeftButton);
        if (rightButton) Listen(rightButton->OnPointerDown, &Self::HandleRightButton);
        int page = currentEnabled(shareBugFixer ? 0 : 1);
        shareBugFixer = true;
        ShowOnly(sets, std::max(page, 0));
        HideImages();
    }

    void BeforeSave() override { BoxCollidersActivating(); }

  private:
    void BoxCollidersActivating() {
        for (auto& arrow : {leftButton, rightButton}) MakeTouchable(arrow);
    }

    int currentEnabled(int from = 0) const {
        for (int page = from; page < int(sets.size()); ++page)
            if (sets[page]->ActiveSelf()) return page;
        return -1;
    }

    void HandleLeftButton() { TurnPage(-1, image2, image1); }
    void HandleRightButton() { TurnPage(1, image1, image2); }
    void TurnPage(int by, const Ref<SpriteRenderer>& firstImage, const Ref<SpriteRenderer>& secondImage) {
        if (sets.empty() || CountCarriedByFingers() > 0) return;
        PlaySound(changePage);
        for (auto& arrow : {leftButton, rightButton})
            if (arrow) arrow->LockFor(0.7f);
        BoxCollidersActivating();  // the first turn also opens the way back
        for (auto* effect : gameObject->AllWithin<ParticleSystem>()) effect->Stop();
        if (dragonFire) dragonFire->PutToSleep();
        int count = int(sets.size());
        ShowOnly(sets, Wrap(currentEnabled() + by, count));
        StopAllRoutines();
        HideImages();
        StartRoutine(FlipPage(firstImage, secondImage));
    }

    Routine FlipPage(Ref<SpriteRenderer> firstImage, Ref<SpriteRenderer> secondImage) {
        SetPictureShown(firstImage, true);
        co_await Seconds(0.1f);
        SetPictureShown(firstImage, false);
        SetPictureShown(secondImage, true);
        co_await Seconds(0.1f);
        SetPictureShown(secondImage, false);
    }

    void HideImages() {
        for (auto& image : {image1, image2}) SetPictureShown(image, false);
    }
};
DESCRIBE(KTCCinemaSpellController, sets, leftButton, rightButton, image1, image2, changePage, shareBugFixer,
         dragonFire);

void BreakSpell(const Ref<KTEPotion>& spell) {
    if (spell) spell->FixReEnableCharacter();
}

// A flash of lightning. It ends the spells of its potions, and of all potions from its spawners. Then it brings new
// potions.
class KTCCinemaLightningSpell : public KTInteractive {
    COMPONENT(KTCCinemaLightningSpell, KTInteractive)
    RComponent potion1, potion2, potion3, spawner1, spawner2, spawner3;

    void OnPointerDown(Vector2) override {
        for (auto* potion : {&potion1, &potion2, &potion3}) BreakSpell(potion->GetTarget<KTEPotion>());
        for (auto* reference : {&spawner1, &spawner2, &spawner3}) {
            auto spawner = reference->GetTarget<KTClickSpawner>();
            if (!spawner) continue;
            for (auto* potion : GameObject::FindAll<KTEPotion>(Inactive::Include))
                if (IsListed(spawner->prefabsToSpawn, potion->IdentifierID())) BreakSpell(potion);
            spawner->GenerateNewItem();
        }
    }
};
DESCRIBE(KTCCinemaLightningSpell, potion1, potion2, potion3, spawner1, spawner2, spawner3);

// Works beside a spawner of potions. Each pull of the lever gives one. The first potion is there from the start.
class KTCCinemaPotionFix : public KTBehaviour {
    COMPONENT(KTCCinemaPotionFix, KTBehaviour)
    RComponent leverClickable;

    void Start() override { After(0, &Self::HandOutFirst); }
    void WhenLoaded() override {
        if (auto lever = leverClickable.GetTarget<KTClickableObject>())
            Listen(lever->OnPointerDown, &Self::HandleLever);
    }

  private:
    void HandOutFirst() {
        if (!Get<KTClickSpawner>()->spawnTarget->gameObject->Within<KTDraggableObject>()) HandleLever();
    }

    void HandleLever() {
        auto spawner = Get<KTClickSpawner>();
        if (spawner->GenerateNewItem()) spawner->SpawnedDraggable()->SetEnabled(true);
    }
};
DESCRIBE(KTCCinemaPotionFix, leverClickable);

// The lever of a small stage. It opens the curtain for a moment. It also ends the spells of the potions, so that nobody
// misses the show.
class KTCCinemaPullTheLever : public KTInteractive {
    COMPONENT(KTCCinemaPullTheLever, KTInteractive)
    Ref<Animator> curtains;  // with the states "Open" and "Close", like the lever's animator
    RComponent potion1, potion2, potion3;

    void OnPointerDown(Vector2) override {
        LockFor(3);
        for (auto* potion : {&potion1, &potion2, &potion3}) BreakSpell(potion->GetTarget<KTEPotion>());
        Pull();
        if (curtains) curtains->Play("Open");
        After(2, &Self::CloseAnim);
    }

  private:
    void Pull() {
        isDown = !isDown;
        if (auto lever = Get<Animator>()) lever->Play(isDown ? "Open" : "Close");
    }

    void CloseAnim() {
        if (curtains) curtains->Play("Close");
    }

    bool isDown = false;
};
DESCRIBE(KTCCinemaPullTheLever, curtains, potion1, potion2, potion3);

// A curtain that is closed after every start.
class KTCCinemaCurtainFixer : public KTInteractive {
    COMPONENT(KTCCinemaCurtainFixer, KTInteractive)
    void Start() override { Get<Animator>()->Play("Close"); }
};
DESCRIBE(KTCCinemaCurtainFixer);

}  // namespace
