#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "serialization/runtime_prefab.h"

// A room of 10,000 things with five components each, saved and loaded; against the same fields through the JSON
// library.

namespace {

struct Pointer {
    RECORD(Pointer)
    float volume = 0.5f;
    int32_t sound = 3;
};
DESCRIBE(Pointer, volume, sound);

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
DESCRIBE(Draggable, draggableOffset, draggableScale, draggableRotation, defaultRotation, recalcCollider, dropSound,
         dropPitch, pointerDown, pointerHold, pointerUp, socketTags, startXPos, startYPos, startSocket, canBeDestroyed);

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

class Identity : public Component {
    COMPONENT(Identity, Component)
    int32_t ID = 100001;
};
DESCRIBE(Identity, ID);

constexpr int kObjects = 10000;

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
        thing->transform->SetLocalPosition({i * 0.1f, i * 0.01f, 0});
        thing->Add<Draggable>(), thing->Add<Socket>(), thing->Add<Placement>(), thing->Add<Picture>(),
            thing->Add<Identity>();
    }
    return room;
}

using Json = nlohmann::json;

Json ToJson(const void* value, const ValueType& type);

Json FieldsToJson(const void* owner, const Type& type) {
    Json json = Json::object();
    type.EachField([&](const Field& field) { json[field.name] = ToJson(field.In(owner), *field.value); });
    return json;
}

Json ToJson(const void* value, const ValueType& type) {
    auto floats = [&](size_t n) {
        auto* f = static_cast<const float*>(value);
        return Json(std::vector<float>(f, f + n));
    };
    switch (type.kind) {
        case Kind::Bool:
            return *static_cast<const bool*>(value);
        case Kind::Byte:
            return *static_cast<const uint8_t*>(value);
        case Kind::Int32:
            return *static_cast<const int32_t*>(value);
        case Kind::Single:
            return *static_cast<const float*>(value);
        case Kind::String:
            return *static_cast<const std::string*>(value);
        case Kind::Vector2:
            return floats(2);
        case Kind::Color:
            return floats(4);
        case Kind::Record:
            return FieldsToJson(value, *type.type);
        case Kind::List: {
            Json list = Json::array();
            for (size_t i = 0; i < type.count(value); ++i)
                list.push_back(ToJson(type.at(const_cast<void*>(value), i), *type.element));
            return list;
        }
        default:
            std::abort();
    }
}

void FromJson(const Json& json, void* value, const ValueType& type);

void FieldsFromJson(const Json& json, void* owner, const Type& type) {
    type.EachField([&](const Field& field) { FromJson(json[field.name], field.In(owner), *field.value); });
}

void FromJson(const Json& json, void* value, const ValueType& type) {
    auto floats = [&](size_t n) {
        for (size_t i = 0; i < n; ++i) static_cast<float*>(value)[i] = json[i].get<float>();
    };
    switch (type.kind) {
        case Kind::Bool:
            *static_cast<bool*>(value) = json.get<bool>();
            break;
        case Kind::Byte:
            *static_cast<uint8_t*>(value) = json.get<uint8_t>();
            break;
        case Kind::Int32:
            *static_cast<int32_t*>(value) = json.get<int32_t>();
            break;
        case Kind::Single:
            *static_cast<float*>(value) = json.get<float>();
            break;
        case Kind::String:
            *static_cast<std::string*>(value) = json.get<std::string>();
            break;
        case Kind::Vector2:
            floats(2);
            break;
        case Kind::Color:
            floats(4);
            break;
        case Kind::Record:
            FieldsFromJson(json, value, *type.type);
            break;
        case Kind::List:
            type.resize(value, json.size());
            for (size_t i = 0; i < json.size(); ++i) FromJson(json[i], type.at(value, i), *type.element);
            break;
        default:
            std::abort();
    }
}

void RoomAsBytes(benchmark::State& state) {
    auto* room = MakeRoom();
    NoAssets assets;
    SerializationWriter writer;
    for (auto _ : state) {
        writer.Clear();
        RuntimePrefab::SerializeGameObject(room, writer, assets);
        auto* again = RuntimePrefab::DeserializeGameObject(writer.Bytes(), "bench", assets);
        state.PauseTiming();
        if (again->transform->ChildCount() != kObjects - 1) state.SkipWithError("objects are missing");
        DestroyNow(again);
        Frame::Advance();
        state.ResumeTiming();
    }
    state.counters["bytes"] = writer.Length();
}
BENCHMARK(RoomAsBytes)->Unit(benchmark::kMillisecond);

void RoomAsJson(benchmark::State& state) {
    auto* room = MakeRoom();
    size_t size = 0;
    for (auto _ : state) {
        Json saved = Json::array();
        for (auto* child : room->transform->Children()) {
            Json object = {
                {"name", child->gameObject->name}, {"x", child->LocalPosition().x}, {"y", child->LocalPosition().y}};
            for (auto* component : child->gameObject->Components())
                object["components"][component->GetType().name] = FieldsToJson(component, component->GetType());
            saved.push_back(std::move(object));
        }
        std::string text = saved.dump();
        size = text.size();
        auto* again = GameObject::CreateAsleep("room");
        for (auto& json : Json::parse(text)) {
            auto* object = GameObject::Create(json["name"], again->transform);
            object->transform->SetLocalPosition({json["x"], json["y"]});
            for (auto& [name, fields] : json["components"].items()) {
                auto* type = Type::Find(name);
                auto* component = type == &TypeOf<Transform>() ? object->transform : object->Add(*type);
                FieldsFromJson(fields, component, *type);
            }
        }
        again->WakeUp();
        state.PauseTiming();
        DestroyNow(again);
        Frame::Advance();
        state.ResumeTiming();
    }
    state.counters["bytes"] = double(size);
}
BENCHMARK(RoomAsJson)->Unit(benchmark::kMillisecond);

}  // namespace
