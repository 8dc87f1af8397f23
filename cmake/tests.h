// More headers that most tests include.
#include <gtest/gtest.h>

#include "house.h"
