#include "behaviours/characters/character.h"
#include "behaviours/characters/mannequin.h"
#include "behaviours/pets/pet.h"
#include "behaviours/pets/wearable.h"
#include "behaviours/wearables/clothing.h"
#include "core/game/camera_manager.h"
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
        std::vector<OptionData> options;
        for (auto& kind : kKinds) options.push_back({kind.name, nullptr});
        kinds->SetOptions(options);
        sexes->SetOptions({{"All", nullptr}, {"Men", nullptr}, {"Women", nullptr}, {"Mannequins", nullptr}});
        Choose(0);
    }

    void OnEnable() override {
        if (!kinds->Options().empty()) Choose(kinds->Value());
    }

    void OnDisable() override { Clear(); }

    void Choose(int number) {
        auto& kind = kKinds[chosen = size_t(number)];
        tag = SensitiveType(kind.tag);
        std::vector<OptionData> options{{"All", nullptr}};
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
        List(things, pieces, piece);
        Filter();
    }

    // Called when one of the two filters has changed.
    void Filter() {
        people.clear();
        const SensitiveType worn(tag.name.empty() ? "Pets\\PetWearOutfit" : tag.name);
        for (auto* socket : KTSocket::sockets) {
            if (auto carrier = socket->DraggableParent(); socket->HasTag(worn) && carrier && IsWanted(*carrier))
                people.push_back(carrier);
        }
        List(people, bodies, body);
        Dress();
    }

    void ChoosePiece(int number) {
        piece = number;
        Dress();
    }

    void ChooseBody(int number) {
        body = number;
        Dress();
    }

    void NextPiece() { ChoosePiece(piece + 1); }
    void LastPiece() { ChoosePiece(piece - 1); }
    void NextBody() { ChooseBody(body + 1); }
    void LastBody() { ChooseBody(body - 1); }
    void SetSitting(bool on) {
        isSitting = on;
        Dress();
    }

    // Starts a slide show, which Step continues, or stops it.
    void SetSlideShow(int number) {
        mode = Mode(number);
        first = piece;
        SetPace();
    }

    void SetPace() {
        constexpr float kSlowest = 4;
        float seconds = kSlowest - pace->Value() * (kSlowest - 0.5f);
        CancelAfter(&Self::Step);
        if (mode != Mode::Stop) Every(seconds, seconds, &Self::Step);
    }

  private:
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
    using Things = std::vector<Ref<KTDraggableObject>>;

    static KTDraggableObject* At(Things& things, int& index) {
        std::erase_if(things, [](auto& thing) { return !thing; });
        if (things.empty()) return nullptr;
        int count = int(things.size());
        return things[size_t(index = (index % count + count) % count)];
    }

    static void List(Things& things, const Ref<Dropdown>& dropdown, int& index) {
        std::sort(things.begin(), things.end(), [](auto& a, auto& b) { return a->GetName() < b->GetName(); });
        std::vector<OptionData> options;
        for (auto& thing : things) {
            auto picture = thing->Below<SpriteRenderer>();
            options.push_back({thing->GetName(), picture ? picture->GetSprite() : nullptr});
        }
        dropdown->SetOptions(options);
        At(things, index);
    }

    bool IsWanted(const KTDraggableObject& carrier) const {
        if (carrier.gameObject == copy) return false;
        auto person = carrier.Get<KTECharacterController>();
        auto pet = carrier.Get<KTEPetController>();
        auto dummy = carrier.Get<KTECharacterMannequin>();
        auto petDummy = carrier.Get<KTEPetMannequin>();
        int age = person     ? int(person->bodyType)
                  : dummy    ? int(dummy->bodyType)
                  : pet      ? int(pet->bodyType)
                  : petDummy ? int(petDummy->bodyType)
                             : -1;
        bool isBaby = (person || dummy) && age == int(CharacterBodyType::Baby);
        if (tag == SensitiveType("Default\\CharOutfit") && isBaby != kKinds[chosen].IsForBabies()) return false;
        if (ages->Value() && age != ages->Value() - 1) return false;
        bool isMannequin = dummy || petDummy;
        if (!person && !pet && !isMannequin) return false;
        int sex = sexes->Value();
        return sex == 0 || (sex == 3 ? isMannequin : !isMannequin && person && int(person->gender) == sex - 1);
    }

    void Step() {
        bool isWhole = true;  // all poses or pieces were shown, so the next body follows
        if (mode == Mode::PosesAndPeople || mode == Mode::Poses) {
            isWhole = isSitting;
            SetSitting(!isSitting);
        } else if (mode != Mode::People) {
            NextPiece();
            isWhole = piece == first;
        }
        if (isWhole && mode != Mode::Clothes && mode != Mode::Poses) NextBody();
    }

    void Clear() {
        if (copy) DestroyNow(copy);
        copy = nullptr;
    }

    void Dress() {
        Clear();
        auto* who = At(people, body);
        auto* what = At(things, piece);
        bodies->SetValue(body);
        pieces->SetValue(piece);
        if (!who || !what) return;
        auto person = Copy(who);
        copy = person->gameObject;
        if (auto character = person->Get<KTECharacterController>()) character->addToMenu = false;
        After(Time::kFrame, &Self::PutOn);  // when the copy has started
    }

    // Copies a thing into the middle of the view, in front of everything else.
    static Ref<KTDraggableObject> Copy(const KTDraggableObject* original) {
        auto* object = Instantiate(original->gameObject,
                                   Vector3(KTCameraManager::Instance()->CameraTransform()->Position().x, 2, 0));
        for (auto* thing : object->AllBelow<KTDraggableObject>(Inactive::Include))
            thing->gameObject->hideFlags |= GameObject::DontSave;  // also when it comes off
        object->SetActive(true);
        auto thing = object->Get<KTDraggableObject>();
        thing->Physics()->SetKinematic(true);
        thing->UpdateSorting(32000, SpriteLayer::S_DRAGGABLE);
        return thing;
    }

    void PutOn() {
        auto* what = At(things, piece);
        if (!copy || !what) return;
        if (auto character = copy->Get<KTECharacterController>())
            isSitting ? character->ChangeToSit() : character->ChangeToStanding();
        if (auto pet = copy->Get<KTEPetController>()) isSitting ? pet->ChangeToSit() : pet->ChangeToStanding();
        for (auto* socket : copy->AllBelow<KTSocket>()) {
            if (socket->HasTag(tag)) {
                for (auto& worn : std::vector(socket->DraggablesList())) {
                    socket->ForceRemove(worn);
                    Destroy(worn->gameObject);
                }
                socket->Receive(Copy(what));
                return;
            }
        }
    }

    size_t chosen = 0;  // index in kKinds
    SensitiveType tag;
    Things things, people;
    int piece = 0, body = 0, first = 0;  // first: the piece with which the slide show began
    Mode mode{};
    bool isSitting = false;
    Ref<GameObject> copy;
};
DESCRIBE(Wardrobe, kinds, pieces, ages, sexes, bodies, pace)
.NotSaved();
METHODS(Wardrobe, Choose, Filter, ChoosePiece, ChooseBody, NextPiece, LastPiece, NextBody, LastBody, SetSitting,
        SetSlideShow, SetPace);

}  // namespace
