#pragma once
#include "behaviours/food/meal.h"
#include "core/game/sound_manager.h"

enum class CulteryType : int32_t {
    SPOON,
    FORK,
    KNIFE,
    BIGSPOON,
    BIGFORK,
    BIGKNIFE,
    SMALLSPOON,
    SMALLFORK,
    SMALLKNIFE,
    SLICER
};
ENUM(CulteryType, SPOON, FORK, KNIFE, BIGSPOON, BIGFORK, BIGKNIFE, SMALLSPOON, SMALLFORK, SMALLKNIFE, SLICER)

// From what cutlery takes food.
struct KTEIFoodItem {
    virtual ~KTEIFoodItem() = default;
    virtual bool CheckType(CulteryType type) const = 0;              // it may take a bite
    virtual bool CheckTypeFood(CulteryType) const { return false; }  // it may take a whole piece
    virtual bool SpawnFood() { return false; }                       // makes such a piece
    virtual Ref<Sprite> GetItem(bool silent = false) = 0;    // a bite, as it looks on the cutlery; null: nothing left
    virtual Ref<GameObject> GetPrefab() { return nullptr; }  // the piece
    virtual Ref<AudioClip> GetFoodSound() const = 0;         // when it is eaten from the cutlery
};

// Everything that can be eaten or drunk. Its look shows how much is left; held at a mouth it loses a bite every now and
// then. Whoever asks whether something is food looks for this component.
class KTEFoodItem : public Meal, public KTEIFoodItem {
    COMPONENT(KTEFoodItem, Meal)
    enum class CookType : int32_t { CookWithColor = 0, CookWithSprite = 10, Drink = 50, Passive = 100 };
    using DelegateCurrentState = Event<float>;

    Delegate OnConsumed;                  // eaten up
    DelegateCurrentState OnStateChanged;  // after a bite: the part that is eaten
    Delegate OnCooked;
    Delegate OnReset;  // about to be raw again

    Ref<Sprite> foodSprite;                        // on cutlery
    bool shrink = false;                           // it grows smaller, in place of bites
    Color eatParticleColor = kWhite;               // of its crumbs; for others its colour
    float consumeDelay = 1.5f;                     // seconds at a mouth for a bite; or how fast it shrinks
    std::vector<Ref<Sprite>> foodSprites;          // from whole to the last bite
    std::vector<Ref<GameObject>> foodGameObjects;  // or pieces, of which bites take away the last
    int currentState = 0;                          // bites left behind this one; -1 in content: whole
    bool eatOnlyIfCooked = false;
    std::vector<CulteryType> canTakeWith;
    CookType cookType = CookType::CookWithColor;
    bool isCooked = false;
    bool respawnFull = true;  // when somebody else disposed of it
    bool isOnlyFood = false;  // has a plate for itself
    bool destroyAfterLastState = false;
    KTSoundManager::GeneralConsumingSound generalConsumeSound{};
    Ref<AudioClip> customConsumeSound;
    bool stopPlayingSound = false;  // a new bite ends the sound of the last one
    bool destroyForever = false;    // it doesn't grow back

    int States() const;  // how many looks it has
    void UpdateSprite();
    void ChangeLooks(std::vector<Ref<Sprite>> looks);  // toasted ones, until it is reset
    void CookFood(bool withParticle = false);          // what is cooked stays so
    void ConsumeFood(bool silent = false);             // one bite
    void Reset(int state = 0);                         // raw again, with so many bites gone
    bool IsEatable() const { return isCooked || !eatOnlyIfCooked; }

    bool CheckType(CulteryType type) const override;
    Ref<Sprite> GetItem(bool silent = false) override;
    Ref<AudioClip> GetFoodSound() const override;

    void Awake() override;
    void OnDisable() override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;
    void OnOverHoverHold(Object* sender, KTHovering* hover) override;
    void Taste(KTHovering* mouth) override;

  protected:
    float BiteTime() const override { return consumeDelay; }

  private:
    void Lick(float seconds);
    Ref<KTSprites> Pictures();  // also of food that is a part of a thing, as ice on its cone
    void HandleDestroy(Object* sender);
    void HandleSocketRemove(Object* sender, KTDraggableObject* draggable);
    bool SocketIgnoreDraggables(KTDraggableObject* draggable, Vector2 position);
    void PlaySound();
    void PlayCookingParticleSystem();
    void EndBrowning();  // and lets fingers take it again
    void Brown();
    Routine CookingFoodSimple();

    Ref<KTAudioController> audioController;
    bool isCooking = false;
};
ENUM(KTEFoodItem::CookType, CookWithColor, CookWithSprite, Drink, Passive)

namespace Food {
constexpr auto kPlate = "Consumables\\Plate", kTrash = "Miscs\\TrashCan", kPot = "Kitchen\\Pot";
constexpr float kSocketSecond = 2;      // as sockets count the time for which something is held over them
bool IsMouth(const KTHovering* hover);  // of a person or an animal
Ref<AudioClip> SoundOf(KTSoundManager::GeneralConsumingSound kind);
}  // namespace Food

struct KTEFoodParticle {
    static void ShowFoodParticle(Vector3 position, int sortingLayerID, int sortingOrder, Color color);
    static void ShowAt(KTHovering* mouth, Color color);
};
