/*
 * Feeds broken room streams to RuntimePrefab and checks that loading either throws a StreamError
 * or drops the damaged part and logs it, and that no root object is left behind. Forger builds
 * streams with one chosen mistake each, and Damaged spoils a real saved room at random. Both kinds
 * go through Try, which loads the bytes, lets the result live for a frame and destroys it.
 */
#include <gtest/gtest.h>

#include "engine/draw/sprite_renderer.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "serialization/bytes.h"
#include "serialization/damage.h"
#include "serialization/runtime_prefab.h"
#include "serialization/serialization_mappings.h"
#include "setting.h"

// Other apps write into the folder of the rooms. Whatever they write there, the town reports what is wrong and lives
// on.

namespace {

// A record with a list of its own kind, so how deep it goes is decided by the stream alone and not
// by the type.
struct Twig {  // may hold other twigs without an end
    RECORD(Twig)
    std::vector<Twig> twigs;
};
DESCRIBE(Twig, twigs);

// Brings many kinds of fields together in one component, among them texts, lists, references, a
// nested record and an enumeration, so that damage can hit the reading of each.
class Tangle : public Component {
    COMPONENT(Tangle, Component)
    std::string text = "tangled";
    std::vector<std::string> texts{"one", "two"};
    std::vector<float> numbers{1, 2, 3};
    std::vector<Flag> flags{true};
    std::vector<Ref<Object>> friends;
    Ref<Tangle> next;
    Twig twig{{{}, {{{}}}}};
    Color color = kWhite;
    SpriteDrawMode mode = SpriteDrawMode::Tiled;
};
DESCRIBE(Tangle, text, texts, numbers, flags, friends, next, twig, color, mode);

// Asks the mappings for the number of a type, so that the forged records use the same numbers as
// real ones.
int32_t NumberOf(std::string_view name) {
    return SerializationMappings::Find(name == "GameObject" ? TypeOf<GameObject>() : *Type::Find(name))->typeId;
}

// Writes a stream record by record; the first object is the root.
struct Forger {
    SerializationWriter writer{0};
    Forger() { writer.Write(std::array{1, 0}); }

    // Writes the number of the record and its type, then the part whose length is tracked. For a
    // component, second is the number of the object it belongs to: Tangle 3 below belongs to
    // object 1. The body adds the fields and may break the format as it likes, while the length
    // around it stays right.
    template <class F>
    Forger& Add(int32_t id, std::string_view type, int32_t second, F&& body) {
        writer.Write(std::array{id, NumberOf(type)});
        int32_t start = writer.BeginLengthTracker();
        writer.Write(int32_t(0));
        writer.Write(true);
        writer.Write(second);
        body(writer);
        writer.EndLengthTracker(start);
        return *this;
    }

    // Writes an object with this number, and its transform with the next number.
    Forger& Object(int32_t id, std::vector<int32_t> children = {}, float x = 0) {
        Add(id, "GameObject", 1, [&](auto& w) {
            w.WriteString("o");
            w.WriteFieldHeader(7, 4);
            w.Write(id + 1);
        });
        return Add(id + 1, "Transform", id, [&](auto& w) {
            w.Write(int32_t(children.size()));
            w.WriteBytes(children.data(), children.size() * 4);
            w.Write(std::array{x, 0.f, 0.f, 1.f, 1.f, 1.f, 0.f, 0.f, 0.f, 1.f});
        });
    }

    // Returns a copy, because the tests call this at the end of a chain on a temporary Forger,
    // whose writer is gone after the statement.
    std::vector<uint8_t> Bytes() { return {writer.Bytes().begin(), writer.Bytes().end()}; }
};

// Reads the bytes. Returns why no object comes back, or "".
std::string Try(std::span<const uint8_t> bytes, AssetDatabase&& assets = NoAssets()) {
    // The number of roots must be the same afterwards, whether the object was loaded and destroyed
    // or the loading was given up halfway.
    size_t before = Scene::Active()->roots.size();
    try {
        if (auto* object = RuntimePrefab::DeserializeGameObject(bytes, "Kitchen.roominfo", assets)) {
            // A frame passes before the object goes, so that values which were read without
            // complaint but do harm in use show up too.
            Frame::Advance();
            DestroyNow(object);
        }
        EXPECT_EQ(Scene::Active()->roots.size(), before);
        return "";
    } catch (const StreamError& error) {
        EXPECT_EQ(Scene::Active()->roots.size(), before) << "half a room stays behind";
        return error.what();
    }
}

TEST(DamagedRoom, LosesOnlyWhatIsDamagedAndSaysWhere) {
    auto deep = [] {
        Forger forger;
        // Each object names the transform of the next one as its child: object 1 has transform 2
        // and child 4, which belongs to object 3. This gives a chain of 20000, far above the limit
        // of 2000.
        for (int32_t i = 0; i < 20000; ++i) forger.Object(i * 2 + 1, {i * 2 + 4});
        return forger.Bytes();
    };
    auto tangle = [](auto body) { return Forger().Object(1).Add(3, "Tangle", 1, body).Bytes(); };
    // The keys are looked up from the types, so the forged fields still reach the right place when
    // the keys change.
    int32_t twigs = Type::Find("Twig")->FindField("twigs")->key;
    int32_t twig = Type::Find("Tangle")->FindField("twig")->key;
    int32_t texts = Type::Find("Tangle")->FindField("texts")->key;
    int32_t color = Type::Find("Tangle")->FindField("color")->key;
    int32_t mode = Type::Find("Tangle")->FindField("mode")->key;
    // A point takes 8 bytes, two floats. The length is right for both outlines below, so the
    // larger one is refused for its number of points and not for missing bytes.
    auto outline = [](int32_t points) {
        auto write = [=](auto& w) {
            w.WriteFieldHeader(7, points * 8);
            w.Extend(size_t(points) * 8);
        };
        return Forger().Object(1).Add(3, "EdgeCollider2D", 1, write).Bytes();
    };
    struct {
        std::vector<uint8_t> stream;
        std::string_view error;
        bool isLost = false;  // whether everything is lost, and not only the damaged part
    } cases[] = {
        {{}, "byte 0: it ends too early", true},
        {Forger().Object(1).Bytes(), ""},
        {Forger().Object(1, {4}).Object(3, {2}).Bytes(), "byte 116: an object that stands in two places"},
        {Forger().Object(1, {4, 4}).Object(3).Bytes(), "an object that stands in two places"},
        {Forger().Object(1).Object(1).Bytes(), "a second object with the number 1"},
        {Forger().Object(1, {}, NAN).Bytes(), "o stood nowhere in the world"},
        {Forger().Object(1).Object(3).Bytes(), "without an object: 1 components"},
        {deep(), "more than 2000 objects below each other", true},
        {outline(1000), ""},
        {outline(20000), "an outline of 20000 points, in a EdgeCollider2D"},
        {tangle([&](auto& w) {
             // The field has 8 bytes, of which the count takes 4. That leaves 4 bytes for the
             // 2147483647 elements it promises.
             w.WriteFieldHeader(texts, 8);
             w.Write(std::array{INT32_MAX, 0});
         }),
         "2147483647 elements where 4 bytes are left, in a Tangle"},
        {tangle([&](auto& w) {  // few bytes that would need much memory
             constexpr int kTexts = 9'000'000;
             // Here the count agrees with the length, at four bytes for each text, so a check
             // against the bytes that are left lets it through. A std::string in memory is larger
             // than that, and the list must be refused before it is made.
             w.WriteFieldHeader(texts, 4 + 4 * kTexts);
             w.Write(kTexts);
             w.Extend(4 * kTexts);
         }),
         "lists that are too long, of 9000000 elements, in a Tangle"},
        {tangle([&](auto& w) {
             w.WriteFieldHeader(color, 2);
             w.Write(int16_t(0));
         }),
         "a value of 2 bytes instead of 16, in a Tangle"},
        {tangle([&](auto& w) {
             w.WriteFieldHeader(mode, 4);
             w.Write(int32_t(7));
         }),
         "a number that its enumeration doesn't have, in a Tangle"},
        {tangle([&](auto& w) {
             // Each round opens a list with one twig in it, and that twig holds the next list. The
             // starts are kept on a stack and closed from the innermost outwards, so that each
             // length takes in what lies inside. A vector does this without recursion, which 20000
             // levels could make too deep for the test itself.
             std::vector<int32_t> starts{w.BeginObject(twig)};
             for (int i = 0; i < 20000; ++i) {
                 starts.push_back(w.BeginObject(twigs));
                 w.Write(int32_t(1));
                 starts.push_back(w.BeginLengthTracker());
             }
             while (!starts.empty()) {
                 w.EndObject(starts.back());
                 starts.pop_back();
             }
         }),
         "records that hold each other without an end, in a Tangle"},
    };
    for (auto& [stream, error, isLost] : cases) {
        SCOPED_TRACE(error);
        LogCapture log;
        auto failure = Try(stream);
        EXPECT_EQ(!failure.empty(), isLost);
        // Damage to a part throws nothing, so its message is looked for in the log instead.
        if (failure.empty()) failure = log.All();
        // An empty error is found in any text, so for the good streams it is the next check that
        // counts: no message about a byte of the room may come first.
        EXPECT_NE(failure.find(error), failure.npos) << failure;
        EXPECT_EQ(failure.starts_with("Kitchen.roominfo, byte "), !error.empty()) << failure;
    }
}

TEST(DamagedRoom, RandomDamageIsSurvived) {
    auto* room = GameObject::Create("room");
    Tangle* last = nullptr;
    auto picture = Texture2D::FromPixels(8, 8, {}, "picture");
    auto sprite = Sprite::Create(picture, {1, 1, 4, 4});
    auto material = Material::Create();
    material->SetTexture(picture);
    for (int i = 0; i < 5; ++i) {
        // Three things stand directly in the room, the fourth below the third and the fifth below
        // the fourth, so the stream has both width and depth.
        auto* object = GameObject::Create("thing", i < 3 ? room->transform : last->transform);
        auto* tangle = object->Add<Tangle>();
        for (auto* name : {"Rigidbody2D", "BoxCollider2D", "CircleCollider2D", "CapsuleCollider2D", "EdgeCollider2D",
                           "PolygonCollider2D", "HingeJoint2D", "TargetJoint2D", "AreaEffector2D", "SortingGroup",
                           "SpriteRenderer", "AudioSource", "LineRenderer", "MeshRenderer", "TextMesh", "Animator",
                           "SpriteMask", "StateMachineFSM", "ParticleSystem"})
            object->Add(*Type::Find(name));
        object->Get<SpriteRenderer>()->SetSharedMaterial(material);
        object->Get<SpriteRenderer>()->SetSprite(sprite);
        tangle->next = last;
        // Points to the tangle before, to its own object and to the root, so references run in
        // circles. For the first thing, last is still null, which puts an empty reference into the
        // stream as well.
        tangle->friends = {last, object, room};
        last = tangle;
    }
    SomeAssets assets, others;  // the others don't know the sprite
    assets.known = {picture, sprite};
    others.known = {picture};
    SerializationWriter writer;
    RuntimePrefab::SerializeGameObject(room, writer, assets);
    std::vector<uint8_t> good(writer.Bytes().begin(), writer.Bytes().end());

    int rounds = NumberFromEnvironment("TOWN_ROUNDS", 1000);
    int loaded = 0;
    LogCapture quiet;
    for (int round = 0; round < rounds; ++round) {
        // The seed is TOWN_SEED plus the round, so a failure can be repeated: what broke in round
        // 412 with seed 0 comes first with TOWN_SEED=412.
        auto bytes = Damaged(good, unsigned(NumberFromEnvironment("TOWN_SEED", 0) + round));
        SCOPED_TRACE("round " + std::to_string(round));
        loaded += Try(bytes, SomeAssets(others)).empty();
        // Drops the messages of this round, or they would pile up over all rounds.
        quiet.lines.clear();
    }
    // With 1000 rounds more than 50 must load and at least one must fail. If nearly all failed at
    // the start of the stream, the fields of the components would hardly be tested.
    EXPECT_GT(loaded, rounds / 20) << "the damage is too coarse to reach what lies deeper";
    EXPECT_LT(loaded, rounds);
}

}  // namespace
