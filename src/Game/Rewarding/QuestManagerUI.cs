using com.corvane.zep.data;
using Corvane.ZEP.EvolutiveCards;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Questing;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Versions;

namespace Corvane.ZEP.Rewarding;

/// <summary>Hands over what is due as soon as the player is in the menus, one after the other: what cards have unlocked, ended seasons, quests.</summary>
public sealed partial class QuestManagerUI : Component
{
    // Done by newcomers, whose way is followed.
    private static readonly Dictionary<QuestId, int> s_firstSteps = new() { [21] = 5900, [52] = 5800 };

    private readonly Queue<EvolutiveCardsModifications> m_evolutiveCardModifications = [];
    private Routine m_display;
    private bool m_freezed;

    public event Action? OnDisplayStarted;
    public event Action? OnDisplayFinished;

    /// <summary>Something is being handed over.</summary>
    public bool Running { get; private set; }

    /// <summary>Holds back what is due; what is on the screen stays.</summary>
    public bool Freezed
    {
        get => m_freezed;
        set
        {
            if (m_freezed == value)
                return;
            m_freezed = value;
            if (!value)
                CheckQuests();
        }
    }

    private static MainStateBehaviour? State => MainStateMachine.Instance == null ? null : MainStateMachine.Instance.CurrentState;

    /// <summary>Neither before the game nor in fights, which show themselves what they bring, nor when one may begin at any moment.</summary>
    internal static bool IsInMenus => State is var state && state != null && !state.IsBeforeGame && state.ChatOccupation != ChatOccupation.InMatchMaking && ZepMain.CardFight == null
        && !MainStateBehaviour.IsFightShown;

    /// <summary>Begins with what is due next, if anything is and if it is the time for it.</summary>
    public bool CheckQuests()
    {
        if (Running || Freezed || AccountLoading.IsTelling || !IsInMenus || ZepMain.PlayerProfile is not { } player || !player.TutoStep.IsAfterMatchTutorial())
            return false;
        if (m_evolutiveCardModifications.TryDequeue(out var learned))
            Display(ShowLearned(learned));
        else if (player.SeasonsToReward.Count > 0 && State!.ChatOccupation != ChatOccupation.InCollection)
            Display(RewardClaims.ShowSeason(player.SeasonsToReward[0]));
        else if (RewardClaims.DueQuests.FindAll(CanBeShownHere) is { Count: > 0 } quests)
            Display(RewardClaims.ShowQuests(quests));
        else
            return false;
        return true;
    }

    /// <summary>
    /// Nobody is interrupted while he makes cards or decks, and what no list has announced would come out of the blue anywhere. It waits for the
    /// main menu, or for the end of a fight.
    /// </summary>
    private static bool CanBeShownHere(PlayerQuest quest)
        => State!.HasRoomForNews || (!quest.IsHidden && State.ChatOccupation != ChatOccupation.InCollection);

    protected override void WhenCreated()
    {
        ZepMain.QuestManager.OnUpdateQuests += OnUpdateQuests;
        this.AtEnd(() => ZepMain.QuestManager.OnUpdateQuests -= OnUpdateQuests);
        ZepMain.FollowPlayer(this, Follow, Leave);
    }

    private static IEnumerator ShowLearned(EvolutiveCardsModifications learned)
    {
        using var window = new RewardWindow(CanvasLevel.Middle);
        yield return window.Show(RewardDisplayHelper.CreateEvolutiveCardGain(learned));
    }

    private void Display(IEnumerator display)
    {
        Running = true;
        m_display = Run(Whole());

        IEnumerator Whole()
        {
            OnDisplayStarted?.Invoke();
            yield return Routine.Safe(display);
            Running = false;
            OnDisplayFinished?.Invoke();
            CheckQuests();
        }
    }

    private void Follow(PlayerProfile player)
    {
        player.OnEvolutiveCardCollectionUpdate += OnEvolutiveCardCollectionUpdate;
        player.OnSeasonsToRewardUpdate += OnSeasonsToRewardUpdate;
    }

    private void Leave(PlayerProfile player)
    {
        player.OnSeasonsToRewardUpdate -= OnSeasonsToRewardUpdate;
        player.OnEvolutiveCardCollectionUpdate -= OnEvolutiveCardCollectionUpdate;
        m_evolutiveCardModifications.Clear();
        RewardClaims.Forget();
        // What has been paid is told of now or never.
        if (!RewardClaims.IsAsking)
            return;
        m_display.Stop();
        Running = false;
    }

    /// <summary>A season may end while the player is in the menus.</summary>
    private void OnSeasonsToRewardUpdate() => CheckQuests();

    private void OnUpdateQuests(bool dailyResetAvailable, DateTime nextTime)
    {
        foreach (var quest in ZepMain.QuestManager.GetSucceedPlayerQuests())
        {
            if (s_firstSteps.TryGetValue(quest.Uuid, out int step))
                TagHelper.SendFTUStep(step, 0);
        }
        CheckQuests();
    }

    /// <summary>A fight tells by itself what its cards have learned.</summary>
    private void OnEvolutiveCardCollectionUpdate(EvolutiveCardsModifications modifications)
    {
        if (!modifications.Initial && State is var state && state != null && state.ChatOccupation == ChatOccupation.InCollection)
            m_evolutiveCardModifications.Enqueue(modifications);
        CheckQuests();
    }
}
