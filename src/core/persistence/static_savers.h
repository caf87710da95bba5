#pragma once
#include <filesystem>
#include <span>

#include "core/game/identifier.h"
#include "serialization/stream.h"

// Saves the state of an object that isn't part of a saved room. All states are in one file, by their savers' ID.
// TransformSaver saves an object's place, ChildrensActiveSaver which objects with identifiers below it are switched on,
// KTComponentSaver the fields of another component, ClickObjectAnimationSaver the frame of an animation, and
// StateMachineSaver the state of a machine.
class StaticSaverBase : public Component {
    COMPONENT(StaticSaverBase, Component)
    int ID = 0;  // made from the object's path, unless content gives one

    virtual std::string GetData() { return {}; }
    virtual void SetData(const std::string&) {}  // gets an earlier answer of GetData
    // Whether the state is JSON, so that values that play hasn't changed can follow later content.
    virtual bool FollowsContent() const { return true; }

    static std::filesystem::path File();
    // When a saver fails, its state from the last file is saved again.
    static void SaveData(SerializationWriter& writer, std::span<const uint8_t> lastFile = {});
    // A state whose saver doesn't exist yet waits for that saver. Throws a StreamError when the file is damaged.
    // isUpdated: content has changed since the file was saved. Then it wins where play hasn't changed the state.
    static void LoadData(std::span<const uint8_t> file, bool isUpdated = false);

    void Start() override;

  protected:
    void Prepare() override;
    void AfterDestroy() override;

  private:
    static void ClaimStates();
    void ClaimState();

    std::string shippedState;  // as content gives it; "" unless the state follows content
};

// For components that want to hear that a saver has set their fields.
struct StaticLoaded {
    virtual ~StaticLoaded() = default;
    virtual void LoadedStaticData() = 0;
    virtual bool AnswersTaps() const { return false; }
};

// Finds the objects of variables whose names begin with "R_", as RGameObject::AssignAllGameObjects does for fields.
void AssignMachineVariables(const KTIdentifier::Dictionary& identifiers);
