/*
 * Lets a player try fur patterns on a picture before one is put on the seated dog or cat. The
 * seat's events lead to ShowPet, which rebuilds the whole picture from the pet and sets the
 * current index to the pattern it wears. The left and right arrows change only that index and the
 * picture; the down arrow passes the chosen sprites to the pet and fades them in. Each handler
 * asks SeatedPet again instead of keeping a pointer, so an empty seat or another kind of pet makes
 * the arrows do nothing.
 */
#include "behaviours/pets/pet.h"
#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/set_shown.h"

namespace {

// Gives the dog or cat on its seat a new fur pattern. Two arrows choose the pattern, which is shown on a picture of the
// pet. The third arrow puts the pattern on the pet itself.
class KTCPetstorePatternChanger : public KTBehaviour {
    COMPONENT(KTCPetstorePatternChanger, KTBehaviour)
    struct sitandstandPatterns {
        RECORD(sitandstandPatterns)
        Ref<Sprite> sitPattern, standPattern;
    };
    struct PatternAndBodyPos {  // in the picture
        RECORD(PatternAndBodyPos)
        Vector2 patternPos, bodyPos;
    };
    List<sitandstandPatterns> catPatterns, dogPatterns;
    PatternAndBodyPos dog, cat;
    Ref<SpriteRenderer> catBodyPattern, pattern, body;  // the layers of the picture; the first is only for cats
    Ref<Transform> neck;                                // of the picture, for a copy of the pet's head; may be missing
    Ref<KTClickableObject> leftArrow, rightArrow, downArrow;
    // Index into the list that PatternsFor gives for the seated pet. It is -1 while that list is
    // empty, so check for an empty list before using it.
    int current = 0;
    bool isSmthInSocket = false;
    Ref<KTSocket> socket;
    Effect stars;
    Ref<AudioClip> sound;

    void WhenLoaded() override {
        if (socket) Listen(socket->OnReceivedObject, &Self::ShowPet);
        if (socket) Listen(socket->OnRemovedObject, &Self::HandleRemovedObj);
        if (leftArrow) Listen(leftArrow->OnPointerDown, &Self::HandleLeftArrow);
        if (rightArrow) Listen(rightArrow->OnPointerDown, &Self::HandleRightArrow);
        if (downArrow) Listen(downArrow->OnPointerDown, &Self::HandleDownArrow);
        // Both values must be read before ShowPet, which overwrites them with what the pet on the
        // seat wears.
        bool wasChoosing = isSmthInSocket;
        int chosen = current;
        ShowPet();
        // ChoosePattern takes a step, not an index: if the pet wears 1 and 3 was chosen, the step
        // is 2 and 1 + 2 gives 3 again.
        if (wasChoosing) ChoosePattern(chosen - current);  // as before the pause or the restart
    }

    // A fade may be under way, and the pet would then be saved with a half transparent pattern.
    void BeforeSave() override {
        if (auto pet = SeatedPet()) EndFading(pet);
    }

  private:
    using Kind = KTEPetController::PetBodyType;
    // Indexes into both bodyRenderers and standSprites of a pet, so the order here must match the
    // order in those lists.
    enum Layer { Fur, Pattern, Markings };

    Ref<KTEPetController> SeatedPet() const {
        auto pet = GetWithin<KTEPetController>(socket);
        return pet && (pet->bodyType == Kind::Dog || pet->bodyType == Kind::Cat) ? pet : nullptr;
    }

    // Any pet that isn't a dog gets the cat list, so pass only what SeatedPet returns.
    const List<sitandstandPatterns>& PatternsFor(const KTEPetController* pet) const {
        return pet->bodyType == Kind::Dog ? dogPatterns : catPatterns;
    }

    static SpriteRenderer* RendererOf(const KTEPetController* pet, size_t layer) {
        auto& layers = pet->visualData.bodyRenderers;
        return layer < layers.size() ? layers[layer].get() : nullptr;
    }

    static Ref<Sprite> StandingPicture(const KTEPetController* pet, size_t layer) {
        auto& looks = pet->visualData.standSprites;
        return layer < looks.size() ? looks[layer] : nullptr;
    }

    void ShowPet() {
        auto pet = SeatedPet();
        isSmthInSocket = bool(pet);
        for (auto& layer : {pattern, body})
            if (layer) SetPictureShown(layer, isSmthInSocket);
        if (catBodyPattern) SetPictureShown(catBodyPattern, pet && pet->bodyType == Kind::Cat);
        // The old copy goes before the early return, so an empty seat shows no head and a new pet
        // never adds a second one.
        if (head) Destroy(head);
        if (!pet) return;
        CopyHead(*pet);
        Listen(pet->OnChangeColor, &Self::Pet_OnChangeColor);
        auto& places = pet->bodyType == Kind::Dog ? dog : cat;
        PlaceAt(pattern, places.patternPos);
        PlaceAt(body, places.bodyPos);
        if (body) body->SetSprite(StandingPicture(pet, Fur));
        if (catBodyPattern) catBodyPattern->SetSprite(StandingPicture(pet, Markings));
        Pet_OnChangeColor();
        current = PatternOf(pet);
        SetCurrentSprite(PatternsFor(pet));
    }

    void CopyHead(const KTEPetController& pet) {
        if (!neck) return;
        head = Instantiate(pet.visualData.headTransform->gameObject, neck);
        head->transform->SetLocalPosition({});
        // ShowPet makes a new copy after loading, so a saved one would be left over on the neck.
        head->hideFlags |= GameObject::DontSave;
    }

    // The number of the pattern that the pet has. The last one, if its pattern isn't in the list.
    int PatternOf(const KTEPetController* pet) const {
        auto& patterns = PatternsFor(pet);
        auto isWorn = [&](auto& looks) { return looks.standPattern == StandingPicture(pet, Pattern); };
        auto worn = std::ranges::find_if(patterns, isWorn);
        // With 5 patterns and no match this is 5 - 1 = 4, the last index; with an empty list it is
        // 0 - 1 = -1.
        return int(worn - patterns.begin()) - (worn == patterns.end() ? 1 : 0);
    }

    void Pet_OnChangeColor() {
        auto pet = SeatedPet();
        if (!pet) return;
        const std::pair<SpriteRenderer*, Layer> layers[] = {
            {body, Fur}, {pattern, Pattern}, {catBodyPattern, Markings}};
        for (auto [shown, layer] : layers)
            if (auto* drawn = RendererOf(pet, layer); drawn && shown) shown->SetColor(drawn->GetColor());
        // The colour copied from the pet includes its alpha, which is below 1 during a fade; the
        // picture should stay opaque.
        if (pattern) pattern->SetAlpha(1);
        auto& headLayers = pet->visualData.headRenderers;
        if (head && !headLayers.empty()) head->Within<SpriteRenderer>()->SetColor(headLayers.front()->GetColor());
    }

    void HandleRemovedObj(KTDraggableObject* thing) {
        ShowPet();
        auto pet = thing->Get<KTEPetController>();
        if (!pet) return;
        // The pet leaves with its pattern fully visible, even if it is taken in the middle of the
        // fade.
        EndFading(pet);
        Unlisten(pet->OnChangeColor, &Self::Pet_OnChangeColor);
    }

    void HandleLeftArrow() { ChoosePattern(-1); }
    void HandleRightArrow() { ChoosePattern(1); }
    void ChoosePattern(int step) {
        auto pet = SeatedPet();
        int count = pet ? int(PatternsFor(pet).size()) : 0;
        if (count == 0) return;
        // The step may lead past either end: with 4 patterns, 3 + 1 becomes 0 and 0 - 1 becomes 3.
        current = Wrap(current + step, count);
        SetCurrentSprite(PatternsFor(pet));
    }

    void SetCurrentSprite(const List<sitandstandPatterns>& patterns) {
        if (pattern) pattern->SetSprite(patterns.empty() ? nullptr : patterns.at(current).standPattern);
    }

    void HandleDownArrow() {
        auto pet = SeatedPet();
        if (!pet || PatternsFor(pet).empty()) return;
        auto& chosen = PatternsFor(pet).at(current);
        pet->ApplyPatterns(chosen.sitPattern, chosen.standPattern);
        pet->ChangeToStanding();
        stars.Play();
        PlaySound(sound);
        // An earlier fade must end first, or two routines would set the alpha of the same layer in
        // turn.
        fading.Stop();
        // FadingInPattern uses the renderer unchecked, so it starts only for a pet that has this
        // layer.
        if (RendererOf(pet, Pattern)) fading = StartRoutine(FadingInPattern(pet));
    }

    Routine FadingInPattern(Ref<KTEPetController> pet) {
        co_await Over(0.3f, [=](float part) {
            if (pet) RendererOf(pet, Pattern)->SetAlpha(part);
        });
    }

    void EndFading(const KTEPetController* pet) {
        fading.Stop();
        if (auto* drawn = RendererOf(pet, Pattern)) drawn->SetAlpha(1);
    }

    RoutineHandle fading;
    Ref<GameObject> head;  // on the neck
};
DESCRIBE(KTCPetstorePatternChanger::sitandstandPatterns, sitPattern, standPattern);
DESCRIBE(KTCPetstorePatternChanger::PatternAndBodyPos, patternPos, bodyPos);
DESCRIBE(KTCPetstorePatternChanger, catPatterns, dogPatterns, dog, cat, catBodyPattern, pattern, body, leftArrow,
         rightArrow, downArrow, current, isSmthInSocket, socket, stars, sound, neck)
    .ContentOnly({"neck"});

}  // namespace
