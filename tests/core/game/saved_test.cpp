/*
 * Compares the saved fields of some classes with a fixed table of names and keys. Type::Find
 * supplies the fields, and those not marked as saved are left out. The lists are compared whole,
 * so a renamed, moved, added or missing field fails the test just as a changed key does.
 */
#include <gtest/gtest.h>

#include "engine/object/type.h"

// Rooms that were saved long ago hold these numbers, in this order.
TEST(SavedGameTest, FieldsKeepTheirKeys) {
    // A key doesn't follow from the field's name alone: "target" has different ones in RGameObject
    // and RComponent. An empty list means that the class must exist and save nothing.
    const std::pair<const char*, std::vector<std::pair<std::string, int32_t>>> classes[] = {
        {"KTCameraManager",
         {{"interactiveLayer", -2050927401},
          {"sensitiveLayer", 497919947},
          {"slideSpeed", 859927317},
          {"scrollSpeed", -795500757}}},
        {"RoomInformations",
         {{"RoomName", -600436306},
          {"DisableSliderInThisRoom", -361255816},
          {"leftLimit", 2085830757},
          {"rightLimit", 2107601470}}},
        {"KTRoomNavigator",
         {{"arrowSprites", 962043043},
          {"delay", -1192913100},
          {"goToRoom", -267648649},
          {"spriteRenderer", 183153415},
          {"startLocation", -1217055768},
          {"keepRelativeCameraPosition", -431596878},
          {"ignoreAutomaticRoomChange", 18078171},
          {"ignoreRoomChangeByDraggable", 1135928678},
          {"navigateToLastRoom", 443664564}}},
        {"ApplicationEvents", {}},
        {"KTIdentifierHolder", {{"ObjectID", -714001603}}},
        {"RGameObject", {{"target", 572054617}, {"ObjectID", -714001603}}},
        {"RComponent", {{"_typeId", int32_t(0xE6A4798E)}, {"target", 0x72E5ED75}, {"ObjectID", -714001603}}},
        {"KTShareItem", {{"shareInformations", -391835396}, {"enabledSharing", 1438153110}}},
        {"KTShareItem::ShareInformation",
         {{"originGame", 1782882432},
          {"currentGame", 114524613},
          {"objectID", -1512963235},
          {"staticObjectID", -907285297},
          {"memorySize", 419793313}}},
    };
    for (auto& [name, expected] : classes) {
        // Names the class in the message when a comparison fails.
        SCOPED_TRACE(name);
        auto* type = Type::Find(name);
        // An unknown class ends the whole test, so those after it aren't compared.
        ASSERT_TRUE(type);
        std::vector<std::pair<std::string, int32_t>> fields;
        for (auto& field : type->fields)
            if (field.saved) fields.emplace_back(field.name, field.key);
        EXPECT_EQ(fields, expected);
    }
}
