#include "behaviours/town/weather.h"

#include "core/objects/camera_manager.h"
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
    for (auto& wet : rainRoom) {
        if (wet.RoomName != room->RoomName) continue;
        Pour(Random::Value() < chance);
        return;
    }
}

void KTEWeather::Pour(bool on) {
    if (!rainParticles) return;
    for (auto* rain : rainParticles->gameObject->AllBelow<ParticleSystem>(Inactive::Include)) rain->emission = on;
    for (auto* rushing : rainParticles->gameObject->AllBelow<AudioSource>(Inactive::Include)) rushing->mute = !on;
}
