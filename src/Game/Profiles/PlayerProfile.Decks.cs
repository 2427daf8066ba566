using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Decks;

namespace Corvane.ZEP.Profiles;

/// <summary>The player's decks, the gods to play them with, and what he may show of himself in a fight.</summary>
public sealed partial class PlayerProfile
{
    private IReadOnlyList<God> m_unlockedGods = [];
    private CustomisationStructure m_unlockedCustomisations = new();

    public event Action? OnDeckListUpdate;

    /// <summary>The server has saved a deck, a new one or a changed one. Raised before the list has it.</summary>
    public event Action<Deck>? OnCustomDeckAdded;

    public event Action? OnErrorOnSavingCustomDeck;
    public event Action? OnErrorOnRemovingCustomDeck;

    /// <summary>Raised for each god that is new.</summary>
    public event Action<God>? OnGodDecksUnlockedUpdate;

    /// <summary>All that the player owns of them is about to be told anew.</summary>
    public event Action? OnCustomisationUpdate;

    /// <summary>There is one more.</summary>
    public event Action? OnCustomisationInventoryUpdate;

    public PlayerDeckProvider DeckProvider { get; } = new();

    /// <summary>The deck that the player is building.</summary>
    public Deck? EditDeck { get; set; }

    /// <summary>It is a copy that he hasn't asked for, and won't miss unless he changes it.</summary>
    public bool OnlyLooksAtDeck { get; set; }

    public CustomisationStructure UnlockedCustomisations
    {
        get => m_unlockedCustomisations;
        set
        {
            m_unlockedCustomisations = value;
            OnCustomisationUpdate?.Invoke();
        }
    }

    /// <summary>The gods that a player may get in a draft.</summary>
    public static IEnumerable<God> PlayableGods => Enum.GetValues<God>().Where(g => g != God.None && IsPlayable(g));

    public Deck? GetDeck(DeckIdentifier id) => DeckProvider.GetDeck(id);

    /// <summary>Whom he played last. Somebody else on this machine may have chosen one whom he hasn't won.</summary>
    public God LastGod => GetDeck(PlayerPreferences.LastSelectedDeckId)?.God is { } god && IsGodUnlocked(god) ? god : God.Grask;

    public void SetCustomDecks(List<Deck> decks)
    {
        DeckProvider.SetCustomDecks(decks);
        OnDeckListUpdate?.Invoke();
    }

    /// <summary>Takes over a deck that the server has saved.</summary>
    public void AddCustomDeck(Deck deck)
    {
        OnCustomDeckAdded?.Invoke(deck);
        DeckProvider.AddCustomDeck(deck);
        OnDeckListUpdate?.Invoke();
    }

    public void RemoveCustomDeck(DeckPresetId id)
    {
        var gone = DeckProvider.GetCustomDecks().FirstOrDefault(d => d.Id == id);
        DeckProvider.RemoveCustomDeck(id);
        // A copy that goes with its cup mustn't take along whom he played last: its original stands in for it.
        if (gone != null && PlayerPreferences.LastSelectedDeckId.DeckId == id)
            PlayerPreferences.SetLastSelectedDeck(DeckProvider.GetCustomDecksFor(gone.God).Append(ZepMain.DeckConfiguration!.GetDeckPreset(gone.God)).OfType<Deck>()
                .MaxBy(d => d.HasSameCards(gone)));
        OnDeckListUpdate?.Invoke();
    }

    public void ErrorOnSavingCustomDeck(string message)
    {
        Log.Warning(message);
        OnDeckListUpdate?.Invoke();
        OnErrorOnSavingCustomDeck?.Invoke();
    }

    public void ErrorOnRemovingCustomDeck(string message)
    {
        Log.Warning(message);
        OnDeckListUpdate?.Invoke();
        OnErrorOnRemovingCustomDeck?.Invoke();
    }

    public bool IsGodUnlocked(God god) => m_unlockedGods.Contains(god);

    /// <summary>All gods that are unlocked; others are locked again.</summary>
    public void SetGodsState(IReadOnlyList<God> unlocked)
    {
        var before = m_unlockedGods;
        m_unlockedGods = unlocked;
        foreach (var god in unlocked.Except(before))
            OnGodDecksUnlockedUpdate?.Invoke(god);
    }

    public void AddCustomisation(Customisation customisation)
    {
        if (m_unlockedCustomisations.Add(customisation.Data!.God, customisation.GetCustomType(), customisation.Id))
            OnCustomisationInventoryUpdate?.Invoke();
    }

    public bool HasCustomisation(CustomisationId id) => m_unlockedCustomisations.Contains(id);

    /// <param name="includeNeutral">With those for all gods, at the end.</param>
    public IEnumerable<CustomisationId> GetCustomisations(God god, CustomisationType type, bool includeNeutral)
    {
        var own = m_unlockedCustomisations.Get(god, type);
        return includeNeutral ? own.Concat(m_unlockedCustomisations.Get(God.None, type)) : own;
    }

    private static bool IsPlayable(God god)
    {
        var asset = GameSingleton.Instance.GetGodData(god);
        if (asset == null)
        {
            Log.Error($"god asset data not found for: {god}");
            return false;
        }
        asset.LoadData();
        return asset.Data?.Availability > GodAvailability.AiOnly;
    }
}
