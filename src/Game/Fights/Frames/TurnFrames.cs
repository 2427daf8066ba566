/*
 * Runs the opponent's turn on the player's screen. A card the player tries to drag is answered
 * with a message, and against a human opponent a routine keeps picking a random card of his hand,
 * previews it and lets it go. The constructor starts both, and Dispose ends them.
 */
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Network;

namespace Corvane.ZEP.Fights.Frames;

/// <summary>What is seen of the opponent in his turn: he seems to read his cards, unless he is a machine. The player may not play.</summary>
public sealed class OpponentTurnFrame : ZepMessageFrame
{
    // Seconds between cards that are read, and for each.
    private const float SHORTEST = 0.5f, LONGEST = 3;

    private readonly HandView m_hand;
    private readonly Routine m_simulateActivityCouroutine;

    public OpponentTurnFrame(IStrell1LikeConnection connection) : base(connection)
    {
        GameSingleton.Instance.OnCardDragError += OnCardDragError;
        m_hand = ZepMain.GetHandView(FightSide.Opponent);
        if (!ZepMain.FightInfo!.OpponentIsIA)
            m_simulateActivityCouroutine = GameSingleton.Instance.Run(SimulateExamineCard(m_hand));
    }

    public override void Dispose()
    {
        if (GameSingleton.HasInstance)
            GameSingleton.Instance.OnCardDragError -= OnCardDragError;
        m_simulateActivityCouroutine.Stop();
        // The routine may have been stopped between start and end of a preview, which would then
        // stay.
        if (m_hand != null)
            m_hand.StopCardPreviewSimulation();
        base.Dispose();
    }

    private static void OnCardDragError(CardView card, bool isDragEnabled)
        => ZepMain.FrontGameUI!.Tell(GameSingleton.GetText(i18nTextKey.OPPONENT_TURN));

    private static IEnumerator SimulateExamineCard(HandView hand)
    {
        while (true)
        {
            yield return Waitable.Seconds(Chance.Between(SHORTEST, LONGEST));
            // The hand may have been destroyed during the wait, so it is tested after each one.
            if (hand == null)
                yield break;
            // An empty hand may fill again. The loop begins with a wait, so this doesn't spin.
            if (hand.CardCount == 0)
                continue;
            hand.StartCardPreviewSimulation(Chance.Between(0, hand.CardCount));
            yield return Waitable.Seconds(Chance.Between(SHORTEST, LONGEST));
            if (hand == null)
                yield break;
            hand.StopCardPreviewSimulation();
        }
    }
}
