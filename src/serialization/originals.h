#pragma once
#include <map>
#include <memory>
#include <unordered_map>
#include <unordered_set>

#include "engine/scene/game_object.h"

// The unsaved parts of saved things, as content has them: rooms are saved without the components of some classes, and
// without the references to those. Originals are recorded when the scene begins, and last as long as the scene.
class Originals {
  public:
    // A scene object or one of its components, identified by its place in the content: that is the same at every start.
    struct Part {
        Origin object;
        const Type* type = nullptr;  // null: the object itself
        int index = 0;               // among its components of that class

        static Part Of(Object* target, Origin GameObject::*which);
        Object* In(GameObject* owner) const;
    };
    using Parts = std::vector<Part>;
    using Fields = std::vector<const Field*>;

    // A component as content gives it.
    struct ContentComponent {
        ContentComponent(Component* component, Origin GameObject::*which, const Fields& keptFields);

        Part part;
        size_t order;  // among all components of its object
        std::unique_ptr<Component> values;
        std::vector<std::pair<const Field*, Parts>> fields;  // with the targets of their references
    };

    // Throws when something below the saved parts has woken up: it may have changed since content made it.
    explicit Originals(const std::vector<GameObject*>& savedParts);

    // What content gives to the object at its place in the scene, or else to the template's part that it was made from.
    const std::vector<ContentComponent>& ComponentsOf(const GameObject& object);
    GameObject* TemplateOf(Origin origin) const;  // null when it isn't in a template
    // Restores the references between things that were saved in another room than their own and the things at home.
    void RestoreLinks(const std::vector<GameObject*>& restored) const;

    static Fields AllFields(const Type& type);
    // Sets the value's references to parts of the same file to null, and returns where they led.
    static Parts TakeTargets(void* value, const ValueType& type, Origin GameObject::*which, const Origin& owner);

  private:
    // A saved reference from one object to another, which is lost when one of them is saved in another room.
    struct Link {
        Part from;
        const Field* field;
        Part to;
    };
    void KeepComponentsBelow(const GameObject* top, Origin GameObject::*which);
    void KeepLinks(const GameObject* top);

    std::map<Origin, std::vector<ContentComponent>> components;
    std::multimap<Origin, Link> links;
    std::unordered_map<int32_t, std::string> templates;  // names of all templates, by Origin::file
    std::unordered_set<int32_t> readTemplates;
};
