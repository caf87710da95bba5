#pragma once
#include "core/game/general_game_manager.h"
#include "core/script.h"

// The weather of the town. While it rains, every visit to one of the rain's rooms decides anew whether it pours there.
class KTEWeather : public MonoSingleton<KTEWeather> {
    COMPONENT(KTEWeather, MonoSingleton<KTEWeather>)
    enum class Weather : int32_t { Sunny, Rain, Snow };
    enum class DayTime : int32_t { Night = 12, Day = 32 };

    Weather weather = Weather::Sunny;
    DayTime daytime = DayTime::Day;
    std::vector<RoomInformations> rainRoom;
    Ref<Transform> rainParticles;  // all systems below it, and what is heard with them
    bool autoChange = false;
    float chance = 0;  // that it pours

    bool isDay() const { return daytime == DayTime::Day; }
    void Rain() { SetWeather(Weather::Rain); }
    void Sunny() { SetWeather(Weather::Sunny); }
    void SetWeather(Weather to);

    void Start() override;

  private:
    void HandleRoomChange(RoomInformations* room);
    void Pour(bool on);
};
ENUM(KTEWeather::Weather, Sunny, Rain, Snow)
ENUM(KTEWeather::DayTime, Night, Day)
