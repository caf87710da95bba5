#pragma once
#include "engine/draw/renderer.h"

// The things of one sorting group, or of the world outside all groups, kept in drawing order. What hasn't changed since
// the last drawing isn't looked at. For the files of this folder.
class DrawList {
  public:
    explicit DrawList(SortingGroup* owner) : owner(owner) {}
    ~DrawList();

    static DrawList& World();
    static void Note(Sorted* item);                // it has changed: the next Update puts it at its right place
    static void Note(const ShaderValues& values);  // these values have changed
    static void Forget(Sorted* item);              // at once
    static void Gather(SortingGroup& group);       // the next Update moves all below the group into it
    static void Update();
    void Draw(Painter& painter);

    // The parts of the last picture that must be drawn anew, in world units, or all of it.
    struct Stale {
        bool all = true;
        std::vector<Rect> parts;  // a few at most, which don't overlap
    };
    static Stale& GetStale();
    static void SetStale() { GetStale() = {}; }
    // In world units. A thing that has moved by less isn't drawn anew.
    static inline float tolerance = 0;

  private:
    struct SpriteLook {
        std::array<Vector2, 3> place{};  // axes and origin
        const Sprite* sprite = nullptr;
        Color32 color;
        bool flipX = false, flipY = false;
        Vector2 size;
    };
    struct Entry {
        Sorted* item;        // null: a gap, until new items come
        DrawList* contents;  // of a group; null for other items
        Rect area;           // that it covers in the world
        int layer;
        bool measured;
        SpriteLook look;  // as it was drawn
    };
    static void NoteSeen(const Sorted& item);
    void NoteRevalued();
    static SpriteLook LookOf(const SpriteRenderer& item);
    static bool LooksAsBefore(const Sorted& item);
    static DrawList* HomeOf(const Sorted& item);
    static Sorted::Place PlaceOf(const Sorted& item);
    static bool Before(const Sorted* a, const Sorted* b);
    void Measure(Entry& entry);
    void Remeasure(int index);
    Rect Area();
    static void TakeInChanged();
    void TakeIn();
    void DrawEntry(Entry& entry, Painter& painter);
    void DrawMasked(Painter& painter);

    SortingGroup* owner;
    std::vector<Entry> entries;
    std::vector<Sorted*> coming;
    bool gaps = false, hasMasks = false;
};
