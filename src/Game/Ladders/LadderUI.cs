/*
 * Shows two ladders as tabs of one menu and fetches each from the server when it is first needed.
 * Opening a ladder without data sends the question and puts the real opening off; the list and the
 * player's own entry arrive as separate answers, and Refresh opens the menu once both are there.
 * If they don't come in time, GiveUp fills the gaps so that the menu opens anyway. LadderData
 * keeps the answers of one tab, Ladder lays out its rows, and the current ladder is the one that
 * questions, answers and timeouts refer to.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Leaderboard.LeaderboardPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Ladders;

/// <summary>The ladder of the season and that of all times, over the main menu. Each is asked for once.</summary>
public sealed partial class LadderUI : AnimatedMenu
{
    [Authored] private Button m_background, m_closeButton;
    [Authored] private SceneObject m_waitServerBlocker;
    [Authored] private Toggle m_tabLeft, m_tabRight;
    [Authored] private Text m_tabLeftText;

    /// <summary>In place of the player's own row.</summary>
    [Authored] private Text m_notEnoughtLevelText;
    [Authored] private Text m_noPlayerText;

    /// <summary>That of the season comes first.</summary>
    [Authored] private List<LadderData> m_ladders = [];

    private LadderData? m_currentLadder;
    /// <summary>
    /// True from Open until the data is there. Close clears it, so an answer that comes afterwards
    /// can't open the menu.
    /// </summary>
    private bool m_waitingDataBeforeOpen;
    private Routine m_wait;

    public event Action? OnCloseClick;

    private static LeaderboardsManager Ladders => ZepMain.PlayerProfile!.LeaderboardsManager;

    /// <summary>What was asked over a lost link is asked once more.</summary>
    public void AskAgain()
    {
        if (m_wait.Running)
            Ask();
    }

    /// <summary>Opens once the server has answered, or won't.</summary>
    public override void Open()
    {
        if (m_currentLadder == null)
            return;
        if (!m_currentLadder.IsWaitingForData)
        {
            base.Open();
            return;
        }
        // Check lets answers through to a closed menu only while this is set.
        m_waitingDataBeforeOpen = true;
        AwaitOpening();
        Ask();
    }

    public override void Close()
    {
        m_waitingDataBeforeOpen = false;
        base.Close();
    }

    public void SetLadder(LeaderboardTypes type, IReadOnlyList<LeaderboardEntryData> entries)
    {
        if (!Check(type))
            return;
        m_currentLadder!.SetLadder(entries);
        // After the first of the two answers the ladder still waits, so this changes little;
        // whichever comes second ends the wait.
        Refresh();
    }

    public void SetPersonnalLadder(LeaderboardTypes type, LeaderboardEntryData? entry)
    {
        if (!Check(type))
            return;
        m_currentLadder!.SetPersonnalLadder(entry);
        Refresh();
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        // The list must not be empty. Until this has run, Open does nothing.
        m_currentLadder = m_ladders[0];
    }

    protected override void WhenStarted()
    {
        m_background.Click += () => OnCloseClick?.Invoke();
        m_closeButton.Click += () => OnCloseClick?.Invoke();
        m_tabLeft.Changed += isOn => Choose(isOn, LeaderboardTypes.Season);
        m_tabRight.Changed += isOn => Choose(isOn, LeaderboardTypes.Lifetime);
        Translate();
        GameSingleton.FollowLanguage(this, Translate);
    }

    private void Translate()
    {
        m_tabLeftText.Value = GameSingleton.GetText(i18nTextKey.LADDER_TAB_SEASON, Ladders.SeasonNumber);
        foreach (var ladder in m_ladders)
            ladder.Translate();
        Refresh();
    }

    private void Choose(bool isOn, LeaderboardTypes type)
    {
        // Changing tabs also reports the toggle that goes off, and only the one that goes on
        // counts.
        if (!isOn || m_currentLadder!.Type == type)
            return;
        m_currentLadder = m_ladders.First(l => l.Type == type);
        // A ladder that was given up on no longer counts as waiting, so choosing its tab shows the
        // failure without asking again.
        if (m_currentLadder.IsWaitingForData)
            Ask();
        Refresh();
    }

    private void Ask()
    {
        Ladders.RequestLeaderboardEntries(m_currentLadder!.Type);
        Wait(true);
        // Otherwise the timeout of an earlier question could cut this one short.
        m_wait.Stop();
        m_wait = GameSingleton.Instance.Run(Patience.Wait(GiveUp));
    }

    private void GiveUp()
    {
        // The answers don't stop the wait, so this also runs after a success and then has nothing
        // to do.
        if (this == null || !m_currentLadder!.IsWaitingForData)
            return;
        EngineLog.Warning($"The server doesn't tell of the ladder {m_currentLadder.Type}.");
        m_currentLadder.Miss();
        Refresh();
    }

    /// <summary>Answers that come late are for a ladder that isn't looked at any more, or for nobody.</summary>
    private bool Check(LeaderboardTypes type)
    {
        // Neither open nor about to open: the answer is dropped without a log entry.
        if (!m_waitingDataBeforeOpen && !IsOpen)
            return false;
        if (type == m_currentLadder!.Type)
            return true;
        EngineLog.Error($"[LadderUI] receive wrong board type; waiting : {m_currentLadder.Type} received : {type}");
        return false;
    }

    private void Refresh()
    {
        bool isWaiting = m_currentLadder!.IsWaitingForData;
        // While data is awaited both ladders are hidden.
        foreach (var ladder in m_ladders)
            ladder.SetVisible(ladder == m_currentLadder && !isWaiting);
        // A missing ladder has no entries either, so this text serves for both cases and the next
        // line picks the wording.
        m_noPlayerText.SceneObject.Active = !isWaiting && !m_currentLadder.HasGlobalEntry;
        m_noPlayerText.Value = m_currentLadder.IsMissing ? GameSingleton.GetText(i18nBootKey.FAILED_TO_CONNECT) : GameSingleton.GetText(i18nTextKey.LADDER_NO_PLAYER);
        // Without an answer nobody knows whether the player qualifies, so a missing ladder doesn't
        // claim that he falls short.
        m_notEnoughtLevelText.SceneObject.Active = !isWaiting && !m_currentLadder.HasPersonnalEntry && !m_currentLadder.IsMissing;
        m_notEnoughtLevelText.Value = m_currentLadder.Type == LeaderboardTypes.Season
            ? GameSingleton.GetText(i18nTextKey.LADDER_LEVEL_TO_LOW, Ladders.MinimumLevel)
            : GameSingleton.GetText(i18nTextKey.LADDER_NOT_ENOUGHT_FIGHT, Ladders.MinimumMatchInLifetime);
        Wait(isWaiting);
        if (isWaiting || !m_waitingDataBeforeOpen)
            return;
        // Cleared first, so that a later refresh, such as after a change of language, doesn't open
        // the menu again.
        m_waitingDataBeforeOpen = false;
        base.Open();
    }

    /// <summary>One ladder at a time is asked for.</summary>
    private void Wait(bool isWaiting)
    {
        m_waitServerBlocker.Active = isWaiting;
        // Locked tabs keep the current ladder the one that was asked for, which Check and GiveUp
        // rely on.
        m_tabLeft.Interactable = m_tabRight.Interactable = !isWaiting;
    }
}

/// <summary>One of the two: the best players, the player himself, and what the season will bring him.</summary>
public sealed partial class LadderData : Component
{
    [Authored] private LeaderboardTypes m_type;
    [Authored] private LadderPlayer m_player;
    [Authored] private Ladder m_ladder;

    /// <summary>Only a season ends with a reward.</summary>
    [Authored] private LadderSeasonReward? m_reward;

    private IReadOnlyList<LeaderboardEntryData>? m_entries;
    private LeaderboardEntryData? m_personnalEntry;
    /// <summary>
    /// The first flag is needed because null is a valid answer: the player isn't on the ladder. The
    /// second is reset by each new answer and makes SetVisible place the own row once.
    /// </summary>
    private bool m_personnalEntryReceived, m_isArranged;

    public LeaderboardTypes Type => m_type;
    public bool IsWaitingForData => m_entries == null || !m_personnalEntryReceived;

    /// <summary>The server hasn't told of it, so nobody knows who stands on it.</summary>
    public bool IsMissing { get; private set; }

    public bool HasPersonnalEntry => m_personnalEntry != null;
    public bool HasGlobalEntry => m_entries is { Count: > 0 };

    public void SetVisible(bool visible)
    {
        SceneObject.Active = visible;
        m_player.SceneObject.Active = visible && HasPersonnalEntry;
        if (m_reward != null)
            m_reward.SceneObject.Active = visible;
        // Placing measures the layout and scrolls, so it waits until the ladder is shown and isn't
        // repeated by each refresh.
        if (!visible || m_isArranged)
            return;
        m_isArranged = true;
        if (m_personnalEntry != null)
            m_ladder.Place(m_player, m_personnalEntry);
    }

    public void Miss()
    {
        // Read before SetLadder, which fills the entries and clears IsMissing; hence it is also
        // stored last. If only the personal answer is lacking, the ladder isn't missing and the
        // player counts as not on it.
        bool isMissing = m_entries == null; // of who isn't on it himself a server may say nothing
        SetLadder(m_entries ?? []);
        SetPersonnalLadder(m_personnalEntry);
        IsMissing = isMissing;
    }

    public void SetLadder(IReadOnlyList<LeaderboardEntryData> entries)
    {
        IsMissing = false;
        (m_entries, m_isArranged) = (entries, false);
        // This switches on again the row that Place had hidden, which is why the arrangement was
        // reset above.
        m_ladder.SetInfos(entries);
        if (m_reward != null)
            m_reward.SetInfos(ZepMain.PlayerProfile!.PlayerRank?.BestLevel ?? 0);
    }

    public void SetPersonnalLadder(LeaderboardEntryData? entry)
    {
        (m_personnalEntryReceived, m_personnalEntry, m_isArranged) = (true, entry, false);
        if (entry != null)
            m_player.SetInfos(entry);
    }

    public void Translate()
    {
        // SetLadder clears the flag, but writing the texts anew is no answer from the server.
        bool isMissing = IsMissing;
        if (m_entries != null)
            SetLadder(m_entries);
        IsMissing = isMissing;
        if (m_personnalEntry != null)
            m_player.SetInfos(m_personnalEntry);
    }
}

/// <summary>The first three of a ladder on their steps, and the rows of the others; what isn't there yet is a copy of the last.</summary>
public sealed partial class Ladder : Component
{
    private const int STEPS = 3;

    [Authored] private List<LadderPlayer> m_ladderPlayers = [];

    public void SetInfos(IReadOnlyList<LeaderboardEntryData> entries)
    {
        // Needs at least one row to copy. With 10 rows and 25 entries 15 copies are added; they
        // are kept, and rows beyond a shorter list are only hidden.
        while (m_ladderPlayers.Count < entries.Count)
            m_ladderPlayers.Add(m_ladderPlayers[^1].SceneObject.Copy(m_ladderPlayers[^1].Transform.Parent).Get<LadderPlayer>()!);
        for (int i = 0; i < m_ladderPlayers.Count; i++)
        {
            m_ladderPlayers[i].SceneObject.Active = i < entries.Count;
            if (i < entries.Count)
                m_ladderPlayers[i].SetInfos(entries[i]);
        }
    }

    /// <summary>Puts the player's own row between his neighbours, in place of the usual one, and scrolls there.</summary>
    public void Place(LadderPlayer own, LeaderboardEntryData entry)
    {
        // Counts the rows SetInfos left active. Of 50 rows, rank 7 hides row 7 and puts the own
        // row at index 4, as the three steps aren't counted; rank 400 is capped to 50, hides
        // nothing and goes to index 47. On a step nothing is hidden and the index is 0.
        int rows = m_ladderPlayers.Count(static p => p.SceneObject.Active), place = (int)Math.Min(entry.Rank, rows);
        if (place >= STEPS && place < rows)
            m_ladderPlayers[place].SceneObject.Active = false;
        own.Transform.Index = Math.Max(0, place - STEPS);
        var view = Get<ScrollView>()!;
        var content = view.Content!;
        // Height and position read below must be those of the new order.
        content.RebuildLayout();
        float seen = view.Viewport!.Rect.Height, room = content.Rect.Height - seen;
        // 1 is the top and 0 the bottom, and Y falls going down. With a content of 2000, a view of
        // 500 and the row at -1000, room is 1500 and the result 0.5, which centres the row. If
        // everything fits, the division is skipped.
        view.Vertical = room <= 0 ? 1 : 1 + (own.Transform.LocalPosition.Y + seen / 2) / room;
    }
}

/// <summary>The chest that waits at the end of the season.</summary>
public sealed partial class LadderSeasonReward : Component
{
    /// <summary>The plain one comes first.</summary>
    [Authored] private List<Sprite> m_chests = [];
    [Authored] private Image m_chest;
    [Authored] private Text m_level, m_descriptionText;

    public void SetInfos(int level)
    {
        // The list needs a sprite for each index that ChestFor can return.
        m_chest.Sprite = m_chests[PlayerRank.ChestFor(level)];
        m_level.Value = $"{level}";
        var now = Clock.UtcNow;
        // The end is the first of next month at midnight UTC, in local time; adding a month also
        // carries December into the next year.
        var end = new DateTime(now.Year, now.Month, 1, 0, 0, 0, DateTimeKind.Utc).AddMonths(1).ToLocalTime();
        m_descriptionText.Value = $"{GameSingleton.GetText(i18nTextKey.LADDER_REWARD_DESCRIPTION)} ({GameSingleton.GetText(i18nTextKey.DATE_TIME, end)})";
    }
}
