using com.corvane.zep.data;
using Corvane.ZEP.Games.AdminPublicProtocol;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Tutorials;

namespace Corvane.ZEP.Profiles;

/// <summary>
/// The signed-in player as the server reports him. It sends nothing: screens listen to its events, and each sign-in makes a new one.
/// Currencies, shop, collection, decks, ranks and tournaments have files of their own.
/// </summary>
public sealed partial class PlayerProfile
{
    private const string GUEST = "GUEST", EXTERNAL = "EXTERNAL", PENDING = "PENDING", REFUSED = "REFUSED";

    private readonly HashSet<TutorialBlock> m_tutorialBlocks = [];
    private readonly List<string> m_availableCommands = [];
    private TutorialStep m_tutoStep = TutorialStep.TutoDone;
    private string? m_parentalConfirmationStatus;

    public PlayerProfile(long accountId, long hash, NicknameWithTag nickName, string accountType, bool admin, string? parentalConfirmationStatus)
    {
        AccountId = accountId;
        Hash = hash;
        NickNameWithTag = nickName;
        AccountType = accountType;
        Admin = admin;
        m_parentalConfirmationStatus = parentalConfirmationStatus;
    }

    public event Action<TutorialStep>? OnTutorialStepUpdate;

    /// <summary>Also for a block that was done before.</summary>
    public event Action<TutorialBlock>? OnTutorialBlockUnlock;

    public event Action? OnSelectedCardBackUpdate;

    public event Action<Reward>? OnWheelReward;

    public event Action? OnVersionModification;

    public long AccountId { get; }

    /// <summary>The account's number among the settings of this machine, which may be negative.</summary>
    public long Hash { get; }

    public NicknameWithTag NickNameWithTag { get; }

    /// <summary>"GUEST", "EXTERNAL"; anything else is a full account.</summary>
    public string AccountType { get; set; }

    public bool Admin { get; }

    public bool IsGuest => AccountType == GUEST;
    public bool IsExternal => AccountType == EXTERNAL;
    public bool IsGuestOrExternal => IsGuest || IsExternal;

    /// <summary>The account needs, or needed, a parent's consent.</summary>
    public bool HasParentalConfirmationStatus => !string.IsNullOrEmpty(m_parentalConfirmationStatus);

    public bool ParentalConfirmationStatusIsPending => m_parentalConfirmationStatus == PENDING;
    public bool ParentalConfirmationStatusIsRefused => m_parentalConfirmationStatus == REFUSED;

    public TutorialStep TutoStep
    {
        get => m_tutoStep;
        set
        {
            if (m_tutoStep == value)
                return;
            m_tutoStep = value;
            OnTutorialStepUpdate?.Invoke(value);
        }
    }

    /// <summary>The player's next draft is his first, which is free.</summary>
    public bool FirstDraft { get; set; }

    /// <summary>Null when none was chosen.</summary>
    public CardBackId? SelectedCardBackId { get; private set; }

    public VersionManager VersionManager { get; } = new();

    /// <summary>Pages read much of him only when it changes. Whoever has just heard of him hears of all that.</summary>
    internal void TellAll()
    {
        OnZubelsUpdate?.Invoke(Zubels, Zubels, fromReward: false);
        OnFragmentsUpdate?.Invoke(Fragments, Fragments, fromReward: false);
        OnWheelTokensUpdate?.Invoke(WheelTokens, WheelTokens, fromReward: false);
        foreach (var changed in new[]
        {
            OnVersionModification, OnCardCollectionUpdate, OnDeckListUpdate, OnCustomisationUpdate, OnBoosterCountUpdate, OnShopItemsUpdate, OnShopPurchasesUpdate,
            OnRankUpdate, OnSeasonsToRewardUpdate, OnTournamentInfo,
        })
            changed?.Invoke();
    }

    public void SetParentalConfirmationStatusToPending() => m_parentalConfirmationStatus = PENDING;

    /// <summary>All blocks that the player has done, by the server's numbers.</summary>
    public void SetTutorialBlocks(IEnumerable<int> blocks)
    {
        m_tutorialBlocks.Clear();
        m_tutorialBlocks.UnionWith(blocks.Select(TutoManager.Block));
    }

    public void UnlockTutoBlock(TutorialBlock block)
    {
        m_tutorialBlocks.Add(block);
        OnTutorialBlockUnlock?.Invoke(block);
    }

    public bool IsTutorialBlockDone(TutorialBlock block) => m_tutorialBlocks.Contains(block);

    public void SetCardBack(CardBackId? id)
    {
        SelectedCardBackId = id;
        OnSelectedCardBackUpdate?.Invoke();
    }

    public void OnRunWheelEvent(RunWheelEvent message) => OnWheelReward?.Invoke(message.Reward ?? new());

    public void OnVersionModificationEvent(VersionModificationEvent message)
    {
        bool incremental = message.Incremental ?? true;
        VersionManager.SetCards(Ids(message.CardsWithQty1), Ids(message.CardsWithQty2), Ids(message.CardsWithQty3), incremental);
        if (message is { CurrentVersionId: { } version, RemainingTime: { } time })
            VersionManager.SetCurrentVersion(version, Clock.UtcNow.AddMilliseconds(Math.Min(time, 1e14))); // an event may be meant to have no end
        if (message.LastSeenVersionId is { } seen)
            VersionManager.SetLastSeenVersion(seen);
        if (!incremental)
            VersionManager.EndInit();
        OnVersionModification?.Invoke();

        static IEnumerable<CardDataId> Ids(IEnumerable<uint> cards) => cards.Select(c => (CardDataId)c);
    }

    public void SetAvailableCommands(IEnumerable<ListAllCommandsEvent.Types.CommandGroup> groups)
    {
        m_availableCommands.Clear();
        m_availableCommands.AddRange(groups.SelectMany(g => g.Commands).Select(c => c.Name));
    }

    /// <summary>Whether the server lets this player use a command of the console.</summary>
    public bool IsCommandAvailable(string name) => m_availableCommands.Contains(name);
}
