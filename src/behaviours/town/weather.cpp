/*
 * Keeps the town's weather and applies it to the rain effects, at the start, on request, and by
 * chance when the player enters a listed room.
 */
#include "behaviours/town/weather.h"

#include "core/objects/camera_manager.h"
#include "engine/math/random.h"
#include "engine/particles/particle_system.h"

DESCRIBE(KTEWeather, weather, daytime, rainRoom, rainParticles, autoChange, chance);
METHODS(KTEWeather, Rain, Sunny, SetWeather);

void KTEWeather::Start() {
    if (auto& cameras = KTCameraManager::Instance()) Listen(cameras->onRoomChanged, &Self::HandleRoomChange);
    SetRaining(weather == Weather::Rain);
}

void KTEWeather::SetWeather(Weather to) {
    weather = to;
    SetRaining(to == Weather::Rain);
}

void KTEWeather::HandleRoomChange(RoomInformations* room) {
    // Without autoChange the rain stays as SetWeather left it.
    if (weather != Weather::Rain || !autoChange) return;
    for (auto& wet : rainRoom) {
        if (wet.RoomName != room->RoomName) continue;
        SetRaining(Random::Value() < chance);
        // The first entry with this name decides, so a room listed twice isn't drawn for twice.
        return;
    }
}

void KTEWeather::SetRaining(bool on) {
    if (!rainParticles) return;
    // Hidden effects are included, so they match the weather once they are shown.
    for (auto* rain : rainParticles->gameObject->AllWithin<ParticleSystem>(Inactive::Include)) rain->emission = on;
    for (auto* rushing : rainParticles->gameObject->AllWithin<AudioSource>(Inactive::Include)) rushing->mute = !on;
}
