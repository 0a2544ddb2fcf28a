#pragma once

#include "engine/base/Geometry.h"

// The layout names of the buttons, texts and pictures that tests use. One name can stand for different
// buttons on different screens. `Classes/glossary.md` explains how the layouts build their names.

// --- On many screens
constexpr const char *okButton = "btn_QD", *cancelButton = "btn_QX", *claimButton = "btn_LQ";
constexpr const char *backButton = "btn_FH", *barBackButton = "bnt_FH", *cardBackButton = "btn_skillFH";
constexpr const char *settingsButton = "btn_SZ", *rulesButton = "btn_SM";
constexpr const char *leftArrow = "btn_JTZ", *rightArrow = "btn_JTY";
constexpr const char *buyButton = "btn_GM", *buyGoldButton = "btn_QJ";
constexpr const char* closeGiftButton = "btn_GM";    // after a new hero or an award
constexpr const char* closeNoticeButton = "btn_ZF";  // after new cards, a new level or a finished task
constexpr const char* closeBoxButton = "Button_FH";  // of letters, rules and notices

constexpr const char* connectionLost =
    "The connection was lost. Try again? Cancel leads back to the login screen.";

// --- Login, role creation and settings
constexpr const char *loginButton = "btn_DL", *boyButton = "btn_MAN", *beginButton = "btn_KSLC";
constexpr const char *toLoginButton = "btn_FHDL", *leaveBattleButton = "btn_LBDH";

// --- Hub
constexpr const char *heroButton = "btn_ZJ", *cardsButton = "btn_TJ", *tasksButton = "btn_RW";
constexpr const char *packsButton = "btn_CK", *eventsButton = "btn_HD", *chestsButton = "btn_TTBX";
constexpr const char *goldButton = "btn_QIAN", *diamondsButton = "btn_ZUAN", *staminaButton = "btn_TI";
constexpr const char *shopButton = "btn_SC", *chatButton = "btn_LT", *sendButton = "btn_FS",
                     *friendsButton = "btn_HYL";
constexpr const char *lettersButton = "btn_YXAJ", *playerButton = "btn_ZJBK";

// --- Cards
constexpr const char *ownedTab = "btn_YY", *missingTab = "btn_KZH", *coloursButton = "btn_YS";
constexpr const char *detailsTab = "btn_XQ", *releaseTab = "btn_FJ", *advanceTab = "btn_JJ";
constexpr const char* levelUpTab = "btn_SJ";
constexpr const char* buyLevelButton = "Level up";  // on the page of this tab
constexpr const char *releaseOneButton = "btn_YH1", *releaseSparesButton = "btn_YH2",
                     *releaseSparesOfAllCardsButton = "btn_YH3";
constexpr const char* skillButtons[] = {"btn_JN0", "btn_JN1", "btn_JN2", "btn_JN3"};
constexpr const char *otherFormButton = "btn_BS", *buySoulsButton = "btn_HJ";
constexpr const char *summonButton = "btn_XZ", *buyCardButton = "btn_XZ", *removeFromTeamButton = "btn_XZ";
constexpr const char* addToTeamButton = "btn_SZ";
constexpr const char *buyGoldPackButton = "btn_JBC", *buyDiamondPackButton = "btn_ZSC";

// --- Teams and battles
constexpr const char *startButton = "btn_KSZD", *freeStartButton = "btn_KSZD1";
constexpr const char *giveUpRunButton = "btn_FQ", *claimRunButton = "btn_LQJL", *rankingButton = "btn_PHB";
constexpr const char *toPacksButton = "btn_PD", *toCardsButton = "btn_QH";  // advice after a defeat

// --- Cities
constexpr const char* cityButtons[] = {"btn_WK0", "btn_WK1", "btn_WK2", "btn_WK3"};
constexpr const char* stageButtons[] = {"btn_1_0", "btn_1_1"};
constexpr const char *openRoadButton = "btn_JS", *skipStoryButton = "btn_TG";
constexpr const char *reputationTab = "btn_QB", *cityDetailsTab = "btn_YY", *makeCapitalButton = "btn_KSZD";
constexpr const char* capitalAwardButton = "btn_ZF";
constexpr const char *challengeButton = "btn_TZ", *fightRoomButton = "btn_XYB", *reopenRoomButton = "btn_SX";
constexpr const char *unlockForGoldButton = "btn_JB", *unlockForDiamondsButton = "btn_ZUAN",
                     *moreSoulsButton = "btn_DB";
constexpr const char *searchVictimButton = "btn_SS", *raidButton = "btn_ZDZB", *defenceButton = "btn_FSZR";
constexpr const char *raidLogButton = "btn_FSRZ", *fightBackButton = "btn_FS", *tokenShopButton = "btn_CZSD";
constexpr const char* saveDefenceButton = "btn_KSZD";

// --- Chests, events, tasks and the profile
constexpr const char *startCountdownButton = "btn_KSJS", *openNowButton = "btn_LJDK";
constexpr const char *signInTab = "btn_KZH", *giftsTab = "btn_YY", *firstPurchaseTab = "btn_SC",
                     *drawsTab = "btn_JL";
constexpr const char *dailyTab = "btn_MRRW", *goButton = "btn_QW", *replaceTaskButton = "btn_SXRW";
constexpr const char *addPointButton = "btn_YSL", *reassignButton = "bnt_SYCZ", *plusButton = "btn_J",
                     *savePointsButton = "bnt_QD";

// --- Texts and pictures of cards and packs
constexpr const char *levelText = "Text_LV", *lifeText = "Text_HP", *armourText = "Text_HJ";
constexpr const char* heroName = "lable_NAME";  // in the introduction of a new hero
constexpr const char *copiesText = "Text_HUN1_0", *skillConditionText = "Text_JN_0";
constexpr const char *spareSoulsText = "Text_FJ1", *allSpareSoulsText = "Text_FJ2";
constexpr const char *packPicture = "Image_KB", *goldPackPrice = "Text_JBC", *diamondPackPrice = "Text_ZSC";

// --- Of players and awards
constexpr const char *idText = "Text_ID", *playerLevelText = "Text_DJ", *experienceText = "Text_JY";
constexpr const char *staminaText = "Text_TI", *newStaminaText = "Text_SMH0", *rankText = "Text_PMDJ";
constexpr const char *victoriesText = "Text_CS", *firstDefeatSign = "Image_SSZG1",
                     *secondDefeatSign = "Image_SSZG2";
constexpr const char *awardText = "Text_JL0", *tokensPicture = "Image_DB", *tokensText = "Text_DB";
constexpr const char *calendarText = "Text_CZSJ", *nextGiftText = "Text_SJ",
                     *giftsFinishedSign = "Image_YJLQ";
constexpr const char *countdownText = "Text_SJWB", *letterTimeText = "Text_SJ1";
constexpr const char *unreadLettersSign = "Image_R7", *unreadNoticeSign = "Image_HD";

// --- Of cities
constexpr const char *heroInStory = "Image_ZJ", *guestInStory = "Image_NPC", *capitalPriceText = "Text_XH";
constexpr const char *floorBox = "Image_BX", *reopenPriceText = "Text_ZUANX";
constexpr const char *bonusText = "Text_JLTJNR0", *secondBonusText = "Text_JLTJNR1";
constexpr const char *unreadRaidsSign = "Image_HDT", *shieldSign = "Image_BH";
constexpr const char* defenceSlots[] = {"Image_ZW1", "Image_ZW2", "Image_ZW3"};

// --- Places on the screen
// A tap here closes the text of a guide or an award.
constexpr engine::Vec2 besideText{667, 690};
// On the result screen, the first tap here skips the animations, and the next one closes the screen.
constexpr engine::Vec2 besideButtons{30, 30};
constexpr engine::Vec2 backCorner{1289, 700};  // many screens have their back button there
constexpr engine::Vec2 firstCard{300, 300};    // in the list of all cards
constexpr engine::Vec2 teamSlots[] = {{354, 519}, {784, 519}, {354, 269}, {784, 269}};  // on the team screen
