/*
 * Keeps food as a row of looks that bites use up, and handles its cooking, its place on a plate
 * and its crumbs. currentState counts down from StateCount() - 1 for whole food to 0 for the last
 * look, and one bite more means eaten up. ConsumeFood takes the steps and UpdateSprite shows them,
 * while Reset brings back the raw looks and the full count. Browning runs as a routine that
 * saving, hiding or a reset may cut short, so isCooking tells whether its effects must still be
 * undone.
 */
#include "behaviours/food/food_item.h"

#include "behaviours/food/plate.h"
#include "behaviours/things/first_look.h"
#include "behaviours/things/looks_by_place.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/names.h"
#include "core/game/utilities.h"
#include "core/objects/hovering.h"
#include "core/objects/pool.h"
#include "core/persistence/sharing.h"
#include "engine/math/random.h"
#include "engine/particles/particle_system.h"

DESCRIBE(KTEFoodItem, foodSprite, shrink, eatParticleColor, consumeDelay, foodSprites, foodGameObjects, currentState,
         eatOnlyIfCooked, canTakeWith, cookType, isCooked, respawnFull, isOnlyFood, destroyAfterLastState, respawnEmpty,
         generalConsumeSound, customConsumeSound, stopPlayingSound, destroyForever)
    .ContentOnly({"respawnEmpty"});
EVENTS(KTEFoodItem, OnReset, OnConsumed, OnStateChanged, OnCooked);
METHODS(KTEFoodItem, CookFood, ConsumeFood, Reset, UpdateSprite, PlayCookingParticleSystem, CallOnOverHoverHold);

static const Color kCookedColor{0.7f, 0.5f, 0.4f, 1};

bool Food::IsMouth(const KTHovering* hover) {
    return hover->hoverTag.IsEqual(KTTagsDefinitions::DefaultHoverTags::CharMouth) ||
           hover->hoverTag.name == "Animals\\AnimalMouth";
}

bool Food::IsAnyMouth(const KTHovering* hover) {
    // The tag's name is put in small letters first, so the text searched for must be in small
    // letters too.
    return IsMouth(hover) || InSmallLetters(hover->hoverTag.name).find("charmouth") != std::string::npos;
}

Ref<AudioClip> Food::SoundOf(KTSoundManager::GeneralConsumingSound kind) {
    auto* data = KTSoundManager::GetFoodSoundData(KTSoundManager::Instance()->consumingSounds, NameOf(kind));
    return data ? data->audio : nullptr;
}

// ---- its looks

void KTEFoodItem::OnFieldsRead() { wasSaved |= Saving::IsLoading(); }

void KTEFoodItem::Awake() {
    auto pictures = Pictures();
    auto picture = pictures ? pictures->MainSprite() : nullptr;
    // Food without any looks of its own takes its present picture as its single one, so one bite
    // finishes it.
    if (picture && foodSprites.empty() && foodGameObjects.empty()) foodSprites = {picture->GetSprite()};
    // Content writes -1 for whole food. A copy of eaten-up food begins with -1, too, so it is whole.
    if (currentState == -1) currentState = StateCount() - 1;
    bool hasPictures = !foodSprites.empty() && foodGameObjects.empty();
    if (wasSaved && picture && hasPictures && picture->GetSprite() == foodSprites.front())
        currentState = StateCount() - 1;  // whole; in an old save it may have had fewer looks
    UpdateSprite();
    // Food that was already cooked when it woke gets its brown tint here, as CookFood does nothing
    // for it.
    if (isCooked && cookType == CookType::CookWithColor) Pictures()->TintColors(kCookedColor);
    auto thing = Get<KTDraggableObject>();
    if (!thing) return;
    Listen(thing->OnDestroyEvent, &Self::HandleDestroy);
    Listen(KTSharing::Instance()->onBeforeSave, &Self::HandleBeforeSave);
    thing->bonusOrderWhenHeld = 200;
}

Ref<KTSprites> KTEFoodItem::Pictures() {
    auto thing = Get<KTDraggableObject>();
    return thing ? thing->Sprites() : Within<KTSprites>(Inactive::Include);
}

int KTEFoodItem::StateCount() const {
    // Objects win over sprites when both are set.
    return int(foodGameObjects.empty() ? foodSprites.size() : foodGameObjects.size());
}

void KTEFoodItem::UpdateSprite() {
    if (IsEatenUp()) return;
    int sprites = int(foodSprites.size());
    int pieces = int(foodGameObjects.size());
    if (currentState < sprites) {
        // Sprites are listed from whole to last, against the direction of currentState: of three,
        // state 2 shows index 0 and state 0 shows index 2.
        auto& look = foodSprites[sprites - 1 - currentState];
        Pictures()->MainSprite()->SetSprite(look);
        auto looksByPlace = Get<KTESpriteManager>();
        if (looksByPlace && looksByPlace->onDrag) looksByPlace->onDrag = look;
    }
    if (currentState >= pieces) return;
    // Pieces vanish from the end of the list: of three, state 1 leaves pieces 0 and 1 visible.
    for (int i = 0; i < pieces; ++i)
        if (foodGameObjects[i]) foodGameObjects[i]->SetActive(i <= currentState);
}

void KTEFoodItem::ChangeLooks(List<Ref<Sprite>> looks) {
    // The old looks are handed over for Reset to take back.
    FirstLook::Keep(this, std::exchange(foodSprites, std::move(looks)));
    // Fewer looks may leave the state out of range: state 4 with three new looks becomes 2.
    currentState = std::min(currentState, StateCount() - 1);
    UpdateSprite();
}

void KTEFoodItem::Reset(int state) {
    OnReset(this);
    // Browning must end before isCooked is cleared, or its routine would mark the raw food as
    // cooked later.
    StopCooking();
    // The raw looks return before StateCount() is used, because their number can differ from that
    // of the cooked ones.
    if (auto rawLooks = FirstLook::TakeBack(this); !rawLooks.empty()) foodSprites = rawLooks;
    isCooked = false;
    // The parameter is the number of bites already taken: with four looks, 0 gives whole food and
    // 3 gives the last look. Food that must be cooked first ignores it and starts whole.
    currentState = StateCount() - 1 - (eatOnlyIfCooked ? 0 : state);
    Pictures()->ResetColors();
    if (shrink) Pictures()->MainSprite()->transform->SetLocalScale({1, 1, 1});
    UpdateSprite();
}

// ---- eating

void KTEFoodItem::OnOverHoverHold(KTHovering* hover) {
    if (!IsEatable()) return;
    // Food that shrinks wears away with the time it is held at a mouth, instead of going bite by
    // bite.
    if (!shrink)
        Super::OnOverHoverHold(hover);
    else if (Food::IsMouth(hover))
        ShrinkFor(Time::Delta());
}

// The average colour of a picture's middle, because its rim is dark.
static Color ColorOf(const Ref<SpriteRenderer>& picture) {
    auto look = picture ? picture->GetSprite() : nullptr;
    if (!look) return kWhite;
    constexpr int kSteps = 8;
    Color sum = kClear;
    for (int i = 0; i < kSteps * kSteps; ++i) {
        // The 64 samples lie on a grid from 0.25 to 0.6875 of the width and height, in steps of
        // 1/16.
        float x = float(kSteps + 2 * (i % kSteps)) / (4 * kSteps), y = float(kSteps + 2 * (i / kSteps)) / (4 * kSteps);
        Color dot =
            look->texture->PixelAt(int(look->rect.x + x * look->rect.width), int(look->rect.y + y * look->rect.height));
        // Each sample is weighted by its alpha, so clear pixels add nothing. sum.a is then the
        // total weight, and dividing by it gives an opaque average; a wholly clear middle gives
        // white.
        sum = sum + dot.WithAlpha(1) * dot.a;
    }
    return sum.a > 0 ? sum * (1 / sum.a) : kWhite;
}

void KTEFoodItem::Taste(KTHovering* mouth) {
    constexpr float kLickSeconds = 0.8f;
    if (!IsEatable()) return;
    if (shrink) {
        // One lick counts like 0.8 seconds of being held at the mouth.
        ShrinkFor(kLickSeconds);
        return;
    }
    if (IsEatenUp()) return;
    // White stands for no chosen colour, so the picture is sampled. This comes before the bite,
    // which can change the picture.
    KTEFoodParticle::ShowAt(mouth, eatParticleColor == kWhite ? ColorOf(Pictures()->MainSprite()) : eatParticleColor);
    ConsumeFood();
}

void KTEFoodItem::ShrinkFor(float seconds) {
    constexpr Vector3 kSmall{0.2f, 0.2f, 0.2f};
    auto* picture = Draggable()->Sprites()->MainSprite()->transform;
    // consumeDelay acts as a speed here: a larger value makes the food vanish sooner.
    picture->SetLocalScale(MoveTowards(picture->LocalScale(), kSmall, consumeDelay * seconds));
    if (picture->LocalScale() != kSmall) return;
    // The full size is restored before the food goes, or it could grow back tiny.
    picture->SetLocalScale({1, 1, 1});
    DestroyMe();
}

void KTEFoodItem::ConsumeFood(bool silent) {
    --currentState;
    if (!IsEatenUp()) {
        UpdateSprite();
        // Listeners get the share that is eaten: the first bite of four leaves state 2 and reports
        // 1 - 3/4 = 0.25.
        OnStateChanged(1 - float(currentState + 1) / float(StateCount()));
        if (!silent) PlaySound();
        return;
    }
    OnConsumed(this);
    // Food that stays keeps showing its last look, since UpdateSprite skips eaten-up food, and
    // this last bite makes no sound.
    if (!destroyAfterLastState) return;
    if (!silent) PlaySound();
    DestroyMe();
    // Coming after DestroyMe, this overrides whatever state HandleDestroy has set: respawnEmpty
    // leaves only the last look, otherwise the food is whole.
    Reset(respawnEmpty ? StateCount() - 1 : 0);
    if (destroyForever) Destroy(gameObject);
}

void KTEFoodItem::PlaySound() {
    if (stopPlayingSound && audioController) audioController->Stop();
    bool isCustom = generalConsumeSound == KTSoundManager::GeneralConsumingSound::Custom && customConsumeSound;
    auto& sounds = *KTSoundManager::Instance();
    audioController = isCustom ? sounds.Play(customConsumeSound) : sounds.Play(generalConsumeSound);
}

bool KTEFoodItem::CheckType(CulteryType type) const { return IsListed(canTakeWith, type); }

Ref<Sprite> KTEFoodItem::GetItem(bool silent) {
    if (IsEatenUp() || !Active()) return nullptr;
    auto bite = foodSprite;  // kept here, because after the last bite the food is reset
    ConsumeFood(silent);
    return bite;
}

Ref<AudioClip> KTEFoodItem::GetFoodSound() const {
    bool isCustom = generalConsumeSound == KTSoundManager::GeneralConsumingSound::Custom && customConsumeSound;
    return isCustom ? customConsumeSound : Food::SoundOf(generalConsumeSound);
}

void KTEFoodItem::HandleDestroy() {
    if (destroyForever) Destroy(gameObject);
    if (respawnFull) {
        Reset();
        return;
    }
    // Without respawnFull only the last look comes back, like an emptied glass.
    currentState = 0;
    UpdateSprite();
}

// ---- cooking

void KTEFoodItem::CookFood(bool withParticle) {
    auto thing = Get<KTDraggableObject>();
    if (isCooked || isCooking || (thing && thing->IsGrowingBack())) return;
    if (cookType == CookType::CookWithColor) {
        // During a save, food that still browns would be saved without its collider. A part of a thing has none.
        if (gameObject->ActiveInHierarchy() && !Saving::IsPreparingSave() && thing)
            StartRoutine(CookingFoodSimple());
        else
            FinishCooking();
    } else if (cookType == CookType::CookWithSprite) {
        isCooked = true;
        // The raw look is the first state, so cooking steps past it like a silent bite: {raw,
        // baked, bitten} goes from state 2 to 1 and shows baked.
        ConsumeFood(true);
        OnCooked(this);
    }
    if (withParticle) PlayCookingParticleSystem();
}

Routine KTEFoodItem::CookingFoodSimple() {
    // The food counts as cooked from the first moment; isCooking marks that the tint and the
    // collider are still unfinished.
    isCooked = isCooking = true;
    auto thing = Draggable();
    thing->Physics()->DraggableCollider()->SetEnabled(false);
    PlayCookingParticleSystem();
    co_await Over(1, [=](float part) { thing->Sprites()->TintColors(Lerp(kWhite, kCookedColor, part)); });
    // This has to stay the last step, because it stops all routines, this one included.
    FinishCooking();
}

void KTEFoodItem::StopCooking() {
    // Without this check, resetting food on a plate would switch on the collider that
    // OnOverSocketRecieve turned off.
    if (!isCooking) return;
    isCooking = false;
    StopAllRoutines();
    Draggable()->Physics()->DraggableCollider()->SetEnabled(true);
}

void KTEFoodItem::FinishCooking() {
    // The routine is stopped first, so that it can't put a paler tint over the final one. Where
    // none runs, this does nothing, and the food is simply cooked at once.
    StopCooking();
    isCooked = true;
    Pictures()->TintColors(kCookedColor);
    OnCooked(this);
}

// Called when the food is hidden, like behind an oven door.
void KTEFoodItem::OnDisable() {
    // Browning jumps to its end, so hidden food is not left half brown and without a collider.
    if (isCooking) FinishCooking();
}

void KTEFoodItem::HandleBeforeSave() {
    if (isCooking) FinishCooking();
    // Awake reads -1 as whole, so eaten-up food is saved as 0 instead. Food with a single look has
    // no empty one and may return whole.
    if (IsEatenUp() && StateCount() > 1) currentState = 0;  // an empty glass stays empty after a restart
}

void KTEFoodItem::PlayCookingParticleSystem() {
    auto& pool = KTPoolManager::Instance();
    if (!pool || !pool->cookParticle) return;
    // The steam hangs beside the food, not below it, so it isn't counted in the food's bounds
    // further down.
    auto steam = Instantiate(pool->cookParticle.get(), transform->Parent());
    steam->hideFlags |= GameObject::DontSave;
    auto thing = Above<KTDraggableObject>();
    for (auto* renderer : steam->AllWithin<Renderer>())
        if (thing) renderer->SetSortingOrder(thing->SortingOrder());
    auto pictures = KTUtilities::CalculateBoundsFromRenderers(gameObject, KTUtilities::Pictures::All);
    auto system = steam->Within<ParticleSystem>();
    // The radius is half the edge: food 3 wide gets 1.5.
    if (system && system->shape == ParticleShape::Edge) system->radius = pictures.width / 2;  // as wide as the food
    steam->transform->SetPosition(pictures.Bottom());
    Destroy(steam, 5);
}

// ---- on a plate

void KTEFoodItem::OnOverSocketRecieve(KTSocket* socket) {
    bool isOnPlate = socket->socketTag == Food::kPlate || socket->Get<KTEPlate>();
    if (!isOnlyFood || !isOnPlate || !IsEatable()) return;
    Draggable()->Physics()->DraggableCollider()->SetEnabled(false);  // it is eaten from there
    // While this food lies here, the socket ignores other food. HandleSocketRemove undoes this,
    // the listener and the collider together, so a change to one belongs in both.
    socket->draggableIgnoreInterogations.Add(this, &Self::SocketIgnoreDraggables);
    Listen(socket->OnRemovedObject, &Self::HandleSocketRemove);
}

bool KTEFoodItem::SocketIgnoreDraggables(KTDraggableObject* thing) { return bool(thing->Get<KTEFoodItem>()); }

void KTEFoodItem::HandleSocketRemove(Object* sender, KTDraggableObject* thing) {
    auto* socket = As<KTSocket>(sender);
    // The socket reports whatever leaves it; only this food's own removal counts.
    if (!socket || thing != Draggable()) return;
    thing->Physics()->DraggableCollider()->SetEnabled(true);
    socket->draggableIgnoreInterogations.Remove(this, &Self::SocketIgnoreDraggables);
    Unlisten(socket->OnRemovedObject, &Self::HandleSocketRemove);
}

// ---- crumbs

void KTEFoodParticle::ShowFoodParticle(Vector3 position, int sortingLayerID, int sortingOrder, Color color) {
    auto& pool = KTPoolManager::Instance();
    if (!pool || !pool->foodParticle) {
        LogWarning("the pool has no template for crumbs");
        return;
    }
    auto* crumbs = Instantiate(pool->foodParticle.get());
    crumbs->transform->SetPosition(position - Vector3(0, 0, 0.01f));
    // Each channel is shifted on its own: a red of 0.5 lands between 0.46 and 0.56. Two such
    // shades bound the colours of the crumbs.
    auto near = [](float part) { return part + Random::Range(-0.04f, 0.06f); };
    auto shade = [&] { return Color{near(color.r), near(color.g), near(color.b), color.a}; };
    auto system = crumbs->Within<ParticleSystem>();
    system->startColor = {shade(), shade()};
    system->SetSortingLayer(sortingLayerID);
    system->SetSortingOrder(sortingOrder);
    system->Play();
    Destroy(crumbs, 0.5f);
}

void KTEFoodParticle::ShowAt(KTHovering* mouth, Color color) {
    // One order above the mouth, so the crumbs are drawn in front of it.
    ShowFoodParticle(mouth->WorldPosition(), mouth->SortingLayerID(), mouth->SortingOrder() + 1, color);
}
