#include <gtest/gtest.h>

#include <fstream>

#include "../core/town.h"
#include "behaviours/pets/pet_data_holder.h"
#include "behaviours/pets/wearable.h"
#include "engine/scene/content.h"

namespace {

using enum CharState;
using Kind = KTEPetController::PetBodyType;

constexpr const char* kKinds[] = {"Dog", "Cat", "Hamster", "Bird", "Lizard", "Sloth", "Bunny"};

struct PetsTest : testing::Test, Town {
    static GameObject* Place(const std::string& name, Vector2 place) {
        return Instantiate(Content::Template("pets/" + name), Vector3(place));
    }
    static KTEPetController* Pet(const std::string& kind, Vector2 place) {
        auto* pet = Place(kind, place)->Get<KTEPetController>().get();
        Frame::Advance(3);
        pet->ResetDirtPatterns();
        return pet;
    }
    static KTEPetWearable* PutOn(KTEPetController* pet, const std::string& name) {
        auto* thing = Place("wear/" + name, pet->WorldPosition())->Get<KTEPetWearable>().get();
        auto& places = pet->socketData;
        for (auto& socket : {places.hat, places.shoesFront, places.shoesBack, places.outfit, places.neck, places.glasses})
            if (socket->socketTag == thing->type.socketTag && !thing->ShouldIgnoreSocket(socket))
                return socket->Receive(thing->Draggable()) ? thing : nullptr;
        DestroyNow(thing->gameObject);
        return nullptr;
    }
};

// Leaves a picture of every kind in every pose and in everything in the build folder.
TEST_F(PetsTest, EverythingFitsEveryKindInEveryPose) {
    struct Row {
        CharState pose;
        std::vector<const char*> clothes;
        int colour;
    };
    const Row rows[] = {{Standing, {}, -1},
                        {Sitting, {}, -1},
                        {Sleeping, {}, -1},
                        {Standing, {"Sweater", "Collar", "PartyHat", "FrontBoots", "BackBoots"}, 2},
                        {Sitting, {"Sweater", "Collar", "PartyHat", "FrontBoots", "BackBoots"}, 5},
                        {Standing, {"Raincoat", "Sunglasses"}, 6},
                        {Sitting, {"Raincoat", "Sunglasses"}, 0}};
    Vector2 place{-18, 35};
    for (auto& row : rows) {
        for (auto* kind : kKinds) {
            auto* pet = Pet(kind, place);
            pet->Dye(0, row.colour);
            for (auto* name : row.clothes) PutOn(pet, name);
            pet->ChangeState(row.pose, true, true);
            if (row.pose == Sleeping) pet->CloseCharacterEyes(true);
            Frame::Advance(10);
            place.x += 2.3f;
        }
        place = {-18, place.y - 2.5f};
    }
    constexpr int kWidth = 1700, kHeight = 1800;
    camera->orthographicSize = 9;
    camera->transform->SetPosition({-11, 28.5f, -10});
    camera->backgroundColor = {0.98f, 0.93f, 0.82f, 1};
    auto picture = camera->Photograph(kWidth, kHeight);
    ASSERT_TRUE(picture);
    auto png = picture->EncodePng();
    auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "pictures";
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "Pets.png", std::ios::binary).write(reinterpret_cast<char*>(png.data()), png.size());
}

}  // namespace
