#pragma once
#include <map>
#include <string>

// The pictures of content/art by name ("kitchen/cup"): SVG files, and pictures that recipes make from them. Throws a
// sentence that tells what is wrong with a picture.
class Pictures {
  public:
    explicit Pictures(std::string palette) : palette(std::move(palette)) {}

    void AddFile(const std::string& name, std::string svg) { sources[name] = {std::move(svg), ""}; }
    // A line "NAME PICTURE CHANGE … + PICTURE X,Y CHANGE …", as docs/art.md explains it. The folder ends in "/".
    // Answers the new picture's name.
    std::string AddRecipe(const std::string& folder, const std::string& line);

    std::string Draw(const std::string& name) const;  // as SVG, with its outline and the palette

  private:
    struct Source {
        std::string text, folder;  // no folder: an SVG file
    };
    struct Picture {
        double left = 0, top = 0, width = 0, height = 0;
        std::string body;
        bool lacksOutline = false;
        void MakeRoom(double x, double y, double partWidth, double partHeight);
    };
    Picture Find(const std::string& name, const std::string& folder, int depth = 0) const;
    Picture Compose(const Source& recipe, int depth) const;
    void CheckNames(const std::string& body) const;

    std::string palette;
    std::map<std::string, Source> sources;
};
