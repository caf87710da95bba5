#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "core/game/camera_manager.h"
#include "core/script.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/text.h"

namespace {

// Tries every piece of clothing on everybody, person, pet or mannequin. What it dresses are copies, which are never
// saved.
class Wardrobe : public KTBehaviour {
    COMPONENT(Wardrobe, KTBehaviour)
    Ref<Dropdown> kinds;  // of clothes
    Ref<Text> pieceName, bodyName;

    void Start() override {
        std::vector<OptionData> options;
        for (auto& kind : kKinds) options.push_back({kind.name, nullptr});
        kinds->SetOptions(options);
    }
    void OnEnable() override { Choose(kinds->Value()); }
    void OnDisable() override { Clear(); }

    void Choose(int kind) {
        tag = SensitiveType(kKinds[size_t(kind)].tag);
        pieces.clear(), bodies.clear();
        for (auto* thing : GameObject::FindAll<KTDraggableObject>(Inactive::Include))
            if (thing->gameObject != copy && thing->ContainsSocketTag(tag)) pieces.push_back(thing);
        for (auto* socket : KTSocket::sockets)
            if (auto carrier = socket->DraggableParent(); socket->HasTag(tag) && carrier && carrier->gameObject != copy)
                bodies.push_back(carrier);
        auto byName = [](auto& a, auto& b) { return a->GetName() < b->GetName(); };
        std::sort(pieces.begin(), pieces.end(), byName), std::sort(bodies.begin(), bodies.end(), byName);
        Dress();
    }
    void NextPiece() { ++piece, Dress(); }
    void LastPiece() { --piece, Dress(); }
    void NextBody() { ++body, Dress(); }
    void LastBody() { --body, Dress(); }
    void SetSitting(bool on) { isSitting = on, Dress(); }
    void SetSlideShow(bool on) {
        constexpr float kLook = 1.5f;
        CancelAfter(&Self::NextPiece);
        if (on) Every(kLook, kLook, &Self::NextPiece);
    }

  private:
    struct Kind {
        const char *name, *tag;
    };
    static constexpr Kind kKinds[] = {
        {"Outfits", "Default\\CharOutfit"},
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
    };
    using Things = std::vector<Ref<KTDraggableObject>>;

    static KTDraggableObject* At(Things& things, int& index) {
        std::erase_if(things, [](auto& thing) { return !thing; });
        if (things.empty()) return nullptr;
        int count = int(things.size());
        return things[size_t(index = (index % count + count) % count)];
    }
    void Clear() {
        if (copy) Destroy(copy);
        copy = nullptr;
    }
    void Dress() {
        Clear();
        auto *who = At(bodies, body), *what = At(pieces, piece);
        bodyName->SetText(who ? who->GetName() : "nobody"), pieceName->SetText(what ? what->GetName() : "nothing");
        if (!who || !what) return;
        auto person = Copy(who);
        copy = person->gameObject;
        if (auto character = person->Get<KTECharacterController>()) character->addToMenu = false;
        After(Time::kFrame, &Self::PutOn);  // once it has woken up
    }
    // In the middle of the view, before everything else.
    static Ref<KTDraggableObject> Copy(const KTDraggableObject* original) {
        auto* object = Instantiate(original->gameObject,
                                   Vector3(KTCameraManager::Instance()->CameraTransform()->Position().x, 2, 0));
        object->hideFlags |= GameObject::DontSave;
        object->SetActive(true);
        auto thing = object->Get<KTDraggableObject>();
        thing->Physics()->SetKinematic(true);
        thing->UpdateSorting(32000, SpriteLayer::S_DRAGGABLE);
        return thing;
    }
    void PutOn() {
        auto* what = At(pieces, piece);
        if (!copy || !what) return;
        if (auto character = copy->Get<KTECharacterController>())
            isSitting ? character->ChangeToSit() : character->ChangeToStanding();
        if (auto pet = copy->Get<KTEPetController>()) isSitting ? pet->ChangeToSit() : pet->ChangeToStanding();
        for (auto* socket : copy->AllBelow<KTSocket>())
            if (socket->HasTag(tag)) {
                for (auto& worn : std::vector(socket->DraggablesList()))
                    socket->ForceRemove(worn), Destroy(worn->gameObject);
                socket->Receive(Copy(what));
                return;
            }
    }

    SensitiveType tag;
    Things pieces, bodies;
    int piece = 0, body = 0;
    bool isSitting = false;
    Ref<GameObject> copy;
};
DESCRIBE(Wardrobe, kinds, pieceName, bodyName)
.NotSaved();
METHODS(Wardrobe, Choose, NextPiece, LastPiece, NextBody, LastBody, SetSitting, SetSlideShow);

}  // namespace
