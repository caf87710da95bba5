#pragma once
#include "engine/scene/origin.h"
#include "engine/scene/transform.h"

// An object of the scene: a name, a place (its Transform, always there) and the components that make it something.
class GameObject final : public Object {
  public:
    using Self = GameObject;
    using Super = Object;
    const Type& GetType() const override { return TypeOf<GameObject>(); }
    const std::string& GetName() const override { return name; }
    std::string Describe() const override { return Path(); }
    std::string Path() const;  // "Home/Table/Plate"

    // In the active scene, below parent if there is one.
    static GameObject* Create(std::string name, Transform* parent = nullptr);
    // For those who put an object together in several steps: nothing below it runs a hook before WakeUp.
    static GameObject* CreateAsleep(std::string name, Transform* parent = nullptr);
    void WakeUp() { WakeUp({this}); }
    static void WakeUp(const std::vector<GameObject*>& objects);  // as one: all are created before any is enabled

    std::string name;
    std::string tag = "Untagged";
    int hideFlags = 0;
    bool isStatic = false;
    Origin shipped, model;  // in the scene, and in the template that it was copied from
    bool IsAtHome() const;  // below the same object as in the content
    bool IsHomeOf(const GameObject& thing) const;  // which has its place below this one in the content
    Transform* transform = nullptr;

    // A room is saved without an object (and all below it) whose flags hold all of these bits.
    static constexpr int DontSave = 52;
    bool IsSaved() const { return (hideFlags & DontSave) != DontSave; }

    int Layer() const { return layer; }
    void SetLayer(int layer);

    bool ActiveSelf() const { return activeSelf; }
    bool ActiveInHierarchy() const { return activeInHierarchy; }
    void SetActive(bool active);
    Scene* GetScene() const { return scene; }
    void MoveTo(Scene* scene);  // becomes one of its roots
    // Part of a template, which never wakes up; copy it with Instantiate.
    bool IsTemplate() const;
    bool Hears(Hook hook) const { return hooks & hook; }  // whether a component may want that call

    template <class T>
    T* Add() { return static_cast<T*>(Add(TypeOf<T>())); }
    // Adds the companions that the class needs first. A kind of Transform takes the present one's place.
    Component* Add(const Type& type);
    const std::vector<Component*>& Components() const { return components; }
    void PutLastComponent(size_t place);  // among the others: look-ups go by their order

    // By class, base or interface, in the order of the components and then of the hierarchy.
    template <class T> Ref<T> Get() const;
    template <class T> std::vector<T*> GetAll() const;
    template <class T> Ref<T> Own(Inactive = Inactive::Skip) const;  // not of what was put into it or onto it
    template <class T> std::vector<T*> AllOwn(Inactive = Inactive::Skip) const;
    template <class T> Ref<T> Below(Inactive = Inactive::Skip) const;  // the object itself first, then its own parts
    template <class T> std::vector<T*> AllBelow(Inactive = Inactive::Skip) const;
    template <class T> Ref<T> Above(Inactive = Inactive::Include) const;  // the object itself first
    template <class T> std::vector<T*> AllAbove(Inactive = Inactive::Include) const;
    // Calls visit(T*) until it answers true; without a list in between.
    template <class T, class F> bool EachBelow(Inactive inactive, F&& visit, bool onlyOwn = false) const;

    void SendMessage(std::string_view method, const Argument& argument = {});

    // First active object of that name or path in the loaded scenes; null when there is none.
    static GameObject* Find(std::string_view path);
    template <class T> static Ref<T> FindAny(Inactive = Inactive::Skip);
    template <class T> static std::vector<T*> FindAll(Inactive = Inactive::Skip, const Scene* only = nullptr);

  private:
    friend class Component;
    friend class Transform;
    friend class Scene;
    friend struct Lifecycle;
    GameObject() = default;

    int layer = 0;
    bool activeSelf = true, activeInHierarchy = false;
    unsigned hooks = 0;  // of all components that it has or had
    bool dying = false, asleep = false;
    Scene* scene = nullptr;
    std::vector<Component*> components;
};

// A copy with everything below it. References inside the copied hierarchy point into the copy, others stay as they
// are. The copy is named "…(Clone)"; it is created and enabled inside the call, and started later. original may be a
// component: the result is the same component of the copy.
GameObject* Instantiate(const GameObject* original, Transform* parent = nullptr, bool keepWorld = false);
GameObject* Instantiate(const GameObject* original, Vector3 position, Quaternion rotation = {},
                        Transform* parent = nullptr);
template <class T>
    requires std::derived_from<T, Component>
T* Instantiate(const T* original, Transform* parent = nullptr, bool keepWorld = false);

namespace detail {
GameObject* CopyAsleep(const GameObject* original, Transform* parent);
}

// At the end of the frame, or after some seconds. Until then the object answers as ever.
void Destroy(Object* objectOrComponent, float delay = 0);
// In this call. Its memory stays until the frame ends, so that the caller may be part of it.
void DestroyNow(Object* objectOrComponent);

#include "engine/scene/lookup.h"
