#include "behaviours/animation/run_animation.h"
#include "behaviours/food/juice.h"
#include "behaviours/food/vessels.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/sensitive_targets.h"
#include "core/persistence/sharing.h"
#include "core/script.h"
#include "engine/animate/tween.h"
#include "engine/object/unused_fields.h"

// Machines that make drinks of fruit.
namespace {

// A machine that blends the fruit in the jug on it. If the jug has no lid, it splashes.
class KTCSpaSmoothieMaker : public KTInteractive {
    COMPONENT(KTCSpaSmoothieMaker, KTInteractive)
    Event<> OnBlenderDone;
    List<RGameObject> onButtons, offButtons;  // each: at rest, at work; offButtons in reverse order
    Ref<KTSocket> socket;                     // for the jug
    List<RGameObject> anims;                  // splashes; a fruit's data holder has the index of its own
    bool tintsAnims = false;                  // they get the colour of the juice
    Ref<AudioClip> onSound;                   // the machine works as long as this sound lasts
    RGameObject splash;                       // the stain that stays on the machine for a while

    void WhenLoaded() override { StopWork(); }
    void WhenPaused() override {
        blending.Finish();
        HideStain();
    }

    void OnPointerDown(Vector2) override {
        auto jug = GetWithin<KTEBottle>(socket);
        auto fruit = FruitIn(jug);
        if (blending || !fruit) return;
        auto data = fruit->Get<KTEDataHolder>();
        Color juice = ColorOf(fruit);
        auto rim = jug->Within<KTSimpleSensitiveTarget>();
        auto lid = GetWithin<KTDraggableObject>(rim);
        if (!lid || lid->IsGrowingBack()) Splash(data ? size_t(data->ints) : 0, juice);
        jug->SetLevel(0);  // or a full jug would keep its old colour
        jug->FillAll(0.3f, juice);
        auto jar = fruit->Holder();
        fruit->LeaveSocket();
        fruit->DestroyMe();
        if (jar) jar->DiscardAll();
        PlaySoundHere(onSound);
        SetWorking(true);
        blending.Begin(this, onSound ? onSound->Length() : 1, &Self::HandleDone);
        blending.lock.Close(this);
        blending.lock.Close(jug.get());
    }

  private:
    static Ref<KTDraggableObject> FruitIn(const Ref<KTEBottle>& jug) {
        if (!jug) return nullptr;
        for (auto* thing : jug->gameObject->AllWithin<KTDraggableObject>())
            if (thing->gameObject != jug->gameObject && !thing->IsGrowingBack() &&
                (thing->Get<KTEFoodItem>() || thing->Get<KTEDataHolder>()))
                return thing;
        return nullptr;
    }

    static Color ColorOf(const Ref<KTDraggableObject>& fruit) {
        auto data = fruit->Get<KTEDataHolder>();
        if (data && data->colors != Color()) return data->colors;
        auto food = fruit->Get<KTEFoodItem>();
        return JuiceOf(fruit.get()).value_or(food ? food->eatParticleColor : kWhite);
    }

    static void ShowLook(const List<RGameObject>& looks, size_t number) {
        for (size_t i = 0; i < looks.size(); ++i) SetShown(looks[i], i == number);
    }

    void SetWorking(bool works) {
        ShowLook(onButtons, works);
        ShowLook(offButtons, !works);
    }

    void Splash(size_t number, Color juice) {
        if (auto drops = number < anims.size() ? anims[number].Target() : nullptr) {
            drops->SetActive(true);
            if (tintsAnims)
                for (auto* picture : drops->AllWithin<SpriteRenderer>(Inactive::Include)) picture->SetColor(juice);
            PutAtStart(drops->Get<KTEObjectAnimation>());
            drops->Get<KTEObjectAnimation>()->PlayTheAnimation();
        }
        HideStain();
        auto stain = splash.Target();
        if (!stain) return;
        stain->Get<SpriteRenderer>()->SetColor(juice.WithAlpha(1));
        Tween::FadeTo(stain, 0, 1.2f).Delay(4.8f).Ease(Ease::Linear);
    }

    void HideStain() {
        auto stain = splash.Target();
        if (!stain) return;
        Tween::Stop(stain);
        stain->Get<SpriteRenderer>()->SetAlpha(0);
    }

    void StopWork() {
        SetWorking(false);
        for (auto& drops : anims) RunOrReset(GetFrom<KTEObjectAnimation>(drops.Target()), false);  // its twins, too
        SetShown(anims, false);
    }

    void HandleDone() {
        StopWork();
        if (auto jug = GetWithin<KTEBottle>(socket)) {
            jug->SetLevel(1);
            MakeTouchable(jug);
        }
        if (!Saving::IsPreparingSave()) OnBlenderDone();
    }

    TimedWork blending;
};
DESCRIBE_WITH_UNUSED(KTCSpaSmoothieMaker, onButtons, offButtons, socket, anims, onSound, splash,
                     UNUSED_FIELD(bool, isIn), tintsAnims)
    .ContentOnly({"tintsAnims"});

// A blender. The first tap makes juice of the fruit in its jar, and each further tap fills the cup below its spout.
// After five cups the jar is empty.
class KTCStoresBlender : public KTInteractive {
    COMPONENT(KTCStoresBlender, KTInteractive)
    struct FruitsAndColors {
        RECORD(FruitsAndColors)
        std::string fruitName;  // a part of the fruit's name
        Color fruitColor;
    };
    Event<> OnPourJuice;
    List<FruitsAndColors> fruits;
    Ref<KTSocket> blenderSocket, cupSocket;
    Ref<GameObject> liquidLevel;  // its y scale is how full the jar is
    Effect partInst;              // out of the spout
    Ref<AudioClip> onSound, pourSound;
    Color liquidColor;

    void Start() override { stream = LoopSound(pourSound); }
    void WhenLoaded() override {  // the saved picture tells the level, if there ever was juice
        bool hadJuice = liquidLevel && liquidColor != Color();
        SetLevel(hadJuice ? int(std::lround(liquidLevel->transform->LocalScale().y * kFull)) : 0);
    }

    void BeforeSave() override {
        Ref<KTECup> filled = cup;
        StopPouring();
        if (filled) filled->SetLevel(1);
    }

    void OnPointerDown(Vector2) override {
        if (blending || cup) return;
        if (level < kCup)
            Blend();
        else
            StartPouring();
    }

  private:
    static constexpr int kFull = 10, kCup = 2;

    void SetLevel(int newLevel) {
        level = newLevel;
        if (liquidLevel) liquidLevel->transform->SetLocalScale({1, float(level) / kFull, 1});
        jar.Open();
        if (level >= kCup)
            jar.Close(blenderSocket.get());
        else
            MakeTouchable(blenderSocket);
    }

    void Blend() {
        auto fruit = blenderSocket ? blenderSocket->FirstPresent() : nullptr;
        if (!fruit) return;
        liquidColor = ColorOf(fruit);
        if (liquidLevel) liquidLevel->Get<SpriteRenderer>()->SetColor(liquidColor);
        blenderSocket->Remove(fruit);
        fruit->DestroyMe();
        blenderSocket->DiscardAll();
        SetLevel(kFull);
        PlaySoundHere(onSound);
        blending.Begin(this, onSound ? onSound->Length() : 1, [] {});
        blending.lock.Close(this);
    }

    Color ColorOf(KTDraggableObject* fruit) const {
        if (NameContains(fruit, "apple"))  // apples have many colours
            return MiddleOf(fruit->Sprites()->MainSprite()->GetSprite());
        for (auto& entry : fruits)
            if (NameContains(fruit, entry.fruitName, Letters::AnyCase)) return entry.fruitColor;
        return JuiceOf(fruit).value_or(liquidColor);
    }

    static Color MiddleOf(const Ref<Sprite>& picture) {
        Vector2 middle = picture->rect.Center();
        return Color(picture->texture->PixelAt(int(middle.x), int(middle.y))).WithAlpha(1);
    }

    void StartPouring() {
        auto empty = GetWithin<KTECup>(cupSocket);
        if (!empty || empty->IsFilled() || empty->Draggable()->IsGrowingBack()) return;
        cup = empty;
        partInst.SetColor(liquidColor);
        partInst.Play();
        stream.Play();
        cup->color = liquidColor;
        cup->FillAll(0.05f, liquidColor);
        SetLevel(level - kCup);
        OnPourJuice();
        StartRoutine(WaitUntilPoured());
    }

    Routine WaitUntilPoured() {
        co_await Until([this] { return !cup || cup->IsFilled() || cupSocket->Within<KTECup>() != cup; });
        StopPouring();
    }

    void StopPouring() {
        partInst.Stop();
        stream.Stop();
        if (cup) cup->StopFilling();
        cup = nullptr;
    }

    int level = 0;
    Ref<KTECup> cup;  // the cup that is being filled
    TouchLock jar;
    TimedWork blending;
    OwnSound stream;
};
DESCRIBE(KTCStoresBlender::FruitsAndColors, fruitName, fruitColor);
EVENTS(KTCStoresBlender, OnPourJuice);
EVENTS(KTCSpaSmoothieMaker, OnBlenderDone);
DESCRIBE(KTCStoresBlender, fruits, blenderSocket, cupSocket, liquidLevel, partInst, onSound, pourSound, liquidColor);

}  // namespace
