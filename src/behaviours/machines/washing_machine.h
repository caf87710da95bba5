#pragma once
#include "behaviours/doors/door.h"
#include "behaviours/tools/held_tool.h"

// A box of powder or softener, which is poured into the tray of a washing machine.
class KTEWashingPowder : public HeldTool {
    COMPONENT(KTEWashingPowder, HeldTool)
    enum class item : int32_t { powder, softener };

    float rotateZ = 45;  // degrees, while it pours
    Ref<SpriteRenderer> cap;
    bool disableCap = false;  // the cap is hidden while it pours
    KTSocketTag overSocket;   // the tray, with the sound of pouring
    Effect ps;
    float fillSpeed = 0.01f;  // half of what each frame adds to the tray
    item type = item::powder;

    void Start() override;
    void Switch(bool on) override;
    void OnPointerDown(Vector2) override { hasMoved = false; }
    void OnPointerDrag(Vector2) override { hasMoved = true; }
    void OnOverSocketHold(KTSocket* socket) override;

  private:
    bool hasMoved = false;
};
OPEN_ENUM(KTEWashingPowder::item)

// A washing machine. The clickable of this object is the button. With something in the drum and the door closed, it
// washes for a while, and uses up the powder and softener in its tray.
class KTEWashingMachineGrandparents : public KTInteractive {
    COMPONENT(KTEWashingMachineGrandparents, KTInteractive)

    Event<> OnWashingMachineOn;

    Ref<KTSocket> washingSocket;         // the drum
    Ref<Animator> washingAnimation;      // its object is active while the machine washes
    Ref<KTClickableObject> washingDoor;  // a KTEDoor
    Ref<AudioClip> buttonPush, washingSound, finishSound;
    float washingTime = 20;  // seconds
    Ref<SpriteRenderer> lightSpriteRenderer;
    List<Ref<Sprite>> lightTextures;  // the light shows the next one after each start and stop
    Ref<KTSocket> traySocket;
    Ref<Transform> trayPowder;  // its width shows how much is left
    Vector2 powderMinMax{0.2f, 1};
    Ref<Transform> traySoftener;
    Vector2 softenerMinMax{0.2f, 1};
    float washingConsume = 0.01f;  // taken from the tray every tenth of a second
    bool isOn = false, consuming = false;

    bool powderIsFull() const { return trayPowder->LocalScale().x >= powderMinMax.y; }
    bool softenerIsFull() const { return traySoftener->LocalScale().x >= softenerMinMax.y; }

    void Start() override;
    void WhenLoaded() override;  // goes on washing

  private:
    Ref<KTEDoor> Door() const { return GetFrom<KTEDoor>(washingDoor); }
    bool CanWash() const;
    void Button_OnPointerUp();
    void StartWashing();
    void StopWashing();
    void Switch(bool on);
    void TraySocket_OnDraggableHoldOverMe(KTDraggableObject* box);
    void KeepDoorClosed();
    void ShowWashing(bool on) const;
    void ShowNextLight();
    bool TakeFrom(Transform* tray, float empty) const;  // some powder or softener; false when the tray is empty
    Routine Consume();

    OwnSound washing;
};
