#pragma once
#include <filesystem>
#include <map>

#include "core/game/singletons.h"

// The key of a preference that belongs to the town: it is deleted with all saves, also when an update or another app
// deletes them. So it can't keep what a child has made. Make it a static variable.
struct TownPreference {
    TownPreference(const char* key);
    operator std::string() const { return key; }
    const char* key;
};

// The progress: small values that belong to no room, like hearts and gifts. There are two files named "Save.json": one
// for all sibling apps, and one for this app alone. Call Save after each change. A copy of the game that saves the town
// doesn't write these files, because its values would be older than the game's.
class KTSaveManager : public ManagerSingleton<KTSaveManager> {
    ASSET(KTSaveManager, ManagerSingleton<KTSaveManager>)

    struct CommonData {
        RECORD(CommonData)
        Event<int> OnHeartsChaged;
        int _hearts = 0;
        int lastReset = 0;                             // how often any of the apps has deleted all saves
        int mapVersion = 0;                            // version of the map that was saved last
        std::string showInFront, showCarInFront, car;  // identifiers of apps, and the car that goes there

        int Hearts() const { return _hearts; }
        void SetHearts(int value) {
            _hearts = value;
            OnHeartsChaged(value);
        }
    };
    struct DailyGifts {
        RECORD(DailyGifts)
        Event<int> OnNewDay;      // raised by IsNewDay, with currentWeekDay
        int currentWeekDay = 0;   // rewards so far
        int64_t lastYearDay = 0;  // date of the last reward, as a BinaryDate

        bool IsNewDay() const;  // a whole day has passed since the last reward, or the clock was wrong then
        void CollectDay();
    };
    struct UpdateInformations {
        RECORD(UpdateInformations)
        List<int64_t> recievedGameUpdates;  // dates of the builds that have used this app's saves
        std::string lastAppId;              // identifier of the app that saved the rooms last
        std::string gameName;
        int lastReset = 0;  // the value of commonData.lastReset that this app has followed

        void AddCurrentGameVersion();
        int64_t LatestGameBuild() const;
        bool IsUpdateInstall() const;  // this build is newer than the last of them, or there is none
    };
    struct RoomInformations {
        RECORD(RoomInformations)
        std::string lastRoom;        // the room that the player left last; never the start room
        float lastRoomPosition = 0;  // where the camera was, as a part of the room's width
    };
    CommonData commonData;
    DailyGifts dailyGifts;
    UpdateInformations versioning;
    RoomInformations roomInformations;

    static std::filesystem::path LocalPath();
    static std::filesystem::path GeneralPath();
    void AddHearts(int more);  // saves, too; a negative number takes hearts away
    void Save();
    void SaveSoon();  // after the frame's picture is shown
    // Reads what other apps have written. For a damaged or missing record, the last values that this app knew stay.
    // Throws when a file can't be read at the moment. Then nothing is saved until the file can be read.
    void Load();
    // Whether another app has saved this app's rooms, or deleted all saves, since this app read its rooms.
    bool WasChangedByOtherApp() const;
    void FollowReset();  // forgets what belonged to the deleted town

    void HandleAwake() override;
    void HandleStart() override;
    void HandleDisable() override { Save(); }

  private:
    static const AtFrame savingSoon;
    bool Write(const std::filesystem::path& path, const std::string& text);
    bool TakeNews(const std::filesystem::path& path, const std::string& content);
    bool Read(const std::filesystem::path& path, const std::string& content);
    bool ReadRecord(const std::string& name, const std::string& json);
    void HandlePathFound();
    void HandleFocus();
    void HandleUnfocus() { Save(); }

    bool isRead = false;
    bool savesAtFrameEnd = false;
    std::string commonDataInFile;                               // as it was last read or written
    std::map<std::filesystem::path, std::string> fileContents;  // as they were then
};
