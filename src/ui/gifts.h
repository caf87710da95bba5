#pragma once
#include "core/game/general_game_manager.h"
#include "core/objects/behaviour.h"

// A thing of the town that a player can win. It hides until then; once it has been won, it is a thing of its room like
// any other.
class KTGiftItem : public KTBehaviour {
    COMPONENT(KTGiftItem, KTBehaviour)

    enum class GiftType : uint8_t { FlyToPositon, Draggable, Nothing };  // home; into the finger; it stays
    static constexpr auto PREFS_KEY = "Gifts";

    Delegate onGiftAllocated;  // it was won; the sender is its object

    bool hideGiftOnStart = true;
    Vector3 startPositon;  // where it belongs in the world; taken from its place unless set
    GiftType type = GiftType::FlyToPositon;
    Ref<GameObject> particleSystemPrefab;  // when it has come home
    RoomInformations RoomTag;

    void AllocateGift(int pointerId, Transform* parent);  // which it then belongs to
    std::string GetPrefsId() const;

    void Awake() override;

  private:
    void FlyHome();
    void Arrive();
    void ComeHome();  // at once, and it is no gift any more

    Ref<Transform> originalParent;
};
ENUM(KTGiftItem::GiftType, FlyToPositon, Draggable, Nothing)

// Knows what is still to be won.
class KTGiftsManager : public ManagerSingleton<KTGiftsManager> {
    ASSET(KTGiftsManager, ManagerSingleton<KTGiftsManager>)

    // The same seed gives the same, as long as none is taken.
    std::vector<Ref<KTGiftItem>> GetRandomGifts(int count, int seed);
    Ref<GameObject> GetRandomGift();  // null when none is left

    void HandleStart() override { started = true; }

  private:
    std::vector<Ref<KTGiftItem>> Available();
    bool started = false;
};

// For gifts that appear out of nowhere, and days that have one.
namespace Gifts {
void RememberWon(const char* key, const std::string& id);
std::string IdOf(const Component* gift);
// Shows the room that a place belongs to; false when it has none of its own.
bool GoTo(RoomInformations& room, float x);
// In front of everything, for some seconds. The answer is null without an effect.
GameObject* Sparkle(const Ref<GameObject>& effect, Vector3 place, float seconds);
void SetLayer(GameObject* gift, const char* layer);  // on which its pictures are drawn
}  // namespace Gifts
