#pragma once
#include <string>
#include <vector>

#include "picture.h"
#include "sources.h"

// Builds only the bundles whose files, or the way in which they are made, have changed since the last build.
class Builder {
 public:
  // Finished pictures and sounds are kept below TARGET/.made, so that other changes to their bundle don't make them
  // again.
  Builder(const Sources& sources, const std::string& palette, std::string target);
  // Returns how many bundles were built. Adds what went wrong to `faults`.
  int Build(std::set<std::string>& faults);

 private:
  std::string Signature(const SourceBundle& bundle) const;
  std::string Make(const SourceFile& file) const;
  std::string MakeAtlas(const SourceBundle& bundle, float density) const;
  Picture Drawn(const Sketch& sketch, float density) const;
  std::string Sound(const std::string& path) const;
  void Write(const std::string& name, const SourceBundle& bundle) const;
  std::string Kept(const std::string& kind, const std::string& from) const;

  const Sources& sources_;
  std::string generation_, target_;
  std::string secret_;  // encrypts bundles
};
