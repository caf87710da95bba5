#pragma once
#include <functional>

#include "visit.h"

// Lists all people and things that can be carried, by their numbers, to find lost ones. A thing that disappears for a
// moment isn't lost, because it grows back.
class Belongings {
  public:
    Belongings();
    void FindAgain();                                          // after a restart: finds the same things in the new town
    void NoteLost(const std::function<std::string()>& story);  // notes what has disappeared; story tells after what
    bool IsAnyAway() const;
    void Check(const std::string& when);

    std::vector<Ref<KTDraggableObject>> All() const;
    // Those that lie about, in nobody's hand and in no machine.
    std::vector<Ref<KTDraggableObject>> Loose() const;
    float SizeOf(const Ref<KTDraggableObject>& thing) const;  // its size at the start, if it lay about; 1 for others

  private:
    struct Belonging {
        int id;
        std::string name;
        Ref<KTDraggableObject> thing;
        float size = 1;
        std::string lastSeen;  // what was done before the thing disappeared; "" while it is there
    };
    std::vector<Belonging> watched;
};

// A test that looks for belongings with a finger.
class Search : public Visit {
  protected:
    Search() { isSecondDay = false; }
    // Why a child can't see or take a thing that lies about; "" if nothing is wrong.
    static std::string FaultOf(KTDraggableObject* thing, bool mayTapDoor = true);
    static bool IsCaught(KTDraggableObject* thing);  // locked in a cell, until somebody opens it with a key
    // What is wrong with the thing's size, turn or hands; "" if nothing is. usual: the size that it should have.
    static std::string DistortionOf(KTDraggableObject* thing, float usual);
};
