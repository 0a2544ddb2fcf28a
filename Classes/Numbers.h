#pragma once

// Numbers that have a name. They compare with the plain ints that records and replies hold; a number from
// outside is checked before it is made one of these.

// The screens, as the scene switcher counts them, and their classes.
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
        Start = 28,            // UpgradeNew, as Updater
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

// Where the shop opens, as the screens ask for it.
struct ShopTab {
    enum Value : int { Diamonds = 1, Souls = 2, Gold = 3 };
};

// The eight steps that a battle goes through, round by round.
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

// What a battle is fought for.
struct FightType {
    enum Value : int { Conquest = 0, ChallengeRoom = 1, CityWar = 2, Ladder = 3, Arena = 4, Replay = 5 };
};

// Whom an arena battle is fought against.
struct ArenaOpponent {
    enum Value : int { Computer = 1, Player = 2 };
};

// How the computer plays.
struct AiType {
    enum Value : int {
        Patient = 1,  // of the first scripted battle: never moves, never ends the player's turn
        SparesAttackGems = 2,
        LovesAttackGems = 3,
        Plain = 4,
    };
};

// What the team screen picks a team for.
struct ArmyMode {
    enum Value : int { Normal = 0, Ladder = 1, Arena = 2 };
};

// Folders below the writable path that hold downloaded files.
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

// The colours of the gems. The first six charge cards; the last one strikes.
struct GemColour {
    enum Value : int { Blue = 0, Red = 1, Green = 2, Brown = 3, Yellow = 4, Purple = 5, Attack = 6 };
    static constexpr int energies = 6, all = 7;
    static constexpr const char* names[] = {"blue", "red", "green", "brown", "yellow", "purple", "attack"};
};

// What a gem does beside its colour when it goes.
struct GemMode {
    enum Value : int { Plain = 0, ClearsRow = 1, ClearsColumn = 2 };
};
using DisplayMode = GemMode::Value;

// What can befall a card. Not the numbers of the pictures that show it.
struct Status {
    enum Value : int {
        Poison = 0,
        Firing = 1,
        Frozen = 2,
        Silence = 3,
        Cirrus = 4,  // bound
        Dizzy = 5,   // stunned
        Random = 6,
        DivineShield = 7,
        SignHero = 8,  // taunts
    };
};

// The pictures that play on a card.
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

// Who leads a new player: 0 to 7 the scripted battles, the rest one screen each.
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
