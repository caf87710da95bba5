#pragma once
#include "engine/draw/text_mesh.h"
#include "engine/ui/rect_transform.h"

// How large a widget would like to be in a layout group. Below 0: as large as it is.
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

// Puts the active widgets below its object in order, before the frame is drawn in which something about them changed.
class LayoutGroup : public Component {
    COMPONENT(LayoutGroup, Component)
    Padding padding;
    TextAnchor childAlignment = TextAnchor::UpperLeft;
    bool fitWidth = false, fitHeight = false;  // the group is as large as they need

    void Rebuild();      // now, even while it is switched off
    static void Note();  // the size, order or number of some widgets changed
    void OnEnable() override;
    void OnDisable() override;
    void OnFieldsRead() override { Note(); }

  protected:
    struct Item {
        RectTransform* rect;
        Vector2 size;
        Vector2 at = {};  // its upper left corner, counted from that of all; y points down
    };
    // How much room they take of that which there is.
    virtual Vector2 Place(std::vector<Item>& items, Vector2 room) const = 0;
    Vector2 Alignment() const { return {int(childAlignment) % 3 / 2.f, int(childAlignment) / 3 / 2.f}; }
};

class HorizontalLayoutGroup : public LayoutGroup {
    COMPONENT(HorizontalLayoutGroup, LayoutGroup)
    float spacing = 0;

  protected:
    Vector2 Place(std::vector<Item>& items, Vector2 room) const override;
};

class VerticalLayoutGroup : public LayoutGroup {
    COMPONENT(VerticalLayoutGroup, LayoutGroup)
    float spacing = 0;

  protected:
    Vector2 Place(std::vector<Item>& items, Vector2 room) const override;
};

enum class GridConstraint { Flexible, FixedColumnCount, FixedRowCount };
ENUM(GridConstraint, Flexible, FixedColumnCount, FixedRowCount)

// Cells of one size, row by row: as many in a row as there is room for, or as the constraint says.
class GridLayoutGroup : public LayoutGroup {
    COMPONENT(GridLayoutGroup, LayoutGroup)
    Vector2 cellSize{100, 100}, spacing;
    GridConstraint constraint = GridConstraint::Flexible;
    int constraintCount = 2;

  protected:
    Vector2 Place(std::vector<Item>& items, Vector2 room) const override;
};
