/*
 * Carries out the commands that animation clips give by name: sounds, particles, active objects,
 * sorting orders and the camera. Most single commands pick their target by an index into one of
 * the lists, and those that need several numbers take them as text, which Numbers splits. The
 * commands for a whole list call the one for a single entry, so an empty slot is skipped there
 * too.
 */
#include "behaviours/animation/clip_commands.h"

#include <sstream>

#include "behaviours/toolkit/effect.h"
#include "core/game/game_manager.h"
#include "core/objects/camera_manager.h"
#include "engine/math/random.h"

DESCRIBE(ClipCommands);
METHODS(ClipCommands, DropAllObject, GoToRoom, SetCameraPosition, PlayParticleSystem, StopParticleSystem,
        PlaySoundManager, StopSoundManager, PlayAllSoundManager, StopAllSoundManager, PlayRandomSoundManager,
        SetGameobjectActiveTrue, SetGameobjectActiveFalse, SetSortingGroup, SetSortingGroups,
        SetSortingGroupRecursiveRelative, SetSortingGroupsRecursiveRelative);

// Reads numbers with blanks between them. Missing ones are 0.
template <class T>
static std::array<T, 3> Numbers(const std::string& text) {
    std::istringstream stream(text);
    // A decimal point is read as such whatever the language of the device.
    stream.imbue(std::locale::classic());
    std::array<T, 3> numbers{};
    // A failed read leaves 0, and so do the ones after it: "1.5 2" gives 1.5, 2 and 0.
    for (T& number : numbers) stream >> number;
    return numbers;
}

Vector3 ReadPosition(const std::string& text) {
    auto [x, y, z] = Numbers<float>(text);
    return {x, y, z};
}

void PutCamera(Vector3 position) { KTGameManager::Instance()->gameCamera->transform->SetPosition(position); }

bool ClipCommands::IsIndex(int index, size_t count, const char* operation, const char* list) const {
    if (index >= 0 && index < int(count)) return true;
    // With 3 entries, 0 to 2 pass, -1 is too small, and 3 is already too large.
    std::string problem = index < 0 ? "less than 0!" : std::string("equal or larger than ") + list + " array length!";
    LogWarning(Describe() + " : " + operation + " (int index) index parameter is " + problem);
    return false;
}

void ClipCommands::DropAllObject() { KTCameraManager::Instance()->DropAllObjects(); }
void ClipCommands::GoToRoom(std::string name) { KTCameraManager::Instance()->GoToRoom(name); }

void ClipCommands::PlayParticleSystem(int index) {
    if (IsIndex(index, particleSystems.size(), "PlayParticleSystem", "particle systems"))
        PlayOrStop(particleSystems[index], true);
}

void ClipCommands::StopParticleSystem(int index) {
    if (IsIndex(index, particleSystems.size(), "StopParticleSystem", "particle systems"))
        PlayOrStop(particleSystems[index], false);
}

void ClipCommands::PlaySoundManager(int index) {
    if (index < 0 || index >= int(sounds.size()) || !sounds[index]) return;
    auto& sound = sounds[index];
    // Must mirror StopSoundManager: a sound that was paused or muted there goes on here by the
    // same setting.
    switch (soundHandling) {
        case SoundHandling::play_stop: sound->Play(); break;
        case SoundHandling::pause_unpause: sound->UnPause(true); break;
        case SoundHandling::mute_unmute: sound->UnMute(true); break;
    }
}

void ClipCommands::StopSoundManager(int index) {
    if (!IsIndex(index, sounds.size(), "StopSoundManager", "KTCMallSoundManager")) return;
    auto& sound = sounds[index];
    if (!sound) return;
    switch (soundHandling) {
        case SoundHandling::play_stop: sound->Stop(); break;
        case SoundHandling::pause_unpause: sound->Pause(); break;
        case SoundHandling::mute_unmute: sound->Mute(); break;
    }
}

void ClipCommands::PlayAllSoundManager() {
    for (int i = 0; i < int(sounds.size()); ++i) PlaySoundManager(i);
}

void ClipCommands::StopAllSoundManager() {
    for (int i = 0; i < int(sounds.size()); ++i) StopSoundManager(i);
}

void ClipCommands::PlayRandomSoundManager() {
    // An empty slot may be drawn, and then nothing plays.
    if (!sounds.empty()) PlaySoundManager(Random::Index(int(sounds.size())));
}

void ClipCommands::SetCameraPosition(std::string position) { PutCamera(ReadPosition(position)); }

void ClipCommands::SetGameobjectActive(int index, bool on) {
    const char* operation = on ? "SetGameobjectActiveTrue" : "SetGameobjectActiveFalse";
    if (!IsIndex(index, rGameObjects.size(), operation, "RGameobjects")) return;
    if (auto object = rGameObjects[index].Target())
        object->SetActive(on);
    else
        LogWarning(Describe() + " : " + operation + " rGameobjects[" + std::to_string(index) + "] is null!");
}

void ClipCommands::SetSortingGroup(std::string indexAndOrder) {
    // The text "2 15" gives entry 2 the order 15. The third number is unused, and an empty text
    // means entry 0 with order 0.
    auto [index, order, ignored] = Numbers<int>(indexAndOrder);
    SetOrder(index, order, Children::Stay);
}

void ClipCommands::SetSortingGroups(int order) {
    for (int i = 0; i < int(spriteRenderers.size()); ++i) SetOrder(i, order, Children::Stay);
}

void ClipCommands::SetSortingGroupRecursiveRelative(std::string indexAndOrder) {
    auto [index, order, ignored] = Numbers<int>(indexAndOrder);
    SetOrder(index, order, Children::Follow);
}

void ClipCommands::SetSortingGroupsRecursiveRelative(int order) {
    // A renderer that is also a child of another entry is moved with its parent and set to the
    // order in its own turn, so the sequence of the list decides where it ends.
    for (int i = 0; i < int(spriteRenderers.size()); ++i) SetOrder(i, order, Children::Follow);
}

void ClipCommands::SetOrder(int index, int order, Children children) {
    if (index < 0 || index >= int(spriteRenderers.size()) || !spriteRenderers[index]) return;
    auto& renderer = spriteRenderers[index];
    // Must be read before the order is set, or it would be 0. From 5 to 12 it is 7, and a child at
    // 6 moves to 13, so the layers keep their distances.
    int difference = order - renderer->SortingOrder();
    renderer->SetSortingOrder(order);
    if (children == Children::Stay) return;
    // Direct children only; anything deeper keeps its order. A child with both a renderer and a
    // group has both moved.
    for (auto* child : renderer->transform->Children()) {
        if (auto picture = child->gameObject->Get<SpriteRenderer>())
            picture->SetSortingOrder(picture->SortingOrder() + difference);
        if (auto group = child->gameObject->Get<::SortingGroup>())
            group->SetSortingOrder(group->SortingOrder() + difference);
    }
}
