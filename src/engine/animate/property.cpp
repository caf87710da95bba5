/*
 * Finds a value in the scene by its path, then reads and writes it as up to four numbers, a text
 * or a reference. The constructor lets Find take the path apart from its end, and FindField look
 * up a component's field; together they set place, type, memory and the range of numbers. Get and
 * Set choose by place between calls to the object and direct access to the field's memory. A
 * failed search can leave some of these members set, so test the property with operator bool
 * before using it.
 */
#include "engine/animate/property.h"

#include "engine/scene/asset.h"

namespace {

// 0 stands for types that aren't made of numbers, such as texts and references. Set(Numbers) then
// returns at once, and IsSmooth is false.
int CountOf(const ValueType& type) {
    switch (type.kind) {
        case Kind::Bool:
        case Kind::Byte:
        case Kind::Int32:
        case Kind::Single:
        case Kind::Enum: return 1;
        case Kind::Vector2: return 2;
        case Kind::Vector3: return 3;
        case Kind::Vector4:
        case Kind::Rect:
        case Kind::Color: return 4;
        default: return 0;
    }
}

// An enumeration is read and written as the integer type that it is stored in.
const ValueType& NumberOf(const ValueType& type) { return type.kind == Kind::Enum ? *type.element : type; }

// "color.a" is one of the four numbers of "color".
int Coordinate(std::string_view name) {
    // The names stand in two groups of four, so the remainder gives the same index for both: "a"
    // is found at 7, and 7 % 4 is 3, like "w".
    if (name.size() != 1) return -1;
    size_t place = std::string_view("xyzwrgba").find(name[0]);
    return place == std::string_view::npos ? -1 : int(place % 4);
}

}  // namespace

Property::Property(GameObject* from, std::string_view path) {
    auto wrong = Find(from, path);
    if (wrong.empty()) return;
    LogErrorOnce(from->Path() + " can't find " + std::string(path) + ": " + wrong);
    // Find may have set the object before it failed; without it, operator bool is false.
    object = nullptr;
}

// Removes the last name from a path of names with dots between them, and returns it.
static std::string_view TakeLastName(std::string_view& path) {
    // Without a dot, npos + 1 wraps around to 0, so the whole path is the name and nothing is left
    // of it.
    size_t dot = path.rfind('.');
    auto name = path.substr(dot + 1);
    path = dot == path.npos ? std::string_view() : path.substr(0, dot);
    return name;
}

// Takes "Lamp.SpriteRenderer.color.a" apart from the right: "a" is coordinate 3, "color" the name,
// "SpriteRenderer" the class, and "Lamp" the object's path.
std::string Property::Find(GameObject* from, std::string_view path) {
    auto name = TakeLastName(path);
    // A name right behind a class is a field, even if it is a single letter like "x". Only
    // otherwise can it be a coordinate.
    bool isBehindClass = path.empty() || Type::Find(path.substr(path.rfind('.') + 1));
    int coordinate = isBehindClass ? -1 : Coordinate(name);
    if (coordinate >= 0) name = TakeLastName(path);

    for (auto [ownName, ownPlace] : {std::pair("at", Place::At), {"turn", Place::Turn}, {"scale", Place::Scale}}) {
        if (name != ownName) continue;
        place = ownPlace;
        type = &ValueTypeOf<Vector3>();
    }
    // So a track of "Lid.turn" needs one number per key, and x and y keep their values.
    if (place == Place::Turn && coordinate < 0) coordinate = 2;  // around z
    if (name == "active") {
        place = Place::Active;
        type = &ValueTypeOf<bool>();
    }
    auto className = place == Place::Nowhere ? TakeLastName(path) : "";
    // What is left of the path leads to the object; if nothing is left, it is the one where the
    // search began.
    auto* transform = path.empty() ? from->transform : from->transform->FindChild(path).get();
    if (!transform) return "there is nothing at " + std::string(path) + " below it";
    // FindField looks for the component on this object, so it must be set first.
    object = transform->gameObject;
    auto problem = place == Place::Nowhere ? FindField(className, name) : "";
    if (!problem.empty()) return problem;
    numberCount = CountOf(*type);
    if (coordinate < 0) return "";
    // Also catches coordinates of texts and references, whose count is 0.
    if (coordinate >= numberCount) return std::string(name) + " has no such part";
    firstNumber = coordinate;
    numberCount = 1;
    return "";
}

std::string Property::FindField(std::string_view className, std::string_view name) {
    auto* owner = Type::Find(className);
    if (!owner) return "there is no component " + std::string(className);
    component = object->Get(*owner);
    if (!component) return object->name + " has no " + owner->name;
    // Handled before the described fields and through the component's own methods, so memory stays
    // null.
    if (name == "enabled") {
        place = Place::Enabled;
        type = &ValueTypeOf<bool>();
        return "";
    }
    // Asks the component itself for its type, not the class in the path, so fields of a derived
    // class are found too.
    auto* field = component->GetType().FindField(name);
    if (!field) return owner->name + " has no field " + std::string(name);
    place = Place::Field;
    type = field->value;
    // Points into the component, so it is of use only while that exists.
    memory = field->In(component.get());
    return "";
}

bool Property::IsSmooth() const {
    return numberCount && type->kind != Kind::Bool && type->kind != Kind::Enum && type->kind != Kind::Int32 &&
           type->kind != Kind::Byte;
}

Property::Numbers Property::Get() const {
    Numbers allNumbers{};
    auto put = [&](Vector3 v) { allNumbers = {v.x, v.y, v.z, 0}; };
    switch (place) {
        case Place::At: put(object->transform->LocalPosition()); break;
        case Place::Turn: put(object->transform->LocalEuler()); break;
        case Place::Scale: put(object->transform->LocalScale()); break;
        case Place::Active: allNumbers[0] = object->ActiveSelf(); break;
        case Place::Enabled: allNumbers[0] = component->Enabled(); break;
        case Place::Field:
            switch (NumberOf(*type).kind) {
                case Kind::Bool: allNumbers[0] = *static_cast<bool*>(memory); break;
                case Kind::Byte: allNumbers[0] = *static_cast<uint8_t*>(memory); break;
                case Kind::Int32: allNumbers[0] = float(*static_cast<int32_t*>(memory)); break;
                // Copies the whole value, not just the chosen part, because firstNumber is applied
                // further below.
                default: std::memcpy(allNumbers.data(), memory, CountOf(*type) * sizeof(float));
            }
            break;
        case Place::Nowhere: break;
    }
    Numbers numbers{};
    // The chosen part moves to the front: for "color.a" the fourth number becomes numbers[0]. Set
    // expects the same order.
    std::copy_n(allNumbers.begin() + firstNumber, numberCount, numbers.begin());
    return numbers;
}

void Property::Set(const Numbers& numbers) {
    if (!numberCount) return;
    Numbers present = Get();
    if (std::equal(present.begin(), present.begin() + numberCount, numbers.begin())) return;
    auto* transform = object->transform;
    // Coordinates that the property leaves out stay as they are.
    auto change = [&](Vector3 v) {
        float coordinates[3] = {v.x, v.y, v.z};
        // With a turn of 10, 20, 30 and the single number 40 for z, the result is 10, 20, 40.
        std::copy_n(numbers.begin(), numberCount, coordinates + firstNumber);
        return Vector3(coordinates[0], coordinates[1], coordinates[2]);
    };
    switch (place) {
        case Place::At: transform->SetLocalPosition(change(transform->LocalPosition())); break;
        case Place::Scale: transform->SetLocalScale(change(transform->LocalScale())); break;
        case Place::Turn: transform->SetLocalEuler(change(transform->LocalEuler())); break;
        case Place::Active: object->SetActive(numbers[0] != 0); break;
        case Place::Enabled: component->SetEnabled(numbers[0] != 0); break;
        case Place::Field: SetField(numbers); break;
        case Place::Nowhere: break;
    }
}

void Property::SetField(const Numbers& numbers) {
    // The write is passed as a function, and the result tells whether the type knows the value. If
    // not, the component gets no OnFieldsRead.
    bool isKnown = type->SetKnown(memory, [&] {
        switch (NumberOf(*type).kind) {
            case Kind::Bool: *static_cast<bool*>(memory) = numbers[0] != 0; break;
            case Kind::Byte: *static_cast<uint8_t*>(memory) = uint8_t(std::lround(numbers[0])); break;
            case Kind::Int32: *static_cast<int32_t*>(memory) = int32_t(std::lround(numbers[0])); break;
            default:
                std::memcpy(static_cast<float*>(memory) + firstNumber, numbers.data(), numberCount * sizeof(float));
        }
    });
    if (isKnown)
        component->OnFieldsRead();
    else
        LogErrorOnce(component->Describe() + " knows no value " + std::to_string(std::lround(numbers[0])));
}

void Property::Set(const std::string& text) {
    if (type->kind == Kind::Reference && type->type->Is(TypeOf<Asset>())) {
        Set(Assets::Load(*type->type, text).get());
        return;
    }
    if (type->kind == Kind::Enum && type->enumValues) {
        for (auto& [name, number] : type->enumValues()) {
            if (name == text) {
                // Goes on as a number, so the comparison with the present value and the call of
                // OnFieldsRead are shared with the other way.
                Set(Numbers{float(number)});
                return;
            }
        }
    } else if (type->kind == Kind::String) {
        auto& value = *static_cast<std::string*>(memory);
        if (value == text) return;
        value = text;
        component->OnFieldsRead();
        return;
    }
    LogErrorOnce(object->Path() + " has no use for the text " + text);
}

void Property::Set(Object* reference) {
    // Other kinds are ignored without a message. The type's own get and set are used because the
    // memory holds a reference of a type unknown here.
    if (type->kind != Kind::Reference || type->get(memory) == reference) return;
    type->set(memory, reference);
    component->OnFieldsRead();
}
