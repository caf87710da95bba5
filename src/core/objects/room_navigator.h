#pragma once
#include "core/game/general_game_manager.h"
#include "core/objects/clickable.h"
#include "engine/draw/sprite_renderer.h"

// An arrow that leads to another room. A finger taps it, or holds a thing over it to take the thing along.
class KTRoomNavigator : public KTClickableObject {
    COMPONENT(KTRoomNavigator, KTClickableObject)

    List<Ref<Sprite>> arrowSprites;  // one or two, which alternate
    float delay = 0;                 // seconds between a tap and the change
    RoomInformations goToRoom;
    Ref<SpriteRenderer> spriteRenderer;
    float startLocation = 0;
    bool keepRelativeCameraPosition = false;
    bool ignoreAutomaticRoomChange = false;    // a thing held over the arrow doesn't change the room
    bool ignoreRoomChangeByDraggable = false;  // ChangeRoom does nothing when a held thing asks for it
    bool navigateToLastRoom = false;           // leads to the room of the last visit, if there was one

    void ChangeRoom(bool useDelay, bool isCalledByDraggable);

    void Start() override;

  private:
    void HandlePointerClick();
    void EnableCollider();
    void EnableArrow1();
    void EnableArrow2();
};
