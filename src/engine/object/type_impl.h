#pragma once
// Short templates stand on one line here, and lists in columns:
// clang-format off

// The implementation of type.h. You can describe a class without reading this file.

class Routine;  // scene/routine.h

namespace detail {

inline Type& Changeable(const Type& type) { return const_cast<Type&>(type); }

// What DESCRIBE defines for a class. Only the class's own .cpp contains it; other files refer to it.
struct Described {
    const Type& (*type)();
    const ValueType& (*value)();
    void (*list)(Type&);
};

template <class T>
consteval std::string_view FullName() {
    std::string_view text = __PRETTY_FUNCTION__;  // "… [T = ns::Name]"
    text.remove_prefix(text.find("T = ") + 4);
    return text.substr(0, text.find(']'));
}

// The name without an anonymous namespace. The name of an enclosing class stays: "KTSocket::Setting".
std::string LongName(std::string_view fullName);
std::string ShortName(std::string_view fullName);

template <class T>
struct VectorElement {};
template <class T, class A>
struct VectorElement<std::vector<T, A>> { using type = T; };
template <class T>
struct VectorElement<List<T>> { using type = T; };
template <class T>
concept IsVector = requires { typename VectorElement<T>::type; };
template <class T>
concept IsRef = requires { typename T::Target; } && std::derived_from<T, Ref<typename T::Target>>;
template <class T>
concept IsRecord = requires { T::Described_(); } && !std::derived_from<T, Object>;

// ---- names of enumerations

template <class E>
concept ListsNames = requires(E e) { ListNames_(e); };  // by ENUM

// The name of a value, or "" for a number without a name.
template <auto value>
consteval std::string_view ValueName() {
    std::string_view text = __PRETTY_FUNCTION__;  // "… [value = ns::Ease::InQuad]", or else "… [value = (ns::Ease)25]"
    text.remove_prefix(text.find_last_of(":)") + 1);
    text.remove_suffix(1);
    return text[0] <= '9' ? "" : text;
}

template <class E, int count = 0>
consteval int CountNames() {
    if constexpr (ValueName<E(count)>().empty()) return count;
    else return CountNames<E, count + 1>();
}

template <class E, int... numbers>
EnumValues NamesOf(std::integer_sequence<int, numbers...>) {
    static_assert(sizeof...(numbers) > 0, "no value is 0: list them with ENUM");
    static constexpr std::pair<std::string_view, int64_t> all[] = {{ValueName<E(numbers)>(), numbers}...};
    return all;
}

template <class T>
constexpr std::pair<Kind, const char*> PlainKind() {
    if constexpr (std::same_as<T, bool> || std::same_as<T, Flag>) return {Kind::Bool, "Boolean"};
    else if constexpr (std::same_as<T, uint8_t>) return {Kind::Byte, "Byte"};
    else if constexpr (std::same_as<T, int8_t>) return {Kind::SByte, "SByte"};
    else if constexpr (std::same_as<T, int16_t>) return {Kind::Int16, "Int16"};
    else if constexpr (std::same_as<T, uint16_t>) return {Kind::UInt16, "UInt16"};
    else if constexpr (std::same_as<T, int32_t>) return {Kind::Int32, "Int32"};
    else if constexpr (std::same_as<T, uint32_t>) return {Kind::UInt32, "UInt32"};
    else if constexpr (std::same_as<T, int64_t> || std::same_as<T, long long>) return {Kind::Int64, "Int64"};
    else if constexpr (std::same_as<T, uint64_t> || std::same_as<T, unsigned long long>) return {Kind::UInt64, "UInt64"};
    else if constexpr (std::same_as<T, float>) return {Kind::Single, "Single"};
    else if constexpr (std::same_as<T, double>) return {Kind::Double, "Double"};
    else if constexpr (std::same_as<T, char16_t>) return {Kind::Char, "Char"};
    else if constexpr (std::same_as<T, std::string>) return {Kind::String, "String"};
    else if constexpr (std::same_as<T, Vector2>) return {Kind::Vector2, "Vector2"};
    else if constexpr (std::same_as<T, Vector3>) return {Kind::Vector3, "Vector3"};
    else if constexpr (std::same_as<T, Vector4>) return {Kind::Vector4, "Vector4"};
    else if constexpr (std::same_as<T, Quaternion>) return {Kind::Quaternion, "Quaternion"};
    else if constexpr (std::same_as<T, Color>) return {Kind::Color, "Color"};
    else if constexpr (std::same_as<T, Color32>) return {Kind::Color32, "Color32"};
    else if constexpr (std::same_as<T, Rect>) return {Kind::Rect, "Rect"};
    else if constexpr (std::same_as<T, Bounds>) return {Kind::Bounds, "Bounds"};
    else if constexpr (std::same_as<T, Vector2Int>) return {Kind::Vector2Int, "Vector2Int"};
    else if constexpr (std::same_as<T, Vector3Int>) return {Kind::Vector3Int, "Vector3Int"};
    else if constexpr (requires { T::kKind; }) return {T::kKind, "LayerMask"};  // scene/layers.h
    else return {Kind::Opaque, ""};
}

template <class T>
constexpr ValueOps OpsOf() {
    ValueOps v;
    v.size = sizeof(T);
    if constexpr (std::is_copy_assignable_v<T>)
        v.copy = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
    if constexpr (std::is_swappable_v<T>)
        v.swap = [](void* a, void* b) { std::swap(*static_cast<T*>(a), *static_cast<T*>(b)); };
    if constexpr (std::is_default_constructible_v<T> && std::is_move_assignable_v<T>)
        v.reset = [](void* value) { *static_cast<T*>(value) = T(); };
    if constexpr (std::is_enum_v<T>) {
        v.kind = Kind::Enum;
        v.enumValues = &EnumNames<T>::All;
        v.hasOtherValues = requires(T value) { HasOtherValues_(value); };
    } else if constexpr (IsRef<T>) {
        using Target = typename T::Target;
        v.kind = Kind::Reference;
        v.get = [](const void* ref) -> Object* { return const_cast<Object*>(AsObject(static_cast<const T*>(ref)->get())); };
        v.set = [](void* ref, Object* object) {
            auto* target = dynamic_cast<Target*>(object);
            *static_cast<T*>(ref) = target;
            return target || !object;
        };
    } else if constexpr (IsVector<T>) {
        using E = typename VectorElement<T>::type;
        v.kind = Kind::List;
        v.count = [](const void* list) { return static_cast<const T*>(list)->size(); };
        v.resize = [](void* list, size_t n) {
            static_cast<T*>(list)->clear();
            static_cast<T*>(list)->resize(n);
        };
        static_assert(!std::same_as<E, bool>, "a described list of bool is a List<Flag>");
        v.at = [](void* list, size_t i) -> void* { return &(*static_cast<T*>(list))[i]; };
    } else if constexpr (IsRecord<T>) {
        v.kind = Kind::Record;
    } else {
        v.kind = PlainKind<T>().first;
    }
    return v;
}

template <class T>
inline constexpr ValueOps OpsFor = OpsOf<T>();

// A list of enumerations gets the same keyName as a single value of it.
const ValueType& NewValueType(const ValueOps& ops, std::string_view name, const Type* type, const ValueType* element);
const Type& NewType(std::string_view fullName, size_t size, const Type* base, unsigned hooks, Object* (*make)());

template <class T>
const ValueType& MakeValueType() {
    if constexpr (std::derived_from<T, Object>)
        return ValueTypeOf<bool>();  // never used: objects aren't values
    else if constexpr (std::is_enum_v<T>) return NewValueType(OpsFor<T>, "", nullptr, &ValueTypeOf<std::underlying_type_t<T>>());
    else if constexpr (IsRef<T>) return NewValueType(OpsFor<T>, FullName<typename T::Target>(), &TypeOf<typename T::Target>(), nullptr);
    else if constexpr (IsVector<T>) return NewValueType(OpsFor<T>, "", nullptr, &ValueTypeOf<typename VectorElement<T>::type>());
    else if constexpr (IsRecord<T>) return NewValueType(OpsFor<T>, FullName<T>(), &TypeOf<T>(), nullptr);
    else return NewValueType(OpsFor<T>, PlainKind<T>().second, nullptr, nullptr);
}

template <class T>
const Type& MakeType() {
    const Type* base = nullptr;
    unsigned hooks = 0;
    Object* (*make)() = nullptr;
    if constexpr (std::derived_from<T, Object> && !std::same_as<T, Object>) {
        if constexpr (requires { typename T::Super; }) base = &TypeOf<typename T::Super>();
        if constexpr (requires { T::Hooks_(); }) hooks = T::Hooks_();
        if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>) make = []() -> Object* { return new T; };
    }
    return NewType(FullName<T>(), sizeof(T), base, hooks, make);
}

// The object itself. For an object of the scene, and for a component, also that object and all its components (see
// scene/component.cpp).
List<Object*> RelativesOf(Object* object);

// The first relative of the argument's object that is a T, or null.
template <class T>
T* FindInArgument(const Argument& argument) {
    if (auto* ref = std::get_if<Ref<Object>>(&argument))
        for (auto* relative : RelativesOf(ref->get()))
            if (auto* wanted = dynamic_cast<T*>(relative)) return wanted;
    return nullptr;
}

template <class T>
constexpr bool IsOptional = false;
template <class T>
constexpr bool IsOptional<std::optional<T>> = true;

// Converts the argument of a call by name to the type of the method's parameter. All number types fit each other. A
// method that wants a component also takes the component's object. A std::optional is empty when there is no argument.
template <class P>
std::remove_cvref_t<P> ConvertArgument(const Argument& argument) {
    using V = std::remove_cvref_t<P>;
    if constexpr (IsOptional<V>) {
        if (std::holds_alternative<std::monostate>(argument)) return {};
        return ConvertArgument<typename V::value_type>(argument);
    } else if constexpr (std::is_pointer_v<V>) {
        return FindInArgument<std::remove_pointer_t<V>>(argument);
    } else if constexpr (IsRef<V>) {
        return FindInArgument<typename V::Target>(argument);
    } else if constexpr (std::is_arithmetic_v<V> || std::is_enum_v<V>) {
        return std::visit([](auto& a) {
            if constexpr (std::is_arithmetic_v<std::remove_cvref_t<decltype(a)>>) return V(a);
            else return V();
        }, argument);
    } else if constexpr (std::same_as<V, Argument>) {
        return argument;
    } else if constexpr (std::same_as<V, std::string_view>) {
        auto* text = std::get_if<std::string>(&argument);
        return text ? *text : V();
    } else {
        auto* value = std::get_if<V>(&argument);
        return value ? *value : V();
    }
}

// Starts a routine that a method returned when it was called by name (see scene/component.cpp).
void StartReturned(Object* owner, Routine routine);

template <class C, class B, class R, class... P>
void CallMethod(Object* self, const Argument& argument, R (B::*method)(P...)) {
    static_assert(sizeof...(P) <= 1, "a method called by name takes no or one argument");
    B* target = static_cast<C*>(self);
    if constexpr (std::same_as<R, Routine>) StartReturned(self, (target->*method)(ConvertArgument<P>(argument)...));
    else (target->*method)(ConvertArgument<P>(argument)...);
}

// Calls a function that stands for a method: see METHOD_AS.
template <class C, class... P>
void CallFunction(Object* self, const Argument& argument, void (*function)(C&, P...)) {
    static_assert(sizeof...(P) <= 1, "a method called by name takes no or one argument");
    function(*static_cast<C*>(self), ConvertArgument<P>(argument)...);
}

template <class T>
const Type& OwnType() {
    static const Type& type = MakeType<T>();  // never deleted, because static objects may use it to the end
    return type;
}
template <class T>
const ValueType& OwnValueType() {
    static const ValueType& type = MakeValueType<T>();
    return type;
}
// True when T has a DESCRIBE of its own, not only an inherited one.
template <class T>
concept IsDescribed = requires { T::Described_(); } && std::same_as<typename T::Self, T>;
}  // namespace detail

template <class T>
const Type& TypeOf() {
    if constexpr (detail::IsDescribed<T>) return T::Described_().type();
    else return detail::OwnType<T>();
}

template <class T>
const ValueType& ValueTypeOf() {
    if constexpr (detail::IsRecord<T> && detail::IsDescribed<T>) return T::Described_().value();
    else return detail::OwnValueType<T>();
}

template <class E>
EnumValues EnumNames<E>::All() {
    if constexpr (detail::ListsNames<E>) return ListNames_(E());
    else return detail::NamesOf<E>(std::make_integer_sequence<int, detail::CountNames<E>()>());
}

#define FIELD_(f) type.AddField(#f, __builtin_offsetof(Self, f), ValueTypeOf<decltype(Self::f)>());
#define METHOD_(m)                                                     \
    type.AddMethod(#m, [](Object* self, const Argument& argument) {    \
        detail::CallMethod<Self>(self, argument, &Self::m);            \
    });
#define ENUM_VALUE_(v) {#v, int64_t(v)},

#define CONCAT_2_(a, b) a##b
#define CONCAT_(a, b) CONCAT_2_(a, b)
#define UNIQUE_(name) CONCAT_(name##_, __COUNTER__)

// FOR_EACH_(M, a, b, c) is M(a) M(b) M(c), for up to some 250 arguments.
#define PARENS_ ()
#define EXPAND_(...) EXPAND_3_(EXPAND_3_(EXPAND_3_(EXPAND_3_(__VA_ARGS__))))
#define EXPAND_3_(...) EXPAND_2_(EXPAND_2_(EXPAND_2_(EXPAND_2_(__VA_ARGS__))))
#define EXPAND_2_(...) EXPAND_1_(EXPAND_1_(EXPAND_1_(EXPAND_1_(__VA_ARGS__))))
#define EXPAND_1_(...) __VA_ARGS__
#define FOR_EACH_(macro, ...) __VA_OPT__(EXPAND_(FOR_EACH_STEP_(macro, __VA_ARGS__)))
#define FOR_EACH_STEP_(macro, a, ...) macro(a) __VA_OPT__(FOR_EACH_AGAIN_ PARENS_(macro, __VA_ARGS__))
#define FOR_EACH_AGAIN_() FOR_EACH_STEP_
