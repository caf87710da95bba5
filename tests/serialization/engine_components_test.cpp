/*
 * Checks that engine components keep their settings when they are saved and loaded. Some fields
 * are compared byte for byte, which pins down the format, and whole objects go through
 * SerializeGameObject and DeserializeGameObject and are compared by SavedText. The database for
 * saving and the one for loading may differ, which plays two apps that don't have the same assets.
 * One test goes through all saved component classes by their type descriptions, so a new class is
 * covered without a test of its own.
 */
#include <gtest/gtest.h>

#include "engine/audio/audio.h"
#include "engine/draw/line.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/particles/particle_system.h"
#include "engine/physics/rigidbody.h"
#include "engine/scene/content.h"
#include "engine/scene/curve.h"
#include "engine/scene/frame.h"
#include "serialization/assets/runtime_atlas.h"
#include "serialization/bytes.h"
#include "serialization/runtime_prefab.h"
#include "serialization/saved_text.h"
#include "serialization/serialization_tree.h"

namespace {

struct EngineComponents : testing::Test {
    // Writes the bare fields, without the record of an object around them, so the expected bytes
    // stay short.
    std::string Fields(Object* object) {
        SerializationWriter writer;
        SerializationTree(writer, assets).WriteFields(object, object->GetType());
        return Hex(writer.Bytes());
    }

    // Saves with the assets of the fixture but loads with the given ones. An asset number must
    // mean the same in both, so shared assets have to stand at the same index in both lists.
    GameObject* Again(GameObject* object, AssetDatabase& loading) {
        SerializationWriter writer;
        RuntimePrefab::SerializeGameObject(object, writer, assets);
        return RuntimePrefab::DeserializeGameObject(writer.Bytes(), "room", loading);
    }

    SomeAssets assets;
    GameObject* thing = GameObject::Create("thing");
};

TEST_F(EngineComponents, WrittenByteForByte) {
    auto* box = thing->Add<BoxCollider2D>();
    // A field is its key, its length and its contents, with the lowest byte first. Here field 6
    // has 8 bytes with two floats of 0, and field 7 has 8 bytes with two floats of 1, since 1.0f
    // is 00 00 80 3F.
    std::string usual =
        "06 00 00 00 08 00 00 00 00 00 00 00 00 00 00 00 07 00 00 00 08 00 00 00 00 00 80 3F 00 00 80 3F";
    EXPECT_EQ(Fields(box), usual);
    box->SetEnabled(false);
    box->SetTrigger(true);
    // Each of the two switches adds a header of length 0: that the field is there already says
    // that it was changed. Fields come in the order of their keys, so 2 goes before the usual
    // bytes and 9 after them.
    EXPECT_EQ(Fields(box), "02 00 00 00 00 00 00 00 " + usual + " 09 00 00 00 00 00 00 00");
    EXPECT_EQ(Fields(thing->Add<SortingGroup>()),
              "01 00 00 00 04 00 00 00 00 00 00 00 03 00 00 00 04 00 00 00 00 00 00 00 04 00 00 00 01 00 00 00 01");

    auto* body = thing->Add<Rigidbody2D>();
    body->SetBodyType(RigidbodyType2D::Static);
    // The body type is written as field 1 with the single byte 01, and a static body is expected
    // to come back as kinematic.
    EXPECT_TRUE(Fields(body).starts_with("01 00 00 00 01 00 00 00 01 05 00 00 00"));
    EXPECT_TRUE(Again(thing, assets)->Get<Rigidbody2D>()->IsKinematic());

    auto curve = AnimationCurve::Linear();
    SerializationWriter writer;
    SerializationTree(writer, assets).WriteField(5, curve);
    // 8 bytes of header and 94 of contents, which is the 5E in the length. Inside, field 1 has 3E
    // = 62 bytes: a count of 2, then two elements of 25 bytes with their lengths before them, 4 +
    // 2 * (4 + 25) = 62.
    EXPECT_EQ(writer.Length(), 8 + 94);
    EXPECT_TRUE(
        Hex(writer.Bytes()).starts_with("05 00 00 00 5E 00 00 00 01 00 00 00 3E 00 00 00 02 00 00 00 19 00 00 00"));
}

TEST_F(EngineComponents, SettingsComeBack) {
    auto picture = Texture2D::FromPixels(64, 32, std::vector<uint8_t>(64 * 32 * 4, 255), "picture");
    auto sprite = Sprite::Create(picture, {8, 4, 20, 10}, {0.25f, 0.5f}, 50, {1, 2, 3, 4});
    sprite->name = "sprite";
    auto clip = AudioClip::FromSamples("wind", 1, 8000, {0, 1});
    // The material and the rubber are left out on purpose: the databases don't know them, so their
    // settings have to travel in the stream with the object.
    assets.known = {picture, clip, sprite};
    auto material = Material::Create();
    material->name = "glossy";
    material->keywords = {"A", "B"};
    material->keywordStates = {true, false};
    material->renderQueue = 7;
    material->SetColor({0.1f, 0.2f, 0.3f, 0.4f});
    material->SetTexture(picture);
    auto rubber = Make<PhysicsMaterial2D>();
    rubber->name = "rubber";
    rubber->bounciness = 0.9f;

    auto* renderer = thing->Add<SpriteRenderer>();
    renderer->SetSprite(sprite);
    renderer->SetColor({1, 0.5f, 0.25f, 0.75f});
    renderer->SetFlip(false, true);
    renderer->SetSortingOrder(-5);
    renderer->SetDrawMode(SpriteDrawMode::Sliced);
    renderer->SetSize({3, 4});
    renderer->SetSharedMaterial(material);
    renderer->SetEnabled(false);
    thing->Add<SortingGroup>()->SetSortingOrder(12);
    auto* body = thing->Add<Rigidbody2D>();
    body->SetFreezeRotation(true);
    body->SetSimulated(false);
    body->SetMass(3);
    body->SetDrag(0.5f);
    body->SetContinuous(true);
    auto* box = thing->Add<BoxCollider2D>();
    box->SetMaterial(rubber);
    box->SetSize({2, 3});
    box->SetEdgeRadius(0.1f);
    thing->Add<CircleCollider2D>()->SetRadius(4);
    thing->Add<CapsuleCollider2D>()->SetDirection(CapsuleDirection2D::Horizontal);
    thing->Add<EdgeCollider2D>()->SetPoints({{0, 0}, {1, 1}, {2, 0}});
    thing->Add<PolygonCollider2D>()->SetPoints({{0, 0}, {1, 0}, {1, 1}, {0, 1}});
    auto* source = thing->Add<AudioSource>();
    source->clip = clip;
    source->loop = true;
    source->playOnAwake = false;
    source->pitch = 1.5f;
    source->maxDistance = 25;

    thing->Add<LineRenderer>()->SetColors({1, 0, 0, 1}, {1, 0, 0, 1});
    EXPECT_EQ(SavedText(Again(thing, assets)), SavedText(thing));

    // An app that has the picture, but not the sprite, cuts the sprite out again.
    SomeAssets other;
    // The picture and the clip keep the numbers 1 and 2 that they have in assets. The sprite was
    // saved as number 3, which means nothing here.
    other.known = {picture, clip};
    auto* copy = Again(thing, other);
    auto again = copy->Get<SpriteRenderer>()->GetSprite();
    ASSERT_TRUE(again && again != sprite);
    EXPECT_EQ(again->rect, sprite->rect);
    EXPECT_EQ(again->pivot, sprite->pivot);
    EXPECT_EQ(again->Outline(), sprite->Outline());
    {
        // The builder is not handed to the loading. While it exists, a sprite that is cut out anew
        // lands on its atlas, which the check of the texture after this block shows.
        AtlassBuilder atlas(256, 256);
        other.known = {picture, clip};
        again = Again(thing, other)->Get<SpriteRenderer>()->GetSprite();
    }
    EXPECT_NE(again->texture, picture);
    thing->Get<SpriteRenderer>()->SetSprite(again);
    // Now the sprite on the atlas is the one being saved, while the loading side still knows just
    // the picture and the clip. What comes back must have the rect within the picture, not the one
    // within the atlas.
    assets.known = {picture, clip, again};
    other.known = {picture, clip};
    again = Again(thing, other)->Get<SpriteRenderer>()->GetSprite();
    EXPECT_EQ(again->texture, picture) << "saved from an atlas it is cut from its own picture";
    EXPECT_EQ(again->rect, sprite->rect);
    auto painted = copy->Get<SpriteRenderer>()->SharedMaterial();
    EXPECT_EQ(painted->GetColor(), material->GetColor());
    EXPECT_EQ(painted->GetTexture(), picture);
    EXPECT_EQ(painted->keywordStates.size(), 2u);
    EXPECT_EQ(copy->Get<BoxCollider2D>()->GetMaterial()->name, "rubber");
    EXPECT_EQ(copy->Get<BoxCollider2D>()->GetMaterial()->bounciness, 0.9f);
}

// Changes a value. Lists within lists stay as they are, because records may hold themselves.
void Change(void* value, const ValueType& type, bool inList = false) {
    auto* floats = static_cast<float*>(value);
    auto* number = static_cast<uint8_t*>(value);
    switch (type.kind) {
        case Kind::Single:
        case Kind::Vector2:
        case Kind::Vector3:
        case Kind::Vector4:
        case Kind::Quaternion:
        case Kind::Color:
        case Kind::Rect:
        case Kind::Bounds:
            // These kinds are all made of floats, so they are changed one float at a time. Adding
            // to infinity or NaN would change nothing, so those become 3.
            for (size_t i = 0; i < type.size / sizeof(float); ++i)
                floats[i] = std::isfinite(floats[i]) ? floats[i] + 0.25f : 3;
            break;
        case Kind::String: *static_cast<std::string*>(value) = "text"; break;
        case Kind::List:
            if (inList) break;
            type.resize(value, 4);
            for (int i = 0; i < 4; ++i) Change(type.at(value, i), *type.element, true);
            break;
        case Kind::Record:
            type.type->EachField([&](auto& field) {
                if (field.saved) Change(field.In(value), *field.value, inList);
            });
            break;
        // References stay as they are, since there is no other object here to point to.
        case Kind::Reference: break;
        case Kind::Enum:
            // Loading refuses a number that the enumeration doesn't have, so another named value
            // is taken. This needs an enumeration with at least two different values.
            if (!type.hasOtherValues) {
                auto isOther = [&](auto& named) { return std::memcmp(value, &named.second, type.size) != 0; };
                std::memcpy(value, &std::ranges::find_if(type.enumValues(), isOther)->second, type.size);
                break;
            }
            [[fallthrough]];
        // Changes the first byte alone, which is enough for flags and whole numbers: 1 becomes 0,
        // and anything else, such as 0 or 5, becomes 1.
        default: *number = *number == 1 ? 0 : 1;
    }
}

TEST_F(EngineComponents, EverySettingOfEveryClassComesBack) {
    // Fields that have no meaning for these classes, and fields of which a line keeps only a coarser form.
    std::set<std::string> notSaved = {
        "CapsuleCollider2D.usedByComposite", "CapsuleCollider2D.autoTiling",   "CircleCollider2D.usedByComposite",
        "CircleCollider2D.autoTiling",       "EdgeCollider2D.usedByComposite", "EdgeCollider2D.autoTiling",
        "DistanceJoint2D.breakTorque",       "TargetJoint2D.breakTorque",      "TargetJoint2D.enableCollision",
        "LineRenderer.sortingLayerID",       "LineRenderer.startColor",        "LineRenderer.endColor",
        "SpriteMask.sortingLayerID",         "SpriteMask.sortingOrder"};
    auto* asleep = GameObject::CreateAsleep("asleep")->transform;
    int classes = 0;
    for (auto* type : Type::All()) {
        // The Transform is left out because a GameObject already brings its own.
        if (!type->saved || !type->make || !type->Is(TypeOf<Component>()) || type == &TypeOf<Transform>()) continue;
        auto* object = GameObject::CreateAsleep(type->name);
        auto* component = object->Add(*type);
        type->EachField([&](auto& field) {
            // The name is that of the class being tested, not of the one that declares the field.
            // An inherited field must therefore be listed once for each class that doesn't save
            // it.
            if (field.saved && !notSaved.contains(type->name + "." + field.name))
                Change(field.In(component), *field.value);
        });
        // The fields were changed directly and not through the setters, so the component has to be
        // told before it is saved.
        component->OnFieldsRead();
        SerializationWriter writer;
        RuntimePrefab::SerializeGameObject(object, writer, assets);
        EXPECT_EQ(SavedText(RuntimePrefab::DeserializeGameObject(writer.Bytes(), "room", assets, asleep)),
                  SavedText(object));
        ++classes;
    }
    // Without this the test would also pass if the loop found no classes at all.
    EXPECT_GE(classes, 100);
}

TEST_F(EngineComponents, SmokeRisesAgain) {
    thing->Add<ParticleSystem>()->rate = 30;
    auto smoke = Again(thing, assets)->Get<ParticleSystem>();
    // Equal settings wouldn't show that the loaded system runs, so time passes and its own
    // particles are counted.
    Frame::Advance(10);
    EXPECT_GT(smoke->Particles().size(), 5u);
}

}  // namespace
