#pragma once
#include "behaviours/characters/mannequin.h"
#include "behaviours/toolkit/effect.h"

// An instrument. It sounds as long as a person holds or wears it and is seen. It may need the person's other hand, or
// both hands.
class KTEInstrument : public KTInteractive {
    COMPONENT(KTEInstrument, KTInteractive)
    enum class DisableHands : uint8_t { None, Left, Right, Both };

    Ref<AudioClip> loopSound;
    bool isPlaying = false;
    DisableHands disableHands{};  // these hands are empty and closed meanwhile
    float volume = 1;

    void PlayEffects();  // does nothing in the menu strip
    void StopEffects();

    void Awake() override;
    void Start() override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket* socket) override;
    void OnDestroy() override { LeaveHolder(); }
    void OnRoomShownOrHidden(bool shown) override {  // people who are in view after a restart send no event
        if (character && shown) PlayEffects();
        if (character && !shown) HandleInvisible();
    }

  private:
    bool FindHolder();
    void FollowCharacter();
    void StopFollowing();
    void LeaveHolder();
    void HandleVisible() { PlayEffects(); }
    void HandleInvisible();
    void HandleManualAdd() { HandleInvisible(); }
    void HandleHands(bool open);  // opens or closes the hands that it needs

    Ref<KTECharacterController> character;
    Ref<KTECharacterMannequin> mannequin;
    OwnSound loop;
    Effect notes;
};
