#pragma once
#include "core/script.h"

// A parachute: lies packed, is worn packed, hangs open in the sky and lies open on the ground.
class KTEParachuteFixer : public KTBehaviour {
    COMPONENT(KTEParachuteFixer, KTBehaviour)

    RComponent dragCollider;
    RGameObject offCharState, onCharState, groundOpenState, openState;  // its looks

    void OpenParachute();
    void LetDownParachute();

    void Start() override;  // packed, however it was left

  private:
    void HandleSocketReceive(KTSocket* socket);
    void HandleSocketRemove(KTSocket* socket);
    void ShowLying() { ShowOnly({&offCharState}); }
    void ShowWorn(const RGameObject* openLook = nullptr) { ShowOnly({&onCharState, openLook}); }
    void ShowOnly(std::initializer_list<const RGameObject*> looks);
    void SetDrawnAsOne(bool on);  // false in the sky: its parts are drawn among those of the wearer

    Ref<KTSocket> accessorySocket;
};
