/*
 * Plays a film by adding up frame times and choosing the picture that belongs to the sum. Play,
 * Pause, Stop and SetPosition change the state, and Update moves it on and hands the picture to
 * Show. Show passes changes to a renderer or texture, while a camera gets the picture from
 * DrawOver after each rendering.
 */
#include "engine/draw/video.h"

#include "engine/draw/screen.h"

DESCRIBE(VideoClip, pictures, perSecond, sound);
DESCRIBE(VideoPlayer, clip, audioSource, playOnAwake, loop, targetRenderer);

void VideoPlayer::OnEnable() {
    if (playOnAwake && clip) Play();
}

void VideoPlayer::OnDisable() { Stop(); }

void VideoPlayer::Play() {
    if (playing || !ActiveAndEnabled()) return;
    if (!IsPrepared()) {
        onError(this, clip ? "the film " + clip->name + " has no pictures" : "there is no film");
        return;
    }
    playing = true;
    StartSound();
}

void VideoPlayer::Pause() {
    playing = false;
    if (audioSource) audioSource->Pause();
}

void VideoPlayer::Stop() {
    playing = false;
    position = 0;
    if (audioSource) audioSource->Stop();
    Show(nullptr);
}

void VideoPlayer::SetPosition(float seconds) {
    // A position past the end is kept, and the next Update while playing treats it as the end of
    // the round.
    position = std::max(seconds, 0.f);
    if (playing) StartSound();
}

void VideoPlayer::StartSound() {
    if (!audioSource || !clip->sound) return;
    audioSource->clip = clip->sound;
    audioSource->Play();
    audioSource->SetPosition(float(position));
}

void VideoPlayer::Update() {
    if (!playing) return;
    if (!IsPrepared()) {  // somebody took the film away
        Stop();
        return;
    }
    constexpr double kRounding = 1e-4;  // seconds, because a sum of frame times isn't exact
    if (position + kRounding >= clip->Length()) {
        if (loop)
            SetPosition(0);
        else
            Stop();
        // Comes after the rewind or stop, so a listener can call Play or Stop, and the line below
        // respects its choice.
        onEnd(this);
        if (!playing) return;
    }
    // At 4 pictures per second, the position 0.24995 gives picture 1. Without the allowance it
    // would give 0.
    auto number = size_t((position + kRounding) * clip->perSecond);
    Show(clip->pictures[std::min(number, clip->pictures.size() - 1)]);
    position += Time::Delta();
}

// ---- where it is seen

void VideoPlayer::SetTarget(Ref<Renderer> renderer, Ref<RenderTexture> texture, Ref<Camera> camera) {
    auto picture = shown;
    // Clears the old target. It also resets shown, without which the last Show would return early
    // and leave the new target empty.
    Show(nullptr);
    if (targetCamera) Unlisten(targetCamera->onPostRender, &Self::DrawOver);
    targetRenderer = renderer;
    targetTexture = texture;
    targetCamera = camera;
    if (targetCamera) Listen(targetCamera->onPostRender, &Self::DrawOver);
    Show(picture);
}

void VideoPlayer::Show(Ref<Texture2D> picture) {
    if (picture == shown) return;
    shown = picture;
    if (targetRenderer) targetRenderer->SetValue("_MainTex", shown);
    if (targetTexture && shown)
        targetTexture->Blit(shown);
    else if (targetTexture)
        targetTexture->Clear();
}

void VideoPlayer::DrawOver() {
    auto picture = targetCamera->target ? targetCamera->target : Screen::Picture();
    if (!shown || !picture) return;
    // The height as a share of the target's. A film of 400 x 200 on 800 x 800 gets 0.5 and starts
    // at 0.25. Above 1, it reaches beyond the top and bottom.
    float height = float(shown->height) / shown->width * picture->width / picture->height;
    picture->Blit(shown, nullptr, {0, 0.5f - height / 2, 1, height});
}
