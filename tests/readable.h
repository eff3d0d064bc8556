#pragma once
class Node;

// Fails the test for each visible text that is too small for older players, and for each that doesn't fit into its
// rectangle although it has been made as small as allowed.
void ExpectReadableTexts(const Node& top);
