/*
 * Writes the texts of one language into the places where the app shows them, and checks that they
 * fit on a phone and on a tablet. SetUp chooses the language before a scene opens, ExpectFits
 * measures one text and notes its key, and at the end the noted keys are compared with the English
 * table, so that an unmeasured text fails the test. Two smaller tests check that signs in the
 * world get their translation.
 */
#include "shell/translation.h"

#include "engine/device/device.h"
#include "engine/draw/text_mesh.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "engine/scene/record_json.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "shell/main_canvas.h"
#include "visit.h"

namespace {

// A text that a language lacks appears in English, so each language has its own test.
struct LanguageTest : Visit, testing::WithParamInterface<const char*> {
    LanguageObject table =
        ParseJson<LanguageObject>(ReadFile(Content::Find("languages/" + std::string(GetParam()) + ".json")));
    // Keys measured so far. ExpectFits adds a key once the table has it, and the pass over the
    // signs in the world adds those it recognises.
    std::set<std::string> seen;

    void SetUp() override { Preferences::Set("language", GetParam()); }

    // Leaves the new words in the text, but gives the font data back. A missing key ends just this
    // call, so the test goes on with the other keys.
    void ExpectFits(const std::string& key, Text* text) {
        auto* words = table.GetData(key);
        ASSERT_TRUE(words) << key;
        seen.insert(key);
        text->SetText(*words);
        auto data = text->GetFontData();
        auto whole = data;
        // With a wrap that cuts off lines, the layout could hold only what fits, and a text that
        // is too long would pass.
        whole.verticalOverflow = FontData::VerticalWrap::Overflow;
        text->SetFontData(whole);
        Vector2 room = text->GetRectTransform().Size();
        Vector2 size = text->Layout().Size();
        EXPECT_TRUE(size.x <= room.x + 0.1f && size.y <= room.y + 0.1f)
            << *words << "\n  is " << DescribePlace(size) << " large in " << text->gameObject->Path() << ", which is "
            << DescribePlace(room);
        text->SetFontData(data);
        auto* canvas = static_cast<RectTransform*>(Canvas::Of(text)->Outermost()->transform);
        Rect screen = canvas->WorldRect();
        Rect place = static_cast<RectTransform*>(text->transform)->WorldRect();
        // A place without width has no edges to compare.
        if (place.width > 0) {
            EXPECT_TRUE(place.x >= screen.x && place.XMax() <= screen.XMax())
                << text->gameObject->Path() << " leaves the screen";
        }
    }

    void ExpectFits(const std::string& key, const std::string& path) { ExpectFits(key, At(path)->Get<Text>().get()); }
};

TEST_P(LanguageTest, EveryTextFitsItsPlace) {
    Visit::Open("Street", {"GPS"});
    for (auto screen : {kPhone, kTablet}) {
        SCOPED_TRACE(screen == kPhone ? "phone" : "tablet");
        Device::SetScreenSize(screen);
        Frame::Advance(2);
        for (auto* translator : GameObject::FindAll<UserInterfaceTranslator>(Inactive::Include)) {
            if (auto text = translator->Get<Text>(); text && !translator->Key().empty())
                ExpectFits(translator->Key(), text.get());
        }
        ExpectFits("today", "Day canvas/Days of presents/Days/1/Label");
        ExpectFits("hint_cars", "OverlayCanvas/Hint/Text");
    }
    // These signs are matched by the words they show, not by a key. When two entries have the same
    // words, only the first is marked as seen here.
    for (auto* label : GameObject::FindAll<TextMesh>(Inactive::Include)) {
        auto found = std::ranges::find_if(table.entrys, [&](auto& entry) { return entry.data == label->GetText(); });
        if (found == table.entrys.end()) continue;
        seen.insert(found->key);
        EXPECT_LT(label->GetBounds().Size().x, 2.6f) << found->data;
    }
    UICanvasMainScene::Instance()->ShowPopup(UIPopup::Type::NoSpace);
    Frame::Advance(2);
    TakePicture(std::string("A message in ") + GetParam(), kTablet);
    Frame::Reset();
    Preferences::Set("permission.WRITE_EXTERNAL_STORAGE", "ask");
    Scene::Load("Loading");
    Frame::Advance(10);
    for (auto screen : {kPhone, kTablet}) {
        Device::SetScreenSize(screen);
        Frame::Advance(2);
        for (auto* key :
             {"permission_popup_msg_0", "permission_popup_msg_1", "permission_popup_msg_2", "permission_save"})
            ExpectFits(key, "Canvas/Question/Text");
        // Both buttons get every caption, whichever of them shows it in use, so each must have
        // room for the longest.
        for (auto* key :
             {"permission_popup_btn_cancel", "permission_yes", "permission_no", "permission_popup_btn_ok", "ok"}) {
            ExpectFits(key, "Canvas/Question/Ok/Label");
            ExpectFits(key, "Canvas/Question/Exit/Label");
        }
    }
    // English serves as the full list: a key added there fails in every language until some place
    // measures it.
    for (auto& entry : ParseJson<LanguageObject>(ReadFile(Content::Find("languages/English.json"))).entrys)
        EXPECT_TRUE(seen.count(entry.key)) << entry.key << " is measured nowhere";
}

struct SignTest : Visit {};

TEST_F(SignTest, RichTextInTheWorldIsTranslated) {
    Open(
        R"({"name": "Sign", "at": [0, 3], "TextMesh": {"text": "?"}, "UserInterfaceTranslatorRichText": {"key": "today"},
             "TranslationExceptionRichText": {"list": [{"language": "English", "fontSize": 20}]}})");
    EXPECT_EQ(TextOf("Sign"), *TranslationManager::GetDataFromKey("today"));
}

TEST_F(SignTest, IsTranslatedAsSoonAsItIsSwitchedOn) {
    Open(
        R"({"name": "Board", "at": [0, 3], "children": [
             {"name": "Sign", "active": false, "TextMesh": {"text": "?"},
              "UserInterfaceTranslatorTextMesh": {"key": "today"}}]})");
    // No frame passes before the check, so switching the sign on must itself translate it.
    At("Board")->transform->FindChild("Sign")->gameObject->SetActive(true);
    EXPECT_EQ(TextOf("Board/Sign"), *TranslationManager::GetDataFromKey("today"));
}

INSTANTIATE_TEST_SUITE_P(All, LanguageTest, testing::Values("English", "German", "Japanese"),
                         [](auto& language) { return std::string(language.param); });

}  // namespace
