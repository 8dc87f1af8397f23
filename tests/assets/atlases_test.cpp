#include <gtest/gtest.h>

#include "assets/asset_pack.h"
#include "assets/resources.h"
#include "engine/draw/texture.h"
#include "tests/built_content.h"

TEST(Atlases, LoadInTheAvailableResolution) {
  auto& manager = ResourcesManager::Instance();
  UseBuiltContent();
  EXPECT_EQ(manager.GetExistingSpriteAtlasPath("Common01Atlas"), "SpriteAtlas/Common01Atlas/Hd/Common01Atlas");
  auto fine = GetSpriteVariant("Common01Atlas", "badge");
  ASSERT_TRUE(fine);
  EXPECT_EQ(fine->texture, engine::LoadSprite("common01atlas/badge")->texture) << "templates use the same texture";
  manager.BundleReplaced("spriteatlas/common01atlas/hd.ab");
  EXPECT_NE(GetSpriteVariant("Common01Atlas", "badge")->texture, fine->texture)
      << "a downloaded atlas replaces the old one";

  // An app that has to download the high-resolution pictures first.
  UseAssetPack(BuiltContent() + "/split/assetpack");
  EXPECT_EQ(manager.GetExistingSpriteAtlasPath("Any/Common01Atlas"), "SpriteAtlas/Common01Atlas/Sd/Common01Atlas");
  auto coarse = GetSpriteVariant("Common01Atlas", "badge");
  ASSERT_TRUE(coarse);
  EXPECT_LT(coarse->texture->Width() * coarse->texture->Height(), fine->texture->Width() * fine->texture->Height());
  EXPECT_EQ(coarse->size, fine->size);

  UseBuiltContent();
  manager.UseSDAtlas(true);
  EXPECT_EQ(manager.GetNormalSpriteAtlasPath("Common01Atlas"), "spriteatlas/common01atlas/sd.ab");
  manager.UseSDAtlas(false);
  std::weak_ptr<engine::Texture> unused = GetSpriteVariant("AvatarAtlas", "badge_duel")->texture;
  manager.UnLoadAllCache();
  EXPECT_TRUE(unused.expired());
  manager.UnloadSpriteAtlasImmediateVariant("Common01Atlas");
  EXPECT_EQ(GetSpriteVariant("Common01Atlas", "badge")->size, fine->size);
}

TEST(Atlases, ReturnNullForMissingSpritesAndAtlases) {
  UseBuiltContent();
  EXPECT_FALSE(GetSpriteVariant("Common01Atlas", "nothing", true));
  EXPECT_FALSE(GetSpriteVariant("NoAtlas", "badge"));
  EXPECT_FALSE(ResourcesManager::Instance().GetSprite("NoAtlas", "badge"));
  EXPECT_TRUE(ResourcesManager::Instance().GetExistingSpriteAtlasPath("NoAtlas").empty());
}
