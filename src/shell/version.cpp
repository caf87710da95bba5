#include "core/basics/game_informations.h"
#include "engine/device/device.h"
#include "engine/scene/scene.h"
#include "engine/ui/text.h"

namespace {

// Shows the version, the build and the operating system in a corner. The text stays there during the game, so that
// people can copy it when they report a fault.
class UIVersion : public Component {
    COMPONENT(UIVersion, Component)

    void Start() override {
        static Ref<UIVersion> shown;  // by the scene before this one
        if (shown) Destroy(shown->gameObject);
        shown = this;
        Scene::KeepAcrossScenes(gameObject);
        auto informations = RuntimeGameInformations::Instance();
        if (!informations) return;
        Within<Text>()->SetText("v" + informations->version + "b" + informations->buildVersion + "A" +
                                Device::OperatingSystem() + "2");
    }
};
DESCRIBE(UIVersion).NotSaved();

}  // namespace
