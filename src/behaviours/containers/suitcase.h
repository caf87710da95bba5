#pragma once
#include "core/script.h"

// A suitcase. Taps open it, take out thing after thing, the last one first, and then close it. It has room for four
// small things or two large ones. The luggage check looks into its socket.
class KTEScannedSuitcase : public KTBehaviour, public IContacts {
    COMPONENT(KTEScannedSuitcase, KTBehaviour)

    static constexpr int kSmall = 1, kLarge = 2;
    struct Module {
        RECORD(Module)
        Ref<GameObject> visual;  // the picture of the packed thing
        Ref<KTDraggableObject> draggable;
        int size = 0;  // kSmall or kLarge
    };
    Ref<GameObject> topClosed, topOpen;
    Ref<AudioClip> soundClose, soundOpen;
    Ref<Collider2D> triggerCollider;  // on while it rests, or stands on the conveyor
    Ref<KTClickableObject> lidClickable;
    List<Ref<GameObject>> smallContent, largeContent;  // four pictures; two, each in the place of two small ones
    float maxSmallSurface = 0;                         // largest area of a small thing, in square units
    bool isOpen = false;
    bool isStuck = false;  // in a trigger that stops suitcases
    bool isOk = false;     // the luggage check found nothing forbidden
    List<Module> modules;

    int GetSize(const KTDraggableObject* thing) const;
    Ref<GameObject> GetVisual(int size) const;  // null: no room for this size
    void Open() { SetOpen(true); }
    void Close() { SetOpen(false); }

    void Awake() override {
        if (triggerCollider) triggerCollider->SetEnabled(false);
    }
    void Start() override;
    void OnTriggerEnter2D(Collider2D* other) override { SetTouched(other, true); }
    void OnTriggerExit2D(Collider2D* other) override { SetTouched(other, false); }

  private:
    void SetOpen(bool open);
    void ShowLid(bool open);  // without a sound
    void SetTouched(Collider2D* trigger, bool isTouched);
    bool ShouldSocketIgnore(KTDraggableObject* thing);
    void OnSocketReceived(KTDraggableObject* thing);
    void OnSocketRemoved(KTDraggableObject* thing);
    void OnTapped();
    void TappedLid();
    void OnPointerDown(Vector2 position);
    void OnDragged(Vector2 position);
    void OnDraggableReceived();
    void HandleLanded();
    void OnPlaced();
    void Pack(Module& module);
    void UnpackLast();

    Ref<KTSocket> socket;
    double lastTap = -1;
    Vector2 pointerDownPosition;
};
