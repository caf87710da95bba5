#pragma once

class KTECharacterController;

// As water does: it takes off make-up, lipstick and stickers.
void WashFace(KTECharacterController& person);
