#include "behaviours/characters/emotions.h"
#include "behaviours/pets/pet.h"
#include "behaviours/tools/held_tool.h"
#include "behaviours/wearables/head_items.h"

// What colours lips and hair, and washes it.
namespace {

// All the hair of a person, with what is added to it.
void Dye(KTECharacterController& person, Color color) {
    auto& look = person.visualData;
    for (auto& hair : {look.hairRenderer, look.hairRenderer2})
        if (hair) hair->SetColor(color);
    for (auto& added : person.socketData.wig->DraggablesList())
        if (auto wig = added->Get<KTEWig>(); wig && wig->actAsHairExtension) wig->GetSpriteRenderer()->SetColor(color);
}

// Remembers the hair's own colour before it is dyed for the first time.
void DyeAnew(KTECharacterController& person, Color color) {
    auto& look = person.visualData;
    if (!std::exchange(look.isHairColorChanged, true)) look.originalHairColor = look.hairRenderer->GetColor();
    Dye(person, color);
}

// A lipstick, or a dye that colours the hair wherever it comes near the face.
class KTEColor : public KTInteractive {
    COMPONENT(KTEColor, KTInteractive)
    enum class Component : int32_t { Lipstick, Hair };

    Component component{};
    Vector2 HitPoint;  // only kept
    Color color;
    KTHoverTag socket;  // over which it works
    Ref<AudioClip> sound;

    void OnOverHoverEnter(Object*, KTHovering* hover) override {
        auto person = hover->hoverTag == socket.hoverTag ? hover->Above<KTECharacterController>() : nullptr;
        if (!person) return;
        auto face = person->Face();
        bool isHair = component == Component::Hair;
        auto painted = isHair ? person->visualData.hairRenderer : face ? face->exterior : nullptr;
        if (!painted || painted->GetColor() == color) return;
        if (isHair) {
            DyeAnew(*person, color);
        } else {
            person->visualData.isLipsColorChanged = true;
            painted->SetColor(color);
        }
        PlaySound(sound);
    }
};
ENUM(KTEColor::Component, Lipstick, Hair)
DESCRIBE(KTEColor, component, HitPoint, color, socket, sound);

// A spray for hair. One of them brings its own colour back.
class KTEHairColor : public KTInteractive {
    COMPONENT(KTEHairColor, KTInteractive)
    SensitiveType myTag;  // over which it works
    Color myColor;
    Ref<GameObject> ps;  // the mist, in the same colour
    Ref<AudioClip> effectSound;
    bool removeColor = false;

    void OnOverSocketDrag(Object*, KTSocket* socket) override {
        auto person = socket->HasTag(myTag) ? socket->Above<KTECharacterController>() : nullptr;
        if (!person) return;
        auto& look = person->visualData;
        if (removeColor ? !look.isHairColorChanged : look.hairRenderer->GetColor() == myColor) return;
        Color color = removeColor ? look.originalHairColor : myColor;
        CreateParticleSystem(socket, color);
        PlaySound(effectSound);
        if (!removeColor) return DyeAnew(*person, color);
        look.isHairColorChanged = false;
        Dye(*person, color);
    }

  private:
    void CreateParticleSystem(KTSocket* socket, Color color) {
        if (!ps) return;
        auto* mist = Instantiate(ps.get(), socket->WorldPosition3());
        mist->hideFlags |= GameObject::DontSave;
        auto particles = mist->Below<ParticleSystem>();
        if (!particles) return Destroy(mist);
        particles->startColor = color;
        particles->Play();
        Destroy(mist, particles->duration + particles->startLifetime.max);
    }
};
DESCRIBE(KTEHairColor, myTag, myColor, ps, effectSound, removeColor);

// Held over a head without a hat it tips, and there is foam.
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
    void OnPointerDown(Object*, Vector2) override { Draggable()->Sprites()->MainSprite()->SetSprite(opened); }
    void OnPointerUp(Object* sender, Vector2 position) override {
        Super::OnPointerUp(sender, position);
        Draggable()->Sprites()->MainSprite()->SetSprite(closed);
    }
    void OnOverSocketHold(Object*, KTSocket* socket) override {
        bool isHead = socket->HasTag("Default\\CharHat") || socket->HasTag("Pets\\PetWearHats");
        if (!isHead || !bubbles) return;
        auto person = socket->Above<KTECharacterController>();
        auto pet = socket->Above<KTEPetController>();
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
