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
    struct Target {
        Origin object;
        const Type* type = nullptr;  // null: the object itself
        int indexInClass = 0;

        static Target Of(Object* objectOrComponent, OriginMember originMember);
        Object* In(GameObject* owner) const;
    };
    using Targets = List<Target>;
    using Fields = List<const Field*>;

    // A component as content gives it.
    struct ContentComponent {
        ContentComponent(Component* component, OriginMember originMember, const Fields& keptFields);

        Target target;  // the component that gets the values
        size_t indexInObject;
        std::unique_ptr<Component> values;
        List<std::pair<const Field*, Targets>> fields;  // with the targets of their references
    };

    // Throws when something below the saved parts has woken up: it may have changed since content made it.
    explicit Originals(const List<GameObject*>& savedParts);

    // What content gives to the object at its place in the scene, or else to the template's part that it was made from.
    const List<ContentComponent>& ComponentsOf(const GameObject& object);
    GameObject* TemplateOf(Origin origin) const;  // null when it isn't in a template
    // Restores the references between things that were saved in another room than their own and the things at home.
    void RestoreLinks(const List<GameObject*>& restored) const;

    static Fields AllFields(const Type& type);
    // Sets the value's references to parts of the same file to null, and returns where they led.
    static Targets TakeTargets(void* value, const ValueType& type, OriginMember originMember, const Origin& owner);

  private:
    // A saved reference from one object to another, which is lost when one of them is saved in another room.
    struct Link {
        Target from;
        const Field* field;
        Target to;
    };
    void KeepComponentsBelow(const GameObject* top, OriginMember originMember);
    void KeepLinks(const GameObject* top);

    std::map<Origin, List<ContentComponent>> components;
    std::multimap<Origin, Link> links;
    std::unordered_map<int32_t, std::string> templates;  // names of all templates, by Origin::file
    std::unordered_set<int32_t> readTemplates;
};
