#include "engine/object/loop.h"

int main() {
  engine::Step(0);
  engine::Shutdown();
}
