#pragma once
#include "engine/draw/renderer.h"

// The things of one sorting group, or of the world outside all groups, kept in drawing order. What hasn't changed since
// the last drawing isn't looked at. For the files of this folder.
class DrawList {
  public:
    explicit DrawList(SortingGroup* owner) : owner(owner) {}
    ~DrawList();

    static DrawList& World();
    static void Note(Sorted* item);           // puts it where it belongs at the next Update
    static void Forget(Sorted* item);         // at once
    static void Gather(SortingGroup& group);  // what stands below it, at the next Update
    static void Update();
    void Draw(Painter& painter);

    // Whether the picture of the last frame no longer shows what is there.
    static bool IsStale();
    static void SetStale(bool on = true);

  private:
    struct Entry {
        Sorted* item;        // null: a gap, until the next Update
        DrawList* contents;  // of a group
        Rect area;           // that it covers in the world
        int layer;
        bool measured;
    };
    static void NoteSeen(const Sorted& item);
    static DrawList* HomeOf(const Sorted& item);
    static Sorted::Place PlaceOf(const Sorted& item);
    static bool Before(const Sorted* a, const Sorted* b);
    void Measure(Entry& entry);
    void Remeasure(int index);
    Rect Area();
    void TakeIn();
    void DrawEntry(Entry& entry, Painter& painter);
    void DrawMasked(Painter& painter);

    SortingGroup* owner;
    std::vector<Entry> entries;
    std::vector<Sorted*> coming;
    bool gaps = false, hasMasks = false;
};
