// The headers of house.h for code that test builds compile without optimisation.
#include "house.h"
