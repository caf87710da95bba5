#pragma once
#include "core/objects/behaviour.h"

// Remembers who sits where in a car, takes all of them out, and puts them back.
class CarContainer : public KTBehaviour {
    COMPONENT(CarContainer, KTBehaviour)
    std::vector<int> charactersIDs;        // their numbers in all apps
    std::vector<std::string> socketNames;  // their seats, in the same order

    void MoveCharactersOut();
    void MoveCharactersIn();
    void HandleDoors();  // closes them

    void Awake() override;

  private:
    void Received(Object* seat, KTDraggableObject* passenger);
    void Removed(Object* seat, KTDraggableObject* passenger);
};
