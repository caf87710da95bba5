#pragma once
#include <filesystem>
#include <optional>
#include <set>

#include "core/basics/saved_files.h"
#include "core/objects/share_item.h"
#include "serialization/restoration.h"

class KTRoom;
class RuntimeAssetDatabase;

// The parts of KTSharing that deal with sibling apps. Each app has a folder with its name in the shared folder, and in
// it a list of its shared things. Keep the DatabaseLock while you call these functions.
namespace Travelling {

using ShareInformation = KTShareItem::ShareInformation;
using Predicate = std::function<bool(const ShareInformation&)>;
enum class AppChoice { OtherApps, AllApps };  // all: also this app

// The folder of an app; empty when no app with that name has saved here. Anybody can write names into the shared files,
// so use only this function to get a path from a name.
std::filesystem::path FolderOf(const std::string& game);
std::filesystem::path OwnFolder();
std::filesystem::path FileOf(const KTRoom& room);
std::set<std::filesystem::path> FilesOfRemovedRooms();  // content no longer has the rooms, or has given them new names
List<std::filesystem::path> GetOtherGamesPath();

// ---- lists of shared things
// Things of other apps may only use a limited amount of memory here. Sends the oldest ones home, and returns the rest.
ListOfSharedItems UpdateOtherObjectsList();
void SaveLists(const ListOfSharedItems& imported, TempFileHolder& files);
// The things that an app has: those of its last save, without those that other apps have taken since then. Null when
// the app has never saved.
std::optional<ListOfSharedItems> SharedListOf(const std::string& game);
// Things that have only woken up in the saved copy are known to other apps now, so they get their records here.
void AddRecordsOfSavedItems();
ListOfSharedItems SharedListOfOtherApps();  // the lists of all other apps together
// The things in the last saves of other apps. A person who went to another app may have taken a thing along.
class ThingsElsewhere {
  public:
    ThingsElsewhere();
    // A thing that this app had at that time is elsewhere only if another app has saved it since then. In older saves
    // it is from before it came here.
    bool Contains(const GameObject& thing, std::filesystem::file_time_type wasHere) const;

  private:
    struct SavedFile {
        std::filesystem::file_time_type time;
        std::string content;
    };
    ListOfSharedItems listedThings;
    List<SavedFile> savedFiles;
};
// Removes the things from the scene that another app has taken since this app's last save.
void CheckIfSharableBelongsToScene();
void DeleteItemFromLists(const Predicate& shouldDelete, AppChoice apps, TempFileHolder& files);
void AddObjectsToSharableList(const std::filesystem::path& game, const List<ShareInformation>& things,
                              TempFileHolder& files);

// ---- characters, which all apps see
// All characters that aren't about to leave the scene, also those who never travel.
List<Ref<KTDraggableObject>> Characters();
// Destroys characters of other apps that nobody has touched here, because this app must not save them.
void DestroyVisitors();
// Removes characters that another app has saved since they were read here. They are in that app now, and a save here
// would undo what happened to them there.
void RemoveCharactersSavedElsewhere();
void SaveSharableObjects(TempFileHolder& files, AssetDatabase& assets);
// Brings characters that aren't in the scene: visitors, and with AllApps own characters that are in no room. The files
// of roomsAsShipped were missing or damaged.
void LoadSharableObjects(AppChoice apps, Restoration& restoration, const List<Ref<GameObject>>& roomsAsShipped);
void DeleteItemsFromSharable(const Predicate& shouldDelete, AppChoice apps, TempFileHolder& files);

// Whether the shared pictures and sounds need much space, and much more than when this was true last.
bool HaveAssetsGrown(const RuntimeAssetDatabase& assets);
void DeleteUnusedAssets(RuntimeAssetDatabase& assets);  // those that no saved thing of any app needs

// ---- things sent home
void SendHome(KTShareItem* item, const std::filesystem::path& homeFolder, TempFileHolder& files, AssetDatabase& assets);
void LoadPrefabsFromRestore(Restoration& restoration, const Event<KTShareItem*>& onLoaded);
void DeletePrefabsInRestoreFolder(TempFileHolder& files);  // those that the scene has taken in

}  // namespace Travelling
