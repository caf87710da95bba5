#pragma once
#include "core/game/user_interface.h"
#include "core/script.h"

// The shell of a small game that has a room to itself. While it is played the interface and the strip of people are put
// away, and the camera stands still. It ends at the latest when the room is left or the town is saved, so that neither
// ever stays locked. Where two are played at once, that holds until both have ended. A member of its game:
//
//     MiniGame shell{"PipeMinigame"};       // by which name it is reported, if it is, until its end
//     shell.Begin(this, &Self::HandleEnd);  // lets go what fingers hold
//     shell.LookAt(board);
//     shell.End();                          // calls HandleEnd, as everything that ends it does
class MiniGame {
  public:
    explicit MiniGame(const char* reported = nullptr) : reported(reported) {}
    ~MiniGame() { GiveBack(); }
    MiniGame(const MiniGame&) = delete;
    MiniGame& operator=(const MiniGame&) = delete;

    // mine is the piece of the interface that belongs to the game, and stays.
    template <class C, class B>
    void Begin(C* game, void (B::*ended)(), const KTUserInterface* mine = nullptr) {
        Begin(
            game, [game, ended] { (game->*ended)(); }, mine);
    }
    void Begin(KTBehaviour* game, std::function<void()> ended, const KTUserInterface* mine = nullptr);
    void LookAt(const Component* middle);  // the camera jumps there
    void End();
    explicit operator bool() const { return bool(whenEnded); }  // while it is played

  private:
    void Close();
    void GiveBack();

    const char* reported;
    std::function<void()> whenEnded;
    std::vector<Ref<KTUserInterface>> hidden;
    std::string room;  // whose camera is held
    bool couldSlide = false;
    bool isKnown = false;  // to whatever may end it
};
