#pragma once
#include <filesystem>
#include <map>

#include "core/game/singletons.h"

// The progress: the small things that are no part of a room. They stand in two files named "Save.json", one that all
// sibling apps share and one of this app alone. Whoever changes something calls Save. What saves the town beside the
// game writes none of them: they would be older than the game's.
class KTSaveManager : public ManagerSingleton<KTSaveManager> {
    ASSET(KTSaveManager, ManagerSingleton<KTSaveManager>)

    struct CommonData {
        RECORD(CommonData)
        Event<int> OnHeartsChaged;
        int _hearts = 0;
        int lastReset = 0;                             // how often any of the apps has deleted all saves
        int mapVersion = 0;                            // of the map that was saved last
        std::string showInFront, showCarInFront, car;  // identifiers of apps, and the car that goes there

        int Hearts() const { return _hearts; }
        void SetHearts(int value) {
            _hearts = value;
            OnHeartsChaged(value);
        }
    };
    struct DailyGifts {
        RECORD(DailyGifts)
        Event<int> OnNewDay;      // with currentWeekDay
        int currentWeekDay = 0;   // rewards so far
        int64_t lastYearDay = 0;  // of the last one, as a BinaryDate

        bool IsNewDay() const;  // a whole day has passed since the last reward, or the clock was wrong then
        void CollectDay();
    };
    struct UpdateInformations {
        RECORD(UpdateInformations)
        std::vector<int64_t> recievedGameUpdates;  // dates of the builds that this app's saves have been with
        std::string lastAppId;                     // of the app that saved the rooms
        std::string gameName;
        int lastReset = 0;  // up to which this app has followed

        void AddCurrentGameVersion();
        int64_t LatestGameBuild() const;
        bool IsUpdateInstall() const;  // this build is newer than all of them; also when there is none
    };
    struct RoomInformations {
        RECORD(RoomInformations)
        std::string lastRoom;        // that the player left, never the start room
        float lastRoomPosition = 0;  // of the camera, as a part of the room's width
    };
    CommonData commonData;
    DailyGifts dailyGifts;
    UpdateInformations versioning;
    RoomInformations roomInformations;

    static std::filesystem::path LocalPath();
    static std::filesystem::path GeneralPath();
    void Save();
    void SaveSoon() { Frame::IsRunning() ? void(isDue = true) : Save(); }  // once what a finger did is seen
    // Takes in what others have written. A record that is damaged or missing is as this app knew it last. Throws when a
    // file can't be read just now; then nothing is saved, either, until it can.
    void Load();
    // Since this app's rooms were read, another one saved them or deleted all saves.
    bool HasChangedHands() const;
    void FollowReset();

    void HandleAwake() override;
    void HandleStart() override;
    void HandleDisable() override { Save(); }

  private:
    static const AtFrame savingSoon;
    bool Write(const std::filesystem::path& path, const std::string& text);
    bool HasNews(const std::filesystem::path& path, const std::string& content);
    bool Read(const std::filesystem::path& path, const std::string& content);
    void HandlePathFound(Object*);
    void HandleFocus(Object*);
    void HandleUnfocus(Object*) { Save(); }

    bool isRead = false, isDue = false;
    std::string knownCommonData;                         // as it was last read or written
    std::map<std::filesystem::path, std::string> known;  // what each file held then
};
