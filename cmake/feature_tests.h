// More headers, for the tests of features.
#include <gmock/gmock.h>

#include "features.h"
#include "messages.h"
#include "net/api_manager.h"
#include "tests.h"
#include "tests/play/player.h"
#include "tests/play/scenario.h"
