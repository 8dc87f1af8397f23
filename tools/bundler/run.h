#pragma once
#include <string>
#include <vector>

// Runs a program without a shell, passes it the input and returns its output. Throws if it fails.
std::string Run(const std::vector<std::string>& command, const std::string& input = "");
