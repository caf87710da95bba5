#pragma once
// Short templates stand on one line here, and lists in columns:
// clang-format off

#include <cstddef>
#include <functional>
#include <initializer_list>
#include <optional>
#include <set>
#include <span>
#include <variant>

#include "engine/math/vector.h"
#include "engine/object/event.h"
#include "engine/object/object.h"

// What the program knows about its classes at run time. Each class is described once, in its .cpp, by
//
//     DESCRIBE(KTCVolcano, sound, cooldownTime, eruption);
//     METHODS(KTCVolcano, Erupt, Cool);
//
// This is enough to load its objects from content, to copy and save them, and to find the class by its name.

// ---- values of fields

enum class Kind : uint8_t {
    Bool,
    Byte,
    SByte,
    Int16,
    UInt16,
    Int32,
    UInt32,
    Int64,
    UInt64,
    Single,
    Double,
    Char,
    String,
    Enum,  // ValueType::element is its integer type
    Vector2,
    Vector3,
    Vector4,
    Quaternion,
    Color,
    Color32,
    Rect,
    Bounds,
    Vector2Int,
    Vector3Int,
    LayerMask,
    Reference,  // a Ref to an Object
    Record,     // a described struct, held by value
    List,       // a std::vector
    Opaque,     // copied with its owner, but neither loaded nor saved
};

// A bool in a described list, because the elements of a std::vector<bool> have no address.
struct Flag {
    bool on = false;
    Flag(bool on = false) : on(on) {}
    operator bool() const { return on; }
};

// How to copy, reset and look into a value when only its address and its ValueType are known.
struct ValueOps {
    Kind kind = Kind::Opaque;
    size_t size = 0;
    std::span<const std::pair<std::string_view, int64_t>> (*enumValues)() = nullptr;
    bool hasOtherValues = false;  // an Enum may also have numbers without a name
    void (*copy)(void* to, const void* from) = nullptr;
    void (*swap)(void* a, void* b) = nullptr;
    void (*reset)(void* value) = nullptr;  // to the value of the type's default constructor
    // Reference
    Object* (*get)(const void* ref) = nullptr;
    bool (*set)(void* ref, Object* object) = nullptr;  // false when object has a wrong class: ref is null then
    // List
    size_t (*count)(const void* list) = nullptr;
    void (*resize)(void* list, size_t count) = nullptr;  // also resets the elements that it had
    void* (*at)(void* list, size_t index) = nullptr;
};

// Describes a C++ type that fields have. There is one ValueType for each type.
struct ValueType : ValueOps {
    std::string keyName;                 // the type's name, a part of the hash in Field::key
    const Type* type = nullptr;          // the class of a Reference or Record, else null
    const ValueType* element = nullptr;  // the type of a List's elements, or an Enum's integer

    // False for an Enum whose number has no name, but should have one, because scripts look into their tables with it.
    bool IsKnown(const void* value) const;
    // Calls set, which changes the value. When it isn't known then, the old one comes back, and the answer is false.
    template <class F>
    bool SetKnown(void* value, F&& set) const {
        int64_t before = 0;  // no Enum is larger
        if (kind == Kind::Enum) std::memcpy(&before, value, size);
        set();
        if (IsKnown(value) || std::memcmp(value, &before, size) == 0) return true;
        std::memcpy(value, &before, size);
        return false;
    }
};

template <class T>
const ValueType& ValueTypeOf();

// The names of an enumeration's values, for content and messages. They are known if the values are 0, 1, 2 … For other
// values, write ENUM(WrapMode, Default, Once, Loop, PingPong, ClampForever) after the enumeration, in the same file and
// namespace.
using EnumValues = std::span<const std::pair<std::string_view, int64_t>>;
template <class E>
struct EnumNames { static EnumValues All(); };
template <class E>
std::string_view NameOf(E value) {
    for (auto& [name, number] : EnumNames<E>::All())
        { if (number == int64_t(value)) return name; }
    return "";
}

// ---- descriptions

struct Field {
    std::string name;
    size_t offset;
    const ValueType* value;
    int32_t key = 0;         // identifies the field in saved rooms: a hash of its name and type, or set by Key()
    bool isPrivate = false;  // saved rooms hold the private fields of base classes last
    bool saved = true;       // false: content sets it, but rooms don't save it

    void* In(void* owner) const { return static_cast<char*>(owner) + offset; }
    const void* In(const void* owner) const { return static_cast<const char*>(owner) + offset; }
};

// The possible arguments of a method that is called by its name.
using Argument = std::variant<std::monostate, bool, int, float, std::string, Vector3, Color, Ref<Object>>;

struct Method {
    std::string name;
    void (*call)(Object* self, const Argument& argument);
};

class Type {
  public:
    std::string name;         // "KTSocket", "KTSocket::Setting"
    std::vector<std::string> oldNames;
    const Type* base = nullptr;
    size_t size = 0;
    Object* (*make)() = nullptr;    // null for abstract classes and records
    unsigned hooks = 0;             // Hook bits (scene/component.h): which calls it overrides
    int order = 0;                  // lower runs earlier: in Awake, OnEnable, Start and the hooks of every frame
    bool saved = true;              // false: rooms are saved without its objects and the fields that refer to one
    std::vector<Field> fields;      // of this class alone, in the order of DESCRIBE
    std::vector<Method> methods;
    std::vector<std::string> ignoredSettings;  // content may have them, and they change nothing
    std::vector<const Type*> neededComponents;  // an object gets these components first
    const char* whyNotInContent = "";  // why content needn't use the class, "" if it must
    // When content was edited, a played town mostly keeps the values that play has changed. With contentWins it takes
    // the new ones. keepPlayed makes a mixture: it sets the played value to the edited one, except for some parts.
    bool contentWins = false;
    void (*keepPlayed)(void* played, const void* edited) = nullptr;
    const Type* namesake = nullptr; // another class of the same name, which content can't reach
    std::string source;             // the place of its DESCRIBE: "src/core/objects/pool.cpp:12"

    void AddField(const char* name, size_t offset, const ValueType& value);
    void AddMethod(const char* name, void (*call)(Object* self, const Argument& argument));

    bool Is(const Type& ancestor) const;  // this class itself, or one of its bases
    // These look at the class's own members first, then at those of its bases, the nearest first.
    const Field* FindField(std::string_view name) const;
    bool Ignores(std::string_view setting) const;
    const Method* FindMethod(std::string_view name) const;
    void EachField(const std::function<void(const Field&)>& visit) const;  // those of the bases first

    static const Type* Find(std::string_view name);  // also by an old name
    static std::vector<const Type*> All();
    // Components that content may have, though they do nothing: see WITHOUT_EFFECT.
    static std::set<std::string, std::less<>>& NamesWithoutEffect();
    static std::vector<std::string> Names();  // of all described classes
};

// Calls visit(void* reference, const ValueType&) for all references in a value, in a fixed order.
template <class F>
void EachReference(void* value, const ValueType& type, F&& visit) {
    if (type.kind == Kind::Reference) {
        visit(value, type);
    } else if (type.kind == Kind::Record) {
        type.type->EachField([&](const Field& field) { EachReference(field.In(value), *field.value, visit); });
    } else if (type.kind == Kind::List && type.element->type) {  // a list of references or records
        for (size_t i = 0, n = type.count(value); i < n; ++i) EachReference(type.at(value, i), *type.element, visit);
    }
}

// The end of a message about a wrong name: "; did you mean Cup?", or "" when none of the names is near.
std::string DidYouMean(std::string_view wrong, const std::vector<std::string>& names);

// The hash in saved files, so it can never change: h = 23, then h * 31 + each UTF-16 unit, in 32 bits.
int32_t Hash(std::string_view utf8);

// Options that follow a DESCRIBE: DESCRIBE(KTCar, speed, driver).Order(-5).ContentOnly({"speed"});
class Description {
  public:
    Description(const Type& type, void (*list)(Type&), const char* file = __builtin_FILE(),
                int line = __builtin_LINE());
    Description& Order(int order);
    Description& NotSaved();                                             // leaves out its objects and references to them
    Description& NotInContent(const char* why);                          // content needn't use it; a test checks all others
    Description& Formerly(const char* name);                             // an old name, still used in rooms and content
    Description& Ignores(std::initializer_list<const char*> names);      // settings of content that change nothing
    Description& ContentOnly(std::initializer_list<const char*> names);  // fields that rooms don't save
    Description& ContentWins();                                          // see Type::contentWins
    Description& KeepPlayed(void (*keep)(void* played, const void* edited));
    Description& Private(std::initializer_list<const char*> names);
    Description& Key(const char* name, int32_t key);
    Description& SavedPrefix(std::string_view prefix);  // SavedPrefix("m_"): rooms know "text" as "m_Text"
    template <class... T>
    Description& Needs() {
        type.neededComponents.insert(type.neededComponents.end(), {&TypeOf<T>()...});
        return *this;
    }

  private:
    Field& FieldNamed(const char* name);
    Type& type;
};

#include "engine/object/type_impl.h"

#define USUAL_VALUES_(EXTERN)                                         \
    EXTERN template const ValueType& ValueTypeOf<bool>();             \
    EXTERN template const ValueType& ValueTypeOf<int>();              \
    EXTERN template const ValueType& ValueTypeOf<float>();            \
    EXTERN template const ValueType& ValueTypeOf<std::string>();      \
    EXTERN template const ValueType& ValueTypeOf<Vector2>();          \
    EXTERN template const ValueType& ValueTypeOf<Vector3>();          \
    EXTERN template const ValueType& ValueTypeOf<Color>();            \
    EXTERN template const ValueType& ValueTypeOf<List<int>>();        \
    EXTERN template const ValueType& ValueTypeOf<List<float>>();      \
    EXTERN template const ValueType& ValueTypeOf<List<std::string>>();
USUAL_VALUES_(extern)

// A described class begins with COMPONENT(KTCar, KTBehaviour) (see scene/component.h) or ASSET(Sprite, Asset). A plain
// struct for fields of other classes begins with RECORD(KTIdentifierHolder). The members after it are public.
#define TYPE_BODY_(Class, Base)                                             \
  public:                                                                   \
    using Self = Class;                                                     \
    using Super = Base;                                                     \
    const ::Type& GetType() const override { return Described_().type(); } \
    static const detail::Described& Described_();                           \
    static void ListMethods_(::Type&);

#define ASSET(Class, Base) TYPE_BODY_(Class, Base)
#define RECORD(Class)   \
    using Self = Class; \
    static const detail::Described& Described_();

// Lists the fields that content can set, and that are copied and saved. A base may leave the list empty. Then each
// subclass lists the base's fields in its own DESCRIBE: only those that it uses, in the order that saved rooms have.
#define DESCRIBE(Class, ...)                                                                       \
    const detail::Described& Class::Described_() {                                                 \
        static constexpr detail::Described described = {                                           \
            &detail::OwnType<Class>, &detail::OwnValueType<Class>,                                 \
            []([[maybe_unused]] ::Type& type) { FOR_EACH_(FIELD_, __VA_ARGS__) }};                 \
        return described;                                                                          \
    }                                                                                              \
    [[maybe_unused]] static const Description UNIQUE_(description) =                               \
        Description(TypeOf<Class>(), Class::Described_().list)

// Methods that content, animations, tweens and state machines call by name, with no or one argument.
#define METHODS(Class, ...)                                                    \
    void Class::ListMethods_(::Type& type) { FOR_EACH_(METHOD_, __VA_ARGS__) } \
    [[maybe_unused]] static const bool UNIQUE_(methods) =                      \
        (Class::ListMethods_(detail::Changeable(TypeOf<Class>())), true)

// The same for one method that has overloads, or more arguments than content can pass. A function calls it:
//     METHOD_AS(KTSocket, Receive, [](KTSocket& socket, KTDraggableObject* thing) { socket.Receive(thing); });
#define METHOD_AS(Class, name, ...)                                                                          \
    [[maybe_unused]] static const bool UNIQUE_(method) = [] {                                                \
        detail::Changeable(TypeOf<Class>()).AddMethod(#name, [](::Object* self, const ::Argument& argument) { \
            detail::CallFunction(self, argument, +__VA_ARGS__);                                              \
        });                                                                                                  \
        return true;                                                                                         \
    }()

// Components that content may have, though they do nothing: WITHOUT_EFFECT(KTCPager, KTCBell). Without this line the log
// would say that they don't exist.
#define WITHOUT_EFFECT(...)                                          \
    [[maybe_unused]] static const bool UNIQUE_(withoutEffect) = [] { \
        FOR_EACH_(WITHOUT_EFFECT_, __VA_ARGS__)                      \
        return true;                                                 \
    }()
#define WITHOUT_EFFECT_(Class) ::Type::NamesWithoutEffect().insert(#Class);

#define ENUM(E, ...)                                                                                     \
    [[maybe_unused]] inline EnumValues ListNames_(E) {                                                   \
        using enum E;                                                                                    \
        static const std::pair<std::string_view, int64_t> all[] = {FOR_EACH_(ENUM_VALUE_, __VA_ARGS__)}; \
        return all;                                                                                      \
    }                                                                                                    \
    static_assert(detail::ListsNames<E>, "ENUM stands in the namespace of its enumeration");

// Lets an enumeration have numbers without a name, too, as several bits together. Others keep their value when content or
// a saved room has an unknown number.
#define OPEN_ENUM(E) [[maybe_unused]] inline void HasOtherValues_(E) {}
