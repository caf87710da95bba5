#include "core/script.h"
#include "engine/object/unused_fields.h"

namespace {

// Refuses people and things that have one of these scripts.
class KTCMallSocketIgnore : public KTResponse {
    COMPONENT(KTCMallSocketIgnore, KTResponse)
    std::vector<std::string> ignoreComponent;

    bool Refuses(KTDraggableObject* thing) override {
        for (auto* script : thing->gameObject->GetAll<Component>()) {
            for (auto& name : ignoreComponent)
                if (auto* type = Type::Find(name); type && script->GetType().Is(*type)) return true;
        }
        return false;
    }
};
DESCRIBE_WITH_UNUSED(KTCMallSocketIgnore, UNUSED_FIELD(Ref<KTSocket>, socket), ignoreComponent);

}  // namespace
