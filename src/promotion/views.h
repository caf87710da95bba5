#pragma once
#include "core/objects/behaviour.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "promotion/configuration.h"

// One of the family's apps, to be tapped. It shows what its template does until its own picture has come.
class PromotionScreenGameElement : public KTBehaviour {
    COMPONENT(PromotionScreenGameElement, KTBehaviour)
    Ref<Image> _rawImage;
    Ref<Text> _titleText, _descriptionText;  // or none
    // Marks, or none: it costs nothing, is on this device, is being fetched, can't be fetched.
    Ref<GameObject> _isFreeGameObject, _isInstalledGameObject, _isWorkingGameObject, _noInternetGameObject;
    Ref<AudioClip> pressSound;
    std::string placement = "promotionscreen.gridelement";  // for those who count

    void Initialize(const GamesGroup& group, const GameInfo& game);
    void Click();

  private:
    Routine YShow();
    GamesGroup group;
    GameInfo game;
    RoutineHandle showing;
};

// A large picture that turns from one app to the next.
class GameSlides : public KTBehaviour {
    COMPONENT(GameSlides, KTBehaviour)
    std::vector<Ref<Image>> _entries;        // two, of which one is seen
    Ref<Text> _titleText, _descriptionText;  // or none
    Ref<GameObject> _isFreeGameObject;
    Ref<AudioClip> pressSound;
    std::string _abTextureProperty = kGameBanner;  // the picture; one of the same name with "_German" comes first there
    std::string placement = "promotionscreen.header";
    float _changeDisplayedGameDelay = 4;  // seconds

    // Goes when none of them has such a picture, or all are on this device.
    void Initialize(const GamesGroup& group);
    void Click();

  private:
    std::string PictureOf(const GameInfo& game) const;
    Customizer PlacementOf(const GameInfo& game) const;
    Routine YShow();
    void Present(const GameInfo& game, const Ref<Sprite>& picture);

    GamesGroup group;
    std::optional<GameInfo> activeGame;
    size_t front = 0;
};
