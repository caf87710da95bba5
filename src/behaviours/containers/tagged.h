#pragma once
#include "behaviours/containers/bag.h"
#include "behaviours/containers/gift_box.h"
#include "behaviours/containers/suitcase.h"
#include "behaviours/toolkit/names.h"

// True if the tag of the thing's object contains this part, in small or capital letters. Write the part in small ones.
inline bool IsTagged(const KTDraggableObject* thing, std::string_view part) {
    return InSmallLetters(thing->gameObject->tag).find(part) != std::string::npos;
}

// True for bags, suitcases, gift boxes and large cakes. They hold other things, so they can't be packed themselves.
inline bool IsCarrier(const KTDraggableObject* thing) {
    return IsTagged(thing, "bigcake") || thing->Get<KTEBag>() || thing->Get<KTEScannedSuitcase>() ||
           thing->Get<KTEMallGiftBox>();
}
