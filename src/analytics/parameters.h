#pragma once
#include "engine/object/type.h"

// The kinds of things that reports tell apart.
enum class PetsParameters { Pets, Outfits, Glasses, Hats, Necklaces };
enum class WearablesParameters { Cloth, Shoes, Wig, Necklace, Gloves };
