// The templates that the game's libraries list for rooms: vehicles, weapons that lie in the arena, and dropped crowns.
#pragma once

class App;

// Refuses what other peers make from any other template: one with a client of its own may name all of the content.
void AllowOnlyListedTemplates(App& app);
