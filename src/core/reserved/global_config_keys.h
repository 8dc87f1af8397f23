/*
 * Gives code a constant for each configuration key, so that a misspelt name fails to compile
 * instead of failing at the lookup. The keys are grouped into namespaces, and some names occur in
 * both string groups, so code has to choose the namespace as well as the name. As inline constexpr
 * arrays they can be included in many source files and convert to std::string_view without a copy.
 */
#pragma once

// Names of values in the game's configuration. Each constant equals its own name, except for two that contain the
// number of a world.

namespace GlobalNumberConfigKey {
// Only the text in quotes has to match the configuration. Renaming a constant affects just the
// code that uses it, but changing its text asks for another value.
inline constexpr char new_user_coin[] = "new_user_coin";
inline constexpr char new_user_crystal[] = "new_user_crystal";
inline constexpr char new_user_diamond[] = "new_user_diamond";
inline constexpr char show_map_tab_min_count[] = "show_map_tab_min_count";
inline constexpr char RateUsUnlockLevel[] = "RateUsUnlockLevel";
// Both unlocklevel and unlock_level occur in this group, as in gacha_unlock_level further down, so
// copy a key exactly and don't build it from a pattern.
inline constexpr char beginnerbundle_unlocklevel[] = "beginnerbundle_unlocklevel";
inline constexpr char beginnerbundle_duration[] = "beginnerbundle_duration";
inline constexpr char beginnerbundle_popup_times[] = "beginnerbundle_popup_times";
inline constexpr char beginnerbundle_popup_interval[] = "beginnerbundle_popup_interval";
inline constexpr char specialshop_unlocklevel[] = "specialshop_unlocklevel";
inline constexpr char specialshop_duration[] = "specialshop_duration";
inline constexpr char specialshop_interval[] = "specialshop_interval";
inline constexpr char specialshop_probability[] = "specialshop_probability";
inline constexpr char beginnerhelp_unlocklevel[] = "beginnerhelp_unlocklevel";
inline constexpr char beginnerhelp_duration[] = "beginnerhelp_duration";
inline constexpr char difficulty_adjust_unlocklevel[] = "difficulty_adjust_unlocklevel";
inline constexpr char lose_upgradetips_close[] = "lose_upgradetips_close";
inline constexpr char deco_camera_focus_default[] = "deco_camera_focus_default";
// Differs from the key above only by its suffix; the two are looked up separately.
inline constexpr char deco_camera_focus_default_pad[] = "deco_camera_focus_default_pad";
inline constexpr char story_summary_unlocklevel[] = "story_summary_unlocklevel";
inline constexpr char fb_like_unlock_level[] = "fb_like_unlock_level";
inline constexpr char special_deco_unlock_level[] = "special_deco_unlock_level";
inline constexpr char gacha_unlock_level[] = "gacha_unlock_level";
inline constexpr char new_world_unlock_level[] = "new_world_unlock_level";
inline constexpr char lucky_bundle_unlock_level[] = "lucky_bundle_unlock_level";
inline constexpr char ad_unlimited_lives_trigger[] = "ad_unlimited_lives_trigger";
inline constexpr char ad_unlimited_lives_duration[] = "ad_unlimited_lives_duration";
// This key and old_user_reward in GlobalStringConfigKey are separate, despite the similar names.
inline constexpr char old_user_reward_level[] = "old_user_reward_level";
inline constexpr char beginner_sign_in_level[] = "beginner_sign_in_level";
inline constexpr char old_user_unlock_level[] = "old_user_unlock_level";
inline constexpr char level_fail_bundle_unlock_level[] = "level_fail_bundle_unlock_level";
inline constexpr char remove_ads_bundle_unlock_level[] = "remove_ads_bundle_unlock_level";
inline constexpr char remove_ads_popup_times[] = "remove_ads_popup_times";
}  // namespace GlobalNumberConfigKey

namespace GlobalStringConfigKey {
// The first five keys here have the same text in ColorGlobalStringConfigKey, so what they yield
// can differ only if the lookup goes to another configuration.
inline constexpr char room_path[] = "room_path";
inline constexpr char item_path[] = "item_path";
inline constexpr char item_icon_path[] = "item_icon_path";
inline constexpr char room_animator_path[] = "room_animator_path";
inline constexpr char room_bgm_path[] = "room_bgm_path";
inline constexpr char facebook_url_ios[] = "facebook_url_ios";
inline constexpr char facebook_url[] = "facebook_url";
inline constexpr char facebook_page_id[] = "facebook_page_id";
inline constexpr char gpstore_url[] = "gpstore_url";
inline constexpr char appstore_url[] = "appstore_url";
inline constexpr char notification_time[] = "notification_time";
inline constexpr char notification_days[] = "notification_days";
inline constexpr char loading_dress_pic[] = "loading_dress_pic";
inline constexpr char loading_dress_name[] = "loading_dress_name";
// The {0} is the place for the world's number and has to be filled in before the lookup: world 3
// gives "loading_world3_pic". The next key works the same way.
inline constexpr char loading_world_pic[] = "loading_world{0}_pic";
inline constexpr char loading_world_name[] = "loading_world{0}_name";
inline constexpr char facebook_bind_reward[] = "facebook_bind_reward";
inline constexpr char update_app_reward[] = "update_app_reward";
inline constexpr char fb_like_reward[] = "fb_like_reward";
inline constexpr char old_user_reward[] = "old_user_reward";
inline constexpr char remove_ads_bundle_reward[] = "remove_ads_bundle_reward";
}  // namespace GlobalStringConfigKey

namespace ColorGlobalStringConfigKey {
// Twelve of the twenty names in this group also occur in GlobalStringConfigKey. Using directives
// for both namespaces would make those ambiguous, so write the namespace out.
inline constexpr char chapter_2d_img_path[] = "chapter_2d_img_path";
inline constexpr char chapter_prefab_path[] = "chapter_prefab_path";
inline constexpr char room_path[] = "room_path";
inline constexpr char item_path[] = "item_path";
inline constexpr char item_icon_path[] = "item_icon_path";
// The spelling "animatior" is part of the key and differs from room_animator_path below, so a
// search for "animator" doesn't find it.
inline constexpr char scene_animatior_path[] = "scene_animatior_path";
inline constexpr char scene_gfx_path[] = "scene_gfx_path";
inline constexpr char room_animator_path[] = "room_animator_path";
inline constexpr char room_bgm_path[] = "room_bgm_path";
inline constexpr char portrait_path[] = "portrait_path";
inline constexpr char facebook_url_ios[] = "facebook_url_ios";
inline constexpr char facebook_url[] = "facebook_url";
inline constexpr char facebook_page_id[] = "facebook_page_id";
inline constexpr char gpstore_url[] = "gpstore_url";
inline constexpr char appstore_url[] = "appstore_url";
inline constexpr char notification_time[] = "notification_time";
inline constexpr char notification_days[] = "notification_days";
// The other string group has no key of this name; its facebook_bind_reward is a separate one.
inline constexpr char link_fb_reward[] = "link_fb_reward";
inline constexpr char clean_icon_path[] = "clean_icon_path";
inline constexpr char room_rv_reward[] = "room_rv_reward";
}  // namespace ColorGlobalStringConfigKey
