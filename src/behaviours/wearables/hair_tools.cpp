#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/pets/pet.h"
#include "behaviours/tools/held_tool.h"
#include "engine/object/unused_fields.h"

// Lipsticks, one kind of hair dye, and shampoo. The other kind of hair dye is in characters/hair_color.cpp.
namespace {

// A lipstick. Or a hair dye that colours all the hair as soon as it comes near the face.
class KTEColor : public KTInteractive {
    COMPONENT(KTEColor, KTInteractive)
    enum class Component : int32_t { Lipstick, Hair };

    Component component{};
    Color color;
    KTHoverTag socket;  // the region over which it works
    Ref<AudioClip> sound;

    void OnOverHoverEnter(KTHovering* hover) override {
        auto person = hover->hoverTag == socket.hoverTag ? hover->Above<KTECharacterController>() : nullptr;
        if (!person) return;
        auto& look = person->visualData;
        auto face = person->Face();
        bool isHair = component == Component::Hair;
        auto lips = face ? face->exterior : nullptr;
        auto painted = isHair ? look.hairRenderer : lips;
        if (!painted || painted->GetColor() == color) return;
        painted->SetColor(color);
        if (isHair) {
            look.isHairColorChanged = true;
            if (look.hairRenderer2) look.hairRenderer2->SetColor(color);
        } else {
            look.isLipsColorChanged = true;
        }
        PlaySound(sound);
    }
};
ENUM(KTEColor::Component, Lipstick, Hair)
DESCRIBE_WITH_UNUSED(KTEColor, component, UNUSED_FIELD(Vector2, HitPoint), color, socket, sound);

// A bottle of shampoo. Held over a head without a hat, it tips and makes foam.
class KTEShampoo : public HeldTool {
    COMPONENT(KTEShampoo, HeldTool)
    Ref<GameObject> bubbles;
    Ref<Sprite> closed, opened;
    Ref<AudioClip> bubbleSound;
    float resetAfter = 30;  // seconds

    void Start() override {
        workingAngle = 80;
        Super::Start();
    }

    void OnPointerDown(Vector2) override { Draggable()->Sprites()->MainSprite()->SetSprite(opened); }
    void OnPointerUp(Vector2 position) override {
        Super::OnPointerUp(position);
        Draggable()->Sprites()->MainSprite()->SetSprite(closed);
    }

    void OnOverSocketHold(KTSocket* socket) override {
        if (!bubbles) return;
        auto person = socket->HasTag("Default\\CharHat") ? socket->Above<KTECharacterController>() : nullptr;
        auto pet = socket->HasTag("Pets\\PetWearHats") ? socket->Above<KTEPetController>() : nullptr;
        if (person && IsBare(person->socketData.hat) && person->charState() != CharState::Sleeping)
            Lather(person.get());
        else if (pet && IsBare(pet->socketData.hat) && IsBare(pet->socketData.outfit))
            Lather(pet.get());
    }

  private:
    static bool IsBare(const Ref<KTSocket>& socket) { return !socket || socket->Count() == 0; }
    template <class T>
    void Lather(T* somebody) {
        if (somebody->hasShampooPS()) return;
        somebody->addShampoo(bubbles, bubbleSound, resetAfter);
        WorkOn(somebody);
    }
};
DESCRIBE(KTEShampoo, bubbles, closed, opened, bubbleSound, resetAfter);

}  // namespace
