#include "locations/airport/sky/customising.h"

DESCRIBE(KTCAirportPlaneSkinSaver, paintColor, stickerIndex);
DESCRIBE(KTCAirportForwardPlanePimps, rPaintablePlane, planeColor, stickerGos, stickers);

Ref<KTCAirportPlaneSkinSaver> KTCAirportPlaneSkinSaver::Instance;

void KTCAirportPlaneSkinSaver::SetColor(Color color) {
    if (!Instance) return;
    Instance->paintColor = color;
    Instance->ShowEverywhere();
}

void KTCAirportPlaneSkinSaver::SetSticker(int index) {
    if (!Instance) return;
    Instance->stickerIndex = index;
    Instance->ShowEverywhere();
}

void KTCAirportPlaneSkinSaver::ShowEverywhere() const {
    for (auto* plane : GameObject::FindAll<KTCAirportForwardPlanePimps>(Inactive::Include)) plane->ShowLook();
    for (auto* screen : GameObject::FindAll<LookSelector>()) screen->ShowLooks();  // updates the previews
}

void KTCAirportForwardPlanePimps::ShowLook() {
    if (auto& look = KTCAirportPlaneSkinSaver::Instance) {
        ShowPreview(look->paintColor, look->stickerIndex);
        return;
    }
    int sticker = int(std::ranges::find_if(stickers, [](bool on) { return on; }) - stickers.begin()) + 1;
    ShowPreview(planeColor, sticker);
}

void KTCAirportForwardPlanePimps::ShowPreview(Color color, int sticker) {
    if (!rPaintablePlane.IsAssigned()) return;
    ShowPaint(color);
    stickerGos.clear();
    for (auto* child : rPaintablePlane.Target()->transform->Children()) stickerGos.emplace_back(child->gameObject);
    stickers.assign(stickerGos.size(), false);
    if (sticker > 0 && sticker <= int(stickers.size())) stickers[sticker - 1] = true;
    ShowOnly(stickerGos, sticker - 1);
}

void KTCAirportForwardPlanePimps::ShowPaint(Color color) {
    planeColor = color;
    if (rPaintablePlane.IsAssigned()) rPaintablePlane.Target()->Get<SpriteRenderer>()->SetColor(color);
}
