#pragma once
#include <filesystem>
#include <optional>

#include "core/persistence/saved_files.h"
#include "core/persistence/share_item.h"
#include "serialization/restoration.h"

class KTRoom;
class RuntimeAssetDatabase;

// The parts of KTSharing that deal with sibling apps. Each has a folder of its name in the shared one, with a list of
// the shared things that it has. All of this happens within the DatabaseLock.
namespace Travelling {

using ShareInformation = KTShareItem::ShareInformation;
using Predicate = std::function<bool(const ShareInformation&)>;

// Empty when no app of that name has been here. Names come from shared files, which anybody may write: this is the only
// way from one to a path.
std::filesystem::path FolderOf(const std::string& game);
std::filesystem::path OwnFolder();
std::filesystem::path FileOf(const KTRoom& room);
std::vector<std::filesystem::path> GetOtherGamesPath(bool includeOwn = false);

// --------------------------------------------------------------------------------------------------- who has what
// What other apps' things may need here has a limit: the oldest are sent home. The answer is what stays.
ListOfSharedItems UpdateOtherObjectsList();
void SaveLists(const ListOfSharedItems& imported, TempFileHolder& files);
// What that app has: what it had when it was saved last, without what others have taken over since. Null when it never
// was.
std::optional<ListOfSharedItems> ListOf(const std::string& game);
ListOfSharedItems ListOfOthers();  // of all of them together
// What other apps had when they were saved last: somebody who went there may have taken it along.
class ThingsElsewhere {
  public:
    ThingsElsewhere();
    bool Contain(const GameObject& thing) const;

  private:
    ListOfSharedItems listed;
    std::string saved;  // all of their files, one behind the other
};
// What another app took over since this one saved leaves the scene.
void CheckIfSharableBelongsToScene();
void DeleteItemFromLists(const Predicate& shouldDelete, TempFileHolder& files, bool includeOwn = false);
void AddObjectsToSharableList(const std::filesystem::path& game, const std::vector<ShareInformation>& things,
                              TempFileHolder& files);

// ------------------------------------------------------------------------------------- characters, which all apps see
// Those of other apps that nobody has touched here are never saved here.
void DestroyVisitors();
// Who was saved by another app since being read here is there: what is saved here would undo what happened there.
void LeaveToOthers();
void SaveSharableObjects(TempFileHolder& files, AssetDatabase& assets);
// Takes in whoever isn't in the scene: visitors, and own characters that no room holds. asShipped: the rooms of which
// there is no sound file.
void LoadSharableObjects(Restoration& restoration, const std::vector<Ref<GameObject>>& asShipped);
void DeleteItemsFromSharable(const Predicate& shouldDelete, TempFileHolder& files, bool includeOwn = false);

// Takes out of the shared pictures and sounds what no saved thing of any app needs, if that is much of them.
void DropUnusedAssets(RuntimeAssetDatabase& assets);

// ------------------------------------------------------------------------------------------------ things sent home
void SendHome(KTShareItem* item, const std::filesystem::path& home, TempFileHolder& files, AssetDatabase& assets);
void LoadPrefabsFromRestore(Restoration& restoration, const Event<KTShareItem*>& onLoaded);
void DeletePrefabsInRestoreFolder(TempFileHolder& files);  // which the scene has meanwhile

}  // namespace Travelling
