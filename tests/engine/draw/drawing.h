#pragma once
#include <gtest/gtest.h>

#include "engine/draw/screen.h"

// A screen of 10 by 5 units, 20 pixels each, with the origin in its middle.
struct DrawTest : testing::Test {
    DrawTest() {
        Screen::OpenHidden({200, 100});
        camera = GameObject::Create("Camera")->Add<Camera>();
        camera->gameObject->tag = "MainCamera";
        camera->orthographicSize = 2.5f;
        camera->backgroundColor = kBlack;
    }

    // Advances a frame, and returns the colour at a place in the world, as "#rrggbb".
    std::string DrawnColor(Vector2 place = {}) {
        Frame::Advance();
        return ColorName(Screen::PixelAt(camera->WorldToScreen(place)));
    }

    static std::string ColorName(Color32 color) {
        char text[8];
        std::snprintf(text, sizeof text, "#%02x%02x%02x", color.r, color.g, color.b);
        return text;
    }

    static Ref<Sprite> Square(Color32 color) {  // one unit wide and high
        std::vector<uint8_t> pixels;
        for (int i = 0; i < 100; ++i) pixels.insert(pixels.end(), {color.r, color.g, color.b, color.a});
        return Sprite::Create(Texture2D::FromPixels(10, 10, pixels), {0, 0, 10, 10}, {0.5f, 0.5f}, 10);
    }

    static SpriteRenderer* Put(Color32 color, Vector3 place = {}, Transform* parent = nullptr) {
        auto* renderer = GameObject::Create("square", parent)->Add<SpriteRenderer>();
        renderer->SetSprite(Square(color));
        renderer->transform->SetLocalPosition(place);
        return renderer;
    }

    Ref<Camera> camera;
};

const Color32 kRed32{255, 0, 0, 255}, kGreen32{0, 255, 0, 255}, kBlue32{0, 0, 255, 255};
