/*
 * Plays clips through reusable controllers, kept in one pool for each clip instance. Play, Get and
 * AllocForCustomUse take a controller from GetFreeController, set it up and, for a sound with a
 * place, hang it on its source with PlaceAt; of these three only Play also starts it. The calls
 * for drops, food and gifts look up a clip and a volume in a table and end in the same Play.
 * HandleStart times the room's change event by what is left of the jingle.
 */
#include "core/game/sound_manager.h"

#include "core/basics/jingle.h"
#include "core/game/game_manager.h"
#include "core/game/room_camera.h"
#include "engine/math/random.h"

DESCRIBE(KTSoundManager::DropData, type, clip, volume);
DESCRIBE(KTSoundManager::SoundData, name, audio, volume);
DESCRIBE(KTSoundManager, thisIsLumvik, dropSounds, consumingSounds, giftSounds).NotSaved();

static constexpr float kReach = 30, kReachOfKept = 25;  // units from which sounds can't be heard

// ---- the pools

List<Ref<KTAudioController>>& KTSoundManager::Pool(const AudioClip* clip) {
    // The first request for a clip creates its empty pool here. The clip must not be null.
    auto& pool = controllers[clip->InstanceID()];
    // A controller hangs below its source and is destroyed with it, which leaves a null entry.
    // Callers use the entries without a check, so these must go first.
    std::erase(pool, nullptr);
    return pool;
}

// Reuses the first free controller, or adds a new one when all are busy. The reference is to the
// controller itself, not to its entry in the list, so it stays valid when the pool grows.
KTAudioController& KTSoundManager::GetFreeController(const Ref<AudioClip>& clip) {
    auto& pool = Pool(clip);
    for (auto& controller : pool) {
        if (controller->IsFree()) {
            // An earlier use may have left a fade or another pitch behind. Play and Get set loop
            // and volume themselves.
            controller->EndFade();
            controller->SetPitch(1);
            return *controller;
        }
    }
    auto* object = GameObject::Create("sound_" + clip->name, KTGameManager::Instance()->transform);
    auto* source = object->Add<AudioSource>();
    source->clip = clip;
    // Controllers move along with their sources. With a Doppler effect, that movement would bend
    // the pitch.
    source->dopplerLevel = 0;
    return *pool.emplace_back(object->Add<KTAudioController>());
}

// Puts the controller on the source, but at the listener's depth, so that only the distance in the plane counts.
void KTSoundManager::PlaceAt(KTAudioController& controller, Transform* source, float maxDistance, float distance) {
    controller.SetIs3D(true);
    controller.SetMaxDistance(maxDistance);
    constexpr int kLinear = 2;
    controller.SetRolloff(kLinear);
    controller.transform->SetParent(source);
    // The order counts: zero puts the controller on the source, then the next step replaces only
    // its depth. The other way round, the zero would undo the depth. Without a listener it keeps
    // the depth of the source.
    controller.transform->SetLocalPosition({});
    if (Listener()) controller.SetWorldPositionZ(listener->transform->Position().z);
    controller.SetDistance(distance);
}

Ref<KTAudioController> KTSoundManager::Play(Ref<AudioClip> clip, float volume, const SoundOptions& options) {
    if (!clip) return nullptr;
    auto& controller = GetFreeController(clip);
    // A reused controller may still hang below the source of its last sound and would be destroyed
    // together with it.
    controller.SetParent(KTGameManager::Instance()->transform);
    controller.SetIs3D(options.is3D);
    if (options.is3D && options.source) {
        PlaceAt(controller, options.source, kReach, options.distance);
        controller.SetSpread(0.25f);
    }
    controller.SetLoop(options.isLoop);
    controller.SetVolume(volume);
    if (options.fadeIn == options.fadeOut)
        controller.Play(options.delay);
    else if (options.fadeIn)
        controller.FadeIn();
    else
        controller.FadeOut();
    return &controller;
}

Ref<KTAudioController> KTSoundManager::Get(Ref<AudioClip> clip, float volume, const SoundOptions& options) {
    if (!clip) return nullptr;
    auto& controller = GetFreeController(clip);
    controller.SetParent(KTGameManager::Instance()->transform);
    // Without a source nothing is placed, and the controller stays directly below the game
    // manager.
    if (options.is3D && options.source) PlaceAt(controller, options.source, kReachOfKept, options.distance);
    controller.SetLoop(options.isLoop);
    controller.SetVolume(volume);
    return &controller;
}

Ref<KTAudioController> KTSoundManager::GetAt(Vector2 position, Ref<AudioClip> clip, float volume) {
    // Get places a sound only when it has a source, so the game manager's transform stands in for
    // one. As the parent it also keeps the controller independent of the thing that made the
    // sound.
    auto controller = Get(clip, volume, KTGameManager::Instance()->transform);
    if (controller) controller->SetWorldPosition(position);
    return controller;
}

Ref<KTAudioController> KTSoundManager::AllocForCustomUse(Ref<AudioClip> clip, bool lockController, bool is3D,
                                                         Transform* target) {
    if (!clip) return nullptr;
    auto& controller = GetFreeController(clip);
    // Once it is out of the list, GetFreeController can't find it again, even when it is free. The
    // two functions for IDs below don't see it any more either.
    if (lockController) std::erase(Pool(clip), &controller);
    if (is3D) PlaceAt(controller, target, kReachOfKept);
    return &controller;
}

// The first controller in the clip's pool with this ID decides. A null clip or an unknown ID gives
// false.
bool KTSoundManager::IsControllerWithIDPlaying(const AudioClip* clip, int ID) {
    if (clip)
        for (auto& controller : Pool(clip))
            if (controller->PlayID() == ID) return controller->IsPlaying();
    return false;
}

// Unlike the question above, this goes on after a match and stops each playing controller that has
// the ID.
void KTSoundManager::StopControllerWithIDPlaying(const AudioClip* clip, int ID) {
    if (clip)
        for (auto& controller : Pool(clip))
            if (controller->PlayID() == ID && controller->IsPlaying()) controller->Stop();
}

// ---- the tables

const KTSoundManager::DropData* KTSoundManager::GetDropData(GeneralDropSoundClipsType type) const {
    // The first entry of a type wins. The pointer leads into dropSounds, so it holds only until
    // that list changes.
    for (auto& data : dropSounds)
        if (data.type == type) return &data;
    return nullptr;
}

// Entries that share a name are variants: with three of them, each call picks one of the three.
// The result points into sounds, which must outlive it. It is null when no entry has the name.
const KTSoundManager::SoundData* KTSoundManager::GetFoodSoundData(const List<SoundData>& sounds,
                                                                  std::string_view name) {
    List<const SoundData*> named;
    for (auto& sound : sounds)
        if (sound.name == name) named.push_back(&sound);
    return named.empty() ? nullptr : named[Random::Index(int(named.size()))];
}

Ref<KTAudioController> KTSoundManager::Play(GeneralDropSoundClipsType type, float volume, const SoundOptions& options) {
    auto* data = GetDropData(type);
    // Zero is not negative, so it is passed on as silence and doesn't fall back to the table.
    return data ? Play(data->clip, volume < 0 ? data->volume : volume, options) : nullptr;
}

Ref<KTAudioController> KTSoundManager::Play(GeneralConsumingSound type, float volume, const SoundOptions& options) {
    // The kind is matched by text: an entry is found only if its name equals what NameOf returns
    // for the value.
    auto* data = GetFoodSoundData(consumingSounds, NameOf(type));
    return data ? Play(data->audio, volume < 0 ? data->volume : volume, options) : nullptr;
}

void KTSoundManager::PlayGiftSound(std::string_view name) {
    // Only the first entry with the name is played, without a random choice. An unknown name plays
    // nothing.
    for (auto& sound : giftSounds) {
        if (sound.name != name) continue;
        Play(sound.audio, sound.volume);
        return;
    }
}

// ---- hooks

Ref<AudioListener> KTSoundManager::Listener() {
    // The listener is kept after the first search and looked for again only when the reference is
    // null.
    if (!listener) listener = GameObject::FindAny<AudioListener>(Inactive::Include);
    return listener;
}

void KTSoundManager::HandleAwake() {
    lockZToCamera.clear();
    controllers.clear();
    ManagerSingleton::HandleAwake();
}

// Plays the jingle. The room's music begins when the jingle ends.
void KTSoundManager::HandleStart() {
    bool hasStarted = Jingle::HasStarted();
    float secondsPlayed = Jingle::SecondsSinceStart();
    auto camera = RoomCamera::Instance();
    // Leaving here also leaves out the timer, so PlayMainSound isn't called later.
    if (!camera || !KTGeneralGameManager::Instance()->IsStartRoom(camera->CurrentRoom()) || !thisIsLumvik) return;
    float left = thisIsLumvik->Length() - secondsPlayed;
    // The object goes away when the jingle is over. The next call of Pool for this clip then drops
    // its null entry.
    if (!hasStarted) Destroy(Play(thisIsLumvik)->gameObject, left);
    // With a jingle of 5 seconds of which 2 have passed, left is 3 and the event comes after 2.9
    // seconds. If the jingle is already over, left is negative and the delay becomes 0.
    KTGameManager::Instance()->eventsDispatcher.AddTimedEvent({this, &Self::PlayMainSound}, std::max(left - 0.1f, 0.f));
}

void KTSoundManager::PlayMainSound() {
    // Timed events repeat until they are removed. Without this the room event would be sent again
    // and again.
    KTGameManager::Instance()->eventsDispatcher.RemoveTimedEvent({this, &Self::PlayMainSound});
    RoomCamera::Instance()->SendRoomChangedEvent();
}

void KTSoundManager::HandleLateUpdate() {
    // Destroyed controllers leave null entries, which the loop would use.
    std::erase(lockZToCamera, nullptr);
    for (auto& controller : lockZToCamera)
        controller->SetWorldPositionZ(KTCameraBounds::Instance()->WorldPosition3().z);
}
