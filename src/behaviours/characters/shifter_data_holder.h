#pragma once
#include "behaviours/characters/character.h"
#include "core/game/singletons.h"

class KTEDraggableShifter;

// Lets several things share one socket, like three clips in a person's hair. A "shifter" is a row of places in such a
// socket, a "module" is one place. Content lists the rows. This class also knows which thing has which place.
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
        enum class OrderingStyle : int32_t { Nearest, Sequential, Random };  // Sequential: from the first place on

        int uniqueID = 0;
        std::string name;
        OrderingStyle orderingStyle{};
        bool keepInSocket = true;  // false: the things hang beside the socket, which stays free for others
        SensitiveType socketTag;
        List<ShifterModule> modules;
    };
    List<Shifter> shifters;  // in all functions below `shifter` is an index into this list

    int GetIndexByID(int id) const;  // -1 when there is none
    const Shifter* GetShifter(int shifter) const;
    const Shifter* GetShifterByName(std::string_view name) const;  // null when there is none
    const ShifterModule* GetNode(int shifter, int module) const;   // null when there is none
    bool IsShifterFull(const KTSocket* socket, int shifter) const;
    bool IsEmptyNode(const KTSocket* socket, int shifter, int module) const;

    // Puts the thing into a free place and returns the number of that place; -1 when all are taken.
    int AddDraggableShifterToList(KTEDraggableShifter* thing, KTSocket* socket, int shifter);
    // Puts the thing back into the place that it had in the save.
    void AddDraggableShifterToListAfterLoad(KTEDraggableShifter* thing, KTSocket* socket, int shifter, int module);
    void RemoveDraggableShifterFromEntireList(KTEDraggableShifter* thing);
    void UpdateDraggableShifter(KTEDraggableShifter* thing) const;  // moves the thing to its place again

  private:
    struct ShifterReference {
        Ref<KTSocket> socket;
        int shifter = -1, module = -1;
        Ref<KTEDraggableShifter> thing;
    };
    List<ShifterReference*> In(const KTSocket* socket, int shifter);
    int ChooseNode(KTEDraggableShifter* thing, KTSocket* socket, int shifter);
    void SequentialReorder(KTSocket* socket, int shifter);
    void Apply(KTEDraggableShifter* thing, KTSocket* socket, int shifter, int module) const;

    List<ShifterReference> list;
};
