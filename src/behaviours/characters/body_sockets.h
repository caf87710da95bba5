#pragma once
#include "core/objects/hovering.h"
#include "core/objects/socket.h"

class KTEClothing;
class KTEGloves;
class KTEHat;
class KTEMask;
class KTEShoes;

// The sockets on the body of a person or a mannequin. Each has a tag with its name, like "Default\CharLeftHand".
struct BodySockets {
    Ref<KTSocket> leftHand, rightHand, hat;
    Ref<KTHovering> mouth;  // a baby's dummy stays here, as a child
    Ref<KTSocket> shoes, outfit, wig, neck, mask, glasses, accesory, gloveLeft, gloveRight;

    // Draws shoes and gloves before or behind the outfit. null: the one in its socket. Without an outfit nothing
    // changes.
    void SortShoesAndGloves(KTEClothing* clothing = nullptr, KTEShoes* shoe = nullptr, KTEGloves* gloveL = nullptr,
                            KTEGloves* gloveR = nullptr) const;
    void SortHead(const KTEHat* wornHat, const KTEMask* wornMask) const;
};

// Returns `given`. When that is null: the T in this socket of a body, or null when the socket holds no T.
template <class T>
T* GivenOrWorn(T* given, const Ref<KTSocket>& socket) {
    auto thing = given || !socket ? nullptr : socket->FirstChild();
    return thing ? thing->template Within<std::remove_const_t<T>>(Inactive::Include).get() : given;
}
// The same, but ignores a thing that was thrown away and still grows back unseen.
template <class T>
T* GivenOrSeen(T* given, const Ref<KTSocket>& socket) {
    auto thing = given || !socket ? nullptr : socket->FirstPresent();
    return thing ? thing->template Within<std::remove_const_t<T>>(Inactive::Include).get() : given;
}

// The sockets of the person or mannequin to whom this socket belongs; null when it belongs to nobody.
const BodySockets* BodyAround(const KTSocket* socket);
