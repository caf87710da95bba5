#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "behaviours/toolkit/settle.h"
#include "core/basics/touch_lock.h"

namespace {

// The market's machine. It buys everything that is put into it, and its board counts the sold things.
class KTCFarmHouseMarket : public KTBehaviour {
    COMPONENT(KTCFarmHouseMarket, KTBehaviour)
    List<Ref<Sprite>> numbers;
    List<Ref<SpriteRenderer>> boardNumbers;  // the digits, from the right
    int balance = 0;
    Ref<GameObject> lid;  // comes down over the sold thing
    Ref<AudioClip> sellSound;
    Effect partInst;

    void Start() override {
        socket = Within<KTSocket>();
        Listen(socket->OnReceivedObject, &Self::HandleReceived);
        UpdateBalance();
    }

    void BeforeSave() override {
        if (sold) MoveBack();
        if (rising) Settle(lid, OnlyY(kUp));
    }

  private:
    static constexpr float kDown = -1.5f, kUp = -0.873f, kSeconds = 2;  // of the lid

    void HandleReceived(KTDraggableObject* thing) {
        sold = thing;
        lock.Close(thing);
        lock.Close(socket);
        ++balance;
        UpdateBalance();
        PlaySoundHere(sellSound);
        partInst.Play();
        if (lid) Tween::MoveTo(lid, OnlyY(kDown), kSeconds).Local();
        After(kSeconds, &Self::MoveBack);
    }

    void MoveBack() {
        CancelAfter(&Self::MoveBack);
        OpenFor(lock, socket);
        if (sold) sold->DestroyMe();
        sold = nullptr;
        if (lid) rising = Tween::MoveTo(lid, OnlyY(kUp), kSeconds).Local();
    }

    void UpdateBalance() {
        int number = std::min(balance, 9999);
        for (auto& digit : boardNumbers) {
            if (digit && number % 10 < int(numbers.size())) digit->SetSprite(numbers[number % 10]);
            number /= 10;
            if (number == 0) return;  // the places before the number stay as they are drawn
        }
    }

    Ref<KTSocket> socket;
    Ref<KTDraggableObject> sold;
    Tween rising;  // of the lid
    TouchLock lock;
};
DESCRIBE(KTCFarmHouseMarket, numbers, boardNumbers, balance, lid, sellSound, partInst);

}  // namespace
