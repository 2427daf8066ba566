using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.Checks;

/// <summary>
/// Proves a card set whole: every reference resolves, every deck is valid, every text and picture is there, every rule can be read.
/// </summary>
public sealed class CardSetCheck
{
    private const string NEEDED = "the game doesn't start without one";

    // Trading cards that the client asks for by number: the reserves of action points and of seeds.
    private static readonly TradingCardId[] s_namedTradingCards = [555, 1187];

    // Prisms, and the spells that two of them give.
    private static readonly CardDataId[] s_namedCards = [45, 190, 589, 876, 1565, 1648];

    // Neither client nor server has a rule for these.
    private static readonly CastTarget[] s_emptyTargets = [(CastTarget)73, (CastTarget)111];

    private readonly GameRecords m_records;
    private readonly CardCatalogue m_cards;
    private readonly List<string> m_problems;

    private CardSetCheck(GameRecords records, List<string> problems)
    {
        m_records = records;
        m_cards = new(records);
        m_problems = problems;
    }

    /// <summary>Reads and checks; gives a line for each problem, none when all is well.</summary>
    /// <param name="folder">Holds <c>cards/</c>, <c>tradingCards/</c> and so on.</param>
    /// <param name="rules">Holds the rules files; null to leave them out.</param>
    /// <param name="hasText">Whether a text exists in every language; null to leave texts out.</param>
    /// <param name="hasPicture">Whether a printing has an illustration; null to leave pictures out.</param>
    public static List<string> Run(string folder, string? rules = null, Func<string, bool>? hasText = null, Func<TradingCardId, bool>? hasPicture = null)
    {
        var problems = new List<string>();
        var records = GameRecords.Read(folder, problems);
        problems.AddRange(Run(records, hasText, hasPicture));
        if (rules != null)
            new CardSetCheck(records, problems).CheckRules(rules);
        return problems;
    }

    /// <summary>Checks a set that its authors keep; each line begins with the file as they know it.</summary>
    public static List<string> Run(CardSet set, Func<string, bool>? hasText = null, Func<TradingCardId, bool>? hasPicture = null)
    {
        var check = new CardSetCheck(set.Records, Run(set.Records, hasText, hasPicture));
        foreach (var (card, rules) in set.Rules)
            check.CheckRules($"cards/{card}.json", set.Records.Cards.GetValueOrDefault(card), rules);
        return check.m_problems.ConvertAll(p => p.Split('>', 2) is [var file, var problem] && set.SourceOf(file) is { } source ? $"{source}>{problem}" : p);
    }

    public static List<string> Run(GameRecords records, Func<string, bool>? hasText = null, Func<TradingCardId, bool>? hasPicture = null)
    {
        var check = new CardSetCheck(records, RecordReferences.FindProblems(records));
        check.CheckCards();
        check.CheckDecks();
        check.CheckCustomisations();
        check.CheckEvolutiveCards();
        check.CheckOfferings();
        if (hasText != null)
            check.m_problems.AddRange(TextKeys.Of(records).Where(t => !hasText(t.Key)).Select(t => $"{t.File}> the text {t.Key} is missing"));
        if (hasPicture != null)
            check.m_problems.AddRange(records.TradingCards.Keys.Where(c => !hasPicture(c)).Select(c => $"tradingCards/{c}.json> the card has no illustration"));
        return check.m_problems;
    }

    private void Report(bool fault, string file, string problem)
    {
        if (fault)
            m_problems.Add($"{file}> {problem}");
    }

    private void CheckCards()
    {
        var printings = m_records.TradingCards.Values.ToLookup(c => c.DataId);
        foreach (var card in m_records.Cards.Values)
        {
            string file = $"cards/{card.Id}.json";
            Report(printings[card.Id].Count(c => c.IsMain) != 1, file, "needs one main trading card");
            Report(printings[card.Id].Count(c => c.IsFoil) > 1, file, "has several foil trading cards");
            Report(card is SummonCardData or SpellCardData or AoeCardData && card.CastTarget == 0, file, "has no target; cards without one name the own god");
            Report(card.SecondaryTarget.Append(card.CastTarget).Any(s_emptyTargets.Contains), file, "has a target that no rule explains");
            Report(card.SecondaryTarget.Count > 1 || card.TargetsToHighlightOnCast.Count > 1, file, "has a list of targets with more than one");
            Report(!m_records.DeckConfiguration.CardPrices.Exists(p => p.Rarity == card.Rarity), file, $"has no price: there is none for {card.Rarity}");
        }
        foreach (var id in s_namedCards.Where(id => m_cards.GetCardData(id) == null))
            Report(true, $"cards/{id}.json", "is missing; the game needs it");
        foreach (var id in s_namedTradingCards.Where(id => m_cards.GetTradingCard(id) == null))
            Report(true, $"tradingCards/{id}.json", "is missing; the game needs it");
        Report(m_records.Gods.Count == 0, "gods", NEEDED);
        Report(m_records.ShopCategories.Count == 0, "shopCategories", NEEDED);
        Report(m_records.Dungeons.Count == 0, "dungeons", NEEDED);
        var relics = m_records.Cards.Values.OfType<OvrinCardData>().Select(c => c.OvrinType).ToHashSet();
        foreach (var type in Enum.GetValues<OvrinType>().Where(t => !relics.Contains(t)))
            Report(true, "cards", $"there is no relic card of the type {type}");
    }

    private void CheckDecks()
    {
        foreach (var preset in m_records.DeckPresets.Values)
        {
            string file = $"deckPresets/{preset.Id}.json";
            var deck = Deck.Preset(m_cards, preset.Id, preset.God, preset.Name, []);
            Report(preset.God == God.None, file, "has no god");
            foreach (var card in preset.TradingCardIds)
            {
                var verdict = DeckValidator.CanAddCard(card, deck);
                Report(verdict is not CardValidity.Valid and not CardValidity.DeckFull, file, $"the card {card} may not go in: {verdict}");
                if (verdict != CardValidity.CardUnknown)
                    deck.addCard(card);
            }
            var size = DeckValidator.IsDeckValid(deck);
            Report(size != DeckValidity.Valid, file, $"holds {deck.CardGuids.Count} cards: {size}");
        }
        foreach (var god in PlayableGods())
        {
            Report(!m_records.DeckPresets.Values.Any(d => d.God == god && d.Selectable), $"gods/{god}.json", "has no preset deck to choose");
            Report(!m_records.CardBacks.Values.Any(b => b.ForGod == god), $"gods/{god}.json", "has no card back");
        }
    }

    private void CheckCustomisations()
    {
        var defaults = new DefaultCustos(m_records.Customisations.Values);
        foreach (var god in PlayableGods())
        {
            var slots = CustomisationSlots.AllSlotsDico(_ => CustomisationSlots.NO_CUSTO);
            foreach (var (slot, custo) in defaults.GetCustos(god))
                slots[slot] = custo;
            var verdict = CustomisationSlots.CheckSlotsValidity(slots, id => id != CustomisationSlots.NO_CUSTO);
            Report(verdict != SlotsValidity.Valid, $"gods/{god}.json", $"the default customisations don't do: {verdict}");
        }
    }

    private void CheckEvolutiveCards()
    {
        Report(m_records.EvolutiveCards.Count == 0, "evolutiveCards", NEEDED);
        Report(m_records.CardVariants.Count == 0, "cardVariants", NEEDED);
        foreach (var card in m_records.EvolutiveCards.Values)
        {
            string file = $"evolutiveCards/{card.Id}.json";
            Report(card.Levels.Count != EvolutiveCards.EvolutiveCardsHelper.NUM_LEVELS, file, $"has {card.Levels.Count} levels");
            var levels = card.Levels.Select(l => l.RelatedCardId).Distinct().ToList();
            Report(levels.Select(m_cards.GetCardVariant).Distinct().Count() != 1 || m_cards.GetCardVariant(levels[0]) == null, file, "its cards need a variant that lists them all");
        }
    }

    /// <summary>The album shows where each offering comes from, and its rewards as one amount.</summary>
    private void CheckOfferings()
    {
        var levels = m_records.EvolutiveCards.Values.SelectMany(c => c.Levels).SelectMany(l => l.Offerings).ToHashSet();
        var quests = m_records.Quests.Values.SelectMany(q => q.Rewards).OfType<OfferingRewardItemData>().Select(r => r.OfferingId).ToHashSet();
        foreach (var offering in m_records.Offerings.Values)
        {
            string file = $"offerings/{offering.Id}.json";
            bool ofQuest = offering.Details is QuestOfferingDetailsData;
            Report(!(ofQuest ? quests : levels).Contains(offering.Id), file, ofQuest ? "no quest gives it" : "no level of an evolutive card gives it");
            Report(offering.Details is AbstractRewardOfferingDetailsData { Reward: var reward } && !HasOneAmount(reward), file, "its reward needs a fixed amount");
        }
        foreach (var sheet in m_records.OfferingSheets.Values)
            Report(!HasOneAmount(sheet.CompletionReward), $"offeringSheets/{sheet.Id}.json", "its reward needs a fixed amount");
    }

    private static bool HasOneAmount(AbstractRewardItemData reward) => reward switch
    {
        ZubelRewardItemData z => z.MinQuantity == z.MaxQuantity,
        WheelTokenRewardItemData w => w.MinQuantity == w.MaxQuantity,
        EvolutiveCardXpBonusRewardItemData x => x.OverallBonusPercent >= 1 || x.CardPlayedFixedBonus >= 1 || x.OvrinDestroyedFixedBonus >= 1,
        _ => true,
    };

    private void CheckRules(string folder)
    {
        foreach (string path in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            string file = "rules/" + Path.GetRelativePath(folder, path).Replace('\\', '/');
            try
            {
                var card = uint.TryParse(Path.GetFileNameWithoutExtension(path), out uint id) ? m_cards.GetCardData((CardDataId)id) : null;
                Report(card == null, file, "is named like no card");
                CheckRules(file, card, CardRuleReader.Read(File.ReadAllBytes(path)));
            }
            catch (RecordException e)
            {
                m_problems.Add($"{file}> {e.Message}");
            }
        }
    }

    private void CheckRules(string file, CardData? card, IEnumerable<CardRule> rules)
    {
        foreach (var (rule, index) in rules.Select((r, i) => (r, i)))
        {
            Report(rule.Value is EffectReference { N: var n } && (n < 1 || n > card?.Effects.Count), file, $"rule {index + 1}: the card has no such effect");
            Report(rule.Do is RuleEffect.Cost or RuleEffect.CardDamage && rule.On.OfType<CardsFilter>().Any(IsServersAlone), file,
                $"rule {index + 1}: the client can't apply one of its filters to cards in the hand");
            foreach (var value in rule.If.Concat(rule.On).Append(rule.Value).OfType<object>().Where(v => v is not EffectReference))
                m_problems.AddRange(RecordReferences.FindProblems(m_records, file, value));
        }
    }

    private static bool IsServersAlone(CardsFilter filter)
        => filter is CardGodFilter or CardsCostFilter or ExtensionCardsFilter or FoilCardFilter || (filter is NegateCardsFilter { Filter: { } inner } && IsServersAlone(inner));

    private IEnumerable<God> PlayableGods() => m_records.Gods.Where(g => g.Value.Availability == GodAvailability.AllUsers).Select(g => g.Key);
}
