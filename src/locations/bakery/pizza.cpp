/*
 * A raw pizza collects the names of its ingredients, from things dropped on it and from the mill
 * and the bottle, which both call AddIngredient. SearchRecipe picks the main ingredient from them,
 * and CookPiza needs that to choose the baked look and the spawners of the slices. Slices are
 * counted by what is missing from the spawners' pools and by slicesEaten. When the last one is
 * handed out the pizza turns invisible, but it stays until enough slices have come back. Then it
 * is destroyed, and Reset makes it raw dough again.
 */
#include "locations/bakery/pizza.h"
#include "core/script.h"

#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/lists.h"
#include "core/game/utilities.h"
#include "core/objects/hovering.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"

DESCRIBE(KTCCreatePizzaHandler::Recipe, ingredientsRequired, ingredientsNotRequired);
EVENTS(KTCCreatePizzaHandler, OnPizzaCooked);
DESCRIBE(KTCCreatePizzaHandler::FoodSprites, name, foodSprites);
DESCRIBE(KTCCreatePizzaHandler, toppings, spawners, socket, recipes, foodSprites, cooked, ingredients, slicesEaten,
         slicesTint);
METHODS(KTCCreatePizzaHandler, AddIngredient, SearchRecipe, CookPiza, Reset, CutPizza);

static constexpr auto kOven = "Kitchen\\Stowe";
static constexpr auto kFood = "food_sprite", kBoard = "woodplate_sprite";  // the pictures of a pizza

void KTCCreatePizzaHandler::Start() {
    if (socket) Listen(socket->OnReceivedObject, &Self::HandleTopping);
    Listen(Draggable()->OnDestroyEvent, &Self::Reset);
    for (auto* slices : AllSpawners()) {
        Listen(slices->OnDraggableSpawned, &Self::HandleSlice);
        Listen(slices->OnDraggableAdded, &Self::HandleSliceBack);
    }
    // mainIngredient isn't among the described fields, so SearchRecipe has to find it again from
    // the ingredients before the look and the slices can be chosen.
    if (SearchRecipe() && cooked) ShowBaked();  // content may have a baked pizza
    auto place = Draggable()->CurrentSocketParent();
    // A baked pizza in the oven gives no slices yet. OnRemovedFromSocket allows them later.
    SetTakeable(cooked && !(place && place->HasTag(kOven)));
}

// ---- on it

bool KTCCreatePizzaHandler::AddIngredient(std::string name) {
    if (name.empty()) return false;
    if (name.find('(') != name.npos) {  // a copy's name: "Red Pepper (1)"
        // "Red Pepper (1)" becomes "RedPepper(1)" and then "RedPepper". A name without a bracket
        // keeps its spaces.
        std::erase(name, ' ');
        name.resize(name.find('('));
    }
    // The name is noted even if no picture fits it, and a name may be listed twice. The result
    // just tells whether a picture was shown.
    ingredients.push_back(name);
    if (!toppings) return false;
    for (auto* picture : toppings->transform->Children()) {
        if (NameContains(picture, name)) {
            picture->gameObject->SetActive(true);
            return true;
        }
    }
    return false;
}

void KTCCreatePizzaHandler::HandleTopping(KTDraggableObject* topping) {
    // A baked pizza takes no more toppings, so its place lets go of the thing without noting it.
    if (cooked)
        socket->Discard(topping);
    else
        AddIngredient(topping->GetName());
    topping->DestroyMe();
}

bool KTCCreatePizzaHandler::SearchRecipe() {
    // One required ingredient on the pizza is enough. The first recipe with a match wins, and
    // within it the last match becomes the main ingredient: if it lists Cheese and then Ketchup
    // and both are there, that is Ketchup. Without a match the old main ingredient stays.
    for (auto& recipe : recipes) {
        bool isFound = false;
        for (auto& name : recipe.ingredientsRequired) {
            if (!IsListed(ingredients, name)) continue;
            mainIngredient = name;
            isFound = true;
        }
        if (isFound) return true;
    }
    return false;
}

// ---- baked

void KTCCreatePizzaHandler::CookPiza() {
    // Call SearchRecipe before this. An empty main ingredient must stop here, because an empty
    // text is found in every look's name.
    if (mainIngredient.empty() || !BakedLook()) return;
    // Comes before the steps below, because SliceSpawners returns nothing for a raw pizza.
    cooked = true;
    ShowBaked();
    RemoveEarlierSlices();
    slicesEaten = 0;
    SetTakeable(false);
    ShowSlices();
    OnPizzaCooked(this);
}

void KTCCreatePizzaHandler::ShowBaked() {
    if (auto* look = BakedLook()) Get<KTEFoodItem>()->foodSprites = look->foodSprites;
    HideToppings();
}

// The name of a look lists main ingredients. So cheese and ketchup share the look "Cheese Ketchup".
const KTCCreatePizzaHandler::FoodSprites* KTCCreatePizzaHandler::BakedLook() const {
    // If several looks fit, the last one wins.
    const FoodSprites* baked = nullptr;
    for (auto& look : foodSprites)
        if (look.name.find(mainIngredient) != std::string::npos) baked = &look;
    return baked;
}

List<KTClickSpawner*> KTCCreatePizzaHandler::AllSpawners() const {
    if (!spawners) return {};
    // Includes inactive ones, because SetTakeable hides the spawners and they are still needed for
    // counting.
    return spawners->AllWithin<KTClickSpawner>(Inactive::Include);
}

List<KTClickSpawner*> KTCCreatePizzaHandler::SpawnersNamedIn(const std::string& names) const {
    auto named = AllSpawners();
    std::erase_if(named, [&](auto* slices) { return names.find(slices->GetName()) == std::string::npos; });
    return named;
}

// The name of a spawner is a part of the main ingredient, or else of the look's name.
List<KTClickSpawner*> KTCCreatePizzaHandler::SliceSpawners() const {
    auto* look = cooked ? BakedLook() : nullptr;
    if (!look) return {};
    // For Ketchup with the look "Cheese Ketchup", a spawner named "Ketchup" is taken alone. If
    // there is just one named "Cheese", the first search finds nothing and the second finds it.
    auto named = SpawnersNamedIn(mainIngredient);
    return named.empty() ? SpawnersNamedIn(look->name) : named;
}

void KTCCreatePizzaHandler::RemoveEarlierSlices() {
    // The spawners are fetched here, while cooked is still true. After the next statement
    // SliceSpawners would be empty. Slices are matched by their ID, not by the pizza they came
    // from.
    auto isMine = [kinds = SliceSpawners()](int identifier) {
        return std::ranges::any_of(kinds, [=](auto* kind) { return IsListed(kind->prefabsToSpawn, identifier); });
    };
    ScopedBool notEaten(cooked, false);  // HandleSliceBack must not count them
    for (Ref<KTIdentifier> identifier : GameObject::FindAll<KTIdentifier>()) {
        auto slice = GetFrom<KTDraggableObject>(identifier);
        if (slice && isMine(identifier->ID)) slice->DestroyMe();
    }
}

void KTCCreatePizzaHandler::SetTakeable(bool on) {
    SetShown(spawners, on);
    // The argument just shows or hides the group. Which spawners work depends on the look and on
    // the slices left, so on a raw pizza none does.
    for (auto* slices : AllSpawners()) {
        bool isMine = IsListed(SliceSpawners(), slices);
        slices->Get<KTClickableObject>()->actAsBackground = !isMine;
        slices->SetCollider(isMine && SlicesLeft() > 0);
        slices->canSpawn = isMine;
    }
}

// The spawner may have fewer slices than a pizza. Then it hands out those that were eaten again.
int KTCCreatePizzaHandler::SlicesLeft() const {
    int left = kSlices;
    for (auto* slices : SliceSpawners()) {
        if (!slices->poolTransform) return kSlices;
        // What is missing from the pool is out on the table or in a hand. Eaten slices are back in
        // the pool and are counted by slicesEaten instead. With 4 prefabs, 1 of them in the pool,
        // and 2 slices eaten, kSlices - 3 - 2 are left. A pool with extra children must not add
        // slices.
        left -= std::max(0, int(slices->prefabsToSpawn.size()) - slices->poolTransform->ChildCount());
    }
    return left - slicesEaten;
}

// Shows the part of the pizza that wasn't handed out yet.
void KTCCreatePizzaHandler::ShowSlices() {
    int left = SlicesLeft();
    if (left <= 0) {  // the invisible rest of the pizza is in nobody's way, and makes no sound
        SetToppable(false);
        Draggable()->dropSoundVolume = 0;
        if (auto place = Draggable()->CurrentSocketParent()) place->Discard(Draggable());
    }
    auto food = Get<KTEFoodItem>();
    // The state is the number of slices handed out, up to the last picture. With 3 handed out and
    // 3 states, it is state 2.
    if (cooked && left > 0) food->Reset(std::min(kSlices - left, food->StateCount() - 1));
    // Inactive parts are included, or hidden ones could not be shown again after Reset.
    for (auto* part : gameObject->AllWithin<Transform>(Inactive::Include))
        if (part->GetName() == kFood || part->GetName() == kBoard) part->gameObject->SetActive(left > 0);
    Draggable()->Sprites()->SetActive(left > 0);
    Draggable()->Physics()->DraggableCollider()->SetEnabled(left > 0);  // nobody can pick up an invisible pizza
}

void KTCCreatePizzaHandler::HandleSlice(KTDraggableObject* slice) {
    KTUtilities::FreeTransform(slice);
    slice->SetScale({1, 1});
    slice->Physics()->UpdateColliders();
    if (slicesTint != kWhite) slice->Sprites()->TintColors(slicesTint);
    if (SlicesLeft() <= 0) SetTakeable(false);
    ShowSlices();
    TintSlices();
}

void KTCCreatePizzaHandler::HandleSliceBack(Object* sender) {
    // While cooked is false no spawner is listed, so slices that come back then aren't counted.
    if (!IsListed(SliceSpawners(), sender)) return;
    // The last slice takes the invisible pizza with it, and its destroy event calls Reset.
    if (++slicesEaten >= kSlices) Draggable()->DestroyMe();
}

void KTCCreatePizzaHandler::Burn(Color tint) {
    // Kept, so that slices handed out later get the same tint. White means none.
    slicesTint = tint;
    TintSlices();
}

void KTCCreatePizzaHandler::TintSlices() {
    if (slicesTint != kWhite) Draggable()->Sprites()->TintColors(slicesTint);
}

void KTCCreatePizzaHandler::Reset() {
    auto food = Get<KTEFoodItem>();
    // These fields are cleared before SetTakeable and ShowSlices, which work out from them that no
    // spawner is active and the whole pizza is visible.
    cooked = false;
    mainIngredient.clear();
    ingredients.clear();
    slicesEaten = 0;
    slicesTint = kWhite;
    SetTakeable(false);
    HideToppings();
    if (auto dough = toppings ? toppings->transform->Child(kDough)->Get<SpriteRenderer>() : nullptr)
        food->foodSprites = {dough->GetSprite(), dough->GetSprite()};
    food->Reset();
    ShowSlices();
    SetToppable(true);
}

// ---- in the oven

void KTCCreatePizzaHandler::OnOverSocketRecieve(KTSocket* place) {
    if (place->HasTag(kOven)) SetToppable(false);
}

void KTCCreatePizzaHandler::OnRemovedFromSocket(KTSocket* place) {
    if (!place->HasTag(kOven)) return;
    // Undoes what OnOverSocketRecieve did. CookPiza left the slices locked, so a baked pizza gets
    // them here.
    SetToppable(true);
    if (cooked) SetTakeable(true);
}

namespace {

// A place that takes only pizzas.
class KTCBkaeryAcceptOnlyPizzaSocket : public KTResponse {
    COMPONENT(KTCBkaeryAcceptOnlyPizzaSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return !thing->Get<KTCCreatePizzaHandler>(); }
};
DESCRIBE(KTCBkaeryAcceptOnlyPizzaSocket);

// A mill, for example for pepper. While a finger holds it, it grinds onto the pizza that lies in pizzaDoughSocket.
class KTCPizzaIngredientsHandler : public KTInteractive {
    COMPONENT(KTCPizzaIngredientsHandler, KTInteractive)
    Ref<KTSocket> pizzaDoughSocket;
    float psDuration = 1;  // seconds for one portion
    Effect psInstantiator;
    std::string ingredient;
    Ref<AudioClip> sound;
    Ref<Transform> grinderHandle;

    void Start() override {
        if (!psInstantiator) psInstantiator = Within<KTEInstantiateParticleSystem>();
        if (auto* system = psInstantiator.System()) system->duration = psDuration;
        grinding = LoopSound(sound);
    }

    void OnPointerHold(Vector2) override {
        // Holding may be reported many times, but one routine is enough.
        if (!handleAnimation) handleAnimation = StartRoutine(PlayHandleAnimation());
    }

    void OnPointerUp(Vector2) override {
        handleAnimation.Stop();
        psInstantiator.Stop();
        grinding.Stop();
    }

    void PlayPsAndSound() {  // grinds one portion without a finger
        psInstantiator.Play();
        grinding.Play();
        Postpone(psDuration, &Self::ResetCooldown);
    }

    void ResetCooldown() {
        psInstantiator.Clear();
        grinding.Stop();
        // Without a finger the portion is added at the end. With a finger it is added at the
        // start, in PlayHandleAnimation.
        if (auto pizza = Pizza()) pizza->AddIngredient(ingredient);
    }

  private:
    Ref<KTCCreatePizzaHandler> Pizza() const { return GetWithin<KTCCreatePizzaHandler>(pizzaDoughSocket); }

    Routine PlayHandleAnimation() {
        // A finger that lets go before the next frame stops the routine before anything is added.
        co_await NextFrame();
        grinding.Play();
        psInstantiator.Play();
        double end = Time::Now() + psDuration;
        // Stands before the loop, so one hold adds one portion however long it lasts.
        if (auto pizza = Pizza(); pizza && !pizza->cooked) pizza->AddIngredient(ingredient);
        while (true) {
            co_await Seconds(0.5f);
            if (Time::IsPast(end)) {
                psInstantiator.Play();  // it may not be a loop
                // Checked every half second. With a psDuration of 1 the next start is due after
                // 1.1 seconds and comes at the check after about 1.5.
                end = Time::Now() + psDuration + 0.1f;
            }
            if (grinderHandle) grinderHandle->SetLocalScale({1, -grinderHandle->LocalScale().y, 1});
        }
    }

    OwnSound grinding;
    RoutineHandle handleAnimation;
};
DESCRIBE(KTCPizzaIngredientsHandler, pizzaDoughSocket, psDuration, psInstantiator, ingredient, sound, grinderHandle);
METHODS(KTCPizzaIngredientsHandler, PlayPsAndSound, ResetCooldown);

// A sauce bottle. Over a pizza it tips and pours. After that, or when the finger lets go, it is back in its rack.
class KTCPizzaSauceHandler : public KTInteractive {
    COMPONENT(KTCPizzaSauceHandler, KTInteractive)
    KTHoverTag hoverTag;    // a place with this tag fills the bottle again
    KTSocketTag socketTag;  // of pizzas
    Ref<GameObject> sauce;
    std::string ingredient = "Ketchup";
    Effect psInstance;

    void Start() override { SetFull(true); }
    void OnOverHoverHold(KTHovering* hover) override {
        if (hover->hoverTag == hoverTag.hoverTag) SetFull(true);
    }

    void OnOverSocketEnter(KTSocket* socket) override {
        auto touched = socket->Above<KTCCreatePizzaHandler>();
        bool isEmpty = sauce && !sauce->ActiveSelf();
        // Pours just over a raw pizza, with sauce in the bottle, and not while it is pouring
        // already.
        if (!socket->HasTag(socketTag.socketTag) || !touched || touched->cooked || isEmpty || pouring) return;
        pizza = touched;
        pouring = StartRoutine(Pour());
    }

    void OnOverSocketExit(KTSocket* socket) override {
        // If the finger has let go, OnPointerUp decides instead, and it still needs pouring to be
        // set.
        if (Draggable()->IsMoving() && socket->Above<KTCCreatePizzaHandler>() == pizza) StopPouring();
    }

    void OnPointerUp(Vector2) override {
        // pizza keeps its value after StopPouring, so pouring tells whether this portion is still
        // owed.
        if (pouring && pizza) pizza->AddIngredient(ingredient);  // small children let go before it pours
        Reset();
    }

  private:
    void SetFull(bool on) { SetShown(sauce, on); }

    Routine Pour() {
        co_await Tween::RotateTo(this, 30, 0.5f);
        psInstance.Play();
        co_await Seconds(0.5f);
        // About one second after the bottle began to tip. Reset then stops pouring before
        // DestroyMe, so OnPointerUp doesn't add the ingredient twice.
        if (pizza) pizza->AddIngredient(ingredient);
        Reset();
    }

    void StopPouring() {
        pouring.Stop();
        Tween::Stop(this, TweenKind::Rotate);
        SetLocalRotation(0);
        psInstance.Stop();
    }

    void Reset() {
        StopPouring();
        if (isLeaving) return;
        ScopedBool leaving(isLeaving, true);  // the finger lets go, and Reset is called again
        DestroyMe();
    }

    Ref<KTCCreatePizzaHandler> pizza;
    RoutineHandle pouring;
    bool isLeaving = false;
};
DESCRIBE(KTCPizzaSauceHandler, hoverTag, socketTag, sauce, ingredient, psInstance);

}  // namespace
