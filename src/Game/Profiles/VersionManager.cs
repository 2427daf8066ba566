using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Decks;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Versions;

namespace Corvane.ZEP.Profiles;

/// <summary>
/// A new version of the game changes cards. For a while their owners may recycle them without a loss; this knows which, and how many
/// of them the player has recycled already.
/// </summary>
public sealed class VersionManager
{
    private readonly Dictionary<CardDataId, int> m_recycledCards = [];
    private VersionModifications? m_versionModifications;
    private DateTime m_endDate;

    /// <summary>The current version is known.</summary>
    public bool Initialized { get; private set; }

    public VersionId CurrentVersion { get; private set; }

    /// <summary>The version whose changes the player has seen; null when he has seen none.</summary>
    public VersionId? LastSeenVersion { get; private set; }

    public bool IsUpToDate => LastSeenVersion == CurrentVersion;

    /// <summary>Whole seconds; negative when it is over.</summary>
    public int RemainingTime => (int)Math.Clamp((m_endDate - Clock.UtcNow).TotalSeconds, int.MinValue, int.MaxValue);

    public bool IsStillRunning => RemainingTime > 0;

    /// <summary>The cards that the current version changed.</summary>
    public IReadOnlyList<CardDataId> ModifiedCards => m_versionModifications?.ModifiedCards ?? [];

    /// <summary>How many of the player's cards may still be recycled without a loss.</summary>
    public int RecyclableCardCount => IsStillRunning && ZepMain.PlayerProfile is { } player
        ? m_versionModifications?.RecyclableCards.Count(c => player.GetCardCount(c) > 0 && IsLeft(c)) ?? 0
        : 0;

    public int RecycledCardCount(CardDataId card) => m_recycledCards.GetValueOrDefault(card);

    public bool IsRecyclable(CardDataAsset card) => IsRecyclable(card.Id);

    public bool IsRecyclable(CardDataId card) => IsStillRunning && m_versionModifications?.RecyclableCards.Contains(card) == true && IsLeft(card);

    public void SetCurrentVersion(VersionId version, DateTime endDate)
    {
        CurrentVersion = version;
        m_endDate = endDate;
        m_versionModifications = GameSingleton.Instance.GetVersionModifications(version);
        Initialized = true;
    }

    public void SetLastSeenVersion(VersionId version) => LastSeenVersion = version;

    /// <summary>The player has seen what is new.</summary>
    public void MarkAsSeen()
    {
        LastSeenVersion = CurrentVersion;
        if (ZepMain.Connection != null)
            ZepMain.Connection.Write(new MarkVersionAsSeen(), ZepServerConnection.PLAYER_SERVICE_ID);
    }

    /// <summary>Cards that were recycled once, twice and three times.</summary>
    /// <param name="incremental">Other cards keep their counts.</param>
    public void SetCards(IEnumerable<CardDataId> once, IEnumerable<CardDataId> twice, IEnumerable<CardDataId> thrice, bool incremental)
    {
        if (!incremental)
            m_recycledCards.Clear();
        foreach (var (cards, count) in new[] { (once, 1), (twice, 2), (thrice, 3) })
        {
            foreach (var card in cards)
                m_recycledCards[card] = count;
        }
    }

    public void EndInit()
    {
        Initialized = true;
        Log.Info(string.Create(CultureInfo.InvariantCulture, $"Version= {CurrentVersion}, lastSeenVersion={LastSeenVersion}, endDate={m_endDate:d}"));
    }

    private bool IsLeft(CardDataId card)
        => ZepMain.DeckConfiguration!.Cards!.GetCardData(card) is { } data
            && RecycledCardCount(card) < ZepMain.DeckConfiguration.Data!.MaxCardOccurence(data.Rarity);
}
