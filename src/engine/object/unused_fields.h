#pragma once
#include "engine/object/type.h"

// Old fields that saved rooms still contain, but that no code uses. The class doesn't declare them, only its
// description lists them. They are still loaded, copied and saved:
//
//     DESCRIBE_WITH_UNUSED(KTCDoorbell, ring, UNUSED_FIELD(float, delay, 0.5f), UNUSED_FIELD(Ref<AudioClip>, echo));
//
// The last argument is the field's default value. No class may derive from a class with such fields.
#define UNUSED_FIELD(FieldType, ...) (FieldType, __VA_ARGS__)

#define DESCRIBE_WITH_UNUSED(Class, ...)                                                                            \
    struct Class##WithUnused : Class {                                                                              \
        FOR_EACH_(UNUSED_MEMBER_, __VA_ARGS__)                                                                      \
    };                                                                                                              \
    const detail::Described& Class::Described_() {                                                                  \
        static constexpr detail::Described described = {&detail::OwnType<Class>, &detail::OwnValueType<Class>,      \
                                                        [](::Type& type) {                                          \
                                                            using WithUnused = Class##WithUnused;                   \
                                                            FOR_EACH_(UNUSED_FIELD_, __VA_ARGS__)                   \
                                                            type.make = []() -> Object* { return new WithUnused; }; \
                                                            TypesWithUnusedFields().push_back(&type);               \
                                                        }};                                                         \
        return described;                                                                                           \
    }                                                                                                               \
    [[maybe_unused]] static const Description UNIQUE_(description) =                                                \
        Description(TypeOf<Class>(), Class::Described_().list)

inline std::vector<const Type*>& TypesWithUnusedFields() {  // a test checks that no class derives from them
    static std::vector<const Type*> types;
    return types;
}

// 1 for an UNUSED_FIELD, which stands in parentheses; 0 for a usual one.
#define IS_UNUSED_(field) IS_UNUSED_2_(IS_UNUSED_MARK_ field)
#define IS_UNUSED_2_(...) IS_UNUSED_3_(__VA_ARGS__, 0, )
#define IS_UNUSED_3_(a, b, ...) b
#define IS_UNUSED_MARK_(...) , 1

#define UNUSED_MEMBER_(field) CONCAT_(UNUSED_MEMBER_, IS_UNUSED_(field))(field)
#define UNUSED_MEMBER_0(field)
#define UNUSED_MEMBER_1(field) UNUSED_MEMBER_2_ field
#define UNUSED_MEMBER_2_(FieldType, name, ...) FieldType name = FieldType(__VA_ARGS__);
#define UNUSED_FIELD_(field) CONCAT_(UNUSED_FIELD_, IS_UNUSED_(field))(field)
#define UNUSED_FIELD_0(field) FIELD_(field)
#define UNUSED_FIELD_1(field) UNUSED_FIELD_2_ field
#define UNUSED_FIELD_2_(FieldType, name, ...) \
    type.AddField(#name, __builtin_offsetof(WithUnused, name), ValueTypeOf<FieldType>());
