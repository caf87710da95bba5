#pragma once
#include "core/game/general_game_manager.h"
#include "core/script.h"

// The weather of the town. While it rains and autoChange is set, each visit to a room of rainRoom decides by chance
// whether rain falls there.
class KTEWeather : public MonoSingleton<KTEWeather> {
    COMPONENT(KTEWeather, MonoSingleton<KTEWeather>)
    enum class Weather : int32_t { Sunny, Rain, Snow };
    enum class DayTime : int32_t { Night = 12, Day = 32 };

    Weather weather = Weather::Sunny;
    DayTime daytime = DayTime::Day;
    List<RoomInformations> rainRoom;
    Ref<Transform> rainParticles;  // its children are the effects and the sounds of the rain
    bool autoChange = false;
    float chance = 0;  // 0 to 1: how often rain falls in such a room

    bool isDay() const { return daytime == DayTime::Day; }  // for partners
    void Rain() { SetWeather(Weather::Rain); }
    void Sunny() { SetWeather(Weather::Sunny); }
    void SetWeather(Weather to);

    void Start() override;

  private:
    void HandleRoomChange(RoomInformations* room);
    void SetRaining(bool on);
};
ENUM(KTEWeather::DayTime, Night, Day)
