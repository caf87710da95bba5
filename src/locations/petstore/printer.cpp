#include "core/game/sound_manager.h"
#include "core/objects/spawners.h"
#include "core/script.h"
#include "engine/object/unused_fields.h"

namespace {

// Works beside a spawner. It plays the sound of each new thing's fall.
class KTCPetstorePlayDropSound : public KTBehaviour {
    COMPONENT(KTCPetstorePlayDropSound, KTBehaviour)
    GeneralDropSoundClipsType dropSound = GeneralDropSoundClipsType::Default;
    float waitTime = 0;  // seconds

    void WhenLoaded() override { Listen(Get<KTClickSpawner>()->OnDraggableSpawned, &Self::HandleSpawned); }

  private:
    void HandleSpawned() { After(waitTime, &Self::Play); }
    void Play() { KTSoundManager::Instance()->Play(dropSound, 1); }
};
DESCRIBE_WITH_UNUSED(KTCPetstorePlayDropSound, dropSound, UNUSED_FIELD(float, dropPitch, 1), waitTime);

// A printer. The print from its spawner comes out after a moment. Until then the printer can't be tapped again.
class KTCPetstoreLaserPrinter : public KTBehaviour {
    COMPONENT(KTCPetstoreLaserPrinter, KTBehaviour)
    Ref<AudioClip> onSpawnSound;
    float onSpawnSoundVolume = 1;

    void Start() override { printing = KeepSound(onSpawnSound, onSpawnSoundVolume); }
    void WhenLoaded() override { Listen(Get<KTClickSpawner>()->OnDraggableSpawned, &Self::HandleSpawn); }
    void BeforeSave() override { ShowPrint(); }

  private:
    void HandleSpawn(KTDraggableObject* thing) {
        ShowPrint();  // an older one, if the spawner didn't wait
        printInside = thing;
        printInside->SetActive(false);
        LockFor(4);
        if (!printing.IsPlaying()) printing.Play();
        After(2, &Self::ShowPrint);
    }

    void ShowPrint() {
        CancelAfter(&Self::ShowPrint);
        SetShown(printInside, true);
        printInside = nullptr;
    }

    Ref<KTDraggableObject> printInside;  // or null
    OwnSound printing;
};
DESCRIBE(KTCPetstoreLaserPrinter, onSpawnSound, onSpawnSoundVolume);

}  // namespace
