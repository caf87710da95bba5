#pragma once
#include "behaviours/characters/character.h"
#include "core/basics/touch_lock.h"
#include "core/objects/response.h"

class Material;

// The base of seats that show people as dark shadows, except for the face. A finger can't take what they wear or hold.
// In the menu strip and in saves these people look as usual.
class ShadedSeat : public KTResponse {
    COMPONENT(ShadedSeat, KTResponse)
    Ref<Material> shader;
    Ref<KTECharacterController> characterInSocket;

    void WhenLoaded() override;
    void BeforeSave() override { Lighten(); }
    void OnReceivedObject(KTDraggableObject* guest) override;
    void OnRemovedObject(KTDraggableObject*) override;
    void OnGuestHidden(KTDraggableObject*) override { Lighten(); }
    void OnGuestSeen(KTDraggableObject*) override { Darken(); }

  protected:
    ShadedSeat() = default;
    virtual float Delay() const { return 0; }           // seconds until the person gets dark
    virtual bool ClosesHands() const { return false; }  // the hands can't take new things, either

  private:
    void Darken();
    void Lighten();
    List<std::pair<Ref<SpriteRenderer>, Ref<Material>>> darkenedPictures;  // each with its usual material
    TouchLock worn;
};
