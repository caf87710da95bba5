#include "behaviours/toolkit/lists.h"
#include "behaviours/toolkit/switched_prop.h"
#include "core/basics/saving.h"
#include "engine/draw/text_mesh.h"
#include "locations/museum/looks.h"

// The entrance, with a shop's banners and a taxi. Mostly only the looks of things are saved. After a restart these tell
// what is on, and what is open.
namespace {

// A tap gives both banners new pictures. The two are never the same.
class KTCMuseumChangeBanner : public KTInteractive {
    COMPONENT(KTCMuseumChangeBanner, KTInteractive)
    List<Ref<Sprite>> availableList;  // at least three
    RGameObject rightGameObject, leftGameObject;

    void OnPointerDown(Vector2) override {
        auto left = GetFrom<SpriteRenderer>(leftGameObject.Target());
        auto right = GetFrom<SpriteRenderer>(rightGameObject.Target());
        ChangePicture(left, nullptr);
        ChangePicture(right, left ? left->GetSprite() : nullptr);
    }

  private:
    void ChangePicture(const Ref<SpriteRenderer>& banner, const Ref<Sprite>& neighbour) {
        if (!banner) return;
        auto choice = availableList;
        std::erase_if(choice, [&](auto& picture) { return picture == banner->GetSprite() || picture == neighbour; });
        if (!choice.empty()) banner->SetSprite(RandomOf(choice));
    }
};
DESCRIBE(KTCMuseumChangeBanner, availableList, rightGameObject, leftGameObject).NotSaved().Ignores({"resetList"});

// A sale sign. Every tap adds 10% to the discount. After 90% it begins again with 10%.
class KTCMuseumSaleStand : public KTInteractive {
    COMPONENT(KTCMuseumSaleStand, KTInteractive)
    int sale = 0;  // per cent
    Ref<TextMesh> salePercentage3D;

    void Awake() override {
        if (!salePercentage3D) return;
        if (int written = std::atoi(salePercentage3D->GetText().c_str()); Saving::IsLoading() && written > 0)
            sale = written;
    }

    void Start() override {
        if (!salePercentage3D) return;
        salePercentage3D->SetSortingLayer("S_INTERACTIVE");
        salePercentage3D->SetSortingOrder(13);
    }

    void OnPointerDown(Vector2) override {
        sale += 10;
        if (sale >= 100) sale /= 10;
        WriteDiscount();
    }

  private:
    void WriteDiscount() {
        if (salePercentage3D) salePercentage3D->SetText(std::to_string(sale / 10) + "0%");
    }
};
DESCRIBE(KTCMuseumSaleStand, sale, salePercentage3D).NotSaved();

// The sign on the roof of a taxi. A tap switches its light.
class KTCMuseumTaxi : public SwitchedProp {
    COMPONENT(KTCMuseumTaxi, SwitchedProp)
    Ref<Sprite> onButton, offButton;

    void Start() override {
        if (auto picture = Within<SpriteRenderer>()) isOn = picture->GetSprite() == onButton;
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        if (auto picture = Within<SpriteRenderer>()) picture->SetSprite(on ? onButton : offButton);
    }
};
DESCRIBE(KTCMuseumTaxi, onButton, offButton).NotSaved();

// A car. People can get in only while its door is open. The door opens by itself when somebody gets out.
class KTCMuseumCar : public KTBehaviour {
    COMPONENT(KTCMuseumCar, KTBehaviour)
    Ref<KTClickableObject> taxiDoor;
    Ref<KTSocket> socket;
    bool isOpened = false;

    void WhenLoaded() override {
        if (taxiDoor) Listen(taxiDoor->OnPointerDown, &Self::HandleDoorOpening);
        if (socket) Listen(socket->OnRemovedObject, &Self::HandlePassengerGone);
        isOpened = IsOn(taxiDoor, socket && socket->Collider()->Enabled());
        ShowDoor();
    }

  private:
    void HandleDoorOpening() {
        isOpened = !isOpened;
        ShowDoor();
    }

    void HandlePassengerGone() {
        isOpened = true;
        ShowDoor();
    }

    void ShowDoor() {
        if (socket) socket->SetCollider(isOpened);
        ShowLook(taxiDoor, isOpened);
    }
};
DESCRIBE(KTCMuseumCar, taxiDoor, socket).NotSaved().Ignores({"isOpened"});

// A chandelier. A tap lights all its flames, or blows them out.
class KTCMuseumChandelier : public SwitchedProp {
    COMPONENT(KTCMuseumChandelier, SwitchedProp)
    Ref<AudioClip> fireSound;
    float soundPower = 1;

    void Start() override {
        whileOn.sound = LoopSound(fireSound, soundPower);
        Super::Start();
    }

    void Switch(bool on) override {
        Super::Switch(on);
        for (auto* flame : gameObject->AllWithin<ParticleSystem>()) PlayOrStop(flame, on);
    }
};
DESCRIBE(KTCMuseumChandelier, isOn, fireSound, soundPower);

// A music switch. A tap clicks, and plays a tune to its end.
class KTCMuseumPlaySwitchingMusic : public KTInteractive {
    COMPONENT(KTCMuseumPlaySwitchingMusic, KTInteractive)
    Ref<AudioClip> clickSound, switchingSound;

    void Start() override { tune = KeepSound(switchingSound); }
    void OnPointerDown(Vector2) override {
        PlaySoundHere(clickSound);
        if (!tune.IsPlaying()) tune.Play();
    }

  private:
    OwnSound tune;
};
DESCRIBE(KTCMuseumPlaySwitchingMusic, clickSound, switchingSound).NotSaved();

}  // namespace
