#pragma once
#include "core/script.h"

// The base of all that shows the town's aircraft: pictures of it, and the screens that change its look.
class PlanePicture : public KTBehaviour {
    COMPONENT(PlanePicture, KTBehaviour)
    virtual void ShowLook(Color paint, int sticker) = 0;  // sticker 0: none

  protected:
    PlanePicture() = default;
};

// Keeps the paint and the sticker of the town's aircraft. They are saved with the room that has this component.
class KTCAirportPlaneSkinSaver : public KTBehaviour {
    COMPONENT(KTCAirportPlaneSkinSaver, KTBehaviour)
    static Ref<KTCAirportPlaneSkinSaver> Instance;  // null in a town without such a room

    Color paintColor = kWhite;
    int stickerIndex = 0;  // 0: none

    // These change the aircraft in every room.
    void SetColor(Color color);
    void SetSticker(int index);

    void Awake() override { Instance = this; }
    void WhenLoaded() override { ShowEverywhere(); }

  private:
    void ShowEverywhere() const;
};

// The town's aircraft as one room shows it, with the same paint and sticker in every room. All children of the painted
// picture are stickers. In a town without a KTCAirportPlaneSkinSaver, each aircraft keeps the look that it has.
class KTCAirportForwardPlanePimps : public PlanePicture {
    COMPONENT(KTCAirportForwardPlanePimps, PlanePicture)

    RGameObject rPaintablePlane;
    // The look when the town was saved last:
    Color planeColor = kWhite;
    List<Ref<GameObject>> stickerGos;
    List<Flag> stickers;  // for each of stickerGos, whether it is shown; empty: never saved

    Color Paint() const;
    List<Ref<GameObject>> Stickers() const;
    void ShowPaint(Color color);
    void ShowLook(Color paint, int sticker) override;  // in this room only
    void ShowTownLook();                               // the look that it has in every room

    void WhenLoaded() override;
    void BeforeSave() override;
};
