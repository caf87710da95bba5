#pragma once
#include "engine/audio/audio.h"

// Lends the few voices of the loudspeakers to the sources that can be heard. Only for the files of this folder.
class Mixer {
  public:
    static double Now();                   // seconds: of the loudspeakers' clock when there are any, else of the game's
    static void Add(AudioSource* source);  // it has sounds to play
    static void Remove(AudioSource* source);
    static void Silence(AudioSource::Sound& sound);  // takes its voice back, without a click
    static void SilenceAll();                        // at once
    static void Unload(AudioClip* clip);

    static void AdvanceSounds();  // moves all sounds on in time
    static void ShareVoices();    // chooses the sounds that are heard

  private:
    struct Candidate;
    static bool Advance(AudioSource* source, AudioSource::Sound& sound, double now);  // false: it is over
    static void PlayCandidates(std::span<const Candidate> candidates, double now);
};
