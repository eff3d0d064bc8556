#include "frame.h"

#include "guild/clubs.h"

void UIRecordFrame::Start() {
  const bool manages = GuildDataMgr::Instance().IsManager();
  buttonGuild->Show(manages);
  periods->SetChoices(PeriodChoices(), 0);
  periods->ChangedListener = [this] { RequestChosenPeriod(); };
  OnBtnClickSide(manages);
}

void UIRecordFrame::OnBtnClickSide(bool shows_club_records) {
  if (shows_club_records_ == shows_club_records && IsLoaded()) return;  // if no reply came, a tap repeats the request
  shows_club_records_ = shows_club_records;
  guildSelected->Show(shows_club_records);
  personalSelected->Show(!shows_club_records);
  RequestChosenPeriod();
}

void UIRecordFrame::RequestChosenPeriod() {
  const LatestRequest::Subject choice{ShowsClubRecords(), periods->ChosenIndex()};
  if (!question_.IsAwaiting(choice)) RequestRecords(question_.Next(choice));
}
