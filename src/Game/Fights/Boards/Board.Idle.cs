using Corvane.ZEP.Fights.Figures;

namespace Corvane.ZEP.Fights.Boards;

// While nobody plays, the figures live on.
public sealed partial class Board
{
    // In seconds: what one creature or the other does waits longer than the fear of the relics.
    private const float SHORTEST_REST = 6, LONGEST_REST = 14, FEAR = 4;

    private float m_untilStir = LONGEST_REST, m_untilFear = FEAR;

    protected override void EachFrame()
    {
        Camera.ManualUpdate(mayBegin: m_handlesInputs && CursorManager.IsEnabled && !InputUtility.IsPointerOverUI && !HasCardInHand);
        m_untilStir -= Clock.Delta;
        m_untilFear -= Clock.Delta;
        if (m_untilStir < 0)
        {
            m_untilStir = Chance.Between(SHORTEST_REST, LONGEST_REST);
            // Who moves while something happens seems to have a part in it.
            if (m_summons.Count > 0 && !PlayerPreferences.IsQualityLow && !IsInAction)
                m_summons[Chance.Between(0, m_summons.Count)].Stir();
        }
        if (m_untilFear < 0)
        {
            m_untilFear = FEAR;
            foreach (var relic in m_ovrins)
            {
                if (IsThreatened(relic))
                    relic.Tremble();
            }
        }
    }

    /// <summary>The player reads or carries one; his fingers mean it, and not the board.</summary>
    private static bool HasCardInHand => ZepMain.FrontGameUI is var screen && screen != null && screen.PlayerHandView.AnyCardInteraction;

    /// <summary>A creature of the other side stands before it, and it still has its secret.</summary>
    private bool IsThreatened(OvrinView relic)
    {
        if (relic.IsDead || relic.Revealed)
            return false;
        foreach (var summon in m_summons)
        {
            if (summon.IsMine != relic.IsMine && summon.Coords.y == relic.Coords.y && IsInFrontOfOvrin(summon))
                return true;
        }
        return false;
    }
}
