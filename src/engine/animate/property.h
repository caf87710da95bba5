#pragma once
#include "engine/scene/game_object.h"

// A value of the scene that is changed by name. The path leads from an object to one below it, then to one of the
// object's own properties or to a described field of a component; numbers may be taken singly:
//     "active", "Lid.turn", "Arm/Hand.at.x", "Lamp.SpriteRenderer.sprite", "Lamp.SpriteRenderer.color.a"
// at, turn (about z unless it says turn.x), scale and active are the object's, enabled is any component's.
class Property {
  public:
    using Numbers = std::array<float, 4>;

    Property() = default;
    // Says in the log, once, what is wrong with a path that leads nowhere; then the property is false.
    Property(GameObject* from, std::string_view path);
    explicit operator bool() const { return object && (place < Place::Enabled || component); }

    const ValueType& GetValueType() const { return *type; }
    int Count() const { return count; }  // how many numbers it is; 0 for texts and references
    bool IsSmooth() const;               // numbers with something in between
    Numbers Get() const;
    // The component hears of it as it does of fields that content sets. Setting what is there already does nothing.
    void Set(const Numbers& numbers);
    void Set(const std::string& text);  // a text, or the name of an asset or of an enumeration's value
    void Set(Object* reference);

  private:
    void Written() const { component->OnFieldsRead(); }
    std::string Find(GameObject* from, std::string_view path);  // what is wrong, or ""

    enum class Place { Nowhere, At, Turn, Scale, Active, Enabled, Field };
    Place place = Place::Nowhere;
    Ref<GameObject> object;
    Ref<Component> component;
    const ValueType* type = nullptr;
    void* memory = nullptr;
    int first = 0, count = 0;  // which of the numbers
};
