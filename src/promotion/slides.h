#pragma once
#include "promotion/banner.h"
#include "promotion/views.h"

// The base of large pictures that show one app after the other. They begin with the second app.
class GameSlides : public BaseBanner {
    COMPONENT(GameSlides, BaseBanner)
    struct AnimationEntry {
        RECORD(AnimationEntry)
        Ref<::Image> BannerImage, IconImage;  // IconImage is below the other; may be null
        Ref<::Image> Image;                   // another name for BannerImage
        Ref<::Animator> Animator;             // shows and hides them by a bool; null: they fade
        std::string _isVisibleAnimatorKey = "IsVisible";
        void SetIsVisible(bool on) const;
    };
    List<AnimationEntry> _entries;  // two: one is shown, the other hidden
    Ref<Button> _button;            // calls Click; may be null
    Ref<Animator> _animator;        // of the whole; its bool becomes true when the first app is shown; may be null
    std::string _isVisibleAnimatorKey = "IsVisible";
    Ref<AudioClip> pressSound;
    std::string _abTextureProperty;   // the picture's option; in German, NAME_German is tried first
    std::string placement;            // for analytics
    Ref<RectTransform> _rectToScale;  // may be null; it gets as large as the picture
    float _defaultRezolutionWidth = 300, _defaultRezolutionHeight = 300;  // pixels: a picture that fits its first size
    // The smallest and the largest it gets, in parts of that size: so it fits a finger, and isn't in the way.
    Vector2 scaleLimits{0, 100};

    void Click();

    void Start() override;
    void OnEnable() override { ShowNext(); }
    void OnDisable() override { turning.Stop(); }

  protected:
    GameSlides() = default;
    std::string PictureOf(const GameInfo& game) const;  // "" for none
    bool ShouldShowGame(const GameInfo& game) const override { return !PictureOf(game).empty(); }
    Routine Activate(GamesGroup group, List<GameInfo> games) override;
    void Deactivate() override;
    virtual void ShowTexts(const GameInfo& /*game*/) {}
    virtual void SetShown(bool on);

    bool takesEarlyTaps = true;  // before the first picture has come, taps go to the first app

  private:
    Customizer PlacementOf(const GameInfo& game) const;
    void ShowNext();
    Routine YShow();
    void ShowGame(const GameInfo& game, const Ref<Sprite>& picture, const Ref<Sprite>& icon);
    void ResizeTargetRectTransform(const Sprite& picture);

    GamesGroup group;
    List<GameInfo> games;
    size_t nextGame = 1;                 // index in games
    std::optional<GameInfo> activeGame;  // gets the taps
    Impressions impressions;
    RoutineHandle turning;
    size_t front = 0;
    Vector2 _defaultSize;
};
