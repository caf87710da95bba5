/*
 * Builds complete SVGs from named sources, each of them an SVG file or a recipe that puts other
 * pictures together. Draw asks Find for a picture. Find cuts up a file itself but hands a recipe
 * to Compose, which calls Find again for each picture that the recipe names, so recipes can nest.
 * All of this searches and joins plain text without parsing XML, so attributes must be spelt just
 * as the searches expect, with a space before the name and double quotes around the value. Sources
 * must be added before a picture that uses them is drawn.
 */
#include "pictures.h"

#include <cctype>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <set>
#include <sstream>
#include <stdexcept>

namespace {

// Returns the text with each word replaced by what change returns. change gets the text before the word, and the word.
std::string ChangeWords(std::string_view text, auto&& change) {
    auto isOfWord = [](char c) { return std::isalnum(uint8_t(c)) || c == '_' || c == '-'; };
    std::string result;
    for (size_t begin = 0; begin < text.size();) {
        size_t end = begin;
        while (end < text.size() && isOfWord(text[end])) ++end;
        // The text before the word is the original, not the result, so an earlier replacement
        // can't change how a later word is judged.
        if (end > begin) result += change(text.substr(0, begin), std::string(text.substr(begin, end - begin)));
        if (end < text.size()) result += text[end];
        begin = end + 1;
    }
    return result;
}

// Gives the parts of a picture other names, so that several copies of it can stand in one SVG.
std::string Renamed(const std::string& body, const std::string& ending) {
    constexpr std::string_view kNamed = " id=\"";
    // Only names that the body itself defines are changed. A reference to a shape of the palette
    // stays as it is, because the palette isn't copied.
    std::set<std::string> names;
    for (size_t begin = 0; (begin = body.find(kNamed, begin)) != body.npos;) {
        begin += kNamed.size();
        names.insert(body.substr(begin, body.find('"', begin) - begin));
    }
    if (names.empty()) return body;
    return ChangeWords(body, [&](std::string_view before, const std::string& word) {
        // A name follows id=" where it is defined and # where it is used, so both change together.
        // The same word elsewhere, such as a colour in a class, stays.
        bool isName = before.ends_with('#') || before.ends_with(kNamed);
        return isName && names.contains(word) ? word + ending : word;
    });
}

// Replaces colours in a single pass, so red=blue with blue=red makes the two trade places.
std::string Recoloured(const std::string& body, const std::map<std::string, std::string>& newColours) {
    if (newColours.empty()) return body;
    auto unusedColours = newColours;
    auto result = ChangeWords(body, [&](std::string_view before, const std::string& word) {
        auto newColour = newColours.find(word);
        // The last quote before the word must be the one that opens a class. This holds for both
        // words of class="red dark", but no longer after the closing quote.
        size_t quote = before.rfind('"');
        if (newColour == newColours.end() || quote == before.npos || !before.substr(0, quote).ends_with("class="))
            return word;
        unusedColours.erase(word);
        return newColour->second;
    });
    if (!unusedColours.empty()) throw std::runtime_error("nothing in it is " + unusedColours.begin()->first);
    return result;
}

// The space in front keeps out longer attribute names that merely end in this one.
void EachValue(const std::string& body, const std::string& attribute, auto&& use) {
    auto opening = " " + attribute + "=\"";
    for (size_t begin = 0; (begin = body.find(opening, begin)) != body.npos;) {
        begin += opening.size();
        use(body.substr(begin, body.find('"', begin) - begin));
    }
}

// Writes at most six significant digits: a third becomes 0.333333, and 2.0 becomes 2.
std::string Text(double number) {
    std::ostringstream text;
    text << number;
    return text.str();
}

double Number(const std::string& text) {
    char* end = nullptr;
    double number = std::strtod(text.c_str(), &end);
    // strtod stops at the first character it can't use, so "12px" leaves something at end and is
    // refused.
    if (text.empty() || *end) throw std::runtime_error("\"" + text + "\" is no number");
    return number;
}

// How a recipe changes a part of its picture: "12,30 scale=0.5 turn=90 red=blue".
struct Changes {
    // Compose unpacks these fields by position, so their order must match its list of names.
    std::map<std::string, std::string> newColours;  // by the old ones
    std::string shapeColour;
    // NAN stands for a place that wasn't given. Only the first part of a recipe may leave it out.
    double x = NAN, y = NAN, scale = 1, turn = 0;
};

// Reads them up to the next "+".
Changes ReadChanges(std::istream& words) {
    Changes changes;
    for (std::string word; words >> word && word != "+";) {
        size_t sign = word.find_first_of(",=");
        auto left = word.substr(0, sign);
        auto right = sign == word.npos ? "" : word.substr(sign + 1);
        // A word without a sign, or with nothing after it, is taken for the colour of a shape.
        // Compose refuses it if the part is a picture.
        if (right.empty()) {
            changes.shapeColour = word;
        } else if (word[sign] == ',') {
            changes.x = Number(left);
            changes.y = Number(right);
        } else if (left == "scale") {
            changes.scale = Number(right);
        } else if (left == "turn") {
            changes.turn = Number(right);
        } else {
            changes.newColours[left] = right;
        }
    }
    return changes;
}

}  // namespace

std::string Pictures::AddRecipe(const std::string& folder, const std::string& line) {
    std::istringstream words(line);
    std::string name, recipe;
    words >> name;
    std::getline(words, recipe);
    // Find tells a recipe from a file by its folder, so the folder must not be empty. An earlier
    // source of the same name is replaced.
    sources[folder + name] = {recipe, folder};
    return folder + name;
}

std::string Pictures::Draw(const std::string& name) const {
    auto picture = Find(name, "");
    // Comes before the outline is added, so the class "outline" itself is never looked up.
    CheckNames(picture.body);
    std::string outline;  // a copy below the picture, of which the palette leaves only wide lines
    if (!picture.lacksOutline) {
        constexpr double kRoom = 2;
        // Room on every side for the outline: a box of 0 0 40 30 becomes -2 -2 44 34.
        picture.left -= kRoom;
        picture.top -= kRoom;
        picture.width += 2 * kRoom;
        picture.height += 2 * kRoom;
        outline = "<g class=\"outline\">" + Renamed(picture.body, "-outline") + "</g>";
    }
    return "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"" + Text(picture.left) + " " + Text(picture.top) + " " +
           Text(picture.width) + " " + Text(picture.height) + "\">\n" + outline + picture.body + palette + "</svg>\n";
}

// A part with a misspelt colour or shape would only be missing.
void Pictures::CheckNames(const std::string& body) const {
    EachValue(body, "class", [&](const std::string& colours) {
        std::istringstream words(colours);
        // The space after the name keeps "red" from matching ".reddish", so a rule in the palette
        // must have one there. The class "part" that Compose adds is looked up too.
        for (std::string colour; words >> colour;)
            if (colour != "room" && palette.find("." + colour + " ") == palette.npos)
                throw std::runtime_error("the palette has no colour " + colour);
    });
    EachValue(body, "href", [&](const std::string& shape) {
        // Drops the # of the reference. The shape may be defined in the picture or in the palette.
        auto named = " id=\"" + shape.substr(1) + '"';
        if (body.find(named) == body.npos && palette.find(named) == palette.npos)
            throw std::runtime_error("there is no shape " + shape);
    });
}

Pictures::Picture Pictures::Find(const std::string& name, const std::string& folder, int depth) const {
    // A name is tried in the recipe's own folder first: "cup" in "kitchen/" means "kitchen/cup"
    // and, only if that is missing, "cup".
    auto source = sources.find(folder + name);
    if (source == sources.end()) source = sources.find(name);
    if (source == sources.end()) throw std::runtime_error("there is no picture " + name);
    // Each recipe on the way down adds one to depth, so a recipe that leads back to itself ends
    // here instead of recursing forever.
    if (depth > 20) throw std::runtime_error(name + " is made of itself");
    if (!source->second.folder.empty()) return Compose(source->second, depth + 1);

    auto& text = source->second.text;
    size_t begin = text.find("<svg");
    size_t open = text.find('>', begin);
    size_t close = text.rfind("</svg>");
    if (begin == text.npos || close == text.npos) throw std::runtime_error("it isn't <svg …> … </svg>");
    auto attribute = [&](const std::string& name) {
        std::string opening = " " + name + "=\"";
        size_t value = text.find(opening, begin);
        // npos is larger than any position, so this covers both an attribute that is missing and
        // one that stands only in a later tag.
        if (value > open) return std::string();
        value += opening.size();
        return text.substr(value, text.find('"', value) - value);
    };
    Picture picture;
    std::istringstream numbers(attribute("viewBox"));
    if (!(numbers >> picture.left >> picture.top >> picture.width >> picture.height))
        throw std::runtime_error("its first line needs viewBox=\"0 0 WIDTH HEIGHT\"");
    picture.body = text.substr(open + 1, close - open - 1);
    // The <svg> tag is cut off, so its class moves to a group around the body.
    if (auto colour = attribute("class"); !colour.empty()) {  // of the whole picture
        picture.lacksOutline = true;
        picture.body = "<g class=\"" + colour + "\">" + picture.body + "</g>";
    }
    return picture;
}

Pictures::Picture Pictures::Compose(const Source& recipe, int depth) const {
    std::istringstream words(recipe.text);
    Picture whole;
    for (std::string name; words >> name;) {
        // This also consumes the "+", so the next word is the name of the next part.
        auto changes = ReadChanges(words);
        bool isShape = name[0] == '#';
        if (!isShape && !changes.shapeColour.empty())
            throw std::runtime_error("what is \"" + changes.shapeColour + "\"?");
        // A shape has no size of its own here, so it makes room only for the point where it
        // stands.
        auto part = isShape ? Picture{.body = "<use href=\"" + name + "\" class=\"" + changes.shapeColour + "\"/>"}
                            : Find(name, recipe.folder, depth);
        auto& [newColours, shapeColour, x, y, scale, turn] = changes;
        double width = part.width * scale, height = part.height * scale;
        if (whole.body.empty()) {
            // The first part sets the size of the whole and whether it lacks an outline. It goes
            // in the middle, even if the recipe gives it another place.
            whole = {0, 0, width, height, "", part.lacksOutline};
            x = width / 2;
            y = height / 2;
        }
        if (std::isnan(x)) throw std::runtime_error(name + " needs its place, X,Y");
        // The transform works from right to left: the part's middle goes to the origin, is scaled
        // and turned there, and then moves to its place. The font size undoes the scale for
        // lengths in em: at scale 0.5 it is 2em. The body's length so far makes the ending of the
        // names, which differs between parts because the body grows with each.
        whole.body += "<g class=\"part\" font-size=\"" + Text(1 / scale) + "em\" transform=\"translate(" + Text(x) +
                      " " + Text(y) + ") rotate(" + Text(turn) + ") scale(" + Text(scale) + ") translate(" +
                      Text(-part.left - part.width / 2) + " " + Text(-part.top - part.height / 2) + ")\">" +
                      Renamed(Recoloured(part.body, newColours), "-" + std::to_string(whole.body.size())) + "</g>";
        // Finds the upright box around the turned part: 40 by 20 turned by 90 degrees needs 20 by
        // 40.
        double angle = turn * std::numbers::pi / 180;
        double along = std::abs(std::cos(angle));
        double across = std::abs(std::sin(angle));
        whole.MakeRoom(x, y, along * width + across * height, across * width + along * height);
    }
    if (whole.body.empty()) throw std::runtime_error("it needs a picture to begin with");
    return whole;
}

// Grows around a part that sticks out: equally on both sides, so that the picture still stands on its middle.
void Pictures::Picture::MakeRoom(double x, double y, double partWidth, double partHeight) {
    // In a whole from 0 to 40, a part 20 wide at x = 35 sticks out by 15 + 10 - 20 = 5. So left
    // becomes -5 and width 50, and the middle stays at 20.
    double middle = left + width / 2;
    double wider = std::max(std::abs(x - middle) + partWidth / 2 - width / 2, 0.);
    double higher = std::max(top - y + partHeight / 2, 0.);
    left -= wider;
    width += 2 * wider;
    // Top and height change by the same amount, so the bottom edge stays where it was.
    top -= higher;
    height += higher;
}
