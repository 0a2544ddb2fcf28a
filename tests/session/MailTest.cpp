// Reading letters in the hub and claiming their gifts.
#include "CoreFight/Cards/CardBase.h"
#include "HubFixture.h"
#include "engine/base/Format.h"

namespace {

class MailTest : public HubFixture {
protected:
    static constexpr int goldAtStart = 10, goldInParcel = 90;

    // Runs after each test here, so a claim that the game and the server count differently fails
    // even if the test itself looks only at the game.
    void TearDown() override { expectServerAgrees(); }

    // Opens the hub of a player who has received these letters.
    void receive(const std::string& letters) {
        startAs(format(R"({"coin":%d,"mails":[%s]})", goldAtStart, letters));
    }
    // `members` is added to the letter's record.
    std::string letter(int id, const char* title, const std::string& members) const {
        constexpr long month = 30L * 24 * 60 * 60;
        const long nextMonth = game->getTimeStampStr() + month;
        // The letter expires 30 * 24 * 60 * 60 = 2592000 seconds after the game's present time.
        // `members` needs no comma at either end, because the format puts one before it and the
        // closing brace after it.
        return format(R"({"id":%d,"title":"%s","created":1700000000,"expires":%ld,%s})", id, title, nextMonth,
                      members);
    }
    std::string parcel() const {
        constexpr const char* members = R"("content":"For you.","award":{"coin":%d,"card":[["9_card",1]]})";
        // The gold is filled in here, because letter() inserts `members` through %s and does not
        // format its contents again.
        return letter(2, "A parcel", format(members, goldInParcel));
    }
    std::string oldNews() const { return letter(1, "Old news", R"("content":"Nothing inside.")"); }

    // A tap on the button that closes the hero has to come after this call.
    static void watchHeroArrive() {
        constexpr float secondsUntilButtonAppears = 4.5f;
        play(secondsUntilButtonAppears);
    }
};

TEST_F(MailTest, TheListOpensOnTheSecondAttemptIfTheFirstIsRefused) {
    receive(oldNews());
    spoil("api/mail/info", refusal);
    tapAndWait(lettersButton);
    closeRefusal();
    EXPECT_FALSE(isShown("No letters today"))
        << "The player may have letters, because the list has not arrived.";
    tapAndWait(closeBoxButton);
    // The fault was used up by the first attempt, so this one gets the list.
    tapAndWait(lettersButton);
    EXPECT_TRUE(isShown("Nothing inside."));
}

// At login, the server extends the lifetime of letters with a gift.
TEST_F(MailTest, LettersWithAGiftAreKeptForAYear) {
    receive(parcel());
    tapAndWait(lettersButton);
    // The letter was written with 30 days left, so only the server's extension explains this
    // value. Some of the year has already passed, which leaves 364 whole days.
    EXPECT_TRUE(textIn(letterTimeText).starts_with("364d"));
}

TEST_F(MailTest, AGiftCanBeClaimedAfterTheServerRefusedOnce) {
    receive(parcel());
    tapAndWait(lettersButton);
    spoil("api/mail/get_mail_award", refusal);
    tapAndWait(claimButton);
    closeRefusal();
    // The list stays open after the refusal, and the same button must still work.
    tap(claimButton);
    watchHeroArrive();
    EXPECT_EQ(ownedInGame()["9_card"], 1);
}

TEST_F(MailTest, AGiftIsClaimedOnce) {
    receive(parcel());
    tapAndWait(lettersButton);
    EXPECT_TRUE(isShown("For you."));
    tap(claimButton);
    watchHeroArrive();
    // The same button closes two screens in turn: first the hero, then the list of the other
    // gifts.
    tap(closeGiftButton);
    awaitHidden(heroName);  // now the list of the other gifts is visible
    // 10 + 90 = 100 coins; a gift paid twice would make 190.
    EXPECT_EQ(ownedInGame()["coin"], goldAtStart + goldInParcel);
    EXPECT_EQ(ownedInGame()["9_card"], 1);
    EXPECT_FALSE(isShown("x1")) << "The list of gifts does not repeat the hero.";
    tapAndWait(closeGiftButton);
    EXPECT_FALSE(isShown(claimButton));
    openHub();
    tapAndWait(lettersButton);
    // Checked again after the hub and the list have been opened anew, because the claim must
    // outlast the screen on which it was made.
    EXPECT_FALSE(isShown(claimButton));
}

TEST_F(MailTest, ClaimingALetterShowsEachHeroInIt) {
    const auto nameOf = [this](const char* card) { return game->getTargetIndexCardBase(card)->name; };
    receive(letter(3, "Two guests", R"("award":{"card":[["8_card",1],["16_card",1]]})"));
    tapAndWait(lettersButton);
    EXPECT_TRUE(isShown(nameOf("16_card"))) << "The letter lists its heroes.";
    tap(claimButton);
    // The heroes arrive one at a time, in the order of the letter. Each has to be closed before
    // the next one can be watched.
    for (const char* guest : {"8_card", "16_card"}) {
        watchHeroArrive();
        EXPECT_EQ(textIn(heroName), nameOf(guest));
        EXPECT_EQ(ownedInGame()[guest], 1);
        tap(closeGiftButton);
    }
}

// Opening the list also opens its first letter, which then counts as read.
TEST_F(MailTest, TheUnreadMarkDisappearsWhenAllLettersHaveBeenRead) {
    // Two letters are needed: with a single one, the first visit to the list would already remove
    // the sign.
    receive(oldNews() + "," + letter(2, "More news", R"("content":"Still nothing.")"));
    EXPECT_TRUE(isShown(unreadLettersSign));
    tapAndWait(lettersButton);
    tapAndWait(closeBoxButton);
    EXPECT_TRUE(isShown(unreadLettersSign));
    tapAndWait(lettersButton);
    for (const char* title : {"Old news", "More news"}) tapAndWait(title);
    tapAndWait(closeBoxButton);
    EXPECT_FALSE(isShown("Old news")) << "The list is closed.";
    EXPECT_FALSE(isShown(unreadLettersSign));
}

}  // namespace
