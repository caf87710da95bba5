#pragma once
#include "engine/draw/sprite_renderer.h"

// The things of one sorting group, or of the world outside all groups, kept in drawing order. What hasn't changed since
// the last drawing isn't looked at. For the files of this folder.
class DrawList {
  public:
    explicit DrawList(SortingGroup* owner) : owner(owner) {}
    ~DrawList();

    static DrawList& World();
    static void NoteChange(Sorted* item);  // the next Update puts it at its right place
    static void NoteChange(const ShaderValues& values);
    static void Remove(Sorted* item);           // at once
    static void TakeOver(SortingGroup& group);  // the next Update moves all below the group into it
    static void Update();
    void Draw(Painter& painter);

    // What must be drawn anew in the next frame: parts of the world, or everything.
    struct RedrawArea {
        bool isEverything = true;
        std::vector<Rect> parts;  // a few at most, which don't overlap

        void Add(Rect part);
    };
    static RedrawArea& AreaToRedraw();
    static void RedrawAll() { AreaToRedraw() = {}; }
    static void FinishRedraw() { AreaToRedraw() = {false, {}}; }
    // In world units: a thing that has moved by less isn't drawn anew.
    static inline float unnoticedDistance = 0;

  private:
    struct SpriteLook {
        const Sprite* sprite = nullptr;
        Color32 color;
        bool flipX = false, flipY = false;
        Vector2 size;
        Vector2 xAxis, yAxis, origin;  // of its object, in the world
    };
    struct Entry {
        Sorted* item;             // null: a gap, until new items come
        DrawList* groupContents;  // null for other items
        bool isMeasured = false;
        Rect measuredArea{};  // in the world
        int measuredLayer = 0;
        SpriteLook measuredLook{};  // only of a SpriteRenderer
    };
    static void MarkForRedraw(const Sorted& item);
    void MarkChangedValues();
    static SpriteLook LookOf(const SpriteRenderer& renderer);
    static bool LooksAsBefore(const Sorted& item);
    static DrawList* ListOf(const Sorted& item);
    static Sorted::Place PlaceOf(const Sorted& item);
    // Whether a is behind b. Both belong to the same list, so no groups need to be compared.
    static bool IsDrawnBefore(const Sorted* a, const Sorted* b);
    static bool IsSeen(const Entry& entry);
    static void Measure(Entry& entry);
    void ForgetArea(int index);
    Rect Area();
    static void SortInChanged();
    void SortInNew();
    void DrawEntry(Entry& entry, Painter& painter);
    void DrawMasked(Painter& painter);
    struct MaskEdge;
    std::vector<MaskEdge> VisibleMaskEdges(const Painter& painter);

    SortingGroup* owner;
    std::vector<Entry> entries;
    std::vector<Sorted*> newItems;  // not yet among the entries
    bool hasGaps = false, hasMasks = false;
};
