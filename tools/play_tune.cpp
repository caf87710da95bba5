// Plays a tune of content/sounds:   play_tune <calm.tune >samples     (22050 floats a second; it loops without a seam)
//   tempo 90                         beats a minute; four of them are a bar
//   play A A B A                     the parts, one after the other
//   A bell 0.6  C5 . E5+G5 - | G5    part, instrument, volume and bars. Notes share their bar evenly: those with "+" sound
//                                    together, "-" holds on, "." is silent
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
    float attack, fade;           // s; to a third of its loudness, 0: as loud as long as it is held
    std::vector<float> partials;  // each a multiple of the note and its loudness
    float vibrato = 0;            // part of the pitch
};
const std::map<std::string, Instrument> kInstruments = {
    {"bell", {0.002f, 0.7f, {1, 1, 3, 0.3f, 6.2f, 0.08f}}},          {"wood", {0.002f, 0.16f, {1, 1, 3.9f, 0.3f, 9.2f, 0.06f}}},
    {"strings", {0.004f, 0.4f, {1, 1, 2, 0.5f, 3, 0.3f, 4, 0.12f}}}, {"flute", {0.05f, 0, {1, 1, 2, 0.22f, 3, 0.07f}, 0.004f}},
    {"pad", {0.5f, 0, {1, 0.8f, 1.004f, 0.8f, 2, 0.3f, 3, 0.1f}}},   {"bass", {0.008f, 0.5f, {1, 1, 2, 0.5f, 3, 0.2f}}},
    {"accordion", {0.04f, 0, {1, 0.7f, 1.006f, 0.5f, 2, 0.4f, 3, 0.25f, 4, 0.12f}}},
    {"shaker", {0.005f, 0.03f, {}}},                                 {"waves", {1.4f, 1.1f, {}}}};  // noises, on any note

float Pitch(const std::string& note) {  // "F#4"
    constexpr int kSteps[] = {9, 11, 0, 2, 4, 5, 7};
    int step = kSteps[(note.at(0) - 'A') % 7] + (note.find('#') != note.npos) - (note.find('b') != note.npos);
    return 440 * std::exp2((step - 9 + 12 * (note.back() - '4')) / 12.f);
}

class Tape {
  public:
    explicit Tape(float seconds) : samples(size_t(seconds * kRate)) {}

    void Play(const Instrument& sound, const std::string& note, float volume, float at, float length) {
        constexpr float kRelease = 0.12f;
        const bool fades = sound.fade > 0;
        const float pitch = sound.partials.empty() ? 0 : Pitch(note);
        const float rings = fades ? sound.attack + 5 * sound.fade : length + kRelease;
        float soft = 0;
        for (int i = 0; i < rings * kRate; ++i) {
            float t = float(i) / kRate, value = 0;
            for (size_t p = 0; p < sound.partials.size(); p += 2) {
                float sway = sound.vibrato * std::sin(33 * t) / 33;
                float part = 2 * std::numbers::pi_v<float> * pitch * sound.partials[p] * (t + sway);
                value += sound.partials[p + 1] * (fades ? std::exp(-t * float(p)) : 1) * std::sin(part);
            }
            if (sound.partials.empty()) value = soft += (Noise() - soft) * (sound.attack > 1 ? 0.25f : 0.9f);
            float loud = std::min({1.f, t / sound.attack, (rings - t) / kRelease});
            if (fades) loud *= std::exp(-std::max(0.f, t - sound.attack) / sound.fade);
            samples[(size_t(at * kRate) + i) % samples.size()] += volume * loud * value;
        }
    }

    void Write(std::ostream& out) const {  // in a small room
        constexpr std::pair<float, float> kEchoes[] = {{0.067f, 0.2f}, {0.113f, 0.16f}, {0.181f, 0.12f}, {0.293f, 0.08f}};
        auto heard = samples;
        for (auto [delay, part] : kEchoes)
            for (size_t i = 0; i < samples.size(); ++i) heard[(i + size_t(delay * kRate)) % samples.size()] += part * samples[i];
        for (auto& sample : heard) sample *= 0.1f;
        out.write(reinterpret_cast<const char*>(heard.data()), std::streamsize(heard.size() * sizeof(float)));
    }

  private:
    float Noise() { return float(seed = seed * 1664525u + 1013904223u) / 2147483648.f - 1; }

    std::vector<float> samples;
    uint32_t seed = 1;
};

struct Voice {
    const Instrument* sound;
    float volume;
    std::vector<std::vector<std::string>> bars;
};

}  // namespace

int main() try {
    float tempo = 90;
    std::string order;
    std::map<std::string, std::vector<Voice>> parts;
    for (std::string line, word; std::getline(std::cin, line);) {
        std::istringstream words(line);
        if (!(words >> word) || word[0] == '#') continue;
        if (word == "tempo") words >> tempo;
        else if (word == "play") std::getline(words, order);
        else {
            std::string instrument;
            Voice voice{nullptr, 1, {{}}};
            words >> instrument >> voice.volume;
            voice.sound = &kInstruments.at(instrument);
            for (std::string note; words >> note;)
                if (note == "|") voice.bars.emplace_back();
                else voice.bars.back().push_back(note);
            parts[word].push_back(voice);
            if (voice.bars.size() != parts[word][0].bars.size()) throw std::runtime_error("other bars than before in: " + line);
        }
    }

    const float bar = 4 * 60 / tempo;
    std::vector<std::pair<float, const std::vector<Voice>*>> sequence;
    float end = 0;
    std::istringstream names(order);
    for (std::string name; names >> name;) {
        auto& voices = parts.at(name);
        sequence.push_back({end, &voices});
        end += bar * float(voices.at(0).bars.size());
    }
    Tape tape(end);
    for (auto& [begin, voices] : sequence)
        for (auto& voice : *voices)
            for (size_t b = 0; b < voice.bars.size(); ++b) {
                auto& notes = voice.bars[b];
                for (size_t i = 0; i < notes.size(); ++i) {
                    if (notes[i] == "." || notes[i] == "-") continue;
                    size_t next = i + 1;
                    while (next < notes.size() && notes[next] == "-") ++next;
                    const float step = bar / float(notes.size());
                    std::istringstream chord(notes[i]);
                    for (std::string note; std::getline(chord, note, '+');)
                        tape.Play(*voice.sound, note, voice.volume, begin + bar * float(b) + step * float(i), step * float(next - i));
                }
            }
    tape.Write(std::cout);
} catch (const std::exception& error) {
    std::cerr << "This tune can't be played: " << error.what() << "\n";
    return 1;
}
