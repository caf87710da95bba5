#pragma once
#include <filesystem>
#include <string>

// Draws an SVG, and writes it in the form that the town reads. scale: how many pixels one pixel of the SVG becomes.
// Throws a sentence that tells what is wrong with the SVG.
void DrawPicture(const std::string& svg, double scale, const std::filesystem::path& file);
