#pragma once
#include <string>

// Looks for all content that code, templates and tables name, and prints with file and line what is missing. Returns
// the number of faults. Things that only tables name, for features that aren't built yet, are printed but are no
// faults.
int CheckContent(const std::string& content, const std::string& code);
