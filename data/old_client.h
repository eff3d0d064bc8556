#pragma once

// The client that this app replaces. An update leaves its preferences in the app's folder, if the setting
// "old_preferences" names their file.
namespace old_client {

// At the first start, copies the preferences, so that the player keeps his account and his settings.
void CopyPreferencesAtFirstStart();
// Deletes the old file, when the player has requested to delete his account. Until then it stays unchanged, because he
// may install the old client again.
void DeletePreferences();

}  // namespace old_client
