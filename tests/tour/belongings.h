#pragma once
#include <functional>

#include "../visit.h"

// Everything and everybody that can be carried, by its number. What disappears for a moment isn't lost: it grows back.
class Belongings {
  public:
    Belongings();
    void FindAgain();                                       // in a town that was opened anew
    void Watch(const std::function<std::string()>& story);  // what was done just now, if something has disappeared
    void Check(const std::string& when);

    std::vector<Ref<KTDraggableObject>> All() const;
    // Those that lie about, in nobody's hand and in no machine.
    std::vector<Ref<KTDraggableObject>> Loose() const;
    float SizeOf(const Ref<KTDraggableObject>& thing) const;  // as it lay about at first; 1 for all others

  private:
    struct Belonging {
        int id;
        std::string name;
        Ref<KTDraggableObject> thing;
        float size = 1;
        std::string lastSeen;  // what was done just before; empty while it is there
    };
    std::vector<Belonging> all;
};

// Looks for them with a finger.
class Search : public Visit {
  protected:
    Search() { isSecondDay = false; }
    // Why a child would miss something that lies about, although it is there; or nothing.
    static std::string FaultOf(KTDraggableObject* thing);
    static bool IsCaught(KTDraggableObject* thing);  // in a cell, until that is opened with a key
    // How it looks otherwise than it should, if it does; usual: its size.
    static std::string DistortionOf(KTDraggableObject* thing, float usual);
};
