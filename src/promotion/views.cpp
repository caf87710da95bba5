#include "promotion/views.h"

#include "engine/animate/tween.h"
#include "engine/device/http.h"
#include "engine/math/random.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "map/app_places.h"
#include "promotion/system.h"

DESCRIBE(PromotionScreenGameElement, _rawImage, _button, _titleText, _descriptionText, _isFreeGameObject,
         _isInstalledGameObject, _isWorkingGameObject, _noInternetGameObject, pressSound, placement, _isFreePropertyKey,
         _gameNamePropertyKey, _gameDescriptionPropertyKey, _animator, _isVisibleKey, _offsetKey)
    .NotSaved();
METHODS(PromotionScreenGameElement, Click);
DESCRIBE(GameSlides::AnimationEntry, BannerImage, IconImage, Animator, _isVisibleAnimatorKey);
DESCRIBE(GameSlides, _entries, _button, _animator, _isVisibleAnimatorKey, pressSound, _abTextureProperty, placement,
         _changeDisplayedGameDelay, _rectToScale, _defaultRezolutionWidth, _defaultRezolutionHeight)
    .NotSaved();
METHODS(GameSlides, Click);

void Impressions::Add(const GamesGroup& group, const GameInfo& game, const Customizer& customizer) {
    if (reported.insert(game.BundleIdentifier).second)
        OrvellaSystem::Instance()->ListenImpression(group, game, customizer);
}

void ShowTranslated(const Ref<Text>& text, const std::string& key, const char* missing) {
    if (text) text->SetText(key.empty() ? missing : OrvellaSystem::Instance()->Translate(key));
}

bool IsOnDevice(const GameInfo& game) {
    return game.BundleIdentifier == Apps::thisApp || GPSAppHandler::CheckIfGameIsInstalled(game.BundleIdentifier);
}

static void SetMark(const Ref<GameObject>& mark, bool on) {
    if (mark) mark->SetActive(on);
}

// ---- one app

Wait TimeSlicer::WaitDrifting() {
    _topStack = std::max(_topStack + seconds, Time::Now());
    return Seconds(_topStack - Time::Now());
}

void PromotionScreenGameElement::Start() {
    if (_button) Listen(_button->onClick, &Self::Click);
}

void PromotionScreenGameElement::Initialize(const GamesGroup& of, const GameInfo& shown, const Wait& turn) {
    group = of;
    game = shown;
    gameObject->name = game.BundleIdentifier;
    ShowTranslated(_titleText, game.Text(_gameNamePropertyKey), "MISSING_TITLE_KEY");
    ShowTranslated(_descriptionText, game.Text(_gameDescriptionPropertyKey), "MISSING_DESCRIPTION_KEY");
    SetMark(_isFreeGameObject, game.IsTrue(_isFreePropertyKey));
    SetMark(_isInstalledGameObject, IsOnDevice(game));
    SetMark(_isWorkingGameObject, true);
    SetMark(_noInternetGameObject, false);
    _rawImage->SetOverrideSprite(nullptr);
    if (_animator) _animator->SetFloat(_offsetKey, Random::Value());
    SetIsWorking(true);
    showing.Stop();
    showing = OrvellaSystem::Instance()->StartRoutine(YShow(turn));  // not on itself: its object may still be hidden
}

void PromotionScreenGameElement::SetVisible(bool on) {
    if (_animator)
        _animator->SetBool(_isVisibleKey, on);
    else if (on)
        Tween::ScaleTo(this, {1, 1}, 0.3f).Ease(Ease::OutBack);
    else
        Tween::ScaleTo(this, {0, 0}, 0.2f).Ease(Ease::InSine);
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
        if (icon->value) SetIsWorking(false);
        SetMark(_noInternetGameObject, !icon->value && Network::Reachable() == Reachability::None);
        _rawImage->SetOverrideSprite(icon->value);
    }
    while (self && !self->IsInView()) co_await Seconds(0.5f);
    if (self) impressions->Add(group, game, {placement, game, {kGameIcon}});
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

void GameSlides::AnimationEntry::SetIsVisible(bool on) const {
    if (Animator)
        Animator->SetBool(_isVisibleAnimatorKey, on);
    else
        Tween::FadeTo(BannerImage, on ? 1 : 0, 0.4f);
}

void GameSlides::Start() {
    if (_button) Listen(_button->onClick, &Self::Click);
}

void GameSlides::Initialize(const GamesGroup& shownGroup, const List<GameInfo>& shownGames) {
    group = shownGroup;
    games = shownGames;
    std::erase_if(games, [this](auto& game) { return PictureOf(game).empty(); });
    if (games.empty()) Destroy(gameObject);
    ShowNext();
}

void GameSlides::ShowNext() {
    showing.Stop();
    if (!games.empty()) showing = StartRoutine(YShow());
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
    return {placement, game, {kGameIcon, _abTextureProperty.c_str()}};
}

Routine GameSlides::YShow() {
    while (!games.empty()) {
        next %= games.size();
        auto game = games[next];
        auto picture = OrvellaSystem::Instance()->Files()->GetPictureAsync(PictureOf(game));
        auto icon = OrvellaSystem::Instance()->Files()->GetPictureAsync(game.Picture(kGameIcon));
        co_await UntilDone(picture);
        co_await UntilDone(icon);
        if (!picture->value) {
            games.erase(games.begin() + long(next));
            continue;
        }
        ShowGame(game, picture->value, icon->value);
        SetIsWorking(false);
        impressions.Add(group, game, PlacementOf(game));
        ++next;
        if (games.size() == 1) co_return;
        co_await Seconds(_changeDisplayedGameDelay);
    }
    Destroy(gameObject);
}

void GameSlides::ShowGame(const GameInfo& game, const Ref<Sprite>& picture, const Ref<Sprite>& icon) {
    activeGame = game;
    ShowTexts(game);
    if (_animator) _animator->SetBool(_isVisibleAnimatorKey, true);
    if (_entries.empty()) return;
    _entries[front].SetIsVisible(false);
    front = Wrap(front + 1, _entries.size());
    _entries[front].BannerImage->SetSprite(picture);
    if (auto& iconImage = _entries[front].IconImage) {
        iconImage->SetSprite(icon);
        iconImage->gameObject->SetActive(bool(icon));
    }
    _entries[front].SetIsVisible(true);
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
