// The same for what tests compile without optimising it.
#include "house.h"
