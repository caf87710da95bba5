#include "behaviours/toolkit/effect.h"
#include "behaviours/toolkit/make_touchable.h"
#include "core/basics/touch_lock.h"
#include "engine/animate/tween.h"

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
    }

  private:
    static constexpr float kLidDown = -1.5f, kLidUp = -0.873f, kLidSeconds = 2;

    void HandleReceived(KTDraggableObject* thing) {
        sold = thing;
        lock.Close(thing);
        lock.Close(socket);
        ++balance;
        UpdateBalance();
        PlaySoundHere(sellSound);
        partInst.Play();
        if (lid) Tween::MoveTo(lid, OnlyY(kLidDown), kLidSeconds).Local();
        After(kLidSeconds, &Self::MoveBack);
    }

    void MoveBack() {
        CancelAfter(&Self::MoveBack);
        OpenFor(lock, socket);
        if (sold) sold->DestroyMe();
        sold = nullptr;
        if (lid) Tween::MoveTo(lid, OnlyY(kLidUp), kLidSeconds).Local();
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
    TouchLock lock;
};
DESCRIBE(KTCFarmHouseMarket, numbers, boardNumbers, balance, lid, sellSound, partInst);

}  // namespace
