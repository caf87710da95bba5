// Plays a tune of content/sounds:   play_tune <calm.tune >samples     (22050 floats a second; it loops without a seam)
//   tempo 90                         beats a minute; four of them are a bar
//   play A A B A                     the parts, one after the other
//   A bell 0.6  C5 . E5+G5 - | G5    part, instrument, volume and bars. Notes share their bar
//                                    evenly: those with "+" sound together, "-" holds on,
//                                    "." is silent
//   AB chords   C | Am | F | G7      the chord of each bar, for what accompanies; a line may belong to several parts
//   AB strings 0.3  . 2+3 . 2+3      its tones, counted from the lowest, or by a bass from the root:
//                                    4 is the first one an octave up. What has only one bar
//                                    goes on like that
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <iostream>
#include <map>
#include <numbers>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

namespace {

constexpr int kRate = 22050;

struct Instrument {
    float attack, fade;           // seconds; fade: to a third of the loudness, or 0: as loud as long as it is held
    std::vector<float> partials;  // pairs: a multiple of the note's pitch, and its loudness
    float vibrato = 0;            // part of the pitch
};
const std::map<std::string, Instrument> kInstruments = {
    {"bell", {0.002f, 0.7f, {1, 1, 3, 0.3f, 6.2f, 0.08f}}},
    {"wood", {0.002f, 0.16f, {1, 1, 3.9f, 0.3f, 9.2f, 0.06f}}},
    {"thumb", {0.002f, 0.4f, {1, 1, 2, 0.15f, 5.4f, 0.2f}}},  // a thumb piano
    {"strings", {0.004f, 0.4f, {1, 1, 2, 0.5f, 3, 0.3f, 4, 0.12f}}},
    {"banjo", {0.002f, 0.2f, {1, 0.7f, 2, 0.8f, 3, 0.6f, 4, 0.4f, 5, 0.25f}}},
    {"piano", {0.003f, 0.8f, {1, 1, 2, 0.4f, 3, 0.2f, 4, 0.12f, 5, 0.06f}}},
    {"flute", {0.05f, 0, {1, 1, 2, 0.22f, 3, 0.07f}, 0.004f}},
    {"whistle", {0.03f, 0, {1, 1, 2, 0.06f}, 0.007f}},
    {"clarinet", {0.04f, 0, {1, 1, 3, 0.4f, 5, 0.18f, 7, 0.06f}, 0.002f}},
    {"fiddle", {0.06f, 0, {1, 0.8f, 2, 0.5f, 3, 0.35f, 4, 0.22f, 5, 0.12f}, 0.006f}},
    {"horn", {0.05f, 0, {1, 0.8f, 2, 0.6f, 3, 0.4f, 4, 0.18f, 5, 0.08f}}},
    {"pad", {0.5f, 0, {1, 0.8f, 1.004f, 0.8f, 2, 0.3f, 3, 0.1f}}},
    {"bass", {0.008f, 0.5f, {1, 1, 2, 0.6f, 3, 0.4f, 4, 0.25f, 5, 0.12f}}},
    {"accordion", {0.04f, 0, {1, 0.7f, 1.006f, 0.5f, 2, 0.4f, 3, 0.25f, 4, 0.12f}}},
    {"drum", {0.003f, 0.09f, {1, 1, 1.6f, 0.6f, 2.4f, 0.35f}}},
    {"shaker", {0.005f, 0.03f, {}}},  // noises, on any note
    {"waves", {1.4f, 1.1f, {}}}};

float Pitch(const std::string& note) {  // "F#4"
    constexpr int kSteps[] = {9, 11, 0, 2, 4, 5, 7};
    int step = kSteps[(note.at(0) - 'A') % 7] + (note.find('#') != note.npos) - (note.find('b') != note.npos);
    return 440 * std::exp2((step - 9 + 12 * (note.back() - '4')) / 12.f);
}

// The tones of a chord like "F#m7": from the first one that isn't below the lowest note, or from the chord's root.
std::vector<std::string> Tones(const std::string& chord, const std::string& lowest, bool fromRoot) {
    static const std::map<std::string, std::vector<int>> kKinds = {
        {"", {0, 4, 7}},     {"m", {0, 3, 7}},   {"7", {0, 4, 7, 10}}, {"m7", {0, 3, 7, 10}}, {"maj7", {0, 4, 7, 11}},
        {"6", {0, 4, 7, 9}}, {"sus", {0, 5, 7}}, {"dim", {0, 3, 6}},   {"+", {0, 4, 8}}};
    static const char* kNames[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};
    size_t root = chord.size() > 1 && (chord[1] == '#' || chord[1] == 'b') ? 2 : 1;
    const auto& steps = kKinds.at(chord.substr(root));
    auto number = [](const std::string& note) { return int(std::lround(12 * std::log2(Pitch(note) / Pitch("C0")))); };
    int rootNumber = number(chord.substr(0, root) + "0");
    int from = number(lowest);
    std::vector<std::string> tones;
    for (int note = from; tones.size() < 9; ++note) {
        int step = ((note - rootNumber) % 12 + 12) % 12;
        if (std::find(steps.begin(), steps.end(), step) == steps.end() || (fromRoot && tones.empty() && step != 0))
            continue;
        tones.push_back(kNames[note % 12] + std::to_string(note / 12));
    }
    return tones;
}

class Tape {
  public:
    explicit Tape(float seconds) : samples(size_t(seconds * kRate)) {}

    void Play(const Instrument& sound, const std::string& note, float volume, float begin, float length) {
        constexpr float kRelease = 0.12f;
        bool fades = sound.fade > 0;
        float pitch = sound.partials.empty() ? 0 : Pitch(note);
        float ringSeconds = fades ? sound.attack + 5 * sound.fade : length + kRelease;
        float softNoise = 0;
        for (int i = 0; i < ringSeconds * kRate; ++i) {
            float t = float(i) / kRate, value = 0;
            for (size_t p = 0; p < sound.partials.size(); p += 2) {
                float sway = sound.vibrato * std::sin(33 * t) / 33;
                float part = 2 * std::numbers::pi_v<float> * pitch * sound.partials[p] * (t + sway);
                value += sound.partials[p + 1] * (fades ? std::exp(-t * float(p)) : 1) * std::sin(part);
            }
            if (sound.partials.empty()) {  // a drum, or the sea
                softNoise += (Noise() - softNoise) * (sound.attack > 1 ? 0.25f : 0.9f);
                value = softNoise;
            }
            float loudness = std::min({1.f, t / sound.attack, (ringSeconds - t) / kRelease});
            if (fades) loudness *= std::exp(-std::max(0.f, t - sound.attack) / sound.fade);
            samples[(size_t(begin * kRate) + i) % samples.size()] += volume * loudness * value;
        }
    }

    void Write(std::ostream& out) const {  // with the echoes of a small room
        constexpr std::pair<float, float> kEchoes[] = {
            {0.067f, 0.2f}, {0.113f, 0.16f}, {0.181f, 0.12f}, {0.293f, 0.08f}};
        auto heard = samples;
        for (auto [delay, part] : kEchoes) {
            for (size_t i = 0; i < samples.size(); ++i)
                heard[(i + size_t(delay * kRate)) % samples.size()] += part * samples[i];
        }
        for (auto& sample : heard) sample *= 0.1f;
        out.write(reinterpret_cast<const char*>(heard.data()), std::streamsize(heard.size() * sizeof(float)));
    }

  private:
    float Noise() {
        seed = seed * 1664525u + 1013904223u;
        return float(seed) / 2147483648.f - 1;
    }

    std::vector<float> samples;
    uint32_t seed = 1;
};

struct Voice {
    const Instrument* sound;
    float volume;
    std::vector<std::vector<std::string>> bars;
};

// Replaces figures by notes of the chord: "2+3" becomes "C4+E4".
void FiguresToNotes(std::string& notes, const std::string& chord, bool isBass) {
    std::istringstream parts(notes);
    std::string named;
    for (std::string note; std::getline(parts, note, '+');) {
        if (isdigit(note[0])) note = Tones(chord, isBass ? "E2" : "G3", isBass).at(note[0] - '1');
        named += (named.empty() ? "" : "+") + note;
    }
    notes = named;
}

class Tune {
  public:
    void ReadLine(const std::string& line) {
        std::istringstream words(line);
        std::string word, instrument;
        if (!(words >> word) || word[0] == '#') return;
        if (word == "tempo") {
            words >> tempo;
        } else if (word == "play") {
            std::getline(words, partNames);
        } else if (words >> instrument && instrument == "chords") {
            std::vector<std::string> partChords;
            for (std::string chord; words >> chord;)
                if (chord != "|") partChords.push_back(chord);
            for (char part : word) chordsOfBars[part] = partChords;
        } else {
            auto voice = ReadVoice(instrument, words);
            for (char part : word)
                if (!AddVoice(part, voice, instrument == "bass"))
                    throw std::runtime_error("other bars than before in: " + line);
        }
    }

    Tape Play() const {
        float barSeconds = 4 * 60 / tempo;
        std::vector<std::pair<float, const std::vector<Voice>*>> playedParts;  // with the seconds at which each begins
        float end = 0;
        std::istringstream names(partNames);
        for (char name; names >> name;) {
            auto& voices = parts.at(name);
            playedParts.push_back({end, &voices});
            end += barSeconds * float(voices.at(0).bars.size());
        }
        Tape tape(end);
        for (auto& [begin, voices] : playedParts)
            for (auto& voice : *voices)
                for (size_t i = 0; i < voice.bars.size(); ++i)
                    PlayBar(voice, voice.bars[i], begin + barSeconds * float(i), barSeconds, tape);
        return tape;
    }

  private:
    static Voice ReadVoice(const std::string& instrument, std::istream& words) {
        Voice voice{&kInstruments.at(instrument), 1, {{}}};
        words >> voice.volume;
        for (std::string note; words >> note;) {
            if (note == "|")
                voice.bars.emplace_back();
            else
                voice.bars.back().push_back(note);
        }
        return voice;
    }

    // False when it hasn't as many bars as the part.
    bool AddVoice(char part, const Voice& voice, bool isBass) {
        auto& voices = parts[part];
        auto& bars = voices.emplace_back(voice).bars;
        const auto& tones = chordsOfBars[part];
        if (bars.size() == 1 && !tones.empty()) bars.resize(tones.size(), bars[0]);
        if (bars.size() != (tones.empty() ? voices[0].bars.size() : tones.size())) return false;
        for (size_t i = 0; i < bars.size(); ++i)
            for (auto& notes : bars[i]) FiguresToNotes(notes, tones.empty() ? "" : tones[i], isBass);
        return true;
    }

    static void PlayBar(const Voice& voice, const std::vector<std::string>& notes, float begin, float length,
                        Tape& tape) {
        float step = length / float(notes.size());
        for (size_t i = 0; i < notes.size(); ++i) {
            if (notes[i] == "." || notes[i] == "-") continue;
            size_t noteEnd = i + 1;  // a "-" holds the note
            while (noteEnd < notes.size() && notes[noteEnd] == "-") ++noteEnd;
            std::istringstream chord(notes[i]);
            for (std::string note; std::getline(chord, note, '+');)
                tape.Play(*voice.sound, note, voice.volume, begin + step * float(i), step * float(noteEnd - i));
        }
    }

    float tempo = 90;
    std::string partNames;
    std::map<char, std::vector<Voice>> parts;
    std::map<char, std::vector<std::string>> chordsOfBars;  // by part
};

}  // namespace

int main() try {
    Tune tune;
    for (std::string line; std::getline(std::cin, line);) tune.ReadLine(line);
    tune.Play().Write(std::cout);
} catch (const std::exception& error) {
    std::cerr << "This tune can't be played: " << error.what() << "\n";
    return 1;
}
