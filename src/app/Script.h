#pragma once

#include "app/Program.h"

namespace Quorvel {

// Plays a text file with one order a line; # begins a comment. It plays the game of whoever starts it, or of
// the folder GAME_DATA, and what it does there stays.
//   wait 1.5            seconds of the game, which pass in no time: give servers outside a hundred
//   tap 0.5 0.25        a place, in parts of the screen from its lower left
//   tap Canvas/Page/playButton    the object with that path; waits for it, at most 20 seconds
//   tap */header/closeButton  begins anywhere, with what is seen
//   drag 0.8 0.5 0.2 0.5    from there to there, within a fifth of a second
//   scroll 0.5 0.5 20  turns the wheel of the mouse there, upwards
//   open gallery/Gallery    makes that template the screen
//   scene Title         begins the game there
//   call Gallery OnTabChanged true  calls a method that templates may call, with a JSON value or none; needs
//                       the developers' tools
//   call DebugLayer/canvas/safe/debugPanel/tabs/main/scrollArea/content/progress UnlockLevelsUntil 101
//                       goes to that level (src/debug)
//   play 5              so many moves of a level, for which it waits as well; without a number all of them
//   lesson name         taps through whatever lessons say, until none does any more; name-1.png and so on
//                       show what is to be tapped
//   type some words     into the field that was tapped
//   key Return          also "Backspace"
//   back                the back key
//   close all           whatever popups come, until none does any more or a lesson wants a tap
//   close all name      the same; name-1.png and so on show them
//   skip lessons        the player has had all of them
//   size 1242 2208      of the pictures that follow
//   picture name        writes name.png into the folder of pictures
// The error names the line.
std::expected<void, std::string> PlayScript(Program& program, std::string_view text,
                                            const std::filesystem::path& pictures);

}  // namespace Quorvel
