#pragma once
#include "core/objects/behaviour.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "promotion/configuration.h"

// Lets many begin one after the other, so many seconds apart: together they would take too long for a frame.
class TimeSlicer {
  public:
    explicit TimeSlicer(float seconds) : seconds(seconds) {}
    Wait WaitDrifting();  // until one's turn has come
    void Reset() { _topStack = 0; }

  private:
    float seconds, _topStack = 0;  // when the last one's turn is
};

// One of the family's apps, to be tapped. It shows what its template does until its own picture has come.
class PromotionScreenGameElement : public KTBehaviour {
    COMPONENT(PromotionScreenGameElement, KTBehaviour)
    Ref<Image> _rawImage;
    Ref<Text> _titleText, _descriptionText;  // or none
    // Marks, or none: it costs nothing, is on this device, is being fetched (a picture that fills up), can't be
    // fetched.
    Ref<GameObject> _isFreeGameObject, _isInstalledGameObject, _isWorkingGameObject, _noInternetGameObject;
    Ref<AudioClip> pressSound;
    std::string placement = "promotionscreen.gridelement";  // for those who count

    void Initialize(const GamesGroup& group, const GameInfo& game, const Wait& turn = {});  // when it may load
    void Click();

  private:
    Routine YShow(Wait turn);
    void ShowProgress(size_t progress, size_t total);
    GamesGroup group;
    GameInfo game;
    RoutineHandle showing;
};

// A large picture that turns from one app to the next.
class GameSlides : public KTBehaviour {
    COMPONENT(GameSlides, KTBehaviour)
    struct AnimationEntry {
        RECORD(AnimationEntry)
        Ref<Image> BannerImage, IconImage;  // the icon, or none, is below the picture
    };
    std::vector<AnimationEntry> _entries;    // two, of which one is seen
    Ref<Text> _titleText, _descriptionText;  // or none
    Ref<GameObject> _isFreeGameObject;
    Ref<AudioClip> pressSound;
    std::string _abTextureProperty = kGameBanner;  // the picture; one of the same name with "_German" comes first there
    std::string _descriptionPropertyKey = "self_description";
    std::string placement = "promotionscreen.header";
    float _changeDisplayedGameDelay = 4;  // seconds
    Ref<RectTransform> _rectToScale;      // or none: it gets as large as the picture. As it is made it fits one …
    float _defaultRezolutionWidth = 300, _defaultRezolutionHeight = 300;  // … of this size

    // Goes when none of them has such a picture, or all are on this device.
    void Initialize(const GamesGroup& group);
    void Click();

  private:
    std::string PictureOf(const GameInfo& game) const;
    Customizer PlacementOf(const GameInfo& game) const;
    Routine YShow();
    void Present(const GameInfo& game, const Ref<Sprite>& picture, const Ref<Sprite>& icon);
    void ResizeTargetRectTransform(const Sprite& picture);

    GamesGroup group;
    std::optional<GameInfo> activeGame;
    size_t front = 0;
    Vector2 _defaultSize;
};
