#include "core/script.h"

namespace {

// A bridge of planks. The planks sag under people, and wobble when the last one has left.
class KTCPreschoolBridge : public KTBehaviour {
    COMPONENT(KTCPreschoolBridge, KTBehaviour)
    Ref<KTSocket> socket;              // on the planks; at rest its local position is 0
    List<RGameObject> bridgeR;  // the planks; at rest their local position is 0

    void WhenLoaded() override {
        Listen(socket->OnReceivedObject, &Self::HandleRecievedSocket);
        Listen(socket->OnRemovedObject, &Self::HandleRemovedSocket);
        for (auto& plank : bridgeR) plank.Target()->transform->SetLocalPosition({});
        socket->SetLocalPosition({});
        if (socket->Count() > 0) HandleRecievedSocket();
    }

  private:
    void HandleRecievedSocket() { StartMotion(LowerBridge()); }
    void HandleRemovedSocket() {
        if (socket->Count() == 0) StartMotion(ShakeBridge());
    }

    void StartMotion(Routine motion) {
        moving.Stop();
        moving = StartRoutine(std::move(motion));
    }

    Routine LowerBridge() {
        constexpr float kSags = 0.22f;
        float from = socket->LocalPosition().y;
        co_await Over(0.5f, [=, this](float part) {
            float depth = Lerp(from, -kSags, part);
            socket->SetLocalPosition({0, depth});
            for (size_t i = 0; i < bridgeR.size(); ++i) {
                float partOfBridge = float(i + 1) / float(bridgeR.size() + 1);
                MovePlank(i, {0, depth * std::sin(kPi * partOfBridge)});  // the middle planks sag most
            }
        });
    }

    Routine ShakeBridge() {
        constexpr float kLasts = 4;  // seconds
        socket->SetLocalPosition({});
        co_await Over(kLasts, [this](float part) {
            float wave = std::sin(10 * Time::Now()) * (1 - part);
            for (size_t i = 0; i < bridgeR.size(); ++i) {
                float sideways = i % 2 ? -0.02f : 0.02f;
                MovePlank(i, {sideways * wave, 0.08f * wave});
            }
        });
    }

    void MovePlank(size_t plank, Vector2 place) {
        bridgeR[plank].Target()->transform->SetLocalPosition(Vector3(place, 0));
    }

    RoutineHandle moving;
};
DESCRIBE(KTCPreschoolBridge, socket, bridgeR);

}  // namespace
