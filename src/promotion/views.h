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
    Ref<GameObject> _isInstalledGameObject;  // a mark, or none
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
