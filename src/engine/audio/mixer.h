#pragma once
#include "engine/audio/audio.h"

// Lends the few voices of the loudspeakers to the sources that can be heard. Only for the files of this folder.
class Mixer {
  public:
    static double Now();  // seconds: of the loudspeakers' clock when there are any, else of the game's
    static void Add(AudioSource* source);
    static void Remove(AudioSource* source);
    static void Silence(AudioSource::Sound& sound);  // takes its voice back, without a click
    static void TakeBackAll();
    static void Forget(AudioClip* clip);

    static void Advance();  // moves all sounds on in time
    static void Share();    // gives the voices to sounds

  private:
    static bool GoOn(AudioSource* source, AudioSource::Sound& sound, double now);
};
