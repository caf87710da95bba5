#pragma once
#include "core/game/behaviour.h"
#include "core/game/general_game_manager.h"
#include "core/objects/sprites.h"

// A thing of the town that a player can win with hearts. It is hidden until then. Afterwards it is a thing of its room
// like any other.
class KTGiftItem : public KTBehaviour {
    COMPONENT(KTGiftItem, KTBehaviour)

    enum class GiftType : uint8_t { FlyToPositon, Draggable, Nothing };  // it flies home, follows the finger, or stays
    static constexpr auto PREFS_KEY = "Gifts";

    Delegate onGiftAllocated;  // the player has won the thing; the sender is its object

    bool hideGiftOnStart = true;
    Vector3 startPositon;  // the thing's place in the world; unset: its place at the start
    GiftType type = GiftType::FlyToPositon;
    Ref<GameObject> particleSystemPrefab;  // effect when the thing has arrived at its place
    RoomInformations RoomTag;

    void AllocateGift(int pointerId, Transform* parent);  // the player wins the thing, which becomes a child of parent
    std::string GetPrefsId() const;

    void Awake() override;

  private:
    void FlyHome();
    void Arrive();
    void BecomeOrdinaryThing();  // at once; then the thing isn't a gift any more

    Ref<Transform> originalParent;
};

// Knows which gifts the player can still win.
class KTGiftsManager : public ManagerSingleton<KTGiftsManager> {
    ASSET(KTGiftsManager, ManagerSingleton<KTGiftsManager>)

    // The same seed returns the same gifts until the player takes one.
    List<Ref<KTGiftItem>> GetRandomGifts(int count, int seed);
    Ref<GameObject> GetRandomGift();  // null when none is left

    void HandleStart() override { started = true; }

  private:
    List<Ref<KTGiftItem>> Available();
    bool started = false;
};

// Functions that gifts and the presents of the days share.
namespace Gifts {
void SaveWon(const char* key, const std::string& id);
std::string IdOf(const Component* gift);
// Moves the camera to a place in this room. False when the room isn't known.
bool MoveCameraTo(RoomInformations& room, float x);
// Shows an effect in front of everything for some seconds. Returns its object, or null without an effect.
GameObject* PlayEffect(const Ref<GameObject>& effect, Vector3 position, float seconds);
void SetSortingLayer(GameObject* gift, SpriteLayer layer);  // also that of the things it gives out
}  // namespace Gifts
