#pragma once
#include <string>

// What everybody asks of the current edition. ProjectMgr fills it whenever an edition is chosen.
namespace edition {

inline std::string name = "Hainan";       // as its folder and its classes have it
inline std::string resources = "Hainan";  // where its templates, pictures and sounds lie
inline std::string ResPath(const std::string& path) { return resources + "/" + path; }

inline void (*FixShowCard)(int& Color, int& Number) = nullptr;  // to the face that it draws; none: the usual ones

}  // namespace edition
