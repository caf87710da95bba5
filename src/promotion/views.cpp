#include "promotion/views.h"

#include "engine/animate/tween.h"
#include "engine/device/http.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "map/app_places.h"
#include "promotion/system.h"
#include "shell/translation.h"

DESCRIBE(PromotionScreenGameElement, _rawImage, _titleText, _descriptionText, _isFreeGameObject, _isInstalledGameObject,
         _isWorkingGameObject, _noInternetGameObject, pressSound, placement)
    .NotSaved();
METHODS(PromotionScreenGameElement, Click);
DESCRIBE(GameSlides::AnimationEntry, BannerImage, IconImage);
DESCRIBE(GameSlides, _entries, _titleText, _descriptionText, _isFreeGameObject, pressSound, _abTextureProperty,
         _descriptionPropertyKey, placement, _changeDisplayedGameDelay, _rectToScale, _defaultRezolutionWidth,
         _defaultRezolutionHeight)
    .NotSaved();
METHODS(GameSlides, Click);

void ShowTranslated(const Ref<Text>& text, const std::string& key) {
    if (text) text->SetText(OrvellaSystem::Instance()->Translate(key));
}

static void SetMark(const Ref<GameObject>& mark, bool on) {
    if (mark) mark->SetActive(on);
}

// ---- one app

Wait TimeSlicer::WaitDrifting() {
    _topStack = std::max(_topStack + seconds, Time::Now());
    return Seconds(_topStack - Time::Now());
}

void PromotionScreenGameElement::Initialize(const GamesGroup& of, const GameInfo& shown, const Wait& turn) {
    group = of;
    game = shown;
    gameObject->name = game.BundleIdentifier;
    ShowTranslated(_titleText, game.Text("game_name"));
    ShowTranslated(_descriptionText, game.Text("game_description"));
    SetMark(_isFreeGameObject, game.IsTrue("is_free"));
    SetMark(_isInstalledGameObject, GPSAppHandler::CheckIfGameIsInstalled(game.BundleIdentifier));
    SetMark(_isWorkingGameObject, true);
    SetMark(_noInternetGameObject, false);
    _rawImage->SetOverrideSprite(nullptr);
    showing.Stop();
    showing = OrvellaSystem::Instance()->StartRoutine(YShow(turn));  // not on itself: its object may still be hidden
}

void PromotionScreenGameElement::ShowProgress(size_t progress, size_t total) {
    auto picture = GetFrom<Image>(_isWorkingGameObject);
    if (picture && total) picture->SetFillAmount(float(progress) / float(total));
}

Routine PromotionScreenGameElement::YShow(Wait turn) {
    Ref<PromotionScreenGameElement> self = this;
    co_await turn;
    if (!self) co_return;
    auto showProgress = [self](size_t progress, size_t total) {
        if (self) self->ShowProgress(progress, total);
    };
    auto icon = OrvellaSystem::Instance()->Files()->GetPictureAsync(game.Picture(kGameIcon), showProgress);
    co_await UntilDone(icon);
    if (self) {
        SetMark(_isWorkingGameObject, false);
        SetMark(_noInternetGameObject, !icon->value && Network::Reachable() == Reachability::None);
        _rawImage->SetOverrideSprite(icon->value);
    }
    while (self && !self->IsInView()) co_await Seconds(0.5f);
    if (self) OrvellaSystem::Instance()->ListenImpression(group, game, {placement, game, {kGameIcon}});
}

bool PromotionScreenGameElement::IsInView() const {
    auto* canvas = Canvas::Of(this);
    auto area = [](const Component* widget) { return static_cast<RectTransform*>(widget->transform)->WorldRect(); };
    return gameObject->ActiveInHierarchy() && canvas && area(canvas->Outermost()).Overlaps(area(this));
}

void PromotionScreenGameElement::Click() {
    PlaySound(pressSound, 0.6f);
    OrvellaSystem::Instance()->ListenGameClick(group, game, {placement, game, {kGameIcon}});
}

// ---- one after another

void GameSlides::Initialize(const GamesGroup& shown) {
    group = shown;
    StartRoutine(YShow());
}

void GameSlides::Click() {
    if (!activeGame) return;
    PlaySound(pressSound, 0.6f);
    OrvellaSystem::Instance()->ListenGameClick(group, *activeGame, PlacementOf(*activeGame));
}

std::string GameSlides::PictureOf(const GameInfo& game) const {
    auto translated = game.Picture(_abTextureProperty + "_" + TranslationManager::CurrentLanguage());
    return translated.empty() ? game.Picture(_abTextureProperty) : translated;
}

Customizer GameSlides::PlacementOf(const GameInfo& game) const {
    return {placement, game, {kGameIcon, _abTextureProperty.c_str()}};
}

Routine GameSlides::YShow() {
    auto loaded = OrvellaSystem::Instance()->LoadInfosAsync(group);
    co_await UntilDone(loaded);
    auto games = loaded->value;
    std::erase_if(games, [](auto& game) { return GPSAppHandler::CheckIfGameIsInstalled(game.BundleIdentifier); });
    for (size_t number = 0; !games.empty();) {
        number %= games.size();
        auto picture = OrvellaSystem::Instance()->Files()->GetPictureAsync(PictureOf(games[number]));
        auto icon = OrvellaSystem::Instance()->Files()->GetPictureAsync(games[number].Picture(kGameIcon));
        co_await UntilDone(picture);
        co_await UntilDone(icon);
        if (!picture->value) {
            games.erase(games.begin() + long(number));
            continue;
        }
        ShowGame(games[number], picture->value, icon->value);
        ++number;
        OrvellaSystem::Instance()->ListenImpression(group, *activeGame, PlacementOf(*activeGame));
        if (games.size() == 1) co_return;
        co_await Seconds(_changeDisplayedGameDelay);
    }
    Destroy(gameObject);
}

void GameSlides::ShowGame(const GameInfo& game, const Ref<Sprite>& picture, const Ref<Sprite>& icon) {
    constexpr float kFade = 0.4f;
    activeGame = game;
    ShowTranslated(_titleText, game.Text("game_name"));
    ShowTranslated(_descriptionText, game.Text(_descriptionPropertyKey));
    SetMark(_isFreeGameObject, game.IsTrue("is_free"));
    if (_entries.empty()) return;
    Tween::FadeTo(_entries[front].BannerImage, 0, kFade);
    front = Wrap(front + 1, _entries.size());
    _entries[front].BannerImage->SetSprite(picture);
    if (auto& iconImage = _entries[front].IconImage) {
        iconImage->SetSprite(icon);
        iconImage->gameObject->SetActive(bool(icon));
    }
    Tween::FadeTo(_entries[front].BannerImage, 1, kFade);
    if (_rectToScale) ResizeTargetRectTransform(*picture);
}

// Fits the frame to the picture, but keeps it large enough for a finger, and small enough not to be in the way.
void GameSlides::ResizeTargetRectTransform(const Sprite& picture) {
    constexpr float kSmallest = 0.5f, kLargest = 1.5f, kSeconds = 0.4f;
    if (_defaultSize == Vector2()) _defaultSize = _rectToScale->SizeDelta();
    auto part = [=](float length, float usual) { return std::clamp(length * 100 / usual, kSmallest, kLargest); };
    Vector2 size{_defaultSize.x * part(picture.Size().x, _defaultRezolutionWidth),
                 _defaultSize.y * part(picture.Size().y, _defaultRezolutionHeight)};
    Tween::Value(this, Vector3(_rectToScale->SizeDelta()), Vector3(size), kSeconds,
                 [frame = _rectToScale](Vector3 frameSize) { frame->SetSizeDelta(frameSize); });
}
