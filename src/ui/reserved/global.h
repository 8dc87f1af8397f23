#pragma once
#include <map>
#include <string>
#include <string_view>
#include "engine/scene/node.h"

// The screen's shape, and what depends on it.
namespace Global {

bool IsPadScreen();  // less than 1.6 times as high as wide
// Returns whichever of two nodes is made for this device, and hides the other one.
engine::Ref<engine::Node> GetParObjByPlatform(engine::Ref<engine::Node> uiObj, std::string_view objNamePad,
                                              std::string_view objName);
inline bool IsQiLiuHai() { return false; }                 // the safe area takes care of notches
void FitIphoneXTransform(engine::Ref<engine::Node> node);  // 50 units down
inline constexpr engine::Vec3 IphoneXoffset{0, 50, 0};

std::string GetSignResName(std::string_view typeStr);  // the background of a sign: "prize" or "new"
void SetLocal(engine::Ref<engine::Node> obj);          // translates labels whose text is a key

}  // namespace Global

// Where resources are stored, by batch.
struct ResProp {
  std::string BatchName;
  std::string path;
};
struct PathFile {
  std::map<std::string, ResProp> DicPathFile;
  std::map<std::string, std::string> DicPathFileOther;
};
namespace GlobalData {
inline PathFile g_pathFile;
inline bool g_ShowId = false;
inline int32_t headSkeletonNum = 13;
}  // namespace GlobalData
