#pragma once
#include "engine/audio/audio.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"

// A short film: pictures one after the other, and a sound. In content a data asset:
//     {"type": "VideoClip", "pictures": ["films/duck_1", "films/duck_2"], "perSecond": 4, "sound": "duck"}
class VideoClip : public Asset {
    ASSET(VideoClip, Asset)
    std::vector<Ref<Texture2D>> pictures;
    float perSecond = 8;
    Ref<AudioClip> sound;

    float Length() const { return perSecond > 0 ? float(pictures.size()) / perSecond : 0; }
};

// Plays a film. It skips pictures that are late, so that picture and sound stay together. Disabling stops the film.
class VideoPlayer : public Component {
    COMPONENT(VideoPlayer, Component)
    Ref<VideoClip> clip;
    Ref<AudioSource> audioSource;  // for its sound
    bool playOnAwake = true, loop = false;
    Event<VideoPlayer*> onEnd;                        // of every round, when it loops
    Event<VideoPlayer*, const std::string&> onError;  // the film can't be played, for this reason

    // Where the film is seen, one of these at a time: on a renderer, instead of its own picture; in a texture; or over
    // a camera's picture, in its full width.
    void ShowOn(Ref<Renderer> renderer) { SetTarget(renderer, nullptr, nullptr); }
    void ShowIn(Ref<RenderTexture> texture) { SetTarget(nullptr, texture, nullptr); }
    void ShowOver(Ref<Camera> camera) { SetTarget(nullptr, nullptr, camera); }

    bool IsPrepared() const { return clip && clip->Length() > 0; }  // it has something to play
    void Play();                                                    // goes on from its position
    void Pause();
    void Stop();  // and goes back to the beginning; the film disappears
    bool IsPlaying() const { return playing; }
    float Position() const { return float(position); }  // seconds
    void SetPosition(float seconds);

    void OnEnable() override;
    void Update() override;
    void OnDisable() override;

  private:
    void SetTarget(Ref<Renderer> renderer, Ref<RenderTexture> texture, Ref<Camera> camera);
    void Show(Ref<Texture2D> picture);
    void DrawOver();  // draws the film over the camera's picture
    void StartSound();

    Ref<Renderer> targetRenderer;
    Ref<RenderTexture> targetTexture;
    Ref<Camera> targetCamera;
    Ref<Texture2D> shown;
    bool playing = false;
    double position = 0;
};
