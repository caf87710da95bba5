#include "behaviours/toolkit/settle.h"
#include "core/script.h"

namespace {

// A bridge of planks. The planks sag under people, and wobble when the last one has left.
class KTCPreschoolBridge : public KTBehaviour {
    COMPONENT(KTCPreschoolBridge, KTBehaviour)
    Ref<KTSocket> socket;       // on the planks
    List<RGameObject> bridgeR;  // the planks
    float depth = 0;            // how far the middle sags, in units; 0: all planks sag alike, by 0.05
    bool restsAtZero = false;   // all of them rest at local (0, 0); false: where content has them

    void Start() override {
        for (auto& plank : bridgeR) planksAtRest.push_back(RestOf(GetFrom<Transform>(plank.Target())));
        socketAtRest = RestOf(GetFrom<Transform>(socket));
        Rest();
    }

    void WhenLoaded() override {
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::HandleRecievedSocket);
        Listen(socket->OnRemovedObject, &Self::HandleRemovedSocket);
        if (socket->Count() > 0) HandleRecievedSocket();
    }

    void BeforeSave() override {
        if (!restsAtZero) Rest();  // the next start finds it like this
    }

  private:
    float Sag() const { return depth > 0 ? depth : 0.05f; }  // of the lowest plank
    Vector2 RestOf(const Ref<Transform>& part) const {
        return restsAtZero || !part ? Vector2() : Vector2(part->LocalPosition());
    }

    void Rest() {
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
            float height = Lerp(from, -Sag(), part);
            MoveSocket(height);
            for (size_t i = 0; i < bridgeR.size(); ++i) {
                float partOfBridge = float(i + 1) / float(bridgeR.size() + 1);
                MovePlank(i, {0, depth > 0 ? height * std::sin(kPi * partOfBridge) : height});
            }
        });
    }

    Routine ShakeBridge() {
        constexpr float kLasts = 4;  // seconds
        MoveSocket(0);
        co_await Over(kLasts, [this](float part) {
            float wave = Sag() * std::sin(5 * Time::Now()) * (1 - part);
            for (size_t i = 0; i < bridgeR.size(); ++i) {
                float sideways = i % 2 ? -0.09f : 0.09f;
                MovePlank(i, {sideways * wave, 0.36f * wave});
            }
        });
    }

    void MoveSocket(float height) { PlaceAt(socket, socketAtRest + Vector2(0, height)); }
    void MovePlank(size_t number, Vector2 offset) {  // as the plank sees it, which may be tilted
        auto plank = GetFrom<Transform>(bridgeR[number].Target());
        if (plank) PlaceAt(plank, planksAtRest[number] + Vector2(plank->LocalRotation() * Vector3(offset)));
    }

    List<Vector2> planksAtRest;
    Vector2 socketAtRest;

    RoutineHandle moving;
};
DESCRIBE(KTCPreschoolBridge, socket, bridgeR, depth, restsAtZero).ContentOnly({"depth", "restsAtZero"});

}  // namespace
