#pragma once
#include "engine/draw/text_mesh.h"
#include "engine/ui/rect_transform.h"

// Tells the layout group which size a widget wants. Below 0: its present size.
class LayoutElement : public Component {
    COMPONENT(LayoutElement, Component)
    float PreferredWidth() const { return preferredWidth; }
    float PreferredHeight() const { return preferredHeight; }
    void SetPreferredSize(float width, float height);
    void OnFieldsRead() override;

  private:
    float preferredWidth = -1, preferredHeight = -1;
};

struct Padding {
    RECORD(Padding)
    float left = 0, right = 0, top = 0, bottom = 0;
};

// Arranges the active widgets below its object. After a change, it does so before the next frame is drawn.
class LayoutGroup : public Component {
    COMPONENT(LayoutGroup, Component)
    Padding padding;
    TextAnchor childAlignment = TextAnchor::UpperLeft;
    bool fitWidth = false, fitHeight = false;  // the group takes the size that its widgets need

    void Rebuild();            // at once, even while it is disabled
    static void NoteChange();  // call it when the size, order or number of widgets has changed
    void OnEnable() override;
    void OnDisable() override;
    void OnFieldsRead() override { NoteChange(); }

  protected:
    struct Item {
        RectTransform* rect;
        Vector2 size;
        Vector2 at = {};  // its upper left corner, relative to that of all items; y points down
    };
    // Sets the place of each item, and returns how much room they take together. room: how much there is.
    virtual Vector2 PlaceItems(List<Item>& items, Vector2 room) const = 0;
};

class HorizontalLayoutGroup : public LayoutGroup {
    COMPONENT(HorizontalLayoutGroup, LayoutGroup)
    float spacing = 0;

  protected:
    Vector2 PlaceItems(List<Item>& items, Vector2 room) const override;
};

class VerticalLayoutGroup : public LayoutGroup {
    COMPONENT(VerticalLayoutGroup, LayoutGroup)
    float spacing = 0;

  protected:
    Vector2 PlaceItems(List<Item>& items, Vector2 room) const override;
};

enum class GridConstraint { Flexible, FixedColumnCount, FixedRowCount };

// Cells of one size, row by row: as many in a row as there is room for, or as the constraint says.
class GridLayoutGroup : public LayoutGroup {
    COMPONENT(GridLayoutGroup, LayoutGroup)
    Vector2 cellSize{100, 100}, spacing;
    GridConstraint constraint = GridConstraint::Flexible;
    int constraintCount = 2;

  protected:
    Vector2 PlaceItems(List<Item>& items, Vector2 room) const override;
};
