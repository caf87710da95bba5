#pragma once
#include <optional>

#include "core/objects/behaviour.h"

struct ICharacter;

// Marks a thing that travels between sibling apps: a character, or what it wears or carries. Whoever touches it in an
// app takes it over for that app.
class KTShareItem : public KTBehaviour {
    COMPONENT(KTShareItem, KTBehaviour)

    struct ShareInformation {
        RECORD(ShareInformation)
        std::string originGame = "none", currentGame = "none";  // names of apps
        int objectID = -1;                                      // its identifier where it was made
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

    // Those of the scene, also what is switched off, but neither what leaves it nor what never woke up in any app.
    static std::vector<Ref<KTShareItem>> shareItems();

    bool IsFromThisGame() const { return shareInformations.IsFromThisGame(); }
    Ref<ICharacter> Character() const;
    bool ImDone() const { return imDone; }  // it leaves the scene
    void SetDone();                         // with all that it carries
    void UpdateCurrentGame();               // takes it over for this app, with all that it carries
    void ProperDestroy();                   // and what travels with it: what else it carries stays here

    // What all of them carry now is about to be saved; and then it was: that travels.
    static void NoteLoads();
    static void LoadsAreSaved();
    void LoadIsSaved();
    bool IsSaved() const { return saved.has_value(); }            // it was at least once
    std::vector<Ref<KTDraggableObject>> TakenSinceSaved() const;  // out of its hands, and still in the scene
    size_t cameAs = 0;  // the hash of what another app had saved of it, if it came from there

    void Awake() override;
    void Start() override;

  private:
    void ListenToDraggable();
    void HandleOnPointerDown(Object*, Vector2) { UpdateCurrentGame(); }
    void HandleSocketEvent(Object* sender, KTSocket* socket);
    void NoteLoad();
    void LeaveNewLoad();

    bool imDone = false;
    using Load = std::vector<Ref<KTDraggableObject>>;
    Load noted;
    std::optional<Load> saved;  // none: all that it carries
};

// What an app keeps in a file for its siblings to read: the shared things that it has.
struct ListOfSharedItems {
    RECORD(ListOfSharedItems)
    std::vector<KTShareItem::ShareInformation> data;

    static ListOfSharedItems OfScene();
    bool Contains(const KTShareItem::ShareInformation& information) const;
};
