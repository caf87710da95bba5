#pragma once
#include "behaviours/food/sliced_cake.h"
#include "core/objects/response.h"

// What stands on a cake goes away with its slices: the middle and the top with the first, the right side with the
// second, the left side with the last.
struct Decorations {
    static constexpr auto kTop = "decor_socket_top", kCenter = "decor_socket_center", kLeft = "decor_socket_left",
                          kRight = "decor_socket_right";

    Ref<KTSocket> top, center, left, right;

    static Decorations Of(const Component* cake);  // by the names of its places
    std::vector<Ref<KTSocket>> Sides() const { return {left, right, center}; }
    bool IsTopped() const { return top && top->Count() > 0; }
    void GiveTo(KTDraggableObject* slice, int left) const;
    void Return() const;  // all of them, to where they came from
};

// A cake that carries others, smaller ones. Those that stand on it are below its pictures, after its own parts.
class KTCBakeryCakeHandlerv2 : public SlicedCake {
    COMPONENT(KTCBakeryCakeHandlerv2, SlicedCake)
    int accepted = 0;  // how many stand on it

    std::vector<KTCBakeryCakeHandlerv2*> Tiers() const;  // those, lowest first
    KTCBakeryCakeHandlerv2* Top();                       // the last of them, or itself
    Decorations Decorated() const { return Decorations::Of(this); }
    void SetCakeCorrectly(KTCBakeryCakeHandlerv2* cake, float distance, float scale, int sortingOrder);  // on top of it
    Ref<Sprite> Look() const;  // while it is whole

    void Start() override;

  protected:
    KTDraggableObject* Carried() const override;
    void HandleSlice(KTDraggableObject* slice, int left) override { Decorated().GiveTo(slice, left); }
    void HandleEaten() override;
    void HandleReturned() override;

  private:
    KTCBakeryCakeHandlerv2* Lower() const;  // on which it stands
    void ShowPlate(bool on);
    void HandleLifted();
    void HandleLetGo();
};

// The plate on which cakes are stacked, up to three, and decorated: what is dropped there finds its own place.
class KTCBakeryCakeSocket : public KTResponse {
    COMPONENT(KTCBakeryCakeSocket, KTResponse)
    Event<> OnCakeReceive;

    float distance = 0.5f;             // between two cakes, in the lowest one's units
    float scaling = 1;                 // of the lowest
    float scaleDiff = 0.3f;            // that each is smaller
    int maxCakeLevel = 2;              // how many may stand on the lowest
    Ref<SpriteRenderer> plate, cake1;  // faint: where a cake would go that a finger holds

    KTCBakeryCakeHandlerv2* Cake() const;  // the lowest one
    void ShowGhost(KTCBakeryCakeHandlerv2* cake);
    void HideGhost();

    bool Refuses(KTDraggableObject* draggable) override;
    void OnReceivedObject(Object* sender, KTDraggableObject* draggable) override;
    void OnRemovedObject(Object* sender, KTDraggableObject* draggable) override;

  private:
    bool CanStack(KTCBakeryCakeHandlerv2* cake) const;
    void Stack(KTCBakeryCakeHandlerv2* cake);
    Ref<KTSocket> PlaceFor(KTDraggableObject* decoration) const;
};
