// Lets other peers create only the templates that the game's libraries list for rooms: vehicles, weapons that lie in
// the arena, and dropped crowns. A modified client could otherwise create any object of the content.
#pragma once

class App;

// Refuses what other peers make from any other template: one with a client of its own may name all of the content.
void AllowOnlyListedTemplates(App& app);
