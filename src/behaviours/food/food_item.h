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

// Anything from which cutlery can take food.
struct KTEIFoodItem {
    virtual ~KTEIFoodItem() = default;
    virtual bool CheckType(CulteryType type) const = 0;              // such cutlery can take a bite
    virtual bool CheckTypeFood(CulteryType) const { return false; }  // such cutlery can take a whole piece
    virtual bool SpawnFood() { return false; }                       // makes a whole piece
    virtual Ref<Sprite> GetItem(bool silent = false) = 0;    // a bite, as it looks on the cutlery; null: nothing left
    virtual Ref<GameObject> GetPrefab() { return nullptr; }  // the piece that SpawnFood has made
    virtual Ref<AudioClip> GetFoodSound() const = 0;         // for eating from cutlery
};

// Food or a drink. Its look shows how much is left. While it is held at a mouth, it loses one bite after another.
// Scripts look for this component to find out whether a thing is food.
class KTEFoodItem : public Meal, public KTEIFoodItem {
    COMPONENT(KTEFoodItem, Meal)
    enum class CookType : int32_t { CookWithColor = 0, CookWithSprite = 10, Drink = 50, Passive = 100 };
    using DelegateCurrentState = Event<float>;

    Delegate OnConsumed;                  // eaten up
    DelegateCurrentState OnStateChanged;  // after a bite; the value is the eaten part, 0 to 1
    Delegate OnCooked;
    Delegate OnReset;  // about to be raw again

    Ref<Sprite> foodSprite;                 // a bite on cutlery
    bool shrink = false;                    // it gets smaller instead of losing bites
    Color eatParticleColor = kWhite;        // of its crumbs, also for other scripts; white: crumbs look like the food
    float consumeDelay = 1.5f;              // seconds at a mouth for a bite; for `shrink`: its speed
    List<Ref<Sprite>> foodSprites;          // from whole to the last bite
    List<Ref<GameObject>> foodGameObjects;  // or pieces; each bite hides the last one
    int currentState = 0;                   // how many bites are left after the next; below 0: it is eaten up
    bool eatOnlyIfCooked = false;
    List<CulteryType> canTakeWith;
    CookType cookType = CookType::CookWithColor;
    bool isCooked = false;
    bool respawnFull = true;  // it grows back whole after it was thrown away
    bool isOnlyFood = false;  // its plate takes no other food
    bool destroyAfterLastState = false;
    bool respawnEmpty = false;  // after its last bite it grows back with its last look, like a stick without candy
    KTSoundManager::GeneralConsumingSound generalConsumeSound{};
    Ref<AudioClip> customConsumeSound;
    bool stopPlayingSound = false;  // a new bite ends the sound of the last one
    bool destroyForever = false;    // it doesn't grow back

    int StateCount() const;  // how many looks it has
    bool IsEatenUp() const { return currentState < 0; }
    void UpdateSprite();
    void ChangeLooks(List<Ref<Sprite>> looks);  // like toasted ones, until Reset
    void CookFood(bool withParticle = false);   // nothing if it is cooked already
    void ConsumeFood(bool silent = false);      // one bite
    void Reset(int state = 0);                  // raw again; state: how many bites are gone
    bool IsEatable() const { return isCooked || !eatOnlyIfCooked; }

    bool CheckType(CulteryType type) const override;
    Ref<Sprite> GetItem(bool silent = false) override;
    Ref<AudioClip> GetFoodSound() const override;

    void OnFieldsRead() override;
    void Awake() override;
    void OnDisable() override;
    void OnOverSocketRecieve(KTSocket* socket) override;
    void OnOverHoverHold(KTHovering* hover) override;
    void CallOnOverHoverHold(KTHovering* hover) {  // as if a finger held it there
        if (hover) OnOverHoverHold(hover);
    }
    void Taste(KTHovering* mouth) override;

  protected:
    float BiteTime() const override { return consumeDelay; }

  private:
    void ShrinkFor(float seconds);
    Ref<KTSprites> Pictures();  // also for a part of a thing, like the ice on a cone
    void HandleDestroy();
    void HandleBeforeSave();
    void HandleSocketRemove(Object* sender, KTDraggableObject* thing);
    bool SocketIgnoreDraggables(KTDraggableObject* thing);
    void PlaySound();
    void PlayCookingParticleSystem();
    void FinishCooking();  // gives it the colour of cooked food
    void StopCooking();    // and lets fingers take it again
    Routine CookingFoodSimple();

    Ref<KTAudioController> audioController;
    bool isCooking = false;
    bool wasSaved = false;  // its fields come from a saved room
};
ENUM(KTEFoodItem::CookType, CookWithColor, CookWithSprite, Drink, Passive)

namespace Food {
constexpr auto kPlate = "Consumables\\Plate", kTrash = "Miscs\\TrashCan", kPot = "Kitchen\\Pot";
constexpr float kSocketSecond = KTSocket::kHoverSpeed;  // hover time of one second over a socket
bool IsMouth(const KTHovering* hover);                  // of a person or an animal
bool IsAnyMouth(const KTHovering* hover);               // also one with a tag of its own, like "Robots\\CharMouth"
Ref<AudioClip> SoundOf(KTSoundManager::GeneralConsumingSound kind);
}  // namespace Food

// Crumbs that fall from a mouth.
struct KTEFoodParticle {
    static void ShowFoodParticle(Vector3 position, int sortingLayerID, int sortingOrder, Color color);
    static void ShowAt(KTHovering* mouth, Color color);
};
