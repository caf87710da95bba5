/*
 * Shows a pose by switching the pictures of body, hair and eyes on and off or exchanging their
 * sprites. The eyes keep no state of their own: whether they are open or laughing is read from the
 * pictures that are enabled, and laughing goes before open and closed. SortHead picks the hair
 * that fits what is worn on the head.
 */
#include "behaviours/characters/person_look.h"

#include "behaviours/toolkit/set_shown.h"
#include "behaviours/wearables/head_items.h"

// ---- eyes

static bool AreShown(const Ref<SpriteRenderer>& eyes) { return eyes && eyes->Enabled(); }
static void SetEyesShown(const Ref<SpriteRenderer>& eyes, bool areShown) {
    if (eyes) eyes->SetEnabled(areShown);
}

bool PersonLook::IsLaughing() const { return AreShown(eyesLaughRenderer); }
bool PersonLook::AreEyesOpen() const { return AreShown(eyesOpenRenderer) || IsLaughing(); }

void PersonLook::ShowEyes(bool open) {
    if (IsLaughing()) return;
    SetEyesShown(eyesCloseRenderer, !open);
    SetEyesShown(eyesOpenRenderer, open);
}

void PersonLook::LaughingEyes(bool laughing) {
    // The end of laughter must not open eyes that are closed, so nothing happens then.
    if (!eyesLaughRenderer || (!laughing && AreShown(eyesCloseRenderer))) return;
    SetEyesShown(eyesCloseRenderer, false);
    SetEyesShown(eyesOpenRenderer, !laughing);
    SetEyesShown(eyesLaughRenderer, laughing);
}

// ---- body and hair

void PersonLook::ShowBody(const Ref<Sprite>& sprite) {
    SetShown(bodyRenderer, true);
    ShowSprite(bodyRenderer, sprite);
    SetShown(hairRenderer2, true);
}

void PersonLook::ChangeToStand() {
    ShowBody(standSprite);
    OpenEyes();
}

// Leaves the eyes as they are, while standing up opens them.
void PersonLook::ChangeToSit() { ShowBody(sitSprite); }

void PersonLook::ChangeToSleep() {
    SetShown(bodyRenderer, false);
    SetShown(hairRenderer2, false);
    CloseEyes();
}

void PersonLook::ShowHairDecorations(bool show) {
    for (auto* decoration : hairRenderer->transform->Children()) decoration->gameObject->SetActive(show);
}

void PersonLook::NormalHair() {
    if (!hairRenderer) return;
    hairRenderer->SetSprite(hairSprite);
    if (hairRenderer2) hairRenderer2->SetEnabled(true);
    ShowHairDecorations(true);
}

void PersonLook::SafeHair(bool showSecondaryHair) {
    if (!hairRenderer) return;
    bool isBald = NameContains(hairSprite, "bald");  // no hair must show below a cap
    // A bald head keeps its usual picture, because the flat one would add hair.
    hairRenderer->SetSprite(isBald ? hairSprite : hairSafeSprite);
    if (hairRenderer2) hairRenderer2->SetEnabled(showSecondaryHair);
    ShowHairDecorations(false);
}

void PersonLook::SortHead(const KTEHat* hat, const KTEMask*, const KTEWig* wig) {
    HairEffect effect = HairEffect::HideNothing;
    if (wig) effect = wig->effect;
    // The hat decides when both are worn: if the wig hides hair and the hat hides nothing, the
    // normal hair is shown.
    if (hat) effect = hat->effect;
    if (HasEffect(effect, HairEffect::HideNothing))
        NormalHair();
    else
        SafeHair(!HasEffect(effect, HairEffect::HideAllHair));
}
