#include "behaviours/characters/character.h"
#include "behaviours/pets/pet.h"
#include "behaviours/things/data_holder.h"
#include "behaviours/toolkit/effect.h"

namespace {

// A detector for people, pets or certain things. While it is held at one, its picture changes step by step.
class KTEGameObjectDetector : public KTInteractive {
    COMPONENT(KTEGameObjectDetector, KTInteractive)
    List<Ref<Sprite>> states;
    float changeSpritesInterval = 1;  // seconds from one picture to the next
    bool detectCharacters = true, detectPets = true;
    std::string detectObjectPartialName;
    Vector2 offset;  // the place that it checks, seen from its middle
    Ref<AudioClip> sound;
    LayerMask layerName;
    int state = 0;

    void Start() override {
        beep = KeepSound(sound);
        Show();
        Listen(Draggable()->OnDestroyEvent, &Self::HandleReturned);
    }

    void OnPointerDown(Vector2) override {
        Fit();
        if (auto effect = Within<KTEInstantiateParticleSystem>()) Effect(effect).Play();
    }

    void OnPointerHold(Vector2) override {
        auto* detected = Probe();
        if (!detected) {
            Rest();
            return;
        }
        bool isOnRight = detected->transform->Position().x > WorldPosition().x;
        transform->SetLocalScale({isOnRight ? -1.f : 1.f, 1, 1});
        if (!HasDelayedCalls()) After(changeSpritesInterval, &Self::ChangeSprite);
    }

    void OnPointerUp(Vector2) override {
        Rest();
        if (transform->LocalScale().y != 1) return;  // it has just been packed
        transform->SetLocalScale({1, 1, 1});
        Fit();
    }

  private:
    // Checks both sides, because the detector turns to the thing that it finds. null: there is nothing.
    Collider2D* Probe() const {
        for (float side : {1.f, -1.f}) {
            Vector2 position = WorldPosition() + Vector2(side * offset.x, offset.y);
            for (auto& hit : Physics2D::RaycastAll(position, {}, 0, layerName))
                if (!hit.collider->transform->IsWithin(transform) && ObjectDetected(hit.collider)) return hit.collider;
        }
        return nullptr;
    }

    bool ObjectDetected(Collider2D* hit) const {
        if (detectCharacters && hit->Above<KTECharacterController>()) return true;  // also by the pet in a hand
        if (detectPets && hit->Above<KTEPetController>()) return true;
        return !detectObjectPartialName.empty() && NameContains(hit, detectObjectPartialName);
    }

    void ChangeSprite() {
        if (++state < int(states.size())) {
            Show();
            beep.SetPlaying(true);
        }
    }

    void Show() {
        if (states.empty()) return;
        auto picture = Within<SpriteRenderer>(Inactive::Include);  // it may be hidden until it has grown back
        picture->SetSprite(states[std::min(size_t(state), states.size() - 1)]);
    }

    void Rest() {
        CancelAllAfter();
        beep.Stop();
    }

    void Fit() {
        auto data = Get<KTEDataHolder>();
        if (!data || !data->bools) Draggable()->Physics()->UpdateSupportCollider();
        Draggable()->Physics()->UpdateDragCollider();
    }

    void HandleReturned() {
        state = 0;
        Show();
    }

    OwnSound beep;
};
DESCRIBE(KTEGameObjectDetector, states, changeSpritesInterval, detectCharacters, detectPets, detectObjectPartialName,
         offset, sound, layerName, state);

}  // namespace
