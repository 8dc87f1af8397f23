// Headers that most files of the bundler include.
#include <algorithm>
#include <cmath>
#include <map>
#include <pugixml.hpp>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/data/document.h"
#include "engine/data/fields.h"
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "engine/draw/atlas_file.h"
#include "engine/files/files.h"
