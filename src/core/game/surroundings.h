#pragma once
#include <string>
#include <vector>

// What is around the rooms: the gift screen, the hearts, the app itself. (IMenu is the strip below them.) The town's
// rules ask and tell all of it through here, and know none of it. A class that has an answer fills this in one static
// object, beside its own code.
class ISurroundings {
  public:
    virtual bool IsGiftScreenVisible() const { return false; }  // the back key does nothing then,
    virtual bool HasCanvas() const { return false; }            // nor while no canvas could show messages
    virtual bool GoBack() const { return false; }               // closes what is open before the room, if anything is
    virtual bool MaySave() const { return false; }              // the device lets the town keep its files
    virtual void TellUnsaved() const {}                         // the town can't be saved, which the player must know
    virtual void GenerateHearts() const {}                      // it's time for new ones
    virtual void EndHearts() const {}                           // nothing is left that they could buy
    // For those who count what is played with.
    virtual void LogPlay() const {}  // the start room is left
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
    static std::vector<const ISurroundings*>& All();
};
