#pragma once
#include "behaviours/characters/menu_guest.h"
#include "core/objects/hovering.h"
#include "core/objects/socket.h"

class KTEClothing;
class KTEEmotions;
class KTEGloves;
class KTEHat;
class KTELegCast;
class KTEMask;
class KTEShoes;
class KTEWig;

enum class CharacterBodyType : int32_t { Adult, Teenager, Child, Baby };
enum class CharacterGender : int32_t { Male, Female };
ENUM(CharacterBodyType, Adult, Teenager, Child, Baby)
ENUM(CharacterGender, Male, Female)

// A person of the town: stands, sits on seats, sleeps in beds, holds things, eats, and wears clothes.
// Templates are in people/.
class KTECharacterController : public MenuGuest {
    COMPONENT(KTECharacterController, MenuGuest)

    // The sockets on a body. Each has a tag with its name, like "Default\CharLeftHand". Mannequins have them, too.
    struct CharacterSocketData {
        RECORD(CharacterSocketData)
        Ref<KTSocket> leftHand, rightHand, hat;
        Ref<KTHovering> mouth;  // a baby's dummy stays here, as a child
        Ref<KTSocket> shoes, outfit, wig, neck, mask, glasses, accesory, gloveLeft, gloveRight;

        // Draws shoes and gloves before or behind the outfit. null: the one in its socket. Without an outfit nothing
        // changes.
        void SortShoesAndGloves(KTEClothing* clothing = nullptr, KTEShoes* shoe = nullptr, KTEGloves* gloveL = nullptr,
                                KTEGloves* gloveR = nullptr) const;
        void SortHead(const KTEHat* wornHat, const KTEMask* wornMask) const;
    };

    // What a person looks like.
    struct CharacterVisualData {
        RECORD(CharacterVisualData)
        Ref<Sprite> standSprite, sitSprite;      // of the body; the layout sets them
        Ref<Sprite> hairSprite, hairSafeSprite;  // the usual hair, and flat hair for under a hat
        Ref<SpriteRenderer> hairRenderer;
        Ref<SpriteRenderer> hairRenderer2;  // the hair behind the body
        Ref<SpriteRenderer> headRenderer;
        Ref<SpriteRenderer> rightShoe, leftShoe;  // of the worn shoes; null, except while the layout places them
        Ref<SpriteRenderer> eyesCloseRenderer, eyesOpenRenderer, eyesLaughRenderer;
        Ref<SpriteRenderer> makeupRenderer;
        Color originalLipsColor{1, 0, 0, 1}, originalHairColor{0, 1, 1, 1};
        bool isMakeupChanged = false, isLipsColorChanged = false, isHairColorChanged = false;
        Ref<SpriteRenderer> bodyRenderer;

        // Both do nothing while the eyes laugh.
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

    static std::vector<KTECharacterController*> characters;  // everybody in the town

    // ---- pose
    void ChangeState(CharState state, bool force = false);
    void ChangeToStanding() { ChangeState(CharState::Standing, true); }
    void ChangeToSit() { ChangeState(CharState::Sitting, true); }
    void EnableBody();
    void DisableBody();  // for beds: drops things in the hands and on the head, and hides the other clothes
    void ForceUpdatePositions();
    void RefitSupport();  // moves the support collider to the feet, or to the soles of the shoes

    // ---- look
    Ref<KTEEmotions> Face(Inactive inactive = Inactive::Skip) const;
    void HideCharacter();
    void ShowCharacter();
    void HideWig() { ShowWig(false); }
    void ShowWig(bool show = true);
    void ChangeHairColor(Color color);
    void ChangeBackHairColor() { ChangeHairColor(hairColor); }
    void Personality();  // places all parts of the face, after their offsets have changed
    OwnSound& SleepSound();
    Ref<KTAudioController> SleepAudioController() { return SleepSound().Controller(); }

    void addShampoo(const GameObject* bubbles, const Ref<AudioClip>& bubbleSound, float resetAfter);  // seconds
    void removeShampooPS();
    bool hasShampooPS() const;

    // ---- what it wears and holds
    std::vector<Ref<KTSocket>> Hands() const;  // without missing ones
    void DropHeldThings() const;               // out of both hands
    bool SocketIgnoreChecks(KTDraggableObject* thing) { return SocketIgnoreChecks_Hands(thing); }
    bool SocketIgnoreChecks_Hands(KTDraggableObject* thing);  // true for a pet if this is a baby
    bool RefusesFigures(KTDraggableObject* thing);            // true for people and pets
    // Updates hair, wig and mouth after a hat, mask or wig was put on or taken off. null: the one in its socket.
    void SortHatMaskAndWig(const KTEHat* hat = nullptr, const KTEMask* mask = nullptr, const KTEWig* wig = nullptr);
    void SortLegcast(KTELegCast* legcast = nullptr);

    static std::string GetGroupString(CharacterBodyType type, CharacterGender gender);  // "AdultFemale"
    std::string GetGroupString() const override { return GetGroupString(bodyType, gender); }
    Vector2 GetOffsetInMenu() override;
    void HandleArrival(bool visiting) override;

    void OnPointerDown(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnPointerHold(Vector2 position) override;
    void OnPointerDrag(Vector2 position) override;
    void OnOverSocketEnter(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void Awake() override;
    void OnEnable() override;
    void Start() override;
    void OnDestroy() override;

  protected:
    void ShowEyes(bool open) override { visualData.ShowEyes(open); }
    void TakePose(CharState pose) override { ChangeState(pose); }
    void HandleSeen() override;
    void HandleUnseen() override;

  private:
    std::vector<Ref<KTSocket>> BodySockets() const;  // all twelve
    void MouthOffset(KTEEmotions* emotions);
    void SetFaceRenderersPosition();
    void StopSleepSound();
    void SocketRecieve(Object* sender, KTDraggableObject* thing);
    bool ShouldIgnoreSocket(KTSocket* socket);

    Routine YStart();

    Color hairColor;
    OwnSound sleepSound, shampooSound;
    RoutineHandle fadeOutSoundRoutine;
    float supportColliderOffset = 0;
};
