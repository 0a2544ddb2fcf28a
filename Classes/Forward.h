#pragma once

// Forward declarations of the game's classes.

// Game state, records and tables (Parse/)
class CGameData;
class Json;
class Master;
class RanSeedArray;
struct AllItems;
struct CardPackage;
struct ChallengeAttribute;
struct ChatContent;
struct ChestData;
struct CityAttribute;
struct CityBuff;
struct CityWarAttribute;
struct CurentCityData;
struct LoginAward;
struct TalkDialogue;
struct TaskInfo;
struct itemMap;
struct newBieMap;

// Cards, skills and the battle (CoreFight/)
class AI;
class Army;
class CardBase;
class CardData;
class CardSprite;
class Debuff;
class FightStatistics;
class GuankaBase;
class GuankaManager;
class PlayLayer;
class Skill;
class SkillManage;
class SushiSprite;
class Trigger;
struct SkillCoreData;
struct SkillData;
struct SkillEffectData;

// Screens and guides (UI/)
class DialogueLayer;
class FlagStrip;
class FunctionGuide;
class Lamp;
class TIPLayer;
class UIBaseLayer;
class WaittingLayer;
