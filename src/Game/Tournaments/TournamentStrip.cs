/*
 * Shows a tournament in brief, as a coloured tag and a strip with a chip for each deck.
 * TournamentStrip.Show looks the tournament up, hands its status to the tag and gives deck i to
 * chip i. Each chip checks its deck and loads the god's picture itself.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Tournaments;

/// <summary>Says how a tournament stands.</summary>
public sealed partial class TournamentTag : Component
{
    private static readonly Colour s_open = new(0.306f, 0.608f, 0.918f), s_underWay = new(0.184f, 0.71f, 0.659f);

    [Authored] private Text m_text;

    public void Show(TournamentStatus status)
    {
        // A status outside the enum hides the tag, since no text key could be built from it.
        SceneObject.Active = Enum.IsDefined(status);
        if (!SceneObject.Active)
            return;
        m_text.Value = GameSingleton.GetText(i18nTextKey.TOURNAMENT_STATE, GameSingleton.GetText(LanguageConstants.PREFIX_ENUM_TOURNAMENT_STATE + status));
        // Only a tournament in play gets s_underWay; the other defined statuses, finished
        // included, share s_open.
        Get<Image>()!.Colour = status == TournamentStatus.InPlay ? s_underWay : s_open;
    }
}

/// <summary>Beside the choice of decks, which shows those of one god: all that the player has for the tournament.</summary>
public sealed partial class TournamentStrip : Component
{
    [Authored] private TournamentTag m_tag;
    [Authored] private Text m_title, m_players;
    [Authored] private List<TournamentDeckChip> m_chips = [];

    public void Show(TournamentId id)
    {
        // An unknown tournament leaves the strip as it was.
        if (ZepMain.PlayerProfile!.TournamentManager.Get(id) is not { } tournament)
            return;
        m_tag.Show(tournament.Status);
        m_title.Value = GameSingleton.GetText("TOURNAMENT_YOUR_DECKS", GameSingleton.GetTextOrSelf(tournament.Name ?? ""));
        m_players.Value = GameSingleton.GetText(i18nTextKey.TOURNAMENT_PARTICIPANTS, tournament.Participants.Count);
        var decks = new TournamentDeckProvider(ZepMain.PlayerProfile.DeckProvider, id).GetCustomDecks();
        for (int i = 0; i < m_chips.Count; i++)
        {
            // With 2 decks and 4 chips, chips 0 and 1 are shown, and chips 2 and 3 only if the
            // tournament still takes a deck at that index.
            m_chips[i].SceneObject.Active = i < decks.Count || tournament.TakesDecksOf(ZepMain.PlayerProfile.NickNameWithTag, i);
            m_chips[i].SetInfo(decks.ElementAtOrDefault(i));
        }
    }
}

public sealed partial class TournamentDeckChip : Component
{
    [Authored] private Image m_illu, m_valid, m_unvalid;
    [Authored] private Text m_count;
    [Authored] private SceneObject m_free;

    private Routine m_loading;

    public void SetInfo(Deck? deck)
    {
        m_free.Active = deck == null;
        m_illu.SceneObject.Active = m_count.SceneObject.Active = deck != null;
        bool isValid = deck != null && DeckValidator.IsDeckValid(deck) == DeckValidity.Valid;
        m_valid.SceneObject.Active = isValid;
        m_unvalid.SceneObject.Active = deck != null && !isValid;
        // Stopped before the check for null, so that an emptied chip doesn't receive the picture
        // of its former deck.
        m_loading.Stop();
        if (deck == null)
            return;
        m_count.Value = $"{deck.CardGuids.Count} / {ZepMain.DeckConfiguration!.MaxCardPerDeck}";
        m_loading = GameSingleton.Instance.Run(GameSingleton.Instance.GodUIAssetDictionnary.Load(deck.God, GodCommonUIAssetType.DeckSelection,
            picture => m_illu.Sprite = picture));
    }

    /// <summary>
    /// The load writes to m_illu when it is done, so it mustn't outlive the chip.
    /// </summary>
    protected override void WhenDestroyed() => m_loading.Stop();
}
