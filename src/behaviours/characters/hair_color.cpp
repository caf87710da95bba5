/*
 * Recolours a person's hair while this object is dragged over a socket with the right tag.
 * OnOverSocketDrag picks the colour, leaves if the hair has it already, and otherwise makes the
 * puff and the sound, notes whether the hair is now dyed, and passes the colour to Dye.
 */
#include "behaviours/characters/character.h"
#include "behaviours/wearables/head_items.h"
#include "engine/particles/particle_system.h"

namespace {

// Dyes the hair over which a finger moves it, or washes all colour out again.
class KTEHairColor : public KTInteractive {
    COMPONENT(KTEHairColor, KTInteractive)
    SensitiveType myTag;
    Color myColor;
    Ref<GameObject> ps;  // a puff of that colour
    Ref<AudioClip> effectSound;
    bool removeColor = false;

    void OnOverSocketDrag(Object*, KTSocket* socket) override {
        auto person = socket->HasTag(myTag) ? socket->Above<KTECharacterController>() : nullptr;
        if (!person || !person->visualData.hairRenderer) return;
        Color color = removeColor ? person->visualData.originalHairColor : myColor;
        // Dye gives hairRenderer this colour, so further drag events over the same person end
        // here, without another puff or sound.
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
    // Both hair renderers take the colour, and so do worn wigs that act as hair extensions; other
    // wigs keep theirs. Washing out gives such an extension the person's original hair colour, not
    // one of its own.
    static void Dye(const KTECharacterController& person, Color color) {
        for (auto& hair : {person.visualData.hairRenderer, person.visualData.hairRenderer2})
            if (hair) hair->SetColor(color);
        auto& wig = person.socketData.wig;
        if (!wig) return;
        for (auto& worn : wig->DraggablesList()) {
            auto extension = worn ? worn->Get<KTEWig>() : nullptr;
            if (extension && extension->actAsHairExtension) worn->Sprites()->MainSprite()->SetColor(color);
        }
    }
    void CreateParticleSystem(const KTSocket* socket, Color color) {
        if (!ps) return;
        // As a child of the socket, the puff moves along with the person.
        createdPs = Instantiate(ps, socket->WorldPosition3(), {}, socket->transform);
        createdPs->hideFlags |= GameObject::DontSave;
        for (auto* system : createdPs->AllBelow<ParticleSystem>(Inactive::Include)) system->startColor = color;
        if (auto puff = createdPs->Get<ParticleSystem>()) Destroy(createdPs, puff->duration);
    }

    Ref<GameObject> createdPs;
};
DESCRIBE(KTEHairColor, myTag, myColor, ps, effectSound, removeColor);

}  // namespace
