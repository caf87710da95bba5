/*
 * Checks what is drawn other than plain sprites: masks, lines, trails, meshes, and materials with
 * values of their own. Objects are made in code or built from JSON, changed step by step, and
 * judged by the colour at chosen places in the next frame. The steps of a test build on each
 * other, so values set early, such as a renderer's own colour, still hold further down.
 */
#include "drawing.h"
#include "engine/draw/mesh.h"
#include "engine/draw/sprite_mask.h"
#include "engine/scene/content.h"

namespace {

using ShapeTest = DrawTest;

TEST_F(ShapeTest, MasksShowAndHide) {
    auto* mask = GameObject::Create("mask")->Add<SpriteMask>();
    mask->SetSprite(Square(kWhite));
    auto* inside = Put(kRed32);
    // The square now spans x from -2 to 2 while the mask spans -0.5 to 0.5. So x = 1 lies outside
    // the mask and x = 0 inside it.
    inside->transform->SetLocalScale({4, 1, 1});
    EXPECT_EQ(DrawnColor({1, 0}), "#ff0000");
    inside->SetMaskInteraction(SpriteMaskInteraction::VisibleInsideMask);
    EXPECT_EQ(DrawnColor({1, 0}), "#000000");
    EXPECT_EQ(DrawnColor(), "#ff0000");
    inside->SetMaskInteraction(SpriteMaskInteraction::VisibleOutsideMask);
    EXPECT_EQ(DrawnColor({1, 0}), "#ff0000");
    EXPECT_EQ(DrawnColor(), "#000000");

    inside->SetMaskInteraction(SpriteMaskInteraction::None);
    inside->SetSharedMaterial(Material::Create("Sprites/InsideMask"));
    EXPECT_EQ(DrawnColor({1, 0}), "#000000") << "a material may ask for it, too";
    EXPECT_EQ(DrawnColor(), "#ff0000");

    Destroy(mask->gameObject);
    // This mask works only on orders within its range: 3 and 5 belong to it, 6 does not. The
    // square still has the material that shows it only inside a mask, so without one it vanishes.
    auto* some = Content::Build(R"({"name": "mask", "SpriteMask": {"isCustomRangeActive": true, "backSortingOrder": 3,
                                     "frontSortingOrder": 5}})");
    some->Get<SpriteMask>()->SetSprite(Square(kWhite));
    inside->SetSortingOrder(5);
    EXPECT_EQ(DrawnColor(), "#ff0000");
    inside->SetSortingOrder(6);
    EXPECT_EQ(DrawnColor(), "#000000") << "in front of the mask's range";
    inside->SetSortingOrder(3);
    EXPECT_EQ(DrawnColor(), "#ff0000");
    // The mask now stands in a group that the square isn't part of, so it no longer reaches the
    // square.
    some->Add<SortingGroup>();
    EXPECT_EQ(DrawnColor(), "#000000") << "a mask works within its group";
}

TEST_F(ShapeTest, LinesFollowTheirPoints) {
    auto line =
        Content::Build(R"({"name": "hose", "LineRenderer": {"positions": [[-2, 0], [0, 0], [0, 2]], "widthCurve": 0.4,
        "startColor": "#ff0000", "endColor": "#ff0000", "numCapVertices": 5}})")
            ->Get<LineRenderer>();
    EXPECT_EQ(DrawnColor({-1, 0}), "#ff0000");
    EXPECT_EQ(DrawnColor({0, 1}), "#ff0000");
    // The line starts at x = -2 with half a width of 0.2, and its cap reaches to about -2.2.
    EXPECT_EQ(DrawnColor({-2.1f, 0}), "#ff0000") << "a round end";
    EXPECT_EQ(DrawnColor({-1, 0.3f}), "#000000");
    EXPECT_EQ(DrawnColor({1, 1}), "#000000");
    // The same points now count from the object, so the upright part moves from x = 0 to x = 1.
    line->SetWorldSpace(false);
    line->transform->SetPosition({1, 0});
    EXPECT_EQ(DrawnColor({1, 1}), "#ff0000");
    // The line is 4 units long. Near the start, 0.2 units along, it is about 0.2 wide, too thin to
    // reach 0.2 to the side. At 3.7 units it is about 1.86 wide and covers a place 0.7 beside it.
    line->SetWidth(0.1f, 2);
    EXPECT_EQ(DrawnColor({-0.8f, 0.2f}), "#000000");
    EXPECT_EQ(DrawnColor({1.7f, 1.7f}), "#ff0000") << "wider towards the end";
    line->SetPosition(2, {0, -2});
    EXPECT_EQ(DrawnColor({1, -1}), "#ff0000");
    // Two equal points have no direction and no length, and even the round ends are left out.
    line->SetPositions({{0, 0}, {0, 0}});
    EXPECT_EQ(DrawnColor({1, 0}), "#000000") << "nothing to draw";
}

TEST_F(ShapeTest, TrailsFadeBehindTheirObject) {
    auto* trail = GameObject::Create("comet")->Add<TrailRenderer>();
    trail->time = 0.5f;
    // Moves from x = 0 to x = 2, a fifth of a unit per frame, and passes x = 1 halfway.
    for (int i = 0; i <= 10; ++i) {
        trail->transform->SetPosition({i * 0.2f, 0});
        Frame::Advance();
    }
    EXPECT_EQ(DrawnColor({1, 0}), "#ffffff");
    Frame::Advance(16);
    EXPECT_EQ(DrawnColor({1, 0}), "#000000");
    // A jump is joined like any other movement: the trail runs from 2 back to 0 and crosses x = 1.
    trail->transform->SetPosition({0, 0});
    EXPECT_EQ(DrawnColor({1, 0}), "#ffffff");
    trail->Clear();
    EXPECT_EQ(DrawnColor({1, 0}), "#000000");
}

TEST_F(ShapeTest, MeshesStandAmongSprites) {
    auto* object = GameObject::Create("water");
    auto* renderer = object->Add<MeshRenderer>();
    auto* filter = object->Add<MeshFilter>();
    auto mesh = Make<Mesh>();
    mesh->vertices = {{-1, -1}, {1, -1}, {-1, 1}, {1, 1}};
    mesh->Triangles() = {0, 2, 1, 2, 3, 1};
    mesh->colors.assign(4, {0, 0, 1, 1});
    filter->SetMesh(mesh);
    // Farther away than the mesh at z = 0, so the mesh covers it until its order drops below the
    // square's.
    Put(kRed32, {0, 0, 1});
    EXPECT_EQ(DrawnColor(), "#0000ff");
    renderer->SetSortingOrder(-1);
    EXPECT_EQ(DrawnColor(), "#ff0000");
    EXPECT_EQ(DrawnColor({0.8f, 0}), "#0000ff");
    // The first part is the lower left triangle and the second the upper right one. The renderer's
    // own material draws the first, and moreMaterials serves those that follow.
    mesh->parts = {{0, 2, 1}, {2, 3, 1}};
    auto green = Material::Create();
    green->SetTexture(Square(kGreen32)->texture);
    // Without colours per vertex the mesh shows its materials unchanged, hence white and green
    // below.
    mesh->colors.clear();
    renderer->moreMaterials = {green};
    filter->SetMesh(mesh);
    EXPECT_EQ(DrawnColor({-0.8f, -0.8f}), "#ffffff");
    EXPECT_EQ(DrawnColor({0.8f, 0.8f}), "#00ff00");

    filter->SetMesh(Mesh::Of(*Square(kRed32)));
    EXPECT_EQ(renderer->GetBounds().Size(), Vector3(1, 1));
    EXPECT_EQ(DrawnColor({0.8f, 0.8f}), "#000000");
}

TEST_F(ShapeTest, MaterialsAndTheirValues) {
    auto* left = Put(kWhite, {-1, 0});
    auto* right = Put(kWhite, {1, 0});
    auto material = Material::Create();
    left->SetSharedMaterial(material);
    right->SetSharedMaterial(material);
    material->SetColor({0, 1, 0, 1});
    EXPECT_EQ(DrawnColor({-1, 0}), "#00ff00");
    left->SetValue("_Color", Color{1, 0, 0, 1});
    EXPECT_EQ(DrawnColor({-1, 0}), "#ff0000") << "a value of its own";
    EXPECT_EQ(DrawnColor({1, 0}), "#00ff00");
    // Gives this renderer a material of its own. The shared one stays green, as the check of
    // `material` shows.
    right->OwnMaterial()->SetColor({0, 0, 1, 1});
    EXPECT_EQ(DrawnColor({1, 0}), "#0000ff");
    EXPECT_EQ(material->GetColor(), (Color{0, 1, 0, 1}));
    right->SetValue("_MainTex", Square({0, 0, 128, 255})->texture);
    EXPECT_EQ(DrawnColor({1, 0}), "#000080") << "in place of its sprite's picture";
    // An empty texture takes the value back, and the sprite's own picture counts again. The yellow
    // below needs that white picture.
    right->SetValue("_MainTex", Ref<Texture2D>());

    auto liquid = Material::Create("Sprites/Liquid");
    EXPECT_TRUE(liquid->Has("_Cutoff"));
    EXPECT_FALSE(liquid->Has("_Speed"));
    EXPECT_EQ(liquid->GetFloat("_Cutoff"), 1);
    liquid->SetColor({1, 1, 0, 1});
    liquid->Set("_Cutoff", 0.5f);
    left->SetSharedMaterial(liquid);
    right->SetSharedMaterial(liquid);
    // Replaces the red set above, which would otherwise win over the liquid's yellow.
    left->SetValue("_Color", Color{1, 1, 0, 1});
    // The object is turned by 180 degrees and the shader is told the same angle in radians, so the
    // filled half stays below.
    right->SetValue("_Angle", kPi);
    right->transform->SetLocalEuler({0, 0, 180});
    for (float x : {-1, 1}) {
        EXPECT_EQ(DrawnColor({x, -0.3f}), "#ffff00") << x << ": half full, however it is turned";
        EXPECT_EQ(DrawnColor({x, 0.3f}), "#000000") << x;
    }

    left->SetSharedMaterial(Material::Create("Sprites/Cutoff"));
    // An alpha of 128 / 255 is about 0.502. It passes the shader's default and is drawn in full
    // colour, but fails against 0.6 and then isn't drawn at all.
    left->SetSprite(Square({255, 255, 255, 128}));
    EXPECT_EQ(DrawnColor({-1, 0}), "#ffff00");
    left->SetValue("_Cutoff", 0.6f);
    EXPECT_EQ(DrawnColor({-1, 0}), "#000000");

    LogCapture log;
    left->SetSharedMaterial(Material::Create("Sprites/Defualt"));
    // Plain drawing blends again: yellow at half alpha over black gives 128, or 80 in hexadecimal.
    // The cutoff of 0.6 that is still set has no effect here.
    EXPECT_EQ(DrawnColor({-1, 0}), "#808000") << "an unknown shader draws plainly";
    EXPECT_TRUE(log.Has("there is no shader Sprites/Defualt")) << log.All();
}

}  // namespace
