/*
 * Checks how apps share assets through one file, with the databases home and away standing for two
 * apps that use the same asset file and lock. An app loads its container, asks for an asset's
 * number under a DatabaseLock, and another app turns that number into its own asset or into a copy
 * read from the file. Numbers and reads are asked for while a lock is held, and the inner blocks
 * end one lock before the other database takes its own. The later tests disturb this path with a
 * reset, a lost file, a full disk, a missing sound and changed content.
 */
#include <sys/resource.h>

#include <csignal>
#include <set>

#include "engine/audio/clip_data.h"
#include "engine/draw/font.h"
#include "engine/draw/picture_rows.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/scene/content.h"
#include "serialization/assets/asset_encoders.h"
#include "serialization/assets/runtime_asset_database.h"
#include "serialization/assets/runtime_atlas.h"
#include "serialization/assets/shared_folder.h"
#include "serialization/runtime_prefab.h"

namespace {

// Writes one small asset of several kinds into a content folder of its own before a test loads
// them. The names begin with "shared/" or "Shared", which is what Own() filters by.
struct AssetDatabaseTest : SharedFolder {
    AssetDatabaseTest() {
        Content::AddRoot(folder / "content");
        std::filesystem::create_directories(folder / "content/art/shared");
        DrawCup(20);
        Write("sounds/shared/clink.wav", ReadFile(Content::Find("sounds/pop.wav")));
        Write("templates/SharedCup.json", R"({"name": "Cup", "SpriteRenderer": {}, "children": [{"name": "Handle"}]})");
        Write("data/SharedGlaze.json", R"({"type": "Material"})");
    }

    void DrawCup(int shade) {
        std::vector<uint8_t> pixels;
        // Red tells the pixels apart: pixel i gets i * shade, so a shade of 20 runs from 0 to 220
        // and still fits a byte. A shade of 0 gives a picture of the same size with other content.
        for (int i = 0; i < 12; ++i) pixels.insert(pixels.end(), {uint8_t(i * shade), 100, 200, 255});
        auto png = Texture2D::FromPixels(4, 3, pixels)->EncodePng();
        PictureHeader::Write(folder / "content/art/shared/cup@2x.pixels", pixels.data(), 4, 3, png);
    }

    void Write(const std::string& file, std::string_view bytes) {
        auto path = folder / "content" / file;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path, std::ios::binary) << bytes;
    }

    // The assets that this test has written.
    static ResourcesContainer Own() {
        // Leaving out the rest of the content keeps the data small and the log free of what other
        // assets might cause.
        auto container = ResourcesContainer::OfContent();
        std::erase_if(container.entries, [](auto& entry) {
            return !entry.asset.name.starts_with("shared/") && !entry.asset.name.starts_with("Shared");
        });
        return container;
    }

    RuntimeAssetDatabase home{assets, lock}, away{assets, lock};
};

TEST_F(AssetDatabaseTest, AppsKnowEachOthersAssets) {
    auto cup = Assets::Load<Texture2D>("shared/cup");
    auto clink = Assets::Load<AudioClip>("shared/clink");
    auto glaze = Assets::Load<Material>("SharedGlaze");
    auto* cupTemplate = Content::Template("SharedCup");
    int32_t cupId = 0, clinkId = 0;
    {
        DatabaseLock held(home);
        home.LoadContainerDatas(Own());
        cupId = home.GetUniqueIdForAsset(cup);
        clinkId = home.GetUniqueIdForAsset(clink);
        // Numbers are given in the order of asking, and a braced list is evaluated from left to
        // right, so the sprite gets 3, the material 4 and the template 5. A sprite has a number
        // apart from its texture's.
        std::set<int32_t> ids = {cupId, clinkId, home.GetUniqueIdForAsset(Assets::Load<Sprite>("shared/cup")),
                                 home.GetUniqueIdForAsset(glaze), home.GetUniqueIdForAsset(cupTemplate)};
        EXPECT_EQ(ids, (std::set<int32_t>{1, 2, 3, 4, 5}));
        EXPECT_EQ(home.GetUniqueIdForAsset(cupTemplate->Get<SpriteRenderer>()), home.GetUniqueIdForAsset(cupTemplate));
        // An equal name or equal content isn't enough: a copy, a new texture with the cup's name,
        // a child of the template and a new object called Cup all get 0, which stands for no
        // asset.
        for (auto& stranger : std::initializer_list<Ref<Object>>{
                 glaze->Copy(), Texture2D::FromPixels(1, 1, {}, "shared/cup"),
                 cupTemplate->transform->Child(0)->gameObject, GameObject::Create("Cup")})
            EXPECT_EQ(home.GetUniqueIdForAsset(stranger), 0) << stranger->Describe();
    }
    {
        DatabaseLock held(away);  // an app without these assets
        EXPECT_EQ(away.GetCachedLocalAsset(cupId), nullptr);
        auto copy = away.GetCachedDiskAsset(cupId);
        ASSERT_TRUE(As<Texture2D>(copy));
        EXPECT_NE(copy, cup);
        EXPECT_EQ(As<Texture2D>(copy)->Pixels(), cup->Pixels());
        EXPECT_EQ(away.GetCachedDiskAsset(cupId), copy) << "it is read once";
        // The copy leads back to the number it was read from, so an app that passes it on doesn't
        // add it a second time.
        EXPECT_EQ(away.GetUniqueIdForAsset(copy), cupId);
        Ref<AudioClip> heard = As<AudioClip>(away.GetCachedDiskAsset(clinkId));
        ASSERT_TRUE(heard);
        EXPECT_EQ(ClipData::Size(*heard), ClipData::Size(*clink));
        // 3 is the sprite, which has a number but gives nothing from the disk, and 6 lies behind
        // the last entry.
        for (int32_t nothing : {0, -1, 3, 6}) EXPECT_EQ(away.GetCachedDiskAsset(nothing), nullptr);

        // Now this app gets the assets, too.
        auto size = std::filesystem::file_size(assets);
        away.LoadContainerDatas(Own());
        EXPECT_EQ(std::filesystem::file_size(assets), size) << "nothing is there twice";
        copy = nullptr;
        EXPECT_EQ(away.GetCachedLocalAsset(cupId), cup);
        EXPECT_EQ(away.GetCachedLocalAsset(away.GetUniqueIdForAsset(cupTemplate)), cupTemplate);
    }
}

// Holds a reference into a template. Where the template is unknown it arrives as null, because the
// file can't supply one; in the app that has it, the same component is found again.
class Shelf : public Component {
    COMPONENT(Shelf, Component)
    Ref<SpriteRenderer> spare;  // a component of a template
};
DESCRIBE(Shelf, spare);

TEST_F(AssetDatabaseTest, ARoomShowsItsPicturesInAnAppWithoutThem) {
    auto* room = GameObject::Create("room");
    room->Add<SpriteRenderer>()->SetSprite(Assets::Load<Sprite>("shared/cup"));
    room->Add<Shelf>()->spare = Content::Template("SharedCup")->Get<SpriteRenderer>();
    // Saves with one database and loads with the other. The first lock must end before the second
    // begins, since both databases use the same lock file and home may also be on both sides. The
    // atlas builder isn't handed to anyone, but it has to live until DeserializeGameObject has
    // returned.
    auto carry = [](GameObject* from, RuntimeAssetDatabase& there, RuntimeAssetDatabase& here) {
        SerializationWriter stream;
        {
            DatabaseLock held(there);
            RuntimePrefab::SerializeGameObject(from, stream, there);
        }
        DatabaseLock held(here);
        AtlassBuilder atlas(64, 64);
        return RuntimePrefab::DeserializeGameObject(stream.Bytes(), "room", here);
    };
    home.LoadContainerDatas(Own());
    auto* guest = carry(room, home, away);
    EXPECT_EQ(guest->Get<Shelf>()->spare, nullptr);
    auto sprite = guest->Get<SpriteRenderer>()->GetSprite();
    ASSERT_TRUE(sprite);
    EXPECT_EQ(sprite->texture->name, "RuntimeGeneratedAtlass");
    // Column 3 of row 2 is pixel 2 * 4 + 3 = 11, the last of the cup, so its red is 11 * 20 = 220.
    // The rect's corner is added because the picture now lies somewhere in an atlas.
    EXPECT_EQ(sprite->texture->PixelAt(int(sprite->rect.x) + 3, int(sprite->rect.y) + 2).r, 11 * 20);

    // This app knows neither the asset nor the first guest's atlas, so the picture has to survive
    // being saved from an atlas.
    RuntimeAssetDatabase third(assets, lock);
    auto again = carry(guest, away, third)->Get<SpriteRenderer>()->GetSprite();
    ASSERT_TRUE(again) << "it can be saved again";
    EXPECT_NE(again, sprite);
    EXPECT_EQ(std::tuple(again->rect, again->pivot, again->pixelsPerUnit),
              std::tuple(sprite->rect, sprite->pivot, sprite->pixelsPerUnit));

    // The number outlives the detour through away, so home finds its own sprite again instead of
    // building a copy.
    auto* back = carry(guest, away, home);
    EXPECT_EQ(back->Get<SpriteRenderer>()->GetSprite(), room->Get<SpriteRenderer>()->GetSprite());
    EXPECT_EQ(carry(room, home, home)->Get<Shelf>()->spare, room->Get<Shelf>()->spare);
}

TEST_F(AssetDatabaseTest, KnowsItsAssetsAfterAnotherAppStartedTheFileAnew) {
    auto cup = Assets::Load<Texture2D>("shared/cup");
    {
        DatabaseLock held(home);
        home.LoadContainerDatas(Own());
        EXPECT_EQ(home.GetUniqueIdForAsset(cup), 1);
    }
    LogCapture log;
    // Without the lock the reset is refused and logged, and home's entry stays until the locked
    // call below.
    away.DeleteExistingDataAndReset();
    EXPECT_TRUE(log.Has("Could not DeleteExistingDataAndReset because not locked!"));
    {
        DatabaseLock held(away);
        away.DeleteExistingDataAndReset();
        EXPECT_EQ(ReadFile(assets), std::string(4, '\0'));
        away.LoadContainerDatas(Own());
        // The clink now has number 1, which home still remembers as the cup's. Home has to notice
        // the new file when it locks, or its next room would show the wrong asset.
        EXPECT_EQ(away.GetUniqueIdForAsset(Assets::Load<AudioClip>("shared/clink")), 1);
    }
    DatabaseLock held(home);
    int32_t id = home.GetUniqueIdForAsset(cup);
    EXPECT_GT(id, 1);
    Ref<Texture2D> copy = As<Texture2D>(home.ReadDiskAsset(id));
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->Pixels(), cup->Pixels());
}

TEST_F(AssetDatabaseTest, ALostFileIsFilledAgainAndNumbersMeanTheSame) {
    auto cup = Assets::Load<Texture2D>("shared/cup");
    home.LoadContainerDatas(Own());
    int32_t id = 0;
    {
        DatabaseLock held(home);
        id = home.GetUniqueIdForAsset(cup);
    }
    // Only the asset file goes. The number given before must keep its meaning, so the cup has to
    // return under the same id and not under a new one.
    std::filesystem::remove(assets);
    LogCapture log;
    {
        DatabaseLock held(away);  // an app that doesn't have the asset either
        EXPECT_EQ(away.ReadDiskAsset(id), nullptr);
    }
    {
        DatabaseLock held(home);  // when this app saves the cup again
        // The result isn't needed: the call itself puts the missing data back, which the read by
        // away below depends on.
        home.GetUniqueIdForAsset(cup);
    }
    DatabaseLock held(away);
    Ref<Texture2D> copy = As<Texture2D>(away.ReadDiskAsset(id));
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->Pixels(), cup->Pixels());
}

TEST_F(AssetDatabaseTest, AddsWhatAFullDiskRefusedWhenThereIsRoomAgain) {
    auto cup = Assets::Load<Texture2D>("shared/cup");
    LogCapture log;
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // Writing past the limit raises SIGXFSZ, which ends the process by default. Ignored, it lets
    // the write fail with an error that the database can report.
    auto refused = std::signal(SIGXFSZ, SIG_IGN);
    // Files may now grow to 60 bytes, too few for the cup. The hard limit keeps its value, because
    // an ordinary process couldn't raise it again afterwards.
    setrlimit(RLIMIT_FSIZE, std::array{rlimit{60, usual.rlim_max}}.data());
    home.LoadContainerDatas(Own());
    {
        DatabaseLock held(home);
        EXPECT_THROW(home.GetUniqueIdForAsset(cup), std::runtime_error)
            << "or a room without its pictures would be saved";
    }
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, refused);
    DatabaseLock held(home);
    // The refused attempt used up no number, so the cup still gets the first.
    EXPECT_EQ(home.GetUniqueIdForAsset(cup), 1);
}

TEST_F(AssetDatabaseTest, AddsASoundWhenItsFileCanBeReadAgain) {
    auto clink = Assets::Load<AudioClip>("shared/clink");
    home.LoadContainerDatas(Own());
    auto file = folder / "content/sounds/shared/clink.wav", elsewhere = folder / "clink.wav";
    std::filesystem::rename(file, elsewhere);
    LogCapture log;
    // The first round gives the clink a number without data and logs the failure; the second asks
    // again with the file back in place, and the data are added. Unlike a full disk, an unreadable
    // sound doesn't throw.
    for (bool isReadable : {false, true}) {
        if (isReadable) std::filesystem::rename(elsewhere, file);
        DatabaseLock held(home);
        int32_t id = home.GetUniqueIdForAsset(clink);
        EXPECT_GT(id, 0);
        EXPECT_EQ(home.ReadDiskAsset(id) != nullptr, isReadable);
    }
    EXPECT_TRUE(log.Has("Could not serialize shared/clink")) << log.All();
}

TEST_F(AssetDatabaseTest, OwnRoomsNeedNoDataAndShowWhatAnUpdateDrewAnew) {
    auto cup = Assets::Load<Texture2D>("shared/cup");
    int32_t inRoom = 0, abroad = 0;
    {
        DatabaseLock held(home);
        home.LoadContainerDatas(Own());
        inRoom = home.ForOwnRooms().GetUniqueIdForAsset(cup);
        home.Commit();
        // The cup's pixels alone take 4 * 3 * 4 = 48 bytes, so a file below 20 can't hold them: a
        // number for own rooms is stored without the picture.
        EXPECT_LT(std::filesystem::file_size(assets), 20);
        abroad = home.GetUniqueIdForAsset(cup);
    }
    // The content now differs from what was saved under abroad. The number inRoom still leads to
    // the app's own cup, while abroad is served from the stored data.
    DrawCup(0);
    DatabaseLock held(away);
    away.LoadContainerDatas(Own());
    EXPECT_EQ(away.GetCachedLocalAsset(inRoom), cup);
    EXPECT_EQ(away.GetCachedLocalAsset(abroad), nullptr) << "a guest keeps the look that it came with";
    ASSERT_TRUE(away.GetCachedDiskAsset(abroad));
}

TEST_F(AssetDatabaseTest, GivesBackTheRoomOfWhatNothingNeeds) {
    auto cup = Assets::Load<Texture2D>("shared/cup");
    auto clink = Assets::Load<AudioClip>("shared/clink");
    home.LoadContainerDatas(Own());
    DatabaseLock held(home);
    int32_t cupId = home.GetUniqueIdForAsset(cup);
    int32_t clinkId = home.GetUniqueIdForAsset(clink);
    home.Commit();
    home.KeepOnlyData({cupId});
    EXPECT_LT(home.Size(), int64_t(ClipData::Size(*clink)));
    EXPECT_TRUE(home.ReadDiskAsset(cupId));
    EXPECT_FALSE(home.ReadDiskAsset(clinkId));
    // Asking also writes the sound again under a new, higher number. The two reads of the old
    // number below rely on that.
    EXPECT_GT(home.GetUniqueIdForAsset(clink), clinkId) << "whoever needs it again adds it again";
    EXPECT_TRUE(home.ReadDiskAsset(clinkId));
    // Keeping the old number must also keep the entry that holds its data now, although the newer
    // number isn't in the list.
    home.KeepOnlyData({clinkId});
    EXPECT_TRUE(home.ReadDiskAsset(clinkId)) << "its data lie under the newer number";
}

TEST_F(AssetDatabaseTest, TellsTheAssetsOfTheTownApart) {
    LogCapture log;
    // Takes the whole content instead of Own(), so assets that the small set leaves out are
    // checked, too.
    home.LoadContainerDatas(ResourcesContainer::OfContent());
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

TEST_F(AssetDatabaseTest, WaitsForItsTurnButNotForEver) {
    LogCapture log;
    try {
        // The same database may lock twice, while another one waits out its time and gets a lock
        // that tests as false.
        DatabaseLock held(home), again(home);
        EXPECT_TRUE(held && again);
        {
            DatabaseLock hopeless(away, std::chrono::milliseconds(40));
            EXPECT_FALSE(hopeless);
        }
        EXPECT_TRUE(log.Has("another app has kept the shared files for 40 ms")) << log.All();
        // Unwinding destroys both locks before the handler runs. They have to log the failure and
        // let go of the file, or away couldn't lock it below.
        throw std::runtime_error("while saving");
    } catch (const std::runtime_error&) {}
    EXPECT_TRUE(log.Has("the work with the shared files failed")) << log.All();
    EXPECT_TRUE(away.TryLockDatabaseFile());
}

}  // namespace
