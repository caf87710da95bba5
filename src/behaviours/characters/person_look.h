#pragma once
#include "engine/draw/sprite_renderer.h"

class KTEHat;
class KTEMask;
class KTEWig;

// What a person or a mannequin looks like: the pictures of body, hair and eyes.
struct PersonLook {
    Ref<Sprite> standSprite, sitSprite;      // of the body; the layout sets them
    Ref<Sprite> hairSprite, hairSafeSprite;  // the usual hair, and flat hair for under a hat
    Ref<SpriteRenderer> hairRenderer;
    Ref<SpriteRenderer> hairRenderer2;  // the hair behind the body
    Ref<SpriteRenderer> headRenderer;
    Ref<SpriteRenderer> rightShoe, leftShoe;  // of the worn shoes; null, except while the layout places them
    Ref<SpriteRenderer> eyesCloseRenderer, eyesOpenRenderer, eyesLaughRenderer;
    Ref<SpriteRenderer> makeupRenderer;
    Color originalLipsColor{1, 0, 0, 1}, originalHairColor{0, 1, 1, 1};
    bool isMakeupChanged = false, isLipsColorChanged = false, isHairColorChanged = false;
    Ref<SpriteRenderer> bodyRenderer;

    void ShowEyes(bool open);  // open or closed; does nothing while they laugh
    void CloseEyes() { ShowEyes(false); }
    void OpenEyes() { ShowEyes(true); }
    void LaughingEyes(bool laughing);
    bool AreEyesOpen() const;
    bool IsLaughing() const;

    void ChangeToSleep();
    void ChangeToStand();
    void ChangeToSit();

    void NormalHair();
    void SafeHair(bool showSecondaryHair = false);
    void SortHead(const KTEHat* hat, const KTEMask* mask, const KTEWig* wig);

  private:
    void ShowBody(const Ref<Sprite>& sprite);
    void ShowHairDecorations(bool show);
};
