#pragma once
#include <string>

#include "engine/object/list.h"

// Connects the town's rules with everything around the rooms: the gift screen, the hearts, the app itself. (For the
// menu strip, see IMenu.) The rules ask and tell through this class, and don't know the other side. A class that wants
// to answer or to be told defines one static object of a subclass, next to its own code.
class ISurroundings {
  public:
    virtual bool IsGiftScreenVisible() const { return false; }  // while true, the back key does nothing
    virtual bool HasCanvas() const { return false; }            // for messages; without it, the back key does nothing
    virtual bool CloseFrontScreen() const { return false; }     // closes a screen in front of the room; false: none
    virtual bool IsSavingAllowed() const { return false; }      // the device allows the town to save files
    virtual void ShowSavingFailed() const {}                    // tells the player that the town can't be saved
    virtual void GenerateHearts() const {}                      // it's time for new hearts
    virtual void EndHearts() const {}                           // hearts can't buy anything more
    // The following calls are for analytics.
    virtual void LogStartRoomLeft() const {}  // the player leaves the start room
    virtual void LogRoom(const std::string& /*room*/) const {}
    virtual void LogReset() const {}

    // Whether any of them says yes: Any(&ISurroundings::HasCanvas).
    static bool Any(bool (ISurroundings::*question)() const) {
        for (auto* part : All())
            if ((part->*question)()) return true;
        return false;
    }

    template <class... Args>
    static void Tell(void (ISurroundings::*news)(Args...) const, const std::type_identity_t<Args>&... args) {
        for (auto* part : All()) (part->*news)(args...);
    }

  protected:
    ISurroundings() { All().push_back(this); }
    ~ISurroundings() = default;

  private:
    static List<const ISurroundings*>& All();
};
