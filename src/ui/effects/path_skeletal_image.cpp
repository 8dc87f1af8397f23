#include "ui/effects/path_skeletal_image.h"

#include "assets/resources.h"
#include "engine/data/text.h"

using namespace engine;

GAME_COMPONENT(PathSkeletalImage);

void PathSkeletalImage::OnCreated() {
  if ((*dataPath).empty()) return LogFault(Format("{0}: the data path is empty", node()->Name()));
  if (immediate) StartExecute();
}
void PathSkeletalImage::StartExecute() {
  data = LoadResource<SkeletonData>(*dataPath, false);
  if (!(*matPath).empty()) ParseSetting(*matPath, material);
  SkeletonGraphic::OnCreated();
}
