#pragma once
#include "behaviours/food/sliced_cake.h"
#include "core/objects/response.h"

// The decorations of a cake. They leave the cake together with its slices: the middle and the top one with the first
// slice, the right one with the second slice, and the left one with the last slice.
struct Decorations {
    static constexpr auto kTop = "decor_socket_top", kCenter = "decor_socket_center", kLeft = "decor_socket_left",
                          kRight = "decor_socket_right";

    Ref<KTSocket> top, center, left, right;

    static Decorations Of(const Component* cake);  // finds them by the names of the cake's sockets
    static Ref<KTSocket> PlaceOn(const Component* cake, std::string_view name);
    static Vector2 ScaleAt(const KTSocket* place);  // decorations on the left are mirrored
    List<Ref<KTSocket>> Sides() const { return {left, right, center}; }
    bool IsTopped() const { return top && top->Count() > 0; }
    void GiveTo(KTDraggableObject* slice, int left, Vector2 topOnSlice) const;
    void SendBack() const;  // sends all of them to where they came from
};

bool ShowPlate(const Component* cake, bool on);  // the part named "Plate"; returns false if there is none

// A cake that can carry smaller cakes.
class KTCBakeryCakeHandlerv2 : public SlicedCake {
    COMPONENT(KTCBakeryCakeHandlerv2, SlicedCake)
    int accepted = 0;    // how many cakes stand on it
    Vector2 topOnSlice;  // where a slice carries the decoration from the top

    List<KTCBakeryCakeHandlerv2*> Tiers() const;  // the cakes on it, lowest first
    KTCBakeryCakeHandlerv2* TopTier();            // or itself
    Decorations OwnDecorations() const { return Decorations::Of(this); }
    void SetCakeCorrectly(KTCBakeryCakeHandlerv2* cake, float distance, float scale, int sortingOrder);  // onto cake
    Ref<Sprite> WholePicture() const;
    Transform* Parts() const { return transform->Child(0); }  // its pictures and places, and the cakes on it

    void Start() override;

  protected:
    KTDraggableObject* Carried() const override;
    void HandleSlice(KTDraggableObject* slice, int left) override { OwnDecorations().GiveTo(slice, left, topOnSlice); }
    void HandleEaten() override;
    void HandleReturned() override;

  private:
    KTCBakeryCakeHandlerv2* CakeBelow() const;  // null: none
    void HandleLifted();
    void HandleLetGo();
};

// The plate for party cakes. Up to three cakes can be stacked there and decorated. A dropped cake or decoration goes to
// the right place by itself.
class KTCBakeryCakeSocket : public KTResponse {
    COMPONENT(KTCBakeryCakeSocket, KTResponse)
    Event<> OnCakeReceive;

    float distance = 0.5f;                      // between two cakes, in the lowest one's units
    float scaling = 1;                          // of the lowest cake
    float scaleDiff = 0.3f;                     // how much smaller each next cake is
    int maxCakeLevel = 2;                       // how many cakes may stand on the lowest one
    std::string decorationName = "decoration";  // part of the names of decorations, in any letters
    Ref<SpriteRenderer> plate, cake1;           // faint pictures where a held cake would go

    KTCBakeryCakeHandlerv2* LowestCake() const;
    void ShowPreview(KTCBakeryCakeHandlerv2* cake);
    void HidePreview();

    bool Refuses(KTDraggableObject* thing) override;
    void OnReceivedObject(KTDraggableObject* thing) override;
    void OnRemovedObject(KTDraggableObject* thing) override;

  private:
    bool CanStack(KTCBakeryCakeHandlerv2* cake) const;
    void Stack(KTCBakeryCakeHandlerv2* cake);
    Ref<KTSocket> PlaceFor(KTDraggableObject* decoration) const;
};
