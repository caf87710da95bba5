#pragma once
#include "core/script.h"

class KTECharacterController;

// A place where somebody stands to play a game that goes on by itself, as long as the players have what it takes. It
// hears who comes and goes, and what is put into their hands.
class PlayersPlace : public KTResponse {
    COMPONENT(PlayersPlace, KTResponse)
    Ref<GameObject> placeholder;  // seen while somebody is held here
    Ref<KTECharacterController> character;

    bool HasPlayer() const;  // who isn't waiting in the menu strip

    void Start() override;
    void OnReceivedObject(Object*, KTDraggableObject* player) override;
    void OnRemovedObject(Object*, KTDraggableObject*) override;
    void OnDraggableEnterOverMe(Object*, KTDraggableObject*, Vector2) override { ShowPlaceholder(true); }
    void OnDraggableExitOverMe(Object*, KTDraggableObject*, Vector2) override { ShowPlaceholder(false); }

  protected:
    PlayersPlace() = default;
    virtual void Play() = 0;  // something has changed
    virtual void CharacterBecameInvisible() = 0;
    virtual bool IsForGame(KTDraggableObject* /*held*/) const { return true; }

  private:
    std::vector<Ref<KTSocket>> Hands() const;
    void HandleHandUpdate(Object*, KTDraggableObject* thing) {
        if (IsForGame(thing)) Play();
    }
    void HandleVisible() { Play(); }
    void HandleInvisible() { CharacterBecameInvisible(); }
    void ShowPlaceholder(bool on) {
        if (placeholder) placeholder->SetActive(on);
    }
};
