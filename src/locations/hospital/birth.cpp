#include "behaviours/characters/mannequin.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/receive_below.h"
#include "behaviours/toolkit/work.h"
#include "core/objects/room_navigator.h"
#include "core/objects/share_item.h"
#include "core/script.h"
#include "engine/animate/animator.h"
#include "engine/draw/text_mesh.h"
#include "engine/machine/state_machine.h"
#include "engine/ui/selectable.h"
#include "locations/hospital/pregnancy.h"
#include "locations/hospital/random_character.h"

// The birth of babies.
namespace {

bool IsBaby(const KTDraggableObject* thing) {
    auto character = thing->Get<KTECharacterController>();
    return character && character->bodyType == CharacterBodyType::Baby;
}

// A random baby from anywhere in the town, or null when none is free.
Ref<KTDraggableObject> FindFreeBaby() {
    auto babies = KTCGetRandomCharacter::GetAllDraggables(CharacterBodyType::Baby);
    std::erase_if(babies, [](auto& baby) {
        bool isCaught = baby->Physics()->DraggableCollider()->IsLocked();  // for example in a cell
        return baby->IsMoving() || isCaught;
    });
    return RandomOf(babies);
}

// The curtain of the birth bed. A tap closes it, and when it opens again there is a baby.
class KTCHospitalPregnant : public KTBehaviour {
    COMPONENT(KTCHospitalPregnant, KTBehaviour)
    Event<> OnBirth;  // the birth begins

    RGameObject RbedSocket, RbabySocket;
    RGameObject clockFsm;  // a clock; its state machine gets "isTrue" and "isFalse"
    Ref<AudioClip> sound;
    RComponent nav, rbutton;  // a way out and a button; during a birth both are locked, and so are all other ways out
    RGameObject unborn;       // its children are inactive babies, who are born first. Later babies come from the town

    void WhenLoaded() override {
        if (birth || wayOutLock) return;  // a birth isn't over yet
        babySocket = SocketOf(RbabySocket);
        bedSocket = SocketOf(RbedSocket);
        if (auto click = Get<KTClickableObject>()) Listen(click->OnPointerUp, &Self::HandleClick);
        if (bedSocket) Listen(bedSocket->OnRemovedObject, &Self::HandleRemove);
        if (bedSocket) MakeTouchable(bedSocket->FirstPresent());
        if (auto curtain = Get<Animator>()) curtain->Play("Base Layer.close", 1);
        MakeTouchable(nav.GetTarget<KTRoomNavigator>());
        SetCurtainClosed(false);
        SetButton(true);
    }

    void PlaySound() { PlaySoundHere(sound); }
    void SetButton(bool isOn) {
        if (auto button = rbutton.GetTarget<Selectable>()) button->SetInteractable(isOn);
    }

  private:
    // The state of the mother's dress after the birth. In most beds the dress is off, and its "preg" only changes when
    // she gets up.
    static constexpr auto kBorn = "State 2";
    static constexpr float kBirth = 3, kRest = 3;  // seconds: until the baby is there, and until the ways out open

    static Ref<KTSocket> SocketOf(const RGameObject& reference) { return GetFrom<KTSocket>(reference.Target()); }

    void HandleClick() {
        if (birth || wayOutLock) return;
        if (!bedSocket || !babySocket) {
            LogWarning("sockets are null", this);
            return;
        }
        if (bedSocket->Count() == 0 || babySocket->Count() > 0) {
            LogInfo(bedSocket->Count() == 0 ? "character in bed" : "baby in bed", this);
            return;
        }
        auto mother = bedSocket->Within<KTECharacterController>();
        auto outfit = mother ? mother->socketData.outfit : nullptr;
        fsm = outfit ? outfit->Within<StateMachineFSM>(Inactive::Include) : nullptr;
        if (!fsm) LogInfo("fsm null", this);
        if (!IsPregnant(fsm) || fsm->ActiveStateName() == kBorn) return;
        OnBirth();
        SetCurtainClosed(true);
        birth.Begin(this, kBirth, &Self::HandleBorn);
        birth.lock.CloseAll(mother);
        birth.lock.Close(babySocket);  // nobody else is laid there
        if (auto wayOut = nav.GetTarget<KTRoomNavigator>()) {
            auto* parent = wayOut->transform->Parent().get();
            auto* allWaysOut = parent ? parent : wayOut->transform;
            for (auto* exit : allWaysOut->gameObject->AllWithin<KTRoomNavigator>()) wayOutLock.Close(exit);
        }
        SetButton(false);
    }

    void HandleBorn() {
        SetCurtainClosed(false);
        Postpone(kRest, &Self::OpenWaysOut);
        auto baby = NextBaby();
        if (!baby) return;
        baby->LeaveSocket();
        baby->SetCurrentSocketParent(nullptr);
        baby->SetCurrentPlacementParent(nullptr);
        if (auto travels = baby->Get<KTShareItem>()) travels->UpdateCurrentGame();  // else the strip keeps it
        baby->Get<KTECharacterController>()->PullOutFromMenu();
        baby->SetWorldPosition(babySocket->WorldPosition());
        baby->UpdateSorting(1, SpriteLayer::S_INTERACTIVE);
        babySocket->Receive(baby);
        PlaySound();
        if (fsm) fsm->SetState(kBorn);
    }

    Ref<KTDraggableObject> NextBaby() const {
        if (unborn.IsAssigned() && unborn.Target()->transform->ChildCount()) {
            auto* unbornBaby = unborn.Target()->transform->Child(0)->gameObject;
            unbornBaby->SetActive(true);
            return unbornBaby->Get<KTDraggableObject>();
        }
        return FindFreeBaby();
    }

    void OpenWaysOut() {
        wayOutLock.Open();
        SetButton(true);
    }

    void HandleRemove() { TellClock("isFalse"); }
    void SetCurtainClosed(bool closed) {
        if (auto curtain = Get<Animator>()) curtain->SetBool("open", closed);  // "open" means closed in content
        TellClock(closed ? "isTrue" : "isFalse");
    }

    void TellClock(const char* event) {
        if (auto clock = GetFrom<StateMachineFSM>(clockFsm.Target())) clock->SendEvent(event);
    }

    Ref<KTSocket> babySocket, bedSocket;
    Ref<StateMachineFSM> fsm;  // of the mother's dress
    TimedWork birth;
    TouchLock wayOutLock;
};
DESCRIBE(KTCHospitalPregnant, RbedSocket, RbabySocket, clockFsm, sound, nav, rbutton, unborn).ContentOnly({"unborn"});
METHODS(KTCHospitalPregnant, PlaySound, SetButton);
EVENTS(KTCHospitalPregnant, OnBirth);

// Stands for dresses. The next person who wears a dress from one of these stands expects a baby.
class KTCHospitalSetPregnant : public KTBehaviour {
    COMPONENT(KTCHospitalSetPregnant, KTBehaviour)

    void WhenLoaded() override {
        for (auto* stand : gameObject->AllWithin<KTECharacterMannequin>(Inactive::Include)) {
            auto outfit = stand->bodyType == CharacterBodyType::Baby ? nullptr : stand->socketData.outfit;
            if (!outfit) continue;
            if (auto dress = outfit->FirstChild()) SetCloth(dress);
            Listen(outfit->OnReceivedObject, &Self::HandleRecieve);
        }
    }

  private:
    void HandleRecieve(KTDraggableObject* dress) { SetCloth(dress); }
    void SetCloth(Ref<KTDraggableObject> dress) {
        dress->TellMachine("isFalse");
        if (auto fsm = dress->Get<StateMachineFSM>()) fsm->SetState("State 1");
    }
};
DESCRIBE(KTCHospitalSetPregnant);
METHODS(KTCHospitalSetPregnant, SetCloth);

// A bed for babies alone, with a blanket.
class KTCBabybed : public KTResponse {
    COMPONENT(KTCBabybed, KTResponse)
    RGameObject blanket;

    bool Refuses(KTDraggableObject* thing) override { return !IsBaby(thing); }
    void WhenLoaded() override {
        if (!Socket()) return;
        ReceiveAllBelow(Socket());
        ActivateBlanket(Socket()->Count() > 0);
    }

    void OnReceivedObject(KTDraggableObject*) override { ActivateBlanket(true); }
    void OnRemovedObject(KTDraggableObject*) override { ActivateBlanket(false); }

  private:
    void ActivateBlanket(bool on) { SetShown(blanket, on); }
};
DESCRIBE(KTCBabybed, blanket);
METHODS(KTCBabybed, ActivateBlanket);

// A scale for babies. It shows 2.30 to 3.29 kilograms, always the same for the same baby.
class KTCBabyWeight : public KTBehaviour {
    COMPONENT(KTCBabyWeight, KTBehaviour)
    RGameObject rtext;  // the display

    void WhenLoaded() override {
        socket = Within<KTSocket>();
        if (!socket) return;
        Listen(socket->OnReceivedObject, &Self::ShowWeight);
        Listen(socket->OnRemovedObject, &Self::ShowWeight);
        ShowWeight();
    }

    void SetWeightZero() { CalculateWeight(nullptr); }
    void CalculateWeight(const Ref<KTDraggableObject>& baby) {  // and shows it
        auto text = GetFrom<TextMesh>(rtext.Target());
        int tenGrams = baby ? 230 + std::abs(baby->IdentifierID() % 100) : 0;
        char written[16];
        std::snprintf(written, sizeof written, "%03d.%02d", tenGrams / 100, tenGrams % 100);
        if (text) text->SetText(written);
    }

  private:
    void ShowWeight() { CalculateWeight(socket->FirstChild()); }
    Ref<KTSocket> socket;
};
DESCRIBE(KTCBabyWeight, rtext);
METHODS(KTCBabyWeight, CalculateWeight, SetWeightZero);

}  // namespace
