/*
 * Plays through everything that shows the family's other apps, and checks the records behind it.
 * The tests of PromotionTest open a town, tap widgets by their paths, and look at texts, at the
 * log and at the file of events. Where news is needed, one LocalServer gives the list of files and
 * another the files themselves, and the helpers let real time and frames pass together until the
 * answers are there. The tests of PromotionRecords call the rules for groups, layouts, notes,
 * choices and links directly, without opening a town.
 */
#include <fstream>
#include <regex>
#include <thread>

#include "engine/device/device.h"
#include "engine/files/files.h"
#include "engine/scene/content.h"
#include "engine/ui/canvas.h"
#include "local_server.h"
#include "promotion/layouts.h"
#include "promotion/links.h"
#include "promotion/slides.h"
#include "promotion/system.h"
#include "promotion/views.h"
#include "shell/desktop_app.h"
#include "visit.h"

// The family's other apps. A child looks at them, a grown-up opens their store, and the host of their files may answer
// anything.

namespace {

const std::string kScreen = "App canvas/Other towns/More towns(Clone)", kGate = "App canvas/Grown-ups",
                  kStrip = "OverlayCanvas/More towns/Strip";

struct PromotionTest : Visit {
    static OrvellaSystem& System() { return *OrvellaSystem::Instance(); }
    static std::string Events() { return ReadFile(Folders::Data() / "events.log"); }

    // Asks the host for news, and waits long enough for a good host. It doesn't wait for a slow one.
    static void Ask(const LocalServer& files, const LocalServer& list) {
        // The addresses are set before the permission is given, so whatever the permission starts
        // already finds these servers.
        UseHost(files, list);
        Network::PretendReachability(Reachability::LocalNetwork);  // a computer without one tests this, too
        System().Files()->SetAllowed(true);
        WaitForHost();
    }

    static void UseHost(const LocalServer& files, const LocalServer& list) {
        auto host = [](const LocalServer& server) { return server.address.substr(std::string("http://").size()); };
        auto client = System().Files();
        client->_configFileUrl = list.address + "/list.json";
        client->hosts = {host(files), host(list)};
    }

    static void WaitForHost(int frames = 80) {
        for (int i = 0; i < frames; ++i) {
            // The servers answer in real time on their own threads, while the town moves on by
            // frames, so each step gives both a chance. 80 frames take at least 240 ms.
            std::this_thread::sleep_for(std::chrono::milliseconds(3));
            Frame::Advance();
        }
    }

    // A busy computer needs longer than a good host.
    static void WaitForHostUntil(const std::function<bool()>& isTrue) {
        // Looks before each round of ten frames and returns at once when the condition already
        // holds. It gives up after 300 rounds, at least nine seconds, without a failure of its
        // own, so callers check the condition again afterwards.
        for (int i = 0; i < 300 && !isTrue(); ++i) WaitForHost(10);
    }

    // The client returns its own picture at once, and fetches the new one afterwards.
    static int WidthOfFarm() {
        // The result of this first request isn't used: it only sets off the fetching. The second
        // request gets what has arrived by then. A picture that can't be had gives the width 0,
        // which no test expects.
        System().Files()->GetPictureAsync("map/farm");
        WaitForHost(40);
        auto picture = System().Files()->GetPictureAsync("map/farm");
        WaitForHostUntil([&] { return picture->done; });
        EXPECT_TRUE(picture->done);
        return picture->value ? picture->value->texture->width : 0;
    }
};

TEST_F(PromotionTest, AGrownUpGoesWhereAChildOnlyLooks) {
    Open("Start", {"Home"});
    Network::PretendReachability(Reachability::LocalNetwork);
    AnalyticsService::Allow(true);
    Wait(2);
    EXPECT_FALSE(System().Files()->HasHost()) << "as shipped it asks nobody";
    EXPECT_EQ(At(kStrip)->transform->ChildCount(), 2) << "one app below the button for all";

    TapWidget(kStrip + "/All");
    Wait(1);
    TakePicture("More towns", kPhone);
    TakePicture("More towns on a tablet", kTablet);
    Wait(0.1f);
    EXPECT_FALSE(IsThere(kScreen + "/Board/News")) << "nobody to ask, nothing to allow";
    std::vector<PromotionScreenGameElement*> tiles = At(kScreen)->AllWithin<PromotionScreenGameElement>();
    ASSERT_EQ(tiles.size(), 3u) << "this app isn't among them";
    EXPECT_EQ(tiles[0]->_titleText->GetText(), "Toy farm");

    LogCapture log;
    auto tile = tiles[0]->gameObject->Path();
    // Without a network a tap must lead to a message and not to the question. With the network
    // back, the same tile asks.
    Network::PretendReachability(Reachability::None);
    TapWidget(tile);
    EXPECT_FALSE(IsThere(kGate));
    TapWidget("App canvas/No connection/Ok");
    Network::PretendReachability(Reachability::LocalNetwork);
    TapWidget(tile);
    EXPECT_TRUE(IsThere(kGate));
    TakePicture("Question for grown-ups", kPhone);
    // The question wants a sum, and two numbers from 1 upwards make at least 2, so the button 1 is
    // wrong each time. The gate must close by itself within 12 such guesses.
    for (int i = 0; IsThere(kGate) && i < 12; ++i) TapWidget(kGate + "/Board/1");  // no two numbers add up to 1
    EXPECT_FALSE(IsThere(kGate)) << "it lets one guess as long as one likes";
    // Up to here there was a tap without a network and a row of wrong answers. Neither may have
    // opened the store.
    EXPECT_FALSE(log.Has("opens ")) << log.All();
    TapWidget(tile);
    AnswerGrownUps();
    EXPECT_TRUE(log.Has("opens https://store.example/apps/toy.farm")) << log.All();
    auto events = Events();
    EXPECT_NE(
        events.find(
            R"({"event":"impression","game_list":"farm:-1;beach:-1;castle:-1","placement":"promotionscreen.gridelement"})"),
        events.npos)
        << events;
    EXPECT_NE(
        events.find(R"({"event":"click","target_game":"toy.farm","placement":"promotionscreen.gridelement","ab":-1})"),
        events.npos)
        << events;

    TapWidget(kScreen + "/Close");
    EXPECT_FALSE(IsThere(kScreen));
    TapWidget(kStrip + "/All");
    Wait(8);
    // Only what was added to the file since the last look counts, or the impression from the first
    // visit would pass for that of the second.
    auto later = Events().substr(events.size());
    EXPECT_NE(later.find(R"("impression","game_list":"farm:-1;beach:-1;castle:-1")"), later.npos)
        << "each time counts: " << later;
    TapWidget(kScreen + "/Close");
    GoTo("Home", 0);
    Wait(1);
    EXPECT_FALSE(IsThere(kStrip)) << "nowhere in a child's way";
}

TEST_F(PromotionTest, AnAppOfThisDeviceIsOpenedAtOnce) {
    auto app = Folders::Shared() / "apps/toy.beach";
    std::filesystem::create_directories(app.parent_path());
    // The other app is a small script, named by the game's identifier. When it runs it writes a
    // file beside itself, with ".said" behind its own name, and that file is what isOpen looks
    // for. The script is in place before the town opens.
    std::ofstream(app) << "#!/bin/sh\necho here > \"$0.said\"\n";
    std::filesystem::permissions(app, std::filesystem::perms::owner_all);
    auto isOpen = [&] { return std::filesystem::exists(app.string() + ".said"); };
    Open("Start", {"Home"});
    Wait(2);
    TapWidget(kStrip + "/All");
    // The second tile is the beach, after the farm.
    auto tile = At(kScreen)->AllWithin<PromotionScreenGameElement>().at(1)->gameObject->Path();
    EXPECT_TRUE(IsThere(tile + "/Here"));
    TapWidget(tile);
    EXPECT_FALSE(IsThere(kGate));
    // The app is another process and doesn't depend on frames, so real time passes here, up to
    // five seconds.
    for (int i = 0; i < 500 && !isOpen(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_TRUE(isOpen());
}

TEST_F(PromotionTest, AGrownUpAllowsToAskForNews) {
    Open("Start");
    auto files = System().Files();
    // No server of this test listens there. An address alone is enough for the News button, which
    // is missing as long as the client has no host.
    files->_configFileUrl = "http://127.0.0.1:1/list.json";
    // The first round gives the permission and the second takes it back. Both need the grown-up's
    // answer: after the tap alone the old value, !on, must still hold.
    for (bool on : {true, false}) {
        System().ShowPromotionScreen();
        Wait(0.5f);
        TapWidget(kScreen + "/Board/News");
        EXPECT_EQ(files->IsAllowed(), !on) << "before the answer";
        AnswerGrownUps();
        EXPECT_EQ(files->IsAllowed(), on);
        EXPECT_EQ(IsThere(kScreen + "/Board/News/Box/Mark"), on);
        if (on) TakePicture("News of more towns", kPhone);
        TapWidget(kScreen + "/Close");
    }
}

TEST_F(PromotionTest, NoAddressFromOutsideLeadsAstray) {
    Open("Start");
    Network::PretendReachability(Reachability::LocalNetwork);
    // Only the first address may be opened. In it {WHERE} becomes "farm" and the app's identifier
    // is filled in as "toytown". The others let the option choose the whole host, put the store's
    // name before an @, where it is only a user name, lead to a local file, or go to another host
    // without https.
    struct {
        std::string address, option;  // option: replaces {WHERE} in the address of the game
        const char* opened = nullptr;
    } const cases[] = {
        {"https://store.example/{WHERE}?from={APPLICATION_IDENTIFIER_URL_SAFE}", "farm",
         "opens https://store.example/farm?from=toytown"},
        {"https://{WHERE}/", "evil.example"},
        {"https://store.example{WHERE}", "@evil.example"},
        {"{WHERE}", "file:///etc/passwd"},
        {"http://evil.example/{TARGET_IDENTIFIER}", ""},
    };
    for (auto& c : cases) {
        LogCapture log;
        GamesGroup group;
        group.StringOptions = {{"click_url", c.address}};
        // The name of the array stands for the address of its first element, so this is false for
        // the first case alone. That one opens without a question. The others are asked and
        // answered rightly, and still nothing may open.
        bool isAsked = &c != cases;
        group.BooleanOptions = {{"parental_gate", isAsked}};
        GameInfo game;
        game.BundleIdentifier = "toy.castle";
        game.StringOptions = {{"{WHERE}", c.option}};
        System().ListenGameClick(group, game, {"here", game, {}});
        Wait(0.5f);
        EXPECT_EQ(IsThere(kGate), isAsked);
        if (isAsked) AnswerGrownUps();
        EXPECT_EQ(log.Has("opens "), bool(c.opened)) << log.All();
        EXPECT_TRUE(!c.opened || log.Has(c.opened)) << log.All();
    }
}

// Once good news has arrived, it stays, whatever comes afterwards.
TEST_F(PromotionTest, OnlySoundNewsTakesThePlaceOfWhatIsThere) {
    using Server = LocalServer;
    Open("Start");
    Wait(0.5f);
    // The width of the picture that came with the app, for the comparison at the very end.
    int shipped = WidthOfFarm();
    auto configuration = [] { return System().Configuration().PublicName; };
    // The news translates only the farm. The beach must keep the text it came with, so the two
    // together show that news is laid over the old texts and doesn't replace them all.
    auto texts = [] { return System().Translate("farm") + ", " + System().Translate("beach"); };
    EXPECT_EQ(configuration(), "Toy towns");

    auto pixels = Texture2D::FromPixels(7, 5, std::vector<uint8_t>(7 * 5 * 4, 200))->EncodePng();
    std::string png(pixels.begin(), pixels.end());
    std::string news = R"({"PublicName": "News", "Groups": [{"GroupKey": "Towns"}]})";
    std::string worse = R"({"PublicName": "Worse", "Groups": [{"GroupKey": "Towns"}]})";
    std::string missing = "HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n";
    // Promises 9999 bytes and sends far fewer. What does arrive is readable JSON with the name
    // "Worse", so a client that took half an answer would be noticed.
    std::string torn = "HTTP/1.1 200 OK\r\nContent-Length: 9999\r\n\r\n" + worse;
    auto huge = png;
    // A PNG has its width in bytes 16 to 19 and its height in bytes 20 to 23, highest byte first.
    // A 1 in the second of them adds 65536, so 7 by 5 becomes 65543 by 65541.
    huge[17] = huge[21] = 1;  // makes the picture 65,000 pixels wider and higher
    // Makes the end of the list, without the opening brace and BaseUrl, because the address is
    // known only when the server for the files runs. Each case that has a list gives its own
    // version as the hash, so none promises the same files as an earlier one. The size 0 goes with
    // files of any length, as the good news shows.
    auto list = [](const std::string& version, int size = 0) {
        auto file = [&](const char* key) {
            return R"({"Key": ")" + std::string(key) + R"(", "Hash": ")" + version + R"(", "SizeInBytes": )" +
                   std::to_string(size) + "}";
        };
        return R"("FileInfos": [)" + file("Configuration.json") + ", " + file("map/farm.png") + ", " +
               file("news/English.json") + "]}";
    };
    // The order matters: the first case brings the good news, and each later one must leave it as
    // it is.
    struct {
        const char* what;
        std::string list;  // the list of files, behind their address; or the whole answer
        std::string configuration, farm;
    } const cases[] = {
        {"good news", list("1"), Server::Page(news), Server::Page(png)},
        {"nobody answers", "", "", ""},
        {"no list", missing, "", ""},
        {"a list that never ends", torn + Server::kHang, "", ""},
        {"a page to log in", Server::Page("<html>Welcome to our café!</html>"), "", ""},
        {"an excuse", Server::Page(R"({"error": "too many questions", "FileInfos": 7})"), "", ""},
        {"nothing but brackets", Server::Page(std::string(500000, '[')), "", ""},
        {"files that are gone", list("2"), missing, missing},
        {"torn files", list("3"), torn, torn},
        {"files that never end", list("4"), torn + Server::kHang, torn + Server::kHang},
        {"files of another kind", list("5"), Server::Page("<html>"), Server::Page(worse)},
        {"a picture without end", list("6"), Server::Page(R"({"Groups": []})"), Server::Page(huge)},
        {"half a picture", list("7"), missing, Server::Page(png.substr(0, png.size() / 2))},
        {"other files than were promised", list("8", 1000), Server::Page(worse), Server::Page(png)},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        // True only for the first case, the one element whose address equals that of the array.
        bool isGood = &c == cases;
        Server files(
            {{"/Configuration.json", c.configuration},
             {"/map/farm.png", c.farm},
             {"/news/English.json",
              isGood ? Server::Page(R"({"Entries": [{"Key": "farm", "Translation": "New farm"}]})") : missing}});
        // A text that begins with the file infos gets the address of the files put in front.
        // Anything else is sent as it stands, and an empty one means that the server closes the
        // connection without a word.
        bool isList = c.list.starts_with("\"FileInfos");
        Server host(
            {{"/list.json", isList ? Server::Page(R"({"BaseUrl": ")" + files.address + "\", " + c.list) : c.list}});
        Ask(files, host);
        // Only the good news needs this wait. In the later cases the condition holds from the
        // start, and it is the wait in Ask that gives bad news the time to do harm.
        WaitForHostUntil([&] { return configuration() == "News" && texts() == "New farm, Toy beach"; });
        EXPECT_EQ(configuration(), "News");
        EXPECT_EQ(texts(), "New farm, Toy beach");
        int width = 0;
        WaitForHostUntil([&] { return (width = WidthOfFarm()) == 7; });
        EXPECT_EQ(width, 7);
    }

    // The servers of the loop are gone by now, so the news can only come from what the client has
    // kept on the disk.
    OpenAgain();
    Wait(0.5f);
    EXPECT_EQ(configuration(), "News") << "without a network";
    EXPECT_EQ(WidthOfFarm(), 7);
    // This configuration is well-formed but names no groups. It must be taken, unlike the broken
    // ones above, and then the strip has nothing left to show.
    Server files({{"/Configuration.json", Server::Page(R"({"PublicName": "Nothing any more"})")}});
    Server host({{"/list.json", Server::Page(R"({"BaseUrl": ")" + files.address + "\", " + list("9"))}});
    Ask(files, host);
    WaitForHostUntil([] { return !IsThere(kStrip); });
    EXPECT_FALSE(IsThere(kStrip)) << "the makers take it back";
    // Without the permission the client goes back to what came with the app, even though it had
    // fetched a newer picture.
    System().Files()->SetAllowed(false);
    EXPECT_EQ(WidthOfFarm(), shipped);
}

TEST_F(PromotionTest, NewsComesSoonAfterTheNetwork) {
    Open("Start");
    auto client = System().Files();
    client->_configFileUrl = "http://127.0.0.1:1/list.json";
    Network::PretendReachability(Reachability::None);
    // The permission is given while there is no network, and the address leads to none of the
    // test's servers. Later only the address and the network change: nobody asks again, so the
    // client must try by itself.
    client->SetAllowed(true);
    WaitForHost();
    LocalServer files({{"/Configuration.json", LocalServer::Page(R"({"PublicName": "News"})")}});
    LocalServer host({{"/list.json", LocalServer::Page(R"({"BaseUrl": ")" + files.address +
                                                       R"(", "FileInfos": [{"Key": "Configuration.json"}]})")}});
    UseHost(files, host);
    Network::PretendReachability(Reachability::LocalNetwork);
    Wait(4);
    WaitForHostUntil([] { return System().Configuration().PublicName == "News"; });
    EXPECT_EQ(System().Configuration().PublicName, "News");
}

// The host sends much news: new towns, two more banners, and another look for the tiles.
TEST_F(PromotionTest, NewsChangeWhatIsShown) {
    using Server = LocalServer;
    Open("Start", {"Home"});
    Wait(0.5f);
    std::string corner = "OverlayCanvas/Banners/FramedCorner(Clone)";
    EXPECT_FALSE(IsThere("OverlayCanvas/Banners/Corner(Clone)")) << "no group asks for it";
    // The second argument is put behind the items as it is, so it has to begin with a comma.
    auto group = [](const std::string& key, const std::string& more = "") {
        return R"({"GroupKey": ")" + key + R"(", "Items": [{"GameInfoKey": "games/Harbour.json"}])" + more + "}";
    };
    auto pixels = Texture2D::FromPixels(1500, 1200, std::vector<uint8_t>(1500 * 1200 * 4, 200))->EncodePng();
    std::map<std::string, std::string> answers = {
        {"news/button.png", std::string(pixels.begin(), pixels.end())},
        {"configurations/" + Apps::thisApp + ".json",
         R"({"PublicName": "News", "StringOptions": [{"Key": "corner_variant", "Value": "framed"}], "Groups": [)" +
             group("CornerBanner") + ", " + group("HorizontalBanner") + ", " +
             group("PromotionScreenHeader",
                   R"(, "BooleanOptions": [{"Key": "show_in_promotion_screen", "Value": true}])") +
             ", " + group("SideBanner", R"(, "AssetOptions": [{"Key": "web_icon", "Value": "news/button"}])") + ", " +
             group("Towns", R"(, "BooleanOptions": [{"Key": "show_in_promotion_screen", "Value": true},
                                       {"Key": "isLarge", "Value": true}])") +
             "]}"},
        {"games/Harbour.json", R"({"BundleIdentifier": "toy.harbour", "PublicName": "Harbour",
            "BooleanOptions": [{"Key": "is_free", "Value": true}], "StringOptions": [{"Key": "game_name", "Value": "Toy harbour"}, {"Key": "self_description", "Value": "harbour"}],
            "AssetOptions": [{"Key": "game_icon", "Value": "map/castle"}, {"Key": "corner_icon", "Value": "news/button"},
                             {"Key": "horizontal_banner_icon", "Value": "promotion/town"}, {"Key": "game_banner", "Value": "promotion/town"}]})"},
        {"news/English.json", R"({"Entries": [{"Key": "harbour", "Translation": "Come in!"}]})"},
        {"layouts/Tile.json",
         R"({"below": {"Free": {"at": [-40, 40]}, "Icon": {"RectTransform": {"sizeDelta": [120, 100]}}},
            "children": [{"name": "New", "at": [60, -60], "RectTransform": {"sizeDelta": [60, 58]}, "Image": {"sprite": "interface/star"}}]})"},
        {"layouts/FramedCorner.json", R"({"Button": {"onClick": ["/Game", "Reset"]}})"},
    };
    std::map<std::string, std::string> pages;
    std::string list;
    // One map fills both servers, so the list names exactly the files that can be fetched.
    for (auto& [key, text] : answers) {
        pages["/" + key] = Server::Page(text);
        list += (list.empty() ? "" : ", ") + (R"({"Key": ")" + key + "\"}");  // without versions and sizes
    }
    Server files(pages);
    Server host(
        {{"/list.json", Server::Page(R"({"BaseUrl": ")" + files.address + R"(", "FileInfos": [)" + list + "]}")}});
    Ask(files, host);
    WaitForHost(200);
    auto icon = [&] { return At(corner + "/Two")->Get<Image>()->GetSprite(); };
    // The banner can stand there before its picture has come, so both are awaited. IsThere goes
    // first, because the icon is looked up inside the banner.
    WaitForHostUntil([&] { return IsThere(corner) && icon(); });
    EXPECT_TRUE(IsThere("OverlayCanvas/Banners/Wide(Clone)"));
    // The host's picture is 1500 wide, and half of that is enough for the place where it is shown.
    EXPECT_EQ(icon()->texture->width, 750) << "as large as it is seen";
    TakePicture("Banners", kPhone);
    // The host also sent a layout that ties this banner's button to a call in the game. Layouts
    // may not do that, so the tap must lead to the grown-ups' question as usual.
    TapWidget(corner);
    EXPECT_TRUE(IsThere(kGate));
    TapWidget(kGate + "/Close");
    TapWidget("App canvas/Other towns/Balloon(Clone)/Ok");
    WaitForHost(30);
    EXPECT_FALSE(IsThere("App canvas/Other towns/Balloon(Clone)")) << "it has been answered";
    TakePicture("More new towns", kPhone);
    auto* tile = At(kScreen)->AllWithin<PromotionScreenGameElement>().at(0);
    EXPECT_EQ(tile->_titleText->GetText(), "Toy harbour");
    EXPECT_TRUE(IsThere(tile->gameObject->Path() + "/Free"));
    EXPECT_TRUE(IsThere(tile->gameObject->Path() + "/New")) << "the host's layout";
    EXPECT_EQ(At<Text>(At(kScreen)->Within<GameSlides>()->gameObject->Path() + "/Text")->GetText(), "Come in!");
    TapWidget(kScreen + "/Close");
    GoTo("Home", 0);
    EXPECT_FALSE(IsThere(corner));
}

TEST_F(PromotionTest, TheFarmShowsItsSiblingsInEveryWay) {
    // Set before the town opens, and put back at the end, because later tests in the same process
    // read the same name.
    auto before = std::exchange(Apps::thisApp, "toy.farm");
    DesktopApp::Install();
    Open("Start");
    Wait(2);
    TakePicture("Start of the farm", kPhone);
    AnalyticsService::Allow(true);
    System().ConfigurationChanged();
    for (std::string name : {"FramedCorner", "Wide"}) {
        auto* canvas = At("OverlayCanvas/Banners");
        auto* banner = At("OverlayCanvas/Banners/" + name + "(Clone)");
        // Watches 150 frames and collects the names of the pictures that are fully opaque, so one
        // that is just fading in doesn't count yet. The pictures of the card itself are taken out.
        // Two names or more mean that the banner has turned.
        auto picturesSeen = [&] {
            std::set<std::string> pictures;
            for (int frame = 0; frame < 150; ++frame) {
                for (auto* picture : banner->AllWithin<Image>())
                    if (picture->GetSprite() && picture->GetColor().a == 1)
                        pictures.insert(picture->GetSprite()->GetName());
                Frame::Advance();
            }
            std::erase_if(pictures, [](auto& name) { return name.starts_with("interface/"); });  // the card
            return pictures.size();
        };
        EXPECT_GE(picturesSeen(), 2u) << name << " turns from one to the next";
        // Switching the canvas off and on may interrupt whatever turns the pictures. They must
        // turn again afterwards and not stop at one.
        canvas->SetActive(false);
        Wait(1);
        canvas->SetActive(true);
        EXPECT_GE(picturesSeen(), 2u) << name << " goes on after a film";
    }
    auto events = Events();
    for (std::string placement : {"cornerbanner", "horizontalbanner"}) {
        // [^}]* can't cross the end of a record, so castle and the placement must stand in the
        // same one. There must be exactly one for each banner, however often the castle came
        // round.
        std::regex castle("castle[^}]*" + placement);
        EXPECT_EQ(std::distance(std::sregex_iterator(events.begin(), events.end(), castle), {}), 1) << events;
    }
    Apps::thisApp = before;
}

// Its strip has no layout group, but a shade. Its wide banner has one picture, which is off until there is something to
// show, and the list on its screen is off, too.
TEST_F(PromotionTest, AnotherTownBringsItsOwnBanners) {
    Open("Start", {"Home"});
    auto canvas = At("OverlayCanvas")->transform;
    // The fields name children of the same object: Strip receives the entries, while Tile and All
    // are the patterns they are made from. Shade is in the strip beforehand and isn't an entry.
    Content::Build(R"({"name": "Strip of another town", "RectTransform": {}, "VerticalBanner": {
        "_parent": "Strip", "_elementPrefab": "Tile", "_webViewElementPrefab": "All"}, "children": [
            {"name": "Strip", "RectTransform": {}, "children": [{"name": "Shade", "Image": {}}]},
            {"name": "Tile", "VerticalBannerElement": {"_rawTexture": "Icon"},
             "children": [{"name": "Icon", "Image": {}}]},
            {"name": "All", "RectTransform": {"sizeDelta": [100, 80]}, "Image": {"sprite": "interface/home"},
             "Button": {}, "VerticalBannerWebViewElement": {"_rawTexture": ".", "_button": "."}}]})",
                   canvas);
    Content::Build(R"({"name": "Wide banner", "Button": {}, "HorizontalBanner": {
        "rawImageBanner": "Picture", "smallBannerButton": ".", "backgroundImage": "Shade"}, "children": [
            {"name": "Shade", "Image": {}, "active": false}, {"name": "Picture", "Image": {}, "active": false}]})",
                   canvas);
    Content::Build(R"({"name": "Screen", "RectTransform": {}, "PromotionScreen": {
        "_groupsParent": "List", "_groupElementHeader": "template:promotion/Header",
        "_groupElementPrefab": "template:promotion/Section"}, "children": [
            {"name": "List", "RectTransform": {"sizeDelta": [800, 0]}, "VerticalLayoutGroup": {"enabled": false}}]})",
                   canvas);
    Wait(2);
    std::vector<float> places;
    auto* strip = static_cast<RectTransform*>(At("OverlayCanvas/Strip of another town/Strip")->transform);
    for (auto* part : strip->Children()) places.push_back(static_cast<RectTransform*>(part)->AnchoredPosition().y);
    // Shade stays at 0. The rest agrees with a margin of 30 and gaps of 20: the button is 80 high,
    // so the next entry is at -30 - 80 - 20 = -130, and tiles of 100 follow 120 apart. The last
    // one ends at 470, and the lower margin makes 500.
    EXPECT_EQ(places, (std::vector<float>{0, -30, -130, -250, -370}));
    EXPECT_EQ(strip->Size().y, 500);
    // Shade was built switched off, so finding it means that the banner has turned it on.
    EXPECT_TRUE(IsThere("OverlayCanvas/Wide banner/Shade"));
    // The list's own layout group is switched off and its height was 0, so the screen has to make
    // it as high as its contents.
    EXPECT_GT(static_cast<RectTransform*>(At("OverlayCanvas/Screen/List")->transform)->Size().y, 400);
    Destroy(At("OverlayCanvas/Screen"));
    std::set<std::string> pictures;
    for (int i = 0; i < 8; ++i) {
        Wait(1);
        pictures.insert(At<Image>("OverlayCanvas/Wide banner/Picture")->GetSprite()->GetName());
    }
    EXPECT_EQ(pictures.size(), 2u);
    // First away and then back: the banner must hide in a room and return at the start.
    for (bool isAtStart : {false, true}) {
        GoTo(isAtStart ? "Start" : "Home", 0);
        Wait(1);
        EXPECT_EQ(IsThere("OverlayCanvas/Wide banner"), isAtStart);
    }
    // Child 0 is the shade, so the button for all towns is child 1.
    strip->Children()[1]->Get<Button>()->onClick();
    EXPECT_TRUE(IsThere(kScreen));
}

// A town may bring a question of its own: a single sum.
TEST_F(PromotionTest, AnotherTownAsksOneSum) {
    Open("Start");
    Network::PretendReachability(Reachability::LocalNetwork);
    std::string buttons, names;
    for (int i = 1; i <= 9; ++i) {
        auto comma = i > 1 ? ", " : "";
        names += comma + ("\"" + std::to_string(i) + "\"");
        // Each button ends in a comma, since the two texts A and B follow them in the list of
        // children.
        buttons += R"({"name": ")" + std::to_string(i) + R"(", "Image": {}, "Button": {}}, )";
    }
    auto* question = Content::Build(R"({"name": "Question", "ParentalGate": {
        "_buttons": [)" + names + R"(], "_numberTexts": ["A", "B"], "allowedMistakes": 1}, "children": [)" +
                                    buttons + R"({"name": "A", "Text": {}}, {"name": "B", "Text": {}}]})");
    System().ParentalGateProvider = question;
    GameInfo game;
    game.BundleIdentifier = "toy.castle";
    GamesGroup group;
    group.StringOptions = {{"click_url", "https://store.example/castle"}};
    struct {
        int mistakes;
        // One mistake is allowed. After one wrong answer the right one still opens the store,
        // while the second wrong answer closes the question.
        bool isOpened;
    } const cases[] = {{0, true}, {1, true}, {2, false}};
    for (auto& c : cases) {
        LogCapture log;
        for (int tap = 0; tap < 2; ++tap) System().ListenGameClick(group, game, {"here", game, {}});
        auto gates = System().gameObject->AllWithin<ParentalGate>();
        ASSERT_EQ(gates.size(), 1u) << "a second tap asks nothing more";
        // The reference turns false when the gate is destroyed, so the test can ask afterwards
        // whether it is still there.
        Ref<ParentalGate> gate = gates[0];
        int sum = std::stoi(gate->_numberTexts[0]->GetText()) + std::stoi(gate->_numberTexts[1]->GetText());
        for (int i = 0; i < c.mistakes; ++i) gate->_buttons[0]->onClick();  // no two numbers add up to 1
        EXPECT_EQ(bool(gate), c.isOpened);
        // The buttons count from 1 and the list from 0: for 3 + 4 the answer is button 7, at index
        // 6.
        if (gate) gate->_buttons[sum - 1]->onClick();
        EXPECT_FALSE(gate);
        EXPECT_EQ(log.Has("opens https://store.example/castle"), c.isOpened) << log.All();
    }
}

TEST_F(PromotionTest, NewAppsChangePlacesWithOthers) {
    Open(R"({"name": "Sign", "at": [0, 3], "TextMesh": {}, "TranslatedText": {"_key": "farm"}},
            {"name": "Other sign", "at": [0, 3], "TextMesh": {}, "TranslatedText": {"_key": "a town without a name"}})",
         {"Start"});
    Wait(0.5f);
    EXPECT_EQ(TextOf("Sign"), "Toy farm") << "though it was there before the texts";
    // A key without a translation leaves the sign empty and doesn't show the key.
    EXPECT_EQ(TextOf("Other sign"), "");
    GamesGroup group;
    for (auto* name : {"Farm", "Beach", "Castle", "Beach"})
        group.Items.push_back({"games/" + std::string(name) + ".json"});
    group.BooleanOptions = {{"order_new", true}};
    auto games = System().LoadInfosAsync(group);
    Wait(0.5f);
    std::string order;
    for (auto& game : games->value) order += game.PublicName + ", ";
    // Against the order of the list, the first and the last entry have changed places and the two
    // between them have stayed. The beach was named twice and is kept twice.
    EXPECT_EQ(order, "Toy beach, Toy beach, Toy castle, Toy farm, ");
}

TEST(PromotionRecords, AnyNumberOfGroupsCanShareAName) {
    LogCapture log;
    OrvellaConfiguration configuration;
    for (int i = 0; i < 40; ++i) {
        configuration.Groups.push_back({});
        auto& group = configuration.Groups.back();
        group.GroupKey = "Towns";
        // The number of items tells the groups apart, as they all have the same name: group 29 has
        // 29 items.
        group.Items.resize(i);
        group.BooleanOptions = {{"enabled", i < 30}, {"shown", i < 35}};
    }
    EXPECT_TRUE(configuration.IsValid());
    // The groups 0 to 29 are enabled and the last of them wins. With "shown" as the switch it is
    // group 34, although that one isn't enabled.
    EXPECT_EQ(configuration.Group("Towns")->Items.size(), 29u) << "the last one that isn't switched off";
    EXPECT_EQ(configuration.Group("Towns", "shown")->Items.size(), 34u);
    EXPECT_FALSE(configuration.Group("Towns", "shown") == configuration.Group("Houses"));
}

TEST(PromotionRecords, ALayoutMayShowAndNeverCall) {
    for (
        auto* sound :
        {"{}", R"({"RectTransform": {"sizeDelta": [200, 100]}, "Image": {"color": "#ff0000"}})",
         R"({"children": [{"name": "A", "at": [1, 2], "Text": {"text": "Hello: you!", "fontData": {"fontSize": 30}}}]})",
         R"({"below": {"Icon": {"VerticalLayoutGroup": {"padding": {"left": 4}}}}})"})
        EXPECT_TRUE(Layout::IsValid(sound)) << sound;
    std::string deep = "{}";
    for (int i = 0; i < 9; ++i) deep = R"({"children": [)" + deep + "]}";
    // These try in turn what a layout from outside may not do: call something, bring in other
    // templates, reach files beyond the pictures, take taps, grow beyond all measure, or use an id
    // or a component that isn't on the list.
    for (std::string bad :
         {"", "[]", "7", R"({"Button": {}})", R"({"children": [{"Button": {"onClick": ["/Game", "Reset"]}}]})",
          R"({"use": "interface/Sum"})", R"({"children": [{"use": "promotion/Screen"}]})",
          R"({"GameSlides": {"placement": "x"}})", R"({"Image": {"sprite": "../../secret"}})",
          R"({"Image": {"sprite": "#lamp/x"}})", R"({"Image": {"sprite": {"type": "Sprite"}}})",
          R"({"Image": {"sprite": "template:interface/Sum"}})", R"({"Image": {"raycastTarget": true}})",
          R"({"RectTransform": {"sizeDelta": [5000, 5000]}})", R"({"RectTransform": {"sizeDelta": [1e999, 1]}})",
          R"({"Text": {"fontData": {"fontSize": 9000}}})", R"({"scale": 50})", R"({"id": "x"})",
          R"({"KTSprites": {}})"})
        EXPECT_FALSE(Layout::IsValid(bad)) << bad;
    // Nine levels of children are too many, though each one alone would be allowed. The half
    // million brackets must be refused as well, without the reading of them using up the stack.
    EXPECT_FALSE(Layout::IsValid(deep));
    EXPECT_FALSE(Layout::IsValid(std::string(500000, '[')));
    auto shape =
        Layout::ApplyTo("promotion/Tile", R"({"at": [9, 9], "children": [{"Image": {"sprite": "interface/star"}}]})");
    // The place asked for the tile itself is dropped, while the new child stays. Its picture gets
    // raycastTarget false, so that it can't catch the taps meant for the tile.
    EXPECT_EQ(shape,
              R"({"children":[{"Image":{"sprite":"interface/star","raycastTarget":false}}],"use":"promotion/Tile"})");
}

TEST(PromotionRecords, ANewAppFindsTheNoteOfTheOneThatSentIt) {
    auto own = Apps::thisApp;
    InstallNotes::Add("toy.farm",
                      {own, "promotionscreen.header", {{"promotionscreen.header", "game_banner", "b", 1, true}}});
    InstallNotes::Add("toy.farm", {own, "cornerbanner", {}});
    auto file = Folders::Shared() / "Orvellation.json";
    auto fresh = ReadFile(file);
    // Both notes are addressed to the farm, so this app gets none, and the notes must still be
    // there when the farm asks.
    EXPECT_FALSE(InstallNotes::TakeOldest()) << "it is for somebody else";
    Apps::thisApp = "toy.farm";
    // The farm gets the older note first and then the newer one. Each is handed out once, so the
    // third request finds nothing.
    EXPECT_EQ(InstallNotes::TakeOldest()->Customizations.at(0).ValueIndex, 1);
    EXPECT_EQ(InstallNotes::TakeOldest()->Sender, "cornerbanner");
    EXPECT_FALSE(InstallNotes::TakeOldest());
    auto old = fresh;
    // Gives each note in the saved text another time, up to the brace that closes it. Moving on by
    // 20 passes the name just found, or the search would find it again and never end.
    for (size_t at = 0; (at = old.find("_generateTime\":", at)) != old.npos; at += 20)
        old.replace(at, old.find('}', at) - at, "_generateTime\":-8584975396854775808");
    // Notes that are too old, a file that isn't JSON and an empty file all count as no note.
    for (auto& text : {old, std::string("no JSON"), std::string()}) {
        ReplaceFile(file, text);
        EXPECT_FALSE(InstallNotes::TakeOldest()) << text;
    }
    Apps::thisApp = own;
    std::filesystem::remove(file);
}

TEST(PromotionRecords, ThisInstallationsNumberChoosesAPicture) {
    // The results agree with adding offset and percent, dropping the whole part and walking
    // through the weights. 0.25 + 0.5 = 0.75 falls in the second half, but 0.75 + 0.5 leaves 0.25,
    // in the first. Exactly 0.5 still belongs to the entry before, and a weight of 0 is passed
    // over. A negative weight counts for nothing, two thousand millions twice must not overflow,
    // and an empty list gives -1.
    struct {
        std::vector<int> weights;
        double offset, percent;
        int entry;
    } const cases[] = {{{1, 1}, 0.25, 0.5, 1},
                       {{1, 1}, 0.75, 0.5, 0},
                       {{1, 0, 1}, 0, 0.5, 0},
                       {{1, 0, 1}, 0, 0.6, 2},
                       {{50, 30, 20}, 0.1, 0.6, 1},
                       {{0, 0}, 0.3, 0.3, 0},
                       {{-5, 2000000000, 2000000000}, 0, 0.9, 2},
                       {{}, 0, 0, -1}};
    for (auto& c : cases) {
        ABTextureAssetDynamicProperty pictures{.Key = "game_icon", .Offset = c.offset};
        for (int weight : c.weights) pictures.Values.push_back({weight, "a"});
        EXPECT_EQ(pictures.GetEntry(c.percent), c.entry) << c.offset << " " << c.percent;
    }
    // No offset is given here and the number is 0.2 for all five, so the difference can only come
    // from the keys.
    std::set<int> chosen;
    for (auto* test : {"game_icon", "game_banner", "corner_icon", "is_free", "horizontal_banner_icon"})
        chosen.insert(ABTextureAssetDynamicProperty{.Key = test, .Values = {{1, "a"}, {1, "b"}}}.GetEntry(0.2));
    EXPECT_EQ(chosen.size(), 2u) << "one installation doesn't get the first value of every test";
    auto game = ParseJson<GameInfo>(R"({"ABBooleanOptions": [{"Key": "a", "Values": [{"Value": true}]}],
        "ABStringOptions": [{"Key": "a", "Values": [{"Value": "tried"}]}, {"Key": "b", "Values": [{"Value": "tried"}]}],
        "StringOptions": [{"Key": "b", "Value": "fixed"}], "AssetOptions": [{"Key": "a", "Value": "map/farm"}]})");
    EXPECT_TRUE(game.IsTrue("a"));
    // "a" has only a value on trial and gives "tried". "b" has both kinds, and the fixed one wins.
    // "c" is unknown and adds nothing. The picture "a" is looked up apart from the text "a".
    EXPECT_EQ(game.Text("a") + game.Text("b") + game.Text("c") + game.Picture("a"), "triedfixedmap/farm");
    double number = OrvellaUtils::ABIdentifier();
    EXPECT_TRUE(number >= 0 && number < 1);
    // The number must stay the same, or an installation would change its pictures from one look to
    // the next.
    EXPECT_EQ(OrvellaUtils::ABIdentifier(), number);
}

TEST(PromotionRecords, ALinkTellsWhereItWasShown) {
    InstallTrackEntry entry{
        "toy.town", "promotionscreen.header", {{"promotionscreen.header", "game_banner", "b~?>", 1, true}}};
    auto code = entry.Encode();
    EXPECT_EQ(code.substr(0, 20), "eyJTZW5kZXJBcHAiOiJ0");
    // The code is also sent through a replacer without entries, as links are, and must still be
    // readable after that.
    for (auto& text : {code, SimpleVarReplacer().Replace(code)}) {
        auto read = InstallTrackEntry::Decode(text);
        ASSERT_TRUE(read);
        EXPECT_EQ(ToJson(*read), ToJson(entry));
    }
    // Such texts can arrive in place of a code: nothing, another campaign's words, a code cut
    // short, or letters that hold no record. They give an empty result, not an exception.
    for (auto* other : {"", "utm_source=store&utm_medium=organic", "eyJ", "????", "AAAA"})
        EXPECT_FALSE(InstallTrackEntry::Decode(other));

    SimpleVarReplacer replacer;
    for (auto [name, value] : {std::pair("A", "{B}{A}"), {"B", "b"}, {"A", "<{B}{A}>"}}) replacer.AddEntry(name, value);
    // The second entry for A takes the place of the first. Its {B} is filled in, but its own {A}
    // stays as it is, so a value that names itself can't go round for ever. {a} is another name
    // than {A} and remains too.
    EXPECT_EQ(replacer.Replace("{A}-{B}-{a}"), "<b{A}>-b-{a}");
}

}  // namespace
