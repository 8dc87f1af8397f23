#include <gtest/gtest.h>

#include "engine/scene/template.h"
#include "tests/play/player.h"
#include "ui/effects/shiny_effect.h"
#include "ui/ui_root.h"

using namespace engine;

namespace {

TEST(Effects, LightSweepsOverPictures) {
  Player player;
  auto button = Instantiate("Prefabs/UI/Common/Button", UIRoot::Instance().ViewRoot());
  auto face = button->Find("Face");
  auto shine = face->Add<ShinyEffect>();
  player.Play(1.5);
  EXPECT_NEAR(*shine->location, 0.5f, 0.05f);
  player.Picture("shine");
  shine->SetEnabled(false);
  EXPECT_FALSE(face->Get<Graphic>()->material);
}

}  // namespace
