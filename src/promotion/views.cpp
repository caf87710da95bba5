/*
 * Fills a button with one app's texts, marks and picture, and reports when the app was seen or
 * tapped. Initialize sets at once what is known, then starts YShow, which waits for its turn,
 * loads the picture and waits until the button is in view. Only then does the app go to
 * Impressions, which passes it on to OrvellaSystem once. Taps go to OrvellaSystem directly, with
 * the same placement and picture name as the impression.
 */
#include "promotion/views.h"

#include "engine/animate/tween.h"
#include "engine/device/http.h"
#include "engine/math/random.h"
#include "engine/ui/canvas.h"
#include "map/app_places.h"
#include "promotion/system.h"

DESCRIBE(PromotionScreenGameElement, _rawImage, _button, _titleText, _descriptionText, _isFreeGameObject,
         _isInstalledGameObject, _isWorkingGameObject, _noInternetGameObject, pressSound, placement, _isFreePropertyKey,
         _gameNamePropertyKey, _gameDescriptionPropertyKey, _animator, _isVisibleKey, _offsetKey)
    .NotSaved()
    .Needs<RectTransform>();
METHODS(PromotionScreenGameElement, Click);

// insert tells whether the identifier is new, so an app that appears in several groups is reported
// only for the first one seen.
void Impressions::Add(const GamesGroup& group, const GameInfo& game, const Customizer& customizer) {
    if (reportedApps.insert(game.BundleIdentifier).second)
        OrvellaSystem::Instance()->ListenImpression(group, game, customizer);
}

void ShowTranslated(const Ref<Text>& text, const std::string& key, const char* missing) {
    if (text) text->SetText(key.empty() ? missing : OrvellaSystem::Instance()->Translate(key, key));
}

bool IsOnDevice(const GameInfo& game) {
    return game.BundleIdentifier == Apps::thisApp || GPSAppHandler::CheckIfGameIsInstalled(game.BundleIdentifier);
}

static void SetMark(const Ref<GameObject>& mark, bool on) {
    if (mark) mark->SetActive(on);
}

// ---- one app

Wait TimeSlicer::WaitDrifting() {
    // With 0.1 seconds between turns, three calls at time 10 get the turns 10, 10.1 and 10.2 and
    // so wait 0, 0.1 and 0.2 seconds. A call at time 20 needn't wait: unused turns are not saved
    // up.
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
    // A button that is used again for another app must not keep the former app's picture.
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
    // The routine runs on OrvellaSystem and can outlive this button, so self is checked after each
    // wait before a member is touched.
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
        // Without a picture the state stays at working, although the loading mark is already off.
        if (icon->value) SetIsWorking(false);
        SetMark(_noInternetGameObject, !icon->value && Network::Reachable() == Reachability::None);
        _rawImage->SetOverrideSprite(icon->value);
    }
    if (!icon->value) co_return;  // nobody has seen the app
    while (self && !self->IsInView()) co_await Seconds(0.5f);
    if (self) impressions->Add(group, game, {placement, game, {kGameIcon}});
}

bool PromotionScreenGameElement::IsInView() const {
    auto* canvas = Canvas::Of(this);
    // The cast relies on the RectTransform that DESCRIBE demands for this class. The outermost
    // canvas is the measure, because the nearest one may be only a part of the screen.
    auto area = [](const Component* widget) { return static_cast<RectTransform*>(widget->transform)->WorldRect(); };
    return gameObject->ActiveInHierarchy() && canvas && area(canvas->Outermost()).Overlaps(area(this));
}

void PromotionScreenGameElement::Click() {
    PlaySound(pressSound, 0.6f);
    OrvellaSystem::Instance()->ListenGameClick(group, game, {placement, game, {kGameIcon}});
}
