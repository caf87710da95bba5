/*
 * Hand props that react to fingers and sockets by switching child objects, turning a part or going
 * back to a socket, and a globe that runs by itself. The newspaper and the binoculars compare the
 * tag of a socket with their own tags to choose a look. The newspaper also occupies its reader's
 * hands from the moment it is received until it is removed. The props share no state with each
 * other.
 */
#include "behaviours/characters/character.h"
#include "behaviours/characters/hands.h"
#include "core/script.h"
#include "engine/animate/animator.h"

// Things to look at, or to look through.
namespace {

// A newspaper. It looks different on the ground, in a hand, and while somebody reads it. Reading takes both hands.
class KTENewspaper : public KTInteractive {
    COMPONENT(KTENewspaper, KTInteractive)
    KTSocketTag inHandRightSock, inHandLeftSock, inAccessoriesSock;
    Ref<GameObject> lying, inHand, inAccessories;  // its looks

    // Only a preview while the paper is over the socket: look and sound change here, but the hands
    // stay free until the socket receives it.
    void OnOverSocketEnter(Object*, KTSocket* socket) override {
        if (IsRead(socket)) PlaySound(inAccessoriesSock.enterClip);
        ShowFor(socket);
    }

    void OnOverSocketExit(Object*, KTSocket*) override { ShowFor(nullptr); }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        ShowFor(socket);
        if (IsRead(socket)) ToggleHands(socket, false);
    }

    // The socket is the one just left, so its tag still tells whether the hands were taken and
    // must be given back.
    void OnRemovedFromSocket(Object*, KTSocket* socket) override {
        ShowFor(nullptr);
        if (IsRead(socket)) ToggleHands(socket, true);
    }

  private:
    bool IsRead(const KTSocket* socket) const { return socket->socketTag == inAccessoriesSock.socketTag; }
    bool IsHeld(const KTSocket* socket) const {
        return socket->socketTag == inHandRightSock.socketTag || socket->socketTag == inHandLeftSock.socketTag;
    }

    void ShowFor(const KTSocket* socket) {
        // The number picks from the list: 0 lying, 1 in a hand, 2 being read. Null is tested first
        // because IsRead and IsHeld read the socket's tag; a socket with an unrelated tag also
        // gives 0.
        ShowOnly({lying, inHand, inAccessories}, !socket ? 0 : IsRead(socket) ? 2 : IsHeld(socket) ? 1 : 0);
        // Both colliders are updated after the switch, so that they follow the look now shown.
        Draggable()->Physics()->UpdateDragCollider();
        Draggable()->Physics()->UpdateSupportCollider();
    }

    void ToggleHands(const KTSocket* socket, bool enable) {
        auto reader = socket->Above<KTECharacterController>();
        // Without an enabled character above the socket, neither hand is changed.
        if (!reader || !reader->Enabled()) return;
        SetHandOpen(reader->socketData.leftHand, enable, this);
        SetHandOpen(reader->socketData.rightHand, enable, this);
    }
};
DESCRIBE(KTENewspaper, inHandRightSock, inHandLeftSock, inAccessoriesSock, lying, inHand, inAccessories);

// Binoculars. Before somebody's eyes they show the eyes large, and the eyes blink.
class KTEBinocular : public KTInteractive {
    COMPONENT(KTEBinocular, KTInteractive)
    KTSocketTag inGlassSocket, inHandLeftSocket, inHandRightSocket;
    Ref<Transform> disableThis, enableThis;  // while it isn't before the eyes, and while it is
    Ref<Transform> lying, inhand;

    void OnPointerDown(Object*, Vector2) override { Show(false, false); }
    void OnOverSocketRecieve(Object*, KTSocket* socket) override {
        bool atEyes = socket->socketTag == inGlassSocket.socketTag;
        bool held = socket->socketTag == inHandLeftSocket.socketTag || socket->socketTag == inHandRightSocket.socketTag;
        if (atEyes || held) Show(held, atEyes);
        // Has to follow Show, which has just switched this part on because the binoculars aren't
        // at the eyes. In a hand, both disableThis and enableThis are therefore off.
        if (held) disableThis->gameObject->SetActive(false);
        // Started after Show, which would cancel it again.
        if (atEyes) Every(4, 5, &Self::Blinking);
    }

    void OnRemovedFromSocket(Object*, KTSocket*) override { Show(false, false); }

  private:
    void Show(bool held, bool atEyes) {
        // Every change of look ends the blinking first, so timers don't pile up and none plays on
        // the hidden eyes.
        CancelAfter(&Self::Blinking);
        inhand->gameObject->SetActive(held);
        lying->gameObject->SetActive(!held);
        enableThis->gameObject->SetActive(atEyes);
        disableThis->gameObject->SetActive(!atEyes);
    }

    void Blinking() { enableThis->Get<Animator>()->Play("Blinking"); }
};
DESCRIBE(KTEBinocular, inGlassSocket, inHandLeftSocket, inHandRightSocket, disableThis, enableThis, lying, inhand);

// A film clapper.
class KTEActionBoard : public KTInteractive {
    COMPONENT(KTEActionBoard, KTInteractive)
    Ref<SpriteRenderer> topSprite;
    Ref<AudioClip> sound;

    void Start() override { topSprite->transform->SetLocalEuler({}); }  // also when it was saved open
    void OnTapped(Object*, Vector2) override { Clap(); }
    void OnPointerDown(Object*, Vector2) override { Clap(); }

  private:
    void Clap() {
        // Calls alternate: the first tilts the top to -10.5 degrees with the sound, the second
        // puts it back to 0 silently.
        isOpen = !isOpen;
        topSprite->transform->SetLocalEuler({0, 0, isOpen ? -10.5f : 0});
        if (isOpen) PlaySound(sound);
    }

    bool isOpen = false;
};
DESCRIBE(KTEActionBoard, topSprite, sound);

// A balloon. It flies back to its post from every place where a finger lets it go.
class KTEBalloon : public KTInteractive {
    COMPONENT(KTEBalloon, KTInteractive)
    Ref<KTSocket> whichSocket;
    void OnPointerUp(Object*, Vector2) override { FlyBack(); }
    // Put off instead of called directly, so that FlyBack judges where the balloon is once the
    // removal is over.
    void OnRemovedFromSocket(Object*, KTSocket*) override { After(0, &Self::FlyBack); }  // its holder lets go

  private:
    void FlyBack() {
        // A balloon that is moving or already sits in a socket stays as it is, so one put into
        // another socket isn't pulled back. Without a post it does nothing.
        if (!Draggable()->IsMoving() && !Above<KTSocket>() && whichSocket) whichSocket->Receive(Draggable());
    }
};
DESCRIBE(KTEBalloon, whichSocket);

class KTEEarthGlobe : public KTInteractive {
    COMPONENT(KTEEarthGlobe, KTInteractive)
    std::vector<Ref<Sprite>> sprites;

    void OnEnable() override { StartRoutine(Spin()); }

  private:
    Routine Spin() {
        // An empty list ends the routine before the remainder could divide by zero. With three
        // sprites, i runs 0, 1, 2, 0, and a turn takes about 0.3 seconds.
        for (size_t i = 0; !sprites.empty(); i = (i + 1) % sprites.size()) {
            Below<SpriteRenderer>()->SetSprite(sprites[i]);
            co_await Seconds(0.1f);
        }
    }
};
DESCRIBE(KTEEarthGlobe, sprites)
.NotSaved();

}  // namespace
