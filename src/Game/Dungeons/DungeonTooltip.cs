/*
 * Lets the landlord remark on a fight or a purchase, then takes the remark away again. Init has to
 * supply the model first, since OnEvent stays silent without one. OnEvent leaves it to chance
 * whether he speaks, and hands mood and text to Set, which opens the menu. From then on EachFrame
 * waits for a click or the end of the time.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Dungeons;

/// <summary>What the landlord has something to say about.</summary>
public enum DungeonTooltipType { DungeonCardBuy = 0, MatchResult = 1 }

public enum DungeonTooltipMood { Happy = 0, Angry = 1 }

/// <summary>Now and then Gorrim says what he thinks. He is glad of whatever costs the player something.</summary>
public sealed partial class DungeonTooltip : Component
{
    private const float TOOLTIP_APPEARANCE_RATE = 0.3f, SECONDS = 6;

    private static readonly Func<God, string>[] s_wins = [i18n.DisplayedDungeonWinText, i18n.DisplayedDungeonWinText2, i18n.DisplayedDungeonWinText3];
    private static readonly Func<God, string>[] s_defeats = [i18n.DisplayedDungeonLoseText, i18n.DisplayedDungeonLoseText2, i18n.DisplayedDungeonLoseText3];

    [Authored] private AnimatedMenu m_animatedMenu;
    [Authored] private Text m_text;
    [Authored] private SceneObject m_happyMood, m_angryMood;

    private DungeonStateModel? m_model;
    /// <summary>
    /// True only from the end of the opening animation until Close, so neither click nor time ends
    /// a remark that is still opening.
    /// </summary>
    private bool m_opened;
    private double m_lastOpenedTime;

    [Authored] public event Action? OnGorrimHappy;
    [Authored] public event Action? OnGorrimAngry;

    public void Init(DungeonStateModel model) => m_model = model;

    public void OnEvent(DungeonTooltipType type)
    {
        // A roll of 0.2 goes on, one of 0.5 ends here: about three events in ten get through.
        if (Chance.Between(0f, 1f) > TOOLTIP_APPEARANCE_RATE)
            return;
        switch (type)
        {
            case DungeonTooltipType.MatchResult when m_model?.LastMatchSummary is { } summary:
                bool won = summary.EndFight == EndFight.Win;
                float lot = Chance.Between(0f, 1f);
                // The mood runs against the player's result. The lot is cut into thirds: 0.5 takes
                // the second text.
                Set(won ? DungeonTooltipMood.Angry : DungeonTooltipMood.Happy, (won ? s_wins : s_defeats)[lot < 0.333f ? 0 : lot < 0.666f ? 1 : 2](summary.UsedGod));
                break;
            case DungeonTooltipType.DungeonCardBuy when m_model?.SelectedDungeon is var dungeon && dungeon != null:
                Set(DungeonTooltipMood.Happy, i18n.DisplayedTooltipCardBuy(dungeon.Id));
                break;
        }
    }

    public void Set(DungeonTooltipMood mood, string text)
    {
        m_happyMood.Active = mood == DungeonTooltipMood.Happy;
        m_angryMood.Active = mood == DungeonTooltipMood.Angry;
        m_text.Value = text;
        // The opening animation counts towards the time, and a further remark starts it anew.
        m_lastOpenedTime = Clock.Now;
        m_animatedMenu.Open();
        (mood == DungeonTooltipMood.Happy ? OnGorrimHappy : OnGorrimAngry)?.Invoke();
    }

    public void Close()
    {
        m_opened = false;
        m_animatedMenu.Close();
    }

    protected override void WhenCreated() => m_animatedMenu.OnOpenComplete += () => m_opened = true;

    protected override void EachFrame()
    {
        if (!m_opened)
            return;
        EventsUtils.ClickAnyWhere(Close);
        // The click may have closed it just now, hence the second look at the flag.
        if (m_opened && Clock.Now - m_lastOpenedTime > SECONDS)
            Close();
    }
}
