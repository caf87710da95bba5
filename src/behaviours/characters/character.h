#pragma once
#include "behaviours/characters/figure.h"
#include "core/objects/character.h"
#include "core/objects/hovering.h"
#include "core/objects/socket.h"

class KTEClothing;
class KTEEmotions;
class KTEGloves;
class KTEHat;
class KTELegCast;
class KTEMask;
class KTEShoes;
class KTEVisibility;
class KTEWig;

enum class CharacterBodyType : int32_t { Adult, Teenager, Child, Baby };
enum class CharacterGender : int32_t { Male, Female };
ENUM(CharacterBodyType, Adult, Teenager, Child, Baby)
ENUM(CharacterGender, Male, Female)

// A person of the town: stands, sits on what has a seat, sleeps in beds, holds things, eats, and wears whatever is put
// on. Templates are in people/.
class KTECharacterController : public Figure, public ICharacter, public IMenuLayoutElement {
    COMPONENT(KTECharacterController, Figure)

    // The places on a body, each with the tag of its name ("Default\CharLeftHand"). Mannequins have them, too.
    struct CharacterSocketData {
        RECORD(CharacterSocketData)
        Ref<KTSocket> leftHand, rightHand, hat;
        Ref<KTHovering> mouth;  // what is held to it hangs below it
        Ref<KTSocket> shoes, outfit, wig, neck, mask, glasses, accesory, gloveLeft, gloveRight;

        // Who is in front: what isn't given is looked for in its socket. Without an outfit nothing changes.
        void SortShoesAndGloves(KTEClothing* clothing = nullptr, KTEShoes* shoe = nullptr, KTEGloves* gloveL = nullptr,
                                KTEGloves* gloveR = nullptr) const;
        void SortHead(const KTEHat* hat, const KTEMask* mask) const;
    };

    // What a person looks like.
    struct CharacterVisualData {
        RECORD(CharacterVisualData)
        Ref<Sprite> standSprite, sitSprite;      // of the body; from the layout
        Ref<Sprite> hairSprite, hairSafeSprite;  // as it is, and flat under a hat
        Ref<SpriteRenderer> hairRenderer;
        Ref<SpriteRenderer> hairRenderer2;  // behind the body
        Ref<SpriteRenderer> headRenderer;
        Ref<SpriteRenderer> rightShoe, leftShoe;  // lent by shoes while they are laid out
        Ref<SpriteRenderer> eyesCloseRenderer, eyesOpenRenderer, eyesLaughRenderer;
        Ref<SpriteRenderer> makeupRenderer;
        Color originalLipsColor{1, 0, 0, 1}, originalHairColor{0, 1, 1, 1};
        bool isMakeupChanged = false, isLipsColorChanged = false, isHairColorChanged = false;
        Ref<SpriteRenderer> bodyRenderer;

        // Laughing eyes stay as they are.
        void CloseEyes() { ShowEyes(false); }
        void OpenEyes() { ShowEyes(true); }
        void LaughingEyes(bool laughing);
        bool AreEyesOpen() const;
        bool IsLaughing() const;

        void ChangeToSleep();
        void ChangeToStand();
        void ChangeToSit();

        void NormalHair();
        void SafeHair(bool showSecondaryHair = false);
        void SortHead(const KTEHat* hat, const KTEMask* mask, const KTEWig* wig);

      private:
        friend class KTECharacterController;
        void ShowEyes(bool open);
        void ShowBody(const Ref<Sprite>& sprite);
        void ShowHairDecorations(bool show);
    };

    CharacterBodyType bodyType{};
    CharacterGender gender{};
    CharacterVisualData visualData;
    CharacterSocketData socketData;
    bool addToMenu = true;      // out of sight it waits in the menu strip
    bool forcedHidden = false;  // by HideCharacter

    static std::vector<KTECharacterController*> characters;  // all there are

    Delegate OnBecameVisible, OnBecameInvisible;  // it has come back from the menu strip, or waits there now
    Delegate onManualAddToMenu;                   // the player has put it there

    // ---- pose
    void ChangeState(CharState state, bool force = false);
    void ChangeToStanding() { ChangeState(CharState::Standing, true); }
    void ChangeToSit() { ChangeState(CharState::Sitting, true); }
    void EnableBody();
    void DisableBody();  // drops what it holds and wears on its head, and hides the rest
    void ForceUpdatePositions();
    void RefitSupport();  // the feet, however thick their soles are

    // ---- look
    Ref<KTEEmotions> Face(Inactive inactive = Inactive::Skip) const;
    void HideCharacter();
    void ShowCharacter();
    void HideWig() { ShowWig(false); }
    void ShowWig(bool show = true);
    void ChangeHairColor(Color color);
    void ChangeBackHairColor() { ChangeHairColor(hairColor); }
    void Personality();  // the whole face again, after its offsets have changed
    OwnSound& SleepSound();
    Ref<KTAudioController> SleepAudioController() { return SleepSound().Controller(); }

    void addShampoo(const GameObject* bubbles, const Ref<AudioClip>& bubbleSound, float resetAfter);  // seconds
    void removeShampooPS();
    bool hasShampooPS() const;

    // ---- what it wears and holds
    bool SocketIgnoreChecks(KTDraggableObject* draggable) { return SocketIgnoreChecks_Hands(draggable, {}); }
    bool SocketIgnoreChecks_Hands(KTDraggableObject* draggable, Vector2 position);  // pets, for a baby
    bool IsSomebody(KTDraggableObject* draggable, Vector2 position);                // which no mouth takes
    // Hair, wig and mouth after a hat, mask or wig has come or gone; what isn't given is looked for.
    void SortHatMaskAndWig(const KTEHat* hat = nullptr, const KTEMask* mask = nullptr, const KTEWig* wig = nullptr);
    void SortLegcast(KTELegCast* legcast = nullptr);

    // ---- the menu strip
    Ref<KTEVisibility> Visibility();
    void SetVisibility(Ref<KTEVisibility> probe) { visibility = std::move(probe); }
    void ForceAddToMenu(bool toClosest = true, bool snap = false, bool putInAnyCategory = false);
    void PullOutFromMenu() override { VisibilityStatusChanged(true, true); }
    void Lose(KTDraggableObject* thing) override;  // at its place in the room, if it waits unseen
    // Its place is seen again, or no more. pull: also out of the strip and into a room, to be saved there.
    void VisibilityStatusChanged(bool status, bool pull = false);
    void SaveState();
    void RestoreState(bool fullRestore = true);  // not full: it has been picked from the strip, and stays in the finger
    bool OwnedByMenu();                          // it stays there until somebody picks it
    static std::string GetGroupString(CharacterBodyType type, CharacterGender gender);  // "AdultFemale"
    std::string GetGroupString() const override { return GetGroupString(bodyType, gender); }
    Vector2 GetOffsetInMenu() override;

    // For the town's saves.
    bool ForcedHidden() const override { return forcedHidden; }
    void RemoveFromMenu() override;
    void Arrive(bool visiting) override;
    void OnTownLoaded() override;

    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnPointerUp(Object* sender, Vector2 position) override;
    void OnPointerHold(Object* sender, Vector2 position) override;
    void OnPointerDrag(Object* sender, Vector2 position) override;
    void OnOverSocketEnter(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;
    void Awake() override;
    void OnEnable() override;
    void Start() override;
    void OnDestroy() override;

  protected:
    void ShowEyes(bool open) override { visualData.ShowEyes(open); }

  private:
    std::vector<Ref<KTSocket>> BodySockets() const;  // all twelve
    void MouthOffset(KTEEmotions* emotions);
    void SetFaceRenderersPosition();
    void StopSleepSound();
    void SocketRecieve(Object* sender, KTDraggableObject* draggable);
    bool ShouldIgnoreSocket(KTSocket* socket);

    Routine YStart();
    void BeginWatch();
    bool IsParked();  // its probe keeps its place in the room
    bool IsAwayUnseen();
    void SetVisibilityParent();
    void PlaceProbe();
    void SocketUpdated(Object* sender, KTDraggableObject* draggable);
    void WatchedPlaceChanged(bool isSeen) { VisibilityStatusChanged(isSeen); }
    void Park();
    void PullIntoRoom();
    void PrepareForMenu();
    void DestroyVisibility();

    struct Place {  // in its room, while it waits in the menu strip
        Ref<Transform> parent;
        Vector3 position, scale;
        Quaternion rotation;
        CharState state = CharState::Standing;
        bool kinematic = false;
        int order = 0;
    } saved;
    Ref<KTEVisibility> visibility;
    Color hairColor;
    OwnSound sleepSound, shampooSound;
    RoutineHandle fadeOutSoundRoutine;
    float supportColliderOffset = 0;
};
