/*
 * Checks how a holder makes its own particle system from a template: where it is placed, when it
 * plays, how it is coloured and what a copy of the holder gets. Holders are made asleep, filled in
 * and then woken, because they build the system from their fields.
 */
#include "behaviours/toolkit/effect.h"

#include <gtest/gtest.h>

#include "engine/scene/content.h"

namespace {

// Has two fields of the type Effect; IsAReference looks one up by name and fills it from content.
class Kettle : public Component {
    COMPONENT(Kettle, Component)
    Effect steam, whistle;
};
DESCRIBE(Kettle, steam, whistle);

struct EffectTest : testing::Test {
    // The place [5, 5] is not zero on purpose: the system made from it must sit at the middle of
    // its holder.
    Ref<GameObject> smoke = Content::Build(R"({"name": "Smoke", "at": [5, 5], "ParticleSystem": {"rate": 60},
        "children": [{"name": "Sparks", "ParticleSystem": {"rate": 60}}, {"name": "Ash", "ParticleSystem": {}}]})");
};

TEST_F(EffectTest, IsThereAndSilentUntilSomebodyPlaysIt) {
    auto* kettle = GameObject::CreateAsleep("Kettle");
    auto* holder = kettle->Add<KTEInstantiateParticleSystem>();
    holder->particlePrefab = smoke;
    holder->particleScale = 2;
    kettle->WakeUp();
    // An Effect without a holder can be played and asked like any other; nothing happens.
    Effect steam = holder, none;
    Frame::Advance();
    EXPECT_FALSE(steam.IsPlaying());
    EXPECT_EQ(steam.System()->transform->LocalPosition(), Vector3());
    EXPECT_EQ(steam.System()->transform->LocalScale().x, 2);
    EXPECT_FALSE(steam.System()->gameObject->IsSaved());
    steam.Play();
    none.Play();
    Frame::Advance(2);
    EXPECT_TRUE(steam.IsPlaying());
    EXPECT_FALSE(none.IsPlaying());

    kettle->SetActive(false);
    kettle->SetActive(true);
    Frame::Advance(2);
    EXPECT_FALSE(steam.IsPlaying()) << "only play on awake begins by itself";

    // The original already has its steam as a child. The copy must neither keep that one beside a
    // new one nor point to the original's.
    auto copy = Instantiate(holder);
    EXPECT_EQ(copy->transform->ChildCount(), 1) << "a copied kettle has one steam, too";
    EXPECT_EQ(copy->ParticleSystem()->transform->Parent(), copy->transform);
}

TEST_F(EffectTest, TakesItsColours) {
    // A colour of four zeros means "leave it". The expected colours are those of Smoke, Sparks and
    // Ash. With red and the list {asItIs, blue}, Sparks falls back to red and Ash is blue; with
    // {blue} alone, Ash has no entry and is red.
    Color red{1, 0, 0, 1}, blue{0, 0, 1, 1}, asItIs{0, 0, 0, 0};
    struct {
        Color color;
        bool isForChildren;
        std::vector<Color> colors, expected;
    } rows[] = {{asItIs, true, {red}, {kWhite, kWhite, kWhite}},
                {red, false, {blue}, {red, kWhite, kWhite}},
                {red, true, {asItIs, blue}, {red, red, blue}},
                {red, true, {blue}, {red, blue, red}}};
    for (auto& row : rows) {
        auto* object = GameObject::CreateAsleep("Kettle");
        auto* holder = object->Add<KTEInstantiateParticleSystem>();
        holder->particlePrefab = smoke;
        holder->color = row.color;
        holder->applyToChildren = row.isForChildren;
        holder->childrenColors = row.colors;
        object->WakeUp();
        std::vector<Color> colors;
        for (auto* system : object->AllWithin<ParticleSystem>()) colors.push_back(system->startColor.min);
        EXPECT_EQ(colors, row.expected);
    }
}

// Scripts have a class for effects. In content and in saved rooms such a field is a plain reference.
TEST_F(EffectTest, IsAReference) {
    auto* field = TypeOf<Kettle>().FindField("steam");
    EXPECT_EQ(field->value->kind, Kind::Reference);
    EXPECT_EQ(field->value->keyName, "KTEInstantiateParticleSystem");
    auto* kettle =
        Content::Build(R"({"name": "Kettle", "Kettle": {"steam": "."}, "KTEInstantiateParticleSystem": {}})");
    EXPECT_EQ(kettle->Get<Kettle>()->steam, kettle->Get<KTEInstantiateParticleSystem>());
    kettle->Get<Kettle>()->steam.Play();  // without a template there is nothing to see
}

}  // namespace
