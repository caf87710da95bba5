#include "core/game/game_informations.h"
#include "engine/device/device.h"
#include "engine/scene/scene.h"
#include "engine/ui/text.h"

namespace {

// Tells, in a corner, which build this is: "v1.00b1A12" and the system's version. It stays while the town is played, so
// that whoever reports a fault finds it.
class UIVersion : public Component {
    COMPONENT(UIVersion, Component)

    void Start() override {
        static Ref<UIVersion> last;
        if (last) Destroy(last->gameObject);
        last = this;
        Scene::Keep(gameObject);
        auto informations = RuntimeGameInformations::Instance();
        if (!informations) return;
        Below<Text>()->SetText("v" + informations->version + "b" + informations->buildVersion + "A" +
                               Device::OperatingSystem() + "2");
    }
};
DESCRIBE(UIVersion)
.NotSaved();

}  // namespace
