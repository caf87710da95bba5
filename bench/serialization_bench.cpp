/*
 * Builds one room and takes it through a full round trip in two ways: RoomAsBytes uses
 * RuntimePrefab with a binary writer, RoomAsJson writes lines of text and reads them back. Both
 * time writing and reading together, check the number of children of the result, and destroy it
 * outside the measured time. The component classes only carry data of various kinds; their
 * DESCRIBE lists give the fields. The byte counters show the size of one saved room.
 */
#include <benchmark/benchmark.h>

#include "engine/scene/frame.h"
#include "engine/scene/record_json.h"
#include "engine/scene/scene.h"
#include "serialization/runtime_prefab.h"

// Saves and loads a room of 10,000 things with five components each, and compares that with the same fields as JSON.

namespace {

// A record inside a component: Draggable holds three of them, so nested fields are measured, too.
struct Pointer {
    RECORD(Pointer)
    float volume = 0.5f;
    int32_t sound = 3;
};
DESCRIBE(Pointer, volume, sound);

// The most varied component, with a vector, numbers, flags, nested records and a list of strings.
class Draggable : public Component {
    COMPONENT(Draggable, Component)
    Vector2 draggableOffset{0.25f, -1.5f};
    float draggableScale = 1.25f, draggableRotation = 12.5f, defaultRotation = 0, dropPitch = 0.9f, startXPos = -3.75f,
          startYPos = 2.125f;
    bool recalcCollider = true, canBeDestroyed = false;
    int32_t dropSound = 4, startSocket = 123456;
    Pointer pointerDown, pointerHold, pointerUp;
    std::vector<std::string> socketTags{"Default", "CharHat"};
};
// Names all fields of the class, though not in the order of their declaration.
DESCRIBE(Draggable, draggableOffset, draggableScale, draggableRotation, defaultRotation, recalcCollider, dropSound,
         dropPitch, pointerDown, pointerHold, pointerUp, socketTags, startXPos, startYPos, startSocket, canBeDestroyed);

// Mostly flags, beside a string and a few numbers.
class Socket : public Component {
    COMPONENT(Socket, Component)
    std::string socketTag = "Default\\CharHat";
    int32_t maxAcceptedItems = 2, objectsSplits = 1;
    bool discardLastItem = false, moveAnimation = true, goToAnchorX = true, goToAnchorY = true, calcFromBase = false,
         removeIfDraggableIsBigger = false, makeSureIsInsideCollider = true, receiveIfMiddleInside = false,
         ignoreWhenFull = false, upAnimation = true, animateScale = false;
    float animSpeed = 12.5f, upDistance = 0.35f, receiveVolume = 0.8f;
};
DESCRIBE(Socket, socketTag, maxAcceptedItems, discardLastItem, moveAnimation, goToAnchorX, goToAnchorY, calcFromBase,
         animSpeed, removeIfDraggableIsBigger, makeSureIsInsideCollider, receiveIfMiddleInside, ignoreWhenFull,
         upAnimation, animateScale, upDistance, objectsSplits, receiveVolume);

class Placement : public Component {
    COMPONENT(Placement, Component)
    int32_t placementLayers = 768;
    bool dropToSupportCollider = true;
    uint8_t sweepType = 2;
    Vector2 boxSize{1.5f, 0.75f}, boxOffset{0, 0.1f};
};
DESCRIBE(Placement, placementLayers, dropToSupportCollider, sweepType, boxSize, boxOffset);

class Picture : public Component {
    COMPONENT(Picture, Component)
    Color color{1, 0.75f, 0.5f, 1};
    bool flipX = true, flipY = false;
    int32_t sortingLayer = 3, sortingOrder = 1200, maskInteraction = 0;
    Vector2 size{2.5f, 1.25f};
};
DESCRIBE(Picture, color, flipX, flipY, sortingLayer, sortingOrder, maskInteraction, size);

// With a single number, this one costs little more than a component does in itself.
class Identity : public Component {
    COMPONENT(Identity, Component)
    int32_t ID = 100001;
};
DESCRIBE(Identity, ID);

// Counts the room itself, so there are 9,999 things in it; the checks below therefore expect
// kObjects - 1 children.
constexpr int kObjects = 10000;

// Answers each question with "no such asset" and remembers nothing. That is enough here, because
// none of the components above refers to another object.
struct NoAssets : AssetDatabase {
    int32_t GetUniqueIdForAsset(Object*) override { return 0; }
    Ref<Object> GetCachedLocalAsset(int32_t) override { return nullptr; }
    Ref<Object> GetCachedDiskAsset(int32_t) override { return nullptr; }
    void CacheObject(Object*, int32_t) override {}
};

GameObject* MakeRoom() {
    Frame::Reset();
    auto* room = GameObject::Create("room");
    for (int i = 1; i < kObjects; ++i) {
        auto* thing = GameObject::Create("thing", room->transform);
        // Each thing gets its own place, while the components keep their default values.
        thing->transform->SetLocalPosition({i * 0.1f, i * 0.01f, 0});
        thing->Add<Draggable>();
        thing->Add<Socket>();
        thing->Add<Placement>();
        thing->Add<Picture>();
        thing->Add<Identity>();
    }
    return room;
}

void RoomAsBytes(benchmark::State& state) {
    auto* room = MakeRoom();
    NoAssets assets;
    SerializationWriter writer;
    for (auto _ : state) {
        // The writer is reused, so without this the rooms would pile up in it, and the counter
        // would show the sum of all rounds.
        writer.Clear();
        RuntimePrefab::SerializeGameObject(room, writer, assets);
        auto* again = RuntimePrefab::DeserializeGameObject(writer.Bytes(), "bench", assets);
        state.PauseTiming();
        if (again->transform->ChildCount() != kObjects - 1) state.SkipWithError("objects are missing");
        // The copy has to go before the next round, else the scene would grow by 10,000 objects
        // each time.
        DestroyNow(again);
        Frame::Advance();
        state.ResumeTiming();
    }
    state.counters["bytes"] = writer.Length();
}
BENCHMARK(RoomAsBytes)->Unit(benchmark::kMillisecond);

// A line for each object, and one for each of its components.
void RoomAsJson(benchmark::State& state) {
    auto* room = MakeRoom();
    // Wraps a type as the record description that the JSON functions take. It keeps only a
    // pointer, so the type must outlive the result.
    auto fieldsOf = [](const Type& type) {
        ValueType fields;
        fields.kind = Kind::Record;
        fields.type = &type;
        return fields;
    };
    std::string text;
    for (auto _ : state) {
        text.clear();
        for (auto* child : room->transform->Children()) {
            text += "thing " + ToJson(child->LocalPosition()) + '\n';
            // The transform is among the components, too. Its position is already in the "thing"
            // line, so it is skipped.
            for (auto* component : child->gameObject->Components()) {
                if (component != child)
                    text += component->GetType().name + ' ' + RecordToJson(component, fieldsOf(component->GetType())) +
                            '\n';
            }
        }
        // The room sleeps while its things are added and filled, and wakes up once all fields are
        // set.
        auto* again = GameObject::CreateAsleep("room");
        GameObject* object = nullptr;
        // Walks through the text without copying it, so the text mustn't change meanwhile. Each
        // line has to end with a line break: without one, find returns npos, npos + 1 is 0, and
        // the loop would never end.
        for (std::string_view rest = text; !rest.empty(); rest.remove_prefix(rest.find('\n') + 1)) {
            auto line = rest.substr(0, rest.find('\n'));
            // The name ends at the first space, so a type name can't contain one, while the JSON
            // can. "Identity" has 8 letters, so its JSON starts at position 9.
            auto name = line.substr(0, line.find(' '));
            auto json = line.substr(name.size() + 1);
            // A "thing" line must come before the lines of its components, which go to the object
            // made last; until the first one, object is null.
            if (name == "thing") {
                object = GameObject::Create("thing", again->transform);
                object->transform->SetLocalPosition(ParseJson<Vector3>(json));
            } else {
                auto* type = Type::Find(name);
                RecordFromJson(object->Add(*type), fieldsOf(*type), json);
            }
        }
        again->WakeUp();
        state.PauseTiming();
        if (again->transform->ChildCount() != kObjects - 1) state.SkipWithError("objects are missing");
        DestroyNow(again);
        Frame::Advance();
        state.ResumeTiming();
    }
    state.counters["bytes"] = double(text.size());
}
BENCHMARK(RoomAsJson)->Unit(benchmark::kMillisecond);

}  // namespace
