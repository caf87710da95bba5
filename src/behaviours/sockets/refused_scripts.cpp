#include "core/script.h"

namespace {

// Refuses people and things that have one of these scripts.
class KTCMallSocketIgnore : public KTResponse {
    COMPONENT(KTCMallSocketIgnore, KTResponse)
    Ref<KTSocket> socket;  // null: the one on its own object
    List<std::string> ignoreComponent;

    Ref<KTSocket> Socket() override { return socket ? socket : Super::Socket(); }
    bool Refuses(KTDraggableObject* thing) override {
        for (auto* script : thing->gameObject->GetAll<Component>()) {
            for (auto& name : ignoreComponent)
                if (auto* type = Type::Find(name); type && script->GetType().Is(*type)) return true;
        }
        return false;
    }
};
DESCRIBE(KTCMallSocketIgnore, socket, ignoreComponent);

}  // namespace
