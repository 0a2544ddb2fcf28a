#pragma once

// Names for the numeric codes that several folders share. They are plain enums, so that they can be compared
// with the ints in records and replies. Check a number from outside before you convert it to one of these
// enums.

// The number of each screen, and the class that shows it.
struct Stage {
    enum Value : int {
        TestBattle = 0,        // PlayLayer
        Login = 1,             // LoginLayer
        Login2 = 2,            // LoginLayer
        Login3 = 3,            // LoginLayer
        Battle = 4,            // PlayLayer
        Handbook = 5,          // Handbook
        Profile = 6,           // UserDataShowLayer
        TeamFormation = 7,     // armyflaglayer
        WorldMapOld = 8,       // CityAssemble
        Hub = 9,               // mainlayer
        CardDraw = 10,         // GachaCard
        Victory = 11,          // WinLayer
        Defeat = 12,           // LoseLayer
        ArenaDraft = 13,       // pvpArenaArmLayer
        Challenge = 14,        // CityChallengeModeNew
        CityHub = 15,          // CityInterface
        CityWar = 16,          // CityWar
        Tasks = 17,            // TasksLayer
        OpenCity = 18,         // CityConquer
        ArenaEntrance = 19,    // ArenaAndPvpEnter
        ArenaTicket = 20,      // pvpEnterLayer
        ConquestMap = 21,      // CityTollgate
        Replays = 22,          // CityHistoryReview
        Store = 23,            // StoreInterface
        RoleCreation = 24,     // ChooseRoleLayer
        BattleLoading = 25,    // PlayLoading
        LoginLoading = 26,     // StartLoading
        Notices = 27,          // NoticeUI
        Start = 28,            // UpgradeNew, like `Updater`
        StoryAfterStage = 29,  // CityTalk
        Activities = 30,       // DailyActiveLayer
        LadderChests = 31,     // ChestLadderLayer
        Updater = 32,          // UpgradeNew
        StoryAfterRoom = 33,   // CityTalkChallenge
        WorldMap = 34,         // CityAssemble
        GuideStory = 35,       // GuideTalk
    };
};
using enum_LyaerStage = Stage::Value;

// The tab with which the shop opens.
struct ShopTab {
    enum Value : int { Diamonds = 1, Souls = 2, Gold = 3 };
};

// The eight stages of a battle's round: four for the player, four for the enemy.
struct BattleStage {
    enum Value : int {
        OwnStart = 1,
        OwnBegin = 2,
        OwnAction = 3,
        OwnEnd = 4,
        EnemyStart = 5,
        EnemyBegin = 6,
        EnemyAction = 7,
        EnemyEnd = 8,
    };
};
using enum_GameStageType = BattleStage::Value;

// The game mode that a battle belongs to.
struct FightType {
    enum Value : int { Conquest = 0, ChallengeRoom = 1, CityWar = 2, Ladder = 3, Arena = 4, Replay = 5 };
};

// The kind of opponent in an arena battle.
struct ArenaOpponent {
    enum Value : int { Computer = 1, Player = 2 };
    // Returns the name that requests use for the arena against this opponent.
    static constexpr const char* arenaKind(int opponent) { return opponent == Player ? "pvp" : "pve"; }
};

// The steps of an arena run. The player picks one card in each of the steps 1 to 4.
struct ArenaStep {
    enum Value : int { NoRun = 0, FirstPick = 1, LastPick = 4, Fights = 5, RunOver = 6 };
};

// The player's progress in a city. The server may send 3, which also means "conquered".
struct CityStatus {
    enum Value : int { Unknown = -1, Closed = 0, BeingConquered = 1, Conquered = 2 };
};

// The player's progress on a floor or in a room of the challenge.
struct ChallengeStatus {
    enum Value : int { Unknown = -1, Locked = 0, Open = 1, Passed = 2 };
};

// The task of the player's team in the city war.
struct WarMode {
    enum Value : int { Attack = 0, FightBack = 1, EditDefence = 2 };
};

// The states of a chest, or of its slot on the shelf.
struct ChestStatus {
    enum Value : int {
        Locked = 0,
        Empty = 1,
        Waiting = 2,   // the countdown has not started
        Counting = 3,  // the countdown is running
        Ready = 4,
    };
};

// The playing styles of the computer. Attack gems are the skulls on the board.
struct AiType {
    enum Value : int {
        Patient = 1,           // for the first scripted battle: never moves, so only the player acts
        SparesAttackGems = 2,  // clears attack gems only if nothing else is possible
        LovesAttackGems = 3,   // prefers attack gems
        Plain = 4,
    };
};

// The game mode for which the team screen picks a team.
struct ArmyMode {
    enum Value : int { Normal = 0, Ladder = 1, Arena = 2 };
};

// The folders for downloaded files, below the writable path.
struct PathKind {
    enum Value : int {
        SpineAnime = 0,
        Music = 1,
        CityBackground = 2,
        ItemIcon = 3,
        CsbUpdate = 4,
        LocalImage = 5,
    };
};
using Path_Type_Enum = PathKind::Value;

// The colours of the gems. The first six charge cards. `Attack` gems (skulls) make the first card of the
// acting side attack.
struct GemColour {
    enum Value : int { Blue = 0, Red = 1, Green = 2, Brown = 3, Yellow = 4, Purple = 5, Attack = 6 };
    static constexpr int energies = 6, all = 7;
    static constexpr const char* names[] = {"blue", "red", "green", "brown", "yellow", "purple", "attack"};
};

// The extra effect of a gem when it is cleared.
struct GemMode {
    enum Value : int { Plain = 0, ClearsRow = 1, ClearsColumn = 2 };
};
using DisplayMode = GemMode::Value;

// The statuses of a card. The animations that show them have numbers of their own, in `EffectKind`.
struct Status {
    enum Value : int {
        Poison = 0,
        Firing = 1,
        Frozen = 2,
        Silence = 3,
        Cirrus = 4,  // bound
        Dizzy = 5,   // stunned
        Random = 6,  // only in the skill table: a random one of `Poison` to `Dizzy`
        DivineShield = 7,
        SignHero = 8,  // taunt: attracts the enemy's attacks
    };
};

// The animations that play on a card.
struct EffectKind {
    enum Value : int {
        MyTurn = 1,
        Dead = 2,
        Frozen = 3,
        Cirrus = 4,
        Firing = 5,
        Dizzy = 6,
        Poison = 7,
        PoisonAction = 8,
        PoisonRemove = 9,
        Silence = 10,
        DivineShield = 11,
        SignHero = 12,
        KnifeLight = 13,
        MagicAttack = 14,
        ClawAttack = 15,
        Activation = 16,
        Flip = 17,
        Leave = 18,
        SkillAppearance = 19,
        CollideAttack = 20,
        EnhanceAttack = 21,
        EnhanceArror = 22,
        EnhanceHp = 23,
        EnhanceMagic = 24,
        EnhancePower = 25,
        WeakenAttack = 26,
        WeakenArror = 27,
        WeakenHp = 28,
        WeakenMagic = 29,
        FullMagic = 30,
        FullScreenSkill = 31,
        MonomerSkill = 32,
        AOESkill = 33,
        FlightStateSkill = 34,
    };
};
using EffectcyType = EffectKind::Value;

// The tutorials: 0 to 7 are the scripted battles, each of the others explains one screen.
struct GuiderId {
    enum Value : int {
        FightOne = 0,
        FightTwo = 1,
        FightThree = 2,
        FightFour = 3,
        FightFive = 4,
        FightSix = 5,
        FightSeven = 6,
        FightEight = 7,
        HandBook = 8,
        TaskLayer = 9,
        MainUser = 10,
        GachaCard = 11,
        Conquer = 12,
        Fight = 13,
        Arena = 14,
        ArenaPvp = 15,
        Pvp = 16,
        CityFight = 17,
        Challenge = 18,
        ArenaFlag = 19,
        NormalFlag = 20,
        City = 21,
        OpenCity = 22,
    };
};
using enum_Guider_State = GuiderId::Value;
