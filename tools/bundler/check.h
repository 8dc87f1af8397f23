#pragma once
#include <string>

// Looks up whatever code, templates and tables name in the content, and prints with file and line what isn't there.
// Answers how much of it is a fault: what only tables of features name that nobody has built yet is listed.
int CheckContent(const std::string& content, const std::string& code);
