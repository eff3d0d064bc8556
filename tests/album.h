#pragma once
#include <functional>
#include <string>

// It is always the same evening, in China: a picture shows the same hour, whenever and wherever it is taken.
void SetClock(std::function<double()> passed);  // seconds since it began

// The album keeps a few pictures that tests take, smaller, in tests/album/<program>/<suite>/<test>/. What a test takes
// there again has to look the same. Where it doesn't, the build folder has old, new and the difference side by side.
void HoldAgainstAlbum(const std::string& name, const std::string& png);
