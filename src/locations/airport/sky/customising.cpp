#include "locations/airport/sky/customising.h"

#include <sstream>

#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/work.h"
#include "behaviours/tools/held_tool.h"
#include "engine/animate/tween.h"

// ---- choosing looks

DESCRIBE(LookSelector, leftArrow, rightArrow, greenButton, unlockables, indices, places, selector, preview).NotSaved();
DESCRIBE(UnlockableSaver, unlockedIndices, screen).NotSaved();

void LookSelector::Start() {
    Listen(leftArrow->OnPointerDown, &Self::HandleLeftArrow);
    Listen(rightArrow->OnPointerDown, &Self::HandleRightArrow);
    Listen(greenButton->OnPointerDown, &Self::HandleGreenButton);
    ShowLooks();
}

int LookSelector::LookNumberAt(int place) const {
    int count = int(indices.size());
    return indices[Wrap(firstShown + place, count)];
}

int LookSelector::Selected() const { return indices.empty() ? 0 : LookNumberAt(selectPos); }

void LookSelector::ShowLooks() {
    for (auto* look : unlockables->Children()) look->gameObject->SetActive(false);
    int shown = int(std::min(indices.size(), places.size()));
    for (int i = 0; i < shown; ++i) {
        auto* look = unlockables->Child(LookNumberAt(i));
        look->SetPosition(places[i]->Position());
        look->gameObject->SetActive(true);
    }
    if (!shown) return;
    selector->SetPosition(places[selectPos]->Position());
    TryOn(Selected());
}

void LookSelector::MoveFrame(int direction) {
    int shown = int(std::min(indices.size(), places.size()));
    int newPos = selectPos + direction;
    if (newPos >= 0 && newPos < shown)
        selectPos = newPos;
    else if (indices.size() >= places.size())
        firstShown += direction;
    ShowLooks();
}

void LookSelector::HandleGreenButton() {
    if (!indices.empty()) Apply(Selected());
}

bool UnlockableSaver::IsUnlocked(int look) const { return IsListed(unlockedIndices, look); }
void UnlockableSaver::Unlock(int look) {
    if (IsUnlocked(look)) return;
    unlockedIndices.push_back(look);
    UpdateIndices();
}

void UnlockableSaver::UpdateIndices() {
    screen->indices = unlockedIndices;
    screen->ShowLooks();
}

std::string UnlockableSaver::GetData() {
    std::string data;
    for (int look : unlockedIndices) data += std::to_string(look) + " ";
    return data;
}

void UnlockableSaver::SetData(const std::string& data) {
    std::istringstream looks(data);
    for (int look; looks >> look;)
        if (look >= 0 && look < screen->unlockables->ChildCount()) Unlock(look);
}

namespace {

// Saves which paints were won.
class KTCAirportPaintUnlockableSaver : public UnlockableSaver {
    COMPONENT(KTCAirportPaintUnlockableSaver, UnlockableSaver)
};
DESCRIBE(KTCAirportPaintUnlockableSaver).NotSaved();

// Saves which stickers were won.
class KTCAirportStickerUnlockableSaver : public UnlockableSaver {
    COMPONENT(KTCAirportStickerUnlockableSaver, UnlockableSaver)
};
DESCRIBE(KTCAirportStickerUnlockableSaver).NotSaved();

// ---- paint

// A paint gun with one colour in it. When it is held over the aircraft for a moment, it paints the whole aircraft.
class PaintGun : public HeldTool {
    COMPONENT(PaintGun, HeldTool)
    Color paint = kWhite;
    bool isFilled = false;
    RComponent tank;  // the picture of the paint in the gun
    Effect spray;
    Ref<AudioClip> sound;

    void Fill(Color color, float seconds) {  // how long the paint runs in; 0: the gun is full at once
        paint = color;
        isFilled = true;
        ShowPaint();
        auto picture = tank.GetTarget<SpriteRenderer>();
        if (!picture) return;
        Tween::Stop(picture);
        picture->transform->SetLocalScale({1, 1, 1});
        if (seconds > 0) Tween::ScaleFrom(picture, {0, 0}, seconds);
    }

    void Start() override {
        whileOn = {.sound = LoopSound(sound), .effect = spray};
        Super::Start();
    }

    void WhenLoaded() override { ShowPaint(); }
    void OnPointerHold(Vector2) override {
        Vector2 nozzle = spray->transform->Position();
        WorkOn(isFilled ? Find<KTCAirportForwardPlanePimps>(nozzle).get() : nullptr);
    }

  protected:
    Routine YWork() override {
        Switch(true);
        auto plane = Target<KTCAirportForwardPlanePimps>();
        Color before = plane->planeColor;
        co_await Over(1.2f, [plane, before, this](float part) {
            if (plane) plane->ShowPaint(Lerp(before, paint, part));
        });
        KTCAirportPlaneSkinSaver::SetColor(paint);
        Switch(false);
    }

    void Rest() override {
        if (auto plane = Target<KTCAirportForwardPlanePimps>()) plane->ShowLook();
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

// The screen for paints. It mixes the chosen paint, and fills it into the gun in the holder.
class KTCAirportPaintSelector : public LookSelector {
    COMPONENT(KTCAirportPaintSelector, LookSelector)
    Ref<GameObject> mixingAnim;
    List<Ref<SpriteRenderer>> mixingSprites;  // in the colour that is mixed now
    Ref<SpriteRenderer> mixerBase;                   // in the colour that was mixed last
    Ref<AudioClip> pourSound;
    List<Ref<BoxCollider2D>> topButtonColliders;  // locked until the gun is full
    RComponent rGunSocket;

    void Start() override {
        Super::Start();
        pouring = LoopSound(pourSound);
        mixingAnim->SetActive(false);
    }

  protected:
    void TryOn(int look) override {
        auto& saved = KTCAirportPlaneSkinSaver::Instance;
        preview->ShowPreview(PaintOf(look), saved ? saved->stickerIndex : 0);
    }

    void Apply(int look) override {
        auto gun = Gun();
        if (!gun || mixing) return;
        paintColor = PaintOf(look);
        for (auto& sprite : mixingSprites) sprite->SetColor(paintColor);
        mixingAnim->SetActive(true);
        After(kMixing, &Self::Pour);
        mixing.Begin(this, kMixing + kPouring, &Self::HandleFilled);
        mixing.lock.CloseAll(gun);
        mixing.lock.Close(greenButton.get());
        for (auto& button : topButtonColliders) mixing.lock.Close(Ref<Collider2D>(button));
    }

  private:
    static constexpr float kMixing = 2, kPouring = 2;  // seconds

    Ref<PaintGun> Gun() const {
        auto socket = rGunSocket.GetTarget<KTSocket>();
        auto held = socket ? socket->FirstPresent() : nullptr;
        return GetFrom<PaintGun>(held);
    }

    void Pour() {
        ShowMixed();
        auto gun = Gun();
        if (!gun) return;
        gun->Fill(paintColor, kPouring);
        pouring.Play();
    }

    void ShowMixed() {
        mixingAnim->SetActive(false);
        mixerBase->SetColor(paintColor);
    }

    void HandleFilled() {
        CancelAfter(&Self::Pour);
        pouring.Stop();
        ShowMixed();
        auto gun = Gun();
        if (!gun) return;
        gun->Fill(paintColor, 0);
        Tween::ShakeRotation(gun->Draggable()->Sprites(), {0, 0, 8}, 0.8f);
    }

    TimedWork mixing;
    OwnSound pouring;
    Color paintColor = kWhite;
};
DESCRIBE(KTCAirportPaintSelector, mixingAnim, mixingSprites, mixerBase, pourSound, topButtonColliders, rGunSocket)
    .NotSaved();

// ---- stickers

// The screen for stickers. It puts the chosen sticker on the aircraft. The first entry stands for no sticker.
class KTCAirportStickerChanger : public LookSelector {
    COMPONENT(KTCAirportStickerChanger, LookSelector)
    Ref<KTCAirportForwardPlanePimps> bigPlane;  // on which a new sticker lands
    Ref<AudioClip> sound;
    float animDuration = 0.8f;

  protected:
    void TryOn(int look) override {
        auto& saved = KTCAirportPlaneSkinSaver::Instance;
        preview->ShowPreview(saved ? saved->paintColor : kWhite, look);
    }

    void Apply(int look) override {
        auto& saved = KTCAirportPlaneSkinSaver::Instance;
        if (!saved || saved->stickerIndex == look) return;
        saved->SetSticker(look);
        PlaySound(sound);
        if (!bigPlane || look < 1 || look > int(bigPlane->stickerGos.size())) return;
        auto& sticker = bigPlane->stickerGos[look - 1];
        Tween::ScaleFrom(sticker, {4, 4}, animDuration).Ease(Ease::OutBack);
        Tween::PunchRotation(sticker, {0, 0, 60}, animDuration);
    }
};
DESCRIBE(KTCAirportStickerChanger, bigPlane, sound, animDuration).NotSaved();

// A sticker on the wall. A tap lets it grow to its full size.
class KTCAirportStickerApplying : public KTInteractive {
    COMPONENT(KTCAirportStickerApplying, KTInteractive)
    bool apply = false;  // the sticker is growing
    float fullSize = 1;

    void OnPointerDown(Vector2) override {
        if (apply) return;
        apply = true;
        Tween::ScaleTo(this, {fullSize, fullSize}, 0.6f).Ease(Ease::OutBack).Then(this, [this] { apply = false; });
    }
};
DESCRIBE(KTCAirportStickerApplying, apply, fullSize).NotSaved();

// ---- the machine

// The machine with the screens for vehicles, paints and stickers. Its top buttons choose the screen. A pressed button
// stays down until another one is pressed.
class KTCAirportPainMachine : public KTBehaviour {
    COMPONENT(KTCAirportPainMachine, KTBehaviour)
    Ref<KTClickableObject> topButtonCar, topButtonPaint, topButtonSticker;
    Ref<GameObject> carChanger, paintChanger, stickerChanger;  // the screens; carChanger can be null
    Ref<GameObject> onScreenPlane;                             // the preview for paints and stickers
    Ref<LookSelector> paintChangerScript, stickerChangerScript;

    void Start() override {
        if (topButtonCar) Listen(topButtonCar->OnPointerDown, &Self::ClickedCar);
        Listen(topButtonPaint->OnPointerDown, &Self::ClickedPaint);
        Listen(topButtonSticker->OnPointerDown, &Self::ClickedSticker);
        if (topButtonCar)
            ClickedCar();
        else
            ClickedPaint();
    }

  private:
    void ClickedCar() { OpenScreen(topButtonCar, carChanger); }
    void ClickedPaint() {
        OpenScreen(topButtonPaint, paintChanger);
        paintChangerScript->ShowLooks();
    }

    void ClickedSticker() {
        OpenScreen(topButtonSticker, stickerChanger);
        stickerChangerScript->ShowLooks();
    }

    void OpenScreen(const Ref<KTClickableObject>& button, const Ref<GameObject>& screen) {
        for (auto& top : {topButtonCar, topButtonPaint, topButtonSticker})
            if (top) top->transform->FindChild("Cap")->SetLocalScale(Vector3(1, 1, 1) * (top == button ? 0.75f : 1));
        down.Open();
        down.Close(button.get());
        for (auto& changer : {carChanger, paintChanger, stickerChanger})
            if (changer) changer->SetActive(changer == screen);
        onScreenPlane->SetActive(screen != carChanger);
    }

    TouchLock down;
};
DESCRIBE(KTCAirportPainMachine, topButtonCar, topButtonPaint, topButtonSticker, carChanger, paintChanger,
         stickerChanger, onScreenPlane, paintChangerScript, stickerChangerScript)
    .NotSaved();

}  // namespace
