#include "behaviours/toolkit/settle.h"
#include "core/script.h"

namespace {

// A bridge of planks. The planks sag under people, and wobble when the last one has left.
class KTCPreschoolBridge : public KTBehaviour {
    COMPONENT(KTCPreschoolBridge, KTBehaviour)
    Ref<KTSocket> socket;       // on the planks
    List<RGameObject> bridgeR;  // the planks
    float depth = 0.05f;        // how far the middle sags, in units
    bool restsAtZero = false;   // all of them rest at local (0, 0); false: where content has them

    void Start() override {
        for (auto& plank : bridgeR) planksAtRest.push_back(RestOf(plank.Target()->transform));
        socketAtRest = RestOf(socket->transform);
    }

    void WhenLoaded() override {
        Listen(socket->OnReceivedObject, &Self::HandleRecievedSocket);
        Listen(socket->OnRemovedObject, &Self::HandleRemovedSocket);
        Rest();
        if (socket->Count() > 0) HandleRecievedSocket();
    }

    void BeforeSave() override {
        if (!restsAtZero) Rest();  // the next start finds it like this
    }

  private:
    Vector2 RestOf(const Transform* part) const { return restsAtZero ? Vector2() : Vector2(part->LocalPosition()); }
    void Rest() {
        moving.Stop();
        for (size_t i = 0; i < bridgeR.size(); ++i) MovePlank(i, {});
        MoveSocket(0);
    }

    void HandleRecievedSocket() { StartMotion(LowerBridge()); }
    void HandleRemovedSocket() {
        if (socket->Count() == 0) StartMotion(ShakeBridge());
    }

    void StartMotion(Routine motion) {
        moving.Stop();
        moving = StartRoutine(std::move(motion));
    }

    Routine LowerBridge() {
        float from = socket->LocalPosition().y - socketAtRest.y;
        co_await Over(0.5f, [=, this](float part) {
            float height = Lerp(from, -depth, part);
            MoveSocket(height);
            for (size_t i = 0; i < bridgeR.size(); ++i) {
                float partOfBridge = float(i + 1) / float(bridgeR.size() + 1);
                MovePlank(i, {0, height * std::sin(kPi * partOfBridge)});  // the middle planks sag most
            }
        });
    }

    Routine ShakeBridge() {
        constexpr float kLasts = 4;  // seconds
        MoveSocket(0);
        co_await Over(kLasts, [this](float part) {
            float wave = depth * std::sin(10 * Time::Now()) * (1 - part);
            for (size_t i = 0; i < bridgeR.size(); ++i) {
                float sideways = i % 2 ? -0.09f : 0.09f;
                MovePlank(i, {sideways * wave, 0.36f * wave});
            }
        });
    }

    void MoveSocket(float height) { PlaceAt(socket, socketAtRest + Vector2(0, height)); }
    void MovePlank(size_t plank, Vector2 offset) { PlaceAt(bridgeR[plank].Target(), planksAtRest[plank] + offset); }

    List<Vector2> planksAtRest;
    Vector2 socketAtRest;

    RoutineHandle moving;
};
DESCRIBE(KTCPreschoolBridge, socket, bridgeR, depth, restsAtZero).ContentOnly({"depth", "restsAtZero"});

}  // namespace
