using com.corvane.zep.data;
using Corvane.ZEP.Decks;

namespace Corvane.ZEP.Profiles;

/// <summary>The decks among which a screen lets the player choose: his own, or those for a tournament.</summary>
public interface IPlayerDeckProvider
{
    bool DisplayBaseDeck { get; }

    /// <summary>How many decks a god's page has room for.</summary>
    int NumCustomDecks { get; }

    /// <summary>Whether there is room for another one, whosever it is.</summary>
    bool EnableDeckCreation { get; }

    /// <summary>For one god. One more would be shown nowhere.</summary>
    int GetMaxDeckCount();

    int GetCustomDeckCountFor(God god);

    /// <summary>Whether a new deck of a god would have a place.</summary>
    bool HasRoomFor(God god) => EnableDeckCreation && GetCustomDeckCountFor(god) < GetMaxDeckCount();

    /// <summary>Follows the list as it changes.</summary>
    IEnumerable<Deck> GetCustomDecksFor(God god);

    IReadOnlyList<Deck> GetCustomDecks();

    void SetCustomDecks(List<Deck> decks);

    /// <summary>Takes the place of the deck with the same number, if there is one.</summary>
    void AddCustomDeck(Deck deck);

    void RemoveCustomDeck(DeckPresetId id);

    bool IsGodAvailable(God god);

    bool IsGodUnlockable(God god);

    bool CanUsePresetDecks { get; }

    /// <summary>Null for the player's ordinary decks.</summary>
    TournamentId? TournamentId { get; }
}

/// <summary>All decks of the signed-in player.</summary>
public sealed class PlayerDeckProvider : IPlayerDeckProvider
{
    private List<Deck> m_customDecks = [];

    public bool DisplayBaseDeck => true;
    public int NumCustomDecks => 7;
    public bool EnableDeckCreation => m_customDecks.Count < ZepMain.DeckConfiguration!.MaxDeck;
    public bool CanUsePresetDecks => true;
    public TournamentId? TournamentId => null;

    /// <summary>The deck that was saved last; empty before the first one.</summary>
    public DeckPresetId LastDeckRecieved { get; private set; }

    public int GetMaxDeckCount() => NumCustomDecks;

    public int GetCustomDeckCountFor(God god) => GetCustomDecksFor(god).Count();

    public IEnumerable<Deck> GetCustomDecksFor(God god) => m_customDecks.Where(d => d.God == god);

    public IReadOnlyList<Deck> GetCustomDecks() => m_customDecks;

    public void SetCustomDecks(List<Deck> decks) => m_customDecks = decks;

    public void AddCustomDeck(Deck deck)
    {
        int place = m_customDecks.FindIndex(d => d.Id == deck.Id);
        if (place < 0)
            m_customDecks.Add(deck);
        else
            m_customDecks[place] = deck;
        LastDeckRecieved = deck.Id;
    }

    public void RemoveCustomDeck(DeckPresetId id) => m_customDecks.RemoveFirst(d => d.Id == id);

    public bool IsGodAvailable(God god) => ZepMain.PlayerProfile?.IsGodUnlocked(god) == true;

    public bool IsGodUnlockable(God god) => !IsGodAvailable(god);

    public bool GodDeckUnlocked(God god) => IsGodAvailable(god);

    /// <summary>The player's own deck, or a preset; for an unknown number the deck that was saved last, if it is still there.</summary>
    public Deck? GetDeck(DeckIdentifier id)
        => FindCustom(id.DeckId) ?? FindPreset(id.DeckId) ?? FindCustom(LastDeckRecieved);

    private static Deck? FindPreset(DeckPresetId id)
        => ZepMain.DeckConfiguration == null ? null : ZepMain.DeckConfiguration.DeckPresets.FirstOrDefault(d => d.Id == id);

    private Deck? FindCustom(DeckPresetId id) => m_customDecks.Find(d => d.Id == id);
}
