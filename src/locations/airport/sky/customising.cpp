/*
 * Lets the player choose paints and stickers for an aircraft and keeps the list of those that were
 * won. An UnlockableSaver hands its list of look numbers to a LookSelector, which lays these looks
 * out in a row, moves a frame over them with the arrows and applies the framed one with the green
 * button. A paint first goes into a gun, and it is stored in KTCAirportPlaneSkinSaver when the gun
 * has painted the whole aircraft; a sticker is stored there at once. The machine at the end shows
 * one of the screens at a time.
 */
#include "locations/airport/sky/customising.h"

#include <sstream>

#include "behaviours/animation/run_animation.h"
#include "behaviours/toolkit/first_children.h"
#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/work.h"
#include "behaviours/tools/held_tool.h"
#include "engine/animate/tween.h"

// ---- choosing looks

DESCRIBE(LookSelector, leftArrow, rightArrow, greenButton, rUnlockables, unlockables, selector, preview).NotSaved();
DESCRIBE(UnlockableSaver, unlockedIndices).NotSaved();
METHODS(UnlockableSaver, UpdateIndices, HandleAfterLoad, Reset);

// Looks that aren't in the row are moved far below and stay active.
static constexpr Vector3 kOutOfSight{0, -1000, 0};

void LookSelector::Start() {
    if (leftArrow) Listen(leftArrow->OnPointerDown, &Self::HandleLeftArrow);
    if (rightArrow) Listen(rightArrow->OnPointerDown, &Self::HandleRightArrow);
    if (greenButton) {
        greenButton->SetCollider(true);
        Listen(greenButton->OnPointerDown, &Self::HandleGreenButton);
    }
    ShowLooks();
}

// Finds the parent of the looks at the first call that succeeds and keeps it. A look's number is
// its child number there.
Ref<Transform> LookSelector::Looks() {
    if (!unlockables) unlockables = rUnlockables.GetTarget<Transform>();
    return unlockables;
}

// MoveFrame only adds to firstShown, so the sum can lie outside the list, and Wrap brings it back.
// With the numbers {0, 2, 5} and firstShown 2, place 1 gives index 3, which wraps to 0: look 0.
// The list must not be empty.
int LookSelector::LookNumberAt(int place) const { return Numbers()[Wrap(firstShown + place, Numbers().size())]; }
int LookSelector::Selected() const { return Numbers().empty() ? 0 : LookNumberAt(framePlace); }
// This reads unlockables directly, so Looks() must have found them before, as ShowLooks does. A
// look that stands for none, or has no picture, counts as white.
Color LookSelector::PaintOf(int look) const {
    auto picture = unlockables->Child(look)->Get<SpriteRenderer>();
    return IsNone(look) || !picture ? kWhite : picture->GetColor();
}

// Lays out the row anew from the list, firstShown and framePlace, so it has to run after each
// change to one of them.
void LookSelector::ShowLooks() {
    if (!Looks()) return;
    for (auto* look : unlockables->Children()) look->SetLocalPosition(kOutOfSight);
    int shown = int(std::min(Numbers().size(), Places().size()));
    for (int i = 0; i < shown; ++i) unlockables->Child(LookNumberAt(i))->SetPosition(Places()[i]->Position());
    // With nothing in the row, there is no place for the frame and no look to try on.
    if (!shown) return;
    if (selector) selector->SetPosition(Places()[framePlace]->Position());
    TryOn(Selected());
}

// Moves the frame within the row; at an end, the frame stays and the looks move on under it. With
// 5 places and 8 looks, a step right from place 4 adds 1 to firstShown, and place 4 then shows the
// next look. With 3 looks, a step right from place 2 changes nothing.
void LookSelector::MoveFrame(int direction) {
    int shown = int(std::min(Numbers().size(), Places().size()));
    int newPos = framePlace + direction;
    constexpr int kFullRow = 5;  // with fewer looks, the frame stops at both ends
    if (newPos >= 0 && newPos < shown)
        framePlace = newPos;
    else if (int count = int(Numbers().size()); count > shown || count >= kFullRow)
        firstShown += direction;
    ShowLooks();
}

void LookSelector::HandleGreenButton() {  // two screens may share the button: only the one that is shown answers
    if (!Numbers().empty() && gameObject->ActiveInHierarchy()) Apply(Selected());
}

void UnlockableSaver::Start() {
    auto screen = Screen();
    // A saver without a list of its own begins with the looks that are set on the screen.
    // Otherwise its list replaces the screen's in UpdateIndices.
    if (unlockedIndices.empty() && screen) unlockedIndices = screen->Indices();
    UpdateIndices();
    Super::Start();
}

bool UnlockableSaver::IsUnlocked(int look) const { return IsListed(unlockedIndices, look); }
// Adds a look once; a repeated number changes nothing. The number must be that of an existing
// child, which SetData checks before it calls this.
void UnlockableSaver::Unlock(int look) {
    if (IsUnlocked(look)) return;
    unlockedIndices.push_back(look);
    auto screen = Screen();
    if (auto looks = screen ? screen->Looks() : nullptr) ShowOnly(FirstChildren(looks->Child(look), 2), 1);
    UpdateIndices();
}

// The saver's list is the one that counts: it overwrites the screen's list, so a number added only
// on the screen would be lost here.
void UnlockableSaver::UpdateIndices() {
    auto screen = Screen();
    if (!screen) return;
    screen->Indices() = unlockedIndices;
    screen->ShowLooks();
}

// This only moves the saver's own children out of sight. The list of unlocked looks stays, and
// UpdateIndices can lay them out again.
void UnlockableSaver::Reset() {
    for (auto* look : transform->Children()) look->SetLocalPosition(kOutOfSight);
}

void UnlockableSaver::HandleAfterLoad() {
    Reset();
    UpdateIndices();
}

// The numbers are written with a space after each: {0, 2, 5} becomes "0 2 5 ".
std::string UnlockableSaver::GetData() {
    std::string data;
    for (int look : unlockedIndices) data += std::to_string(look) + " ";
    return data;
}

// Adds the saved looks to those already unlocked and removes none. Reading stops at the first word
// that isn't a number, and numbers without a child are passed over.
void UnlockableSaver::SetData(const std::string& data) {
    auto screen = Screen();
    auto looks = screen ? screen->Looks() : nullptr;
    std::istringstream numbers(data);
    for (int look; numbers >> look;)
        if (looks && look >= 0 && look < looks->ChildCount()) Unlock(look);
}

namespace {

// Saves which paints were won.
class KTCAirportPaintUnlockableSaver : public UnlockableSaver {
    COMPONENT(KTCAirportPaintUnlockableSaver, UnlockableSaver)
    RComponent rPaint;  // the screen
    Ref<LookSelector> Screen() const override { return rPaint.GetTarget<LookSelector>(); }
};
DESCRIBE(KTCAirportPaintUnlockableSaver, rPaint).NotSaved().Ignores({"paint"});

// Saves which stickers were won.
class KTCAirportStickerUnlockableSaver : public UnlockableSaver {
    COMPONENT(KTCAirportStickerUnlockableSaver, UnlockableSaver)
    RComponent rSticker;  // the screen
    Ref<LookSelector> Screen() const override { return rSticker.GetTarget<LookSelector>(); }
};
DESCRIBE(KTCAirportStickerUnlockableSaver, rSticker).NotSaved().Ignores({"sticker"});

// ---- paint

// A paint gun with one colour in it. When it is held over the aircraft for a moment, it paints the whole aircraft.
class PaintGun : public HeldTool {
    COMPONENT(PaintGun, HeldTool)
    Color paint = kWhite;
    bool isFilled = false;
    RComponent tank;  // the picture of the paint in the gun
    Effect spray;
    Ref<AudioClip> sound;

    // The gun counts as filled from the first moment, even while the paint is still seen running
    // in.
    void Fill(Color color, float seconds) {  // how long the paint runs in; 0: the gun is full at once
        paint = color;
        isFilled = true;
        ShowPaint();
        auto picture = tank.GetTarget<SpriteRenderer>();
        if (!picture) return;
        Tween::Stop(picture);
        // ScaleFrom grows the picture to the scale it has now. A tween stopped halfway would leave
        // it too small, so the full scale is set first.
        picture->transform->SetLocalScale({1, 1, 1});
        if (seconds > 0) Tween::ScaleFrom(picture, {0, 0}, seconds);
    }

    void Start() override {
        whileOn = {.sound = LoopSound(sound), .effect = spray};
        Super::Start();
    }

    void WhenLoaded() override { ShowPaint(); }
    void OnPointerHold(Vector2) override {
        // What counts is the place of the spray, not that of the finger. An empty gun gets no
        // target and so doesn't work.
        Vector2 nozzle = spray->transform->Position();
        WorkOn(isFilled ? Find<KTCAirportForwardPlanePimps>(nozzle).get() : nullptr);
    }

  protected:
    Routine YWork() override {
        Switch(true);
        auto plane = Target<KTCAirportForwardPlanePimps>();
        Color before = plane->Paint();
        // The plane can disappear during the 1.2 seconds, so each step checks it. The colour runs
        // from the one the plane had at the start to the gun's.
        co_await Over(1.2f, [plane, before, this](float part) {
            if (plane) plane->ShowPaint(Lerp(before, paint, part));
        });
        // The colour is stored only after the whole time. Work that is broken off earlier leaves
        // the stored colour as it was.
        if (auto& town = KTCAirportPlaneSkinSaver::Instance) town->SetColor(paint);
        Switch(false);
    }

    void Rest() override {
        // Takes back a colour that was only partly painted.
        if (auto plane = Target<KTCAirportForwardPlanePimps>()) plane->ShowTownLook();
        Switch(false);
    }

  private:
    void ShowPaint() {
        spray.SetColor(paint);
        auto picture = tank.GetTarget<SpriteRenderer>();
        if (!picture) return;
        picture->SetColor(paint);
        picture->SetEnabled(isFilled);
    }
};
DESCRIBE(PaintGun, paint, isFilled, tank, spray, sound);

// The screen for paints. It mixes the chosen paint, and fills it into the gun in the holder. In a thing that isn't a
// PaintGun, the third part of its first child is the paint.
class KTCAirportPaintSelector : public LookSelector {
    COMPONENT(KTCAirportPaintSelector, LookSelector)
    List<int> colorIndices;
    List<Ref<Transform>> colorPoses;
    Ref<SpriteRenderer> miniPlane;  // shows the chosen paint, too
    RComponent rBigPlane, rBigPlaneMask;
    Ref<GameObject> mixingAnim;
    List<Ref<SpriteRenderer>> mixingSprites;  // in the colour that is mixed now; the children of mixingAnim, unless set
    Ref<SpriteRenderer> mixerBase;            // in the colour that was mixed last
    Ref<AudioClip> pourSound;
    List<Ref<BoxCollider2D>> topButtonColliders;  // locked while the paint is mixed
    RComponent rGunSocket;

    void Start() override {
        Super::Start();
        pouring = LoopSound(pourSound);
        if (!mixingAnim) return;
        // Parts set by hand are kept; only an empty list is filled from the first three children.
        if (mixingSprites.empty())
            for (auto& part : FirstChildren(mixingAnim->transform, 3))
                mixingSprites.push_back(part->Get<SpriteRenderer>());
        mixingAnim->SetActive(false);
    }

    void WhenLoaded() override { MakeTouchable(Gun()); }

    List<int>& Indices() override { return colorIndices; }
    void ShowLook(Color paint, int) override {
        for (auto* holder : {&rBigPlane, &rBigPlaneMask})
            if (auto picture = holder->GetTarget<SpriteRenderer>()) picture->SetColor(paint);
    }

  protected:
    const List<Ref<Transform>>& Places() const override { return colorPoses; }
    void TryOn(int look) override {
        auto& saved = KTCAirportPlaneSkinSaver::Instance;
        // The preview gets the framed paint together with the stored sticker, so the player sees
        // both as they would be on the aircraft.
        if (preview) preview->ShowLook(PaintOf(look), saved ? saved->stickerIndex : 0);
        if (miniPlane) miniPlane->SetColor(PaintOf(look));
    }

    // Starts the mixing, if there is a gun in the holder and nothing is being mixed yet. Pour
    // comes after 2 seconds and HandleFilled after 4. The colour is kept in paintColor, so moving
    // the frame in the meantime doesn't change what is poured.
    void Apply(int look) override {
        auto gun = Gun();
        if (!gun || mixing) return;
        paintColor = PaintOf(look);
        for (auto& sprite : mixingSprites)
            if (sprite) sprite->SetColor(paintColor);
        SetMixing(true);
        After(kMixing, &Self::Pour);
        mixing.Begin(this, kMixing + kPouring, &Self::HandleFilled);
        mixing.lock.CloseAll(gun);
        mixing.lock.Close(greenButton.get());
        // The top buttons have a lock of their own because ShowMixed opens it when the mixing
        // ends, while the paint still runs into the gun.
        for (auto& button : topButtonColliders) topButtons.Close(Ref<Collider2D>(button));
    }

  private:
    static constexpr float kMixing = 2, kPouring = 2;  // seconds

    // Null if there is no socket or nothing in it. Each step asks again and doesn't rely on the
    // gun that was there at the start.
    Ref<KTDraggableObject> Gun() const {
        auto socket = rGunSocket.GetTarget<KTSocket>();
        return socket ? socket->FirstPresent() : nullptr;
    }

    // Both kinds of gun take their colour from paintColor. For a thing that isn't a PaintGun,
    // nothing happens unless its first child has at least three children.
    void FillGun(const Ref<KTDraggableObject>& held, float seconds) {
        if (auto gun = held->Get<PaintGun>()) {
            gun->Fill(paintColor, seconds);
            return;
        }
        auto* pictures = held->NumOfChilds() ? held->transform->Child(0) : nullptr;
        auto* tank = pictures && pictures->ChildCount() > 2 ? pictures->Child(2) : nullptr;
        if (!tank) return;
        if (auto paint = tank->Get<SpriteRenderer>()) paint->SetColor(paintColor);
        Tween::ScaleTo(tank, {1, 1, 1}, seconds);
    }

    void SetMixing(bool on) {
        if (!mixingAnim) return;
        mixingAnim->SetActive(on);
        RunAnimation(mixingAnim->Get<KTEObjectAnimation>(), on);
    }

    void Pour() {
        ShowMixed();
        auto gun = Gun();
        if (!gun) return;
        FillGun(gun, kPouring);
        pouring.Play();
    }

    void ShowMixed() {
        SetMixing(false);
        topButtons.Open();
        if (mixerBase) mixerBase->SetColor(paintColor);
    }

    void HandleFilled() {
        // A Pour that is still to come would start the sound and the filling again. The steps
        // below repeat its results, so the gun ends up full whether Pour has run or not.
        CancelAfter(&Self::Pour);
        pouring.Stop();
        ShowMixed();
        auto gun = Gun();
        if (!gun) return;
        // With 0 seconds the gun is full at once, whatever the running picture has reached.
        FillGun(gun, 0);
        Tween::ShakeRotation(gun->Sprites(), {0, 0, 8}, 2);
    }

    TimedWork mixing;
    TouchLock topButtons;
    OwnSound pouring;
    Color paintColor = kWhite;
};
DESCRIBE(KTCAirportPaintSelector, colorIndices, colorPoses, miniPlane, rBigPlane, rBigPlaneMask, mixingAnim,
         mixingSprites, mixerBase, pourSound, topButtonColliders, rGunSocket)
    .NotSaved();

// ---- stickers

// The screen for stickers. It puts the chosen sticker on the aircraft. The first entry stands for no sticker.
class KTCAirportStickerChanger : public LookSelector {
    COMPONENT(KTCAirportStickerChanger, LookSelector)
    List<int> stickerIndices;
    List<Ref<Transform>> stickerPoses;
    Ref<Transform> stickersOnPlane;  // shows the chosen sticker, too: the child with its number
    // On which a new sticker lands: an aircraft, or an object with one child for each look.
    Ref<KTCAirportForwardPlanePimps> bigPlane;
    RGameObject rStickersOnBigPlane;
    Ref<AudioClip> sound;
    float animDuration = 0.8f;                                  // seconds of the sticker's flight
    AnimationCurve curvePosX, curvePosY, curveScale, curveRot;  // of this flight, from 0 to 1; empty: it only shrinks

    List<int>& Indices() override { return stickerIndices; }
    void ShowLook(Color, int sticker) override {
        // Child 0 stands for no sticker, so 0 becomes -1, a number that no child has, and all of
        // them are hidden.
        if (auto stickers = rStickersOnBigPlane.Target())
            ShowOnlyChild(stickers->transform, sticker > 0 ? sticker : -1);
    }

  protected:
    const List<Ref<Transform>>& Places() const override { return stickerPoses; }
    void TryOn(int look) override {
        int sticker = IsNone(look) ? 0 : look;
        auto& saved = KTCAirportPlaneSkinSaver::Instance;
        // The counterpart of the paint screen: here the stored paint goes with the framed sticker.
        if (preview) preview->ShowLook(saved ? saved->paintColor : kWhite, sticker);
        ShowOnlyChild(stickersOnPlane.get(), look);
    }

    void Apply(int look) override {
        auto& saved = KTCAirportPlaneSkinSaver::Instance;
        int sticker = IsNone(look) ? 0 : look;
        // Choosing the sticker that is already on the aircraft doesn't let it land again.
        if (!saved || saved->stickerIndex == sticker) return;
        saved->SetSticker(sticker);
        // A flight of the sticker chosen before must not go on beside the new one.
        StopAllRoutines();
        if (sticker == 0) return;
        PlaySound(sound);
        auto onBigPlane = bigPlane ? bigPlane->Stickers() : List<Ref<GameObject>>();
        // The aircraft's list has no entry for "no sticker", but the object below has a child for
        // it. Sticker 3 is therefore entry 2 here and child 3 there, and the two checks of the
        // range differ in the same way.
        if (sticker <= int(onBigPlane.size())) Land(onBigPlane[sticker - 1]);
        auto stickers = rStickersOnBigPlane.Target();
        if (stickers && sticker < stickers->transform->ChildCount())
            Land(stickers->transform->Child(sticker)->gameObject);
    }

  private:
    // The scale curve alone decides: with keys in it, all four curves move the sticker. Without
    // them it shrinks from scale 4 to its own size while it shakes.
    void Land(const Ref<GameObject>& sticker) {
        if (!curveScale.keys.empty()) {
            StartRoutine(Fly(sticker->transform));
            return;
        }
        Tween::ScaleFrom(sticker, {4, 4}, animDuration).Ease(Ease::OutBack);
        Tween::PunchRotation(sticker, {0, 0, 60}, animDuration);
    }

    Routine Fly(Ref<Transform> sticker) {
        // Fly returns the routine at once, so the function keeps its own copy of the sticker and
        // checks at each step that it still exists. The curves give whole local values and not
        // offsets: where they end, the sticker stays.
        return Over(animDuration, [=, this](float part) {
            if (!sticker) return;
            sticker->SetLocalPosition({curvePosX.Evaluate(part), curvePosY.Evaluate(part), 0});
            sticker->SetLocalEuler({0, 0, curveRot.Evaluate(part)});
            sticker->SetLocalScale(Vector3(1, 1, 1) * curveScale.Evaluate(part));
        });
    }
};
DESCRIBE(KTCAirportStickerChanger, stickerIndices, stickerPoses, stickersOnPlane, bigPlane, rStickersOnBigPlane, sound,
         animDuration, curvePosX, curvePosY, curveScale, curveRot)
    .NotSaved()
    .Ignores({"topButtonColliders", "stickersOnSmallPlane"});

// A sticker on the wall. A tap lets it grow to its full size: to a scale, or else from nothing to a width and height.
class KTCAirportStickerApplying : public KTInteractive {
    COMPONENT(KTCAirportStickerApplying, KTInteractive)
    bool apply = false;  // the sticker is growing
    float fullSize = 0;  // the scale; 0: its picture grows to kFull

    void OnPointerDown(Vector2) override {
        // Taps don't restart the growth while it runs. When it is over, a new tap lets the sticker
        // grow again.
        if (apply) return;
        apply = true;
        Grow().Then(this, [this] { apply = false; });
    }

  private:
    static constexpr Vector2 kFull{5.37f, 4.55f};
    // With fullSize 2 the object grows to scale 2. With 0 its scale stays, and the size of the
    // picture follows the part: halfway it is 2.685 by 2.275.
    Tween Grow() {
        if (fullSize > 0) return Tween::ScaleTo(this, {fullSize, fullSize}, 0.6f).Ease(Ease::OutBack);
        return Tween::Value(this, 0, 1, 0.27f, [picture = Get<SpriteRenderer>()](float part) {
            if (picture) picture->SetSize(kFull * part);
        });
    }
};
DESCRIBE(KTCAirportStickerApplying, apply, fullSize).NotSaved();

// ---- the machine

// The machine with the screens for vehicles, paints and stickers. Its top buttons choose the screen. A pressed button
// stays down until another one is pressed: its part "Cap" is smaller, or its animation shows the last picture.
class KTCAirportPainMachine : public KTBehaviour {
    COMPONENT(KTCAirportPainMachine, KTBehaviour)
    Ref<KTClickableObject> topButtonCar, topButtonPaint, topButtonSticker;
    Ref<GameObject> carChanger, paintChanger, stickerChanger;     // the screens; carChanger can be null
    Ref<GameObject> paintUnlockables, stickerUnlockables;         // their looks, if they aren't on the screens
    Ref<GameObject> onScreenPlane, psGreenBtn, onScreenStickers;  // for paints and stickers; they may be null
    Ref<LookSelector> paintChangerScript, stickerChangerScript;

    void Start() override {
        if (topButtonCar) Listen(topButtonCar->OnPointerDown, &Self::ClickedCar);
        if (topButtonPaint) Listen(topButtonPaint->OnPointerDown, &Self::ClickedPaint);
        if (topButtonSticker) Listen(topButtonSticker->OnPointerDown, &Self::ClickedSticker);
        // One screen is open from the beginning: the one for vehicles if it has a button, or else
        // the one for paints.
        if (topButtonCar)
            ClickedCar();
        else
            ClickedPaint();
    }

  private:
    void ClickedCar() { OpenScreen(topButtonCar, carChanger); }
    void ClickedPaint() {
        OpenScreen(topButtonPaint, paintChanger);
        // ShowLooks also tries on the framed look, so the preview follows this screen's choice
        // again after another screen was open.
        if (paintChangerScript) paintChangerScript->ShowLooks();
    }

    void ClickedSticker() {
        OpenScreen(topButtonSticker, stickerChanger);
        if (stickerChangerScript) stickerChangerScript->ShowLooks();
    }

    // Brings all buttons, screens and shared parts into line with the pressed button, whatever was
    // open before.
    void OpenScreen(const Ref<KTClickableObject>& button, const Ref<GameObject>& screen) {
        for (auto& top : {topButtonCar, topButtonPaint, topButtonSticker}) {
            if (!top) continue;
            ShowPressed(*top, top == button);
            top->SetCollider(true);
        }
        // The lock is opened for the button pressed before and then closed for the new one, so
        // only the button that is down ignores taps.
        down.Open();
        down.Close(button.get());
        for (auto& changer : {carChanger, paintChanger, stickerChanger}) SetShown(changer, changer == screen);
        SetShown(paintUnlockables, screen == paintChanger);
        SetShown(stickerUnlockables, screen == stickerChanger);
        // These parts belong to paints and stickers alike, so they are hidden only on the screen
        // for vehicles.
        for (auto& part : {onScreenPlane, psGreenBtn, onScreenStickers}) SetShown(part, screen != carChanger);
    }

    // A button with a "Cap" shows it at three quarters of its size while pressed. One without it
    // uses its FrameAnimation instead.
    static void ShowPressed(const KTClickableObject& button, bool on) {
        if (auto cap = button.transform->FindChild("Cap"))
            cap->SetLocalScale(Vector3(1, 1, 1) * (on ? 0.75f : 1));
        else
            PutAtStartOrEnd(button.Get<FrameAnimation>(), on);
    }

    TouchLock down;
};
DESCRIBE(KTCAirportPainMachine, topButtonCar, topButtonPaint, topButtonSticker, carChanger, paintChanger,
         stickerChanger, paintUnlockables, stickerUnlockables, onScreenPlane, psGreenBtn, onScreenStickers,
         paintChangerScript, stickerChangerScript)
    .NotSaved();

}  // namespace
