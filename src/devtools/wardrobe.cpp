/*
 * Shows a chosen piece of clothing on a chosen wearer, by hand or as a slide show. A choice runs
 * down one chain: Choose collects the pieces of a kind, Filter the wearers that suit it, ShowCopy
 * replaces the copy of the wearer, and DressCopy adds the piece a frame later. The other choices
 * enter this chain further down, and Step of the slide show uses the same methods as the buttons.
 * They share two lists with an index each; ThingAt keeps the index inside its list, so callers may
 * step past either end.
 */
#include "behaviours/characters/character.h"
#include "behaviours/characters/mannequin.h"
#include "behaviours/pets/pet.h"
#include "behaviours/pets/wearable.h"
#include "behaviours/wearables/clothing.h"
#include "core/basics/in_front.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/slider.h"

namespace {

// Tries each piece of clothing on each person, pet and mannequin. It dresses copies of them, which are never saved.
class Wardrobe : public KTBehaviour {
    COMPONENT(Wardrobe, KTBehaviour)
    Ref<Dropdown> kinds, pieces;        // of clothes
    Ref<Dropdown> ages, sexes, bodies;  // two filters for the wearers, and the wearer
    Ref<Slider> pace;                   // of the slide show

    void Start() override {
        List<OptionData> options;
        for (auto& kind : kKinds) options.push_back({kind.name, nullptr});
        kinds->SetOptions(options);
        // Filter reads the value of sexes, so its options have to be there before Choose(0).
        sexes->SetOptions({{"All", nullptr}, {"Men", nullptr}, {"Women", nullptr}, {"Mannequins", nullptr}});
        Choose(0);
    }

    void OnEnable() override {
        // Before Start there are no kinds to choose from, and Start calls Choose itself. Later the
        // lists are collected anew, as things may have come or gone while this was off.
        if (!kinds->Options().empty()) Choose(kinds->Value());
    }

    // A DressCopy that is still due finds wearerCopy empty and does nothing.
    void OnDisable() override { DestroyCopy(); }

    void Choose(int number) {
        chosenKind = size_t(number);
        auto& kind = kKinds[chosenKind];
        tag = SensitiveType(kind.tag);
        // "All" takes place 0, so each body type stands one place after its number; IsWanted
        // subtracts that 1 again.
        List<OptionData> options{{"All", nullptr}};
        if (kind.IsForPets())
            for (auto& [name, pet] : EnumNames<KTEPetController::PetBodyType>::All())
                options.push_back({std::string(name), nullptr});
        else
            for (auto& [name, age] : EnumNames<CharacterBodyType>::All())
                options.push_back({std::string(name), nullptr});
        ages->SetOptions(options);
        things.clear();
        // The last copies may still exist at this point, hence IsCopy: without it they would be
        // offered as originals.
        for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include))
            if (!IsCopy(*thing) && thing->ContainsSocketTag(tag) && kind.Has(*thing))
                things.push_back(thing->gameObject);
        ShowNames(things, pieces, chosenPiece);
        Filter();
    }

    // Called when one of the two filters has changed.
    void Filter() {
        wearers.clear();
        if (kKinds[chosenKind].IsForPets()) {
            AddWearers<KTEPetController>();
            AddWearers<KTEPetMannequin>();
        } else {
            AddWearers<KTECharacterController>();
            AddWearers<KTECharacterMannequin>();
        }
        // The index survives a change of filter and is only wrapped into the new list, so it may
        // now mean another wearer.
        ShowNames(wearers, bodies, chosenBody);
        ShowCopy();
    }

    void ChoosePiece(int number) {
        chosenPiece = number;
        ShowCopy();
    }

    void ChooseBody(int number) {
        chosenBody = number;
        ShowCopy();
    }

    // May leave the list on either side; ShowCopy brings the index back through ThingAt.
    void NextPiece() { ChoosePiece(chosenPiece + 1); }
    void PreviousPiece() { ChoosePiece(chosenPiece - 1); }
    void NextBody() { ChooseBody(chosenBody + 1); }
    void PreviousBody() { ChooseBody(chosenBody - 1); }
    void SetSitting(bool on) {
        isSitting = on;
        ShowCopy();
    }

    // Starts a slide show, which Step continues, or stops it.
    void SetSlideShow(int number) {
        mode = Mode(number);
        firstShownPiece = chosenPiece;
        SetPace();
    }

    void SetPace() {
        constexpr float kSlowest = 4;
        // For a slider from 0 to 1: 0 gives 4 seconds, 0.5 gives 4 - 0.5 * 3.5 = 2.25, and 1 gives
        // 0.5.
        float seconds = kSlowest - pace->Value() * (kSlowest - 0.5f);
        // Removes the running timer first, or each change of pace would add another one.
        CancelAfter(&Self::Step);
        if (mode != Mode::Stop) Every(seconds, seconds, &Self::Step);
    }

  private:
    enum class Sex { All, Men, Women, Mannequins };  // the options of `sexes`
    enum class Mode { Stop, PosesAndPeople, ClothesAndPeople, People, Clothes, Poses };
    struct Kind {
        const char *name, *tag;
        // An empty tag counts as one for pets, so the last kind gets pets as wearers, too.
        bool IsForPets() const { return !*tag || std::string_view(tag).starts_with("Pets"); }
        bool Has(const KTDraggableObject& thing) const {
            if (IsForPets()) return bool(thing.Get<KTEPetWearable>());
            auto clothing = thing.Get<KTEClothing>();
            // Both kinds of outfits for people have the same tag, and babySize tells them apart.
            // Things without KTEClothing pass; in the other kinds for people, clothing in baby
            // size is left out.
            return !clothing || clothing->babySize == IsForBabies();
        }

        // The name is more than a label: a kind that begins with "Baby" is matched with babies
        // here and in IsWanted.
        bool IsForBabies() const { return std::string_view(name).starts_with("Baby"); }
    };
    static constexpr Kind kKinds[] = {
        {"Outfits", "Default\\CharOutfit"},
        {"Baby outfits", "Default\\CharOutfit"},
        {"Shoes", "Default\\CharShoes"},
        {"Gloves", "Default\\CharGloveLeft"},
        {"Wigs", "Default\\CharWig"},
        {"Hats", "Default\\CharHat"},
        {"Masks", "Default\\CharMask"},
        {"Glasses", "Default\\CharGlasses"},
        {"Necklaces", "Default\\CharNeck"},
        {"Pets' outfits", "Pets\\PetWearOutfit"},
        {"Pets' shoes", "Pets\\PetWearFeetFront"},
        {"Pets' hats", "Pets\\PetWearHats"},
        {"Collars", "Pets\\PetWearCollar"},
        {"Pets' glasses", "Pets\\PetWearGlasses"},
        {"Human", ""},  // made for pets, and no place on them: it is shown beside them
    };
    using Things = List<Ref<GameObject>>;

    // After the last thing comes the first one again. Corrects the index, if it is before the first or after the last.
    static GameObject* ThingAt(Things& things, int& index) {
        std::erase_if(things, [](auto& thing) { return !thing; });
        if (things.empty()) return nullptr;
        int count = int(things.size());
        // In C++ the remainder of a negative number is negative or 0, hence the second step: with
        // 5 things, -1 gives (-1 + 5) % 5 = 4, and 5 gives 0.
        index = (index % count + count) % count;
        return things[index];
    }

    static void ShowNames(Things& things, const Ref<Dropdown>& dropdown, int& index) {
        std::sort(things.begin(), things.end(), [](auto& a, auto& b) { return a->name < b->name; });
        List<OptionData> options;
        for (auto& thing : things) {
            auto picture = thing->Within<SpriteRenderer>();
            options.push_back({thing->name, picture ? picture->GetSprite() : nullptr});
        }
        dropdown->SetOptions(options);
        ThingAt(things, index);
    }

    bool IsCopy(const Component& part) const {  // or a part of one
        // Copies are made without a parent, and a worn piece is below the wearer's copy, so the
        // root decides for the parts as well.
        auto* root = part.transform->Root();
        return root->gameObject == wearerCopy || root->gameObject == pieceCopy;
    }

    template <class T>
    void AddWearers() {  // persons or pets, or mannequins
        for (auto* wearer : GameObject::FindAll<T>(Inactive::Include))
            if (!IsCopy(*wearer) && IsWanted(*wearer)) wearers.push_back(wearer->gameObject);
    }

    template <class T>
    bool IsWanted(const T& wearer) const {
        constexpr bool isMannequin = std::same_as<T, KTECharacterMannequin> || std::same_as<T, KTEPetMannequin>;
        if constexpr (std::same_as<decltype(wearer.bodyType), CharacterBodyType>) {
            bool isBaby = wearer.bodyType == CharacterBodyType::Baby;
            // For outfits, babies go with baby outfits and everyone else with the others. Further
            // kinds, such as hats, skip this test, so babies may try them.
            if (tag == SensitiveType("Default\\CharOutfit") && isBaby != kKinds[chosenKind].IsForBabies()) return false;
        }
        if (ages->Value() && int(wearer.bodyType) != ages->Value() - 1) return false;  // the first option is all ages
        switch (Sex(sexes->Value())) {
            case Sex::All: return true;
            case Sex::Mannequins: return isMannequin;
            case Sex::Men: return HasGender(wearer, CharacterGender::Male);
            case Sex::Women: return HasGender(wearer, CharacterGender::Female);
        }
        return false;
    }

    template <class T>
    static bool HasGender(const T& wearer, CharacterGender gender) {  // false for all but people
        if constexpr (std::same_as<T, KTECharacterController>) return wearer.gender == gender;
        return false;
    }

    void Step() {
        bool isRoundComplete = true;  // all poses or pieces were shown, so the next body follows
        if (mode == Mode::PosesAndPeople || mode == Mode::Poses) {
            // Standing comes first, then sitting: the round is complete if the figure was sitting
            // before this step, and it stands up again for the next body.
            isRoundComplete = isSitting;
            SetSitting(!isSitting);
        } else if (mode != Mode::People) {
            NextPiece();
            // NextPiece has already wrapped the index, so after the last piece it can equal the
            // first shown one again.
            isRoundComplete = chosenPiece == firstShownPiece;
        }
        if (isRoundComplete && mode != Mode::Clothes && mode != Mode::Poses) NextBody();
    }

    void DestroyCopy() {
        for (auto* shown : {&wearerCopy, &pieceCopy}) {
            // A worn piece may have gone with the wearer, which is destroyed first.
            if (*shown) DestroyNow(*shown);
            *shown = nullptr;
        }
    }

    void ShowCopy() {  // of the chosen wearer, with the chosen piece
        DestroyCopy();
        // Both calls may correct their index, so they come before the dropdowns are set.
        auto* wearer = ThingAt(wearers, chosenBody);
        auto* clothing = ThingAt(things, chosenPiece);
        bodies->SetValue(chosenBody);
        pieces->SetValue(chosenPiece);
        if (!wearer || !clothing) return;
        wearerCopy = Copy(wearer, "___ AUTOTEST PERSON ___");
        if (auto character = wearerCopy->Get<KTECharacterController>()) character->addToMenu = false;
        After(Time::kFrame, &Self::DressCopy);  // when the copy has started
    }

    // Copies a thing into the middle of the view, in front of everything else.
    static GameObject* Copy(const GameObject* original, const char* name) {
        auto* object =
            Instantiate(original, Vector3(KTCameraManager::Instance()->CameraTransform()->Position().x, 2, 0));
        object->name = name;
        object->hideFlags |= GameObject::DontSave;
        for (auto* thing : object->AllWithin<KTDraggableObject>(Inactive::Include))
            thing->gameObject->hideFlags |= GameObject::DontSave;  // also when it comes off
        object->SetActive(true);
        if (auto thing = object->Get<KTDraggableObject>()) {
            thing->Physics()->SetKinematic(true);
            thing->UpdateSorting(kInFront, SpriteLayer::S_DRAGGABLE);
            return object;
        }
        auto group = object->Get<SortingGroup>();  // of a mannequin
        if (!group) group = object->Add<SortingGroup>();
        group->SetSortingLayer("S_DRAGGABLE");
        group->SetSortingOrder(kInFront);
        return object;
    }

    template <class T>
    void SetPose(const Ref<T>& figure) {  // a person or a pet; may be null
        if (figure && isSitting) figure->ChangeToSit();
        if (figure && !isSitting) figure->ChangeToStanding();
    }

    void DressCopy() {
        auto* clothing = ThingAt(things, chosenPiece);
        // A frame has passed since ShowCopy, so either may be gone.
        if (!wearerCopy || !clothing) return;
        SetPose(wearerCopy->Get<KTECharacterController>());
        SetPose(wearerCopy->Get<KTEPetController>());
        auto* worn = Copy(clothing, "___ AUTOTEST ITEM ___");
        // Kept even if no socket takes the piece, so that DestroyCopy can remove it.
        pieceCopy = worn;
        if (tag.name.empty()) return;
        for (auto* socket : wearerCopy->AllWithin<KTSocket>()) {
            if (!socket->HasTag(tag)) continue;
            // Goes through a copy of the list, because the loop removes things from the original.
            for (auto& old : std::vector(socket->DraggablesList())) {
                socket->ForceRemove(old);
                Destroy(old->gameObject);
            }
            socket->Receive(worn->Get<KTDraggableObject>());
            // The first socket with the tag gets the piece; further ones keep what they hold.
            return;
        }
    }

    size_t chosenKind = 0;  // index in kKinds
    SensitiveType tag;
    Things things, wearers;
    int chosenPiece = 0, chosenBody = 0;
    int firstShownPiece = 0;  // of the slide show
    Mode mode{};
    bool isSitting = false;
    Ref<GameObject> wearerCopy, pieceCopy;
};
DESCRIBE(Wardrobe, kinds, pieces, ages, sexes, bodies, pace).NotSaved();
METHODS(Wardrobe, Choose, Filter, ChoosePiece, ChooseBody, NextPiece, PreviousPiece, NextBody, PreviousBody, SetSitting,
        SetSlideShow, SetPace);

}  // namespace
