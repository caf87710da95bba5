/*
 * Lets a tester change a running town by hand: its hearts and presents, the place of its pets, its
 * installed packs. Each panel is a script of its own; they share no fields and reach the game
 * through its managers or by searching the scene. The methods listed under METHODS are the entry
 * points, and Rewards and Packs show the outcome in their text labels. PetCaller and Packs fill a
 * dropdown when enabled and get the choice back as an index, so the options and the list behind
 * them have to keep one order.
 */
#include "behaviours/machines/photo.h"
#include "behaviours/pets/pet.h"
#include "behaviours/town/heart.h"
#include "core/game/rooms.h"
#include "core/game/save_manager.h"
#include "core/objects/camera_manager.h"
#include "core/script.h"
#include "engine/device/device.h"
#include "engine/device/touch.h"
#include "engine/device/web_hosts.h"
#include "engine/draw/screen.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/input_field.h"
#include "engine/ui/text.h"
#include "shell/extension_packs.h"
#include "shell/parental_gate.h"
#include "ui/daily_reward.h"
#include "ui/gifts.h"

// What ./play --tools adds to the town for those who test it.
namespace {

// The bar with the testers' tools: at most one of its pages is open. F12 saves a picture of the screen.
class TesterTools : public KTBehaviour {
    COMPONENT(TesterTools, KTBehaviour)
    List<Ref<GameObject>> pages;

    void Start() override { Open(0); }
    void Update() override {
        if (!Input::KeyPressed("F12")) return;
        auto folder = Folders::Data() / "pictures";
        std::filesystem::create_directories(folder);
        auto file = folder / (std::to_string(Time::FrameCount()) + ".png");
        if (!Screen::Save(file)) LogError("can't save " + file.string());
    }

    // Pages are counted from 1 here and from 0 in the list: Open(2) shows pages[1]. Open(0) passes
    // -1, which fits no page, so Start uses it to close them all.
    void Open(int page) { ShowOnly(pages, page - 1); }
};
DESCRIBE(TesterTools, pages).NotSaved();
METHODS(TesterTools, Open);

// Other content may have a canvas with panels for testers. This town's panels are in the template tools/Bar, so the
// other canvas removes itself, as in the towns that children get.
class AutoTest : public KTBehaviour {
    COMPONENT(AutoTest, KTBehaviour)
    void Awake() override { Destroy(gameObject); }
};
DESCRIBE(AutoTest).NotSaved().NotInContent("tools/Bar takes its place");
WITHOUT_EFFECT(AutoTest_Equipment, AutoTest_Equipment2, AutoTest_Wearables, AutoTest_Wearables2, AutoTest_Pets,
               AutoTest_Gifts, AutoTest_Hearts, AutoTest_Extensions);

// Gives hearts and presents to the tester.
class Rewards : public KTBehaviour {
    COMPONENT(Rewards, KTBehaviour)
    Ref<Text> hearts, day;
    Ref<InputField> giftsNamePrefix;  // whatever has this text in its name becomes a present, too; "": none

    void OnEnable() override {
        Refresh();
        Listen(KTSaveManager::Instance()->commonData.OnHeartsChaged, &Self::Show);
        Listen(KTSaveManager::Instance()->dailyGifts.OnNewDay, &Self::Show);
    }

    void OnDisable() override {
        Unlisten(KTSaveManager::Instance()->commonData.OnHeartsChaged, &Self::Show);
        Unlisten(KTSaveManager::Instance()->dailyGifts.OnNewDay, &Self::Show);
    }

    void AddHearts(int more) {
        auto& progress = *KTSaveManager::Instance();
        // Never takes more hearts than there are: with 30 hearts, -50 becomes max(-50, -30) = -30
        // and leaves 0.
        progress.AddHearts(std::max(more, -progress.commonData.Hearts()));
        Show();
    }

    void NewDay() {
        KTSaveManager::Instance()->dailyGifts.lastYearDay = 0;
        Refresh();
        for (auto* reward : GameObject::FindAll<KTDayReward>()) reward->BeginDailyGift();
    }

    void NewWeek() {
        KTSaveManager::Instance()->dailyGifts.currentWeekDay = 0;
        TakeBack<KTDayGiftItem>();
        Refresh();
    }

    void ShowHearts(bool on) {
        for (auto* heart : GameObject::FindAll<KTEHeart>(Inactive::Include)) {
            // Switches off the picture and the collider but not the object, so the heart's other
            // components go on. Either part may be missing.
            if (auto picture = heart->Get<SpriteRenderer>()) picture->SetEnabled(on);
            if (auto area = heart->Get<BoxCollider2D>()) area->SetEnabled(on);
        }
    }

    void ShowGifts(bool on) {
        // The search includes inactive gifts, or those hidden by ShowGifts(false) couldn't be
        // found to show them again.
        for (auto* gift : GameObject::FindAll<KTGiftItem>(Inactive::Include)) gift->SetActive(on);
    }

    void ResetGifts() { TakeBack<KTGiftItem>(); }

  private:
    // Turns what was won into presents again, and also what giftsNamePrefix finds.
    template <class T>
    void TakeBack() {
        // Read before the loop and deleted after it: the loop decides by these ids. Once they are
        // gone, a second call turns back only what the prefix finds, until something is won again.
        auto won = Preferences::GetString(T::PREFS_KEY);
        auto prefix = giftsNamePrefix ? giftsNamePrefix->GetText() : "";
        Ref<GameObject> effect;
        // New presents borrow the particle effect of the first existing one that has any; if there
        // is none, effect stays null.
        for (auto* other : GameObject::FindAll<T>(Inactive::Include))
            if (!effect) effect = other->particleSystemPrefab;
        for (auto* thing : GameObject::FindAll<Transform>(Inactive::Include, Scene::Active())) {
            bool isNamed = !prefix.empty() && NameContains(thing, prefix);
            bool wasWon = thing->Get<KTIdentifier>() && won.find(Gifts::IdOf(thing)) != won.npos;
            if (!(isNamed || wasWon) || thing->Get<T>()) continue;
            auto* gift = thing->gameObject->Add<T>();
            if (auto room = thing->Above<KTRoom>()) gift->RoomTag = room->RoomTag;
            gift->particleSystemPrefab = effect;
        }
        Preferences::Delete(T::PREFS_KEY);
    }

    // The events in OnEnable call Show rather than this, so a notification updates the labels
    // without writing a save.
    void Refresh() {
        KTSaveManager::Instance()->Save();
        Show();
    }

    void Show() {
        auto save = KTSaveManager::Instance();
        hearts->SetText(std::to_string(save->commonData.Hearts()) + " hearts");
        day->SetText("day " + std::to_string(save->dailyGifts.currentWeekDay + 1));
    }
};
DESCRIBE(Rewards, hearts, day, giftsNamePrefix).NotSaved();
METHODS(Rewards, AddHearts, NewDay, NewWeek, ShowHearts, ShowGifts, ResetGifts);

// Brings the pet that is chosen into the middle of the view.
class PetCaller : public KTBehaviour {
    COMPONENT(PetCaller, KTBehaviour)
    Ref<Dropdown> names;

    void OnEnable() override {
        pets.clear();
        for (auto* pet : GameObject::FindAll<KTEPetController>(Inactive::Include)) pets.push_back(pet);
        // Call gets the index of an option, so pets has to be in its final order before the
        // options are made from it.
        std::sort(pets.begin(), pets.end(), [](auto& a, auto& b) { return a->GetName() < b->GetName(); });
        List<OptionData> options;
        for (auto& pet : pets) options.push_back({pet->GetName(), Picture(*pet)});
        names->SetOptions(options);
    }

    void Call(int number) {
        // A negative number becomes a huge size_t, so this one comparison rejects both ends of the
        // range.
        auto pet = size_t(number) < pets.size() ? pets[number] : nullptr;
        auto thing = GetFrom<KTDraggableObject>(pet);
        if (!thing) return;
        thing->SetActive(true);
        // The socket is found through the pet's parent, so this has to come before SetParent.
        if (auto socket = GetFrom<KTSocket>(thing->transform->Parent())) socket->Discard(thing);
        auto currentRoom = KTCameraManager::Instance()->CurrentRoom();
        // Without a current room, or a hierarchy in it, the pet goes to the top level of the
        // scene.
        auto parentOfThings = currentRoom && currentRoom->room ? currentRoom->room->SaveHierarchy : nullptr;
        thing->transform->SetParent(parentOfThings ? parentOfThings->transform : nullptr);
        // Set after the new parent, so that the change of parent can't move the pet away; the drop
        // then begins from here.
        thing->SetWorldPosition(KTCameraManager::Instance()->CameraTransform()->Position());
        thing->BeginDrop();
    }

  private:
    static Ref<Sprite> Picture(const KTEPetController& pet) {
        constexpr int kSize = 100;
        // The pet is switched on for the photo and then gets back its own flag, so filling the
        // list leaves hidden pets hidden.
        bool isThere = pet.gameObject->ActiveSelf();
        pet.gameObject->SetActive(true);
        auto photo = KTEPhotograf::TakePhotograf(kSize, kSize, pet.gameObject);
        pet.gameObject->SetActive(isThere);
        return Sprite::Create(photo, {0, 0, kSize, kSize});
    }

    List<Ref<KTEPetController>> pets;
};
DESCRIBE(PetCaller, names).NotSaved();
METHODS(PetCaller, Call);

// Fetches, opens and deletes further towns.
class Packs : public KTBehaviour {
    COMPONENT(Packs, KTBehaviour)
    Ref<Dropdown> names, places;
    Ref<Text> state;
    std::string link;  // a host for tests, if the town has none

    void OnEnable() override {
        manager = GameObject::FindAny<AssetContentManager>();
        // Without a manager Chosen() gives null, which keeps Refresh, Fetch, Load and Delete from
        // using it.
        if (!manager) {
            names->SetOptions({});
            Refresh();
            return;
        }
        // A link that the manager already has wins. Otherwise the panel's link is used, and the
        // text after its two slashes becomes the only host.
        if (manager->link.empty() && !link.empty()) {
            manager->link = link;
            manager->hosts = {link.substr(link.find("//") + 2)};
        }
        List<OptionData> options;
        for (auto& pack : manager->gamesData) options.push_back({pack.name, pack.sprite});
        names->SetOptions(options);
        Listen(manager->OnDownloading, &Self::HandleProgress);
        Listen(manager->OnDownloaded, &Self::HandleDownloaded);
        places->SetValue(int(manager->m_path));
        Refresh();
    }

    void Refresh() {
        if (!Chosen())
            state->SetText("no packs");
        else
            state->SetText(manager->IsInstalled(Chosen()->id) ? "installed" : "not here");
    }

    void ChangeDownloadPath(int place) {
        manager->m_path = AssetContentManager::PathType(place);
        Refresh();
    }

    // Grown-ups are asked first, as before every question to a host.
    void Fetch() {
        if (!Chosen()) return;
        // Without permission the question below comes first. Its answer grants permission and
        // calls Fetch again, which reads the choice anew and then takes this branch.
        if (WebHosts::IsAllowed()) {
            HandleProgress(0);
            manager->DownloadGame(Chosen()->id);
            return;
        }
        AskGrownUps()->OnAnswered.Add(this, [this] {
            WebHosts::Allow(true);
            Fetch();
        });
    }

    void Load() {
        if (Chosen() && !manager->LoadGame(Chosen()->id)) Refresh();
    }

    void Delete() {
        if (Chosen() && Chosen()->id != manager->defaultGameId) manager->DeleteGame(Chosen()->id);
        Refresh();
    }

  private:
    const AssetContentManager::GamesData* Chosen() const {
        // A value of -1 turns into a huge index and so into null. The result points into
        // gamesData, so use it at once and don't keep it.
        auto number = size_t(names->Value());
        return manager && number < manager->gamesData.size() ? &manager->gamesData[number] : nullptr;
    }

    void HandleProgress(float part) {
        auto name = Chosen() ? Chosen()->name : "";
        state->SetText("Downloading:\n" + name + " " + std::to_string(std::lrint(part * 100)) + "%");
    }

    void HandleDownloaded(AssetContentManager::DownloadMessage message) {
        state->SetText(std::string(NameOf(message)));
    }

    Ref<AssetContentManager> manager;
};
DESCRIBE(Packs, names, places, state, link).NotSaved();
METHODS(Packs, Refresh, ChangeDownloadPath, Fetch, Load, Delete);

}  // namespace
