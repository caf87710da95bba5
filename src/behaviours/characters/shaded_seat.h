#pragma once
#include "behaviours/characters/character.h"
#include "core/objects/response.h"
#include "core/objects/touch_lock.h"

class Material;

// The base of seats on which people are shadows, but for the face: they are drawn with another material, and nobody can
// take off them what they wear or hold. In the menu strip and in saves they look as always.
class ShadedSeat : public KTResponse {
    COMPONENT(ShadedSeat, KTResponse)
    Ref<Material> shader;
    Ref<KTECharacterController> characterInSocket;

    void WhenLoaded() override;
    void BeforeSave() override;
    void OnReceivedObject(Object*, KTDraggableObject* who) override;
    void OnRemovedObject(Object*, KTDraggableObject*) override;

  protected:
    ShadedSeat() = default;
    virtual float Delay() const { return 0; }           // seconds until it gets dark
    virtual bool ClosesHands() const { return false; }  // they take nothing, either

  private:
    void Darken();
    void Lighten();
    std::vector<std::pair<Ref<SpriteRenderer>, Ref<Material>>> looks;  // and how they are otherwise
    TouchLock worn;
};
