#include "core/script.h"

namespace {

// A candle. A tap lights it, and another tap blows it out.
class KTECandle : public KTBehaviour {
    COMPONENT(KTECandle, KTBehaviour)
    Ref<SpriteRenderer> candleSprite;  // the flame
    Ref<KTClickableObject> candleClick;
    bool animated = false;  // the flame flickers
    Ref<AudioClip> onSound, offSound;
    float animSpeed = 0.5f, lightUpSpeed = 6;  // of the flame's height, a second
    bool isLit = false;

    void Start() override {
        if (candleClick) Listen(candleClick->OnPointerUp, &Self::HandleClick);
        if (auto thing = Get<KTDraggableObject>()) Listen(thing->OnDestroyEvent, &Self::PutOut);
        CandleLight(false);
    }

    void HandleClick() {
        isLit = !isLit;
        CandleLight(true);
    }

    void PutOut() {
        isLit = false;
        CandleLight(false);
    }

    void CandleLight(bool isHeard) {  // shows whether it is lit
        if (isHeard) PlaySound(isLit ? onSound : offSound);
        StopAllRoutines();
        if (!candleSprite) return;
        candleSprite->SetEnabled(isLit);
        if (!isLit) return;
        candleSprite->gameObject->SetActive(true);  // content may have switched off the whole flame
        StartRoutine(LitCandle());
    }

  private:
    Routine LitCandle() {
        auto* flame = candleSprite->transform;
        for (float height = 0.005f; height < 1; height = MoveTowards(height, 1, lightUpSpeed * Time::Delta())) {
            flame->SetLocalScale({1, height, 1});
            co_await NextFrame();
        }
        flame->SetLocalScale({1, 1, 1});
        for (float direction = 1; animated; co_await NextFrame()) {
            float height = flame->LocalScale().y;
            if (height > 1.1f) direction = -1;
            if (height < 0.92f) direction = 1;
            flame->SetLocalScale({1, height + animSpeed * Time::Delta() * direction, 1});
        }
    }
};
DESCRIBE(KTECandle, candleSprite, candleClick, animated, onSound, offSound, animSpeed, lightUpSpeed, isLit);
METHODS(KTECandle, PutOut, CandleLight);

}  // namespace
