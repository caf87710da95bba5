/*
 * Controls the order, layer, visibility, colors and mirroring of an object's pictures. Sorting
 * calls go through a group that is looked up or made once and then kept. Color calls go through a
 * kept list of renderers, whose order must match that of colors.
 */
#include "core/objects/sprites.h"

#include "core/game/utilities.h"
#include "core/objects/placement.h"
#include "engine/physics/colliders.h"

DESCRIBE(IRequireOrderAndLayerUpdate);
DESCRIBE(KTSprites, mainSprite, colors).ContentWins();
METHODS(KTSprites, EnableAll, DisableAll, SetMirror, ResetColors, TintColors);
DESCRIBE(KTOffset, offset).NotInContent("the mirror in which people are made adds it to what is moved there");

namespace {

// Marks furniture. Among the things of its room, lower furniture is drawn in front. Things that come to rest beside the
// furniture are drawn before it, also on a shelf.
class SortByHeight : public Component {
    COMPONENT(SortByHeight, Component)
    void Awake() override {
        if (!Enabled()) return;
        auto surface = GetFrom<KTPlacementCollider>(transform->Parent());
        bool isOnBoard = surface && !surface->IsFloor();
        // Furniture on a floor, or without a surface, is sorted by a point 0.1 above its position.
        int order = isOnBoard ? 0 : KTUtilities::GetOrderByY(transform->Position().y + 0.1f);
        KTUtilities::QuickSort(Get<SortingGroup>(), order);
    }
};
DESCRIBE(SortByHeight).Needs<SortingGroup>();

}  // namespace

Ref<SortingGroup> IRequireOrderAndLayerUpdate::SortingGroup() {
    if (!sortingGroup) sortingGroup = Get<::SortingGroup>();
    if (sortingGroup) return sortingGroup;
    sortingGroup = gameObject->Add<::SortingGroup>();
    // Only a newly added group copies these values; one that was already there keeps its own.
    if (auto picture = Get<SpriteRenderer>()) {  // keeps the picture's drawing order
        sortingGroup->SetSortingOrder(picture->SortingOrder());
        sortingGroup->SetSortingLayer(picture->SortingLayer());
    }
    return sortingGroup;
}

void IRequireOrderAndLayerUpdate::UpdateSorting(int sortingOrder, SpriteLayer layer) {
    UpdateSorting(sortingOrder, SortingLayers::Id(NameOf(layer)));
}

void IRequireOrderAndLayerUpdate::UpdateSorting(int sortingOrder, int layerID) {
    SetSortingOrder(sortingOrder);
    SetSortingLayerID(layerID);
}

void KTSprites::Prepare() {
    if (!mainSprite) mainSprite = Within<SpriteRenderer>();
    // Colors from the content stay. Otherwise the present ones are recorded here, before
    // TintColors can overwrite them.
    if (!colors.empty()) return;
    for (auto& renderer : Renderers()) colors.push_back(renderer->GetColor());
}

Ref<SpriteRenderer> KTSprites::MainSprite() {
    if (!mainSprite) mainSprite = Within<SpriteRenderer>(Inactive::Include);
    return mainSprite;
}

const List<Ref<SpriteRenderer>>& KTSprites::Renderers() {
    auto isHere = [&](auto& renderer) { return renderer && renderer->transform->IsWithin(transform); };
    // The check for an empty list is needed because all_of is true for one. A new picture isn't
    // noticed while all the listed ones are still here.
    if (renderers.empty() || !std::ranges::all_of(renderers, isHere)) {
        auto pictures = gameObject->AllWithin<SpriteRenderer>();
        renderers.assign(pictures.begin(), pictures.end());
    }
    return renderers;
}

void KTSprites::SetAll(bool on) {
    // Searches afresh instead of using Renderers, so that pictures on inactive children are
    // switched too.
    for (auto* renderer : gameObject->AllWithin<SpriteRenderer>(Inactive::Include)) renderer->SetEnabled(on);
}

void KTSprites::SetMirror(KTSocketTag::FlipDirection direction) {
    auto parent = transform->Parent();
    if (!parent) return;
    using enum KTSocketTag::FlipDirection;
    Vector3 scale = parent->LocalScale();
    float x = std::abs(scale.x);
    float y = std::abs(scale.y);
    // Absolute values keep a repeated call from flipping back: FlipX turns a scale of (2, 3) into
    // (-2, 3), and again into (-2, 3). FlipX and FlipY leave the sign of the other axis, so FlipX
    // after FlipY gives (-2, -3). None clears both.
    switch (direction) {
        case None: parent->SetLocalScale({x, y, 1}); break;
        case FlipX: parent->SetLocalScale({-x, scale.y, 1}); break;
        case FlipY: parent->SetLocalScale({scale.x, -y, 1}); break;
        case Both: parent->SetLocalScale({-x, -y, 1}); break;
    }
}

void KTSprites::ResetColors() {
    auto& pictures = Renderers();
    // Colors are matched by index; renderers beyond the end of colors keep their present color.
    for (size_t i = 0; i < std::min(pictures.size(), colors.size()); ++i) pictures[i]->SetColor(colors[i]);
}

void KTSprites::TintColors(Color color) {
    for (auto& renderer : Renderers()) renderer->SetColor(color);
}
