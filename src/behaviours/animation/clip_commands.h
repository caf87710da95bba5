#pragma once
#include "behaviours/sounds/object_sound.h"
#include "core/game/saved_references.h"
#include "engine/particles/particle_system.h"

// What a clip can do to the things around its animation, and to the camera. Clips call the METHODS by name, with the
// index of a thing in one of the lists. The town's own clips need only SetGameobjectActiveFalse. The others stay for
// the clips of packs and partners.
class ClipCommands : public KTBehaviour {
    COMPONENT(ClipCommands, KTBehaviour)

    enum class SoundHandling { play_stop, pause_unpause, mute_unmute };

    // A subclass lists these fields in its DESCRIBE.
    List<Ref<ParticleSystem>> particleSystems;
    SoundHandling soundHandling{};
    List<Ref<KTCMallSoundManager>> sounds;
    List<Ref<SpriteRenderer>> spriteRenderers;
    List<RGameObject> rGameObjects;

    void DropAllObject();
    void GoToRoom(std::string name);
    void SetCameraPosition(std::string position);  // "x y z"
    void PlayParticleSystem(int index);
    void StopParticleSystem(int index);
    void PlaySoundManager(int index);  // ignores a wrong index
    void StopSoundManager(int index);
    void PlayAllSoundManager();
    void StopAllSoundManager();
    void PlayRandomSoundManager();
    void SetGameobjectActiveTrue(int index) { SetGameobjectActive(index, true); }
    void SetGameobjectActiveFalse(int index) { SetGameobjectActive(index, false); }
    void SetSortingGroup(std::string indexAndOrder);
    void SetSortingGroups(int order);
    void SetSortingGroupRecursiveRelative(std::string indexAndOrder);  // moves the children's orders by as much
    void SetSortingGroupsRecursiveRelative(int order);

  protected:
    ClipCommands() = default;

  private:
    // Logs a wrong index, with the names of the operation and of the list.
    bool IsIndex(int index, size_t count, const char* operation, const char* list) const;
    void SetGameobjectActive(int index, bool on);
    enum class Children { Stay, Follow };
    void SetOrder(int index, int order, Children children);
};

// Reads "x y z". Missing numbers are 0.
Vector3 ReadPosition(const std::string& text);
void PutCamera(Vector3 position);
