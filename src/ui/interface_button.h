#pragma once
#include <map>

#include "core/game/behaviour.h"
#include "engine/audio/audio.h"
#include "engine/ui/pointer.h"
#include "engine/ui/widget_event.h"

struct RoomInformations;

// A button over the rooms, like the one that leads home. It doesn't know what it opens: others subscribe to its type.
class KTInterfaceButton : public KTBehaviour, public IPointerHandler {
    COMPONENT(KTInterfaceButton, KTBehaviour)

    enum class ButtonType : uint8_t { Home, Characters, Settings, Reset, Gift, Orvella, Map };
    enum class HideMoment : int32_t { None, HideInMain, HideInGame };  // never; in the start room; in all other rooms

    ButtonType buttonType{};
    HideMoment hideMoment = HideMoment::HideInMain;
    bool hideAtStart = true;
    Ref<AudioClip> pressSound;
    ButtonClickedEvent pointerDown, pointerUp, pointerClick;

    int PointerId() const { return pointerId; }  // the finger of the last touch; -1 before

    // The subscription ends with the owner.
    template <class C, class B, class... P>
    static void SubscribeToClick(ButtonType type, C* owner, void (B::*callback)(P...)) {
        clicks[type].Add(owner, callback);
    }

    template <class C, class B, class... P>
    static void UnsubscribeToClick(ButtonType type, C* owner, void (B::*callback)(P...)) {
        clicks[type].Remove(owner, callback);
    }

    void Start() override;
    void OnPointerClick(const Pointer& pointer) override;
    void OnPointerDown(const Pointer& pointer) override;
    void OnPointerUp(const Pointer& pointer) override;

  private:
    void RoomChanged(RoomInformations* room);
    void ShowIn(RoomInformations* room);

    static inline std::map<ButtonType, Event<KTInterfaceButton*>> clicks;
    int pointerId = -1;
};
