/*
 * Spreads the town's paint and sticker to the pictures that follow the town, and lets other
 * aircraft keep a look of their own. A change is stored first and then pushed to the pictures and
 * screens. An aircraft takes the town's look at its start; one that doesn't follow the town
 * restores what BeforeSave recorded.
 */
#include "locations/airport/sky/customising.h"

DESCRIBE(PlanePicture);
DESCRIBE(KTCAirportPlaneSkinSaver, paintColor, stickerIndex);
METHODS(KTCAirportPlaneSkinSaver, SetColor, SetSticker);
DESCRIBE(KTCAirportForwardPlanePimps, rPaintablePlane, planeColor, stickerGos, stickers, followsTown)
    .ContentOnly({"followsTown"});

Ref<KTCAirportPlaneSkinSaver> KTCAirportPlaneSkinSaver::Instance;

void KTCAirportPlaneSkinSaver::SetColor(Color color) {
    paintColor = color;
    ShowEverywhere();
}

void KTCAirportPlaneSkinSaver::SetSticker(int index) {
    stickerIndex = index;
    ShowEverywhere();
}

void KTCAirportPlaneSkinSaver::ShowEverywhere() const {
    // Hidden pictures are included, so that they don't appear later with the old look.
    for (auto* picture : GameObject::FindAll<PlanePicture>(Inactive::Include))
        if (picture->FollowsTown()) picture->ShowLook(paintColor, stickerIndex);
    for (auto* screen : GameObject::FindAll<LookSelector>()) screen->ShowLooks();  // updates the previews
}

static Ref<SpriteRenderer> Painted(const RGameObject& plane) { return GetFrom<SpriteRenderer>(plane.Target()); }

Color KTCAirportForwardPlanePimps::Paint() const {
    auto picture = Painted(rPaintablePlane);
    return picture ? picture->GetColor() : kWhite;
}

List<Ref<GameObject>> KTCAirportForwardPlanePimps::Stickers() const {
    List<Ref<GameObject>> all;
    if (auto plane = rPaintablePlane.Target())
        for (auto* child : plane->transform->Children()) all.emplace_back(child->gameObject);
    return all;
}

void KTCAirportForwardPlanePimps::ShowPaint(Color color) {
    if (auto picture = Painted(rPaintablePlane)) picture->SetColor(color);
}

void KTCAirportForwardPlanePimps::ShowLook(Color paint, int sticker) {
    ShowPaint(paint);
    // Stickers count from 1 but children from 0: sticker 3 shows child 2, and 0 gives -1, the
    // index of no child.
    ShowOnly(Stickers(), sticker - 1);
}

void KTCAirportForwardPlanePimps::ShowTownLook() {
    auto& town = KTCAirportPlaneSkinSaver::Instance;
    if (FollowsTown()) ShowLook(town->paintColor, town->stickerIndex);
}

void KTCAirportForwardPlanePimps::Start() {
    ShowTownLook();
    // Without saved stickers, planeColor may be just the default white, which would paint over the
    // picture's own colour.
    if (FollowsTown() || stickers.empty()) return;
    ShowPaint(planeColor);
    auto all = Stickers();
    for (size_t i = 0; i < std::min(all.size(), stickers.size()); ++i) all[i]->SetActive(stickers[i]);
}

void KTCAirportForwardPlanePimps::BeforeSave() {
    planeColor = Paint();
    stickerGos = Stickers();
    // At least one entry, even without stickers, because Start takes an empty list as never saved
    // and would skip the paint.
    stickers.assign(std::max<size_t>(stickerGos.size(), 1), false);
    for (size_t i = 0; i < stickerGos.size(); ++i) stickers[i] = stickerGos[i]->ActiveSelf();
}
