#include "frame.h"

#include "guild/clubs.h"

void UIRecordFrame::Start() {
  const bool manages = GuildDataMgr::Instance().IsManager();
  buttonGuild->Show(manages);
  periods->SetChoices(LabelsOfPeriods(), 0);
  periods->ChangedListener = [this] { RequestChosenPeriod(); };
  OnBtnClickSide(manages);
}

void UIRecordFrame::OnBtnClickSide(bool of_guild) {
  if (of_guild_ == of_guild && IsLoaded()) return;  // if no reply came, a tap repeats the request
  of_guild_ = of_guild;
  guildSelected->Show(of_guild);
  personalSelected->Show(!of_guild);
  RequestChosenPeriod();
}

void UIRecordFrame::RequestChosenPeriod() {
  const LatestRequest::Subject choice{ShowsClubRecords(), periods->Chosen()};
  if (!question_.IsAwaiting(choice)) RequestRecords(question_.Next(choice));
}
