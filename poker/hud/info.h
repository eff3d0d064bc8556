#pragma once
#include "engine/widgets.h"

namespace poker {

// What the table tells and offers beside its cards. It follows the room by itself.
class PKInfo : public Component {
 public:
  Ref<Text> note;                      // one line: what else there is to say
  Ref<Text> StyleTx;                   // what the bottom cards are together
  Ref<Text> qipaiCount;                // how many cards are out of play
  Ref<Node> qipai;                     // around it
  Ref<Node> Image_mask;                // nothing beats the last play
  Ref<Node> Button_surrender, btn;     // btn: begins the game
  Ref<Text> ruleSingle, ruleMulti;     // the rules on their line, where UIRoomBackgroud writes them, and all of them
  Ref<Node> ruleMultiRoot, btnSingle;  // around all; there are more than the line shows
  SETTINGS(Component, note, StyleTx, qipaiCount, qipai, Image_mask, Button_surrender, btn, ruleSingle, ruleMulti,
           ruleMultiRoot, btnSingle)
  CLICKS(Component, OnBtnSurrender, OnClickStartGameBtn, ClickRuleBtn)

  void Update() override;
  void OnBtnSurrender();
  void OnClickStartGameBtn();
  void ClickRuleBtn() { ruleMultiRoot->Show(!ruleMultiRoot->Shown()); }

 private:
  void ShowRules();
};

}  // namespace poker
