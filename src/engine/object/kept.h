#pragma once
#include "engine/object/type.h"

// Fields that saved rooms hold though nothing needs them any more. They stand in no class, but in its description
// alone, and are read, copied and written as ever:
//
//     DESCRIBE_WITH_KEPT(KTCDoorbell, ring, KEPT(float, delay, 0.5f), KEPT(Ref<AudioClip>, echo));
//
// The value behind the name is that of a new object. Nothing may be derived from such a class.
#define KEPT(FieldType, ...) (FieldType, __VA_ARGS__)

#define DESCRIBE_WITH_KEPT(Class, ...)                                                                            \
    struct Class##WithKept : Class {                                                                              \
        FOR_EACH_(KEPT_MEMBER_, __VA_ARGS__)                                                                      \
    };                                                                                                            \
    const detail::Described& Class::Described_() {                                                                \
        static constexpr detail::Described described = {&detail::OwnType<Class>, &detail::OwnValueType<Class>,    \
                                                        [](::Type& type) {                                        \
                                                            using WithKept = Class##WithKept;                     \
                                                            FOR_EACH_(KEPT_FIELD_, __VA_ARGS__)                   \
                                                            type.make = []() -> Object* { return new WithKept; }; \
                                                            KeepingTypes().push_back(&type);                      \
                                                        }};                                                       \
        return described;                                                                                         \
    }                                                                                                             \
    [[maybe_unused]] static const Description UNIQUE_(description) =                                              \
        Description(TypeOf<Class>(), Class::Described_().list)

inline std::vector<const Type*>& KeepingTypes() {  // for the test that nothing is derived from them
    static std::vector<const Type*> types;
    return types;
}

// Whether a field of the list is a KEPT one, which is in parentheses: 1 or 0.
#define IS_KEPT_(field) IS_KEPT_2_(IS_KEPT_MARK_ field)
#define IS_KEPT_2_(...) IS_KEPT_3_(__VA_ARGS__, 0, )
#define IS_KEPT_3_(a, b, ...) b
#define IS_KEPT_MARK_(...) , 1

#define KEPT_MEMBER_(field) CONCAT_(KEPT_MEMBER_, IS_KEPT_(field))(field)
#define KEPT_MEMBER_0(field)
#define KEPT_MEMBER_1(field) KEPT_MEMBER_2_ field
#define KEPT_MEMBER_2_(FieldType, name, ...) FieldType name = FieldType(__VA_ARGS__);
#define KEPT_FIELD_(field) CONCAT_(KEPT_FIELD_, IS_KEPT_(field))(field)
#define KEPT_FIELD_0(field) FIELD_(field)
#define KEPT_FIELD_1(field) KEPT_FIELD_2_ field
#define KEPT_FIELD_2_(FieldType, name, ...) \
    type.AddField(#name, __builtin_offsetof(WithKept, name), ValueTypeOf<FieldType>());
