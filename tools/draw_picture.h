#pragma once
#include <filesystem>
#include <string>

// Draws an SVG, that many pixels to one of its own, and writes it as the town reads it. What is wrong with it is thrown
// as a sentence.
void DrawPicture(const std::string& svg, double scale, const std::filesystem::path& file);
