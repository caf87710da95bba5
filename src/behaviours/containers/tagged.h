#pragma once
#include "behaviours/containers/bag.h"
#include "behaviours/containers/boxes.h"
#include "behaviours/containers/suitcase.h"

// Some things are known by a part of their object's tag, however it is written; the part is in small letters.
inline bool IsTagged(const KTDraggableObject* thing, std::string_view part) {
    std::string tag = thing->gameObject->tag;
    std::transform(tag.begin(), tag.end(), tag.begin(), [](unsigned char c) { return std::tolower(c); });
    return tag.find(part) != std::string::npos;
}

// Bags, suitcases, gift boxes and large cakes: they carry others, and aren't packed themselves.
inline bool IsCarrier(const KTDraggableObject* thing) {
    return IsTagged(thing, "bigcake") || thing->Get<KTEBag>() || thing->Get<KTEScannedSuitcase>() ||
           thing->Get<KTEMallGiftBox>();
}
