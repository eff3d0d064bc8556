#pragma once

namespace mahjong {

void PlayScoreAni(int score, int displayIdx);  // what a seat won or lost flies up before it

}  // namespace mahjong
