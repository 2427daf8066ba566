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

    public int GetMaxDeckCount() => ZepMain.DeckConfiguration!.MaxDeck;

    public int GetCustomDeckCountFor(God god) => GetCustomDecksFor(god).Count();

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
