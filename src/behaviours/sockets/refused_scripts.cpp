#include "core/script.h"

namespace {

// Refuses people and things that have one of these scripts.
class KTCMallSocketIgnore : public KTResponse {
    COMPONENT(KTCMallSocketIgnore, KTResponse)
    Ref<KTSocket> socket;  // null: the one on its own object
    List<std::string> ignoreComponent;

    Ref<KTSocket> Socket() override { return socket ? socket : Super::Socket(); }
    bool Refuses(KTDraggableObject* thing) override {
        return std::ranges::any_of(ignoreComponent, [&](auto& name) {
            auto* type = Type::Find(name);
            return type && thing->gameObject->Get(*type);
        });
    }
};
DESCRIBE(KTCMallSocketIgnore, socket, ignoreComponent);

}  // namespace
