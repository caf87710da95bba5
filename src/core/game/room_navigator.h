#pragma once
#include "core/game/general_game_manager.h"
#include "core/objects/clickable.h"
#include "engine/draw/renderer.h"

// The arrow that leads to another room, by a tap or with an object held over it.
class KTRoomNavigator : public KTClickableObject {
    COMPONENT(KTRoomNavigator, KTClickableObject)

    std::vector<Ref<Sprite>> arrowSprites;  // one or two, which alternate
    float delay = 0;                        // of a tap
    RoomInformations goToRoom;
    Ref<SpriteRenderer> spriteRenderer;
    float startLocation = 0;
    bool keepRelativeCameraPosition = false;
    bool ignoreAutomaticRoomChange = false;    // a held object over it changes nothing
    bool ignoreRoomChangeByDraggable = false;  // ChangeRoom ignores held objects
    bool navigateToLastRoom = false;           // of the last visit, if one is known

    void ChangeRoom(bool useDelay, bool isCalledByDraggable);

    void Start() override;

  private:
    void HandlePointerClick(Object* sender, Vector2 position);
    void EnableCollider();
    void EnableArrow1();
    void EnableArrow2();
};
