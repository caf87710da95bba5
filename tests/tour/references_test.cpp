#include "core/game/rooms.h"
#include "engine/device/device.h"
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

References Find() {
    References found;
    for (auto* room : KTRoom::rooms()) {
        for (auto* component : room->gameObject->AllBelow<Component>(Inactive::Include))
            component->GetType().EachField([&](const Field& field) {
                if (field.name == "particleSys") return;  // is made when it is first needed
                int count = 0;
                Count(field.In(component), *field.value, count);
                auto who = component->gameObject->name + ": " + component->GetType().name + "." + field.name;
                if (count) found[who] += count;
            });
    }
    return found;
}

struct TourOfReferences : Tour {
    void SetUp() override { Open("Town"); }
};

// A reference to something outside of its own room's save must find it again after a restart: see saved_references.h.
TEST_F(TourOfReferences, AllFindTheirThingsOnTheSecondDayAndOnTheThird) {
    const auto before = Find();
    EXPECT_GT(before.size(), 1000u);
    for (auto* day : {"second", "third"}) {
        Device::ReportPause(true);
        Frame::Reset();
        Open("Town");
        auto now = Find();
        for (auto& [who, count] : before) EXPECT_GE(now[who], count) << who << " on the " << day << " day";
    }
}

}  // namespace
