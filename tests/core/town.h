#pragma once
#include <filesystem>
#include <fstream>

#include "core/game/game_manager.h"
#include "core/game/identifier.h"
#include "core/game/sound_manager.h"
#include "core/objects/camera_manager.h"
#include "core/objects/placement.h"
#include "core/objects/pool.h"
#include "core/objects/socket.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"

// A room to touch: 40 wide, with 10 units of its height in view, and with a floor from height 0.2 to 2. An empty room
// is beside it. Fingers get places in the world, and go through everything that a real finger goes through.
struct Town {
    Town() {
        Device::SetScreenSize({1600, 1000});
        Preferences::Set("DisableSave", 1);
        camera = GameObject::Create("Camera")->Add<Camera>();
        camera->gameObject->tag = "MainCamera";
        camera->transform->SetPosition({0, 5, -10});
        camera->gameObject->Add<KTCameraBounds>();

        auto cameras = Make<KTCameraManager>();
        cameras->interactiveLayer = LayerMask::Of("L_INTERACTIVE");
        auto general = Make<KTGeneralGameManager>();
        general->rooms = {{"Home", false, -20, 20}, {"Cellar", false, 20, 60}};
        general->startRoom = general->rooms[0];
        auto* host = GameObject::CreateAsleep("Game");
        auto* game = host->Add<KTGameManager>();
        game->gameCamera = camera;
        game->managers = {Ref<IManager>(Make<KTPoolManager>()), Ref<IManager>(Make<KTSoundManager>()),
                          Ref<IManager>(general), Ref<IManager>(cameras)};
        host->WakeUp();

        auto* floor = Surface("Floor", "L_FLOOR");
        auto* area = floor->Add<PolygonCollider2D>();
        area->SetPoints({{-19.8f, 0.2f}, {19.8f, 0.2f}, {19.8f, 2}, {-19.8f, 2}});
        floor->Add<KTPlacementCollider>();
        auto* edge = Surface("Edge of the floor", "L_FLOOR");  // fallen things come to rest here, in front
        edge->Add<EdgeCollider2D>()->SetPoints({{-19.8f, 0.2f}, {19.8f, 0.2f}});
        edge->Add<KTPlacementCollider>()->dynamicOrder = true;
        Frame::Advance(2);
    }

    static GameObject* Surface(const char* name, const char* layer) {
        auto* surface = GameObject::Create(name);
        surface->SetLayer(Layers::Number(layer));
        surface->Add<SortingGroup>();
        return surface;
    }

    // A board of this width. Its upper side is at the place.
    static KTPlacementCollider* Shelf(Vector2 place, float width, int order = 0) {
        auto* shelf = Surface("Shelf", "L_SHELF");
        shelf->transform->SetPosition({place.x, place.y - 0.1f});
        shelf->Get<SortingGroup>()->SetSortingOrder(order);
        shelf->Add<BoxCollider2D>()->SetSize({width, 0.2f});
        return shelf->Add<KTPlacementCollider>();
    }

    // A thing of this size that stands on the place.
    static KTDraggableObject* Thing(const char* name, Vector2 place, std::vector<KTSocketTag> tags = {},
                                    Vector2 size = {0.5f, 0.5f}, Transform* parent = nullptr) {
        auto* object = GameObject::CreateAsleep(name, parent);
        object->transform->SetPosition({place.x, place.y + size.y / 2});
        object->SetLayer(Layers::Number("L_INTERACTIVE"));
        object->Add<Rigidbody2D>()->SetKinematic(true);
        object->Add<BoxCollider2D>()->SetSize(size);
        object->Get<BoxCollider2D>()->SetTrigger(true);
        object->Add<BoxCollider2D>()->SetSize(size);
        object->Add<KTPhysics>()->placementLayers = LayerMask::Of("L_FLOOR", "L_SHELF");
        object->Add<KTIdentifier>()->ID = ++identifiers;
        auto* thing = object->Add<KTDraggableObject>();
        thing->socketTags = std::move(tags);
        auto* pictures = GameObject::Create("Pictures", object->transform);
        pictures->Add<KTSprites>();
        auto* picture = GameObject::Create("Picture", pictures->transform);
        picture->Add<SpriteRenderer>()->SetSprite(Square());
        picture->transform->SetLocalScale({size.x, size.y, 1});
        object->WakeUp();
        return thing;
    }

    static Ref<Sprite> Square() {  // one unit wide and high
        static const std::vector<uint8_t> white(4 * 4 * 4, 255);
        return Sprite::Create(Texture2D::FromPixels(4, 4, white), {0, 0, 4, 4}, {0.5f, 0.5f}, 4);
    }

    // A region around the place. setUp(region) runs before the region wakes up.
    template <class Region, class F>
    static Region* Area(const char* name, Vector2 place, F&& setUp, Vector2 size = {1, 1},
                        Transform* parent = nullptr) {
        auto* object = GameObject::CreateAsleep(name, parent);
        object->transform->SetPosition(place);
        object->SetLayer(Layers::Number("L_INTERACTIVE"));
        object->Add<BoxCollider2D>()->SetSize(size);
        object->Get<BoxCollider2D>()->SetTrigger(true);
        object->Add<KTIdentifier>()->ID = ++identifiers;
        auto* region = object->Add<Region>();
        setUp(region);
        object->WakeUp();
        return region;
    }

    static KTSocket* Socket(const char* name, Vector2 place, const char* type, Vector2 size = {1, 1}) {
        return Area<KTSocket>(
            name, place, [&](auto* socket) { socket->socketTag = type; }, size);
    }

    void Press(Vector2 world, int finger = 0) {
        Input::Press(finger, camera->WorldToScreen(world));
        Frame::Advance();
    }

    // Moves the finger there in a straight line, with one step in each frame.
    void Move(Vector2 from, Vector2 to, int frames, int finger = 0) {
        for (int i = 1; i <= frames; ++i) {
            Input::Move(finger, camera->WorldToScreen(Lerp(from, to, float(i) / frames)));
            Frame::Advance();
        }
    }

    void Release(int finger = 0) {
        Input::Release(finger);
        Frame::Advance();
    }

    // Picks up the thing at `from`, and lets it go at `to` after a moment of rest.
    void Drag(Vector2 from, Vector2 to) {
        Press(from);
        Move(from, to, 10);
        Frame::Advance(3);
        Release();
    }

    // The picture that is in view, for a thing that has several.
    static SpriteRenderer* Picture(const Component* thing) {
        for (auto* picture : thing->gameObject->AllWithin<SpriteRenderer>())
            if (picture->GetSprite()) return picture;
        return nullptr;
    }

    static std::string PictureNameOf(const Component* thing) {
        auto* picture = Picture(thing);
        return picture ? picture->GetSprite()->GetName() : "hidden";
    }

    // Saves a picture in the build folder. It shows so many units around the middle.
    void Photograph(const std::string& name, Vector2 middle, Vector2 size, float pixelsPerUnit) {
        camera->orthographicSize = size.y / 2;
        camera->transform->SetPosition({middle.x, middle.y, -10});
        camera->backgroundColor = {0.98f, 0.93f, 0.82f, 1};
        auto picture = camera->Photograph(int(size.x * pixelsPerUnit), int(size.y * pixelsPerUnit));
        auto png = picture->EncodePng();
        auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "pictures";
        std::filesystem::create_directories(folder);
        std::ofstream(folder / (name + ".png"), std::ios::binary)
            .write(reinterpret_cast<char*>(png.data()), std::streamsize(png.size()));
    }

    Ref<Camera> camera;
    static inline int identifiers = 0;
};
