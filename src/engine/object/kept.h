#pragma once
#include "engine/object/type.h"

// Old fields that saved rooms still contain, but that no code uses. The class doesn't declare them, only its
// description lists them. They are still loaded, copied and saved:
//
//     DESCRIBE_WITH_KEPT(KTCDoorbell, ring, KEPT(float, delay, 0.5f), KEPT(Ref<AudioClip>, echo));
//
// The last argument is the field's default value. No class may derive from a class with KEPT fields.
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

inline std::vector<const Type*>& KeepingTypes() {  // with KEPT fields; a test checks that no class derives from them
    static std::vector<const Type*> types;
    return types;
}

// 1 for a KEPT field, which stands in parentheses; 0 for a usual one.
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
