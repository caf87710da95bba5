#pragma once

// The sorting orders of what a body wears. Higher ones are in front.
namespace BodyOrder {
constexpr int kBehindOutfit = 40, kOutfit = 50, kGloves = 59, kShoes = 60;
constexpr int kMask = 400, kHat = 500, kMaskInFrontOfHat = 600, kHatInFrontOfMask = 700;
}  // namespace BodyOrder
