using com.corvane.zep.data;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Profiles;

namespace Corvane.ZEP.Matchmaking;

/// <summary>What a player fights with on ordinary days: his decks but for those that are away at a tournament.</summary>
public sealed class DefaultDeckProvider(IPlayerDeckProvider parent) : IPlayerDeckProvider
{
    public bool DisplayBaseDeck => parent.DisplayBaseDeck;
    public int NumCustomDecks => parent.NumCustomDecks;
    public bool EnableDeckCreation => parent.EnableDeckCreation;
    public bool CanUsePresetDecks => true;
    public TournamentId? TournamentId => parent.TournamentId;

    public int GetMaxDeckCount() => parent.GetMaxDeckCount();

    public int GetCustomDeckCountFor(God god) => GetCustomDecksFor(god).Count();

    /// <summary>Those that are away come back.</summary>
    public bool HasRoomFor(God god) => parent.HasRoomFor(god);

    public IEnumerable<Deck> GetCustomDecksFor(God god) => GetCustomDecks().Where(d => d.God == god);

    public IReadOnlyList<Deck> GetCustomDecks()
    {
        var away = ZepMain.PlayerProfile!.TournamentManager.Decks;
        return [.. parent.GetCustomDecks().Where(d => !away.Contains(d.Id))];
    }

    public void SetCustomDecks(List<Deck> decks) => parent.SetCustomDecks(decks);

    public void AddCustomDeck(Deck deck) => parent.AddCustomDeck(deck);

    public void RemoveCustomDeck(DeckPresetId id) => parent.RemoveCustomDeck(id);

    public bool IsGodAvailable(God god) => parent.IsGodAvailable(god);

    public bool IsGodUnlockable(God god) => parent.IsGodUnlockable(god);
}

/// <summary>What a player takes to a tournament: one deck for each of at most four gods, and nothing that came with a god.</summary>
public sealed class TournamentDeckProvider(IPlayerDeckProvider parent, TournamentId tournamentId) : IPlayerDeckProvider
{
    private const int MAX_DECKS = 4;

    public bool DisplayBaseDeck => false;
    public int NumCustomDecks => 1;
    public bool EnableDeckCreation => Registered.Count < MAX_DECKS;
    public bool CanUsePresetDecks => false;
    public TournamentId? TournamentId => tournamentId;

    // A tournament may end while its decks are chosen.
    private IReadOnlyList<DeckPresetId> Registered => ZepMain.PlayerProfile!.TournamentManager.Get(tournamentId)?.DeckIds ?? [];

    public int GetMaxDeckCount() => 1;

    public int GetCustomDeckCountFor(God god) => GetCustomDecksFor(god).Count();

    /// <summary>What is built for the cup stays with the player when it is over.</summary>
    public bool HasRoomFor(God god) => EnableDeckCreation && GetCustomDeckCountFor(god) < GetMaxDeckCount() && parent.HasRoomFor(god);

    public IEnumerable<Deck> GetCustomDecksFor(God god) => GetCustomDecks().Where(d => d.God == god);

    public IReadOnlyList<Deck> GetCustomDecks()
    {
        var registered = Registered;
        return [.. parent.GetCustomDecks().Where(d => registered.Contains(d.Id))];
    }

    public void SetCustomDecks(List<Deck> decks) => parent.SetCustomDecks(decks);

    public void AddCustomDeck(Deck deck) => parent.AddCustomDeck(deck);

    public void RemoveCustomDeck(DeckPresetId id) => parent.RemoveCustomDeck(id);

    public bool IsGodAvailable(God god) => parent.IsGodAvailable(god) && (EnableDeckCreation || GetCustomDecksFor(god).Any());

    public bool IsGodUnlockable(God god) => false;
}
