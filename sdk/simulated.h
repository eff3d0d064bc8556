#pragma once

// For development and tests: answers like the phone maker's services, an account and all.
void InstallSimulatedSdk();
