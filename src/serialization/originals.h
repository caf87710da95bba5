#pragma once
#include <map>
#include <memory>
#include <unordered_map>
#include <unordered_set>

#include "engine/scene/game_object.h"

// What content gives of the things that are saved, for rooms are saved without the components of some classes, and
// without what refers to those. It is kept when the scene begins, and as long as that lasts.
class Originals {
  public:
    // A scene object or one of its components, told by where it comes from: it has that in every start.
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
    struct Given {
        Given(Component* component, Origin GameObject::*which, const Fields& given);

        Part part;
        size_t order;  // among all components of its object
        std::unique_ptr<Component> values;
        std::vector<std::pair<const Field*, Parts>> fields;  // and where their references lead
    };

    // Throws when something below the saved parts has woken up: it may have changed since content made it.
    explicit Originals(const std::vector<GameObject*>& savedParts);

    // Of the object itself, or else of the part of a template that it was made from.
    const std::vector<Given>& Of(const GameObject& object);
    GameObject* TemplateOf(Origin origin) const;  // null when it is none's
    // Who stands in another room than its own, and those that it belongs to, find each other again.
    void Relink(const std::vector<GameObject*>& restored) const;

    static Fields AllFields(const Type& type);
    // Takes the references to parts of the same file out of the value, and answers which they were.
    static Parts TakeTargets(void* value, const ValueType& type, Origin GameObject::*which, const Origin& of);

  private:
    // A saved reference from one object to another, which is lost when one of them is saved in another room.
    struct Link {
        Part from;
        const Field* field;
        Part to;
    };
    void KeepBelow(const GameObject* top, Origin GameObject::*which);
    void KeepLinks(const GameObject* top);

    std::map<Origin, std::vector<Given>> all;
    std::multimap<Origin, Link> links;
    std::unordered_map<int32_t, std::string> templates;  // their names
    std::unordered_set<int32_t> readTemplates;
};
