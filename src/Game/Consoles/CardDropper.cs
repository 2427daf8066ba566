/*
 * Draws a console window in which a superuser searches the playable cards by name and by
 * description and clicks one to receive it. A click goes from Display to SendMessageDrawCard,
 * which writes to the game service during a fight and to the player service otherwise. The results
 * are cached: UpdateSearch drops them when the text has changed, and the properties filter again
 * when next read, so it has to run before the lists are drawn. The search and the last cards are
 * kept in Prefs.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Games.GamesPlayingPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Corvane.ZEP.Consoles;

/// <summary>Brings any card into a hand of the running fight, or into the collection while there is none.</summary>
public sealed partial class CardDropper : SuperUserWindow
{
    private const string SEARCH = "CardDropperSearch", LAST_CARDS = "CardDropperLastCards", SEARCH_FIELD = "SearchField";
    private const int LIMIT = 25, LAST = 10, LONGEST_SEARCH = 25;

    // In canvas units: the box, its head, and a line of a list.
    private const float EDGE = 24, WIDTH = 820, HEAD = 124, LINE = 44, GAP = 16;

    /// <summary>
    /// The newest stands at the end. Only cards clicked in the search results are added.
    /// </summary>
    private readonly List<TradingCardAsset> m_lastCards = [];
    private string m_search = "";
    /// <summary>
    /// The search in lower case to which the cached results belong. It is null at first, so that
    /// the first drawing always counts as a change.
    /// </summary>
    private string? m_lastSearch;
    private bool m_enabled, m_initLastCards;
    private float m_scroll, m_height;
    private List<TradingCardAsset>? m_allCards, m_allCardsByName, m_allCardsByDescription;

    /// <summary>The card that was clicked last.</summary>
    public static TradingCardAsset? Picked { get; private set; }

    public override bool Activated
    {
        get => m_enabled;
        set => SceneObject.Active = m_enabled = value;
    }

    /// <summary>All that can be played.</summary>
    private List<TradingCardAsset> AllCards
        => m_allCards ??= [.. GameSingleton.Instance.TradingCardDictionary.Where(static c => c.CardDataAsset.IsSpellOrSummonOrAoe)];

    /// <summary>
    /// Finds a card by its displayed name or by the name of its asset, in upper or lower case.
    /// </summary>
    private List<TradingCardAsset> AllCardsByName => m_allCardsByName ??= AllCards
        .FindAll(c => i18n.DisplayedName(c.CardDataAsset.Id).ContainsIgnoreCase(m_search) || c.Name.ContainsIgnoreCase(m_search));

    private List<TradingCardAsset> AllCardsByDescription => m_allCardsByDescription ??= AllCards
        .FindAll(c => i18n.DisplayedDescription(c.CardDataAsset.Id).ToLowerInvariant().Contains(m_lastSearch ?? "", StringComparison.Ordinal));

    protected override void WhenCreated()
    {
        m_search = Prefs.Text(SEARCH);
        Activated = false;
    }

    protected override void WhenEnabled()
    {
        // Runs each time the window is shown, but the stored list is read only once, since a
        // second reading would add the cards again.
        if (m_initLastCards)
            return;
        m_initLastCards = true;
        foreach (string piece in Prefs.Text(LAST_CARDS).Split(';'))
        {
            // The stored text is a list of ids such as "12;7;30". Pieces that are no number or
            // match no playable card are passed over.
            if (uint.TryParse(piece, NumberStyles.None, CultureInfo.InvariantCulture, out uint id) && AllCards.Find(c => c.Id.Value == id).Is(out TradingCardAsset? card))
                m_lastCards.Add(card);
        }
    }

    protected override void DrawGui()
    {
        if (Gui.PressedBeside || Gui.KeyEvents.Any(static e => e.Key == Key.Escape))
        {
            Activated = false;
            return;
        }
        // Uses the height measured by the drawing before, so the box follows its content one
        // drawing later. The first time it is 0, and the box is 124 + 0 + 16 = 140 high. The
        // canvas limits it, and the rest is scrolled.
        var box = new Rect(EDGE, EDGE, WIDTH, Math.Min(HEAD + m_height + GAP, Gui.Size.Y - 2 * EDGE));
        Gui.Panel(box);
        Gui.Label(new(box.X + 20, box.Y + EDGE, 110, 76), "Carte :", Gui.Skin.Text);
        m_search = Gui.TextField(new(148, box.Y + EDGE, 570, 76), SEARCH_FIELD, m_search, LONGEST_SEARCH);
        // Lets the player type at once, and again whenever nothing else has the focus.
        if (Gui.Focused == null)
            Gui.Focus(SEARCH_FIELD);
        if (Gui.Button(new(742, box.Y + EDGE, 78, 76), "x"))
        {
            Activated = false;
            return;
        }
        UpdateSearch();
        var room = new Rect(box.X + 20, box.Y + HEAD, WIDTH - 40, box.Height - HEAD - GAP);
        m_scroll = Gui.BeginScroll(room, m_scroll, m_height);
        float y = room.Y - m_scroll;
        float end = DisplayLastCards(room.X, y, LINE) + GAP;
        end = SearchCardIn(AllCardsByName, room.X, end, "by name", LINE) + GAP;
        // Both ends are shifted by the same scroll, so their difference is the full height of the
        // content.
        m_height = SearchCardIn(AllCardsByDescription, room.X, end, "by description", LINE) - y;
        Gui.EndScroll();
    }

    private void UpdateSearch()
    {
        string search = m_search.ToLowerInvariant();
        // A change of case alone neither filters again nor stores the text.
        if (search == m_lastSearch)
            return;
        m_lastSearch = search;
        m_allCardsByName = m_allCardsByDescription = null;
        Prefs.Set(SEARCH, m_search);
    }

    // Both answer where their part ends.
    private float DisplayLastCards(float x, float y, float lineHeight) => Display("Last played cards", m_lastCards, x, y, lineHeight, static _ => { });

    private float SearchCardIn(List<TradingCardAsset> cards, float x, float y, string filter, float lineHeight)
        => Display($"{cards.Count} card(s) found {filter}", cards, x, y, lineHeight, AddPlayedCard);

    private static float Display(string title, List<TradingCardAsset> cards, float x, float y, float lineHeight, Action<TradingCardAsset> picked)
    {
        var line = new Rect(x, y, WIDTH - 60, lineHeight);
        Gui.Box(line, Gui.Skin.Head, Gui.Skin.Corner / 2);
        Gui.Label(line with { X = x + 20 }, title, Gui.Skin.Accent);
        // Remembered, and acted on only when all rows are drawn.
        TradingCardAsset? clicked = null;
        foreach (var card in cards.Take(LIMIT))
        {
            line = line with { Y = line.Y + lineHeight };
            if (Gui.Row(line, card.Name, ZepMain.FightInfo != null ? "Shift: for the rival" : ""))
                clicked = card;
        }
        if (cards.Count > LIMIT)
        {
            line = line with { Y = line.Y + lineHeight };
            Gui.Label(line, "...", Gui.Skin.Text, Align.Middle);
        }
        // Picked is set and the callback runs even when there is no connection and nothing is
        // sent.
        if (clicked != null)
        {
            Picked = clicked;
            SendMessageDrawCard(clicked, Keys.Held(Key.LeftShift) || Keys.Held(Key.RightShift));
            picked(clicked);
        }
        // The lower edge of the last line drawn. A title at 0 with three rows of 44 ends at 176,
        // where the caller adds its gap.
        return line.Max.Y;
    }

    private void AddPlayedCard(TradingCardAsset card)
    {
        // A card that is already listed keeps its place and doesn't become the newest.
        if (m_lastCards.Contains(card))
            return;
        m_lastCards.Add(card);
        // With 11 cards, the oldest one goes. Up to 10, Max gives 0 and nothing is removed.
        m_lastCards.RemoveRange(0, Math.Max(0, m_lastCards.Count - LAST));
        Prefs.Set(LAST_CARDS, string.Join(';', m_lastCards.Select(static c => c.Id.Value)));
    }

    private static void SendMessageDrawCard(TradingCardAsset card, bool opponent)
    {
        if (ZepMain.Connection == null)
            return;
        // The opponent matters only in a fight; for the collection the shift key has no effect.
        if (ZepMain.FightInfo != null)
            ZepMain.Connection.Write(new CheatingDrawCardCmd { TradingCardId = card.Id.Value, Opponent = opponent }, ZepServerConnection.GAME_SERVICE_ID);
        else
            ZepMain.Connection.Write(new CheatingAddCardToCollectionCmd { TradingCardId = card.Id.Value }, ZepServerConnection.PLAYER_SERVICE_ID);
    }
}
