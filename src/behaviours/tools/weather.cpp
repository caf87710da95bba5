/*
 * Switches the rain of the whole town, and runs the small things that go with it: drops that fall
 * one by one, and an umbrella. A change of weather or of room ends in Pour, which turns the
 * particles and their sounds on or off together. The drops work in rounds: the controller gathers
 * them, releases one after the other, and each hides itself when it meets the bowl. The umbrella
 * keeps no state of its own and reads from its open picture whether it is open.
 */
#include "behaviours/tools/weather.h"

#include "behaviours/tools/cave_bowl.h"
#include "core/game/camera_manager.h"
#include "core/game/sound_manager.h"
#include "engine/math/random.h"
#include "engine/particles/particle_system.h"

DESCRIBE(KTEWeather, weather, daytime, rainRoom, rainParticles, autoChange, chance);
METHODS(KTEWeather, Rain, Sunny);

void KTEWeather::Start() {
    if (auto& cameras = KTCameraManager::Instance()) Listen(cameras->onRoomChanged, &Self::HandleRoomChange);
    Pour(weather == Weather::Rain);
}

void KTEWeather::SetWeather(Weather to) {
    weather = to;
    Pour(to == Weather::Rain);
}

void KTEWeather::HandleRoomChange(RoomInformations* room) {
    if (weather != Weather::Rain || !autoChange) return;
    // A room that isn't in the list leaves the rain as the last decision set it.
    for (auto& wet : rainRoom) {
        if (wet.RoomName == room->RoomName) {
            // With a chance of 0.3, about three visits in ten bring rain.
            Pour(Random::Value() < chance);
            return;
        }
    }
}

void KTEWeather::Pour(bool on) {
    if (!rainParticles) return;
    // Systems and sounds that are switched off are set too, so they are right when they appear
    // later.
    for (auto* rain : rainParticles->gameObject->AllBelow<ParticleSystem>(Inactive::Include)) rain->emission = on;
    for (auto* rushing : rainParticles->gameObject->AllBelow<AudioSource>(Inactive::Include)) rushing->mute = !on;
}

// -------------------------------------------------------------------------------------------------------- single drops

namespace {

// A drop that falls. In the bowl of a cave it adds to the water.
class KTERainDrop : public KTInteractive {
    COMPONENT(KTERainDrop, KTInteractive)
    Ref<AudioClip> dropletSound;

    void Start() override { initPosition = WorldPosition(); }
    void OnAir(Object*) override {
        // The line covers the whole way from the start position, so a socket passed between two
        // calls is still found.
        for (auto& hit : Physics2D::LinecastAll(initPosition, WorldPosition(), LayerMask::Of("L_SOCKET"))) {
            if (hit.collider->gameObject->GetName() != "OldBowlSocketParent_socket") continue;
            KTSoundManager::Instance()->GetAt(WorldPosition(), dropletSound)->Play();
            if (auto bowl = hit.collider->Below<KTEBowlFromCave>()) bowl->CatchDrop();
            // The drop stays hidden until the controller's next round. Returning here counts it
            // once, even if the line meets a second matching socket.
            SetActive(false);
            return;
        }
    }

  private:
    Vector2 initPosition;
};
DESCRIBE(KTERainDrop, dropletSound);

// Lets drops fall one after the other, and gathers them when all are down.
class KTERaindropController : public KTBehaviour {
    COMPONENT(KTERaindropController, KTBehaviour)
    std::vector<RGameObject> rainRCompList;

    // Drops in the air are put back before saving. The routine doesn't release them again until
    // its next round.
    void BeforeSave() override { Gather(); }
    void Start() override { StartRoutine(YRain()); }

  private:
    // Below(3) gives 0, 1 or 2, so a wait lasts 2, 3 or 4 seconds.
    static Wait SomeTime() { return Seconds(float(2 + Random::Below(3))); }
    Routine YRain() {
        // An empty list has no front to wait for, so it must be ruled out first.
        if (rainRCompList.empty()) co_return;
        co_await Until([this] { return rainRCompList.front().IsAssigned(); });
        while (true) {
            // Drops that missed the bowl are still out at this point. A round of three drops has
            // four waits, so it takes 8 to 16 seconds.
            Gather();
            for (size_t i = 0; i < rainRCompList.size(); ++i) {
                co_await SomeTime();
                // The object is looked up after the wait, because it may have gone in the
                // meantime.
                auto drop = rainRCompList[i].Target();
                if (!drop) continue;
                drop->SetActive(true);
                drop->Get<KTDraggableObject>()->BeginDrop();
            }
            co_await SomeTime();
        }
    }

    void Gather() {
        for (auto& linked : rainRCompList) {
            auto drop = linked.Target();
            if (!drop) continue;
            auto draggable = drop->Get<KTDraggableObject>();
            draggable->StopFalling();
            draggable->Physics()->SetKinematic(true);
            draggable->Physics()->DraggableCollider()->SetEnabled(false);  // nobody picks up a drop
            // The parent comes first, since the zero position below is meant relative to it.
            drop->transform->SetParent(transform);
            drop->transform->SetLocalPosition({});
            drop->SetActive(false);
            draggable->UpdateSorting(500, SpriteLayer::S_INTERACTIVE);
        }
    }
};
DESCRIBE(KTERaindropController, rainRCompList);

// An umbrella that opens in a hand.
class KTEUmbrella : public KTInteractive {
    COMPONENT(KTEUmbrella, KTInteractive)
    Ref<AudioClip> openingUmbrella, closingUmbrella;
    KTSocketTag leftHand, rightHand, umbrellaHolder;
    Ref<Transform> flipThis;    // the open umbrella
    Ref<GameObject> notInHand;  // the closed umbrella

    void OnPointerDown(Object*, Vector2) override {
        // This must be asked before Open(false) hides the open picture, or the closing sound would
        // never play.
        if (flipThis->gameObject->ActiveSelf()) PlaySound(closingUmbrella);
        Open(false);
    }

    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        bool isLeft = socket->socketTag == leftHand.socketTag, isRight = socket->socketTag == rightHand.socketTag;
        if (isLeft || isRight) PlaySound(openingUmbrella);
        // The holder gets the closed umbrella, as both hand flags are false there. Other sockets
        // change nothing.
        if (isLeft || isRight || socket->socketTag == umbrellaHolder.socketTag) Open(isLeft || isRight, isLeft);
    }

  private:
    void Open(bool on, bool mirrored = false) {
        flipThis->gameObject->SetActive(on);
        flipThis->SetLocalScale({mirrored ? -1.f : 1, 1, 1});
        notInHand->SetActive(!on);
        // The colliders are updated last, once the other picture is showing.
        Draggable()->Physics()->UpdateDragCollider();
        Draggable()->Physics()->UpdateSupportCollider();
    }
};
DESCRIBE(KTEUmbrella, openingUmbrella, closingUmbrella, leftHand, rightHand, umbrellaHolder, flipThis, notInHand);

}  // namespace
