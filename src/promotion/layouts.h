#pragma once
#include <string>

// Another shape for one of the views, as the makers' host may send it: where its parts are and how large, further
// pictures, texts and groups that lay them out. It may show and never call: what it adds has no scripts and takes no
// finger, and a layout that asks for anything else doesn't count at all.
//
//     {"below": {"Icon": {"at": [0, 10], "RectTransform": {"sizeDelta": [120, 100]}}},
//      "children": [{"name": "Star", "at": [60, 60], "Image": {"sprite": "interface/star"}}]}
struct Layout {
    static bool IsSound(const std::string& text);
    // The template in that shape, as content builds it.
    static std::string Of(const std::string& view, const std::string& text);
};
