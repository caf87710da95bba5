/*
 * Shows the apps of a group one after the other as large pictures, and sends taps to the app that
 * is seen. Activate takes the apps and starts the routine YShow, which waits for each picture,
 * lets ShowGame swap it in, and notes the impression. The routine and the taps share games,
 * nextGame and activeGame, so at most one routine may run; its handle is turning. The two banners
 * at the end only choose pictures, buttons and placement, and then follow a group.
 */
#include "promotion/slides.h"

#include "engine/animate/tween.h"
#include "engine/audio/audio.h"
#include "promotion/system.h"

DESCRIBE(GameSlides::AnimationEntry, BannerImage, IconImage, Image, Animator, _isVisibleAnimatorKey);
DESCRIBE(GameSlides, _entries, _button, _animator, _isVisibleAnimatorKey, pressSound, _abTextureProperty, placement,
         _rectToScale, _defaultRezolutionWidth, _defaultRezolutionHeight, scaleLimits)
    .NotSaved();
METHODS(GameSlides, Click);

void GameSlides::AnimationEntry::SetIsVisible(bool on) const {
    if (Animator)
        Animator->SetBool(_isVisibleAnimatorKey, on);
    else
        Tween::FadeTo(BannerImage, on ? 1 : 0, 0.4f);
}

void GameSlides::Start() {
    if (_button) Listen(_button->onClick, &Self::Click);
    // The rest of the code uses only BannerImage, so an entry that names just Image gets it copied
    // here.
    for (auto& entry : _entries)
        if (!entry.BannerImage) entry.BannerImage = entry.Image;
}

Routine GameSlides::Activate(GamesGroup shownGroup, List<GameInfo> shownGames) {
    group = shownGroup;
    impressions = {};
    SetShown(!shownGames.empty());
    games = shownGames;
    // Stays on until YShow has shown the first picture or has run out of apps.
    SetIsWorking(!games.empty());
    // OnEnable may have called this already when the object was switched on. That does no harm, as
    // ShowNext stops a running routine before it starts another.
    ShowNext();
    // Until ShowGame sets the app that is seen, taps go to the first one, although the pictures
    // begin with the second.
    if (takesEarlyTaps && !activeGame && !games.empty()) activeGame = games[0];
    co_return;
}

void GameSlides::Deactivate() {
    // Must come before the list is cleared, since YShow uses its index in games again after
    // waiting.
    turning.Stop();
    games.clear();
    activeGame.reset();
    for (auto& entry : _entries) {
        // Entries that fade are hidden at once. Their fade is stopped first, or it would go on
        // changing the colour.
        if (entry.Animator || !entry.BannerImage) continue;
        Tween::Stop(entry.BannerImage);
        entry.BannerImage->SetColor(kWhite.WithAlpha(0));
    }
    SetShown(false);
}

void GameSlides::SetShown(bool on) {
    // Only switching off touches the bool. ShowGame sets it to true when there is a picture to
    // show.
    if (_animator && !on) _animator->SetBool(_isVisibleAnimatorKey, false);
    (_animator ? _animator->gameObject : gameObject)->SetActive(on);
}

void GameSlides::ShowNext() {
    turning.Stop();
    if (!games.empty()) turning = StartRoutine(YShow());
}

void GameSlides::Click() {
    if (!activeGame) return;
    PlaySound(pressSound, 0.6f);
    OrvellaSystem::Instance()->ListenGameClick(group, *activeGame, PlacementOf(*activeGame));
}

std::string GameSlides::PictureOf(const GameInfo& game) const {
    auto translated = game.Picture(_abTextureProperty + "_" + OrvellaSystem::Language());
    return translated.empty() ? game.Picture(_abTextureProperty) : translated;
}

Customizer GameSlides::PlacementOf(const GameInfo& game) const {
    // The first entry stands for all: the icon counts as part of what was shown only if there is a
    // place for it.
    bool hasIcon = !_entries.empty() && _entries[0].IconImage;
    auto* picture = _abTextureProperty.c_str();
    return hasIcon ? Customizer(placement, game, {kGameIcon, picture}) : Customizer(placement, game, {picture});
}

Routine GameSlides::YShow() {
    while (!games.empty()) {
        // Brings the index back into the list: with three apps the order is 1, 2, 0, and a single
        // app gets 1 % 1 = 0.
        nextGame %= games.size();
        auto game = games[nextGame];
        // Both requests are made before the first wait, so the icon needn't wait for the picture.
        auto picture = OrvellaSystem::Instance()->Files()->GetPictureAsync(PictureOf(game));
        auto icon = OrvellaSystem::Instance()->Files()->GetPictureAsync(game.Picture(kGameIcon));
        co_await UntilDone(picture);
        co_await UntilDone(icon);
        // An app without a picture leaves the list, and the same index then means the app after
        // it. If the last of three goes, 2 % 2 = 0 leads back to the first. A missing icon is no
        // reason to skip an app.
        if (!picture->value) {
            games.erase(games.begin() + long(nextGame));
            continue;
        }
        ShowGame(game, picture->value, icon->value);
        SetIsWorking(false);
        impressions.Add(group, game, PlacementOf(game));
        ++nextGame;
        // A single app stays on the screen, with no need to turn.
        if (games.size() == 1) co_return;
        co_await Seconds(_changeDisplayedGameDelay);
    }
    // Reached only when no app is left. SetShown comes last, as it may disable this object, and
    // OnDisable stops this routine.
    SetIsWorking(false);
    SetShown(false);
}

void GameSlides::ShowGame(const GameInfo& game, const Ref<Sprite>& picture, const Ref<Sprite>& icon) {
    activeGame = game;
    ShowTexts(game);
    if (_animator) _animator->SetBool(_isVisibleAnimatorKey, true);
    if (_entries.empty()) return;
    _entries[front].SetIsVisible(false);
    // With two entries front goes 0, 1, 0, so the new picture is set on the hidden entry while the
    // old one disappears.
    front = Wrap(front + 1, _entries.size());
    _entries[front].BannerImage->SetSprite(picture);
    if (auto& iconImage = _entries[front].IconImage) {
        iconImage->SetSprite(icon);
        iconImage->gameObject->SetActive(bool(icon));
    }
    _entries[front].SetIsVisible(true);
    if (_rectToScale) ResizeTargetRectTransform(*picture);
}

// Fits the frame to the picture.
void GameSlides::ResizeTargetRectTransform(const Sprite& picture) {
    constexpr float kSeconds = 0.4f;
    // The first size is kept, because later calls would otherwise scale a frame that is already
    // scaled.
    if (_defaultSize == Vector2()) _defaultSize = _rectToScale->SizeDelta();
    // A length of 4.5 with a usual 300 gives 4.5 * 100 / 300 = 1.5, so a frame 200 wide becomes
    // 300. Width and height are limited separately, which can change the proportions.
    auto part = [this](float length, float usual) { return Clamp(length * 100 / usual, scaleLimits.x, scaleLimits.y); };
    Vector2 size{_defaultSize.x * part(picture.Size().x, _defaultRezolutionWidth),
                 _defaultSize.y * part(picture.Size().y, _defaultRezolutionHeight)};
    Tween::Value(this, Vector3(_rectToScale->SizeDelta()), Vector3(size), kSeconds,
                 [frame = _rectToScale](Vector3 frameSize) { frame->SetSizeDelta(frameSize); });
}

namespace {

// A small picture in a corner of the start room.
class CornerBanner : public GameSlides {
    COMPONENT(CornerBanner, GameSlides)
    Ref<Button> _bufferOneButton, _bufferTwoButton;  // call Click; may be null

    CornerBanner() {
        placement = "cornerbanner";
        // Click does nothing until the first picture is shown.
        takesEarlyTaps = false;
        _abTextureProperty = "corner_icon";
    }

    void Start() override {
        Super::Start();
        for (auto& button : {_bufferOneButton, _bufferTwoButton})
            if (button) Listen(button->onClick, &Self::Click);
        Follow("corner");
    }

  protected:
    bool ShouldShowGame(const GameInfo& game) const override {
        if (Super::ShouldShowGame(game)) return true;
        LogWarning("Game " + game.PublicName + " have no " + _abTextureProperty + " or " + _abTextureProperty + "_" +
                   OrvellaSystem::Language());
        return false;
    }
};
DESCRIBE(CornerBanner, _bufferOneButton, _bufferTwoButton).NotSaved();

// A wide picture at its side.
class HorizontalBanner : public GameSlides {
    COMPONENT(HorizontalBanner, GameSlides)
    // For a banner with one picture that doesn't fade, instead of _entries and _button.
    Ref<Image> rawImageBanner;
    Ref<Button> smallBannerButton;
    Ref<Image> backgroundImage;  // may be null

    HorizontalBanner() {
        placement = "horizontalbanner";
        _abTextureProperty = kWideBanner;
    }

    void Start() override {
        // Both replacements must come before Super::Start, which listens to _button and goes
        // through _entries.
        if (rawImageBanner) _entries = {{.BannerImage = rawImageBanner}};
        if (smallBannerButton) _button = smallBannerButton;
        Super::Start();
        Follow("horizontal");
    }

  protected:
    bool ShouldShowGame(const GameInfo& game) const override {
        if (Super::ShouldShowGame(game)) return true;
        LogWarning("Option " + _abTextureProperty + " not defined on game " + game.PublicName + "!");
        return false;
    }

    void SetShown(bool on) override {
        Super::SetShown(on);
        // Switched separately, as they needn't lie below the object that Super switches.
        for (auto& image : {rawImageBanner, backgroundImage})
            if (image) image->gameObject->SetActive(on);
    }
};
DESCRIBE(HorizontalBanner, rawImageBanner, smallBannerButton, backgroundImage).NotSaved();

}  // namespace
