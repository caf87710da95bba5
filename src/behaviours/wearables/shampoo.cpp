/*
 * Shows an open bottle while a finger holds it, and lathers the head of a person or a pet below
 * it. The hover call finds out whose hat socket it is and checks that the head is free; then the
 * foam is added and the tipping starts.
 */
#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "behaviours/tools/held_tool.h"

namespace {

// A bottle of shampoo. Held over a head without a hat, it tips and makes foam.
class KTEShampoo : public HeldTool {
    COMPONENT(KTEShampoo, HeldTool)
    Ref<GameObject> bubbles;
    Ref<Sprite> closed, opened;
    Ref<AudioClip> bubbleSound;
    float resetAfter = 30;  // seconds

    void OnPointerDown(Vector2) override { Show(opened); }
    void OnPointerUp(Vector2 position) override {
        Super::OnPointerUp(position);
        Show(closed);
    }

    void OnOverSocketHold(KTSocket* socket) override {
        auto person = socket->HasTag("Default\\CharHat") ? socket->Above<KTECharacterController>() : nullptr;
        auto pet = socket->HasTag("Pets\\PetWearHats") ? socket->Above<KTEPetController>() : nullptr;
        // The tag fits either a person or a pet, so at most one of the two is set. Sleepers are
        // left alone, and a pet must wear no outfit either.
        if (person && IsBare(person->socketData.hat) && person->charState() != CharState::Sleeping)
            Lather(person.get());
        else if (pet && IsBare(pet->socketData.hat) && IsBare(pet->socketData.outfit))
            Lather(pet.get());
    }

  private:
    static constexpr float kTippingTime = 0.2f;  // seconds
    Routine YWork() override { co_await Tip(80, kTippingTime); }
    void Rest() override { Tip(0, kTippingTime); }

    void Show(const Ref<Sprite>& look) {
        if (look) Draggable()->Sprites()->MainSprite()->SetSprite(look);
    }

    // A body without such a socket counts as bare.
    static bool IsBare(const Ref<KTSocket>& socket) { return !socket || socket->Count() == 0; }
    template <class T>
    void Lather(T* somebody) {
        // The hover call repeats while the bottle is held there; a head that already has foam is
        // skipped.
        if (somebody->hasShampooPS()) return;
        if (bubbles) somebody->addShampoo(bubbles, bubbleSound, resetAfter);
        WorkOn(somebody);
    }
};
DESCRIBE(KTEShampoo, bubbles, closed, opened, bubbleSound, resetAfter);

}  // namespace
