#include "core/game/runtime_sprites.h"

DESCRIBE(KTRuntimeResources, transparentSprite).NotSaved();
DESCRIBE(RuntimeResourceBase);
DESCRIBE(RuntimeSprite).NotSaved().Needs<SpriteRenderer>();

DynamicAtlass::DynamicAtlass(const List<Ref<SpriteRenderer>>& renderers) {
    for (auto& renderer : renderers) {
        auto sprite = renderer ? renderer->GetSprite() : nullptr;
        if (sprite) pictures.push_back({renderer, sprite->name, Assets::LoadedAs(*sprite) ? nullptr : sprite});
    }
}

void DynamicAtlass::Unload() {
    if (!isLoaded) return;
    isLoaded = false;
    auto resources = KTRuntimeResources::Instance();
    for (auto& picture : pictures)
        if (picture.renderer) picture.renderer->SetSprite(resources ? resources->transparentSprite : nullptr);
}

void DynamicAtlass::Load() {
    if (isLoaded) return;
    isLoaded = true;
    for (auto& [renderer, name, generatedSprite] : pictures)
        if (renderer) renderer->SetSprite(generatedSprite ? generatedSprite : Assets::Load<Sprite>(name));
}
