#pragma once
#include "data/room_config.h"

// The rules that a game offers, as the player sees them now, and how a choice changes the others. What depends on what
// is data: the lists of each option in the game's layout.

enum class Visible { Visible, InVisible, Gone };  // unseen in its place, or without a place

struct RoomOption {
  const RoomShowOption* shown;
  bool IsSelected = false;
  Visible IsVisible = Visible::Visible;
  bool IsEnable = true;
  std::string AttachDesc;  // what it costs

  int ShowId() const { return shown->showId; }
  const RuleOption& Rule() const { return *shown->RuleOption; }
  bool IsUsable() const { return IsSelected && IsVisible == Visible::Visible && IsEnable; }
};

struct RoomCell {
  std::string Title;
  std::vector<std::vector<RoomOption*>> Options;  // by line
};

class OptionsHelper {
 public:
  using Changed = std::vector<RoomOption*>;  // each once
  using Kinds = std::set<RuleOptionType>;
  struct Relation;

  // Chosen at first: the options with these `showId`s; without any, the layout's defaults.
  explicit OptionsHelper(int roomTypeId, std::vector<int> chosen = {}, const Kinds& left_out = {});

  const int RoomTypeId;
  const std::vector<RoomCell>& Cells() const { return cells_; }
  RoomOption* GetOption(int showId);         // none: it isn't on the page
  Changed UpdateOption(RoomOption& option);  // after it was switched
  std::vector<RuleOption> SelectedRuleOptions() const;
  std::vector<int> SelectedIds() const;  // their `showId`s

 private:
  void InitCells(const Kinds& left_out);
  void Check(RoomOption& changed, Changed& result, int depth);
  Changed Apply(const Relation& relation, RoomOption& changed);
  bool Holds(const Relation& relation, const RoomOption& changed, const RoomOption& listed) const;
  void CheckCosts(Changed& result);

  const RuleTypeShow* layout_;
  bool takes_as_chosen_ = false;  // while it is built from a choice: what was taken off stays off
  std::vector<std::unique_ptr<RoomOption>> options_;
  std::vector<RoomCell> cells_;
};
