#include <map>

#include "core/game/rooms.h"
#include "core/script.h"
#include "engine/draw/material.h"

namespace {

// Something that is there at night: a copy of a template, or an object that waits in the room already.
struct LightItem {
    RECORD(LightItem)
    Ref<GameObject> light;   // the template
    std::string parentName;  // name of the object that carries the light; if there is none, the room does
    Ref<Transform> parent;   // the object with this name, once it is found
    Vector3 localPosition, localRotation;
    bool instantiateOnStart = true;
    Ref<GameObject> lightInstance;

    void Instantiate(const List<Transform*>& places, Transform* room) {
        if (lightInstance || !light || !instantiateOnStart) return;
        for (auto* place : places)
            if (!parent && place->gameObject->name == parentName) parent = place;
        lightInstance = ::Instantiate(light.get(), parent ? parent.get() : room);
        lightInstance->hideFlags |= GameObject::DontSave;
        lightInstance->transform->SetLocalPosition(localPosition);
        lightInstance->transform->SetLocalEuler(localRotation);
    }
};

// Day and night, which change everywhere at the same time. At night, lights go on and everything gets the colours of
// the night.
class KTCVimble1LightManager : public KTBehaviour {
    COMPONENT(KTCVimble1LightManager, KTBehaviour)
    Ref<Material> defaultMaterial;  // by day; null: the one of the picture on this object, or else each has its own
    Ref<Material> lightMaterial;    // by night
    LayerMask layerMask = LayerMask::All();
    List<Ref<Material>> exceptions;  // pictures with the shader of one of these don't change
    List<LightItem> lights;
    // The other rooms have a component of their own, or always the colours of the day. Things that can be carried there
    // keep the colours of the day, too.
    bool onlyItsRoom = false;

    void SetMaterials() {
        isNight = !isNight;
        for (auto* room : GameObject::FindAll<KTCVimble1LightManager>(Inactive::Include)) room->ShowDayOrNight();
    }

    void Awake() override { ++managerCount; }
    void Start() override {
        if (defaultMaterial) return;
        if (auto picture = Get<SpriteRenderer>())
            defaultMaterial = picture->SharedMaterial();
        else
            LogInfo(GetName() + ": SpriterRenderer is NULL to setup default material", this);
    }

    void OnDestroy() override {
        if (--managerCount == 0) isNight = false;  // the next town begins by day
    }

    void WhenLoaded() override {
        auto places = All<Transform>();
        for (auto& item : lights) item.Instantiate(places, Room()->transform);
        ShowDayOrNight();
    }

    void BeforeSave() override { SetNightColors(false); }  // rooms are always saved with their colours of the day

  private:
    GameObject* Room() const {
        auto room = Above<KTRoom>();
        return room ? room->gameObject : gameObject;
    }

    template <class T>
    List<T*> All() const {
        return onlyItsRoom ? Room()->AllWithin<T>(Inactive::Include) : GameObject::FindAll<T>(Inactive::Include);
    }

    void ShowDayOrNight() {
        SetNightColors(isNight);
        for (auto& item : lights) SetShown(item.lightInstance, isNight);
    }

    bool IsException(const Material& material) const {
        return std::ranges::any_of(
            exceptions, [&](auto& exception) { return exception && exception->GetShader() == material.GetShader(); });
    }

    void SetNightColors(bool night) {
        for (auto* picture : All<SpriteRenderer>()) {
            auto material = picture->SharedMaterial();
            bool isLit = material == lightMaterial;
            bool isRight = night ? isLit : !isLit && !defaultMaterial;
            if (isRight || !layerMask.Has(picture->gameObject->Layer())) continue;
            if (!isLit && material && IsException(*material)) continue;
            if (onlyItsRoom && picture->Above<KTDraggableObject>()) continue;
            auto& own = ownMaterials[picture->InstanceID()];
            if (night) own = material;
            picture->SetSharedMaterial(night ? lightMaterial : defaultMaterial ? defaultMaterial : own);
        }
        if (!night) ownMaterials.clear();
    }

    std::map<int, Ref<Material>> ownMaterials;  // of pictures that are lit, by their instance

    static inline bool isNight = false;
    static inline int managerCount = 0;
};
DESCRIBE(LightItem, light, parentName, parent, localPosition, localRotation, instantiateOnStart, lightInstance);
DESCRIBE(KTCVimble1LightManager, defaultMaterial, lightMaterial, layerMask, exceptions, lights, onlyItsRoom).NotSaved();
METHODS(KTCVimble1LightManager, SetMaterials);

}  // namespace
