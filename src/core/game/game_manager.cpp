#include "core/game/game_manager.h"

#include "core/basics/application_events.h"
#include "core/basics/directories.h"
#include "core/basics/in_front.h"
#include "core/basics/jingle.h"
#include "core/basics/named_events.h"
#include "core/basics/physics_layers.h"
#include "core/basics/saving.h"
#include "core/basics/surroundings.h"
#include "core/game/room_camera.h"
#include "core/game/rooms.h"
#include "core/game/save_manager.h"
#include "core/game/saved_references.h"
#include "core/game/sound_manager.h"
#include "engine/animate/tween.h"
#include "engine/audio/sound_clock.h"
#include "engine/device/device.h"
#include "engine/device/services.h"
#include "engine/device/touch.h"
#include "engine/draw/screen.h"
#include "engine/physics/physics.h"
#include "serialization/serialization_mappings.h"

// Gets Awake before all other components, because they use the managers in theirs.
DESCRIBE(KTGameManager, loadObject, GameName, managers, gameCamera, enableSharing, listenToFocusUnfocus)
    .Order(-1000)
    .NotSaved()
    .Ignores({"fullscreen"});
WITHOUT_EFFECT(EventProcessor, IncrementRenderQueue, KTCDebugLogDisplayer, KTEBuyCar, Matrix);
METHODS(KTGameManager, ApplicationPause, ApplicationUnpause, ResetGame);
EVENTS(KTGameManager, focused, unfocused, onBeforeReset, onFoundPath);
DESCRIBE(IManager);

namespace {
std::filesystem::path sharedFolder;
const AtReset forgetFolder([] { sharedFolder.clear(); });
}  // namespace

const std::filesystem::path& KTGameManager::SharedFolder() { return sharedFolder; }

bool KTGameManager::GameStarted() {
    auto* game = Instance().get();
    return game && game->gameStarted;
}

bool KTGameManager::IsLowEndDevice() {
    bool small = Device::MemorySizeMB() <= 1549;
    if (small) LogInfo("##### This is a low end device!!!");
    return small;
}

// ---- the managers

void KTGameManager::CallManagers(const char* hook, void (IManager::*call)()) {
    for (auto& manager : managers)
        if (manager) RunGuarded(manager, hook, [&] { (manager.get()->*call)(); });
}

// Sets which physics layers pass through each other.
static void ArrangeLayers() {
    using namespace PhysicsLayer;
    // Things stand in front of each other; they never push one another about.
    Physics2D::IgnoreLayerCollision(L_INTERACTIVE(), L_INTERACTIVE());
    // A surface of a thing, like a trampoline's cloth, rests on no other surface, because the thing would hang from it.
    Physics2D::IgnoreLayerCollision(L_SHELF(), L_FLOOR());
    Physics2D::IgnoreLayerCollision(L_SHELF(), L_SHELF());
}

void KTGameManager::Awake() {
    if (Apps::IsSibling()) GameName = Apps::thisApp;
    ApplicationEvents::Instance()->Pause.Add(100, {this, &Self::ApplicationPause});
    ApplicationEvents::Instance()->Unpause.Add(100, {this, &Self::ApplicationUnpause});
    SerializationMappings::Initialize();
    ArrangeLayers();
    if (loadObject) loadObject->SetActive(false);
    if (!gameCamera && KTCameraBounds::Instance()) gameCamera = KTCameraBounds::Instance()->GameCamera();
    KTIdentifier::AssignMissingIDs();
    Origin::MarkScene(GameName);
    DecideSharing();
    gameHash = uint32_t(Hash(GameName));
    for (auto& manager : managers) {
        if (!manager) LogError("Please reselect the manager in inspector tu update references!", this);
    }
    CallManagers("HandleAwake", &IManager::HandleAwake);
    ObtainedPathCallback();
}

void KTGameManager::DecideSharing() {
    if (ISurroundings::Any(&ISurroundings::IsSavingAllowed)) enableSharing = true;
    if (Preferences::GetInt("DisableSave") == 1) enableSharing = false;
    isDiskFull = !HasSpace();
    bool isLowEnd = IsLowEndDevice();
    if (isLowEnd) enableSharing = false;
    if (isLowEnd || isDiskFull) LogInfo("Low disk space, disabling sharing!");
}

bool KTGameManager::HasSpace() { return Device::FreeSpaceMB(Folders::Shared()) > 99; }

bool KTGameManager::MaySave() {
    isDiskFull = isDiskFull && !HasSpace();
    isFolderReadOnly = isFolderReadOnly && !FrameworkDirectories::CanWrite(sharedFolder);
    return enableSharing && !isFolderReadOnly && !isDiskFull;
}

void KTGameManager::ObtainedPathCallback() {
    bool isLocalPath = false;
    if (enableSharing)
        sharedFolder = FrameworkDirectories::GetSharingFolder(isLocalPath);
    else
        sharedFolder = FrameworkDirectories::LocalSharingPath();
    if (isLocalPath) enableSharing = false;
    isFolderReadOnly = enableSharing && !FrameworkDirectories::CanWrite(sharedFolder);
    onFoundPath(this);
    if (enableSharing) Saving::Instance()->SetupSharing();
}

void KTGameManager::Start() { StartRoutine(YStart()); }

Routine KTGameManager::YStart() {
    auto identifiers = KTIdentifier::GetIdentifierDictionary();
    RGameObject::AssignAllGameObjects(identifiers);
    RComponent::AssignAllComponents(identifiers);
    CallManagers("HandleStart", &IManager::HandleStart);
    if (enableSharing && gameCamera) gameCamera->ReadVisiblePictures();  // now, not only when the cover disappears
    if (!listenToFocusUnfocus) {
        IsPaused = gameStarted = true;  // it stays so, because nothing is saved here
        co_return;
    }
    // The town doesn't react to fingers yet, and the saved rooms aren't restored yet.
    if (enableSharing) ShowCoverNow();
    focused(this);
    loadingData = StartRoutine(LoadData());  // restores the saved rooms while the jingle sounds
}

void KTGameManager::Update() {
    // Children like to tap on the balloon, and would open what is behind it.
    if (loadObject && loadObject->ActiveInHierarchy()) Input::CancelAll();
    CallManagers("HandleUpdate", &IManager::HandleUpdate);
    eventsDispatcher.Run();
}

void KTGameManager::LateUpdate() { CallManagers("HandleLateUpdate", &IManager::HandleLateUpdate); }
void KTGameManager::OnDisable() { CallManagers("HandleDisable", &IManager::HandleDisable); }

// ---- pause, resume and reset

void KTGameManager::ShowCover() {
    if (!enableSharing || !loadObject) return;
    loadObject->SetActive(true);
    auto* cover = loadObject->transform;
    cover->SetParent(gameCamera->transform);  // the camera is about to go to another room
    cover->SetLocalPosition({0, cover->LocalPosition().y, cover->LocalPosition().z});
    auto renderer = loadObject->Get<Renderer>();
    if (!renderer) return;
    renderer->SetSortingLayer("L_DRAGGABLE");
    renderer->SetSortingOrder(kOnTop);
}

void KTGameManager::ShowCoverNow() {
    ShowCover();
    if (!gameCamera) return;
    gameCamera->Render();
    Screen::ShowNow();
}

void KTGameManager::ApplicationPause() {
    if (!listenToFocusUnfocus || loadingData || !gameStarted || IsPaused) return;
    unfocused(this);
    ShowCover();
    // An error must not prevent the pause, because then the game would never resume.
    RunGuarded(this, "leaving the room", [&] {
        auto* general = KTGeneralGameManager::Instance().get();
        if (!RoomCamera::Instance() || !general || general->rooms.empty()) return;
        RoomCamera::Instance()->GoToRoom(general->rooms[0], 0.5f);
        ShowCoverNow();
    });
    RunGuarded(this, "saving the town", [&] { Saving::Instance()->Save(); });
    IsPaused = true;
}

void KTGameManager::ApplicationUnpause() {
    if (!listenToFocusUnfocus || loadingData || !gameStarted || !IsPaused) return;
    Screen::ShowNow();  // the cover; the first frame takes long, and the window would be black until then
    focused(this);
    loadingData = StartRoutine(LoadData());
    IsPaused = false;
}

Routine KTGameManager::LoadData() {
    if (enableSharing) {
        ShowCover();
        co_await FrameEnd();  // so that the cover is seen
        co_await NextFrame();
        co_await NextFrame();
    }
    bool isStart = !gameStarted;
    gameStarted = true;
    if (enableSharing) RunGuarded(this, "restoring the town", [&] { Saving::Instance()->Load(); });
    constexpr float kOfJingle = 2.6f;  // seconds of the jingle to play before the town begins
    auto mayBegin = [] { return Jingle::SecondsSinceStart() >= kOfJingle; };
    if (enableSharing && isStart && CanBeHeard() && !mayBegin()) {
        Time::SetStopped(true);  // nothing may happen while the cover hides the town
        co_await Until(mayBegin);
        Time::SetStopped(false);
    }
    if (RoomCamera::Instance()) RoomCamera::Instance()->SendRoomChangedEvent();
    if (enableSharing && isStart) {
        // In the first steps of physics, all things find out what they touch and lie on. Without the cover, a child
        // would see half a second in which nothing moves.
        for (int frame = 0; frame < 4; ++frame) co_await NextFrame();
    }
    if (enableSharing) co_await FrameEnd();  // then the room's buttons are there, too
    Input::CancelAll();                      // the last frame has taken long
    if (loadObject) loadObject->SetActive(false);
}

void KTGameManager::ResetGame() {
    onBeforeReset(this);
    ShowCoverNow();
    Tween::StopAll();
    ISurroundings::Tell(&ISurroundings::LogReset);
    if (auto sounds = KTSoundManager::Instance()) {
        sounds->PlayGiftSound("Reset");
        Jingle::Start(sounds->thisIsLumvik);
    }
    Saving::Instance()->DeleteAllSavesOfGames();
    if (auto* progress = KTSaveManager::Instance().get()) {
        progress->roomInformations.lastRoom.clear();
        progress->Save();
    }
    Scene::Load(gameObject->GetScene()->name);
}

void KTGameManager::Reset() {
    if (Instance()) Instance()->ResetGame();
}
