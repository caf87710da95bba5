#pragma once
#include "core/script.h"

// Keeps the paint and the sticker of the town's aircraft. They are saved with the room that has this component.
class KTCAirportPlaneSkinSaver : public KTBehaviour {
    COMPONENT(KTCAirportPlaneSkinSaver, KTBehaviour)
    static Ref<KTCAirportPlaneSkinSaver> Instance;  // null in a town without such a room

    Color paintColor = kWhite;
    int stickerIndex = 0;  // 0: none

    // These change the aircraft in every room.
    static void SetColor(Color color);
    static void SetSticker(int index);

    void Awake() override { Instance = this; }
    void WhenLoaded() override { ShowEverywhere(); }

  private:
    void ShowEverywhere() const;
};

// The town's aircraft as one room shows it, with the same paint and sticker in every room. All children of the painted
// picture are stickers.
class KTCAirportForwardPlanePimps : public KTBehaviour {
    COMPONENT(KTCAirportForwardPlanePimps, KTBehaviour)

    RGameObject rPaintablePlane;
    Color planeColor = kWhite;
    List<Ref<GameObject>> stickerGos;
    List<Flag> stickers;  // for each of stickerGos, whether it is shown

    void ShowPreview(Color color, int sticker);  // in this room only, as a preview
    void ShowPaint(Color color);
    void ShowLook();  // the look that it has in every room

    void WhenLoaded() override { ShowLook(); }
};
