#include "behaviours/containers/stackable.h"
#include "behaviours/fire/fire.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/set_shown.h"
#include "behaviours/toolkit/switched_prop.h"
#include "behaviours/toolkit/work.h"
#include "core/basics/touch_lock.h"
#include "core/game/rooms.h"
#include "engine/animate/animator.h"
#include "engine/machine/state_machine.h"
#include "engine/math/random.h"
#include "engine/object/unused_fields.h"

// The room of the projector. Films lie in cans. A can without its lid goes into the film case of the projector. On the
// wall are an owl and a photo, which move for a moment after a tap.
namespace {

class KTCCinemaProjector;

// The lid's place on a film can. While the lid is on, the film in the can is out of reach.
class KTEFilmCap : public KTResponse {
    COMPONENT(KTEFilmCap, KTResponse)
    Ref<KTSocket> filmSocket, capSocket;  // the film's socket in the can; the lid's socket, on this object
    bool needsFilm = false;               // the projector refuses the can while its film is elsewhere

    // The lid of a can without a KTEFilmCap is a child of its clickable part.
    static bool IsClosed(const KTDraggableObject* can) {
        auto part = can->Within<KTClickableObject>();
        auto cap = can->Within<KTEFilmCap>(Inactive::Include);
        return cap ? cap->capSocket && cap->capSocket->Count() : part && part->NumOfChilds() > 0;
    }

    static bool IsCan(const KTDraggableObject* thing) {
        return thing->Within<KTEFilmCap>(Inactive::Include) || thing->Within<KTClickableObject>();
    }

    static bool HasFilm(const KTDraggableObject* can) {
        auto cap = can->Within<KTEFilmCap>(Inactive::Include);
        return !cap || !cap->needsFilm || (cap->filmSocket && cap->filmSocket->Count());
    }

    void WhenLoaded() override { UpdateFilm(); }
    void OnReceivedObject(KTDraggableObject*) override { UpdateFilm(); }
    void OnRemovedObject(KTDraggableObject*) override { UpdateFilm(); }

  private:
    void UpdateFilm() {
        capSocket = Socket();
        bool isOpen = !capSocket->Count();
        if (!filmSocket) return;
        if (auto film = filmSocket->Within<KTDraggableObject>(Inactive::Include)) film->SetActive(isOpen);
        filmSocket->SetEnabled(isOpen);
    }
};
DESCRIBE(KTEFilmCap, filmSocket, capSocket, needsFilm).ContentOnly({"needsFilm"});

// The place for a film in the projector. It takes open cans with a film. For a film without a can, it gets an empty can
// of the room. A can's first child has four pictures: the second and the fourth one are seen in here.
class KTCCinemaFilmSocket : public KTResponse {
    COMPONENT(KTCCinemaFilmSocket, KTResponse)
    bool Refuses(KTDraggableObject* thing) override {
        if (IsFilm(thing)) return Socket()->Count() || !EmptyCan();
        return !KTEFilmCap::IsCan(thing) || !KTEFilmCap::HasFilm(thing) || KTEFilmCap::IsClosed(thing);
    }

    void OnDraggableDropOverMe(KTDraggableObject* thing, Vector2) override {
        if (IsFilm(thing)) After(0, [this, film = Ref<KTDraggableObject>(thing)] { TakeInCan(film); });
    }

    void OnReceivedObject(KTDraggableObject* can) override { SetInProjector(can, true); }
    void OnRemovedObject(KTDraggableObject* can) override { SetInProjector(can, false); }

  private:
    static bool IsFilm(KTDraggableObject* thing) {  // without a can, which has a clickable part
        return thing->ContainsTagType("Cinema\\Film") && !thing->Within<KTClickableObject>();
    }

    KTEFilmCap* EmptyCan() {
        for (auto* cap : Above<KTRoom>()->gameObject->AllWithin<KTEFilmCap>())
            if (cap->filmSocket && !cap->filmSocket->Count() && cap->capSocket && !cap->capSocket->Count()) return cap;
        return nullptr;
    }

    void TakeInCan(const Ref<KTDraggableObject>& film) {
        auto* cap = film && !film->IsMoving() ? EmptyCan() : nullptr;
        if (!cap || Socket()->Count()) return;
        // A film that still glides would count as a part of the can, and the can would be as wide as its way.
        if (!cap->filmSocket->Receive(film, KTSocket::Entrance::WithoutGliding)) return;
        auto can = cap->Above<KTDraggableObject>();
        can->LeaveSocket();
        Socket()->Receive(can);
    }

    static void SetInProjector(KTDraggableObject* can, bool isInside) {
        if (auto pile = can->Get<KTEStackable>()) {
            pile->canStack = !isInside;
            if (isInside)  // only one has room
                for (auto& above : pile->UnStack()) above->Draggable()->BeginDrop();
        }
        auto* pictures = can->transform->Child(0);
        for (int i = 0; i < std::min(pictures->ChildCount(), 4); ++i) {
            bool isForInside = i % 2 == 1;
            pictures->Child(i)->gameObject->Get<SpriteRenderer>()->SetEnabled(isForInside == isInside);
        }
        can->Physics()->UpdateColliders();
    }
};
DESCRIBE(KTCCinemaFilmSocket);

// A place where open cans can be piled up.
class KTCCinemaDisableStack : public KTResponse {
    COMPONENT(KTCCinemaDisableStack, KTResponse)
    bool Refuses(KTDraggableObject* thing) override { return KTEFilmCap::IsClosed(thing); }
    void OnReceivedObject(KTDraggableObject* thing) override {
        if (KTEFilmCap::IsCan(thing)) SetStackable(thing, true);
    }
    void OnRemovedObject(KTDraggableObject* can) override { SetStackable(can, false); }

  private:
    static void SetStackable(KTDraggableObject* can, bool on) {
        if (auto pile = can->Get<KTEStackable>()) pile->canStack = on;
    }
};
DESCRIBE(KTCCinemaDisableStack);

// The film case. The projector runs only while the case is closed. A tap on the can in the case closes it, too.
class KTCCinemaRightFilmCase : public KTInteractive {
    COMPONENT(KTCCinemaRightFilmCase, KTInteractive)
    Ref<SpriteRenderer> openState, filmCaseLever;
    Ref<KTSocket> caseContainer;
    Ref<SpriteRenderer> emptyFilmCap, fullFilmCap, emptyLeftFilmCap, fullLeftFilmCap;  // both reels
    Ref<SpriteRenderer> rotationSpriteRight, rotationSpriteLeft;                       // the film on them
    bool isOpen = true;
    Ref<AudioClip> openSound, closeSound;

    Delegate OnOpened;

    bool HasFilm() const {
        auto can = Can();
        return can && KTEFilmCap::HasFilm(can);
    }

    void WhenLoaded() override {
        ShowCase();
        if (!caseContainer) return;
        Listen(caseContainer->OnReceivedObject, &Self::HandleReceived);
        Listen(caseContainer->OnRemovedObject, &Self::HandleRemoved);
        if (auto can = Can()) Listen(can->OnTapped, &Self::OnPointerDown);
    }

    void OnPointerDown(Vector2) override {
        isOpen = !isOpen;
        PlaySoundHere(isOpen ? openSound : closeSound);
        if (isOpen) {
            OnOpened(this);
            MakeTouchable(caseContainer);
            MakeTouchable(Can());
        }
        ShowCase();
    }

  private:
    Ref<KTDraggableObject> Can() const { return caseContainer ? caseContainer->FirstChild() : nullptr; }
    void HandleReceived(KTDraggableObject* can) {
        Listen(can->OnTapped, &Self::OnPointerDown);
        ShowCase();
    }

    void HandleRemoved(KTDraggableObject* can) {
        Unlisten(can->OnTapped, &Self::OnPointerDown);
        ShowCase();
    }

    void ShowCase() {
        bool hasFilm = HasFilm();
        SetPictureShown(openState, isOpen);
        if (filmCaseLever) filmCaseLever->SetFlip(false, isOpen);
        SetPictureShown(emptyFilmCap, !isOpen && !hasFilm);
        SetPictureShown(fullFilmCap, !isOpen && hasFilm);
        SetPictureShown(rotationSpriteLeft, !isOpen && hasFilm);
        if (!isOpen || !hasFilm) {  // in an open case, the film stays on the reels until the can is taken out
            SetPictureShown(emptyLeftFilmCap, !hasFilm);
            SetPictureShown(fullLeftFilmCap, hasFilm);
            SetPictureShown(rotationSpriteRight, hasFilm);
        }
        caseLock.Open();
        if (!isOpen) {
            caseLock.CloseAll(caseContainer);
        } else if (auto can = Can()) {  // the can comes out together with its film
            for (auto* place : can->gameObject->AllWithin<KTSocket>()) caseLock.CloseAll(place);
        }
    }

    TouchLock caseLock;
};
DESCRIBE(KTCCinemaRightFilmCase, openState, filmCaseLever, caseContainer, emptyFilmCap, fullFilmCap, emptyLeftFilmCap,
         fullLeftFilmCap, rotationSpriteRight, rotationSpriteLeft, isOpen, openSound, closeSound);
EVENTS(KTCCinemaRightFilmCase, OnOpened);

// The lever of the projector. At its third and fastest position the projector gets too hot after a while.
class KTCCinemaSetSpeed : public KTInteractive {
    COMPONENT(KTCCinemaSetSpeed, KTInteractive)
    Ref<KTCCinemaProjector> tp;
    Ref<KTEFire> fire;
    List<Ref<ParticleSystem>> smokes;
    bool fireIsOn = false;  // the projector has to rest
    int stateNr = 1;

    void Start() override {
        ShowLever();
        if (fire) fire->SetCollider(fire->IsBurning());  // else foam would still find a fire that is out
    }

    void OnPointerDown(Vector2) override {
        stateNr = stateNr % 3 + 1;
        ShowLever();
        StartProjecting();
    }

    void StartProjecting();
    void StopFireBool() { fireIsOn = false; }

  private:
    void ShowLever() {
        static constexpr const char* kStates[] = {"Right", "Left", "Middle"};
        if (auto lever = Get<Animator>()) lever->Play(kStates[Clamp(stateNr, 1, 3) - 1]);
    }

    void ProjectorExplosion();
};
DESCRIBE_WITH_UNUSED(KTCCinemaSetSpeed, tp, fire, smokes, fireIsOn, UNUSED_FIELD(bool, extinguishing), stateNr,
                     UNUSED_FIELD(Ref<AudioClip>, sound), UNUSED_FIELD(Ref<Transform>, transform3d));
METHODS(KTCCinemaSetSpeed, StopFireBool);

// The projector. It runs only with a film in its closed case, and not while it is too hot.
class KTCCinemaProjector : public SwitchedProp {
    COMPONENT(KTCCinemaProjector, SwitchedProp)
    Ref<Sprite> onSprite;
    Ref<KTCCinemaSetSpeed> setSpeed;
    Ref<KTCCinemaRightFilmCase> rightFilmCase;
    Ref<SpriteRenderer> projectorLight;
    Ref<AudioClip> loopSound;
    Ref<StateMachineFSM> leftRotationTransform, rightRotationTransform;  // the reels
    Ref<Sprite> offSprite;

    void Start() override {
        whileOn.sound = LoopSound(loopSound);
        Listen(Get<KTClickableObject>()->OnPointerDown, &Self::HandleTap);
    }

    void WhenLoaded() override {  // not in Start, because the film isn't there yet
        if (rightFilmCase) Listen(rightFilmCase->OnOpened, &Self::HandleCaseOpened);
        if (!whileOn.sound.IsPlaying()) Switch(isOn && CanRun());  // after a pause it runs on
    }

    void Switch(bool on) override {
        constexpr auto kTurn = "ev0", kStop = "ev1";  // events of the reels
        Super::Switch(on);
        CancelAfter(&Self::CaseIsOpen);
        SetButtonLit(on);
        if (projectorLight) projectorLight->SetEnabled(on);
        for (auto& reel : {leftRotationTransform, rightRotationTransform})
            if (reel) reel->SendEvent(on ? kTurn : kStop);
        if (!setSpeed) return;
        if (on)
            setSpeed->StartProjecting();
        else
            setSpeed->fireIsOn = false;
    }

  protected:
    void HandleTap() override {
        if (isOn || CanRun()) {
            Super::HandleTap();
            return;
        }
        SetButtonLit(true);  // it can't run, so it only flashes
        After(0.5f, &Self::CaseIsOpen);
    }

  private:
    bool CanRun() const {
        return rightFilmCase && !rightFilmCase->isOpen && rightFilmCase->HasFilm() && !(setSpeed && setSpeed->fireIsOn);
    }

    void HandleCaseOpened() {
        if (isOn) Switch(false);
    }

    void SetButtonLit(bool on) { Get<SpriteRenderer>()->SetSprite(on ? onSprite : offSprite); }
    void CaseIsOpen() { SetButtonLit(false); }
};
DESCRIBE(KTCCinemaProjector, onSprite, isOn, setSpeed, rightFilmCase, projectorLight, loopSound, leftRotationTransform,
         rightRotationTransform, offSprite);

void KTCCinemaSetSpeed::StartProjecting() {
    CancelAfter(&Self::ProjectorExplosion);
    if (tp && tp->isOn && stateNr == 3) After(3, &Self::ProjectorExplosion);
}

void KTCCinemaSetSpeed::ProjectorExplosion() {
    if (!tp || !tp->isOn) return;
    for (auto& smoke : smokes)
        if (smoke) smoke->Play();
    if (fire) fire->FireUp();
    tp->Switch(false);
}

// The base of things that play one state of their animator to the end when they are tapped.
class AnimatesOnTap : public KTInteractive {
    COMPONENT(AnimatesOnTap, KTInteractive)
    void OnPointerDown(Vector2) override {
        if (playing) return;
        Get<Animator>()->Play(StateName());
        PlaySounds();
        playing.Begin(this, StateSeconds(), &Self::StopAnim);
    }

  protected:
    AnimatesOnTap() = default;
    virtual const char* StateName() const = 0;
    virtual float StateSeconds() const = 0;
    virtual void PlaySounds() = 0;
    TimedWork playing;

  private:
    void StopAnim() { Get<Animator>()->Play("Default"); }
};
DESCRIBE(AnimatesOnTap);

// An owl that speaks and flaps its wings.
class KTCCinemaOwl : public AnimatesOnTap {
    COMPONENT(KTCCinemaOwl, AnimatesOnTap)
    Ref<AudioClip> onClick1, wingsClapping, onClick2;  // at a tap the owl says onClick1 or onClick2

  protected:
    const char* StateName() const override { return "Owl"; }
    float StateSeconds() const override { return 2.2f; }
    void PlaySounds() override {
        PlaySoundHere(Random::Index(2) ? onClick1 : onClick2);
        PlaySoundHere(wingsClapping);
    }
};
DESCRIBE(KTCCinemaOwl, onClick1, wingsClapping, onClick2).NotSaved();

// A photo on the wall, in which somebody moves.
class KTCCinemaPictureOnTheWall : public AnimatesOnTap {
    COMPONENT(KTCCinemaPictureOnTheWall, AnimatesOnTap)
    Ref<AudioClip> sound;

  protected:
    const char* StateName() const override { return "Play"; }
    float StateSeconds() const override { return 2.1f; }
    void PlaySounds() override { PlaySoundHere(sound); }
};
DESCRIBE(KTCCinemaPictureOnTheWall, sound).NotSaved();

}  // namespace
