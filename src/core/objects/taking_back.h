#pragma once

// While a socket takes back what it has held all along, no behaviour's sound is heard.
inline bool isTakingBack = false;
