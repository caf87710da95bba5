#include <map>

#include "behaviours/characters/character.h"
#include "behaviours/characters/emotions.h"
#include "behaviours/toolkit/beckon.h"
#include "behaviours/toolkit/copies.h"
#include "behaviours/toolkit/effect.h"
#include "core/basics/physics_layers.h"
#include "core/game/singletons.h"
#include "core/game/utilities.h"
#include "core/objects/camera_manager.h"
#include "core/objects/spawners.h"
#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"
#include "locations/preschool/pictures.h"

// The nurse's room. A machine finds out which illness a child has, and prints a card. For each illness there is a cure.
namespace {

constexpr int kHealthy = 0, kUnknown = -1;

// Remembers the illness of each person, by the person's identifier, until it is cured. Healthy people are forgotten
// after a while, so they may be ill at the next examination.
class KTCPreschoolPatients : public MonoSingleton<KTCPreschoolPatients> {
    COMPONENT(KTCPreschoolPatients, MonoSingleton<KTCPreschoolPatients>)

    void Start() override { DestroyIfSecond(); }
    int CheckForPatient(int id) const {
        auto patient = patients.find(id);
        return patient == patients.end() ? kUnknown : patient->second;
    }

    void AddPatient(int id, int problem) {
        if (patients.emplace(id, problem).second && problem == kHealthy) ResetPatient(id);
    }

    bool TryCurePatient(int id, int solution) {
        int problem = CheckForPatient(id);
        if (problem == kHealthy) return true;
        if (problem == kUnknown || problem != solution) return false;
        patients[id] = kHealthy;
        ResetPatient(id);
        return true;
    }

  private:
    void ResetPatient(int id) {
        constexpr float kForget = 20;  // seconds
        After(kForget, [this, id] { patients.erase(id); });
    }

    std::map<int, int> patients;
};
DESCRIBE(KTCPreschoolPatients).NotSaved();

// The printer of the cards. It drops the old card out of its tray, and prints the card for a condition there.
class KTCPreschoolPrinter : public KTBehaviour {
    COMPONENT(KTCPreschoolPrinter, KTBehaviour)
    Pictures frames;
    float animationSpeed = 0.1f;  // seconds for each
    Ref<AudioClip> sound;
    RComponent rSocket;               // the tray
    List<RComponent> rPrintSpawners;  // of the cards, one for each condition
    RGameObject rPrinter;             // the object that shows the frames

    void WhenLoaded() override {
        tray = rSocket.GetTarget<KTSocket>();
        if (tray) Listen(tray->OnRemovedObject, &Self::TakePrint);
    }

    void BeforeSave() override {  // or it would stand still in the middle of a print
        if (printing) ShowSprite(Look(), order == PlayOrder::Forwards ? frames.back() : frames.front());
    }

    void Spawn(int index) {  // prints the card for this condition
        PlaySound(sound);
        if (!tray || index < 0 || index >= int(rPrintSpawners.size())) return;
        auto cards = rPrintSpawners[index].GetTarget<KTClickSpawner>();
        bool hasCard = cards && cards->AvailItemsCount() > 0;
        if (auto oldCard = tray->FirstChild())
            tray->Discard(oldCard);
        else if (hasCard)
            PlayAnim(PlayOrder::Forwards);
        if (hasCard) cards->GenerateNewItem();
    }

  private:
    void TakePrint() { PlayAnim(PlayOrder::Backwards); }
    Ref<SpriteRenderer> Look() const { return GetFrom<SpriteRenderer>(rPrinter.Target()); }
    void PlayAnim(PlayOrder playOrder) {
        order = playOrder;
        printing = StartRoutine(PlayPictures(Look(), frames, animationSpeed, order));
    }

    Ref<KTSocket> tray;
    RoutineHandle printing;
    PlayOrder order{};  // of the last print
};
DESCRIBE(KTCPreschoolPrinter, frames, animationSpeed, sound, rSocket, rPrintSpawners, rPrinter);
METHODS(KTCPreschoolPrinter, Spawn);

// The machine that examines people. While its scanner is held to a person, screen1 counts down. Then both screens show
// the person's condition. At other times screen2 shows adverts.
class KTCPreschoolHealthMachine : public KTBehaviour {
    COMPONENT(KTCPreschoolHealthMachine, KTBehaviour)
    Pictures countDownFrames, adverts;
    Ref<SpriteRenderer> screen1;
    Pictures conditions1;  // the first one is for healthy people, here and everywhere
    Ref<SpriteRenderer> screen2;
    Pictures conditions2;
    Ref<AudioClip> sound;  // heard when the scanner has found a person
    RComponent rPrinter;

    void Start() override {
        beep = KeepSound(sound);
        SetFirstScreenVisible(false);
    }

    void StartCountDown(int id) {
        beep.Play();
        StopAds();
        exam.Stop();
        counting.Stop();
        counting = StartRoutine(CountDown(id));
    }

    void PlayAudio() { beep.Play(); }
    void StopAudio() { beep.Stop(); }
    void StopCountDown() { counting.Stop(); }
    void StartMachine(int id) {  // examines the person with this identifier
        StopAds();
        exam.Stop();
        exam = StartRoutine(Examine(id));
    }

    void StopMachine() {
        beep.Stop();
        exam.Stop();
        StartAds();
        SetFirstScreenVisible(false);
    }

    bool IsExamining() const { return bool(exam); }

  private:
    static constexpr float kCount = 0.7f, kShown = 5;  // seconds for a picture

    void SetFirstScreenVisible(bool on) {
        if (!screen1) return;
        if (on) screen1->gameObject->SetActive(true);  // content may have it switched off until then
        screen1->SetEnabled(on);
    }

    void StartAds() {
        if (!ads) ads = StartRoutine(ComputerScreen());
    }

    void StopAds() { ads.Stop(); }
    Routine ComputerScreen() {
        for (;;) {
            co_await PlayPictures(screen2, adverts, kShown);
            co_await NextFrame();
        }
    }

    Routine CountDown(int id) {
        SetFirstScreenVisible(true);
        co_await PlayPictures(screen1, countDownFrames, kCount);
        StartMachine(id);
    }

    Routine Examine(int id) {
        int condition = Diagnose(id);
        if (auto printer = rPrinter.GetTarget<KTCPreschoolPrinter>()) printer->Spawn(condition);
        if (screen1 && condition < int(conditions1.size())) screen1->SetSprite(conditions1[condition]);
        if (screen2 && condition < int(conditions2.size())) screen2->SetSprite(conditions2[condition]);
        co_await Seconds(kShown);
        StartAds();
        SetFirstScreenVisible(false);
    }

    int Diagnose(int id) const {
        auto& patients = KTCPreschoolPatients::Instance();
        int savedCondition = patients ? patients->CheckForPatient(id) : kUnknown;
        if (savedCondition != kUnknown) return savedCondition;
        int condition = Random::Index(int(conditions1.size()));
        if (patients) patients->AddPatient(id, condition);
        return condition;
    }

    RoutineHandle counting, exam, ads;
    OwnSound beep;
};
DESCRIBE(KTCPreschoolHealthMachine, countDownFrames, adverts, screen1, conditions1, screen2, conditions2, sound,
         rPrinter)
    .NotSaved();
METHODS(KTCPreschoolHealthMachine, StartMachine, StopMachine, StartAds, StopAds, PlayAudio, StopAudio);

// The machine's scanner. It follows the finger, and glides back into its holder when it is let go.
class KTCPreschoolHealthMachineScanner : public KTInteractive {
    COMPONENT(KTCPreschoolHealthMachineScanner, KTInteractive)
    Vector3 origin;  // its place in the holder
    Ref<KTCPreschoolHealthMachine> healthMachine;

    void Start() override {
        holder = transform->Parent();
        transform->SetLocalPosition(origin);
        gameObject->SetLayer(PhysicsLayer::L_INTERACTIVE());  // for fingers
        Clickable()->UpdateSorting(kOrder, SpriteLayer::S_INTERACTIVE);
    }

    void OnPointerDown(Vector2) override {
        Tween::Stop(this);
        if (healthMachine) KTUtilities::SetParent(this, healthMachine->transform->Parent());  // in front of the person
        Clickable()->UpdateSorting(kOrder, SpriteLayer::S_DRAGGABLE);
    }

    void OnPointerHold(Vector2 finger) override {
        transform->SetPosition(finger);
        if (!healthMachine) return;
        auto character = FindCharacter();
        if (character && !alreadyCalled) {
            alreadyCalled = true;
            healthMachine->StartCountDown(character->IdentifierID());
        } else if (!character && !healthMachine->IsExamining()) {
            alreadyCalled = false;
            healthMachine->StopCountDown();
            healthMachine->StopMachine();
        }
    }

    void OnPointerUp(Vector2) override {
        KTUtilities::SetParent(this, holder);
        Clickable()->UpdateSorting(kOrder, SpriteLayer::S_INTERACTIVE);
        if (healthMachine) healthMachine->StopMachine();
        Tween::MoveTo(this, TweenGoal(origin), 0.5f).Local();
    }

  private:
    static constexpr int kOrder = 11;

    Ref<KTECharacterController> FindCharacter() const {
        for (auto* touched : Physics2D::OverlapPointAll(WorldPosition(), LayerMask::Of("L_INTERACTIVE")))
            if (auto character = touched->Get<KTECharacterController>()) return character;
        return nullptr;
    }

    Ref<Transform> holder;       // null: it lies nowhere
    bool alreadyCalled = false;  // the countdown for the person below the scanner has begun
};
DESCRIBE(KTCPreschoolHealthMachineScanner, origin, healthMachine).NotSaved();

// The list of medicines. Those in the first group cure the first illness, those in the second the next, and so on.
class KTCPreschoolCures : public KTBehaviour {
    COMPONENT(KTCPreschoolCures, KTBehaviour)
    enum class DelegateType { OnSocketReceive, OnSocketEnter, OnHoverEnter };
    struct Cure {
        RECORD(Cure)
        RComponent cure;              // the medicine
        DelegateType subscription{};  // when it helps: put on, held over the place for it, or held to the mouth
    };
    List<Cure> curesA, curesB, curesC, curesD;
    Effect relief;  // seen over a cured person

    void WhenLoaded() override {
        for (auto* group : Groups())
            for (auto& listed : *group) ListenTo(listed.cure.GetTarget<KTDraggableObject>());
        Listen(KTCameraManager::Instance()->onPointerDown, &Self::HandleFingerLater);
    }

  private:
    std::array<const List<Cure>*, 4> Groups() const { return {&curesA, &curesB, &curesC, &curesD}; }
    void HandleFingerLater() { Postpone(0, &Self::HandleFinger); }  // when the finger has taken something
    void HandleFinger() {                                           // it may hold a copy of a medicine
        for (auto* held : KTCameraManager::Instance()->GetCurrentObjects()) ListenTo(As<KTDraggableObject>(held));
    }

    void ListenTo(const Ref<KTDraggableObject>& thing) {
        for (auto* group : Groups()) {
            for (auto& [cure, subscription] : *group) {
                if (!IsSameOrCopy(thing, cure.GetTarget<KTDraggableObject>())) continue;
                if (subscription == DelegateType::OnSocketReceive)
                    Listen(thing->OnOverSocketRecieve, &Self::HandleReceived);
                else if (subscription == DelegateType::OnSocketEnter)
                    Listen(thing->OnOverSocketEnter, &Self::HandleSocketEnter);
                else
                    Listen(thing->OnOverHoverEnter, &Self::HandleHoverEnter);
            }
        }
    }

    void HandleReceived(Object* medicine, KTSocket* socket) {
        HandleCure(medicine, socket, DelegateType::OnSocketReceive);
    }

    void HandleSocketEnter(Object* medicine, KTSocket* socket) {
        HandleCure(medicine, socket, DelegateType::OnSocketEnter);
    }

    void HandleHoverEnter(Object* medicine, KTHovering* hover) {
        HandleCure(medicine, hover, DelegateType::OnHoverEnter);
    }

    void HandleCure(Object* medicine, const Component* place, DelegateType use) {
        auto character = GetAbove<KTECharacterController>(place);
        auto& patients = KTCPreschoolPatients::Instance();
        if (!character || !patients) return;
        int id = character->IdentifierID();
        int problem = patients->CheckForPatient(id);
        auto face = character->Face();
        bool isSad = face && face->CurrentMood() == KTEEmotions::Sad;  // any medicine comforts a healthy child
        if (isSad && problem == kUnknown) {
            AskForExamination();
            return;
        }
        if (!isSad && problem <= kHealthy) return;
        if (problem > kHealthy && !Cures(As<KTDraggableObject>(medicine), use, problem)) return;
        patients->TryCurePatient(id, problem);
        relief.PlayAt(character->WorldPosition() + Vector2(0, 1.5f));
        if (face) face->UpdateFace(KTEEmotions::Smile);
    }

    static void AskForExamination() {
        for (auto* scanner : GameObject::FindAll<KTCPreschoolHealthMachineScanner>()) Beckon(scanner);
    }

    bool Cures(const KTDraggableObject* medicine, DelegateType use, int problem) const {
        if (problem > int(Groups().size())) return false;
        return std::ranges::any_of(*Groups()[size_t(problem) - 1], [&](auto& listed) {
            return listed.subscription == use &&
                   IsSameOrCopy(medicine, listed.cure.template GetTarget<KTDraggableObject>());
        });
    }
};
DESCRIBE(KTCPreschoolCures::Cure, cure, subscription);
DESCRIBE(KTCPreschoolCures, curesA, curesB, curesC, curesD, relief).NotSaved();

// Marks a medicine with its group.
class KTCPreschoolMedicine : public KTBehaviour {
    COMPONENT(KTCPreschoolMedicine, KTBehaviour)
    enum class MedicineType { A, B, C, D };
};
DESCRIBE_WITH_UNUSED(KTCPreschoolMedicine, UNUSED_FIELD(KTCPreschoolMedicine::MedicineType, medicineType));

}  // namespace
