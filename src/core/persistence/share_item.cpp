/*
 * Tells whether a shared thing was made in this app; who has it now plays no part.
 */
#include "core/persistence/share_item.h"

#include "core/game/game_manager.h"

DESCRIBE(KTShareItem::ShareInformation, originGame, currentGame, objectID, staticObjectID, memorySize);
DESCRIBE(KTShareItem, shareInformations, enabledSharing);

bool KTShareItem::IsFromThisGame() const { return shareInformations.originGame == KTGameManager::Instance()->GameName; }
