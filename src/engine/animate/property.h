#pragma once
#include "engine/scene/game_object.h"

// A value in the scene that is changed by its path. The path names an object below, then a property of this object, or
// a component and its described field. It may end with one of several numbers:
//     "active", "Lid.turn", "Arm/Hand.at.x", "Lamp.SpriteRenderer.sprite", "Lamp.SpriteRenderer.color.a"
// at, turn (around z, if it isn't turn.x), scale and active belong to the object, enabled to every component.
class Property {
  public:
    using Numbers = std::array<float, 4>;

    Property() = default;
    // When the path leads nowhere, the log says once what is wrong, and the property is false.
    Property(GameObject* from, std::string_view path);
    explicit operator bool() const { return object && (place < Place::Enabled || component); }

    const ValueType& GetValueType() const { return *type; }
    int Count() const { return numberCount; }  // how many numbers it is; 0 for texts and references
    bool IsSmooth() const;                     // numbers that can change gradually, unlike bool and int
    Numbers Get() const;
    // The component of a changed field gets OnFieldsRead. Setting the present value does nothing.
    void Set(const Numbers& numbers);
    void Set(const std::string& text);  // a text, or the name of an asset or of an enumeration's value
    void Set(Object* reference);

  private:
    // Both return what is wrong, or "".
    std::string Find(GameObject* from, std::string_view path);
    std::string FindField(std::string_view className, std::string_view name);
    void SetField(const Numbers& numbers);

    enum class Place { Nowhere, At, Turn, Scale, Active, Enabled, Field };
    Place place = Place::Nowhere;
    Ref<GameObject> object;
    Ref<Component> component;
    const ValueType* type = nullptr;
    void* memory = nullptr;
    int firstNumber = 0, numberCount = 0;  // of the value: a path may mean only some
};
