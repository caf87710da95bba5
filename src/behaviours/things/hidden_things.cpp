#include "core/script.h"

namespace {

// Keeps things hidden until somebody needs them. During a save they are active, so that other scripts find them after
// a restart.
class KTCPetstoreSaveHandler : public KTBehaviour {
    COMPONENT(KTCPetstoreSaveHandler, KTBehaviour)
    struct Checker {
        RECORD(Checker)
        bool active = true;
        Ref<GameObject> go;
    };
    List<Checker> gameObjects;

    void Start() override { HideAgain(); }
    void BeforeSave() override {
        for (auto& [wasActive, thing] : gameObjects) {
            if (!thing) continue;
            wasActive = thing->ActiveSelf();
            thing->SetActive(true);
        }
    }
    void AfterSave() { HideAgain(); }

  private:
    void HideAgain() {
        for (auto& [wasActive, thing] : gameObjects)
            if (thing && !wasActive) thing->SetActive(false);
    }
};
DESCRIBE(KTCPetstoreSaveHandler::Checker, active, go);
DESCRIBE(KTCPetstoreSaveHandler, gameObjects).NotSaved();

}  // namespace
