#pragma once
// Short templates stand on one line here, and lists in columns:
// clang-format off

#include "engine/scene/origin.h"
#include "engine/scene/transform.h"

// An object of the scene: a name, a place (its Transform, always there) and the components that make it something.
class GameObject final : public Object {
  public:
    std::string name;
    std::string tag = "Untagged";
    Transform* transform = nullptr;
    std::string Path() const;  // "Home/Table/Plate"

    bool ActiveSelf() const { return activeSelf; }
    bool ActiveInHierarchy() const { return activeInHierarchy; }
    void SetActive(bool active);
    int Layer() const { return layer; }
    void SetLayer(int layer);

    // ---- making objects; Instantiate and Destroy are below

    // In the active scene, below parent if there is one.
    static GameObject* Create(std::string name, Transform* parent = nullptr);
    // For building an object in several steps: no hook runs in it, or in what is below it, before WakeUp.
    static GameObject* CreateAsleep(std::string name, Transform* parent = nullptr);
    void WakeUp() { WakeUp({this}); }
    static void WakeUp(const List<GameObject*>& objects);  // all get Awake before the first gets OnEnable

    // ---- components

    template <class T> T* Add() { return static_cast<T*>(Add(TypeOf<T>())); }
    // First adds the components that the class needs. A subclass of Transform replaces the object's transform.
    Component* Add(const Type& type);
    const List<Component*>& Components() const { return components; }

    // These find components by class, base or interface. An object's own components come first, then those of its
    // children.
    template <class T> Ref<T> Get() const;
    Maybe<Component> Get(const Type& type) const;  // for a class that is known only at run time
    template <class T> List<T*> GetAll() const;
    template <class T> Ref<T> Own(Inactive = Inactive::Skip) const;  // without things that were put into or onto it
    template <class T> List<T*> AllOwn(Inactive = Inactive::Skip) const;
    template <class T> Ref<T> Within(Inactive = Inactive::Skip) const;  // itself, then its own parts, then the rest
    template <class T> List<T*> AllWithin(Inactive = Inactive::Skip) const;
    template <class T> Ref<T> Above(Inactive = Inactive::Include) const;  // the object itself first
    template <class T> List<T*> AllAbove(Inactive = Inactive::Include) const;
    // Calls visit(T*) for one after the other. True, and it stops, as soon as a call returns true. It makes no list, so
    // it is faster than AllWithin.
    enum class Separate { Include, Skip };  // Skip: without things that were put into or onto the object
    template <class T, class F> bool AnyWithin(Inactive inactive, F&& visit, Separate = Separate::Include) const;

    // Calls the method in all components that have it (see METHODS). The log says so when none has it.
    void SendMessage(std::string_view method, const Argument& argument = {});
    // The same without a word in the log. False when no component has the method.
    bool TrySendMessage(std::string_view method, const Argument& argument = {});

    // ---- finding objects in the loaded scenes

    static Maybe<GameObject> Find(std::string_view path);  // the first active one of that name or path, or null
    template <class T> static Ref<T> FindAny(Inactive = Inactive::Skip);
    template <class T> static List<T*> FindAll(Inactive = Inactive::Skip, const Scene* only = nullptr);

    // ---- its scene, and its place in the content

    Scene* GetScene() const { return scene; }
    void MoveToScene(Scene* scene);  // it becomes a root there
    // True for a template and all its parts. A template never wakes up; copy it with Instantiate.
    bool IsTemplate() const;
    Origin sceneOrigin;                                      // its place in the scene's content
    Origin templateOrigin;                                   // its place in the template that it was copied from
    bool HasOriginalParent() const;                          // its parent is the one from the content
    bool IsOriginalParentOf(const GameObject& thing) const;  // whether content places thing directly below this object

    // Rooms are saved without an object, and all below it, when its hideFlags contain all of these bits. Saved rooms
    // hold the flags of other objects, so the bits can't change.
    static constexpr int DontSave = 52;
    int hideFlags = 0;
    bool IsSaved() const { return (hideFlags & DontSave) != DontSave; }

    // ---- only the engine needs the rest

    using Self = GameObject;
    using Super = Object;
    const Type& GetType() const override { return TypeOf<GameObject>(); }
    const std::string& GetName() const override { return name; }
    std::string Describe() const override { return Path(); }
    bool isStatic = false;  // only kept for saved rooms
    bool HasHook(Hook hook) const { return componentHooks & hook; }  // whether one of its components gets that call
    void MoveLastComponentTo(size_t index);                          // the order counts, because Get finds the first

  private:
    friend class Component;
    friend class Transform;
    friend class Scene;
    friend struct Lifecycle;
    GameObject() = default;
    void SetSceneOfAll(Scene* scene);  // of itself and of everything below

    int layer = 0;
    bool activeSelf = true, activeInHierarchy = false;
    unsigned componentHooks = 0;  // Hook bits of all components that it has or had
    bool isEnding = false;        // it is being destroyed
    bool isAsleep = false;        // between CreateAsleep and WakeUp
    Scene* scene = nullptr;
    List<Component*> components;
};

// Copies an object and everything below it. References inside the copied hierarchy point into the copy, others stay as
// they are. The copy is named "…(Clone)". Awake and OnEnable run inside the call, Start later. When original is a
// component, the result is the same component of the copy.
GameObject* Instantiate(const GameObject* original, Transform* parent = nullptr);
GameObject* Instantiate(const GameObject* original, Vector3 position, Quaternion rotation = {},
                        Transform* parent = nullptr);
template <class T>
    requires std::derived_from<T, Component>
T* Instantiate(const T* original, Transform* parent = nullptr);

// Destroys at the end of the frame, or some seconds later. Until then the object works as usual.
void Destroy(Object* objectOrComponent, float delay = 0);
// Destroys inside the call. The memory stays until the frame ends, so that an object can destroy itself.
void DestroyNow(Object* objectOrComponent);

namespace detail {
GameObject* CopyAsleep(const GameObject* original, Transform* parent);
}

#include "engine/scene/lookup.h"
