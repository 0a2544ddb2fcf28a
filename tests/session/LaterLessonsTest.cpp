// The later tutorial battles that are not puzzles. PuzzleTest.cpp tests the others.
#include "LaterLessonsFixture.h"

namespace {

class LaterLessonsTest : public LaterLessonsFixture {};

TEST_F(LaterLessonsTest, LessonsWithoutPuzzlesCanBeWonLikeOtherBattles) {
    for (int number : {3, 5, 7}) playLesson(number, makeAnyMove);
}

}  // namespace
