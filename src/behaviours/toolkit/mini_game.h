#pragma once
#include <optional>

#include "core/basics/user_interface.h"
#include "core/script.h"

// The frame around a small game in a room of its own. During the game the interface and the menu strip are hidden, and
// the camera stands still. It ends at the latest when the player leaves the room or looks at another app, and in a
// saved town, so that nothing stays hidden. With two games at once, all comes back after both have ended. A game has it
// as a member:
//
//     MiniGame session{"PipeMinigame"};       // this name is reported like a room's, until the end; may be left out
//     session.Begin(this, &Self::HandleEnd);  // drops the things that fingers hold
//     session.LookAt(board);
//     session.End();                          // calls HandleEnd, which is also called when the game ends by itself
class MiniGame {
  public:
    explicit MiniGame(const char* reported = nullptr) : reported(reported) {}
    ~MiniGame() { GiveBackInterface(); }
    MiniGame(const MiniGame&) = delete;
    MiniGame& operator=(const MiniGame&) = delete;

    // `ownInterface` is the game's own part of the interface. It stays visible.
    template <class C, class B>
    void Begin(C* game, void (B::*ended)(), const KTUserInterface* ownInterface = nullptr) {
        Begin(
            game, [game, ended] { (game->*ended)(); }, ownInterface);
    }

    void Begin(KTBehaviour* game, std::function<void()> ended, const KTUserInterface* ownInterface = nullptr);
    void LookAt(const Component* middle);  // the camera jumps there
    void LookFrom(Vector3 camera);         // the camera's place in the world; its height comes back at the end
    void End();
    explicit operator bool() const { return bool(whenEnded); }  // while it is played

  private:
    void CallEnded();
    void GiveBackView();
    void GiveBackInterface();

    const char* reported;
    std::function<void()> whenEnded;
    List<Ref<KTUserInterface>> hiddenInterfaces;
    std::string gameRoomName;
    bool couldSlide = false;
    std::optional<Vector3> cameraBeforeGame;
    bool hasListeners = false;  // for saves and room changes
};

// Shows or hides the interface of a game, if it has one. Its Canvas may be switched off in content.
void SetOverlayShown(const Ref<GameObject>& overlay, bool shown);
