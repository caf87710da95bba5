#pragma once
#include <span>

#include "engine/scene/component.h"
#include "serialization/stream.h"

// Keeps the state of what is no part of a saved room. The states of all of them stand in one file, by number.
// TransformSaver keeps an object's place, ChildrensActiveSaver which identified objects below it are switched on,
// KTComponentSaver the fields of another component, ClickObjectAnimationSaver the frame of an animation,
// StateMachineSaver a machine.
class StaticSaverBase : public Component {
    COMPONENT(StaticSaverBase, Component)
    int ID = 0;  // made of where it stands, unless content gives one

    virtual std::string GetData() { return {}; }
    virtual void SetData(const std::string&) {}  // what GetData gave once

    // Whoever fails now keeps the state that the last file has of it.
    static void SaveData(SerializationWriter& to, std::span<const uint8_t> lastFile = {});
    // States whose saver isn't there yet wait for it. Throws a StreamError when the file is damaged.
    static void LoadData(std::span<const uint8_t> file);

    void Start() override;

  protected:
    void Prepare() override;
    void Retire() override;
};

// For components that want to hear that a saver has set their fields.
struct StaticLoaded {
    virtual ~StaticLoaded() = default;
    virtual void LoadedStaticData() = 0;
};
