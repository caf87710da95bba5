#include "core/game/runtime_sprites.h"

DESCRIBE(KTRuntimeResources, transparentSprite)
    .NotSaved()
    .Ignores({"entrys"});  // they name each resource like its number, so nothing needs to be looked up
DESCRIBE(RuntimeResourceBase);
DESCRIBE(RuntimeSprite).NotSaved().Needs<SpriteRenderer>();

namespace {

Ref<Sprite> TransparentSprite() {
    auto resources = KTRuntimeResources::Instance();
    return resources ? resources->transparentSprite : nullptr;
}

// A picture of a room that is a file with a number as its name. It is in memory only while the room is shown.
class ResourcesRuntimeSprite : public RuntimeResourceBase {
    COMPONENT(ResourcesRuntimeSprite, RuntimeResourceBase)
    uint32_t objectID = 0;
    bool loaded = true;  // content has set the picture

    void Load() override {
        if (std::exchange(loaded, true)) return;
        auto id = std::to_string(objectID);
        if (auto picture = Assets::Load<Sprite>(id))
            Get<SpriteRenderer>()->SetSprite(picture);
        else
            LogWarning(Describe() + " could not load resource of type Sprite id " + id, this);
    }

    void Unload() override {
        if (!std::exchange(loaded, false)) return;
        Get<SpriteRenderer>()->SetSprite(TransparentSprite());
    }
};
DESCRIBE(ResourcesRuntimeSprite, objectID, loaded)
    .NotSaved()
    .NotInContent("pictures have names here, so RuntimeSprite is enough")
    .Needs<SpriteRenderer>();

}  // namespace

void DynamicAtlass::Unload() {
    if (!isLoaded) return;
    isLoaded = false;
    pictures.clear();
    for (auto& renderer : renderers) {
        auto sprite = renderer ? renderer->GetSprite() : nullptr;
        if (!sprite) continue;
        pictures.push_back({renderer, sprite->name, Assets::LoadedAs(*sprite) ? nullptr : sprite});
        renderer->SetSprite(TransparentSprite());
    }
}

void DynamicAtlass::Load() {
    if (isLoaded) return;
    isLoaded = true;
    for (auto& [renderer, name, generatedSprite] : pictures) {
        if (!renderer || renderer->GetSprite() != TransparentSprite()) continue;  // it got a new picture meanwhile
        renderer->SetSprite(generatedSprite ? generatedSprite : Assets::Load<Sprite>(name));
    }
}
