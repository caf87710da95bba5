#pragma once
#include "core/script.h"

class KTECharacterController;

// The base of places where a person plays a game that goes on by itself, as long as the players hold the right things.
// It notices who comes and goes, and what is put into their hands.
class PlayersPlace : public KTResponse {
    COMPONENT(PlayersPlace, KTResponse)
    Ref<GameObject> placeholder;  // shown while a finger holds somebody over the place
    Ref<KTECharacterController> character;

    bool HasPlayer() const;  // somebody is here, and not in the menu strip

    void Start() override;
    void OnReceivedObject(KTDraggableObject* player) override;
    void OnRemovedObject(KTDraggableObject*) override;
    void OnGuestHidden(KTDraggableObject*) override = 0;
    void OnGuestSeen(KTDraggableObject*) override { Play(); }
    void OnDraggableEnterOverMe(KTDraggableObject*, Vector2) override { SetPlaceholderShown(true); }
    void OnDraggableExitOverMe(KTDraggableObject*, Vector2) override { SetPlaceholderShown(false); }

  protected:
    PlayersPlace() = default;
    virtual void Play() = 0;  // called after each change of players or their things
    virtual bool IsForGame(KTDraggableObject* /*held*/) const { return true; }

  private:
    void HandleHandUpdate(KTDraggableObject* thing) {
        if (IsForGame(thing)) Play();
    }

    void SetPlaceholderShown(bool shown) { SetShown(placeholder, shown); }
};
