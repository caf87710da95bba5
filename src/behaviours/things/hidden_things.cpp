#include "core/script.h"

namespace {

// Keeps things hidden until somebody needs them. They are saved active, so that other scripts find them after a
// restart.
class KTCPetstoreSaveHandler : public KTBehaviour {
    COMPONENT(KTCPetstoreSaveHandler, KTBehaviour)
    struct Checker {
        RECORD(Checker)
        bool active = true;
        Ref<GameObject> go;
    };
    List<Checker> gameObjects;

    void Start() override {
        for (auto& [active, thing] : gameObjects)
            if (thing && !active) thing->SetActive(false);
    }

    void BeforeSave() override {
        for (auto& [active, thing] : gameObjects)
            if (thing) thing->SetActive(true);
    }
};
DESCRIBE(KTCPetstoreSaveHandler::Checker, active, go);
DESCRIBE(KTCPetstoreSaveHandler, gameObjects).NotSaved();

}  // namespace
