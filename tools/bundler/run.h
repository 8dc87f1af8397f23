#pragma once
#include <string>
#include <vector>

// Runs a program without a shell, gives it the input and answers what it printed. Throws when it fails.
std::string Run(const std::vector<std::string>& command, const std::string& input = "");
