#include "core/game/rooms.h"

#include <nlohmann/json.hpp>

#include "core/basics/saving.h"
#include "core/game/game_manager.h"
#include "core/game/room_camera.h"
#include "core/game/runtime_sprites.h"
#include "engine/scene/content.h"

DESCRIBE(KTRoom::BackgroundAudioInterpolation::AudioInterpolateData, clip, start, end);
DESCRIBE(KTRoom::BackgroundAudioInterpolation, volumeMultiplier, soundData);
DESCRIBE(KTRoom, RoomTag, PreviousRoom, SaveHierarchy, backgroundAudioInterpolation).NotSaved();
METHODS(KTRoom, UpdateBackgroundMusic);
METHOD_AS(KTRoom, Mute, [](KTRoom& room, bool mute) { room.SetMute(mute); });

// For one clip in the whole room, content may write only the clip's name.
static bool ReadMusic(KTRoom::BackgroundAudioInterpolation& music, const nlohmann::ordered_json& json) {
    if (!json.is_string()) return false;
    auto& clips = music.soundData;
    clips.assign(1, {});
    return Content::Read(clips[0].clip, json);
}
static const Content::ShortForm musicForm(ReadMusic);

namespace {

List<KTRoom*> enabledRooms;

void PlayMusic(AudioSource& source, const Ref<AudioClip>& clip, float volume) {
    if (source.clip != clip) source.Stop();
    source.clip = clip;
    source.volume = volume;
    if (!source.IsPlaying()) source.Play();
}

}  // namespace

const List<KTRoom*>& KTRoom::rooms() { return enabledRooms; }

List<KTRoom*> KTRoom::All() {
    auto all = enabledRooms;
    for (auto* room : GameObject::FindAll<KTRoom>(Inactive::Include, Scene::Active()))
        if (std::ranges::find(enabledRooms, room) == enabledRooms.end()) all.push_back(room);
    return all;
}

// ---- music

void KTRoom::BackgroundAudioInterpolation::UpdateSounds(AudioSource& firstSource, AudioSource& secondSource,
                                                        float position) const {
    position = Clamp01(position);
    // The music at this place, and the music into which it fades. Music without a clip is silence.
    const AudioInterpolateData* music = soundData.size() == 1 ? &soundData[0] : nullptr;
    const AudioInterpolateData* nextMusic = nullptr;
    for (size_t i = 0; i < soundData.size() && !music; ++i) {
        if (soundData[i].IsInRange(position) == 0) {
            music = &soundData[i];
        } else if (i + 1 < soundData.size() && soundData[i].end < position && position < soundData[i + 1].start) {
            music = &soundData[i];
            nextMusic = &soundData[i + 1];
        }
    }
    if (!music) return;

    // A clip stays on the source that plays it, so that it never starts again while it can be heard.
    Ref<AudioClip> clip = music->clip, nextClip = nextMusic ? nextMusic->clip : nullptr;
    bool isSwapped = (clip && clip == secondSource.clip) || (nextClip && nextClip == firstSource.clip);
    float fade = nextMusic ? (position - music->end) / (nextMusic->start - music->end) : 0;
    PlayMusic(isSwapped ? secondSource : firstSource, clip, (1 - fade) * volumeMultiplier);
    PlayMusic(isSwapped ? firstSource : secondSource, nextClip, fade * volumeMultiplier);
}

void KTRoom::UpdateBackgroundMusic(float percent) {
    backgroundAudioInterpolation.UpdateSounds(*sourceOne, *sourceTwo, percent);
}

bool KTRoom::Mute() const { return sourceOne->mute && sourceTwo->mute; }
void KTRoom::SetMute(bool mute) { sourceOne->mute = sourceTwo->mute = mute; }

// ---- entering and leaving

const std::string& KTRoom::Name() const { return RoomTag.RoomName.empty() ? gameObject->name : RoomTag.RoomName; }

void KTRoom::Awake() {
    RoomTag.RoomName = Name();
    if (auto* entry = KTGeneralGameManager::Instance()->ReturnReferencedRoom(RoomTag)) {
        entry->room = this;
        if (entry->isPlacedAutomatically) {
            constexpr float kUsualWidth = 24;  // of a room that has no wall yet
            auto wall = Within<SpriteRenderer>();
            Bounds bounds = wall ? wall->GetBounds() : Bounds();
            if (bounds.Size().x == 0) bounds = {transform->Position(), {kUsualWidth / 2, 0, 0}};
            entry->leftLimit = bounds.Min().x;
            entry->rightLimit = bounds.Max().x;
        }
    } else {
        LogError(Describe() + ": the table of rooms has no room \"" + RoomTag.RoomName + "\"");
    }
    RoomTag.room = this;
    for (auto* source : {&sourceOne, &sourceTwo}) {
        *source = gameObject->Add<AudioSource>();
        (*source)->loop = true;
        (*source)->playOnAwake = false;
    }
    FindPictures();
    Listen(RoomCamera::Instance()->onRoomChanged, &Self::RoomChanged);
    Listen(RoomCamera::Instance()->onCameraMoved, &Self::CameraMoved);
    Listen(Saving::Instance()->onBeforeSave, &Self::LoadPictures);  // otherwise the save would miss the pictures
    Listen(Saving::Instance()->onAfterLoad, &Self::FindPictures);
}

void KTRoom::OnEnable() { enabledRooms.push_back(this); }
void KTRoom::OnDisable() { std::erase(enabledRooms, this); }
void KTRoom::Start() { CameraMoved(KTGameManager::Instance()->gameCamera->transform->Position().x); }

bool KTRoom::IsInThisRoom(const RoomInformations* room) const {
    auto shown = RoomCamera::Instance()->CurrentRoom();
    return shown && (room ? room : shown)->RoomName == RoomTag.RoomName;
}

void KTRoom::CameraMoved(float x) {
    if (!KTGameManager::GameStarted() || !IsInThisRoom()) return;
    auto room = RoomCamera::Instance()->CurrentRoom();
    UpdateBackgroundMusic(InverseLerp(room->leftLimit, room->rightLimit, x));
}

// Finds the room's resources again, because a load creates new ones.
void KTRoom::FindPictures() {
    LoadPictures();
    resources.clear();
    for (auto* resource : GameObject::FindAll<RuntimeResourceBase>(Inactive::Include))  // few in all of the town
        if (resource->transform->IsWithin(transform)) resources.push_back(resource);
    dynamicAtlass = nullptr;
}

DynamicAtlass& KTRoom::Atlass() {
    if (!dynamicAtlass) {
        List<Ref<SpriteRenderer>> renderers;
        for (auto* sprite : gameObject->AllWithin<RuntimeSprite>(Inactive::Include))
            renderers.push_back(sprite->GetSpriteRenderer());
        dynamicAtlass = std::make_shared<DynamicAtlass>(renderers);
    }
    return *dynamicAtlass;
}

void KTRoom::LoadPictures() {
    for (auto& resource : resources)
        if (resource) resource->Load();
    if (dynamicAtlass) dynamicAtlass->Load();
}

void KTRoom::TellShown(bool shown) {
    for (Ref<KTBehaviour> script : gameObject->AllWithin<KTBehaviour>())
        if (script) RunGuarded(script, "OnRoomShownOrHidden", [&] { script->OnRoomShownOrHidden(shown); });
}

// Which sounds fall silent when the player leaves a room?
// - The room's music. Its volume is set here.
// - Sounds that come from a place, as those of PlaySoundHere, KeepSound and LoopSound: the next room is further away
//   (KTGeneralGameManager::PlaceRooms) than they reach (KTSoundManager::PlaceAt).
// Both go on unheard, and are heard again when the player comes back. Other sounds, as those of PlaySound, are heard in
// all rooms until they end. A script that repeats such a sound must stop it itself.
void KTRoom::RoomChanged(RoomInformations* room) {
    if (!KTGameManager::GameStarted()) return;
    bool wasShown = isShown;
    isShown = IsInThisRoom(room);
    if (isShown != wasShown) TellShown(isShown);
    if (IsInThisRoom(room)) {
        CameraMoved(KTGameManager::Instance()->gameCamera->transform->Position().x);
        LoadPictures();
    } else {
        sourceOne->volume = sourceTwo->volume = 0;  // the clips continue silently
        for (auto& resource : resources)
            if (resource) resource->Unload();
        Atlass().Unload();
    }
}
