// What most tests include beside that.
#include <gtest/gtest.h>

#include "house.h"
