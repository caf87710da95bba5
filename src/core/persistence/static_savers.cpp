/*
 * Keeps the states of savers in one file of numbered blocks and hands them out again. LoadData
 * puts the file's states into unclaimedStates, from where existing savers take theirs at once and
 * later ones when they start. SaveData asks the registered savers for their states, and adds those
 * that nobody has claimed. Beside a state that follows content lies the one that content gave, so
 * that after an update new content can replace the values that play left alone. The savers at the
 * end supply the strings, through GetData and SetData.
 */
#include "core/persistence/static_savers.h"

#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "core/game/behaviour.h"
#include "core/game/identifier.h"
#include "core/persistence/travelling.h"
#include "engine/scene/frame.h"
#include "engine/scene/record_json.h"

DESCRIBE(StaticSaverBase, ID);

namespace {

// Savers enter themselves in Prepare and leave in AfterDestroy, so the pointers own nothing and
// the reset below doesn't clear them.
std::map<int, StaticSaverBase*> instances;
std::map<int, std::string> unclaimedStates;  // their savers haven't been created
bool isContentNewerThanStates = false;
const AtReset forgetUnclaimed([] {
    unclaimedStates.clear();
    isContentNewerThanStates = false;
});

// The file also has each state as content gave it, under this number.
int ShippedNumber(int id) { return Hash("shipped " + std::to_string(id)); }

// Takes the state with this number out of the list. "" when there is none.
std::string TakeState(std::map<int, std::string>& states, int id) {
    auto state = states.extract(id);
    return state ? std::move(state.mapped()) : "";
}

// The saved state. Values that play hasn't changed since content gave them are replaced by those that content has now.
std::string Updated(const std::string& saved, const std::string& shippedThen, const std::string& shippedNow) {
    using Json = nlohmann::ordered_json;
    // Text that is no JSON gives a discarded value instead of an exception, and that is no object
    // either. So without a usable shipped state, such as "", the saved state stays as it is.
    auto state = Json::parse(saved, nullptr, false);
    auto valuesThen = Json::parse(shippedThen, nullptr, false), valuesNow = Json::parse(shippedNow, nullptr, false);
    if (!state.is_object() || !valuesThen.is_object() || !valuesNow.is_object()) return saved;
    // Compares whole values at the top level. With {"a":5,"b":2} saved, {"a":5,"b":1} shipped then
    // and {"a":7,"b":9} now, a becomes 7 and b stays 2. A list with one changed entry counts as
    // changed and is kept whole. A name that the saved state lacks isn't added.
    for (auto& [name, value] : valuesNow.items())
        if (state.contains(name) && valuesThen.contains(name) && state[name] == valuesThen[name]) state[name] = value;
    return state.dump(-1, ' ', false, Json::error_handler_t::replace);
}

}  // namespace

std::filesystem::path StaticSaverBase::File() { return Travelling::OwnFolder() / "Other.data"; }

void StaticSaverBase::Prepare() {
    // The type's name is part of the text, so that savers of different types on one object don't
    // share it. emplace doesn't replace an entry, so the first saver keeps a disputed number.
    if (!ID) ID = Hash(gameObject->Path() + " " + GetType().name);
    auto [saver, isNew] = instances.emplace(ID, this);
    if (!isNew)
        LogError("Duplicate ids for static saver base ID:" + std::to_string(ID) + " (" + Describe() + " and " +
                 saver->second->Describe() + "): the second isn't saved");
}

void StaticSaverBase::AfterDestroy() {
    auto saver = instances.find(ID);
    // A second saver with the same ID was never entered, and its end must not remove the first
    // one.
    if (saver != instances.end() && saver->second == this) instances.erase(saver);
}

void StaticSaverBase::Start() { ClaimState(); }

void StaticSaverBase::ClaimState() {
    try {
        // Has to happen before SetData changes the object, and not again once there is a state: at
        // a later load the object would already show what play did to it.
        if (FollowsContent() && shippedState.empty()) shippedState = GetData();
    } catch (const std::exception&) {}  // the save will report it
    if (!unclaimedStates.contains(ID)) return;
    // Both are taken out of the list, otherwise SaveData would write them a second time beside the
    // saver's current state.
    auto saved = TakeState(unclaimedStates, ID), shippedThen = TakeState(unclaimedStates, ShippedNumber(ID));
    SetData(isContentNewerThanStates ? Updated(saved, shippedThen, shippedState) : saved);
}

void StaticSaverBase::ClaimStates() {
    // Goes through a copy, because ClaimState takes entries out of the list. Shipped states are in
    // it too, but they are fetched along with the state to which they belong.
    for (auto& [id, state] : std::map(unclaimedStates)) {
        auto saver = instances.find(id);
        if (saver != instances.end())
            RunGuarded(saver->second, "restoring its state", [&] { saver->second->ClaimState(); });
    }
}

template <class F>
static void EachState(std::span<const uint8_t> file, F&& use) {
    static const std::string name = "Other.data";
    for (SerializationReader reader(file, name); reader.InObject();) {
        // The layout is that of write in SaveData: the number, the length in bytes, then the
        // bytes.
        int id = reader.Read<int32_t>();
        auto block = reader.ReadBlock();
        std::string state(block.BytesLeft(), 0);
        block.Read(state.data(), state.size());
        use(id, std::move(state));
    }
}

void StaticSaverBase::SaveData(SerializationWriter& writer, std::span<const uint8_t> lastFile) {
    auto write = [&](int id, const std::string& state) {
        writer.Write(id);
        writer.Write(int32_t(state.size()));
        writer.WriteBytes(state.data(), state.size());
    };
    std::set<int> failed;
    // GetData runs before write begins, so a saver that throws leaves no half-written entry. Both
    // of its numbers go into failed, so that state and shipped state come from the same last file
    // and still match.
    for (auto& [id, saver] : instances)
        if (!RunGuarded(saver, "saving its state", [&] { write(id, saver->GetData()); }))
            failed.insert({id, ShippedNumber(id)});
        else if (saver->FollowsContent())
            write(ShippedNumber(id), saver->shippedState);
    // Otherwise a save made before a saver exists would lose its state.
    for (auto& [id, state] : unclaimedStates) write(id, state);
    if (failed.empty()) return;
    // Damage in the last file ends only this copying, and not the save.
    RunGuarded(nullptr, "keeping the last state", [&] {
        EachState(lastFile, [&](int id, const std::string& state) {
            if (failed.contains(id)) write(id, state);
        });
    });
}

void StaticSaverBase::LoadData(std::span<const uint8_t> file, bool isUpdated) {
    unclaimedStates.clear();
    isContentNewerThanStates = isUpdated;
    try {
        EachState(file, [](int id, std::string state) { unclaimedStates[id] = std::move(state); });
    } catch (...) {
        ClaimStates();  // those before the damage
        throw;
    }
    ClaimStates();
}

namespace {

ValueType RecordTypeOf(const Component& component) {
    ValueType record;
    record.kind = Kind::Record;
    record.type = &component.GetType();
    return record;
}

void ReadFields(Component& component, const std::string& data) {
    if (!RecordFromJson(&component, RecordTypeOf(component), data))
        throw std::runtime_error("its state is no JSON: " + data);
}

// ---- place

struct TransformData {
    RECORD(TransformData)
    Vector3 localPosition, localScale;
    Quaternion localRotation;
};
DESCRIBE(TransformData, localPosition, localScale, localRotation);

class TransformSaver : public StaticSaverBase {
    COMPONENT(TransformSaver, StaticSaverBase)
    std::string GetData() override {
        return ToJson(TransformData{transform->LocalPosition(), transform->LocalScale(), transform->LocalRotation()});
    }

    void SetData(const std::string& data) override {
        auto state = ParseJson<TransformData>(data);
        transform->SetLocalPosition(state.localPosition);
        transform->SetLocalScale(state.localScale);
        transform->SetLocalRotation(state.localRotation);
    }
};
DESCRIBE(TransformSaver);

// ---- active objects

class ChildrensActiveSaver : public StaticSaverBase {
    COMPONENT(ChildrensActiveSaver, StaticSaverBase)
    struct ChildrensData {
        RECORD(ChildrensData)
        int ID = 0;
        bool activeSelf = false;
    };
    List<ChildrensData> childrens;  // as they were when it was last saved

    std::string GetData() override {
        childrens.clear();
        // ActiveSelf is the object's own switch: a child that is on below a parent that is off is
        // saved as on.
        for (auto* child : gameObject->AllWithin<KTIdentifier>(Inactive::Include))
            childrens.push_back({child->ID, child->gameObject->ActiveSelf()});
        return RecordToJson(this, RecordTypeOf(*this));
    }

    void SetData(const std::string& data) override {
        ReadFields(*this, data);
        auto children = gameObject->AllWithin<KTIdentifier>(Inactive::Include);
        for (auto& saved : childrens) {
            auto child = std::ranges::find_if(children, [&](auto* c) { return c->ID == saved.ID; });
            if (child != children.end()) (*child)->gameObject->SetActive(saved.activeSelf);
        }
    }
};
DESCRIBE(ChildrensActiveSaver::ChildrensData, ID, activeSelf);
DESCRIBE(ChildrensActiveSaver, childrens);

// ---- fields of another component

class KTComponentSaver : public StaticSaverBase {
    COMPONENT(KTComponentSaver, StaticSaverBase)
    Ref<KTBehaviour> component;

    // Builds the JSON field by field: the first one opens the brace and later ones begin with a
    // comma, as in {"a":1,"b":2}. Without a field to keep the result is "", and SetData then does
    // nothing.
    std::string GetData() override {
        std::string state;
        component->GetType().EachField([&](const Field& field) {
            if (!field.saved || !IsState(*field.value)) return;
            state += (state.empty() ? "{\"" : ",\"") + std::string(field.name) + "\":";
            state += RecordToJson(field.In(&*component), *field.value);
        });
        return state.empty() ? state : state + "}";
    }

    void SetData(const std::string& data) override {
        if (data.empty()) return;
        ReadFields(*component, data);
        if (auto* listener = As<StaticLoaded>(component)) listener->LoadedStaticData();
    }

  private:
    // References, and lists of anything but records, are always as content gives them.
    static bool IsState(const ValueType& value) {
        return value.kind != Kind::Reference && (value.kind != Kind::List || value.element->kind == Kind::Record);
    }
};
DESCRIBE(KTComponentSaver, component);

// ---- frames of an animation

class ClickObjectAnimationSaver : public StaticSaverBase {
    COMPONENT(ClickObjectAnimationSaver, StaticSaverBase)

    bool FollowsContent() const override { return false; }
    std::string GetData() override {
        // A flag is widened to an integer, so the ten fields make 40 bytes. These are raw bytes
        // and no JSON, so there are no named values that could follow content.
        SerializationWriter state;
        EachField([&](bool isFlag, void* value) {
            if (isFlag)
                state.Write(int32_t(*static_cast<bool*>(value)));
            else
                state.WriteBytes(value, 4);
        });
        return {state.Bytes().begin(), state.Bytes().end()};
    }

    void SetData(const std::string& data) override {
        static const std::string name = "the state of an animation";
        SerializationReader state(BytesOf(data), name);
        // Checked before the first field is set, so that short data leave the animation as it was.
        if (state.BytesLeft() < kFields.size() * 4) state.Fail("it ends too early");
        EachField([&](bool isFlag, void* value) {
            if (isFlag)
                *static_cast<bool*>(value) = state.Read<int32_t>() != 0;
            else
                state.Read(value, 4);
        });
        As<StaticLoaded>(Animation())->LoadedStaticData();
    }

  private:
    // The animation on the same object. One that answers taps comes before all others.
    Component* Animation() const {
        for (auto* component : gameObject->Components())
            if (auto* animation = As<StaticLoaded>(component); animation && animation->AnswersTaps()) return component;
        auto* animation = As<Component>(Get<StaticLoaded>().get());
        if (!animation) throw std::runtime_error("there is no animation beside it");
        return animation;
    }

    // Each field takes four bytes.
    static constexpr std::array kFields = {
        "frameSpeed",      "loop",  "circularPlay", "playFromStart", "stopIfLooping", "playAudioAtAnimationStart",
        "persistentAudio", "index", "isPlaying",    "inverse"};

    template <class F>
    void EachField(F&& use) {
        auto* animation = Animation();
        // The data hold no names, so the order of kFields decides which bytes belong to which
        // field. Another order would mix up the fields of states that were saved before.
        for (auto* name : kFields) {
            auto* field = animation->GetType().FindField(name);
            bool isFlag = field && field->value->kind == Kind::Bool;
            if (!isFlag && !(field && field->value->size == 4))
                throw std::runtime_error(animation->Describe() + " has no such field: " + name);
            use(isFlag, field->In(animation));
        }
    }
};
DESCRIBE(ClickObjectAnimationSaver);

// ---- objects that no save keeps

// Marks things that lie about only until the player looks at another app.
class KTCDestroyGameObjectBeforeSave : public KTBehaviour {
    COMPONENT(KTCDestroyGameObjectBeforeSave, KTBehaviour)
    void WhenPaused() override { Destroy(gameObject); }
};
DESCRIBE(KTCDestroyGameObjectBeforeSave).NotSaved();

}  // namespace
