/*
 * Changes how a pet looks on top of its pose: the dye and pattern of its fur, a layer of dirt, and
 * the foam of a wash. A pattern index picks the same layer in the body and in the head. Dye is set
 * at once, while undyeing may fade over many frames, and a set of fading patterns lets a save put
 * the natural colours in place first. Foam ends by a timer or by an early removal, and both go
 * through one method, which also takes the dirt away.
 */
#include "behaviours/pets/pet_data_holder.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/frame.h"

// The colours of a pet's fur, the patterns and the dirt on it, and the foam.

// One layer of a body or a head; null if it doesn't exist.
static Ref<SpriteRenderer> Layer(const List<Ref<SpriteRenderer>>& renderers, int index) {
    return index >= 0 && index < int(renderers.size()) ? renderers[index] : nullptr;
}

// ---- colour

void KTEPetController::Dye(int patternIndex, int paletteIndex) {
    auto& layout = KTEPetDataHolder::Instance();
    // An index beyond the last layer isn't refused: Layer then gives null and no colour changes,
    // but OnChangeColor is still raised.
    if (patternIndex < 0 || paletteIndex < 0 || !layout || paletteIndex >= int(layout->colorPalette.size())) return;
    // The pattern must leave the set, or the next BeforeSave would paint the natural colour over
    // the new dye.
    fadingPatterns.erase(patternIndex);
    for (auto& layer : {Layer(visualData.bodyRenderers, patternIndex), Layer(visualData.headRenderers, patternIndex)})
        if (layer) layer->SetColor(layout->colorPalette[paletteIndex]);
    OnChangeColor(this);
}

// Body and head fade in routines of their own. LerpColor doesn't take the pattern out of
// fadingPatterns at its end, so a later save may set the natural colour once more, which changes
// nothing visible.
void KTEPetController::UnDye(int patternIndex, bool lerp) {
    if (patternIndex < 0 || patternIndex >= int(colorShades.size())) return;
    Color naturalColor = colorShades[patternIndex];
    if (lerp) fadingPatterns.insert(patternIndex);
    for (auto& layer : {Layer(visualData.bodyRenderers, patternIndex), Layer(visualData.headRenderers, patternIndex)}) {
        if (layer && lerp)
            StartRoutine(LerpColor(layer, naturalColor));
        else if (layer)
            layer->SetColor(naturalColor);
    }
}

void KTEPetController::ResetDye(bool lerp) {
    for (int i = 0; i < int(colorShades.size()); ++i) UnDye(i, lerp);
}

void KTEPetController::BeforeSave() {
    // With false, UnDye sets the colour at once and doesn't insert into the set, so the set can be
    // walked here. No half-faded colour gets into the save.
    for (int pattern : fadingPatterns) UnDye(pattern, false);
    removeShampooPS();
}

Routine KTEPetController::LerpColor(Ref<SpriteRenderer> layer, Color to) {
    constexpr float kSeconds = 3;
    Color current = layer->GetColor();
    for (float progress = 0; progress < 1; progress += Time::Delta() / kSeconds) {
        if (!layer || layer->GetColor() != current) co_return;  // it has been dyed again
        // Each step starts from the colour of the frame before, not from the dye, so the fade runs
        // ahead of progress. With steps of 0.1, progress 0.3 leaves 0.9 * 0.8 * 0.7 = 0.504 of the
        // dye, not 0.7.
        layer->SetColor(current = Lerp(current, to, progress));
        co_await NextFrame();
    }
}

// ---- patterns and dirt

void KTEPetController::ApplyPatterns(const Ref<Sprite>& sitPattern, const Ref<Sprite>& standPattern) {
    // Only the lists change here. The renderer of this layer keeps its picture until the pose is
    // shown again, for example by ForceUpdateSprites.
    constexpr size_t kLayer = 1;
    if (visualData.sitSprites.size() > kLayer) visualData.sitSprites[kLayer] = sitPattern;
    if (visualData.standSprites.size() > kLayer) visualData.standSprites[kLayer] = standPattern;
}

void KTEPetController::SetDirtPatterns() {
    auto fur = Layer(visualData.bodyRenderers, 0);
    if (!standDirtPattern || !fur || !visualData.bodyTransform) return;
    // The object is made once. Later calls, such as the one from TakePose, only change its
    // picture.
    if (!_dirtPatterns) {
        _dirtPatterns = GameObject::Create("DirtGO", visualData.bodyTransform);
        _dirtPatterns->transform->SetLocalPosition(fur->transform->LocalPosition());
        _dirtPatterns->Add<SpriteRenderer>()->SetSharedMaterial(fur->SharedMaterial());
        auto* order = _dirtPatterns->Add<SortingGroup>();
        order->SetSortingLayer("S_INTERACTIVE");
        constexpr int kOnFur = 50, kOnFurOfHamster = 15;
        order->SetSortingOrder(bodyType == PetBodyType::Hamster ? kOnFurOfHamster : kOnFur);
    }
    // If the picture for this pose is null, the dirt keeps the one it had.
    auto& dirt = _charState == CharState::Sitting ? sitDirtPattern : standDirtPattern;
    if (dirt) _dirtPatterns->Get<SpriteRenderer>()->SetSprite(dirt);
}

void KTEPetController::ResetDirtPatterns() {
    if (_dirtPatterns) DestroyNow(_dirtPatterns);
}

// ---- foam

static Ref<ParticleSystem> FoamOn(const Ref<SpriteRenderer>& fur) { return GetWithin<ParticleSystem>(fur); }

// There is no flag for foam: a particle system found at the first body layer is the sign of it.
bool KTEPetController::hasShampooPS() const { return FoamOn(Layer(visualData.bodyRenderers, 0)); }

// The head may have no foam, so onHead can be null. Kinds without a case keep the place and size
// of the template.
static void FitFoam(KTEPetController::PetBodyType kind, Transform* onBody, GameObject* onHead) {
    constexpr Vector3 kSmall{0.3f, 0.3f, 0.3f};
    switch (kind) {
        case KTEPetController::PetBodyType::Hamster:
        case KTEPetController::PetBodyType::Bird:
            onBody->SetLocalPosition({});
            onBody->SetLocalScale(kSmall);
            if (onHead) onHead->transform->SetLocalScale(kSmall);
            break;
        case KTEPetController::PetBodyType::Dog: onBody->SetLocalPosition({-0.1f, 0.2f, 0}); break;
        case KTEPetController::PetBodyType::Cat: onBody->SetLocalPosition({0.1f, 0.2f, 0}); break;
        default: break;
    }
}

void KTEPetController::addShampoo(const GameObject* bubbles, const Ref<AudioClip>& bubbleSound, float resetAfter) {
    auto body = Layer(visualData.bodyRenderers, 0);
    auto head = Layer(visualData.headRenderers, 0);
    if (!bubbles || !body) return;
    auto lather = [&](const Ref<SpriteRenderer>& fur) {
        auto* foam = Instantiate(bubbles, fur->transform);
        foam->hideFlags |= GameObject::DontSave;
        foam->SetActive(true);  // the template may be hidden in the room
        return foam;
    };
    if (head) {
        _headBubble = lather(head);
        _headBubble->transform->SetLocalPosition({});
        constexpr int kBeforeHead = 1021;
        if (auto order = _headBubble->Get<SortingGroup>()) order->SetSortingOrder(kBeforeHead);
    }

    auto* onBody = lather(body)->transform;
    if (auto particles = onBody->gameObject->Within<ParticleSystem>()) {
        // The foam never outlasts its particles: if 5 seconds are asked for and the particles last
        // 3, it goes after 3.
        resetAfter = std::min(resetAfter, particles->duration);
        particles->shape = ParticleShape::Sprite;
        particles->shapeSprite = body->GetSprite();
    }
    FitFoam(bodyType, onBody, _headBubble);
    _shampooAudio = LoopSound(bubbleSound);
    _shampooAudio.Play();
    After(resetAfter, &Self::removeShampooPS);
}

void KTEPetController::removeShampooPS() {
    // A save or ForceUpdateSprites may come before the timer, which must not fire later and cut
    // short the foam of a next wash.
    CancelAfter(&Self::removeShampooPS);
    // Dirt goes only if there is foam on the body, so a call without foam leaves a dirty pet
    // dirty.
    if (auto foam = FoamOn(Layer(visualData.bodyRenderers, 0))) {
        Destroy(foam->gameObject);
        ResetDirtPatterns();
    }
    if (auto foam = FoamOn(Layer(visualData.headRenderers, 0))) Destroy(foam->gameObject);
    // The particles may sit on a child of the copy, so the copy itself is destroyed as well.
    if (_headBubble) Destroy(_headBubble);
    _headBubble = nullptr;
    _shampooAudio.Stop();
}
