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
        sexes->SetOptions({{"All", nullptr}, {"Men", nullptr}, {"Women", nullptr}, {"Mannequins", nullptr}});
        Choose(0);
    }

    void OnEnable() override {
        if (!kinds->Options().empty()) Choose(kinds->Value());
    }

    void OnDisable() override { DestroyCopy(); }

    void Choose(int number) {
        chosen = size_t(number);
        auto& kind = kKinds[chosen];
        tag = SensitiveType(kind.tag);
        List<OptionData> options{{"All", nullptr}};
        if (kind.IsForPets())
            for (auto& [name, pet] : EnumNames<KTEPetController::PetBodyType>::All())
                options.push_back({std::string(name), nullptr});
        else
            for (auto& [name, age] : EnumNames<CharacterBodyType>::All())
                options.push_back({std::string(name), nullptr});
        ages->SetOptions(options);
        things.clear();
        for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include))
            if (thing->gameObject != copy && thing->ContainsSocketTag(tag) && kind.Has(*thing)) things.push_back(thing);
        ShowNames(things, pieces, piece);
        Filter();
    }

    // Called when one of the two filters has changed.
    void Filter() {
        wearers.clear();
        SensitiveType worn(tag.name.empty() ? "Pets\\PetWearOutfit" : tag.name);
        for (auto* socket : KTSocket::sockets) {
            auto wearer = socket->DraggableParent();
            if (wearer && socket->HasTag(worn) && IsWanted(*wearer)) wearers.push_back(wearer);
        }
        ShowNames(wearers, bodies, body);
        ShowCopy();
    }

    void ChoosePiece(int number) {
        piece = number;
        ShowCopy();
    }

    void ChooseBody(int number) {
        body = number;
        ShowCopy();
    }

    void NextPiece() { ChoosePiece(piece + 1); }
    void PreviousPiece() { ChoosePiece(piece - 1); }
    void NextBody() { ChooseBody(body + 1); }
    void PreviousBody() { ChooseBody(body - 1); }
    void SetSitting(bool on) {
        isSitting = on;
        ShowCopy();
    }

    // Starts a slide show, which Step continues, or stops it.
    void SetSlideShow(int number) {
        mode = Mode(number);
        firstPiece = piece;
        SetPace();
    }

    void SetPace() {
        constexpr float kSlowest = 4;
        float seconds = kSlowest - pace->Value() * (kSlowest - 0.5f);
        CancelAfter(&Self::Step);
        if (mode != Mode::Stop) Every(seconds, seconds, &Self::Step);
    }

  private:
    enum class Sex { All, Men, Women, Mannequins };  // the options of `sexes`
    enum class Mode { Stop, PosesAndPeople, ClothesAndPeople, People, Clothes, Poses };
    struct Kind {
        const char *name, *tag;
        bool IsForPets() const { return !*tag || std::string_view(tag).starts_with("Pets"); }
        bool Has(const KTDraggableObject& thing) const {
            auto clothing = thing.Get<KTEClothing>();
            return !clothing || clothing->babySize == IsForBabies();
        }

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
    using Things = List<Ref<KTDraggableObject>>;

    // After the last thing comes the first one again. Corrects the index, if it is before the first or after the last.
    static KTDraggableObject* ThingAt(Things& things, int& index) {
        std::erase_if(things, [](auto& thing) { return !thing; });
        if (things.empty()) return nullptr;
        int count = int(things.size());
        index = (index % count + count) % count;
        return things[index];
    }

    static void ShowNames(Things& things, const Ref<Dropdown>& dropdown, int& index) {
        std::sort(things.begin(), things.end(), [](auto& a, auto& b) { return a->GetName() < b->GetName(); });
        List<OptionData> options;
        for (auto& thing : things) {
            auto picture = thing->Within<SpriteRenderer>();
            options.push_back({thing->GetName(), picture ? picture->GetSprite() : nullptr});
        }
        dropdown->SetOptions(options);
        ThingAt(things, index);
    }

    // Its age or kind, as a number of the enumeration that it belongs to. Empty for things that wear no clothes.
    static std::optional<int> BodyTypeOf(const KTDraggableObject& wearer) {
        if (auto person = wearer.Get<KTECharacterController>()) return int(person->bodyType);
        if (auto mannequin = wearer.Get<KTECharacterMannequin>()) return int(mannequin->bodyType);
        if (auto pet = wearer.Get<KTEPetController>()) return int(pet->bodyType);
        if (auto mannequin = wearer.Get<KTEPetMannequin>()) return int(mannequin->bodyType);
        return {};
    }

    bool IsWanted(const KTDraggableObject& wearer) const {
        auto bodyType = BodyTypeOf(wearer);
        if (!bodyType || wearer.gameObject == copy) return false;
        auto person = wearer.Get<KTECharacterController>();
        auto mannequin = wearer.Get<KTECharacterMannequin>();
        bool isBaby = (person || mannequin) && *bodyType == int(CharacterBodyType::Baby);
        if (tag == SensitiveType("Default\\CharOutfit") && isBaby != kKinds[chosen].IsForBabies()) return false;
        if (ages->Value() && *bodyType != ages->Value() - 1) return false;  // the first option is all ages
        bool isMannequin = mannequin || wearer.Get<KTEPetMannequin>();
        switch (Sex(sexes->Value())) {
            case Sex::All: return true;
            case Sex::Mannequins: return isMannequin;
            case Sex::Men: return !isMannequin && person && person->gender == CharacterGender::Male;
            case Sex::Women: return !isMannequin && person && person->gender == CharacterGender::Female;
        }
        return false;
    }

    void Step() {
        bool isWhole = true;  // all poses or pieces were shown, so the next body follows
        if (mode == Mode::PosesAndPeople || mode == Mode::Poses) {
            isWhole = isSitting;
            SetSitting(!isSitting);
        } else if (mode != Mode::People) {
            NextPiece();
            isWhole = piece == firstPiece;
        }
        if (isWhole && mode != Mode::Clothes && mode != Mode::Poses) NextBody();
    }

    void DestroyCopy() {
        if (copy) DestroyNow(copy);
        copy = nullptr;
    }

    void ShowCopy() {  // of the chosen wearer, with the chosen piece
        DestroyCopy();
        auto* wearer = ThingAt(wearers, body);
        auto* clothing = ThingAt(things, piece);
        bodies->SetValue(body);
        pieces->SetValue(piece);
        if (!wearer || !clothing) return;
        copy = Copy(wearer)->gameObject;
        if (auto character = copy->Get<KTECharacterController>()) character->addToMenu = false;
        After(Time::kFrame, &Self::DressCopy);  // when the copy has started
    }

    // Copies a thing into the middle of the view, in front of everything else.
    static Ref<KTDraggableObject> Copy(const KTDraggableObject* original) {
        auto* object = Instantiate(original->gameObject,
                                   Vector3(KTCameraManager::Instance()->CameraTransform()->Position().x, 2, 0));
        for (auto* thing : object->AllWithin<KTDraggableObject>(Inactive::Include))
            thing->gameObject->hideFlags |= GameObject::DontSave;  // also when it comes off
        object->SetActive(true);
        auto thing = object->Get<KTDraggableObject>();
        thing->Physics()->SetKinematic(true);
        thing->UpdateSorting(kInFront, SpriteLayer::S_DRAGGABLE);
        return thing;
    }

    template <class T>
    void SetPose(const Ref<T>& figure) {  // a person or a pet; may be null
        if (figure && isSitting) figure->ChangeToSit();
        if (figure && !isSitting) figure->ChangeToStanding();
    }

    void DressCopy() {
        auto* clothing = ThingAt(things, piece);
        if (!copy || !clothing) return;
        SetPose(copy->Get<KTECharacterController>());
        SetPose(copy->Get<KTEPetController>());
        for (auto* socket : copy->AllWithin<KTSocket>()) {
            if (!socket->HasTag(tag)) continue;
            for (auto& worn : std::vector(socket->DraggablesList())) {
                socket->ForceRemove(worn);
                Destroy(worn->gameObject);
            }
            socket->Receive(Copy(clothing));
            return;
        }
    }

    size_t chosen = 0;  // index in kKinds
    SensitiveType tag;
    Things things, wearers;
    int piece = 0, body = 0;  // the chosen ones
    int firstPiece = 0;       // with which the slide show began
    Mode mode{};
    bool isSitting = false;
    Ref<GameObject> copy;
};
DESCRIBE(Wardrobe, kinds, pieces, ages, sexes, bodies, pace).NotSaved();
METHODS(Wardrobe, Choose, Filter, ChoosePiece, ChooseBody, NextPiece, PreviousPiece, NextBody, PreviousBody, SetSitting,
        SetSlideShow, SetPace);

}  // namespace
