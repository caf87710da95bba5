#pragma once
#include "core/game/singletons.h"
#include "engine/draw/sprite_renderer.h"

// Settings for pictures that are in memory only while their room is shown.
class KTRuntimeResources : public ManagerSingleton<KTRuntimeResources> {
    ASSET(KTRuntimeResources, ManagerSingleton<KTRuntimeResources>)
    Ref<Sprite> transparentSprite;  // shown instead of pictures that aren't in memory
};

// A resource of a room. It is loaded when the camera enters the room, and unloaded when the camera leaves.
class RuntimeResourceBase : public Component {
    COMPONENT(RuntimeResourceBase, Component)
    virtual void Load() = 0;
    virtual void Unload() = 0;
};

// Marks a picture of a room that is in memory only while the room is shown.
class RuntimeSprite : public Component {
    COMPONENT(RuntimeSprite, Component)
    Ref<SpriteRenderer> GetSpriteRenderer() const { return Get<SpriteRenderer>(); }
};

// Takes the pictures of some renderers out of memory and brings them back. They are loaded at first.
class DynamicAtlass {
  public:
    explicit DynamicAtlass(List<Ref<SpriteRenderer>> renderers) : renderers(std::move(renderers)) {}
    void Load();
    void Unload();  // they show the transparent sprite meanwhile

  private:
    struct Picture {
        Ref<SpriteRenderer> renderer;
        std::string name;             // holding the sprite itself would keep it in memory
        Ref<Sprite> generatedSprite;  // only for a sprite that was made during the game, and can't be read again
    };
    List<Ref<SpriteRenderer>> renderers;
    List<Picture> pictures;  // those that Unload took away
    bool isLoaded = true;
};
