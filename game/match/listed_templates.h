// Lets other peers create only the templates that the game's libraries list for rooms: vehicles, weapons that lie in
// the arena, and dropped crowns. A modified client could otherwise create any object of the content.
#pragma once

class App;

void AllowOnlyListedTemplates(App& app);
