#pragma once
#include "core/game/behaviour.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "promotion/configuration.h"

// Makes many views load one after the other, some seconds apart. All together would take too long for one frame.
class TimeSlicer {
  public:
    explicit TimeSlicer(float seconds) : seconds(seconds) {}
    Wait WaitDrifting();  // until it is the caller's turn
    void Reset() { _topStack = 0; }

  private:
    float seconds, _topStack = 0;  // game time of the last turn
};

// Shows the makers' text for this key, in the player's language. text may be null.
void ShowTranslated(const Ref<Text>& text, const std::string& key);

// A button for one of the family's apps. Until the app's picture has come, it shows the picture of its template.
class PromotionScreenGameElement : public KTBehaviour {
    COMPONENT(PromotionScreenGameElement, KTBehaviour)
    Ref<Image> _rawImage;
    Ref<Text> _titleText, _descriptionText;  // may be null
    // Marks, which may be null: the app is free; it is on this device; its picture is loading (an image that fills up);
    // there is no internet.
    Ref<GameObject> _isFreeGameObject, _isInstalledGameObject, _isWorkingGameObject, _noInternetGameObject;
    Ref<AudioClip> pressSound;
    std::string placement = "promotionscreen.gridelement";  // for analytics

    void Initialize(const GamesGroup& group, const GameInfo& game, const Wait& turn = {});  // turn: when it may load
    void Click();

  private:
    Routine YShow(Wait turn);
    void ShowProgress(size_t progress, size_t total);
    bool IsInView() const;
    GamesGroup group;
    GameInfo game;
    RoutineHandle showing;
};

// A large picture that shows one app after the other.
class GameSlides : public KTBehaviour {
    COMPONENT(GameSlides, KTBehaviour)
    struct AnimationEntry {
        RECORD(AnimationEntry)
        Ref<Image> BannerImage, IconImage;  // IconImage is below the other; may be null
    };
    List<AnimationEntry> _entries;    // two: one is shown, the other hidden
    Ref<Text> _titleText, _descriptionText;  // may be null
    Ref<GameObject> _isFreeGameObject;
    Ref<AudioClip> pressSound;
    std::string _abTextureProperty = kGameBanner;  // the picture's option; in German, NAME_German is tried first
    std::string _descriptionPropertyKey = "self_description";
    std::string placement = "promotionscreen.header";
    float _changeDisplayedGameDelay = 4;  // seconds
    Ref<RectTransform> _rectToScale;      // may be null; it gets as large as the picture
    float _defaultRezolutionWidth = 300, _defaultRezolutionHeight = 300;  // pixels: a picture that fits its first size

    // Destroys itself when no app of the group has such a picture, or when all are on this device.
    void Initialize(const GamesGroup& group);
    void Click();

  private:
    std::string PictureOf(const GameInfo& game) const;
    Customizer PlacementOf(const GameInfo& game) const;
    Routine YShow();
    void ShowGame(const GameInfo& game, const Ref<Sprite>& picture, const Ref<Sprite>& icon);
    void ResizeTargetRectTransform(const Sprite& picture);

    GamesGroup group;
    std::optional<GameInfo> activeGame;
    size_t front = 0;
    Vector2 _defaultSize;
};
