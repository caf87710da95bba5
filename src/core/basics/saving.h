#pragma once
#include "engine/object/event.h"

class KTShareItem;

// What the town asks and hears of its saving and restoring. KTSharing, in core/persistence, does both.
class Saving {
  public:
    static Saving* Instance();                                             // the KTSharing; there is always one
    static bool IsPreparingSave() { return Instance()->isPreparingSave; }  // while WhenPaused and BeforeSave run
    static bool IsLoading() { return Instance()->isLoading; }

    Event<> onBeforeSave;  // in the copy that saves, before BeforeSave of the components
    Event<> onBeforeLoad, onAfterLoad;

    // Things of this app that come back from another one. A method that listens already isn't called twice.
    template <class C, class B>
    void StartListenLoadObjectFromRestore(C* owner, void (B::*method)(KTShareItem*)) {
        onLoadedFromRestore.Renew(owner, method);
    }

    template <class C, class B>
    void StopListenLoadObjectFromRestore(C* owner, void (B::*method)(KTShareItem*)) {
        onLoadedFromRestore.Remove(owner, method);
    }

    virtual void SetupSharing() = 0;
    virtual bool Save() = 0;  // false when the town can't be saved
    // When another app uses the files, or the disk refuses one, Load tries again every few seconds. Nothing is saved
    // until it has read everything.
    virtual void Load() = 0;
    virtual void DeleteAllSavesOfGames() = 0;
    // Sends a thing, with all that it carries, back to the app that it came from; the caller destroys it then. False
    // when it can't go there and has to stay.
    virtual bool SaveToRestoreFolder(KTShareItem* item) = 0;

  protected:
    ~Saving() = default;
    Event<KTShareItem*> onLoadedFromRestore;
    bool isPreparingSave = false, isLoading = false;
};
