#pragma once
#include "behaviours/characters/body_sockets.h"
#include "behaviours/characters/menu_guest.h"
#include "behaviours/characters/person_look.h"

class KTEEmotions;
class KTELegCast;

enum class CharacterBodyType : int32_t { Adult, Teenager, Child, Baby };
enum class CharacterGender : int32_t { Male, Female };

// A person of the town: stands, sits on seats, sleeps in beds, holds things, eats, and wears clothes.
// Templates are in people/.
class KTECharacterController : public MenuGuest {
    COMPONENT(KTECharacterController, MenuGuest)

    // Saved towns know the two records by these names.
    struct CharacterSocketData : BodySockets {
        RECORD(CharacterSocketData)
    };
    struct CharacterVisualData : PersonLook {
        RECORD(CharacterVisualData)
    };

    CharacterBodyType bodyType{};
    CharacterGender gender{};
    CharacterVisualData visualData;
    CharacterSocketData socketData;

    static List<KTECharacterController*> characters;  // everybody in the town

    // ---- pose
    void ChangeState(CharState state, bool force = false);
    void ChangeToStanding() { ChangeState(CharState::Standing, true); }
    void ChangeToSit() { ChangeState(CharState::Sitting, true); }
    void EnableBody();
    void DisableBody();  // for beds: drops what is held or worn on the head, and hides the other clothes
    void ForceUpdatePositions();
    void RefitSupport();  // moves the support collider to the feet, or to the soles of the shoes

    // ---- look
    Ref<KTEEmotions> Face(Inactive inactive = Inactive::Skip) const;
    void HideCharacter();
    void ShowCharacter();
    OwnSound& SleepSound();
    Ref<KTAudioController> SleepAudioController() { return SleepSound().Controller(); }

    void addShampoo(const GameObject* bubbles, const Ref<AudioClip>& bubbleSound, float resetAfter);  // seconds
    void removeShampooPS();
    bool hasShampooPS() const;

    // ---- what it wears and holds
    List<Ref<KTSocket>> Hands() const;  // without missing ones
    void DropHeldThings() const;        // out of both hands
    bool SocketIgnoreChecks(KTDraggableObject* thing) { return SocketIgnoreChecks_Hands(thing); }
    bool SocketIgnoreChecks_Hands(KTDraggableObject* thing);  // true for a pet if this is a baby
    bool RefusesFigures(KTDraggableObject* thing);            // true for people and pets
    // Updates hair, wig and mouth after a hat, mask or wig was put on or taken off. null: the one in its socket.
    void SortHatMaskAndWig(const KTEHat* hat = nullptr, const KTEMask* mask = nullptr, const KTEWig* wig = nullptr);
    Delegate OnHeadSorted;  // after that

    static std::string GetGroupString(CharacterBodyType type, CharacterGender gender);  // "AdultFemale"
    std::string GetGroupString() const override { return GetGroupString(bodyType, gender); }
    Vector2 GetOffsetInMenu() override;
    void HandleArrival(bool visiting) override;

    void OnPointerDown(Vector2 position) override;
    void OnPointerUp(Vector2 position) override;
    void OnPointerHold(Vector2 position) override;
    void OnPointerDrag(Vector2 position) override;
    void OnBeforeSocketReceive(KTSocket* socket) override;
    void OnRemovedFromSocket(KTSocket* socket) override;
    void OnOverSocketEnter(KTSocket* socket) override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnOverSocketExit(KTSocket* socket) override;
    void Awake() override;
    void OnEnable() override;
    void Start() override;
    void OnDestroy() override;

    // ---- Partners call these.
    void HideWig() { SetWigActive(false); }
    void ShowWig() { SetWigActive(true); }
    void HandleHatRemove() { ShowWig(); }            // for a hat socket's OnRemovedObject
    void HandleWigDiscard(KTDraggableObject* wig) {  // for a wig socket's OnDiscardObject
        if (wig) wig->SetActive(true);
    }
    void ChangeHairColor(Color color);
    void ChangeBackHairColor() { ChangeHairColor(hairColor); }
    void Personality();  // places all parts of the face, after their offsets have changed
    void SortLegcast(KTELegCast* legcast = nullptr);

  protected:
    void ShowEyes(bool open) override { visualData.ShowEyes(open); }
    void TakePose(CharState pose) override;
    void HandleSeen() override;
    void HandleUnseen() override;

  private:
    List<Ref<KTSocket>> GetBodySockets() const;  // all twelve
    void SetWigActive(bool isActive);
    void MouthOffset(KTEEmotions* emotions);
    void SetFaceRenderersPosition();
    void StopSleepSound();
    void SocketRecieve(Object* sender, KTDraggableObject* thing);
    bool ShouldIgnoreSocket(KTSocket* socket);

    Routine YStart();

    Color hairColor;
    bool stoodInSeat = false;  // before a restart, as on a skateboard after a trick; such people don't sit down
    OwnSound sleepSound, shampooSound;
    RoutineHandle fadeOutSoundRoutine;
    float supportColliderOffset = 0;
};
