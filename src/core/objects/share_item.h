#pragma once
#include <optional>

#include "core/game/behaviour.h"
#include "core/game/saved_references.h"

struct ICharacter;

// Marks a thing that travels between sibling apps: a character, or a thing that a character wears or carries. When a
// finger touches the thing in an app, the thing belongs to that app from then on.
class KTShareItem : public KTBehaviour {
    COMPONENT(KTShareItem, KTBehaviour)

    struct ShareInformation {
        RECORD(ShareInformation)
        std::string originGame = "none", currentGame = "none";  // names of apps
        int objectID = -1;                                      // its identifier in the app where it was made
        int staticObjectID = 0;                                 // fixed in content; 0 for things made while playing
        float memorySize = 0;                                   // megabytes

        int Number() const { return staticObjectID ? staticObjectID : objectID; }
        bool BelongToThisGame() const;
        bool IsFromThisGame() const;
        std::string ToString() const { return originGame + "_" + std::to_string(objectID); }
        bool operator==(const ShareInformation& other) const;  // the same thing, whoever has it
    };
    ShareInformation shareInformations;
    bool enabledSharing = false;

    // All share items of the scene, also switched-off ones. Without items that are leaving the scene, and without items
    // that never woke up in any app.
    static List<Ref<KTShareItem>> shareItems();

    bool IsFromThisGame() const { return shareInformations.IsFromThisGame(); }
    bool HasRecord() const { return shareInformations.originGame != "none"; }  // it has woken up in an app
    Ref<ICharacter> Character() const;
    bool ImDone() const { return imDone; }  // it leaves the scene
    void SetDone();                         // also marks all things that it carries
    void UpdateCurrentGame();               // from now on, it belongs to this app, with all that it carries
    void ProperDestroy();                   // all that it carries goes back to its place
    // Another app has the item now, with the things that were saved with it. Things that it got later stay.
    void LeaveToOtherApp();

    // What an item carries in the saved town counts as saved with the item. Call NoteSavedThings in the copy that saves
    // the town, and FinishSave in the game when the save has succeeded.
    static void NoteSavedThings();
    static void FinishSave();
    void MarkAsSaved();  // the same for one item that was just read from a file
    bool IsSaved() const { return thingsSavedWithIt.has_value(); }  // it was saved at least once
    List<Ref<KTDraggableObject>> ThingsTakenSinceSave() const;      // saved with it, but elsewhere in the scene now
    size_t importedHash = 0;  // hash of the data from which it was read, if another app saved it; otherwise 0

    void Awake() override;
    void Start() override;

  private:
    void ListenToDraggable();
    void HandleOnPointerDown() { UpdateCurrentGame(); }
    void HandleSocketEvent(KTSocket* socket);
    void LeaveNewThings();
    void DestroyTakenThings();

    bool imDone = false;
    using Things = List<Ref<KTDraggableObject>>;
    std::optional<Things> thingsSavedWithIt;  // none: it was never saved
};

// The shared things that an app has. Each app saves this list in a file that its sibling apps read.
struct ListOfSharedItems {
    RECORD(ListOfSharedItems)
    List<KTShareItem::ShareInformation> data;

    static ListOfSharedItems OfScene();
    bool Contains(const KTShareItem::ShareInformation& information) const;
};

// A reference to a thing that travels between sibling apps. It finds the thing even if that came back as a new object.
struct RShareItem : InstanceList<RShareItem> {
    RECORD(RShareItem)
    Ref<KTShareItem> _shareItem;
    int ShareItemId = 0;

    Ref<KTShareItem> Target() const { return _shareItem; }
    void SetTarget(KTShareItem* item);
    bool IsAssigned() const { return _shareItem; }
    static void AssignAll();
};
