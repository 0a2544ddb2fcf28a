#include "rules/Character.h"

#include <algorithm>
#include <numeric>

#include "rules/Chests.h"
#include "rules/Mails.h"
#include "rules/Purse.h"
#include "store/Record.h"

namespace {

constexpr int elementMaximum = 100;
constexpr int guideIsOver = 8;
constexpr std::string_view guides[] = {"gacha",
                                       "conquer",
                                       "pvp",
                                       "city",
                                       "opencity",
                                       "cards",
                                       "task",
                                       "arena_pve",
                                       "arena_pvp",
                                       "invade",
                                       "charactor",
                                       "challenge",
                                       "team_index_special",
                                       "team_index_normal"};

constexpr std::size_t longestName = 15;  // code points

// Signs that nobody sees, that look like a blank, or that turn what is read after them: two players would
// seem to have one name.
constexpr std::pair<char32_t, char32_t> unfitForNames[] = {
    {0, 0x1f},        {'&', '&'},        {0x7f, 0xa0},     {0xad, 0xad},     {0x34f, 0x34f},
    {0x61c, 0x61c},   {0x115f, 0x1160},  {0x1680, 0x1680}, {0x17b4, 0x17b5}, {0x180b, 0x180f},
    {0x2000, 0x200c}, {0x200e, 0x200f},  {0x2028, 0x202f}, {0x205f, 0x206f}, {0x2800, 0x2800},
    {0x3000, 0x3000}, {0x3164, 0x3164},  {0xd800, 0xf8ff}, {0xfeff, 0xfeff}, {0xffa0, 0xffa0},
    {0xfff0, 0xfffd}, {0xe0000, 0xe0fff}};

// The code points of a UTF-8 text; a broken one is 0.
std::u32string codePoints(const std::string& text) {
    std::u32string result;
    for (const char byte : text) {
        const auto bits = static_cast<unsigned char>(byte);
        if ((bits & 0xC0) != 0x80) {
            result += static_cast<char32_t>(bits < 0x80   ? bits
                                            : bits < 0xE0 ? bits & 0x1F
                                            : bits < 0xF0 ? bits & 0x0F
                                                          : bits & 0x07);
        } else if (!result.empty()) {
            result.back() = (result.back() << 6) | (bits & 0x3F);
        }
    }
    return result;
}

// Joins pictures or colours them; beside letters nobody would see it.
bool isJoiner(char32_t sign) {
    return sign == 0x200d || (sign >= 0xfe00 && sign <= 0xfe0f);
}

bool isFitForName(const std::string& name) {
    constexpr char32_t firstPicture = 0x2190;
    char32_t before = 0;
    for (const char32_t sign : codePoints(name)) {
        const bool isUnfit = std::ranges::any_of(
            unfitForNames, [sign](const auto& range) { return sign >= range.first && sign <= range.second; });
        if (isUnfit || (isJoiner(sign) && before < firstPicture)) return false;
        before = sign;
    }
    return before != 0 && before != 0x200d && codePoints(name).size() <= longestName;
}

std::string withoutOuterBlanks(const std::string& text) {
    const std::size_t first = text.find_first_not_of(' ');
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(' ') - first + 1);
}

// Opening a city makes the next one known.
void beginConquest(Player& player, const Tables& tables, const std::string& id) {
    City& city = player.cities[id];
    city.status = City::conquering;
    city.cur_conquer = 1;
    const std::string next = std::to_string(std::stoi(id) + 1);
    if (tables["city_config"].has(next)) player.cities.try_emplace(next);
}

}  // namespace

Player newPlayer(const Tables& tables, Seconds now) {
    const Json& start = tables.server("new_player");
    Player player;
    player.coin = start["coin"].integer();
    player.diamond = start["diamond"].integer();
    player.heroSoul = start["heroSoul"].integer();
    player.stamina = maximumStamina(tables, player.lv);
    player.next_recover_stamina_time = now;
    player.war.cup = tables.server("war")["cup"].integer();
    player.ladder.grade = tables.server("ladder")["grades"].integer();
    for (const std::string& card : start["cards"].texts()) player.cards[card].num = 1;
    for (const Json& team : start["teams"].items()) {
        record::read(team[0], player.teams.emplace_back().cards);
        player.teams.back().flag = team[1].text();
    }
    player.chests = newChests(tables, now);
    beginConquest(player, tables, "0");
    return player;
}

void getNames(Turn& turn) {
    std::vector<std::string> names = turn.tables.server("names").texts();
    Json free = Json::list();
    while (free.size() < 10 && !names.empty()) {
        const std::string name = turn.dice.pick(names);
        std::erase(names, name);
        if (!turn.store.isNameTaken(name)) free.add(name);
    }
    // Later players find the plain names taken.
    for (const std::vector<std::string> all = turn.tables.server("names").texts(); free.size() < 10;) {
        const std::string name = turn.dice.pick(all) + std::to_string(turn.dice.between(2, 9999));
        if (!turn.store.isNameTaken(name)) free.add(name);
    }
    turn.data.set("names", std::move(free));
}

void initCharacter(Turn& turn) {
    const std::string name = withoutOuterBlanks(turn.text("name"));
    const int picture = turn.integer("picture");
    require(turn.player.name.empty(), "You have a name already.");
    require(isFitForName(name), "This name cannot be used. Plain letters work best.");
    require(picture == 0 || picture == 1, "There is no such portrait.");
    require(!turn.store.isNameTaken(name), "Somebody else has this name. Try another one.");
    turn.player.name = name;
    turn.player.picture = picture;
    turn.update.set("name", name).set("picture", picture);
    sendMail(turn, "welcome");
}

void rename(Turn&) {
    refuse("You have a name already, and it is yours for good.");
}

void allotNature(Turn& turn) {
    const std::string& type = turn.text("nature_type");
    if (type.size() != 1 || type[0] < '0' || type[0] > '5') reject("There is no such element.");
    int& element = turn.player.nature[static_cast<std::size_t>(type[0] - '0')];
    require(element < elementMaximum, "This element is complete.");
    pay(turn.player.nature_remain, 1, "element points");
    ++element;
}

void reallotNature(Turn& turn) {
    std::array<int, 6> wanted{};
    for (std::size_t i = 0; i < wanted.size(); ++i) {
        const Json& points = turn.request["natures"][std::to_string(i)];
        if (!points.isInt()) reject("This request is not complete.");
        wanted[i] = points.integer();
        require(wanted[i] >= 0 && wanted[i] <= elementMaximum, "An element has 0 to 100 points.");
    }
    Player& player = turn.player;
    const int all = std::accumulate(player.nature.begin(), player.nature.end(), player.nature_remain);
    const int used = std::accumulate(wanted.begin(), wanted.end(), 0);
    require(used <= all, "You do not have that many points.");
    takeItem(turn, "elementrefresh_item");
    player.nature = wanted;
    player.nature_remain = all - used;
}

void buyStamina(Turn& turn) {
    const Json& prices = turn.tables.commonList("buy_stamina_cost_diamond");
    int& bought = turn.player.buy_stamina_cnt;
    require(bought < static_cast<int>(prices.size()),
            "No more stamina for sale today. Tomorrow there is more.");
    payDiamonds(turn, prices[bought].integer());
    ++bought;
    giveStamina(turn, turn.tables.common("buy_stamina_return_stamina"));
}

void setNewbieStep(Turn& turn) {
    const int step = turn.integer("step");
    int& stored = turn.player.newbie_step;
    require(step >= 0 && step <= guideIsOver && step <= stored + 1, "One step after the other.");
    stored = std::max(stored, step);
}

void turnGuideFlags(Turn& turn) {
    const std::string& flag = turn.text("flag");
    if (std::ranges::count(guides, flag) == 0) reject("There is no such guide.");
    turn.player.guidesDone.insert(flag);
}

void openCity(Turn& turn) {
    const std::string& id = turn.text("city_id");
    const auto city = turn.player.cities.find(id);
    require(city != turn.player.cities.end() && city->second.status == City::closed,
            "This city cannot be opened.");
    require(turn.player.lv >= turn.tables["city_config"][id]["need_ulv"].integer(), "Your level is too low.");
    const auto open = std::ranges::count_if(
        turn.player.cities, [](const auto& other) { return other.second.status != City::closed; });
    payGold(turn, turn.tables.commonList("open_city_cost_coin")[static_cast<std::size_t>(open)].integer());
    beginConquest(turn.player, turn.tables, id);
}

void setCapital(Turn& turn) {
    const std::string& id = turn.text("city_id");
    std::string& capital = turn.player.capital_city;
    require(turn.player.isConquered(id), "Conquer this city first.");
    // The first one is free.
    if (!capital.empty() && capital != id) payDiamonds(turn, turn.tables.server("capital_price").integer());
    capital = id;
}
