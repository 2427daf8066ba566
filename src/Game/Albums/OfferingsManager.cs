/*
 * Holds the offerings and sheets that Initialize builds from the assets, together with the
 * player's status for each. SetOfferingsOwned then lays down the whole inventory, and SetState and
 * SetSheetState change it piece by piece and raise the events. SetState also keeps the list of new
 * offerings in step and takes sheets back when a piece is lost. Initialize must come first, since
 * ids that it hasn't registered are logged and skipped.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Albums;

/// <summary>The album: what there is, where it comes from, and what the player has of it, as the server tells.</summary>
public sealed class OfferingsManager : PlayerData
{
    private readonly OrderedDictionary<OfferingId, Offering> m_offerings = [];
    private readonly OrderedDictionary<OfferingSheetId, OfferingsSheet> m_offeringsSheets = [];

    // In the order in which they came.
    private readonly List<Offering> m_lastNewlyOwnedVisible = [];
    /// <summary>
    /// Built at the first request from the sheets' rewards; Initialize drops it, because it would
    /// still name the old sheets.
    /// </summary>
    private Dictionary<TradingCardId, OfferingSheetId>? m_unlockedCardsPerSheet;

    public event Action<OfferingId, OfferingStatus>? OnOfferingStateChanged;

    /// <summary>All that the player owns is known.</summary>
    public event Action? OnOfferingsLoaded;

    public event Action<OfferingSheetId, OfferingSheetState>? OnOfferingSheetStateChanged;

    /// <summary>Those that the player hasn't looked at yet.</summary>
    public int NewlyOwnedCount => m_lastNewlyOwnedVisible.Count;

    public Offering? LastNewlyOwned => m_lastNewlyOwnedVisible.LastOrDefault();

    /// <summary>Where the album was open last.</summary>
    public (OfferingType Type, int Page) LastOfferingPage { get; private set; } = (OfferingType.Quest, 0);

    /// <summary>The cards that come with a full page.</summary>
    public IReadOnlyDictionary<TradingCardId, OfferingSheetId> UnlockedCardsPerSheet => m_unlockedCardsPerSheet ??= FindUnlockedCards();

    /// <summary>Cards are in the collection, not in the album.</summary>
    public static bool IsVisibleType(OfferingType type) => type != OfferingType.Card;

    /// <summary>False, with a line in the log, when a record can't be read.</summary>
    public bool Initialize(IEnumerable<OfferingAsset> offerings, IEnumerable<OfferingsSheetAsset> sheets, EvolutiveCardDictionary cards, QuestDictionnary quests)
    {
        m_offerings.Clear();
        m_offeringsSheets.Clear();
        m_unlockedCardsPerSheet = null;
        // Both dictionaries are empty by now, so this only clears the list of new offerings, which
        // would otherwise keep objects of the old album, and the last page.
        Forget();
        var levels = FindLevels(cards);
        foreach (var asset in offerings)
        {
            asset.LoadData();
            // A failure returns at once and leaves the album partly filled, so after false it must
            // not be used as if complete.
            if (asset.Data == null)
                return Fail($"[Initialization] Failed to load offering data for offering named '{asset.Name}'.");
            // An offering without an origin is left out and loading goes on. Add throws on a
            // duplicate id, whereas a duplicate sheet below replaces the earlier one.
            if (GetOrigin(asset, levels, quests) is { } origin)
                m_offerings.Add(asset.Id, new(asset, origin));
        }
        foreach (var asset in sheets)
        {
            asset.LoadData();
            if (asset.Data == null)
                return Fail($"[Initialization] Failed to load offering sheet data for offering sheet named '{asset.Name}'.");
            // The sheet finds its offerings through Get, which is why they are registered first.
            m_offeringsSheets[asset.Id] = new(asset, Get);
        }
        foreach (var type in Enum.GetValues<OfferingType>())
        {
            int index = 0;
            // The argument isn't evaluated for an empty place, so numbers have no gaps: with A,
            // nothing, B, A gets 1 and B gets 2. The count starts again for each type and runs on
            // across its pages.
            foreach (var offering in GetAllSorted(type))
                offering?.SetIndex(++index);
        }
        return true;

        static bool Fail(string why)
        {
            EngineLog.Error(why);
            return false;
        }
    }

    public Offering? Get(OfferingId id) => m_offerings.GetValueOrDefault(id);

    /// <summary>The pages of a kind, in their order.</summary>
    public List<OfferingsSheet> GetSheets(OfferingType type) => [.. m_offeringsSheets.Values.Where(s => s.OfferingType == type).OrderBy(s => s.DisplayOrder)];

    /// <summary>Page by page, empty places included.</summary>
    public IEnumerable<Offering?> GetAllSorted(OfferingType type) => GetSheets(type).SelectMany(s => s.Offerings);

    /// <summary>
    /// Goes through the pages, so a new offering that lies on no sheet isn't counted here, though
    /// NewlyOwnedCount includes it.
    /// </summary>
    public int CountNewlyOwnedOfType(OfferingType type) => GetAllSorted(type).Count(o => o?.Status == OfferingStatus.NewlyOwned);

    /// <summary>
    /// An unknown id reads as Running and isn't logged.
    /// </summary>
    public OfferingSheetState GetSheetState(OfferingSheetId id) => m_offeringsSheets.GetValueOrDefault(id)?.Status ?? OfferingSheetState.Running;

    public AbstractRewardItemData GetRewardForSheet(OfferingSheetId id) => m_offeringsSheets.GetValueOrDefault(id)?.CompletionReward ?? new NullRewardItemData();

    public void SetLastOfferingPage(OfferingType type, int page) => LastOfferingPage = (type, page);

    /// <summary>The player has seen it: the mark goes at once, and the server hears of it.</summary>
    public void RevealOffering(OfferingId id)
    {
        // The command below is sent even if this changes nothing, as with an offering already
        // Owned. Without a frame only the local status changes.
        SetState(id, OfferingStatus.Owned);
        ZepMain.OfferingsFrame?.RevealOffering(id);
    }

    public void SetState(OfferingId id, OfferingStatus status) => SetState(id, status, dispatch: true);

    public void SetState(OfferingId id, OfferingStatus status, bool dispatch)
    {
        if (Get(id) is not { } offering)
        {
            EngineLog.Error($"Could not find offering {id}");
            return;
        }
        // A repeated status raises no event, and an offering that is already new keeps its place
        // in the list.
        if (offering.Status == status)
            return;
        offering.Status = status;
        // Removing before adding keeps the list to the visible offerings whose status is
        // NewlyOwned, each of them once.
        m_lastNewlyOwnedVisible.Remove(offering);
        if (status == OfferingStatus.NewlyOwned && IsVisibleType(offering.Type))
            m_lastNewlyOwnedVisible.Add(offering);
        if (dispatch)
            OnOfferingStateChanged?.Invoke(id, status);
        // A reward that still waits goes with the pieces. The server forgets it without a word.
        if (status == OfferingStatus.Locked)
            SetSheetState(OfferingSheetState.Running, [.. m_offeringsSheets.Values.Where(s => s.Status == OfferingSheetState.Done && s.Offerings.Contains(offering)).Select(static s => s.Id)]);
    }

    /// <summary>
    /// Unlike SetState this doesn't compare with the old state, so setting the same one again
    /// raises the event again. An unknown id is logged and the rest still go through.
    /// </summary>
    public void SetSheetState(OfferingSheetState state, IEnumerable<OfferingSheetId> sheets)
    {
        foreach (var id in sheets)
        {
            if (m_offeringsSheets.TryGetValue(id, out var sheet))
            {
                sheet.Status = state;
                OnOfferingSheetStateChanged?.Invoke(id, state);
            }
            else
                EngineLog.Error($"Could not find offering sheet {id}");
        }
    }

    /// <summary>Begins the album anew with what the player owns.</summary>
    public void SetOfferingsOwned(IEnumerable<OfferingId> owned, IEnumerable<OfferingId> newlyOwned)
    {
        // Locks everything first, so whatever neither list names ends up Locked. Sheets fall back
        // to Running too, so their states have to be set after this call.
        Forget();
        foreach (var id in owned)
            SetState(id, OfferingStatus.Owned, dispatch: false);
        // Runs second, so an id in both lists ends up NewlyOwned. Single events are held back, and
        // listeners hear OnOfferingsLoaded once, when all is in place.
        foreach (var id in newlyOwned)
            SetState(id, OfferingStatus.NewlyOwned, dispatch: false);
        OnOfferingsLoaded?.Invoke();
    }

    protected override void Forget()
    {
        m_lastNewlyOwnedVisible.Clear();
        LastOfferingPage = (OfferingType.Quest, 0);
        // Sets the status directly, past SetState, so no event of the album is raised.
        foreach (var offering in m_offerings.Values)
            offering.Status = OfferingStatus.Locked;
        foreach (var sheet in m_offeringsSheets.Values)
            sheet.Status = OfferingSheetState.Running;
    }

    private static Dictionary<OfferingId, OfferingOrigin> FindLevels(EvolutiveCardDictionary cards)
    {
        var found = new Dictionary<OfferingId, OfferingOrigin>();
        // The cards' data must be loaded before Initialize, since a card without it would throw
        // here.
        foreach (var card in cards.GetEvolutiveCards().Select(c => c.Data!))
        {
            foreach (var level in card.Levels)
            {
                // The last mention wins: an offering listed first at level 2 and then at level 5
                // gets level 5 as its origin.
                foreach (var offering in level.Offerings)
                    found[offering] = new OfferingOriginEvolutiveCard(card, level.Level);
            }
        }
        return found;
    }

    /// <summary>
    /// Quest offerings are looked up among the quests, all others among the card levels. Null makes
    /// Initialize leave the offering out.
    /// </summary>
    private static OfferingOrigin? GetOrigin(OfferingAsset asset, Dictionary<OfferingId, OfferingOrigin> levels, QuestDictionnary quests)
    {
        if (asset.GetOfferingType() == OfferingType.Quest)
        {
            if (quests.GetQuestDataForOffering(asset.Id) is var quest && quest != null)
                return new OfferingOriginQuest(quest);
            EngineLog.Warning($"[OfferingsManager] No existing quest with offering reward for offering #{asset.Id}.");
            return null;
        }
        var origin = levels.GetValueOrDefault(asset.Id);
        if (origin == null)
            EngineLog.Error($"[OfferingsManager] Could not find origin of offering named '{asset.Name}'.");
        return origin;
    }

    private Dictionary<TradingCardId, OfferingSheetId> FindUnlockedCards()
    {
        var cards = new Dictionary<TradingCardId, OfferingSheetId>();
        foreach (var sheet in m_offeringsSheets.Values)
        {
            // Rewards of another kind count as an empty list. A card that two sheets give is
            // assigned to the later one.
            foreach (var card in (sheet.CompletionReward as CardListRewardItemData)?.TradingCardIds ?? [])
                cards[card] = sheet.Id;
        }
        return cards;
    }
}
