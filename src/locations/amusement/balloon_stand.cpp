#include "behaviours/things/data_holder.h"
#include "core/game/audio_controller.h"
#include "core/objects/draggable.h"
#include "core/objects/spawners.h"

// The stand that gives out balloons.
namespace {

// The sounds of the stand.
class KTEVimble1SpawnerSounds : public KTBehaviour {
    COMPONENT(KTEVimble1SpawnerSounds, KTBehaviour)
    Ref<KTSpawnerBase> spawner;
    Ref<AudioClip> spawnSound;     // a thing was given out, and others are left
    Ref<AudioClip> addSound;       // a thing has come back
    Ref<AudioClip> haveItemSound;  // the stand was empty, and isn't any more
    Ref<AudioClip> emptySound;
    float volume = 1;
    bool is3D = false;
    float minDistance = 0.1f, maxDistance = 5;

    void WhenLoaded() override {
        if (!spawner) return;
        Listen(spawner->OnDraggableSpawned, &Self::HandleSpawned);
        Listen(spawner->OnDraggableAdded, &Self::HandleAdded);
        Listen(spawner->OnHaveItemsAgain, &Self::HandleHaveItems);
        Listen(spawner->OnRanOutOfItems, &Self::HandleEmpty);
    }

  private:
    void HandleSpawned() {
        if (spawner->AvailItemsCount() > 0) PlayClip(spawnSound);
    }

    void HandleAdded() { PlayClip(addSound); }
    void HandleHaveItems() { PlayClip(haveItemSound); }
    void HandleEmpty() { PlayClip(emptySound); }
    void PlayClip(const Ref<AudioClip>& clip) {
        auto controller = is3D ? spawner->PlaySoundHere(clip, volume) : PlaySound(clip, volume);
        if (!controller) return;
        controller->SetDistance(minDistance);
        controller->SetMaxDistance(maxDistance);
    }
};
DESCRIBE(KTEVimble1SpawnerSounds, spawner, spawnSound, addSound, haveItemSound, emptySound, volume, is3D, minDistance,
         maxDistance);

// Writes the picture of each new thing into the thing's data holder: a JPEG as text, with one letter for each byte.
class KTCVimble1SpawnerSpriteSaver : public KTBehaviour {
    COMPONENT(KTCVimble1SpawnerSpriteSaver, KTBehaviour)
    Ref<KTSpawnerBase> spawner;

    void Start() override {
        if (spawner) Listen(spawner->OnDraggableSpawned, &Self::Spawner_OnDraggableSpawned);
    }

  private:
    void Spawner_OnDraggableSpawned(KTDraggableObject* thing) { StartRoutine(SaveTexture(thing)); }
    Routine SaveTexture(Ref<KTDraggableObject> thing) {
        co_await FrameEnd();
        auto notes = thing ? thing->Within<KTEDataHolder>(Inactive::Include) : nullptr;
        auto picture = notes ? thing->Sprites()->MainSprite() : nullptr;
        if (!picture || !picture->GetSprite()) co_return;
        notes->strings.clear();
        for (uint8_t byte : picture->GetSprite()->texture->EncodeJpeg()) {
            if (byte >= 0x80) notes->strings += char(0xC0 | byte >> 6);  // UTF-8
            notes->strings += char(byte < 0x80 ? byte : 0x80 | (byte & 0x3F));
        }
    }
};
DESCRIBE(KTCVimble1SpawnerSpriteSaver, spawner).NotSaved();

}  // namespace
