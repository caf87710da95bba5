#pragma once
#include <filesystem>
#include <string>

// Draws an SVG, that many pixels to one of its own, and writes it as a PNG that tells what can be seen of it
// (PictureShape). What is wrong with it is thrown as a sentence.
void DrawPicture(const std::string& svg, double scale, const std::filesystem::path& png);
