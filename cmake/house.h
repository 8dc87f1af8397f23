// Headers that most files include. The compiler reads them once for all files. Files still have to include what they
// use.
#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/data/fields.h"
#include "engine/data/text.h"
#include "engine/motion/tween.h"
#include "engine/object/log.h"
#include "engine/object/task.h"
#include "engine/scene/template.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"
