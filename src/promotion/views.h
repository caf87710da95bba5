#pragma once
#include <memory>
#include <set>

#include "engine/animate/animator.h"
#include "engine/ui/image.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text.h"
#include "promotion/configuration.h"
#include "promotion/working.h"

// Makes many views load one after the other, some seconds apart. All together would take too long for one frame.
class TimeSlicer {
  public:
    explicit TimeSlicer(float seconds) : seconds(seconds) {}
    Wait WaitDrifting();  // until it is the caller's turn
    void Reset() { _topStack = 0; }

  private:
    float seconds;
    double _topStack = 0;  // game time of the last turn
};

// Tells analytics which apps were seen, each one once.
class Impressions {
  public:
    void Add(const GamesGroup& group, const GameInfo& game, const Customizer& customizer);

  private:
    std::set<std::string> reportedApps;  // their identifiers
};

// Shows the makers' text for this key, in the player's language. text may be null. Without a key it shows `missing`.
void ShowTranslated(const Ref<Text>& text, const std::string& key, const char* missing);

bool IsOnDevice(const GameInfo& game);  // as the last GPSAppHandler::GetInstalledApplications found it

// A button for one of the family's apps. Until the app's picture has come, it shows the picture of its template.
class PromotionScreenGameElement : public WorkingBehaviour {
    COMPONENT(PromotionScreenGameElement, WorkingBehaviour)
    Ref<Image> _rawImage;
    Ref<Button> _button;                     // calls Click; may be null
    Ref<Text> _titleText, _descriptionText;  // may be null
    // Marks, which may be null: the app is free; it is on this device; its picture is loading (an image that fills up);
    // there is no internet.
    Ref<GameObject> _isFreeGameObject, _isInstalledGameObject, _isWorkingGameObject, _noInternetGameObject;
    Ref<AudioClip> pressSound;
    std::string placement = "promotionscreen.gridelement";  // for analytics
    std::string _isFreePropertyKey = "is_free", _gameNamePropertyKey = "game_name",
                _gameDescriptionPropertyKey = "game_description";  // options of the app
    // Shows and hides the button by a bool. It also gets a random number, 0 to 1, so that no two buttons move alike.
    // Null: the button grows and shrinks.
    Ref<Animator> _animator;
    std::string _isVisibleKey = "IsVisible", _offsetKey = "Offset";

    std::shared_ptr<Impressions> impressions = std::make_shared<Impressions>();  // buttons may share it

    void Initialize(const GamesGroup& group, const GameInfo& game, const Wait& turn = {});  // turn: when it may load
    void SetVisible(bool on);
    void Click();
    void Start() override;

  private:
    Routine YShow(Wait turn);
    void ShowProgress(size_t progress, size_t total);
    bool IsInView() const;
    GamesGroup group;
    GameInfo game;
    RoutineHandle showing;
};
