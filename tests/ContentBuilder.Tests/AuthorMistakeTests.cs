/*
 * Runs ContentBuild over a copy of the game's content into which mistakes were put, and compares
 * its log with the messages expected. The constructor copies the sources, and what an earlier
 * build has kept, to a temporary folder. Most tests hand their mistakes to Check, which edits the
 * files, works out line and column from the sign ¦ and passes the messages on to Build; some move
 * files or folders. Build fixes the day and demands just those messages. The tests quote the
 * content word for word, so whoever changes a quoted place has to change it here too.
 */
using System.Runtime.CompilerServices;
using Engine.ContentBuilder;

namespace ContentBuilder.Tests;

/// <summary>Mistakes in the game's own content, many at a time: each is told where it was made, and nothing else is told.</summary>
public sealed class AuthorMistakeTests : IDisposable
{
    // On another one some of the content may be over, and is told, too.
    private static readonly DateTime s_day = new(2026, 12, 24);

    /// <summary>
    /// The test framework makes a new instance for each test, so each has its own folder and sees
    /// no other's edits.
    /// </summary>
    private readonly string m_root = Directory.CreateTempSubdirectory("authors-").FullName;

    public AuthorMistakeTests()
    {
        // Here gives the path that this source file had when it was compiled, so the content is
        // found from there, wherever the tests are run.
        string project = Path.Combine(Path.GetDirectoryName(Here())!, "../..");
        Copy(Path.Combine(project, "content"), "content");
        // What sounds and puppets have been made of once needn't be made again.
        Copy(Path.Combine(project, "artifacts/content/.build/kept"), "built/.build/kept");
        Copy(Path.Combine(project, "artifacts/content/.build/sounds"), "built/.build/sounds");
        // A doubt that somebody has left in the content is meant so.
        if (Path.Combine(project, "artifacts/content/.build/doubts") is var doubts && File.Exists(doubts))
            File.Copy(doubts, Path.Combine(m_root, "built/.build/doubts"));
    }

    public void Dispose() => Directory.Delete(m_root, recursive: true);

    /// <summary>
    /// Tables with one column per language. Russian needs four forms in DECK_NB_CARDS, so leaving
    /// one out is told. For CARD_COSTS the English text is changed from {1} to {2}, yet the sign
    /// stands behind the tab: the message belongs to the French text, which still has {1}. The
    /// emptied Spanish text expects no message, so a missing translation must pass in silence.
    /// </summary>
    [Fact]
    public void In_texts() => Check(
        ("texts/cards.tsv", "CARD_DESC_3015\t@damage@", "CARD_DESC_3015\t¦@damage:99999999999@", "CARD_DESC_3015 has a single @"),
        ("texts/quests.tsv", "Win a fight.", "¦\"Win\na fight.\"", "This text goes on in another line; write \\n for a line break"),
        ("texts/quests.tsv", "Play 10 spells.", "¦Play <b>10</b> spells.", "QUEST_DESC_3 shows <b> as it stands: only descriptions of cards have bold words"),
        ("texts/cards.tsv", "Brings its own door: arrives with 2 <b>armour</b>", "¦Arrives with 2 <strong>armour</strong>", "CARD_DESC_3004 shows <strong> as it stands; there is <b>"),
        ("texts/main.tsv", "{0:?Нет карт|# карта|# карты|# карт}", "¦{0:?Нет карт|# карта|# карт}", "DECK_NB_CARDS needs four forms"),
        ("texts/main.tsv", "It costs {0}, you have {1}.\t", "It costs {0}, you have {2}.\t¦", "CARD_COSTS has {1} in FR, but not in EN; one of them is wrong"),
        // Cards may be translated before this is.
        ("texts/main.tsv", "\t{0} de daño\t", "\t\t", ""),
        ("texts/shop.tsv", "\tRU\t", "\t¦SP\t", "There is no language SP; builtin/i18n/SupportedLanguageList.xml has EN, "));

    /// <summary>
    /// Faults of form, found before the meaning of a record matters. The missing comma is told
    /// where the next member begins, so the sign stands behind the line break and two spaces, at
    /// column 3 of the following line. A number used twice is told in the file that took it,
    /// cricket-conductor.json, and the message names the other one. The list in red-rag.rule.json
    /// is told because lists of rules belong in a file that ends in .rules.json.
    /// </summary>
    [Fact]
    public void In_files_that_are_no_records() => Check(
        ("cards/neutral/batnip.json", "\"Life\": 2,\n  ", "\"Life\": 2\n  ¦", "not JSON: a comma is missing before this"),
        ("cards/neutral/capling.json", "\"$type\": \"com.corvane.zep.data.SummonCardData, Corvane.ZEP.Data\"", "¦\"$type\": \"SummonCardData\"", "$type: write the class with all its names: \"com.corvane.zep.data.SummonCardData, "),
        // Not told to the one who had the number before.
        ("cards/neutral/cricket-conductor.json", "\"Id\": 3011", "¦\"Id\": 3012", "there is another SummonCardData 3012, in cards/neutral/moon-owl.json; 30"),
        ("cards/grask/red-rag.rule.json", "", "¦[]", "a record stands between { and }; the rules of a card, which are a list, stand in a file NAME.rules.json"),
        ("quests/abracadabra.json", "\"Id\": 3,", "\"Id\": 3, ¦\"Type\": \"Daily\",", "Type: the text \"Daily\" in place of a whole number; ./dev tables Daily tells it"));

    /// <summary>
    /// The first three tuples make files that editors and systems leave behind, and expect silence.
    /// Renaming CARD_NAME_3010 in the table is told at the card that needs the text, so the edit of
    /// the table has an empty message. For matchling.json the sign is set before GodType is taken
    /// away two tuples further down; that works because the build starts after all edits, and the
    /// sign at the opening brace lies above the change.
    /// </summary>
    [Fact]
    public void In_records() => Check(
        // Editors leave such files everywhere.
        ("archives/ui/Thumbs.db", "", " ", ""), ("texts/~$quests.tsv", "", " ", ""), ("cards/neutral/.batnip.json.swp", "", " ", ""),
        ("cards/grask/matchling.json", "{", "¦{", "lies among the cards of Grask and is for every deck; write \"GodType\": 1"),
        ("texts/cards.tsv", "CARD_NAME_3010\t", "CARD_NAMED_3010\t", ""),
        ("cards/neutral/runaway-trunk.json", "{", "¦{", "the text CARD_NAME_3010 is missing in content/texts/cards.tsv"),
        ("decks/yarrin/long-shots.json", "\"Name\": \"DECK_NAME_LONG_SHOTS\"", "¦\"Name\": \"Long Shots\"", "the deck needs the key of its name, as \"DECK_NAME_LONG_SHOTS\""),
        ("seasons/every-season.json", "\"Level\": 6", "¦\"Level\": 1", "the Level 1 stands above already"),
        ("cards/grask/matchling.json", "\"GodType\": 1,", "", ""),
        ("cards/neutral/batnip.json", "\"CostAP\": 2", "¦\"CostAP\": 22", "costs 22, and nobody ever has more than 10 action points"),
        ("events/ring-them-in.json", "\"BoosterId\": 2", "¦\"BoosterId\": 22", "Rewards[0].BoosterId: there is no Booster 22"));

    /// <summary>
    /// The place of a mistake is often not the place of its message. Moving
    /// after-dark.extension.json to category 5 leaves category 4 on no page, and that is told in
    /// night.category.json, whose Id is replaced by itself just to carry the sign. One edit can
    /// also have two messages: when the wardrobe sells 202 in place of 405, it sells what everybody
    /// has, and nobody can get 405 any more, which is told in love.json.
    /// </summary>
    [Fact]
    public void In_quests_and_gifts() => Check(
        ("quests/the-lions-friend.json", "\"God\": 10}", "\"God\": 10}, ¦{\"$type\": \"com.corvane.zep.data.UsingGodCondition\", \"God\": 2}", "no fight meets this and the conditions above it"),
        ("quests/sun-or-stag.json", "WinGameQuestTrigger, Corvane.ZEP.Data\",", "PlaySpecificCardQuestTrigger\", \"CardId\": [¦3105],", "Solunne and Sanguel can't have the card 3105, which is one of Grask"),
        ("quests/the-bulls-friend.json", "\"Conditions\": [", "\"Conditions\": [{\"$type\": \"com.corvane.zep.data.UsingXFamilyCard\", ¦\"Family\": 99}, ", "Trigger.Conditions[0].Family: SummonFamily has no value 99"),
        ("quests/encore.json", "WinGameQuestTrigger, Corvane.ZEP.Data\",", "PlaySpecificCardQuestTrigger\", ¦\"CardIds\": [3105],", "PlaySpecificCardQuestTrigger has no member CardIds; did you mean CardId?"),
        // The category that it had is on no page now.
        ("shop/after-dark.extension.json", "\"ShopCategory\": 4", "\"ShopCategory\": 5", ""),
        ("shop/night.category.json", "\"Id\": 4", "¦\"Id\": 4", "no page of the shop shows the category 4; there are "),
        // As in a copy of the other one.
        ("quests/abracadabra.json", "\"Rewards\": [", "\"Rewards\": [{\"$type\": \"com.corvane.zep.data.OfferingRewardItemData\", ¦\"OfferingId\": 805}, ", "quests/up-the-ladder.json gives 805 already, and who has it gets nothing here"),
        ("quests/fresh-air.json", "\"Rewards\": [", "\"Rewards\": [{\"$type\": \"com.corvane.zep.data.CustomisationRewardItemData\", ¦\"Custom\": 201}, ", "everybody has 201 from the start, by its Unlock in customisations/lines/"),
        ("shop/wardrobe.category.json", "\"CustomisationId\": 405", "¦\"CustomisationId\": 202", "everybody has 202 from the start, by its Unlock in customisations/lines/"),
        ("customisations/emotes/love.json", "{", "¦{", "nobody can get 405: no quest, season or article of the shop has it"),
        ("shop/bundles.category.json", "\"God\": 2}", "¦\"God\": 17}", "Gorrim can't be played"),
        ("shop/bundles.category.json", "\"God\": 5}", "¦\"God\": 4}", "another article sells "),
        ("album/stories/page.json", ", 110]", "]", ""),
        ("album/stories/last-button.json", "\"Id\": 110", "¦\"Id\": 110", "110 lies on no page of the album; it belongs among the Offerings of album/stories/page.json"));

    /// <summary>
    /// Rules are counted from 1, so the second rule of up-the-sleeve.rules.json is "rule 2". The
    /// filters in On narrow one another from left to right: in standing-ovation one SideFilterData
    /// is followed by another with Value 1, nobody is left, and the second one is told. In
    /// thinking.json the line moves from place 4 to place 1, which is taken; the message offers 4,
    /// since the move has just made it free.
    /// </summary>
    [Fact]
    public void In_rules_decks_and_what_everybody_has() => Check(
        ("decks/gorrim.json", "\"God\": 17,", "\"God\": 17, ¦\"Selectable\": true,", "players can't choose Gorrim, but would meet this deck everywhere; take \"Selectable\" away"),
        ("decks/clock-case.json", "\"God\": 7,", "\"God\": 7, ¦\"Selectable\": true,", "players of Tickord would begin with this deck, which belongs to the boss of room 5; take \"Selectable\" away"),
        ("cards/neutral/door-mouse.rules.json", "\"When\": \"Arrives\", \"Do\": \"Armor\"", "\"When\": \"Always\", ¦\"Do\": \"Damage\"", "rule 1: Damage happens once, and Always takes what lasts"),
        ("cards/neutral/letterbox.rules.json", "\"When\": \"Dies\"", "¦\"When\": \"CounterFull\"", "rule 1: the card has no counter, so CounterFull never comes"),
        ("cards/neutral/standing-ovation.rules.json", "\"SideFilterData\", ", "\"SideFilterData\", ¦{\"$type\": \"com.corvane.zep.data.SideFilterData\", \"Value\": 1}, ", "rule 1: Attack reaches nobody: nothing is left behind SideFilterData, which excludes what stands before it"),
        ("cards/neutral/moon-owl.json", "\"CostAP\"", "¦\"SecondaryTarget\": [4], \"CostAP\"", "the player aims at a second target, and nothing happens to it"),
        // Nor that nobody has this line, or anything at its place.
        ("customisations/lines/plan.json", "\"Unlock\"", "¦\"Unlok\"", "CustomisationData has no member Unlok; did you mean Unlock?"),
        // Not told to each god.
        ("customisations/lines/thinking.json", "\"DefaultPosition\": 4", "¦\"DefaultPosition\": 1", "the place 1 is taken by customisations/lines/good-evening.json; 4 is free"),
        ("cards/yarrin/volley.json", "\"TargetsToHighlightOnCast\": [98]", "¦\"TargetsToHighlightOnCast\": [5]", "the spell reaches a whole row, which doesn't glow while the card is held over it; write \"TargetsToHighlightOnCast\": [98]"),
        // Not told to each deck that has it.
        ("cards/grask/comet.json", "\"GodType\": 1", "¦\"GodType\": 2", "lies among the cards of Grask and is one of Yarrin"),
        ("cards/tumbrix/up-the-sleeve.rules.json", "\"Value\": 2", "¦\"Value\": 0", "rule 2: Draw does nothing with a value below 1"),
        ("cards/neutral/intermission.rules.json", "\"Do\": \"Draw\"", "¦\"Do\": \"Damage\"", "rule 1: the spell is aimed at a god, and Damage reaches only creatures and relics; say which with \"On\""),
        ("cards/grask/fan-the-flames.rules.json", "{\"$type\": \"com.corvane.zep.data.IsOneOfFilterData\", \"Summoning\": true}], \"Do\": \"Attack\"",
            "¦{\"$type\": \"com.corvane.zep.data.IsOneOfFilterData\", \"Ovrin\": true}], \"Do\": \"Attack\"", "rule 2: Attack reaches only creatures, and IsOneOfFilterData leaves none of them"),
        ("lessons/3.txt", "prisms\n", "¦prizms\n", "no line begins with \"prizms\"; did you mean prisms?"));

    /// <summary>
    /// Prices and limits that would let players gain or lose by accident. A card made for 4
    /// fragments and recycled for 10 would bring 6 each time. Ranks from 1 to 10 overlap the single
    /// rank 1, so its holder would be paid twice. The first tuple quotes several lines with their
    /// indentation, because Check takes the first match and the price alone might belong to another
    /// article.
    /// </summary>
    [Fact]
    public void In_what_is_bought_and_worn() => Check(
        ("shop/bundles.category.json", "{\n      \"$type\": \"com.corvane.zep.data.ShopEntry, Corvane.ZEP.Data\",\n      \"Id\": 202,\n      \"Price\": 400,\n      \"PurchaseLimit\": 1,",
            "¦{\n      \"$type\": \"com.corvane.zep.data.ShopEntry, Corvane.ZEP.Data\",\n      \"Id\": 202,\n      \"Price\": 400,", "who has Yarrin could pay for him again; write \"PurchaseLimit\": 1"),
        ("seasons/every-season.json", "\"MinRank\": 2,", "¦\"MinRank\": 1,", "the places 1 to 10 meet 1 to 1 above, and who ends on both would be paid twice"),
        // As in a copy of the other one.
        ("decks/grask/sprint.json", "\"Name\": \"DECK_NAME_SPRINT\"", "¦\"Name\": \"DECK_NAME_THE_HERD\"", "Grask has another deck of this name"),
        ("decks/DeckConfiguration.json", "\"NormalBuyingPrice\": 40,", "¦\"NormalBuyingPrice\": 4,", "to make such a card costs 4 fragments, and recycling it brings 10"),
        ("dungeons/cellar.json", "[3041, 3022", "[3041, ¦3051", "nobody has any use for the card 3051: no deck can hold it"),
        ("dungeons/cellar.json", "\"TradingCards\": [3042, 3016, 3020, 3106]", "¦\"TradingCards\": [3042, 3016, 3020]", "a deck can hold 9 of these cards, and a room needs 10"),
        // Nor that it has no text, which lines need.
        ("customisations/emotes/love.json", "\"Type\": 3", "¦\"Type\": 2", "lies among the emotes and is a ChatDialog; write \"Type\": 3"),
        ("customisations/pedestals/embers.json", "\"God\": 1", "¦\"God\": 2", "Yarrin has a Pedestal from the start already, customisations/pedestals/reeds.json"),
        ("gods/Grask.back.json", "\"ForGod\": 1", "¦\"ForGod\": 2", "the back is named after Grask and is for Yarrin; write \"ForGod\": 1"));

    /// <summary>
    /// What is missing is told at the element that should hold it: Wardel's item is deleted without
    /// a message, and the next tuple puts the sign just behind the opening bracket of the
    /// dictionary. The border of Yarrin works the same way: the value is changed first, and the
    /// message stands at the attribute. In the last tuple the button moves from 930 to 9300, which
    /// no window reaches.
    /// </summary>
    [Fact]
    public void In_what_gods_and_places_have_and_what_is_played_and_pressed() => Check(
        // As in a copy of the other one; the game wouldn't get past its first screen.
        ("archives/ui/gods/godData_Grask.xml", "god=\"Grask\"", "¦god=\"Grubble\"", "godData_Grask is for Grubble, so Grask has none; write god=\"Grask\""),
        ("archives/ui/gods/godData_Yarrin.xml", "\"border-yarrin\"", "\"border-skarn\"", ""),
        ("archives/ui/gods/godData_Yarrin.xml", "deckSelectionBorderPath", "¦deckSelectionBorderPath", "border-skarn is Skarn's, and Yarrin has border-yarrin"),
        ("archives/ui/gods/CommonGodAssets.xml", "    <Item key=\"Wardel\" value=\"god-wardel-blurred\"/>\n", "", ""),
        ("archives/ui/gods/CommonGodAssets.xml", "<godSelectionBlurredDictionnary>", "<¦godSelectionBlurredDictionnary>", "godSelectionBlurredDictionnary lacks Wardel"),
        ("archives/environments/grask/Grask.xml", "ovrinEbony=\"relic-ebony\"", "¦ovrinEbony=\"relic-emerald\"", "ovrinEbony looks like ovrinEmerald"),
        ("archives/environments/yarrin/Yarrin.xml", " ovrinFake=\"relic-fake\"", "", ""),
        ("archives/environments/yarrin/Yarrin.xml", "<EnvironmentDefinition", "<¦EnvironmentDefinition", "ovrinFake is missing, which all others have, as ovrinFake=\"relic-fake\""),
        ("archives/ui/gods/SkarnPreview.xml", "god=\"skarn\"", "¦god=\"wardel\"", "SkarnPreview shows wardel; write god=\"skarn\""),
        ("archives/audio/gods/god_grask.xml", "  <Event path=\"event:/god/grask/proud\" bus=\"sound_design\" files=\"grask-talk.sound\"/>\n", "", ""),
        ("archives/audio/gods/god_grask.xml", "<Bank", "<¦Bank", "The bank lacks event:/god/grask/proud; a god has a voice for every mood"),
        ("archives/audio/embers/Embers.xml", "bus=\"musics\"", "¦bus=\"sound_design\"", "event:/music/fight is played among the musics"),
        ("archives/ui/menus/newsui/NewsUI_Mobile.xml", "at=\"930 559\"", "¦at=\"9300 559\"", "Nobody can press 'closeButtonMobile': it lies outside of the window"));

    /// <summary>
    /// Numbers are compared between languages and with the data. English says 60 and all others 40,
    /// so the English text is told. If all languages agree, the data are compared: abracadabra.json
    /// now counts to 12, each text says 10, and the message stands in the table, not in the quest.
    /// The title of the news has 46 letters, spaces and the question mark included, for a page that
    /// holds 35.
    /// </summary>
    [Fact]
    public void In_what_nobody_could_read_or_hear() => Check(
        ("texts/draft.tsv", "Play with {0}", "¦Play with him", "DRAFT_GOD_CHOICE_PLAY_WITH lacks {0} in EN, and all other languages have it"),
        ("texts/quests.tsv", "Play 40 creatures.", "¦Play 60 creatures.", "QUEST_DESC_2 says 60 in EN, and 40 in all other languages"),
        ("quests/abracadabra.json", "\"Count\": 10", "\"Count\": 12", ""),
        ("texts/quests.tsv", "QUEST_DESC_3\t", "QUEST_DESC_3\t¦", "QUEST_DESC_3 says 10, and the quest counts to 12, in every language"),
        ("texts/quests.tsv", "\tWin a fight.", "\t¦Win a fight. Win a fight. Win a fight. Win a fight. Win a fight. Win a fight. Win a fight.", "QUEST_DESC_"),
        ("cards/neutral/door-mouse.rules.json", "\"Value\": 2", "\"Value\": 3", ""),
        ("texts/cards.tsv", "CARD_DESC_3004\t", "CARD_DESC_3004\t¦", "CARD_DESC_3004 says 2, and the card's rules 3, in every language"),
        ("texts/cards.tsv", "CARD_NAME_3002\tBatnip", "¦CARD_NAME_3002\tCapling", "CARD_NAME_3002 is called Capling like CARD_NAME_3001"),
        ("texts/main.tsv", "It costs {0}, you have {1}.\t", "It costs {0}, you have {1}.\t¦Это стоит {0}, есть {1}. ", "CARD_COSTS is Russian in FR"),
        ("lessons/words.tsv", "1/Loose/2 Grask", "¦1/Win/1 Grask", "1/Win/1 Grask has a text already in content/lessons/words.tsv("),
        ("news/who-sewed-this.xml", "title=\"Who sewed this doll?\"", "¦title=\"Who on earth has sewn this lovely little doll?\"", "The title has 46 letters, and the page has room for 35"),
        ("archives/audio/meadow/Meadow.xml", "volume=\"Arena 0:0 1:1\"", "¦volume=\"Arena 0:0 1:0\"", "Nobody hears this Layer: its volume is never above 0"),
        ("archives/audio/everywhere/gain.sound", "<Sound volume=\"0.85\">", "¦<Sound volume=\"0\">", "Nobody hears this sound: all of it is silent"),
        ("texts/customisations.tsv", "\tOne.\t", "\t¦One card for you, one for me, one for the moth, and one for the moon.\t", "FASTCHAT_ENTRY_211 takes 2 lines; the screen has room for 1, in EN"),
        ("dungeons/attic.json", "\"illustrationRoom\": \"room-4 room-5", "¦\"illustrationRoom\": \"room-5 room-4", "the room 4 would show room-5; the pictures stand in the order of the Rooms"));

    /// <summary>
    /// One wrong value here would disturb many decks, quests or articles, and one message at the
    /// cause is expected. In little-lights.levels.json 203 becomes 202, so 202 stands twice and 203
    /// nowhere; a single message tells both. MaxRank 5 under MinRank 11 leaves no rank at all.
    /// Taking 3045 out of the attic is told at that card, which nobody can get any more.
    /// </summary>
    [Fact]
    public void In_what_everything_else_rests_on() => Check(
        // Not told to each deck, quest or article that needs it.
        ("decks/DeckConfiguration.json", "\"MaxEllundicCards\": 5", "¦\"MaxEllundicCards\": 0", "MaxEllundicCards is 0, and "),
        ("gods/Yarrin.json", "\"Availability\": 4", "¦\"Availability\": 1", "players begin with a deck of Yarrin, decks/yarrin.json, and can't choose him; write \"Availability\": 4"),
        ("shop/after-dark.extension.json", "\"VisibleInShop\": true", "¦\"VisibleInShop\": false", "without \"VisibleInShop\": true nobody sees what shop/night.category.json sells"),
        ("cards/infinite/little-lights.levels.json", "[104, 202, 203,", "[104, 202, ¦202,", "202 stands here already; 203 stands nowhere"),
        ("cards/infinite/little-lights.levels.json", "\"Level\": 9, \"RelatedCardId\": 3033", "\"Level\": 9, ¦\"RelatedCardId\": 3031", "here the card would turn back from 3033 into 3031"),
        ("decks/grask.json", "\"Selectable\": true,\n  \"UnlockedDeck\": true,", "¦\"Selectable\": true,", "players begin with this deck of Grask, and could recycle it; write \"UnlockedDeck\": true"),
        ("decks/CardPoolConfiguration.json", "\"CardTypes\": [1, 2]", "¦\"CardTypes\": []", "this lists what may be drawn, and lists nothing"),
        ("quests/cup-won.json", "\"Type\": 1,", "\"Type\": 1, ¦\"Disabled\": true,", "this quest pays whoever wins 3 of 3 fights of the cup, so it has to stay"),
        ("seasons/every-season.json", "\"MaxSeason\": 99999", "¦\"MaxSeason\": 1", "nobody is paid after the season 1"),
        ("seasons/every-season.json", "\"MaxRank\": 50", "¦\"MaxRank\": 5", "MaxRank, 5, is below MinRank, 11"),
        ("shop/bundles.category.json", "\"Price\": 450", "¦\"Price\": 550", "the article 104 costs 550, and as much or more can be had for 500, in shop/packets.category.json"),
        ("customisations/emotes/cry.json", "\"Type\": 3", "\"Type\": 3, ¦\"God\": 17", "players can't choose Gorrim, so nobody could ever show it"),
        ("dungeons/attic.json", "[3045, ", "[3016, ", ""),
        ("cards/dungeon/borrowed-minute.json", "\"Exclusivity\"", "¦\"Exclusivity\"", "nobody can get the card 3045"));

    /// <summary>
    /// A picture and the file that moves it have to agree on names, sizes and frames. Putting all
    /// parts of moon-owl.svg into a group takes two edits, one for the opening and one for the
    /// closing tag; without the second the file would be no XML, and another message would come.
    /// The extra digit behind # makes the fill of bogling.svg no colour. batnop.svg is a new
    /// picture for which there is no card, and the nearest name is offered.
    /// </summary>
    [Fact]
    public void In_pictures_and_puppets() => Check(
        ("texts/cards.tsv", "CARD_NAME_3001\t", "¦CARD_NAME_30010\tA\tB\tC\tD\tE\nCARD_NAME_3001\t", "Nothing has the number 30010, so nobody reads CARD_NAME_30010"),
        ("pictures/cards/bogling.svg", " fill=\"#", " ¦fill=\"#1", "'#1"),
        ("pictures/summons/absent-minded-newt.xml", "<Puppet rig=\"puppet\"", "¦<Puppet", "A creature needs a rig, which walks and strikes"),
        ("pictures/summons/capling.xml", "keys=\"1:-3 30:3 60:-3", "¦keys=\"1:-3 60:-3 30:3", "The key '30:3' comes after that of frame 60"),
        // One message each, not one for each part.
        ("pictures/summons/moon-owl.svg", "<g id=\"", "<¦g id=\"layer1\"><g id=\"", "The parts lie in the layer 'layer1'; they belong right below the root, so ungroup it"),
        ("pictures/summons/moon-owl.svg", "</svg>", "</g></svg>", ""),
        ("pictures/summons/letterbox.svg", "viewBox=\"0 0 400", "¦viewBox=\"0 0 40", "The viewBox shows 40 by 400, and the picture is 400 by 400"),
        // In the first line, which the build makes longer.
        ("pictures/cards/letterbox.svg", ">\n", "><path d=\"M0 0h9v9z\" ¦fill=\"#12\"/>\n", "'#12' is no colour"),
        ("pictures/cards/batnop.svg", "", "¦<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"480\" height=\"380\"><path d=\"M0 0h9v9z\"/></svg>", "No card is called batnop, so nobody sees this picture; did you mean batnip?"),
        ("pictures/cards/capling.svg", "width=\"480\"", "¦width=\"127mm\"", "The picture's width is 127mm; the game measures in pixels"),
        ("pictures/summons/batnip.xml", "name=\"ear\"", "name=\"ear\" ¦on=\"haed\"", "There is no part 'haed' to hang on; did you mean head?"),
        ("pictures/summons/bogling.xml", "joint=\"", "¦joint=\"9", "This joint lies outside of the picture"),
        ("pictures/summons/lanternling.xml", "Motion name=\"idle\"", "Motion ¦name=\"idel\"", "The rig has no motion 'idel', so the game never plays it; did you mean idle?"),
        ("pictures/summons/puffmoth.xml", "</Puppet>", "<Motion name=\"walk\"> <Sound ¦frame=\"900\" event=\"event:/fight/step\"/> </Motion> </Puppet>", "Frame 900 is never reached, so nobody hears this sound: there are "),
        ("pictures/summons/bank-vole.xml", "</Puppet>", "<Motion name=\"walk\"> <Part ¦name=\"haed\"/> </Motion> </Puppet>", "There is no part 'haed' to move; did you mean head?"));

    /// <summary>
    /// lanterns.sound is made 81 seconds long while the other layers last 80, so with each round it
    /// would be one second further off. The message stands in Meadow.xml, where the layers meet,
    /// and the edit of the sound itself has none. Pond.xml is put right into archives/environments,
    /// beside the folders of the archives, so it belongs to none of them. In lagoon/air.sound a
    /// comma stands where numbers have a point.
    /// </summary>
    [Fact]
    public void In_sounds_and_between_archives() => Check(
        ("archives/audio/meadow/air.sound", "attack=\"2.5\"", "¦atack=\"2.5\"", "Tune has no atack; did you mean attack?"),
        ("archives/audio/lagoon/air.sound", "volume=\"0.", "¦volume=\"0,", "'0,"),
        ("archives/audio/embers/Embers.xml", "bus=\"musics\"", "¦bus=\"music\"", "There is no bus 'music'; did you mean musics?"),
        ("archives/audio/meadow/lanterns.sound", "seconds=\"80\"", "seconds=\"81\"", ""),
        ("archives/audio/meadow/Meadow.xml", "file=\"lanterns.sound\"", "¦file=\"lanterns.sound\"", "lanterns.sound lasts 81 s and the other layers 80, so it drifts away"),
        ("archives/audio/menu/Menu.xml", "path=\"event:/ui/room\"", "¦path=\"event:/ui/count\"", "event:/ui/count stands in line 2 already, and only one of them would be heard"),
        ("archives/audio/fight/unheard.sound", "", "¦<Sound> <Tone/> </Sound>", "No event of a bank beside it names this sound, so nobody hears it"),
        ("archives/environments/Pond.xml", "", "¦<EnvironmentBackgroundDefinition/>", "This file lies between archives"));

    /// <summary>
    /// Mistakes that touch several things at once, and still give one message. In bank-vole.xml the
    /// nose is hung on the mouth and the mouth on the nose; the first edit has no message, and the
    /// circle is told at the second. Shifting the jaw by 900 takes all of it out of the picture.
    /// The tempo 15 is 1.5 without its point, fifteen times what the rig has.
    /// </summary>
    [Fact]
    public void That_seem_to_be_many() => Check(
        ("pictures/summons/sock-dragon.svg", "<g id=\"jaw\"", "<¦g transform=\"translate(900 0)\" id=\"jaw\"", "This part is empty, or all of it lies outside of the picture"),
        ("pictures/summons/bank-vole.xml", "name=\"nose\" on=\"head\"", "name=\"nose\" on=\"mouth\"", ""),
        ("pictures/summons/bank-vole.xml", "name=\"mouth\" on=\"head\"", "name=\"mouth\" ¦on=\"nose\"", "nose and mouth hang on each other; one of them must hang on another part"),
        ("pictures/summons/batnip.xml", "tempo=\"1.5\"", "¦tempo=\"15\"", "The tempo 15 is far too much: 1 is as the rig has it"),
        ("looks/icons/icons.txt", "back ArrowLeftBold\n", "¦back ArowLeftBold\n", "'back ArowLeftBold' is not our icon's name"),
        ("lessons/words.tsv", "1/That is a mouse/1", "¦1/That is a moose/1", "1/That is a moose/1 Grask: no script of a lesson asks for \"That is a moose\"; did you mean That is a mouse?"));

    /// <summary>
    /// Whether a sound is heard depends on where it is used: event:/fight/coin exists, but its bank
    /// is loaded in fights, so a button of a menu that names it would be silent. Scenery needs an
    /// order from -100 to -20, because the cells are at 0 and 9 would cover them. In
    /// EndGameQuests.xml the last key moves to 0.9 while the clip still ends after 0.22 seconds.
    /// The state cry is renamed in EmoteStates.xml, and the message stands in cry.json, at column
    /// 2, behind the brace.
    /// </summary>
    [Fact]
    public void In_places_screens_and_sounds() => Check(
        ("archives/environments/embers/Embers.xml", "<EnvironmentBackgroundDefinition backgroundView=\"EmbersView\"", "<¦EnvironmentBackgroundDefinition", "The place has no scenery; name its template, as backgroundView=\"EmbersView\""),
        ("pictures/summons/batnip.xml", "<Motion name=\"idle\">", "<Motion name=\"idle\"> <Sound frame=\"3\" ¦event=\"event:/fight/stepp\"/>", "There is no sound event:/fight/stepp"),
        ("archives/ui/menus/mainmenuui/MenuTile.xml", "clickSoundAsset=\"event:/ui/click\"", "¦clickSoundAsset=\"event:/fight/coin\"", "event:/fight/coin is silent here: its bank is loaded only in fights"),
        ("archives/environments/meadow/MeadowView.xml", "<SceneryPiece sprite=\"meadow-island\" at=\"-0.06 -0.62\" order=\"-50\"", "<¦SceneryPiece sprite=\"meadow-island\"", "SceneryPiece would hide the cells; give it its order, from -100, behind all, to -20"),
        ("archives/environments/lagoon/LagoonView.xml", "order=\"-90\"", "¦order=\"9\"", "Scenery is drawn in the orders -100 to -20, since the cells are at 0; this is 9"),
        ("looks/controls/RoundButton.xml", "clickSoundAsset=\"{sound=event:/ui/click", "¦clickSoundAsset=\"{sound=event:/fight/coin", "event:/fight/coin is silent in content/archives/ui/menus/"),
        ("archives/audio/menu/Menu.xml", "<Bank name=\"Menu\">", "<Bank name=\"Menu\"> <Event ¦path=\"event:/all/gain\" bus=\"sound_design\" files=\"count.sound\"/>", "event:/all/gain stands in content/archives/audio/everywhere/Everywhere.xml already"),
        // Fourteen screens use it.
        ("looks/looks.xml", "is=\"#1B1A33\"", "¦is=\"#1B1\"", "'#1B1' is not #RRGGBB or #RRGGBBAA"),
        ("archives/environments/meadow/MeadowView.xml", "Clip name=\"Level2\"", "Clip ¦name=\"Levl2\"", "No state of the controller plays the clip Levl2; did you mean Level2?"),
        // Three tracks miss it, and it is told once.
        ("looks/effects/Pin.xml", "<Track on=\"pin\"", "<Track ¦on=\"pin\"", "The track finds nothing to change: there is no 'pin' below 'Object'; did you mean pins?"),
        ("looks/effects/Pin.xml", "name=\"pin\"", "name=\"pins\"", ""),
        ("archives/ui/menus/tutoui/CardCallOuts.xml", "text=\"TUTO_CARD_MOVEMENT\"", "¦text=\"TUTO_CARD_MOVMENT\"", "No table in content/texts has the text TUTO_CARD_MOVMENT; did you mean TUTO_CARD_MOVEMENT?"),
        ("looks/screens/CurrencyCount.xml", "</Template>", "<Clip ¦name=\"Open\" seconds=\"0.1\"/> </Template>", "There is another Clip 'Open' above, and only one of them would be used"),
        ("archives/ui/menus/endgamequests/EndGameQuests.xml", "keys=\"0:1 0.14:1 0.22:0\"", "¦keys=\"0:1 0.14:1 0.9:0\"", "The key at 0.9 is never reached: the clip ends after 0.22 seconds"),
        ("archives/data/audio/AudioConfiguration.xml", "<Item name=\"Embers\" bundleName=\"audio/embers\" category=\"Environment\"/>", "<¦Item name=\"Embers\" bundleName=\"audio/embers\" category=\"Fight\"/>", "Embers is looked for among the banks of the category Environment"),
        ("archives/data/audio/AudioConfiguration.xml", "<Item name=\"Tunes\" bundleName=\"audio/tunes\" category=\"All\"/>", "<¦Item name=\"Tunes\" bundleName=\"audio/tunes\" category=\"Summon\"/>", "Nobody asks for Tunes, as a bank of the category Summon needs"),
        ("cards/neutral/opinionated-goose.json", "\"Families\": [24],", "\"Families\": [24], \"View\": {¦\"audioBankName\": \"Fight\"},", "Fight is there in every fight; leave audioBankName out"),
        ("archives/customisations/EmoteStates.xml", "<State name=\"cry\"", "<State name=\"sob\"", ""),
        ("customisations/emotes/cry.json", "{", "{¦", "Nobody would see this mood: EmoteStates.xml has no state cry, which the game plays"),
        // As in a copy of the other place.
        ("archives/environments/lagoon/Lagoon.xml", "backgroundView=\"LagoonView\"", "¦backgroundView=\"EmbersView\"", "EmbersView is the scenery of another place; here lies LagoonView"),
        ("archives/environments/meadow/MeadowView.xml", "<SceneryPiece sprite=\"meadow-moon\"", "<¦SceneryPiece", "SceneryPiece needs its picture, as sprite=\"meadow-"),
        ("archives/audio/meadow/Meadow.xml", "volume=\"Arena 1", "¦volume=\"Arenna 1", "Nothing in the game moves 'Arenna', so the layer never changes; did you mean Arena?"));

    [Fact]
    public void In_a_pictures_name()
    {
        // Check edits what is in files, so a new name has to be given here. boot-trophy has the
        // right words in the wrong order, which is enough for the builder to say which picture is
        // meant and what it should be called.
        File.Move(Path.Combine(m_root, "content/looks/board/trophy-boot.svg"), Path.Combine(m_root, "content/looks/board/boot-trophy.svg"));
        // Once, though two members come of it.
        Check(("customisations/trophies/boot.json", "{", "¦{", "There is no Sprite 'trophy-boot'; call content/looks/board/boot-trophy.svg trophy-boot.svg"));
    }

    /// <summary>
    /// Content that would load without trouble and play wrongly. Batnip without MovementPoint never
    /// walks, and the message stands at the brace because the member is gone. A release of 16
    /// seconds was probably meant in milliseconds, so 0.016 is offered. Without coins the repeated
    /// quest of longest-nights.json could pay nothing the second time. The price 45 is compared
    /// with articles that hold the same, and the cheap one is told, not the others that now seem
    /// dear.
    /// </summary>
    [Fact]
    public void That_only_a_player_would_notice() => Check(
        ("cards/neutral/batnip.json", "{", "¦{", "the creature never walks, and nothing tells players so; give it a MovementPoint, or "),
        ("cards/neutral/batnip.json", "\"MovementPoint\": 7,", "", ""),
        ("cards/neutral/sock-dragon.rules.json", "\"On\": [\n      {\"$type\": \"com.corvane.zep.data.SideFilterData\", \"Value\": 1},", "¦\"On\": [", "rule 1: Damage reaches both sides, and the text speaks of rivals; begin with {\"$type\""),
        ("quests/the-lions-friend.json", "\"God\": 10}", "¦\"God\": 1}", "this is Grask, and the text QUEST_DESC_60 names Thornel; write \"God\": 10"),
        ("archives/audio/menu/token.sound", "release=\"0.16\"", "¦release=\"16\"", "release is 16 seconds, which is long for a sound that is heard once; 16 milliseconds are 0.016"),
        ("events/longest-nights.json", ", {\"$type\": \"com.corvane.zep.data.ZubelRewardItemData, Corvane.ZEP.Data\", \"MinQuantity\": 50, \"MaxQuantity\": 50}", "", ""),
        ("events/longest-nights.json", "\"Type\": 3", "¦\"Type\": 3", "the quest comes again, and can then pay nothing more; add coins"),
        // Not told to the sound articles, which seem dear beside it.
        ("shop/bundles.category.json", "\"Price\": 450", "¦\"Price\": 45", "the article 104 costs 45, far less than others with the same, such as "));

    /// <summary>
    /// What somebody forgets to change, or changes wrongly, in a file that began as another. The
    /// article 104 holds 2 packets while its text says five. The costs of the attic's room are
    /// exchanged, 450 to enter and 30 for all cards, and one message tells both. Where two decks
    /// share a name or both open the game for Grask, sprint.json is told and the deck that was
    /// there before is not.
    /// </summary>
    [Fact]
    public void That_come_from_a_copied_file() => Check(
        ("shop/bundles.category.json", "\"Quantity\": 5, \"BoosterId\": 2", "¦\"Quantity\": 2, \"BoosterId\": 2", "the article 104 holds 2, and its text SHOP_ENTRY_NAME_104 says \"Five Silver Packets\""),
        ("decks/grubble/big-spender.json", "\"God\": 5,", "\"God\": 5, ¦\"Selectable\": true, \"UnlockedDeck\": true,", "Grubble has a deck to begin with already, decks/grubble.json; take \"Selectable\" and \"UnlockedDeck\" away here"),
        // Not told to the deck that was there before.
        ("decks/grask/sprint.json", "\"Name\": \"DECK_NAME_SPRINT\"", "¦\"Name\": \"DECK_NAME_GRASK\"", "Grask has another deck of this name"),
        ("decks/grask/sprint.json", "\"God\": 1,", "\"God\": 1, ¦\"Selectable\": true,", "Grask has a deck to begin with already, decks/grask.json; take \"Selectable\" away here"),
        ("dungeons/attic.json", "\"EntryZubelCost\": 30,\n      \"CardsZubelCost\": 450", "¦\"EntryZubelCost\": 450,\n      \"CardsZubelCost\": 30", "to enter costs 450, and all cards of the room 30; the two have changed places"),
        ("dungeons/attic.json", "\"background\": \"attic\"", "¦\"background\": \"cellar\"", "cellar is another dungeon's, and this one has attic"),
        ("quests/abracadabra.json", "PlaySpellQuestTrigger", "KillSummoningQuestTrigger", ""),
        ("quests/abracadabra.json", "\"Trigger\"", "¦\"Trigger\"", "the text QUEST_DESC_3 says \"Play 10 spells.\", and KillSummoningQuestTrigger counts something else; that is a PlaySpellQuestTrigger"),
        ("quests/third-step.json", "\"DungeonRoomIds\": 3", "¦\"DungeonRoomIds\": 2", "this is Pantry, and the text QUEST_DESC_13 names Map Room, the room 3"),
        ("quests/glassworks.json", "\"Real\": true, \"Fake\"", "¦\"Fake\"", "only false relics count, and the text QUEST_DESC_4 doesn't say so"),
        ("quests/the-bulls-friend.json", ", \"Conditions\": [{\"$type\": \"com.corvane.zep.data.UsingGodCondition, Corvane.ZEP.Data\", \"God\": 1}]", "", ""),
        ("quests/the-bulls-friend.json", "\"Trigger\"", "¦\"Trigger\"", "fights with any god count, and the text QUEST_DESC_51 asks for Grask; its Conditions need {\"$type\": "),
        ("events/ring-them-in.json", "\"Count\": 20", "¦\"Count\": 5", "the quest counts to 5, and events/ring-them-in.xml says 20, in EN"),
        ("texts/quests.tsv", "QUEST_NAME_3\tAbracadabra", "¦QUEST_NAME_3\tFull House", "QUEST_NAME_3 is called Full House like QUEST_NAME_2; nobody could tell the two apart"),
        ("shop/gold.packet.json", "\"type\": \"GOLD\"", "¦\"type\": \"SILVER\"", "another packet has the type SILVER already, shop/silver.packet.json"),
        ("shop/wild-side.extension.json", "\"Order\": 3", "¦\"Order\": 2", "shop/after-dark.extension.json has this place already"));

    /// <summary>
    /// A change in one place that others should have followed. English now draws 2 cards where all
    /// other languages still have one, so the English text is told. The French text without its 40
    /// is told in French. "deux" has to count as 2, so that tuple expects silence, as does the
    /// extra Armor of touche.json, whose text has the word. The shadow of the pelican moves down by
    /// 35, which leaves the feet 18 above it.
    /// </summary>
    [Fact]
    public void That_stay_when_something_is_changed_or_drawn_anew() => Check(
        ("texts/cards.tsv", "When it arrives, it has read ahead: draw a card.", "¦When it arrives, it has read ahead: draw 2 cards.", "CARD_DESC_3012 says 2 in EN, and not in all other languages"),
        ("texts/quests.tsv", "Joue 40 créatures.", "¦Joue des créatures.", "QUEST_DESC_2 says 40 in EN, and not in FR"),
        // A number may be a word.
        ("texts/cards.tsv", "Pioche 2 cartes.", "Pioche deux cartes.", ""),
        ("cards/wardel/bulwark.json", "\"Capacities\": [\"Armor\"]", "¦\"Capacities\": [\"Repulse\"]", "Capacities: the tooltip would explain Repulse, and the card's rules have no Push"),
        // Its text speaks of it.
        ("cards/neutral/touche.json", "[\"PierceArmor\"]", "[\"PierceArmor\", \"Armor\"]", ""),
        ("pictures/summons/moon-owl.xml", "joint=\"138 252\"", "¦joint=\"262 120\"", "The part 'wing' would swing about a point "),
        ("pictures/summons/airmail-pelican.svg", "<path id=\"shadow\"", "<¦path transform=\"translate(0 35)\" id=\"shadow\"", "The feet are 18 above the shadow"));

    /// <summary>
    /// Amounts are compared with those of their own kind: 4000 coins stand out among daily quests
    /// that give 30 to 35, and 1000 for a Silver card is above the 400 of the rarer Gold. Without
    /// MinQuantity the lower end is 1, so encore.json would pay 1 to 45. MinRank 13 leaves the
    /// places 11 and 12 unpaid. One pool gives 2 cards in place of 12, so the pools together come
    /// to 35 of the 45 that a deck has.
    /// </summary>
    [Fact]
    public void In_amounts() => Check(
        ("quests/a-long-night.json", "\"MinQuantity\": 40, \"MaxQuantity\": 40", "¦\"MinQuantity\": 4000, \"MaxQuantity\": 4000", "this is 4000, and for all other daily quests 30 to 35; is there a 0 too many?"),
        ("quests/encore.json", "\"MinQuantity\": 45, ", "", ""),
        ("quests/encore.json", "\"Rewards\": [{", "\"Rewards\": [¦{", "without a MinQuantity chance pays 1 to 45; for always 45 write \"MinQuantity\": 45"),
        ("seasons/every-season.json", "\"MinRank\": 11", "¦\"MinRank\": 13", "nobody is paid for the places 11 to 12"),
        ("decks/DeckConfiguration.json", "\"NormalBuyingPrice\": 100", "¦\"NormalBuyingPrice\": 1000", "this is 1000 for a card of the rarity Silver, and 400 for the rarer Gold"),
        ("decks/CardPoolConfiguration.json", "\"Quantity\": 12", "\"Quantity\": 2", ""),
        ("decks/CardPoolConfiguration.json", "\"Quantity\": 3,", "¦\"Quantity\": 3,", "a deck has 45 cards, and all pools together give 35"),
        // What may be meant so ends no build.
        ("quests/fresh-air.json", "\"Rewards\": [", "\"Rewards\": [{\"$type\": \"com.corvane.zep.data.ZubelRewardItemData\", ¦\"MinQuantity\": 500, \"MaxQuantity\": 500}, ", "this is 500, and for all other quests that are given once 30 to 150; is there a 0 too many?"),
        ("quests/a-hundred-bouquets.json", "\"Count\": 100", "\"Count\": 100, \"Conditions\": [{\"$type\": \"com.corvane.zep.data.UsingGodCondition\", \"God\": 1}]", ""),
        ("quests/a-hundred-bouquets.json", "{\"$type\": \"com.corvane.zep.data.UsingGodCondition\"", "¦{\"$type\": \"com.corvane.zep.data.UsingGodCondition\"", "only fights with Grask count, and the text QUEST_DESC_45 doesn't say so; does this come from another quest?"),
        ("shop/wardrobe.category.json", "\"Price\": 200", "¦\"Price\": 2000", "this is 2000, and for all other "),
        ("seasons/full-house.version.json", "2027", "2072", ""),
        ("seasons/full-house.version.json", "\"RecyclingEndDate\"", "¦\"RecyclingEndDate\"", "this goes on until 2072; is that the year you mean?"));

    /// <summary>
    /// The words of a card are held against its rules. "4 less attack" asks for -4, so the value 4
    /// is told. In wind-up.rules.json the values of both rules are exchanged by one edit, and a
    /// single message, at rule 2, is expected. "When it arrives" needs the moment Arrives, and
    /// "until the end of the turn" an Until. touche.json loses its CostAP, which would make the
    /// card free, so the cost has to be written even where it is 0.
    /// </summary>
    [Fact]
    public void In_what_cards_do_against_their_texts() => Check(
        ("cards/neutral/capling.json", "\"Linked\": {\"Draw\": [3001]}", "\"Linked\": {¦\"Draw\": [3004]}", "Linked.Draw: the tooltip would show the card 3004, and the card's rules don't name it"),
        ("cards/neutral/letterbox.json", "\"Capacities\": [\"Death\"]", "¦\"Capacities\": [\"Appearance\"]", "Capacities: the tooltip would explain Appearance, and no line of the card's rules has the moment Arrives"),
        ("cards/tumbrix/spare-change.json", ",\n  \"View\": {\"cardPlayScript\": \"SpellCoin\"}", "", ""),
        ("cards/tumbrix/spare-change.json", "{", "¦{", "View: nobody would see what the spell throws; write \"View\": {\"cardPlayScript\": \"SpellCoin\"}"),
        ("cards/neutral/touche.json", "  \"CostAP\": 3,\n", "", ""),
        ("cards/neutral/touche.json", "{", "¦{", "CostAP: is missing, so the card costs nothing; write it also where it is 0"),
        ("cards/neutral/custard-pie.json", "\"CastTarget\": 5", "¦\"CastTarget\": 4", "this is AlliedSummon, and the text speaks of rivals; 5 is OpponentSummon"),
        ("cards/neutral/banana-peel.json", "\"AoeType\": 0", "¦\"AoeType\": 1", "this is Glyph, and the text begins with Trap; write \"AoeType\": 0"),
        ("cards/neutral/sock-dragon.rules.json", "{\"$type\": \"com.corvane.zep.data.SideFilterData\", \"Value\": 1}", "¦\"SideFilterData\"", "rule 1: this keeps only the player's own, and the text speaks of rivals; write {\"$type\""),
        ("cards/wardel/close-ranks.rules.json", "\"On\": [\"SideFilterData\", ", "¦\"On\": [", "rule 1: Armor reaches both sides, and the text speaks of the player's own; begin with \"SideFilterData\""),
        ("cards/grask/red-rag.rules.json", "{\"Do\": \"Attack\", \"Value\": 4, \"Until\": \"TurnEnd\"}", "¦{\"Do\": \"Attack\", \"Value\": 4}", "rule 1: the text says \"until the end of the turn\", which would be \"Until\": \"TurnEnd\""),
        ("cards/neutral/moon-owl.rules.json", "\"When\": \"Arrives\"", "¦\"When\": \"TurnStarts\"", "rule 1: the text says \"When it arrives\", which would be \"When\": \"Arrives\""),
        ("cards/neutral/intermission.rules.json", "{\"Do\": \"Draw\", \"Value\": 2}", "¦{\"Do\": \"Draw\"}", "rule 1: the text says \"Draw 2\", which would be Draw with 2"),
        ("cards/tickord/wind-up.rules.json", "\"Value\": 3},\n  {\"Do\": \"Attack\", \"Value\": 2}", "\"Value\": 2},\n  {\"Do\": \"Attack\", ¦\"Value\": 3}", "rule 2: the text says \"2 attack\", which would be Attack with 2"),
        ("cards/solunne/long-shadow.rules.json", "\"Value\": -4", "¦\"Value\": 4", "rule 1: the text says \"4 less attack\", which would be Attack with -4"),
        ("cards/thornel/dandy-lion.rules.json", "\"Value\": {\"$type\": \"com.corvane.zep.data.SpecificSummonCardFilter\", \"CardDataId\": 4050}", "\"Value\": {\"$type\": \"com.corvane.zep.data.SpecificSummonCardFilter\", \"CardDataId\": 4001}", ""),
        ("cards/thornel/dandy-lion.json", "\"Linked\": {", "\"Linked\": {¦", "Linked.Summon: the tooltip would show the card 4050, and the card's rules don't name it"),
        ("cards/yarrin/weathercock.rules.json", ",\n      \"OnSameRowFilterData\"", "", ""),
        ("cards/yarrin/weathercock.rules.json", "\"On\"", "¦\"On\"", "rule 1: the text says \"in its row\", which would be \"OnSameRowFilterData\""),
        ("archives/audio/fight/coin.sound", "volume=\"1.4\"", "¦volume=\"8\"", "This is 2.1 times as loud as a sound can be"),
        ("archives/audio/everywhere/gain.sound", "<Sound volume=\"0.85\">", "¦<Sound volume=\"0\">", "Nobody hears this sound: all of it is silent"));

    /// <summary>
    /// The script of lesson 1 is changed in two steps: bunny now comes in turn 6, and a later line
    /// still plays a card on it in turn 5, which is where the message stands. The key of a trophy's
    /// text gets an underscore too many for its record, so lantern.json is told, with the key that
    /// does exist. Attack 20 is measured against creatures of the same cost or less, which have 3
    /// at most.
    /// </summary>
    [Fact]
    public void In_numbers_families_and_lessons() => Check(
        ("cards/neutral/batnip.json", "\"Attack\": 2", "¦\"Attack\": 20", "Attack is 20, and no other creature that costs 2 or less has more than 3"),
        ("cards/neutral/moon-owl.json", "\"ExtensionId\": 1", "¦\"ExtensionId\": 0", "nobody can get this card: it is in no set, and no other card brings it; write \"ExtensionId\": 1"),
        ("cards/yarrin/bogling.json", "\"Families\": [2", "\"Families\": [¦1", "this is the family of Grask, and the card one of Yarrin; 2 is Yarrin"),
        ("customisations/trophies/lantern.json", "{", "¦{", "the text CUSTOMISATION_TROPHY_DESC301 is missing in content/texts/customisations.tsv; there is CUSTOMISATION_TROPHY_DESC_301"),
        ("texts/customisations.tsv", "CUSTOMISATION_TROPHY_DESC", "CUSTOMISATION_TROPHY_DESC_", ""),
        // A moment that has come behind the line that aims at it; the first fight would stand still.
        ("lessons/1.txt", "turn 4 bunny", "turn 6 bunny", ""),
        ("lessons/1.txt", "you play 3015 on bunny", "¦you play 3015 on bunny", "bunny comes in turn 6 only, and this is turn 5"),
        ("cards/grask/matchling.json", "\"Families\": [1]", "¦\"Families\": [10]", "is one of Grask and not of his family; add 1, Grask"),
        ("seasons/every-season.json", "\"Items\": [{\"$type\": \"com.corvane.zep.data.BoosterRewardItemData, Corvane.ZEP.Data\", \"BoosterId\": 5, \"Quantity\": 3}",
            "¦\"Items\": [{\"$type\": \"com.corvane.zep.data.BoosterRewardItemData, Corvane.ZEP.Data\", \"BoosterId\": 5, \"Quantity\": 1}", "the places from 1 get 1 packets, and those from 2 2"),
        ("lessons/2.txt", "you play 3002 (Batnip)", "¦you play 3012 (Moon Owl)", "the card 3012 costs "));

    /// <summary>
    /// In the first tuple the French and the Spanish name change places around the Russian one, and
    /// a single message, at the French column, tells both. An event with several files plays the
    /// first of them unless it has pick="random". The last message is given just by its beginning,
    /// "event:/", which is enough, since Build compares beginnings.
    /// </summary>
    [Fact]
    public void In_translations_and_loops() => Check(
        ("texts/quests.tsv", "Les connaître tous\tЗнать каждого\tConocerlos a todos", "¦Conocerlos a todos\tЗнать каждого\tLes connaître tous", "QUEST_NAME_9 has the texts of FR and ES in each other's place"),
        ("archives/audio/meadow/ground.sound", "<Sound loops=\"yes\"", "<¦Sound", "event:/music/fight goes round and round, and here the last notes would break off each time; write <Sound loops=\"yes\">"),
        ("archives/audio/fight/Fight.xml", " pick=\"random\" files=\"draw-1", " ¦files=\"draw-1", "Only the first of these would ever be heard; write pick=\"random\""),
        ("archives/audio/menu/Menu.xml", "bus=\"sound_design\"", "¦bus=\"musics\"", "event:/"));

    /// <summary>
    /// Turning one colour of turn-own.svg into that of turn-hurry.svg makes the two pictures the
    /// same, so the file is told as a copy. The areas 100 and 12 are exchanged between a trap and a
    /// creature, and each is told by what others of its kind use. Without Count the quest counts to
    /// 1 while its text says 10, and the message stands at the text.
    /// </summary>
    [Fact]
    public void That_come_with_a_copy_and_are_forgotten() => Check(
        ("archives/ui/menus/frontgameui/turn-own.svg", "#F2B84B", "#FF9A3D", ""),
        ("archives/ui/menus/frontgameui/turn-own.svg", "<svg", "¦<svg", "This is still the picture of turn-hurry.svg"),
        ("texts/cards.tsv", "CARD_NAME_3010\tRunaway Trunk\tMalle en cavale", "¦CARD_NAME_3010\tRunaway Trunk\tBoîte aux lettres", "CARD_NAME_3010 still has the text of CARD_NAME_3007 in FR"),
        ("cards/neutral/banana-peel.json", "\"CastTarget\": 100", "¦\"CastTarget\": 12", "this is EmptyAlliedSpawnCells, and the text doesn't say so; other areas lie on 100, "),
        ("cards/neutral/moon-owl.json", "\"CastTarget\": 12", "¦\"CastTarget\": 100", "this is EmptyAlliedCellsWithNoAOE, and the text doesn't say so; other creatures arrive on 12, "),
        ("news/first-night.xml", "date=\"2026", "¦date=\"2062", "This is published at once, and whoever has read it hears of no other news before 2062-12-20"),
        ("quests/abracadabra.json", ", \"Count\": 10", "", ""),
        ("texts/quests.tsv", "QUEST_DESC_3\t", "QUEST_DESC_3\t¦", "QUEST_DESC_3 says 10, and the quest counts to 1, in every language"));

    /// <summary>
    /// Words that promise a choice have to be matched by a filter. In the first two pairs the
    /// filter is deleted without a message, and the second tuple replaces "On" by itself to carry
    /// the sign: "random" needs RandomSelectionFilterData, and "your other creatures" needs
    /// NotCasterFilterData. In daylight-saving the text says "cost 1 more", and -1 would make cards
    /// cheaper.
    /// </summary>
    [Fact]
    public void In_whom_a_card_chooses() => Check(
        ("cards/solunne/puffmoth.rules.json", ", \"RandomSelectionFilterData\"]", "]", ""),
        ("cards/solunne/puffmoth.rules.json", "\"On\"", "¦\"On\"", "rule 1: the text says \"random\", which would be \"RandomSelectionFilterData\""),
        ("cards/wardel/mother-of-all-bears.rules.json", ", \"NotCasterFilterData\"]", "]", ""),
        ("cards/wardel/mother-of-all-bears.rules.json", "\"On\"", "¦\"On\"", "rule 1: the text says \"your other creatures\", which would be \"NotCasterFilterData\""),
        ("cards/tickord/daylight-saving.rules.json", "\"Value\": 1", "¦\"Value\": -1", "rule 1: the text says \"cost 1 more\", which would be Cost with 1"));

    /// <summary>
    /// A slash in place of a backslash gives /n, which players would read as it stands. The first
    /// tuple puts it into the middle of the English text, and the second sets the sign at that
    /// text's beginning, where messages about a text are told. The sign of web pages for a fixed
    /// space isn't understood either.
    /// </summary>
    [Fact]
    public void In_signs_of_other_systems() => Check(
        ("texts/cards.tsv", "the post still arrives: draw", "the post still arrives:/ndraw", ""),
        ("texts/cards.tsv", "CARD_DESC_3007\t", "CARD_DESC_3007\t¦", "CARD_DESC_3007 shows /n as it stands; there is \\n for a new line"),
        ("texts/cards.tsv", "CARD_DESC_3021\t<b>Trap</b> ", "CARD_DESC_3021\t¦<b>Trap</b>&nbsp;", "CARD_DESC_3021 shows &nbsp; as it stands; there is "));

    /// <summary>
    /// The scene is 27.32 wide about its middle, so it ends at 13.66 on either side: 10.82 can be
    /// seen and 108.2 can't. The sky fits the window at 0 0, so shifting it by 2 leaves part of the
    /// window bare. A missing SceneryTune or audioBankName is noticed because all other places have
    /// one. Level2 of the clockwork, with its own track switched off, does what Level1 does and
    /// looks like a copy.
    /// </summary>
    [Fact]
    public void In_what_a_place_shows() => Check(
        // The lamp's parts aren't told.
        ("archives/environments/meadow/MeadowView.xml", "at=\"10.82 0.79\"", "¦at=\"108.2 0.79\"", "Nobody sees this: it lies outside of the scene, 27.32 by 15.36 about the middle"),
        ("archives/environments/embers/EmbersView.xml", "sprite=\"embers-sky\" at=\"0 0\"", "sprite=\"embers-sky\" ¦at=\"0 2\"", "This is behind all else and leaves part of the window bare"),
        ("archives/environments/lagoon/LagoonView.xml", "<Clip name=\"Level3\"> <Track on=\"level1\" field=\"active\" keys=\"0:yes\"/>", "<¦Clip name=\"Level3\">", "Level3 doesn't say whether level1 is shown, as all other levels do"),
        ("archives/environments/clockwork/ClockworkView.xml", "<Track on=\"level2\" field=\"active\" keys=\"0:yes\"/>", "<Track on=\"level2\" field=\"active\" keys=\"0:no\"/>", ""),
        ("archives/environments/clockwork/ClockworkView.xml", "<Clip name=\"Level2\">", "<¦Clip name=\"Level2\">", "Level2 does the same as Level1; is it still a copy?"),
        ("archives/environments/cellar/CellarView.xml", "    <SceneryTune/>\n", "", ""),
        ("archives/environments/cellar/CellarView.xml", "<Template>", "<¦Template>", "The place has no SceneryTune, which all other places have"),
        ("archives/environments/meadow/Meadow.xml", " audioBankName=\"Meadow\"", "", ""),
        ("archives/environments/meadow/Meadow.xml", "<EnvironmentBackgroundDefinition", "<¦EnvironmentBackgroundDefinition", "audioBankName is missing, which all others have, as "),
        ("archives/ui/menus/newsui/NewsUI_Mobile.xml", "fontSize=\"40\" colour=\"$lilac\"", "¦fontSize=\"4\" colour=\"$lilac\"", "Nobody can read letters of the size 4"),
        ("archives/ui/menus/newsui/NewsUI_Mobile.xml", "<Clip name=\"Open\" seconds=\"0.25\">", "<Clip name=\"Open\" ¦seconds=\"25\">", "The clip goes on for 25 seconds, and nothing moves after 0.25"),
        ("archives/environments/yarrin/Yarrin.xml", "cell=\"yarrin-cell\"", "¦cell=\"yarrin-cell-spawn\"", "cell looks like cellSpawn, so nobody could tell them apart"),
        ("archives/environments/grubble/Grubble.xml", "cell=\"grubble-cell\"", "¦cell=\"skarn-cell\"", "skarn-cell is Skarn's, and Grubble has grubble-cell"));

    /// <summary>
    /// A member that isn't written can be a mistake as much as a wrong one. Without EntryZubelCost
    /// the room is entered for nothing, so the message stands at the brace of the room.
    /// moon-owl.json loses its Capacities, but its rules keep the moment Arrives, which the tooltip
    /// then wouldn't explain. The range 40 to 400 is sound in form and still told, since 400 twice
    /// was meant before the edit. An echo of volume 2 would come back louder each time.
    /// </summary>
    [Fact]
    public void That_are_left_out() => Check(
        ("dungeons/attic.json", "      \"EntryZubelCost\": 30,\n", "", ""),
        ("dungeons/attic.json", "{\n      \"$type\"", "¦{\n      \"$type\"", "without an EntryZubelCost everybody enters for nothing"),
        ("cards/sanguel/red-carpet.json", "\"Capacities\": [\"Glyph\", ", "¦\"Capacities\": [", "Capacities: the tooltip doesn't explain what a Glyph is; add \"Glyph\""),
        ("cards/neutral/moon-owl.json", ",\n  \"Capacities\": [\"Appearance\"]", "", ""),
        ("cards/neutral/moon-owl.json", "{", "¦{", "Capacities: the card's rules have the moment Arrives, and the tooltip doesn't explain it; add \"Appearance\""),
        ("cards/neutral/banana-peel.json", "\"HiddenForOpponent\": true", "¦\"HiddenForOpponent\": false", "the rival would see the trap"),
        ("cards/neutral/letterbox.rules.json", "\"Do\": \"Draw\"", "\"Do\": \"Draw\", ¦\"Value\": 3", "rule 1: the text says \"draw a card\", which would be Draw with 1"),
        ("quests/encore.json", "\"Id\": 23,", "\"Id\": 23, ¦\"Hidden\": true,", "no list shows this quest"),
        ("quests/a-museum-misses-you.json", "\"MinQuantity\": 400", "¦\"MinQuantity\": 40", "chance pays 40 to 400; for always the same write it twice"),
        // The only article with these packets.
        ("shop/wild.category.json", "\"Price\": 120", "¦\"Price\": 1200", "this is 1200, and for all other packets "),
        ("archives/audio/everywhere/gain.sound", "<Sound volume=\"0.85\">", "<Sound ¦volume=\"0.085\">", "Hardly anybody hears this sound"),
        ("archives/audio/fight/bell.sound", "</Sound>", "<Echo seconds=\"0.2\" ¦volume=\"2\"/> </Sound>", "The echo comes back at 2 of its volume"),
        ("texts/quests.tsv", "Play 40 creatures.\tJoue 40 créatures.", "Play 40 creatures.\t¦Play 40 creatures.", "QUEST_DESC_2 is still English in FR"),
        ("texts/main.tsv", "It costs {0}, you have {1}.", "¦It costs costs {0}, you have {1}.", "CARD_COSTS says \"costs costs\" in EN"),
        ("texts/chat.tsv", "UI_CHAT_INVITED_BY_YOU\t", "¦UI_CHAT_INVITED_BY_YU\t", "Nothing asks for the text UI_CHAT_INVITED_BY_YU; did you mean UI_CHAT_INVITED_BY_YOU?"),
        ("texts/shop.tsv", "\nSHOP_ENTRY_NAME_104\tFive Silver Packets", "\n¦SHOP_ENTRY_NAME_104\tFive Silver Packets for all who like silver and surprises", "SHOP_ENTRY_NAME_104 has "),
        ("texts/cards.tsv", "\nCARD_NAME_3010\tRunaway Trunk", "\n¦CARD_NAME_3010\tRunaway Trunk.", "CARD_NAME_3010 ends with a full stop"));

    [Fact]
    public void That_leave_a_screen_without_what_it_needs() => Check(
        ("dungeons/attic.json", " \"dungeonRoomSelectedPrefab\": \"DungeonRoomPage\",", "", ""),
        ("dungeons/attic.json", "\"View\"", "¦\"View\"", "dungeonRoomSelectedPrefab is missing, which all others have, as in dungeons/cellar.json"),
        ("shop/gold.packet.json", "\"openBoosterPrefab\": \"PacketGold\"", "¦\"openBoosterPrefab\": \"PacketSilver\"", "another packet has the openBoosterPrefab PacketSilver already, shop/silver.packet.json"),
        ("events/ring-them-in.json", "  \"Id\": 91,\n", "", ""),
        ("events/ring-them-in.json", "{", "¦{", "a QuestData needs its Id, which no other one has"),
        ("events/longest-nights.json", "\"Month\": 12, \"Day\": 20", "\"Day\": 20", ""),
        ("events/longest-nights.json", "\"StartDate\"", "¦\"StartDate\"", "StartDate: a date needs its Year, Month and Day"),
        ("decks/tickord.json", "  \"Selectable\": true,\n  \"UnlockedDeck\"", "  ¦\"UnlockedDeck\"", "Tickord has no other deck to begin with; write \"Selectable\": true"),
        ("texts/cards.tsv", "\t@damage@ to a rival creature, and a new look.", "\t¦@damage@ damage to a rival creature, and a new look.", "CARD_DESC_3015 says \"damage damage\""),
        ("looks/board/trophy-boot.svg", "viewBox=\"0 0 200 240\"", "¦viewBox=\"0 0 200 2400\"", "The viewBox shows 200 by 2400, and the picture is 200 by 240"));

    /// <summary>
    /// The fault shows by comparison with a text or a neighbour. An article says "once" in its text
    /// and has lost its PurchaseLimit, so it could be bought without end. An event with an EndDate
    /// and no StartDate would have begun already. Without loop the music of the fight stops after
    /// one round. versus.sound gets a tenth of its tempo, from 200 to 20, and so lasts about ten
    /// times as long.
    /// </summary>
    [Fact]
    public void That_a_text_or_a_neighbour_gives_away() => Check(
        ("cards/skarn/needleworker.json", ",\n  \"Linked\": {\"Summon\": [3602]}", "", ""),
        ("cards/skarn/needleworker.json", "{", "¦{", "Linked: players can't see what the card 3602 is, which this one brings; write \"Linked\": {\"Summon\": [3602]}"),
        ("shop/bundles.category.json", "      \"PurchaseLimit\": 1,\n", "", ""),
        ("shop/bundles.category.json", "    {\n", "    ¦{\n", "the article 1221 can be bought again and again, and its text says \"once\""),
        ("events/longest-nights.json", "  \"StartDate\": {\"$type\": \"com.corvane.zep.data.Date, Corvane.ZEP.Data\", \"Year\": 2026, \"Month\": 12, \"Day\": 20},\n", "", ""),
        ("events/longest-nights.json", "\"EndDate\"", "¦\"EndDate\"", "this ends, and without a StartDate it has begun already"),
        ("archives/audio/meadow/Meadow.xml", " loop=\"yes\" fade=\"1.5\"", " fade=\"1.5\"", ""),
        ("archives/audio/meadow/Meadow.xml", "<Event", "<¦Event", "event:/music/fight would end after the first round, and the fight go on without it; write loop=\"yes\""),
        ("archives/audio/everywhere/versus.sound", "tempo=\"200\"", "tempo=\"20\"", ""),
        ("archives/audio/everywhere/versus.sound", "<Sound", "<¦Sound", "This goes on for "));

    /// <summary>
    /// The text is changed first, so that it speaks of creatures. Left as "Play 10 spells." it
    /// would disagree with the new trigger, which is told elsewhere as a mistake of its own. What
    /// has to be told here is that players can't have a creature of the family 21, even though the
    /// file holds nothing else that is wrong in form.
    /// </summary>
    [Fact]
    public void That_a_doubt_would_hide() => Check(
        ("texts/quests.tsv", "Play 10 spells.", "Play 10 bats.", ""),
        ("quests/abracadabra.json", "PlaySpellQuestTrigger, Corvane.ZEP.Data\",", "PlaySummoningQuestTrigger\", ¦\"Family\": 21, \"ActionPointFilter\": {\"MinInclusive\": 0, \"MaxInclusive\": 99},", "players can't have a creature of the family 21"));

    /// <summary>
    /// Cause and effect lie in different files. The pantry's deck gets a new name in the table and
    /// in its own record, so these two agree, but the source of the server asks for the old one,
    /// and the message names that source. The look corall goes into the names of three pictures and
    /// is told once, at the attribute. The width 600 is compared with the pictures in the same
    /// folder, and the viewBox that no longer fits isn't told as well.
    /// </summary>
    [Fact]
    public void That_show_at_another_place_than_their_own() => Check(
        ("cards/neutral/custard-pie.json", "\"CastTarget\": 5", "¦\"CastTarget\": 12", "CastTarget is 12, a cell, to which DamageData does nothing; ./dev tables targets has the others"),
        ("texts/decks.tsv", "DECK_NAME_PANTRY\t", "DECK_NAME_LARDER\t", ""),
        ("decks/pantry.json", "\"Name\": \"DECK_NAME_PANTRY\"", "¦\"Name\": \"DECK_NAME_LARDER\"", "src/LocalServer/Services/DungeonRoom.cs asks for the deck DECK_NAME_PANTRY, with which Gorrim fights in room 2, and no deck has this Name; give it to this one"),
        ("archives/ui/menus/newsui/NewsUI_Mobile.xml", "name=\"nextButton\"", "¦name=\"nextButon\"", "NewsWindow needs nextButton (Button), and this is called nextButon; did you mean nextButton?"),
        // Three pictures are named after it.
        ("archives/ui/menus/dungeon/DungeonDoors.xml", "<RoundButton name=\"nextButton\"", "<RoundButton ¦look=\"corall\" name=\"nextButton\"", "There is no Sprite 'round-corall-normal'; did you mean round-coral-normal?"),
        // Nor that their viewBox is another one.
        ("pictures/cards/capling.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"480\"", "¦<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"600\"", "The picture is 600 by 380, and those of this folder are 480 by 380"),
        ("pictures/summons/capling.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"400\"", "¦<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"600\"", "The picture is 600 by 400, and those of this folder are 400 by 400"),
        ("archives/audio/lagoon/Lagoon.xml", "loop=\"yes\" fade=\"2\"", "¦loop=\"no\" fade=\"2\"", "event:/air/fight would end after the first round"),
        ("archives/environments/pond/Pond.xml", "", "<¦EnvironmentBackgroundDefinition backgroundView=\"MeadowView\"/>", "No fight is held in this place: src/LocalServer/Fights/Scenery.cs"));

    /// <summary>Each of them once ended the build with an exception, or never, or the game that was built.</summary>
    [Fact]
    public void That_nobody_thought_of() => Check(
        ("pictures/rigs/puppet.xml", "<Sound frame=\"13\" event=\"event:/fight/voice\"/>", "<¦Sound frame=\"13\"/>", "A Sound says in which frame it is heard"),
        ("looks/puppets/mossback/mossback.xml", "frames=\"", "¦frames=\"2000000", "A symbol has 1 to 100000 frames"),
        ("looks/icons/icons.txt", "bell Notifications", "¦bell 99999999", "'bell 99999999' is not our icon's name"),
        ("lessons/words.tsv", "1/Beginning/2 Grask", "¦99999999999/Beginning/2 Grask", "99999999999/Beginning/2 Grask doesn't tell lesson"),
        ("cards/solunne/eclipse.json", "\"View\": {", "¦\"View\": {\"a b\": 1, ", "View: 'a b' is no name"),
        ("builtin/i18n/SupportedLanguageList.xml", "culture=\"fr-FR\"", "¦culture=\"fr FR\"", "'fr FR' is no culture"),
        ("looks/effects/Seam.glsl", "", "¦{", "There are "));

    [Fact]
    public void In_a_name_that_a_record_gives()
    {
        // One letter is missing here, where the other test exchanges the words. The wanted name
        // comes from boot.json's own name, so either file could be the wrong one; the message
        // therefore stands in the record and says what to rename if trophy-bot is meant.
        File.Move(Path.Combine(m_root, "content/looks/board/trophy-boot.svg"), Path.Combine(m_root, "content/looks/board/trophy-bot.svg"));
        Check(("customisations/trophies/boot.json", "{", "¦{", "There is no Sprite 'trophy-boot'; the name comes from this file's, so if trophy-bot is meant, rename that"));
    }

    /// <summary>Events come back, the weeks of a version are meant to end, and news grow old.</summary>
    [Fact]
    public void Are_not_what_the_years_bring()
    {
        var log = new StringWriter();
        // The content is unchanged and the day is more than four and a half years later, so a
        // message could come from nothing but dates that have passed.
        new ContentBuild(Path.Combine(m_root, "content"), Path.Combine(m_root, "built"), log) { Today = s_day.AddMonths(55) }.Run();
        // The pattern has to match the whole log, so even one message before the summary fails the
        // test.
        Assert.Matches(@"^Built \d+ of \d+ archives in [\d.]+ s\.\s*$", log.ToString());
    }

    /// <summary>The game opens these by their names, and would go without what is in them.</summary>
    [Fact]
    public void In_the_names_of_folders()
    {
        (string From, string To, string Told)[] moved =
        [
            ("ui/menus/mainmenuui", "ui/menus/mainmenu", "ui/menus/mainmenu/MainMenuUI_Mobile.xml(1,1): The game looks for the screen MainMenuUI in content/archives/ui/menus/mainmenuui"),
            ("ui/menus/optionui", "ui/menus/options", "ui/menus/options/OptionUI.xml(1,1): The game looks for the screen OptionUI in "),
            // Told once, not for each screen.
            ("ui/menus/shop", "ui/menus/shop/all", "ui/menus/shop/all/Shop_ShopUI.xml(1,1): The game looks for the screen Shop_ShopUI in "),
            ("aoes/prism", "aoes/prisms", "aoes/prism(1,1): The game opens this folder by its name, and no file lies right in it"),
            ("dungeons/attic", "dungeons/loft", "dungeons/attic(1,1): "), ("offerings/rewards", "offerings/gifts", "offerings/rewards(1,1): "), ("ui/quests", "ui/quests/all", "ui/quests(1,1): "),
        ];
        // All folders are moved before the one build, so the messages must not disturb one
        // another.
        foreach (var (from, to, _) in moved)
        {
            // Moved by way of a folder aside, since a folder can't be moved into itself:
            // ui/menus/shop goes to ui/menus/shop/all, whose parent is made again after the old
            // folder has gone.
            string aside = Path.Combine(m_root, "aside"), path = Path.Combine(m_root, "content/archives", to);
            Directory.Move(Path.Combine(m_root, "content/archives", from), aside);
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            Directory.Move(aside, path);
        }
        Build([.. moved.Select(static m => $"content/archives/{m.Told}")]);
    }

    /// <param name="mistakes">In each file, what is sound, what somebody made of it with a ¦ where that is told, and what is told.</param>
    private void Check(params (string File, string Sound, string Broken, string Told)[] mistakes)
    {
        var expected = new List<string>();
        // Each tuple works on the text that earlier ones have left, so it may quote what they
        // wrote, and its line number includes the lines they added. It doesn't know of later ones:
        // an edit that adds or removes lines above a sign has to stand before the tuple with that
        // sign.
        foreach (var (file, sound, broken, told) in mistakes)
        {
            // A file that doesn't exist counts as empty. With an empty Sound, which is found at 0,
            // the tuple then makes a new file; in an existing one it puts Broken at the very
            // start.
            string path = Path.Combine(m_root, "content", file), text = File.Exists(path) ? File.ReadAllText(path) : "";
            // Takes the first match, so Sound has to be long enough to meet the right place. The
            // check below fails if somebody has changed the content meanwhile.
            int at = text.IndexOf(sound, StringComparison.Ordinal);
            Assert.True(at >= 0, $"{file} has no {sound}");
            text = text[..at] + broken + text[(at + sound.Length)..];
            // An empty Told means that this edit either prepares the next or has to pass in
            // silence. Nothing is expected for it, so Build would show any message that it causes.
            if (told.Length > 0)
            {
                // Broken has to hold the sign if there is a message, and the content itself
                // mustn't. The line is one more than the breaks before it, the column its distance
                // from the last break. With "{¦" at the start of a file the sign is at 1 and
                // LastIndexOf gives -1, so the place is (1,2).
                at = text.IndexOf('¦');
                expected.Add($"content/{file}({text[..at].Count(static c => c == '\n') + 1},{at - text.LastIndexOf('\n', at)}): {told}");
            }
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            // The builder must not see the sign, so it goes before the file is written.
            File.WriteAllText(path, text.Replace("¦", ""));
        }
        Build(expected);
    }

    private void Build(List<string> expected)
    {
        var log = new StringWriter();
        // The same day as for all tests that go through here, so that what depends on dates
        // doesn't change with the calendar.
        bool isBuilt = new ContentBuild(Path.Combine(m_root, "content"), Path.Combine(m_root, "built"), log) { Today = s_day }.Run();
        // The last line is the summary and is dropped. Of the rest, the messages are those where
        // "): " closes a place, as in name(3,5): text.
        string[] lines = [.. log.ToString().Split('\n', StringSplitOptions.RemoveEmptyEntries)[..^1].Where(static l => l.Contains("): ", StringComparison.Ordinal))];
        // On the left is what was expected and not told, on the right what was told and not
        // expected. Both are empty if all is well, and a failure shows them side by side. An
        // expected message is the beginning of a line, since the builder may go on, with a hint or
        // a list.
        Assert.Equal(string.Join('\n', expected.Where(e => !lines.Any(l => l.StartsWith(e, StringComparison.Ordinal)))), string.Join('\n', lines.Where(l => !expected.Exists(e => l.StartsWith(e, StringComparison.Ordinal)))));
        // Catches what the comparison above lets pass: a message that is told twice, or one line
        // that answers two expected ones.
        Assert.Equal(expected.Count, lines.Length);
        // Doubts alone stop nothing.
        Assert.Equal(isBuilt, lines.All(static l => l.Contains("(a doubt: ", StringComparison.Ordinal)));
    }

    private void Copy(string from, string to)
    {
        // A source folder that doesn't exist is passed over, as when nothing was built before.
        // File.Copy doesn't overwrite, so a target may be filled once.
        foreach (string file in Directory.Exists(from) ? Directory.EnumerateFiles(from, "*", SearchOption.AllDirectories) : [])
        {
            string copy = Path.Combine(m_root, to, Path.GetRelativePath(from, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
    }

    /// <summary>
    /// The compiler fills in the parameter with the path of the calling source file, so it is
    /// called without an argument.
    /// </summary>
    private static string Here([CallerFilePath] string file = "") => file;
}
