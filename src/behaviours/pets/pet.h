#pragma once
#include <set>

#include "behaviours/characters/figure.h"
#include "core/objects/hovering.h"
#include "core/objects/socket.h"

class KTECharacterController;

// A pet: stands where it is put, sits on seats and in hands, sleeps in baskets, and is dressed, fed, washed and dyed.
// Templates are in pets/.
class KTEPetController : public Figure {
    COMPONENT(KTEPetController, Figure)

    enum class PetBodyType : int32_t { Dog, Cat, Hamster, Bird, Lizard, Sloth, Bunny };

    // The places on a body. Mannequins have them, too.
    struct PetSocketData {
        RECORD(PetSocketData)
        Ref<KTSocket> hat;
        Ref<KTHovering> mouth;  // bowls, bottles and food are held to it
        Ref<KTSocket> shoesFront, shoesBack, outfit, neck, glasses;
    };

    // What a pet looks like. A body is drawn in layers: its fur, the pattern that was painted on, its own markings.
    struct PetVisualData {
        RECORD(PetVisualData)
        std::vector<Ref<Sprite>> standSprites, sitSprites;  // a layer each
        std::vector<Ref<Sprite>> headSprites;
        Ref<Transform> bodyTransform, headTransform;
        std::vector<Ref<SpriteRenderer>> bodyRenderers, headRenderers;  // a layer each
        Ref<SpriteRenderer> hairRenderer;
        Ref<SpriteRenderer> rightShoe, leftShoe;
        Ref<SpriteRenderer> eyesCloseRenderer, eyesOpenRenderer;

        void ChangeToStand() { ShowBody(standSprites, "Less StandSprites found than BodyRenderers"); }
        void ChangeToSit() { ShowBody(sitSprites, "Less SitSprites found than BodyRenderers"); }
        void OpenEyes() { ShowEyes(true); }
        void CloseEyes() { ShowEyes(false); }
        bool AreEyesOpen() const;

      private:
        friend class KTEPetController;
        void ShowBody(const std::vector<Ref<Sprite>>& sprites, const char* complaint);
        void ShowEyes(bool open);
    };

    std::vector<Color> colorShades;  // its own colours, a layer each
    PetBodyType bodyType{};
    PetVisualData visualData;
    PetSocketData socketData;
    Vector2 mouthOffset, hatOffset;  // from where the layout of its kind has them
    Ref<Sprite> sitDirtPattern, standDirtPattern;
    bool forcedHidden = false;      // by HideCharacter
    bool editSession = false;       // a change of pose moves nothing
    Ref<GameObject> _dirtPatterns;  // the dirt on it; null when it is clean

    Delegate OnChangeColor;

    // ---- pose. isReceiving: it stays like this, so fingers find it by its new outline
    void ChangeState(CharState state, bool force, bool isReceiving);
    void ChangeToStanding() { ChangeState(CharState::Standing, true, true); }
    void ChangeToSit() { ChangeState(CharState::Sitting, true, true); }
    void ForceUpdatePositions();
    void ForceUpdateSprites();
    void EnableBody() { ShowWorn(true); }
    void DisableBody() { ShowWorn(false); }  // hides outfit and shoes
    void ChangedToSit() { OnSit(this); }     // these only tell
    void ChangedToStand() { OnStand(this); }
    void ChangedToSleep() { OnSleep(this); }

    // ---- grooming. Layers and colours go by their numbers; what doesn't exist is ignored
    void Dye(int patternIndex, int paletteIndex);
    void UnDye(int patternIndex, bool lerp);  // back to its own colour; lerp: within three seconds
    void ResetDye(bool lerp);
    void BeforeSave() override;  // no colour stays half washed out
    void ApplyPatterns(const Ref<Sprite>& sitPattern, const Ref<Sprite>& standPattern);  // seen from the next pose on
    void ResetPatterns() { ApplyPatterns(nullptr, nullptr); }
    void SetDirtPatterns();
    void ResetDirtPatterns();
    void addShampoo(const GameObject* bubbles, const Ref<AudioClip>& bubbleSound, float resetAfter);  // seconds
    void removeShampooPS();  // and with it the dirt
    bool hasShampooPS() const;
    void SortHatAndMask(const Component* /*hat*/, const Component* /*mask*/) { removeShampooPS(); }

    // ---- the menu strip
    void HideCharacter();
    void ShowCharacter();
    static std::string GetGroupString(PetBodyType type) { return std::string(NameOf(type)); }
    std::string GetGroupString() const override { return GetGroupString(bodyType); }
    void VisibilityStatusChanged(bool status);  // false: it goes into the strip, and comes back when it is picked up
    void PullOutFromMenu() { VisibilityStatusChanged(true); }
    void SaveState();
    void RestoreState(bool fullRestore);  // not full: nothing

    // ---- the sound that it makes in a hand
    void playSound();
    void pauseSound();
    void stopSound();

    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnPointerHold(Object* sender, Vector2 position) override;
    void OnPointerDrag(Object* sender, Vector2 position) override;
    void OnOverSocketEnter(Object* sender, KTSocket* socket) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnRemovedFromSocket(Object* sender, KTSocket* socket) override;
    void Awake() override;
    void OnEnable() override;
    void Start() override;

  protected:
    void ShowEyes(bool open) override { visualData.ShowEyes(open); }

  private:
    void ShowWorn(bool on);
    bool IsItsGroupShown() const;
    void TakePose();
    void SitInHand(KTSocket* hand);
    void HandleVisible(Object*) { playSound(); }
    void HandleInvisible(Object*) { pauseSound(); }
    void HandleManualAdd(Object*) { pauseSound(); }
    Routine LerpColor(Ref<SpriteRenderer> layer, Color to);
    std::set<int> fadingPatterns;  // on their way back to their own colours, or there by now

    struct Place {  // in its room, while it waits in the menu strip
        Ref<Transform> parent;
        Vector3 position;
        Quaternion rotation;
        CharState state = CharState::Standing;
        int order = 0;
    } saved;
    float holdXPos = 0;                     // of the finger, at the last step
    Ref<KTECharacterController> character;  // in whose hand it sits
    OwnSound purring, _shampooAudio;
    Ref<GameObject> _headBubble;
};
ENUM(KTEPetController::PetBodyType, Dog, Cat, Hamster, Bird, Lizard, Sloth, Bunny)
