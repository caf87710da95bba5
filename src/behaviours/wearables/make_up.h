#pragma once

class KTECharacterController;

// Takes make-up, lipstick and stickers off a face, like water does.
void WashFace(KTECharacterController& person);
