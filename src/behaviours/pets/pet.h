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

    // The sockets on a pet's body. Pet mannequins have them, too.
    struct PetSocketData {
        RECORD(PetSocketData)
        Ref<KTSocket> hat;
        Ref<KTHovering> mouth;  // bowls, bottles and food are held to it
        Ref<KTSocket> shoesFront, shoesBack, outfit, neck, glasses;
    };

    // What a pet looks like. A body is drawn in layers: its fur, the pattern that was painted on, its own markings.
    struct PetVisualData {
        RECORD(PetVisualData)
        List<Ref<Sprite>> standSprites, sitSprites;  // one for each layer
        List<Ref<Sprite>> headSprites;               // not used; saved rooms contain them
        Ref<Transform> bodyTransform, headTransform;
        List<Ref<SpriteRenderer>> bodyRenderers, headRenderers;  // one for each layer
        Ref<SpriteRenderer> hairRenderer, rightShoe, leftShoe;   // not used, either
        Ref<SpriteRenderer> eyesCloseRenderer, eyesOpenRenderer;

        void ChangeToStand() { ShowBody(standSprites, "Less StandSprites found than BodyRenderers"); }
        void ChangeToSit() { ShowBody(sitSprites, "Less SitSprites found than BodyRenderers"); }
        void OpenEyes() { ShowEyes(true); }
        void CloseEyes() { ShowEyes(false); }
        bool AreEyesOpen() const;

      private:
        friend class KTEPetController;
        void ShowBody(const List<Ref<Sprite>>& sprites, const char* complaint);
        void ShowEyes(bool open);
    };

    List<Color> colorShades;  // its natural colours, one for each layer
    PetBodyType bodyType{};
    PetVisualData visualData;
    PetSocketData socketData;
    Vector2 mouthOffset, hatOffset;  // added to the places in the layout of its kind
    Ref<Sprite> sitDirtPattern, standDirtPattern;
    bool forcedHidden = false;      // HideCharacter has hidden the pet
    bool editSession = false;       // a new pose doesn't move the parts of the body
    Ref<GameObject> _dirtPatterns;  // the dirt on it; null when it is clean

    Delegate OnChangeColor;

    // ---- pose. isReceiving: the pet stays in this pose, so its outline for fingers changes, too
    void ChangeState(CharState state, bool force, bool isReceiving);
    void ChangeToStanding() { ChangeState(CharState::Standing, true, true); }
    void ChangeToSit() { ChangeState(CharState::Sitting, true, true); }
    void ForceUpdatePositions();
    void EnableBody() { SetWornThingsActive(true); }

    // ---- grooming. Layers and colours are given by index; a wrong index does nothing
    void Dye(int patternIndex, int paletteIndex);
    void UnDye(int patternIndex, bool lerp);  // back to its own colour; lerp: within three seconds
    void ResetDye(bool lerp);
    void BeforeSave() override;  // finishes the washing out of colours, and the foam's washing
    void ApplyPatterns(const Ref<Sprite>& sitPattern, const Ref<Sprite>& standPattern);  // seen from the next pose on
    void ResetPatterns() { ApplyPatterns(nullptr, nullptr); }
    void SetDirtPatterns();
    void ResetDirtPatterns();
    void addShampoo(const GameObject* bubbles, const Ref<AudioClip>& bubbleSound, float resetAfter);  // seconds
    void removeShampooPS();  // also removes the dirt
    bool hasShampooPS() const;

    // ---- the menu strip. Only scripts of partners put pets there
    static std::string GetGroupString(PetBodyType type) { return std::string(NameOf(type)); }
    std::string GetGroupString() const override { return GetGroupString(bodyType); }
    void VisibilityStatusChanged(bool status);  // false: it waits in the strip until a finger takes it; true: nothing
    void PullOutFromMenu() { VisibilityStatusChanged(true); }  // does nothing, but partners know it
    void SaveState();

    // ---- the sound that it makes in a hand
    void playSound();
    void pauseSound();
    void stopSound();

    void OnPointerDown(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnPointerHold(Vector2 position) override;
    void OnPointerDrag(Vector2 position) override;
    void OnOverSocketEnter(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket* socket) override;
    void Awake() override;
    void OnEnable() override;
    void Start() override;

    // ---- Partners call these.
    void ForceUpdateSprites();
    void DisableBody() { SetWornThingsActive(false); }  // hides outfit and shoes
    void ChangedToSit() { OnSit(this); }                // these three only send the event
    void ChangedToStand() { OnStand(this); }
    void ChangedToSleep() { OnSleep(this); }
    void SortHatAndMask(const Component* /*hat*/, const Component* /*mask*/) { removeShampooPS(); }
    void HideCharacter();
    void ShowCharacter();
    void RestoreState(bool fullRestore);  // back to where SaveState found it; false: does nothing

  protected:
    void ShowEyes(bool open) override { visualData.ShowEyes(open); }

  private:
    void SetWornThingsActive(bool areActive);
    bool IsItsGroupShown() const;
    void StandUp() { ChangeState(CharState::Standing, false, true); }
    void TakePose();
    void SitInHand(KTSocket* hand);
    void HandleVisible() { playSound(); }
    void HandleInvisible() { pauseSound(); }
    void HandleManualAdd() { pauseSound(); }
    Routine LerpColor(Ref<SpriteRenderer> layer, Color to);
    std::set<int> fadingPatterns;  // layers that fade to their natural colours, or have done so

    struct Place {  // the pet's place in the room, while it waits in the menu strip
        Ref<Transform> parent;
        Vector3 position;
        Quaternion rotation;
        CharState state = CharState::Standing;
        int order = 0;
    } saved;
    float holdXPos = 0;                     // x of the finger at its last move
    Ref<KTECharacterController> character;  // the person in whose hand it sits
    OwnSound purring, _shampooAudio;
    Ref<GameObject> _headBubble;
};
