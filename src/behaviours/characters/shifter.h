#pragma once
#include "behaviours/characters/character.h"
#include "core/game/singletons.h"

class KTEDraggableShifter;

// Rows of places in which several things share one socket, as three clips do in somebody's hair. Content lists them;
// here also stands who has which place.
class KTEShifterDataHolder : public SharedTable<KTEShifterDataHolder> {
    ASSET(KTEShifterDataHolder, SharedTable<KTEShifterDataHolder>)

    struct ShifterModule {  // one place
        RECORD(ShifterModule)
        Vector2 position;  // from the socket
        float rotation = 0, scale = 1;
        KTSocketTag::FlipDirection flip{};
    };
    struct Shifter {
        RECORD(Shifter)
        enum class OrderingStyle : int32_t { Nearest, Sequential, Random };  // Sequential: without gaps

        int uniqueID = 0;
        std::string name;
        OrderingStyle orderingStyle{};
        bool keepInSocket = true;  // otherwise they only hang beside it, and it has room for more
        SensitiveType socketTag;
        std::vector<ShifterModule> modules;
    };
    std::vector<Shifter> shifters;  // others know them by their number in here

    int GetIndexByID(int id) const;  // -1 when there is none
    const Shifter* GetShifter(int shifter) const;
    const ShifterModule* GetNode(int shifter, int module) const;  // null when there is none
    bool IsShifterFull(const KTSocket* socket, int shifter) const;
    bool IsEmptyNode(const KTSocket* socket, int shifter, int module) const;

    // Takes a free place for it, whose number it answers; -1 when there is none.
    int AddDraggableShifterToList(KTEDraggableShifter* thing, KTSocket* socket, int shifter);
    // The place that it has had before.
    void AddDraggableShifterToListAfterLoad(KTEDraggableShifter* thing, KTSocket* socket, int shifter, int module);
    void RemoveDraggableShifterFromEntireList(KTEDraggableShifter* thing);
    void UpdateDraggableShifter(KTEDraggableShifter* thing) const;  // back to its place

  private:
    struct ShifterReference {
        Ref<KTSocket> socket;
        int shifter = -1, module = -1;
        Ref<KTEDraggableShifter> thing;
    };
    std::vector<ShifterReference*> In(const KTSocket* socket, int shifter);
    int ChooseNode(KTEDraggableShifter* thing, KTSocket* socket, int shifter);
    void SequentialReorder(KTSocket* socket, int shifter);
    void Apply(KTEDraggableShifter* thing, KTSocket* socket, int shifter, int module) const;

    std::vector<ShifterReference> list;
};
ENUM(KTEShifterDataHolder::Shifter::OrderingStyle, Nearest, Sequential, Random)

// Something that takes one of these places. On a person it does as they do: it stays, hides or falls when they sit down
// or go to sleep.
class KTEDraggableShifter : public KTInteractive {
    COMPONENT(KTEDraggableShifter, KTInteractive)
    enum class CharacterBehavior : int32_t { None, Hide, Discard };

    Delegate OnAdded, OnRemoved, OnBehaviour;  // has a place, has none, has followed a pose
    std::vector<int> shifterIDs;               // the first that fits a socket counts
    CharacterBehavior behaveSit{}, behaveStand{}, behaveSleep = CharacterBehavior::Hide;
    Ref<KTSocket> selectedSocket;       // null while it has no place
    int inShifter = -1, inModule = -1;  // that place

    void Awake() override;
    void WhenLoaded() override;
    void OnDestroy() override { GiveBack(); }
    void OnPointerDown(Object* sender, Vector2 position) override;
    void OnOverSocketExit(Object* sender, KTSocket* socket) override;
    void OnOverSocketRecieve(Object* sender, KTSocket* socket) override;

  private:
    int GetShifter(const KTSocket* socket) const;
    bool ShouldIgnoreSocket(KTSocket* socket);
    void GiveBack();
    void FollowCharacter();
    void OnCharacterStateChange(CharState state);
    CharacterBehavior BehaviourFor(CharState state) const;
    void Fall();
    void ShowForSave();

    Ref<KTDraggableObject> draggable;
    Ref<KTECharacterController> character;
    std::optional<Vector2> letGoAt;  // by the finger
};
ENUM(KTEDraggableShifter::CharacterBehavior, None, Hide, Discard)
