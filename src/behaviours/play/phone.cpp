#include "core/script.h"
#include "engine/object/unused_fields.h"

namespace {

// A telephone. It is heard while a finger holds it to somebody's ear. How it turns towards the ear depends on its type.
class KTEPhone : public KTInteractive {
    COMPONENT(KTEPhone, KTInteractive)
    enum class PhoneTypes { ModernPhone, OldPhone, WallmountedPhone };

    PhoneTypes type{};
    KTSocketTag sock;     // an ear
    float rotatePos = 0;  // degrees that an old phone tilts
    Ref<AudioClip> phoneSound;
    bool isNotMuted = false;
    Ref<Sprite> inPlace, atMousePosition;  // looks of a modern phone at rest, and in use
    KTSocketTag phonePlaceSocket;          // its cradle
    bool flipIt = false;                   // turns a wall phone to the other side

    void Start() override {
        defaultRot = Picture()->transform->LocalEuler();
        voice = LoopSound(phoneSound, 0);
        voice.Play();
    }

    void OnOverSocketHold(KTSocket* socket) override {
        if (socket->socketTag != sock.socketTag) return;
        if (!isNotMuted) voice.SetVolume(1);
        isNotMuted = true;
        if (!voice.IsPlaying()) voice.Play();  // the object was switched off for a while
        bool isRight = WorldPosition().x > socket->WorldPosition().x;
        if (type == PhoneTypes::WallmountedPhone) SetScale({isRight == flipIt ? -1.f : 1.f, 1});
        if (type == PhoneTypes::OldPhone) Turn({0, 0, isRight ? -rotatePos : rotatePos});
        if (type == PhoneTypes::ModernPhone) Picture()->transform->SetLocalScale({-1, isRight ? 1.f : -1.f, -1});
    }

    void OnOverSocketExit(KTSocket* socket) override {
        if (socket->socketTag == sock.socketTag) HangUp();
    }

    void OnOverSocketRecieve(KTSocket* socket) override {
        if (socket->socketTag == phonePlaceSocket.socketTag) Show(inPlace);
    }

    void OnPointerDown(Vector2) override { Show(atMousePosition); }
    void OnPointerUp(Vector2) override {
        HangUp();
        if (!Above<KTSocket>()) Show(inPlace);
        Picture()->transform->SetLocalScale({1, 1, 1});
    }

  private:
    Ref<SpriteRenderer> Picture() const { return Within<SpriteRenderer>(); }
    void Turn(Vector3 degrees) { Picture()->transform->SetLocalEuler(degrees); }
    void Show(const Ref<Sprite>& look) {
        if (type == PhoneTypes::ModernPhone && look) Picture()->SetSprite(look);
    }

    void HangUp() {
        isNotMuted = false;
        voice.SetVolume(0);
        if (type == PhoneTypes::OldPhone) Turn(defaultRot);
    }

    Vector3 defaultRot;
    OwnSound voice;
};
DESCRIBE_WITH_UNUSED(KTEPhone, type, sock, UNUSED_FIELD(KTSocketTag, phoneSocket), rotatePos, phoneSound, isNotMuted,
                     inPlace, atMousePosition, phonePlaceSocket, flipIt);

}  // namespace
