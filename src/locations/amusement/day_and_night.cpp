#include "core/game/rooms.h"
#include "core/script.h"
#include "engine/draw/material.h"

namespace {

// Something that is there at night: a copy of a template, or an object that waits in the room already.
struct LightItem {
    RECORD(LightItem)
    Ref<GameObject> light;   // the template
    std::string parentName;  // of the object in the room on which it hangs
    Ref<Transform> parent;   // that one, once it is found
    Vector3 localPosition, localRotation;
    bool instantiateOnStart = true;
    Ref<GameObject> lightInstance;

    void Instantiate(const GameObject* room) {
        if (lightInstance || !light || !instantiateOnStart) return;
        for (auto* each : room->AllBelow<Transform>(Inactive::Include))
            if (!parent && each->gameObject->name == parentName) parent = each;
        lightInstance = ::Instantiate(light.get(), parent ? parent.get() : room->transform);
        lightInstance->hideFlags |= GameObject::DontSave;
        lightInstance->transform->SetLocalPosition(localPosition);
        lightInstance->transform->SetLocalEuler(localRotation);
    }
};

// Day and night of a room. They are the same in all rooms that have this: everything there but what can be carried away
// takes on the colours of the night, and lights go on.
class KTCVimble1LightManager : public KTBehaviour {
    COMPONENT(KTCVimble1LightManager, KTBehaviour)
    Ref<Material> defaultMaterial, lightMaterial;  // by day (none: as pictures are), and by night
    LayerMask layerMask = LayerMask::All();
    std::vector<Ref<Material>> exceptions;  // whose shader has these stays as it is
    std::vector<LightItem> lights;

    void SetMaterials() {
        isNight = !isNight;
        for (auto* each : GameObject::FindAll<KTCVimble1LightManager>(Inactive::Include)) each->Show();
    }

    void Awake() override { ++count; }
    void OnDestroy() override {
        if (--count == 0) isNight = false;  // the next town begins by day
    }
    void WhenLoaded() override {
        for (auto& item : lights) item.Instantiate(Room());
        Show();
    }
    // Rooms are written as they are by day.
    void BeforeSave() override {
        Paint(false);
        After(0, &Self::Show);
    }

  private:
    GameObject* Room() const {
        auto room = Above<KTRoom>();
        return room ? room->gameObject : gameObject;
    }
    void Show() {
        Paint(isNight);
        for (auto& item : lights)
            if (item.lightInstance) item.lightInstance->SetActive(isNight);
    }
    bool IsException(const Material& material) const {
        return std::any_of(exceptions.begin(), exceptions.end(),
                           [&](auto& other) { return other && other->GetShader() == material.GetShader(); });
    }
    void Paint(bool night) const {
        auto& from = night ? defaultMaterial : lightMaterial;
        auto& to = night ? lightMaterial : defaultMaterial;
        for (auto* picture : Room()->AllBelow<SpriteRenderer>(Inactive::Include)) {
            auto now = picture->SharedMaterial();
            if (now != from || !layerMask.Has(picture->gameObject->Layer()) || (now && IsException(*now))) continue;
            if (!picture->Above<KTDraggableObject>()) picture->SetSharedMaterial(to);
        }
    }
    static inline bool isNight = false;
    static inline int count = 0;
};
DESCRIBE(LightItem, light, parentName, parent, localPosition, localRotation, instantiateOnStart, lightInstance);
DESCRIBE(KTCVimble1LightManager, defaultMaterial, lightMaterial, layerMask, exceptions, lights)
.NotSaved();
METHODS(KTCVimble1LightManager, SetMaterials);

}  // namespace
