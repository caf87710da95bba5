/*
 * Checks the asset file at the level of its bytes: what is appended, when it counts, and what is
 * left after damage. An app locks the file, appends entries, commits and unlocks, and taking the
 * lock is also the moment when a broken file is mended. Many tests therefore write bytes straight
 * into the file, lock it and look at the entries, the log and the file. The encoders that turn
 * pictures and sounds into entry data are tested here as well, and the last test sends random
 * damage through all the layers.
 */
#include "serialization/assets/asset_file.h"

#include "engine/draw/picture_rows.h"
#include "serialization/assets/asset_encoders.h"
#include "serialization/assets/runtime_asset_database.h"
#include "serialization/assets/shared_folder.h"
#include "serialization/bytes.h"
#include "serialization/damage.h"
#include "setting.h"

namespace {

struct AssetFileTest : SharedFolder {
    std::string Bytes() {
        auto bytes = ReadFile(assets);
        return Hex({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()});
    }

    AssetFile file{assets, lock};
};

TEST_F(AssetFileTest, HoldsTheBytesThatAllAppsRead) {
    ASSERT_TRUE(file.TryLock());
    // Locking a file that isn't there yet creates it with a count of zero.
    EXPECT_EQ(Bytes(), "00 00 00 00");
    file.Append(AssetFile::Nothing, 1);
    file.Append(AssetFile::Clip, 0x01020304, std::array<uint8_t, 2>{0xAA, 0xBB});
    // Eleven characters are the first four bytes in hex, 4 * 2 digits and 3 spaces. That is the
    // count, and Commit raises it last, so entries behind it don't exist for other apps until
    // then.
    EXPECT_EQ(Bytes().substr(0, 11), "00 00 00 00") << "not there before they are committed";
    file.Commit();
    EXPECT_EQ(Bytes(), "02 00 00 00 00 01 00 00 00 02 04 03 02 01 02 00 00 00 AA BB");
    EXPECT_EQ(ReadFile(lock), "\xFF");
}

TEST_F(AssetFileTest, OneAppAtATimeAndUnlockedWithoutATrace) {
    AssetFile sibling(assets, lock);
    ASSERT_TRUE(file.TryLock());
    // Locking again through the same object succeeds, but a second object is turned away even
    // within one process.
    EXPECT_TRUE(file.TryLock());
    EXPECT_FALSE(sibling.TryLock());
    file.Append(AssetFile::Nothing, 7);
    file.Commit();
    file.Unlock();
    ASSERT_TRUE(sibling.TryLock());
    EXPECT_EQ(sibling.Entries().size(), 1u);
    sibling.Append(AssetFile::Nothing, 8);
    sibling.Commit();
    sibling.Unlock();
    // An app that has missed the sibling's change mustn't write its own old count when it leaves.
    ASSERT_TRUE(file.TryLock());
    file.Unlock();
    EXPECT_EQ(Bytes().substr(0, 11), "02 00 00 00");
}

TEST_F(AssetFileTest, AnAppThatEndsWhileWritingLeavesNoTrace) {
    ASSERT_TRUE(file.TryLock());
    file.Append(AssetFile::Clip, 5, std::array<uint8_t, 3>{1, 2, 3});
    file.Commit();
    auto before = ReadFile(assets);
    file.Append(AssetFile::Clip, 6, std::array<uint8_t, 9>{});
    file.Append(AssetFile::Nothing, 7);
    // Read before Unlock, so it is what an app that ended at this point would leave behind.
    auto after = ReadFile(assets);
    file.Unlock();
    LogCapture log;
    // Cuts the unfinished tail at each possible length. The next lock has to restore the committed
    // bytes and log no error, since an interrupted write is no damage.
    for (size_t length = before.size(); length <= after.size(); ++length) {
        WriteAssets(after.substr(0, length));
        ASSERT_TRUE(file.TryLock());
        EXPECT_EQ(ReadFile(assets), before);
        file.Unlock();
    }
    EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
}

TEST_F(AssetFileTest, DamageCostsOnlyWhatLiesBehindItWhereThereIsNoIndex) {
    using namespace std::string_literals;
    // The suffix s keeps the zero bytes, at which a plain literal would end. A sound takes 10
    // bytes here and an empty entry 5, so after the count of 4 the second entry starts at byte 14
    // and the third at 19, as the expected errors say.
    auto sound = "\2\3\0\0\0\1\0\0\0x"s, empty = "\0\4\0\0\0"s;
    struct {
        std::string bytes;
        // A lost entry keeps its place, and its hash is its negated position: with the second of
        // three damaged, the third can't be found either, which gives 3, -2, -3.
        std::vector<int32_t> hashes;  // of the entries afterwards; a negative hash marks a lost entry
        const char* error;
    } cases[] = {
        {"\3\0\0\0"s + sound + empty + sound, {3, 4, 3}, ""},
        {"\3\0\0\0"s + sound + "\2\4\0\0\0\xFF\xFF\xFF\xFF"s + sound, {3, -2, -3}, "byte 14: it is damaged"},
        {"\3\0\0\0"s + sound + "\2\4\0\0\0\xFF\0\0\0"s + sound, {3, -2, -3}, "byte 14: it is damaged"},
        {"\3\0\0\0"s + sound + empty + "\2\3\0"s, {3, 4, -3}, "byte 19: it is damaged"},
        {"\xFF\xFF\xFF\x7F"s + sound + empty, {3, 4}, "byte 0: it is damaged"},
        {"\xFF\xFF\xFF\xFF"s + sound + empty + "\1\1"s, {3, 4}, "byte 0: it is damaged"},
        {"\1\0"s, {}, "byte 0: it is damaged"},
        {"so this is no such file at all", {}, "byte 0: it is damaged"},
    };
    for (auto& [bytes, hashes, error] : cases) {
        SCOPED_TRACE(error + (" " + std::to_string(bytes.size())));
        // Without the index, only the bytes themselves can tell where an entry ends.
        std::filesystem::remove(index);
        WriteAssets(bytes);
        // The first round mends the file and logs why, the second must find the same entries and
        // nothing to complain about.
        for (bool mended : {false, true}) {
            LogCapture log;
            ASSERT_TRUE(file.TryLock());
            std::vector<int32_t> found;
            for (auto& entry : file.Entries()) found.push_back(entry.assetHashCode);
            EXPECT_EQ(found, hashes);
            file.Unlock();
            if (mended || !*error)
                EXPECT_EQ(log.Count(LogLevel::Error), 0) << log.All();
            else
                EXPECT_TRUE(log.Has("assetsData.assets, "s + error)) << log.All();
        }
        // The damaged bytes are kept under another name. This test doesn't remove that file
        // between cases, so the case without an error has to stay first.
        auto aside = assets;
        aside += ".damaged";
        EXPECT_EQ(ReadFile(aside), *error ? bytes : "");
    }
}

TEST_F(AssetFileTest, TellsWhyADamagedFileCantBeRewritten) {
    WriteAssets("damaged");
    // A folder in the place of the new file makes the rewriting fail, even for a user who may
    // write everywhere. TryLock must then fail, too, and not hand out the damaged file.
    std::filesystem::create_directories(folder / "assetsData.assets.new");
    LogCapture log;
    EXPECT_FALSE(file.TryLock());
    EXPECT_TRUE(log.Has("assetsData.assets.new: it can't be made, Is a directory")) << log.All();
}

TEST_F(AssetFileTest, WithTheIndexEveryNumberStaysAndOnlyDamagedDataGoes) {
    using namespace std::string_literals;
    auto count = "\4\0\0\0"s, first = "\2\3\0\0\0\1\0\0\0x"s, empty = "\0\4\0\0\0"s, third = "\1\5\0\0\0\2\0\0\0yy"s,
         last = "\2\6\0\0\0\1\0\0\0z"s, sound = count + first + empty + third + last;
    struct {
        // In the order x, empty, yy, z. The empty entry always shows as a dash, so "x-y-" means
        // that only the last one has lost its data.
        std::string bytes, left;  // a letter for each entry that keeps its data
    } cases[] = {
        {sound, "x-yz"},
        {count + "\2\3\0\0\0\xFF\xFF\xFF\xFFx"s + empty + third + last, "x-yz"},
        {count + "\2\3\0\0\0\0\0\0\0x"s + empty + third + last, "x-yz"},
        {count + first + empty + "\1\x85\0\0\0\2\0\0\0yy"s + last, "x-yz"},
        {"\4\1\1\1" + first + empty + third + last, "x-yz"},
        {"\1\0\0\0"s + first + empty + third + last, "x-yz"},
        {count + first + empty + third, "x-y-"},
        {count + first + empty + "\1\x85\0\0\0\2\0\0\0yy\2\x86\0\0\0\1\0\0\0z"s, "x--z"},
        {"\1\0\0\0\1\7\0\0\0\2\0\0\0??"s, "----"},  // of an app that doesn't know the index
        {"", "----"},
    };
    for (auto& [bytes, left] : cases) {
        SCOPED_TRACE(Hex({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}));
        std::filesystem::remove(index);
        // Locking the good file once, with the old index gone, makes an index that fits it. Only
        // then do the damaged bytes replace the file.
        WriteAssets(sound);
        ASSERT_TRUE(file.TryLock());
        file.Unlock();
        WriteAssets(bytes);
        for (bool isMended : {false, true}) {
            LogCapture log;
            ASSERT_TRUE(file.TryLock());
            std::string found;
            std::vector<int32_t> hashes;
            for (auto& entry : file.Entries()) {
                hashes.push_back(entry.assetHashCode);
                auto data = file.Read(entry);
                found += data.empty() ? '-' : char(data[0]);
            }
            file.Unlock();
            // The hashes stay complete even where all data are gone, so a number saved in a room
            // never comes to mean another asset.
            EXPECT_EQ(hashes, (std::vector<int32_t>{3, 4, 5, 6}));
            EXPECT_EQ(found, left);
            // The comparison gives 0 or 1: exactly one error in the first round of a damaged case,
            // none once it is mended.
            EXPECT_EQ(log.Count(LogLevel::Error), !isMended && bytes != sound) << log.All();
        }
    }
    ASSERT_TRUE(file.TryLock());
    // The index must be emptied along with the file, or the next lock would take the missing
    // entries for damage and bring them back.
    file.Clear();
    file.Unlock();
    ASSERT_TRUE(file.TryLock());
    EXPECT_TRUE(file.Entries().empty()) << "what was reset stays away";
}

TEST(AssetEncoders, WriteTheBytesThatAllAppsRead) {
    auto picture = Texture2D::FromPixels(4, 2, std::vector<uint8_t>(32, 0x11), "ab");
    picture->wrapV = TextureWrap::Repeat;
    picture->mipmaps = false;
    SerializationWriter to;
    std::string name = "the bytes";
    TextureEncoder::Serialize(*picture, to);
    EXPECT_EQ(to.Length(), 58);
    EXPECT_EQ(Hex(to.Bytes().first(30)),
              "1A 00 00 00 04 00 00 00 61 00 62 00 04 00 02 00 00 01 00 01 00 01 20 00 00 00 11 11 11 11");
    SerializationReader from(to.Bytes(), name);
    auto read = TextureEncoder::Deserialize(from);
    EXPECT_EQ(read->Pixels(), picture->Pixels());
    EXPECT_EQ(std::tuple(read->name, read->width, read->height, read->wrapU, read->wrapV, read->mipmaps),
              std::tuple("ab", 4, 2, TextureWrap::Clamp, TextureWrap::Repeat, false));
    EXPECT_FALSE(TextureEncoder::CanSerialize(*read));

    auto clip = AudioClip::FromSamples("a", 2, 22050, {1, -1, 0.5f, 0, 1.5f, -7});
    to.Clear();
    AudioClipEncoder::Serialize(*clip, to);
    EXPECT_EQ(Hex(to.Bytes()),
              "13 00 00 00 02 00 00 00 61 00 06 00 00 00 02 22 56 00 00 FF 7F 01 80 FF 3F 00 00 FF 7F 01 80");
    SerializationReader sound(to.Bytes(), name);
    auto heard = AudioClipEncoder::Deserialize(sound);
    EXPECT_EQ(std::tuple(heard->name, heard->channels, heard->frequency), std::tuple("a", 2, 22050));
    // Samples are limited to the range from -1 to 1 and scaled by 32767 with the fraction cut off:
    // 0.5 becomes 16383.5, then 16383, while 1.5 and -7 come back as 1 and -1.
    EXPECT_EQ(heard->samples, (std::vector<float>{1, -1, 16383 / 32767.f, 0, 1, -1}));
}

TEST(AssetEncoders, TakeLongPictures) {
    constexpr int kLong = 6000;
    auto picture = Texture2D::FromPixels(kLong, 1, std::vector<uint8_t>(size_t(kLong) * 4, 0x11), "fence");
    ASSERT_TRUE(TextureEncoder::CanSerialize(*picture));
    SerializationWriter to;
    TextureEncoder::Serialize(*picture, to);
    std::string name = "the bytes";
    SerializationReader from(to.Bytes(), name);
    EXPECT_EQ(TextureEncoder::Deserialize(from)->Pixels(), picture->Pixels());
}

TEST_F(AssetFileTest, RandomDamageIsSurvived) {
    std::vector<uint8_t> noise(7 * 5 * 4);
    // The generator has its default seed, so the noise is the same in each run.
    std::generate(noise.begin(), noise.end(), std::mt19937());
    auto picture = Texture2D::FromPixels(7, 5, noise, "noise");
    PictureHeader::Write(folder / "noise.pixels", noise.data(), 7, 5);
    LogCapture quiet;
    ASSERT_TRUE(file.TryLock());
    SerializationWriter data;
    auto append = [&](uint8_t kind, auto&& serialize) {
        data.Clear();
        serialize();
        // The hashes count up from 1 like the entries' numbers. The buffer is shared by all calls,
        // which is why it is cleared before each one.
        file.Append(kind, int32_t(file.Entries().size()) + 1, data.Bytes());
    };
    append(AssetFile::Texture, [&] { TextureEncoder::Serialize(*picture, data); });
    append(AssetFile::Nothing, [] {});
    append(AssetFile::Clip, [&] { AudioClipEncoder::Serialize(*AudioClip::FromSamples("a", 1, 22050, {0, 1}), data); });
    int rounds = NumberFromEnvironment("TOWN_ROUNDS", 300);
    int decoded = 0;
    int asked = 0;
    if (rounds > 300)  // the image library prints a line for each fault that it finds
        append(AssetFile::Texture,
               [&] { TextureEncoder::Serialize(*Texture2D::FromFile(folder / "noise.pixels"), data); });
    file.Commit();
    file.Unlock();
    auto content = ReadFile(assets);
    std::vector<uint8_t> good(content.begin(), content.end());

    for (int round = 0; round < rounds; ++round) {
        SCOPED_TRACE("round " + std::to_string(round));
        // The seed moves with the round, so round 7 from seed 0 does the same damage as round 0
        // from seed 7. The removal of the index still follows the round's own parity.
        auto bytes = Damaged(good, unsigned(NumberFromEnvironment("TOWN_SEED", 0) + round));
        if (round % 2) std::filesystem::remove(index);
        WriteAssets({reinterpret_cast<char*>(bytes.data()), bytes.size()});
        // A new database each time, so nothing remembered from the round before can answer.
        RuntimeAssetDatabase database(assets, lock);
        ASSERT_TRUE(database.TryLockDatabaseFile());
        for (int32_t id = 1; id <= 4; ++id, ++asked) decoded += database.ReadDiskAsset(id) != nullptr;
        // The file below is another holder of the same lock and couldn't take it otherwise.
        database.UnlockDatabaseFile();

        // Forgets what the first lock and the reads logged, so only complaints about the mended
        // file count.
        quiet.lines.clear();
        ASSERT_TRUE(file.TryLock());
        EXPECT_EQ(quiet.Count(LogLevel::Error), 0) << "it is still damaged: " << quiet.All();
        file.Unlock();
    }
    // With 300 rounds 1200 numbers are asked for, and more than 120 have to be decoded.
    EXPECT_GT(decoded, asked / 10) << "the damage is too coarse to reach what lies deeper";
    // With the fourth entry, three numbers of four have data. If all of them were decoded, the sum
    // would be exactly three quarters and the test would fail, because the damage did nothing.
    EXPECT_LT(decoded, asked * 3 / 4);
}

}  // namespace
