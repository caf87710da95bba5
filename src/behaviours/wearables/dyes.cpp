#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/wearables/head_items.h"
#include "core/script.h"
#include "engine/object/unused_fields.h"
#include "engine/particles/particle_system.h"

// Lipsticks and hair dyes.
namespace {

// The picture of the hair that is wound around a hair roller. null for other things.
Ref<SpriteRenderer> WoundHair(const KTDraggableObject* thing) {
    constexpr int kHair = 1;  // number of the hair among the pictures of the rollers
    bool areRollers = NameContains(thing, "hair_roller", Letters::AnyCase);
    auto* pictures = areRollers && thing->NumOfChilds() ? thing->transform->Child(0) : nullptr;
    return pictures && pictures->ChildCount() > kHair ? pictures->Child(kHair)->Get<SpriteRenderer>() : nullptr;
}

// A hair roller. The hair around it gets the colour of the wearer's hair.
class HairRollers : public KTInteractive {
    COMPONENT(HairRollers, KTInteractive)

    void OnOverSocketRecieve(KTSocket* socket) override {
        auto person = socket->Above<KTECharacterController>();
        auto hair = person ? person->visualData.hairRenderer : nullptr;
        if (auto wound = WoundHair(Draggable().get()); wound && hair) wound->SetColor(hair->GetColor());
    }
};
DESCRIBE(HairRollers);

// A hair dye. Moved over a person's hair, it dyes the hair, or gives it back its own colour.
class KTEHairColor : public KTInteractive {
    COMPONENT(KTEHairColor, KTInteractive)
    SensitiveType myTag;
    Color myColor;
    Ref<GameObject> ps;  // a puff of that colour
    Ref<AudioClip> effectSound;
    bool removeColor = false;

    void OnOverSocketDrag(KTSocket* socket) override {
        auto person = socket->HasTag(myTag) ? socket->Above<KTECharacterController>() : nullptr;
        if (!person || !person->visualData.hairRenderer) return;
        Color color = removeColor ? person->visualData.originalHairColor : myColor;
        if (person->visualData.hairRenderer->GetColor() == color) return;
        CreateParticleSystem(socket, color);
        PlaySound(effectSound);
        person->visualData.isHairColorChanged = !removeColor;
        Dye(*person, color);
    }

    void OnDestroy() override {
        if (createdPs) Destroy(createdPs);
    }

  private:
    static void Dye(const KTECharacterController& person, Color color) {
        for (auto& hair : {person.visualData.hairRenderer, person.visualData.hairRenderer2})
            if (hair) hair->SetColor(color);
        auto& wig = person.socketData.wig;
        if (!wig) return;
        for (auto& worn : wig->DraggablesList()) {
            if (!worn) continue;
            if (auto wound = WoundHair(worn)) wound->SetColor(color);
            auto extension = worn->Get<KTEWig>();
            if (extension && extension->actAsHairExtension) worn->Sprites()->MainSprite()->SetColor(color);
        }
    }

    void CreateParticleSystem(const KTSocket* socket, Color color) {
        if (!ps) return;
        createdPs = Instantiate(ps, socket->WorldPosition3(), {}, socket->transform);
        createdPs->hideFlags |= GameObject::DontSave;
        for (auto* system : createdPs->AllWithin<ParticleSystem>(Inactive::Include)) system->startColor = color;
        if (auto puff = createdPs->Within<ParticleSystem>()) Destroy(createdPs, puff->duration);
    }

    Ref<GameObject> createdPs;
};
DESCRIBE(KTEHairColor, myTag, myColor, ps, effectSound, removeColor);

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
DESCRIBE_WITH_UNUSED(KTEColor, component, UNUSED_FIELD(Vector2, HitPoint), color, socket, sound);

}  // namespace
