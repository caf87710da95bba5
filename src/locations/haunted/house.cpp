#include "behaviours/characters/character.h"
#include "behaviours/play/sewing_machine.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/basics/touch_lock.h"
#include "core/game/audio_controller.h"
#include "core/game/sound_manager.h"
#include "core/game/utilities.h"
#include "core/objects/placement.h"
#include "core/objects/share_item.h"
#include "core/objects/spawners.h"

// The special things of the haunted house, like the fish in its bathtub.
namespace {

// A bathtub with fish, when it is full. If the person in it holds a fishing rod in the right hand, a tap on the rod
// catches a fish.
class KTCHauntedHouseFishingInBathtub : public KTResponse {
    COMPONENT(KTCHauntedHouseFishingInBathtub, KTResponse)
    Ref<KTClickSpawner> fishSpawner;
    Ref<SpriteRenderer> water;
    Ref<KTECharacterController> charInTub;
    Ref<KTDraggableObject> fishingRod;
    bool takesAnyRod = false;  // also one without a KTShareItem

    void WhenLoaded() override { SetGuest(Socket()->FirstChild()); }
    void BeforeSave() override {
        if (catching) StopCatch();
    }

    void OnReceivedObject(KTDraggableObject* person) override { SetGuest(person); }
    void OnRemovedObject(KTDraggableObject*) override {
        SetRod(nullptr);
        if (!charInTub) return;
        Unlisten(charInTub->socketData.rightHand->OnReceivedObject, &Self::HandleHandChanged);
        Unlisten(charInTub->socketData.rightHand->OnRemovedObject, &Self::HandleHandChanged);
        charInTub = nullptr;
    }

  private:
    static constexpr float kReel = 0.5f;                  // seconds
    static constexpr int kLineChild = 1, kHookChild = 2;  // of the rod's pictures

    bool IsRod(const KTDraggableObject* thing) const {
        constexpr auto kRod = "fishing_rod_0";  // the name of a rod that can catch fish
        auto item = thing->Get<KTShareItem>();  // rods of other apps don't fish
        return thing->GetName() == kRod && (item ? item->IsFromThisGame() : takesAnyRod);
    }

    Transform* Line() const { return fishingRod->Sprites()->transform->Child(kLineChild); }
    Transform* Hook() const { return fishingRod->Sprites()->transform->Child(kHookChild); }

    void SetGuest(const Ref<KTDraggableObject>& person) {
        charInTub = GetFrom<KTECharacterController>(person);
        if (!charInTub) return;
        Listen(charInTub->socketData.rightHand->OnReceivedObject, &Self::HandleHandChanged);
        Listen(charInTub->socketData.rightHand->OnRemovedObject, &Self::HandleHandChanged);
        HandleHandChanged();
    }

    void HandleHandChanged() {
        if (!charInTub) return;  // the person was thrown away together with the rod
        auto held = charInTub->socketData.rightHand->FirstChild();
        SetRod(held && IsRod(held) ? held : nullptr);
    }

    void SetRod(Ref<KTDraggableObject> rod) {
        if (catching && rod != fishingRod) StopCatch();
        if (fishingRod) Unlisten(fishingRod->OnTapped, &Self::FishingRod_OnTapped);
        fishingRod = std::move(rod);
        if (fishingRod) Listen(fishingRod->OnTapped, &Self::FishingRod_OnTapped);
    }

    void FishingRod_OnTapped() {
        if (catching || water->GetColor().a <= 0.5f || Hook()->ChildCount() ||
            !fishSpawner->poolTransform->ChildCount())
            return;
        for (auto& thing : {charInTub->DraggableObject(), fishingRod}) {
            thing->Physics()->DraggableCollider()->SetEnabled(true);  // as soon as the fish is caught
            busy.Close(thing->Physics()->DraggableCollider());
        }
        catching = StartRoutine(FishingTheFishes());
    }

    Routine FishingTheFishes() {
        Transform* line = Line();
        co_await Over(kReel, [=](float part) { line->SetLocalScale({1, part, 1}); });
        co_await Seconds(1);
        Ref<KTDraggableObject> fish;
        if (fishSpawner->GenerateNewItem()) fish = fishSpawner->SpawnedDraggable();
        if (fish) {
            fish->transform->SetParent(Hook());
            fish->SetLocalPosition({0.35f, fish->LocalPosition().y});
        }
        Vector2 from = fish ? fish->LocalPosition() : Vector2();
        co_await Over(kReel, [=](float part) {
            line->SetLocalScale({1, 1 - part, 1});
            if (fish) fish->SetLocalPosition(from * (1 - part));
        });
        busy.Open();
    }

    void StopCatch() {
        catching.Stop();
        busy.Open();
        if (!fishingRod) return;
        Line()->SetLocalScale({1, 0, 1});
        for (auto* fish : Hook()->Children()) fish->SetLocalPosition({});
    }

    RoutineHandle catching;
    TouchLock busy;
};
DESCRIBE(KTCHauntedHouseFishingInBathtub, fishSpawner, water, charInTub, fishingRod, takesAnyRod)
    .ContentOnly({"takesAnyRod"});

// Activates each doll that can be sewn here once in the middle of its cloth, because a doll that was thrown away comes
// back to the place where it was first active.
class KTCHaunteHouseDollsCorrectRespawnPos : public KTBehaviour {
    COMPONENT(KTCHaunteHouseDollsCorrectRespawnPos, KTBehaviour)
    void Start() override {
        for (auto* cloth : gameObject->AllWithin<KTESewingDoll>(Inactive::Include)) {
            bool wasActive = cloth->Active();
            float x = cloth->doll->LocalPosition().x;
            cloth->SetActive(true);
            cloth->doll->SetLocalPositionX(0);
            cloth->doll->SetActive(true);
            cloth->doll->SetActive(false);
            cloth->doll->SetLocalPositionX(x);
            cloth->SetActive(wasActive);
        }
    }
};
DESCRIBE(KTCHaunteHouseDollsCorrectRespawnPos);

// Stairs on which nothing can stay. Things slide to the side until xLimit, and fall. xLimit is local to the parent.
class KTCHauntedHousePushFromStairs : public KTBehaviour {
    COMPONENT(KTCHauntedHousePushFromStairs, KTBehaviour)
    float xLimit = 0;

    void Start() override {
        Listen(Get<KTPlacementCollider>()->OnCollision, &Self::HandleOnCollision);
        After(0, &Self::PushAll);  // the room may have been saved while something slid
    }

    void Update() override {
        std::erase_if(sliding, [this](auto& thing) { return !Push(thing); });
    }

  private:
    static constexpr float kSpeed = 3;  // units a second

    void PushAll() {
        for (auto* child : transform->Children()) {
            if (auto thing = child->Get<KTDraggableObject>()) {
                thing->BeginDrop();
                sliding.push_back(thing);
            }
        }
    }

    void HandleOnCollision(const Collision2D& collision) {
        auto thing = GetFrom<KTDraggableObject>(collision.other);
        if (thing && !IsListed(sliding, thing)) sliding.push_back(thing);
    }

    // False when the thing has arrived, or somebody took it.
    bool Push(const Ref<KTDraggableObject>& thing) {
        if (!thing || thing->IsMoving() || thing->HaveASocketParent()) return false;
        float limit = transform->Parent()->TransformPoint({xLimit, 0, 0}).x, x = thing->WorldPosition().x;
        if (x >= limit) return false;
        if (thing->transform->Parent() != transform) return true;  // it may be on its way here from the step above
        thing->SetWorldPositionX(std::min(x + kSpeed * Time::Delta(), limit));
        if (thing->WorldPosition().x < limit) return true;
        thing->BeginDrop();
        return false;
    }

    List<Ref<KTDraggableObject>> sliding;
};
DESCRIBE(KTCHauntedHousePushFromStairs, xLimit);

// A stove. Every tap mirrors its picture.
class KTCHauntedHouseStoveOn : public KTBehaviour {
    COMPONENT(KTCHauntedHouseStoveOn, KTBehaviour)
    void Start() override { Listen(Get<KTClickableObject>()->OnPointerDown, &Self::Clickable_OnPointerDown); }

  private:
    void Clickable_OnPointerDown() {
        if (auto picture = Get<SpriteRenderer>()) picture->SetFlip(!picture->FlipX(), picture->FlipY());
    }
};
DESCRIBE(KTCHauntedHouseStoveOn);

// Puts the wagons of a toy train in a row behind the locomotive after every start.
class KTCHauntedSetLocomotive : public Component {
    COMPONENT(KTCHauntedSetLocomotive, Component)
    List<float> wagonPos{0.6909902f, 0.2719992f, -0.1929972f, -0.5930064f};
    Ref<GameObject> wagons, train;
    bool allOrNone = false;  // with more wagons than places, all stay as they are

    void Start() override { After(1.5f, &Self::SetupWagons); }

  private:
    void SetupWagons() {
        if (auto locomotive = GetWithin<KTDraggableObject>(train)) locomotive->Sprites()->SetActive(true);
        if (!wagons) return;
        List<Ref<KTDraggableObject>> wagonsInRow;
        for (auto* thing : wagons->AllWithin<KTDraggableObject>())
            if (IsWagon(thing)) wagonsInRow.push_back(thing);
        if (allOrNone && wagonsInRow.size() > wagonPos.size()) return;
        for (size_t i = 0; i < std::min(wagonsInRow.size(), wagonPos.size()); ++i) {
            wagonsInRow[i]->Sprites()->SetActive(true);
            wagonsInRow[i]->SetLocalPositionX(wagonPos[i]);
        }
    }

    // People who stand there, and what somebody holds or carries, are no wagons.
    bool IsWagon(const KTDraggableObject* thing) const {
        if (thing->gameObject->Get<ICharacter>()) return false;
        auto* carrier = thing->transform->Parent().get();
        while (carrier && carrier != wagons->transform && !carrier->gameObject->Get<KTDraggableObject>())
            carrier = carrier->Parent().get();
        return !carrier || carrier == wagons->transform;
    }
};
DESCRIBE(KTCHauntedSetLocomotive, wagonPos, wagons, train, allOrNone).ContentOnly({"allOrNone"});

// A fire. A tap lights it, and the next tap puts it out. In a new town it burns.
class KTCCinemaStartStopFire : public SwitchedProp {
    COMPONENT(KTCCinemaStartStopFire, SwitchedProp)
    float soundVolume = 1;
    bool setColorForParticle = false;
    Color colorForParticle = kWhite;
    bool firstStartSettings = false;
    Ref<AudioClip> sound;
    Effect partInst;

    void Start() override {
        whileOn = {.sound = LoopSound(sound, soundVolume), .effect = partInst};
        if (setColorForParticle) partInst.SetColor(colorForParticle);
        if (!firstStartSettings) isOn = true;
        firstStartSettings = true;
        Super::Start();
    }
};
DESCRIBE(KTCCinemaStartStopFire, isOn, soundVolume, setColorForParticle, colorForParticle, firstStartSettings, sound,
         partInst);

// A voice amplifier. A person who takes it speaks through it, with a male or female voice, and each time says something
// else.
class KTEVoiceAmp : public KTInteractive {
    COMPONENT(KTEVoiceAmp, KTInteractive)
    List<Ref<AudioClip>> maleVoices, femaleVoices;
    bool loopSound = false;
    bool is3D = false;  // the voice comes from the amplifier; otherwise it is equally loud everywhere
    Effect instPart;

    void Start() override { instPart.Stop(); }
    void OnOverSocketRecieve(KTSocket*) override {
        auto speaker = Above<KTECharacterController>();
        if (!speaker) return;
        auto& voices = speaker->gender == CharacterGender::Male ? maleVoices : femaleVoices;
        instPart.Play();
        if (voices.empty()) return;
        auto& line = voices[Wrap(soundCount, voices.size())];
        soundCount = (soundCount + 1) % 4;
        if (!voice) voice = NewVoice(line);
        voice.SetClip(line);
        voice.Play();
    }

    void OnRemovedFromSocket(KTSocket*) override {
        instPart.Stop();
        voice.Stop();
    }

    void WhenPaused() override { instPart.Clear(); }

  private:
    OwnSound NewVoice(const Ref<AudioClip>& line) {
        if (is3D) return loopSound ? LoopSound(line) : KeepSound(line);
        auto controller = KTSoundManager::Instance()->AllocForCustomUse(line, true);
        if (controller) controller->SetLoop(loopSound);
        return OwnSound(controller);
    }

    int soundCount = 0;
    OwnSound voice;
};
DESCRIBE(KTEVoiceAmp, maleVoices, femaleVoices, loopSound, is3D, instPart).NotSaved();

}  // namespace
