#pragma once
#include "core/script.h"

// The paint and the sticker of the town's own aircraft, saved with the room that holds this.
class KTCAirportPlaneSkinSaver : public KTBehaviour {
    COMPONENT(KTCAirportPlaneSkinSaver, KTBehaviour)
    static Ref<KTCAirportPlaneSkinSaver> Instance;  // null in a town without such a room

    Color paintColor = kWhite;
    int stickerIndex = 0;  // 0: none

    // For the aircraft in every room.
    static void SetColor(Color color);
    static void SetSticker(int index);

    void Awake() override { Instance = this; }
    void WhenLoaded() override { ShowEverywhere(); }

  private:
    void ShowEverywhere() const;
};

// The aircraft as it is seen in one room: it always looks as it was painted last. Its stickers are what is below the
// painted picture, of which it has any number.
class KTCAirportForwardPlanePimps : public KTBehaviour {
    COMPONENT(KTCAirportForwardPlanePimps, KTBehaviour)

    RGameObject rPaintablePlane;
    Color planeColor = kWhite;
    std::vector<Ref<GameObject>> stickerGos;
    std::vector<Flag> stickers;  // which of them is seen

    void Show(Color color, int sticker);  // here alone, as to try it on
    void ShowPaint(Color color);
    void ShowLook();  // as it is everywhere

    void WhenLoaded() override { ShowLook(); }
};
