#pragma once
#include <string>

// A new layout for one of the views, which the makers' host may send: places and sizes of its parts, and new pictures,
// texts and layout groups. It can only show things: its new parts have no scripts and can't be touched. A layout that
// contains anything else is refused as a whole.
//
//     {"below": {"Icon": {"at": [0, 10], "RectTransform": {"sizeDelta": [120, 100]}}},
//      "children": [{"name": "Star", "at": [60, 60], "Image": {"sprite": "interface/star"}}]}
struct Layout {
    static bool IsValid(const std::string& text);
    // The view's template with this layout, as JSON for Content::Build.
    static std::string ApplyTo(const std::string& view, const std::string& text);
};
