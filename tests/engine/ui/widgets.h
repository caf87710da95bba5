#pragma once
#include "engine/device/touch.h"
#include "engine/draw/drawing.h"
#include "engine/scene/content.h"
#include "engine/ui/canvas.h"

// A screen of 200 by 100 pixels. A canvas covers all of it, with one unit to a pixel.
struct WidgetTest : DrawTest {
    WidgetTest() { canvas = Build(R"({"name": "canvas", "Canvas": {"height": 100}})")->Get<Canvas>(); }

    // Puts a widget from JSON onto the canvas. The origin is in the middle of the screen.
    template <class T = RectTransform>
    Ref<T> Put(std::string json) {
        return Build(json, canvas->transform)->Get<T>();
    }

    static GameObject* Build(std::string json, Transform* parent = nullptr) {
        LogCapture log;
        auto* object = Content::Build(json, parent);
        EXPECT_EQ(log.All(), "") << json;
        return object;
    }

    static void Press(Vector2 at) {
        Input::Press(0, at);
        Frame::Advance();
    }

    static void Move(Vector2 at) {
        Input::Move(0, at);
        Frame::Advance();
    }

    static void Lift() {
        Input::Release(0);
        Frame::Advance();
    }

    static void Tap(Vector2 at) {
        Press(at);
        Lift();
    }

    std::string DrawnPixel(Vector2 at) {
        Frame::Advance();
        return ColorName(Screen::PixelAt(at));
    }

    Ref<Canvas> canvas;
};

// Notes the calls that reach it by name.
class Notebook : public Component {
    COMPONENT(Notebook, Component)
    std::string notes;
    void Note(Argument what);
};
