#pragma once
#include "engine/draw/renderer.h"

// The things of one sorting group, or of the world outside all groups, kept in drawing order. What hasn't changed since
// the last drawing isn't looked at. For the files of this folder.
class DrawList {
  public:
    explicit DrawList(SortingGroup* owner) : owner(owner) {}
    ~DrawList();

    static DrawList& World();
    static void Note(Sorted* item);                // puts it where it belongs at the next Update
    static void Note(const ShaderValues& values);  // something is drawn with others than before
    static void Forget(Sorted* item);              // at once
    static void Gather(SortingGroup& group);       // what stands below it, at the next Update
    static void Update();
    void Draw(Painter& painter);

    // What of the last picture no longer shows what is there: some parts of the world, or all of it.
    struct Stale {
        bool all = true;
        std::vector<Rect> parts;  // apart from each other, a few at most
    };
    static Stale& GetStale();
    static void SetStale() { GetStale() = {}; }
    // What moves by less than that, in units of the world, is where it was.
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
        Sorted* item;        // null: a gap, until the next Update
        DrawList* contents;  // of a group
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
