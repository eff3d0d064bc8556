#pragma once

inline bool refuse_payments = false;  // as if the player had thought better of it

// For development and tests: answers like the phone maker's services, an account, a store and all.
void InstallSimulatedSdk();
