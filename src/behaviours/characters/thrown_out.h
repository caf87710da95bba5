#pragma once
#include "behaviours/characters/figure.h"
#include "core/objects/placement.h"

// A figure that is pushed out of a seat, a bed or a hand stands up and falls onto its feet. `stand` changes its pose.
template <class F>
void LandOnFeetWhenPushedOut(Figure* figure, F stand) {
    auto look = [figure, stand] {
        auto body = figure->DraggableObject();
        auto ground = figure->transform->Parent();
        bool isOut = !body->CurrentSocketParent() && !body->IsMoving() && ground && ground->Get<KTPlacementCollider>();
        if (!isOut || figure->charState() == CharState::Standing) return;
        stand();
        body->BeginDrop();  // the feet are lower now
    };
    figure->DraggableObject()->OnRemovedFromSocket.Add(figure, [figure, look](auto&&...) { figure->After(0, look); });
}
