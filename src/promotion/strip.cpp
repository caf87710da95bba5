#include "engine/animate/tween.h"
#include "engine/math/random.h"
#include "engine/ui/layout.h"
#include "promotion/banner.h"
#include "promotion/system.h"
#include "promotion/views.h"

namespace {

// The strip's button for the screen with all of the family's apps.
class VerticalBannerWebViewElement : public KTBehaviour {
    COMPONENT(VerticalBannerWebViewElement, KTBehaviour)
    Ref<Image> _rawTexture;
    Ref<Button> _button;      // calls Click; may be null
    Ref<Animator> _animator;  // shows it by a bool, and gets a random number, 0 to 1; may be null
    std::string _isVisibleKey = "IsVisible", _offsetKey = "Offset";

    void Start() override {
        if (_button) Listen(_button->onClick, &Self::Click);
        if (_animator) _animator->SetFloat(_offsetKey, Random::Value());
    }

    void Click() { OrvellaSystem::Instance()->ShowPromotionScreen(); }
    void SetVisible(bool on) {
        if (_animator) _animator->SetBool(_isVisibleKey, on);
    }

    // In its own proportions it fills the frame around it, or else the button that it is.
    void SetTexture(const Ref<Sprite>& picture) {
        auto* place = &_rawTexture->GetRectTransform();
        auto* frame = place == transform ? place : As<RectTransform>(place->Parent().get());
        _rawTexture->SetSprite(picture);
        if (!frame) return;
        Vector2 room = frame->Size(), size = picture->Size();
        place->SetSize(size * std::min(room.x / size.x, room.y / size.y));
    }
};
DESCRIBE(VerticalBannerWebViewElement, _rawTexture, _button, _animator, _isVisibleKey, _offsetKey)
    .NotSaved()
    .Needs<RectTransform>();
METHODS(VerticalBannerWebViewElement, Click);

// The strip's button for one app.
class VerticalBannerElement : public PromotionScreenGameElement {
    COMPONENT(VerticalBannerElement, PromotionScreenGameElement)
    Ref<Image> _rawTexture;  // another name for _rawImage

    VerticalBannerElement() { placement = "verticalbanner.element"; }
    void OnFieldsRead() override {
        if (_rawTexture) _rawImage = _rawTexture;
    }
};
DESCRIBE(VerticalBannerElement, _rawTexture)
    .NotSaved()
    .Needs<RectTransform>()
    .NotInContent("the town's strip has smaller tiles of the screen");

// The strip at the side: a button for the screen with all the family's apps, and below it those that aren't on this
// device yet. It has places for _shownGamesNumber apps. With showsAll, others follow there after a while.
class VerticalBanner : public BaseBanner {
    COMPONENT(VerticalBanner, BaseBanner)
    Ref<PromotionScreenGameElement> _elementPrefab;
    Ref<RectTransform> _parent;                               // the strip itself
    Ref<VerticalBannerWebViewElement> all;                    // the button for all apps; may be null
    Ref<VerticalBannerWebViewElement> _webViewElementPrefab;  // or its template
    Ref<Sprite> _webViewTexture;                              // its picture; null: as in the template
    std::string _webViewTextureKey = "web_icon";              // the group's option with a newer one
    float TopSpace = 30, Spacing = 20, BottomSpace = 30;      // for a strip without a layout group

    void Start() override {
        if (!all && _webViewElementPrefab) {
            all = Instantiate(_webViewElementPrefab.get(), _parent);
            all->SetScale({1, 1});
        }
        if (all && _webViewTexture) all->SetTexture(_webViewTexture);
        Follow("vertical");
    }

  protected:
    bool ShouldShow(const GamesGroup& group) const override {
        if (!group.Picture(_webViewTextureKey).empty() || (all && all->_rawTexture->GetSprite())) return true;
        LogError("You should define " + _webViewTextureKey + " on your side banner!");
        return false;
    }

    bool ShouldShowGame(const GameInfo& game) const override {
        if (!game.Picture(kGameIcon).empty()) return true;
        LogWarning("Game " + game.PublicName + " have no GameIconKey");
        return false;
    }

    void Deactivate() override {
        _parent->gameObject->SetActive(false);
        for (auto& element : std::exchange(_usedElements, {})) DestroyNow(element->gameObject);
    }

    Routine Activate(GamesGroup group, List<GameInfo> games) override {
        auto impressions = std::make_shared<Impressions>();
        size_t places = std::min(games.size(), size_t(std::max(_shownGamesNumber, 0)));
        for (size_t i = 0; i < places; ++i) {
            auto element = OrvellaSystem::Instance()->Create(_elementPrefab, _parent);
            element->impressions = impressions;
            if (!element->_animator) element->SetScale({});
            _usedElements.push_back(element);
        }
        _parent->gameObject->SetActive(true);
        if (all) {
            all->SetVisible(false);
            OrvellaSystem::Instance()->StartRoutine(ShowPicture(all, group.Picture(_webViewTextureKey)));
        }
        co_await Open();
        if (all) all->SetVisible(true);
        if (places) co_await ShowInTurn(group, games);
    }

  private:
    Routine Open() {
        constexpr float kSeconds = 0.4f;
        if (_parent->Get<LayoutGroup>()) {
            _parent->SetLocalScale({1, 0, 1});
            co_await Tween::ScaleTo(_parent, {1, 1}, kSeconds).Ease(Ease::OutBack);
        } else {
            auto setHeight = [strip = _parent](float height) { strip->SetSize({strip->Size().x, height}); };
            co_await Tween::Value(_parent, 0, Arrange(), kSeconds, setHeight).Ease(Ease::OutBack);
        }
    }

    float Arrange() {  // the buttons one below the other; returns the height of all
        float y = TopSpace;
        auto place = [&](const Component* button) {
            auto* rect = static_cast<RectTransform*>(button->transform);
            rect->SetAnchoredPosition({0, -y});
            y += rect->Size().y + Spacing;
        };
        if (all) place(all);
        for (auto& element : _usedElements) place(element);
        return y - (_usedElements.empty() ? 0 : Spacing) + BottomSpace;
    }

    static Routine ShowPicture(Ref<VerticalBannerWebViewElement> button, std::string name) {
        if (name.empty()) co_return;
        auto picture = OrvellaSystem::Instance()->Files()->GetPictureAsync(name);
        co_await UntilDone(picture);
        if (button && picture->value) button->SetTexture(picture->value);
    }

    Routine ShowInTurn(GamesGroup group, List<GameInfo> games) {  // a few at a time; it ends if all fit
        for (size_t game = 0;;) {
            for (auto& element : _usedElements) {
                element->Initialize(group, games[game]);
                element->SetVisible(true);
                game = Wrap(game + 1, games.size());
                co_await Seconds(0.15f);
            }
            if (_usedElements.size() == games.size()) co_return;
            co_await Seconds(_changeDisplayedGameDelay);
            for (auto& element : _usedElements) element->SetVisible(false);
            co_await Seconds(0.2f);
        }
    }

    List<Ref<PromotionScreenGameElement>> _usedElements;
};
DESCRIBE(VerticalBanner, _elementPrefab, _parent, all, _webViewElementPrefab, _webViewTexture, _webViewTextureKey,
         TopSpace, Spacing, BottomSpace)
    .NotSaved()
    .Ignores({"_isVisibleAnimatorKey"});

}  // namespace
