// Do scripts still know their things after a restart? Each field that leads to a thing on the first day must lead to
// one on the second and on the third.

#include "core/game/rooms.h"
#include "tour.h"

namespace {

// For each field of each thing: how many of its references lead to something in the town. A thing is known by its name
// instead of its path, because people move about.
using References = std::map<std::string, int>;

void Count(const void* value, const ValueType& type, int& count) {
    if (type.kind == Kind::Reference) {
        auto* object = type.get(value);
        auto* component = As<Component>(object);
        auto* thing = component ? component->gameObject : As<GameObject>(object);
        count += thing && thing->GetScene() == Scene::Active();
    } else if (type.kind == Kind::Record) {
        type.type->EachField([&](const Field& field) { Count(field.In(value), *field.value, count); });
    } else if (type.kind == Kind::List) {
        for (size_t i = 0; i < type.count(value); ++i)
            Count(type.at(const_cast<void*>(value), i), *type.element, count);
    }
}

References CountReferences() {
    References references;
    for (auto* room : KTRoom::rooms()) {
        for (auto* component : room->gameObject->AllWithin<Component>(Inactive::Include))
            component->GetType().EachField([&](const Field& field) {
                if (field.name == "particleSys") return;  // is made when it is first needed
                int count = 0;
                Count(field.In(component), *field.value, count);
                auto fieldName = component->gameObject->name + ": " + component->GetType().name + "." + field.name;
                if (count) references[fieldName] += count;
            });
    }
    return references;
}

struct TourOfReferences : Tour {
    void SetUp() override { Open("Town"); }
};

// A reference to something outside of its own room's save must find it again after a restart: see saved_references.h.
TEST_F(TourOfReferences, AllFindTheirThingsOnTheSecondDayAndOnTheThird) {
    auto before = CountReferences();
    EXPECT_GT(before.size(), 1000u);
    for (auto* day : {"second", "third"}) {
        CloseApp();
        Open("Town");
        auto references = CountReferences();
        for (auto& [fieldName, count] : before)
            EXPECT_GE(references[fieldName], count) << fieldName << " on the " << day << " day";
    }
}

}  // namespace
