#pragma once
#include "behaviours/taps/click_object.h"

// A socket that switches other things: while something is in it, they are shown, or can be touched. The effects of
// their switches run, in the colour of the thing in the socket.
class KTCHomeOnReceiveObject : public KTBehaviour {
    COMPONENT(KTCHomeOnReceiveObject, KTBehaviour)
    std::vector<RGameObject> items;
    bool disableObject = false;  // an empty socket hides them, instead of making them untouchable
    bool colorPs = false;
    Ref<KTCHomeSoundController> soundController;
    bool negateCurrentValue = false;  // each change toggles their colliders
    bool disableFirstReceive = true;  // no sound and no effects for the first thing

    void Start() override {
        auto socket = Get<KTSocket>();
        if (items.empty() || !socket) return;
        Listen(socket->OnReceivedObject, &Self::HandleOnReceivedObject);
        Listen(socket->OnRemovedObject, &Self::HandeRemovedObject);
        if (auto inside = socket->Below<KTDraggableObject>())
            for (auto& item : items)
                for (auto* system : Effects(item.Target())) ColorPs(inside, system);
    }

    void WhenLoaded() override {
        auto inside = disableFirstReceive ? Get<KTSocket>()->FirstChild() : nullptr;
        if (inside) SetItems(true, inside);
    }

  private:
    void HandleOnReceivedObject(Object*, KTDraggableObject* draggable) { SetItems(true, draggable); }
    void HandeRemovedObject(Object*, KTDraggableObject* draggable) { SetItems(false, draggable); }
    void SetItems(bool on, KTDraggableObject* draggable) {
        bool isFirst = std::exchange(disableFirstReceive, false);
        if (soundController && !isFirst) soundController->HandleSound(on);
        for (auto& item : items) {
            auto object = item.Target();
            if (!object) continue;
            if (disableObject) {
                object->SetActive(on);
                continue;
            }
            if (auto box = object->Get<BoxCollider2D>()) box->SetEnabled(negateCurrentValue ? !box->Enabled() : on);
            if (isFirst) continue;
            auto clicked = object->Get<KTCHomeOnClickObject>();
            if (!clicked) continue;
            clicked->isActive = on;  // the next tap switches it the other way
            if (on && colorPs)
                for (auto* system : Effects(object)) ColorPs(draggable, system);
            for (auto& driven : clicked->gameobjects)
                if (driven) clicked->SetPs(driven->Get<KTEInstantiateParticleSystem>());
        }
    }

    // The effects that the object's switch turns on and off.
    static std::vector<ParticleSystem*> Effects(const GameObject* object) {
        std::vector<ParticleSystem*> all;
        auto clicked = GetFrom<KTCHomeOnClickObject>(object);
        if (!clicked) return all;
        for (auto& driven : clicked->gameobjects) {
            if (driven)
                if (auto* system = Effect(driven->Get<KTEInstantiateParticleSystem>()).System()) all.push_back(system);
        }
        return all;
    }

    // A thing gives its colour only when its own picture is invisible (alpha 0).
    static void ColorPs(const KTDraggableObject* carrier, ParticleSystem* system) {
        auto picture = carrier->Get<SpriteRenderer>();
        if (!picture || picture->GetColor().a != 0) return;
        system->startColor = picture->GetColor().WithAlpha(system->startColor.min.a);
    }
};
