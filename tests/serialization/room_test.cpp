/*
 * Checks that game objects survive being saved and loaded. The types at the top supply fields,
 * assets and components of many kinds, and the fixture turns an object into bytes and back.
 * Several tests build an object, send it both ways and compare SavedText of the original and the
 * copy, once the original has lost whatever is not meant to come back. Others compare the bytes
 * themselves or change them before loading.
 */
#include <gtest/gtest.h>

#include "engine/scene/asset.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene.h"
#include "serialization/bytes.h"
#include "serialization/deserialization_tree.h"
#include "serialization/runtime_prefab.h"
#include "serialization/saved_text.h"
#include "serialization/serialization_tree.h"

namespace {

struct ChildrensData {
    RECORD(ChildrensData)
    int32_t ID = 0;
    bool activeSelf = false;
};
DESCRIBE(ChildrensData, ID, activeSelf);

struct Tree {  // may hold itself
    RECORD(Tree)
    std::string name;
    std::vector<Tree> branches;
};
DESCRIBE(Tree, name, branches);

enum class Mood { Glad, Sad };

class Settings : public Asset {
    ASSET(Settings, Asset)
    int32_t speed = 0;
    Ref<Settings> next;
    // Works out doubled when the fields have been read. doubled is not described, so the copy can
    // only get it from here: a speed of 5 gives 10.
    void OnFieldsRead() override { doubled = speed * 2; }
    int doubled = 0;
};
DESCRIBE(Settings, speed, next);

class Base : public Component {
    COMPONENT(Base, Component)
    int32_t shared = 0, secret = 0;
    int note = 0;
};
// A private field is saved all the same, so secret comes back as 9. A ContentOnly field is left
// out, so note comes back as 0.
DESCRIBE(Base, secret, shared, note).Private({"secret"}).ContentOnly({"note"});

class Everything : public Base {
    COMPONENT(Everything, Base)
    bool yes = false;
    uint8_t byte = 0;
    int16_t itemsLeft = 0;
    float radius = 1;
    char16_t letter = 0;
    std::string text;
    Mood mood = Mood::Glad;
    Vector2 size;
    Vector3 offset;
    Quaternion turn;
    Color color;
    Rect rect;
    Bounds bounds;
    LayerMask mask;
    Ref<GameObject> target;
    Ref<Base> friendly;
    Ref<Settings> settings;
    ChildrensData child{1, true};
    Tree tree;
    std::vector<Flag> flags;
    std::vector<Mood> moods;
    std::vector<Color> colors;
    std::vector<std::string> texts;
    std::vector<ChildrensData> childrens;
    std::vector<Ref<Component>> friends;
    std::vector<LayerMask> masks;

    // Keeps what text held at the moment of waking, which shows in a copy whether the fields were
    // read before Awake ran.
    void Awake() override { seen = text; }
    std::string seen;
};
DESCRIBE(Everything, yes, byte, itemsLeft, radius, letter, text, mood, size, offset, turn, color, rect, bounds, mask,
         target, friendly, settings, child, tree, flags, moods, colors, texts, childrens, friends, masks);

class Widget : public Transform {
    COMPONENT(Widget, Transform)
    Vector2 pivot;
};
DESCRIBE(Widget, pivot);

class Forgotten : public Component {
    COMPONENT(Forgotten, Component)
};
DESCRIBE(Forgotten).NotSaved();

class Needy : public Component {
    COMPONENT(Needy, Component)
};
DESCRIBE(Needy).Needs<Base>();

class Lantern : public Component {
    COMPONENT(Lantern, Component)
    int32_t light = 0;
    Ref<Lantern> next;
    std::vector<Ref<Lantern>> row;
};
DESCRIBE(Lantern, light, next, row).Formerly("Lamp");

class Numbered : public Component {
    COMPONENT(Numbered, Component)
    int32_t ID = 0;
};
DESCRIBE(Numbered, ID);
// Saves Numbered by hand: the ID goes out as four bare bytes, without key or length. Both
// functions handle the ID before they throw, so 13 fails halfway through saving and 14 halfway
// through loading.
const CodecFor<Numbered> numbered(
    [](Numbered& o, SerializationTree& tree) {
        tree.writer.Write(o.ID);
        if (o.ID == 13) throw std::runtime_error("I won't be saved");
    },
    [](Numbered& o, SerializationReader& body, DeserializationTree&) {
        if (body.InObject()) o.ID = body.Read<int32_t>();
        if (o.ID == 14) throw std::runtime_error("I won't be loaded");
    });

struct RoomTest : testing::Test {
    std::vector<uint8_t> Save(GameObject* object) {
        SerializationWriter writer(0);
        RuntimePrefab::SerializeGameObject(object, writer, assets);
        return {writer.Bytes().begin(), writer.Bytes().end()};
    }

    GameObject* Load(const std::vector<uint8_t>& bytes) {
        return RuntimePrefab::DeserializeGameObject(bytes, "Kitchen.roominfo", assets);
    }

    GameObject* Again(GameObject* object) { return Load(Save(object)); }
    NoAssets assets;
};

TEST_F(RoomTest, EveryKindOfFieldComesBack) {
    auto* object = GameObject::Create("thing");
    auto* other = GameObject::Create("other", object->transform)->Add<Everything>();
    auto* a = object->Add<Everything>();
    a->yes = true;
    a->byte = 200;
    a->itemsLeft = -1;
    a->radius = 0.1f;
    a->letter = u'é';
    a->text = "fox 🦊";
    a->mood = Mood::Sad;
    a->size = {1, 2};
    a->offset = {3, 4, 5};
    a->turn = Quaternion::FromEuler({0, 0, 30});
    a->color = {0.1f, 0.2f, 0.3f, 0.4f};
    a->rect = {1, 2, 3, 4};
    a->bounds = {{1, 2, 3}, {4, 5, 6}};
    a->mask = {-2};
    a->child = {7, false};
    a->shared = 8;
    a->secret = 9;
    a->note = 10;
    a->tree = {"root", {{"left", {}}, {"right", {{"leaf", {}}}}}};
    a->flags = {true, false};
    a->moods = {Mood::Sad, Mood::Glad};
    a->colors = {kWhite, kClear};
    a->texts = {"", "x"};
    a->childrens = {{1, true}, {2, false}};
    a->masks = {{1}, {2}};
    a->target = other->gameObject;
    a->friendly = other;
    a->friends = {other, nullptr, a};
    auto settings = Make<Settings>();
    settings->name = "fast";
    settings->speed = 5;
    // The settings point at themselves and two components share them. The copy must have one
    // object in all three places, too.
    settings->next = settings;
    a->settings = settings;
    other->settings = settings;

    auto* copy = Again(object);
    EXPECT_EQ(SavedText(copy), SavedText(object));
    auto b = copy->Get<Everything>();
    EXPECT_EQ(b->seen, "fox 🦊") << "nothing wakes up before its fields are read";
    EXPECT_EQ(b->note, 0);
    EXPECT_EQ(b->secret, 9);
    EXPECT_EQ(b->target->Get<Everything>()->settings, b->settings);
    EXPECT_EQ(b->settings->next, b->settings);
    EXPECT_EQ(b->settings->doubled, 10);
    // Unties the two loops made by next, in the copy and in the original, before the test ends.
    b->settings->next = nullptr;
    settings->next = nullptr;
}

// The four bytes of a number as hex, with a space in front so that pieces can be chained: 9 gives
// " 09 00 00 00".
std::string Le(int32_t number) { return " " + Hex({reinterpret_cast<uint8_t*>(&number), 4}); }

TEST_F(RoomTest, WrittenByteForByte) {
    auto* a = GameObject::Create("abc");
    auto* b = GameObject::Create("", a->transform);
    b->SetActive(false);
    b->SetLayer(9);
    // The numbers follow the order of the records below: a, b, the transform of b, the transform
    // of a.
    auto id = [&](Object* object) { return Le(object == a ? 1 : object == b ? 2 : object == b->transform ? 3 : 4); };
    // The placement of an untouched transform: position 0, scale 1, rotation 0, 0, 0, 1. The bytes
    // 00 00 80 3F are the float 1.
    std::string place =
        Le(0) + Le(0) + Le(0) + " 00 00 80 3F 00 00 80 3F 00 00 80 3F" + Le(0) + Le(0) + Le(0) + " 00 00 80 3F";
    std::string object = Le(Hash("TownGameObject"));
    std::string transform = Le(Hash("TownTransform"));
    // First come the root's number and the count of records. A record has its object's number, the
    // hash of its type and the length of the rest. For a the rest is 31 bytes: 4 + 1, then 4 + 4 +
    // 6 for the name in UTF-16 and 4 + 4 + 4 for the number of its transform, whose record comes
    // last. Only b has the fields 3 and 5, being inactive and on layer 9. A transform names its
    // object, then the count and numbers of its children, then its placement.
    EXPECT_EQ(" " + Hex(Save(a)),
              id(a) + Le(4) +                                                                       //
                  id(a) + object + Le(31) + Le(0) + " 01" + Le(2) + Le(6) + " 61 00 62 00 63 00" +  //
                  Le(7) + Le(4) + id(a->transform) +                                                //
                  id(b) + object + Le(42) + Le(0) + " 01" + Le(2) + Le(0) +                         //
                  Le(3) + Le(0) + Le(5) + Le(1) + " 09" + Le(7) + Le(4) + id(b->transform) +        //
                  id(b->transform) + transform + Le(53) + Le(0) + " 01" + id(b) + Le(0) + place +   //
                  id(a->transform) + transform + Le(57) + Le(0) + " 01" + id(a) + Le(1) + id(b->transform) + place);

    SerializationWriter writer;
    SerializationTree(writer, assets)
        .WriteField(Hash("childrensChildrensData[]"), std::vector<ChildrensData>{{7, true}, {9, false}});
    // 0x36 is 54: 4 bytes for the count and 25 for each element. An element's own length, 0x15 or
    // 21, covers 4 + 4 + 4 bytes for ID and 4 + 4 + 1 for activeSelf.
    EXPECT_EQ(Hex(writer.Bytes()),
              "23 C6 A6 3C 36 00 00 00 02 00 00 00 "
              "15 00 00 00 3C E6 23 E3 04 00 00 00 07 00 00 00 1F A1 8A C8 01 00 00 00 01 "
              "15 00 00 00 3C E6 23 E3 04 00 00 00 09 00 00 00 1F A1 8A C8 01 00 00 00 00");
}

TEST_F(RoomTest, HierarchyComesBackAsItWas) {
    auto* room = GameObject::Create("room");
    auto* outside = GameObject::Create("outside")->Add<Everything>();
    auto* table = GameObject::Create("table", room->transform);
    auto* plate = GameObject::Create("plate", table->transform);
    auto* lamp = GameObject::Create("lamp", room->transform);
    table->tag = "Furniture";
    table->SetLayer(9);
    table->isStatic = true;
    table->hideFlags = 16;
    table->transform->SetLocalPosition({1, 2, 3});
    table->transform->SetLocalScale({-1, 2, 1});
    plate->SetActive(false);
    plate->transform->SetLocalEuler({10, 20, 30});
    lamp->Add<Everything>()->SetEnabled(false);
    lamp->Add<Forgotten>();
    lamp->Add<Needy>();
    static_cast<Widget*>(lamp->Add<Widget>())->pivot = {0.5f, 0};
    GameObject::Create("bulb", lamp->transform)->transform->SetLocalEuler({0, 0, 45});
    lamp->Add<Base>()->shared = 4;
    lamp->Add<Numbered>()->ID = 77;
    auto* knot = room->Add<Everything>();
    knot->target = outside->gameObject;
    knot->friendly = outside;
    knot->friends = {outside, lamp->Get<Everything>()};

    auto* ghost = GameObject::Create("ghost", room->transform);
    GameObject::Create("sheet", ghost->transform);
    ghost->hideFlags = GameObject::DontSave;
    auto* last = GameObject::Create("last", room->transform);
    knot->friends.push_back(ghost->transform);

    LogCapture log;
    auto* copy = Again(room);
    EXPECT_EQ(log.All(), "");
    EXPECT_TRUE(copy->ActiveInHierarchy());
    // The original now loses what was not saved, or the texts would differ: the ghost with its
    // sheet, the Forgotten component and the references to objects that stayed out. In friends
    // these turn into nulls that keep their places.
    DestroyNow(ghost);
    DestroyNow(lamp->Get<Forgotten>());
    knot->target = nullptr;
    knot->friendly = nullptr;
    knot->friends = {nullptr, lamp->Get<Everything>(), nullptr};
    EXPECT_EQ(SavedText(copy), SavedText(room));
    // Behind table, lamp and ghost the last child was number 3. Without the ghost it is number 2.
    EXPECT_EQ(copy->transform->Child(2)->gameObject->name, last->name);

    room->SetActive(false);
    EXPECT_FALSE(Again(room)->ActiveSelf());
    room->hideFlags = GameObject::DontSave;
    // Just the root's number and the count remain, four bytes each.
    EXPECT_EQ(Save(room).size(), 8u);
    EXPECT_EQ(Again(room), nullptr);
}

TEST_F(RoomTest, SeveralComeFromOneStream) {
    auto* lamp = GameObject::Create("lamp");
    auto* table = GameObject::Create("table");
    lamp->Add<Everything>()->text = "on";
    GameObject::Create("plate", table->transform);
    SerializationWriter writer;
    SerializationTree tree(writer, assets);
    tree.WriteObject(lamp);
    auto lampsEnd = size_t(writer.Length());
    tree.WriteObject(table);
    auto bytes = writer.Bytes(), second = bytes.subspan(lampsEnd + 4);  // without the count at its beginning
    int32_t tablesNumber;
    std::memcpy(&tablesNumber, second.data(), 4);
    SerializationWriter stream;
    // The list of wanted objects goes in front: 12 is its length in bytes, for three numbers of 4.
    // It asks for the lamp, for 1000, which nobody has, and for the table, and the results keep
    // these places.
    stream.Write(std::array<int32_t, 4>{12, SerializationTree::kRoot, 1000, tablesNumber});
    stream.WriteBytes(bytes.data(), lampsEnd);
    stream.WriteBytes(second.data(), second.size());

    auto all = RuntimePrefab::DeserializeGameObjects(stream.Bytes(), "prefab.bin", assets);
    ASSERT_EQ(all.size(), 3u);
    EXPECT_EQ(all[1], nullptr) << "there is no such object";
    ASSERT_TRUE(all[0] && all[2]);
    EXPECT_EQ(SavedText(all[0]), SavedText(lamp));
    EXPECT_EQ(SavedText(all[2]), SavedText(table));
    EXPECT_TRUE(all[2]->ActiveInHierarchy());
}

TEST_F(RoomTest, ARenamedClassComesBack) {
    auto* object = GameObject::Create("thing");
    auto* lantern = object->Add<Lantern>();
    lantern->light = 7;
    lantern->next = lantern;
    lantern->row = {lantern};
    auto bytes = Save(object);
    // Puts the hashes of the old names into the new bytes, as if they had been saved before the
    // renaming. A hash has four bytes whatever the name, so the lengths around it stay right. The
    // keys of next and row change as well, since a key is the hash of the field's name and its
    // type's name together.
    for (auto [now, then] :
         {std::pair("TownLantern", "TownLamp"), {"nextLantern", "nextLamp"}, {"rowLantern[]", "rowLamp[]"}}) {
        int32_t number = Hash(now);
        int32_t old = Hash(then);
        auto* raw = reinterpret_cast<uint8_t*>(&number);
        auto place = std::search(bytes.begin(), bytes.end(), raw, raw + 4);
        ASSERT_NE(place, bytes.end()) << now;
        std::memcpy(&*place, &old, 4);
    }
    EXPECT_EQ(SavedText(Load(bytes)), SavedText(object));
    EXPECT_EQ(Type::Find("Lamp"), &TypeOf<Lantern>());
}

TEST_F(RoomTest, WhoFailsFailsAlone) {
    auto* object = GameObject::Create("thing");
    for (int32_t id : {13, 14, 15}) object->Add<Numbered>()->ID = id;
    LogCapture log;
    auto numbers = Again(object)->GetAll<Numbered>();
    ASSERT_EQ(numbers.size(), 3u);
    // The 13 was already written when saving failed, yet the copy has the default: what a failing
    // component wrote is dropped, but the component itself comes back.
    EXPECT_EQ(numbers[0]->ID, 0);
    EXPECT_EQ(numbers[2]->ID, 15);
    EXPECT_EQ(log.Count(LogLevel::Error), 2) << log.All();
}

}  // namespace
