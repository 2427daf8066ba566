/*
 * Replaces single steps of the fight's phases for lessons. Preparation loads the lesson's screens
 * and then starts its script through TutoFightStateMachine; the playground phase lets the script
 * speak after the intro. The mulligan phase skips the choice in early lessons and hands the cards
 * to the script, and the end phase unloads the screens and releases the script. Preparation and
 * end belong together: what the one creates, the other takes away.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Flow;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.GamesInitPublicProtocol;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Tutorials;

// The phases of a lesson's fight, where they differ from any other's.

public sealed partial class TutoPrepareFightState : PrepareFightState
{
    protected override IEnumerator CreateLoadingUI(Action<FightLoadingUI?> made)
    {
        yield return UICreator.Instance.CreateUIAsync<TutoFightLoadingUI>(UIMenu.TutoFightLoadingUI, CanvasLevel.Standard, gameObjectActive: false);
        var ui = UICreator.Instance.GetUI<TutoFightLoadingUI>(UIMenu.TutoFightLoadingUI);
        // After a reconnection the loading screen is still handed on, but Begin isn't called.
        if (ui != null && !ZepMain.FightInfo!.IsReco)
            ui.Begin((int)ZepMain.FightInfo.FightConfig.GameType);
        made(ui == null ? null : ui);
    }

    protected override IEnumerator LoadFight()
    {
        yield return base.LoadFight();
        yield return UICreator.Instance.CreateUIAsync<TutoUI>(UIMenu.TutoUI, CanvasLevel.Standard);
        yield return UICreator.Instance.CreateUIAsync<DialogUI>(UIMenu.TutoDialogUI, CanvasLevel.Standard, gameObjectActive: false);
        // Comes last, since the executor's routines reach for the screens through TutoManager.Ui
        // and DialogUi.
        yield return ((TutoFightStateMachine)Machine).Initialize();
    }
}

public sealed partial class TutoPreparePlaygroundFightState : PreparePlaygroundFightState
{
    protected override IEnumerator PlayIntro()
    {
        yield return base.PlayIntro();
        yield return TutoManager.Ask(TutoManager.OnAfterPreparePlayground);
    }
}

/// <summary>In the first lessons nobody chooses cards, and the script deals them when their time has come.</summary>
public sealed partial class TutoMulliganState : MulliganState
{
    /// <summary>
    /// Filled when the rival's mulligan is reported and passed to the script in OnMulliganDone; it
    /// stays empty where the player has a choice.
    /// </summary>
    private readonly List<UnknownCardInstance> m_opponentCardList = [];

    /// <summary>
    /// Compares the order of the steps: Tuto2Reward and whatever ranks below it go without a
    /// choice, Tuto3 has one.
    /// </summary>
    public static bool UseTutoMulligan => ZepMain.PlayerProfile!.TutoStep <= TutorialStep.Tuto2Reward;

    /// <summary>
    /// In the fight of TutorialStep2 the rival's cards are only collected here, so dealing them is
    /// left to whoever receives OnMulliganTerminated, for instance with PushMulliganCardsToHands.
    /// </summary>
    public static bool PushCardToHand => ZepMain.FightInfo!.FightConfig.GameType != GameType.TutorialStep2;

    protected override bool HasChoice => !UseTutoMulligan;

    protected override IEnumerator Terminate(bool transition, FightStateBehaviour? nextState)
    {
        // This method is no iterator, so the hook runs at the call itself, before the first step
        // of the base routine.
        TutoManager.OnMulliganFullyOver?.Invoke();
        return base.Terminate(transition, nextState);
    }

    protected override IEnumerator OnPlayerMulliganDone(IReadOnlyList<int> removed, IReadOnlyList<CardInfo> added, IReadOnlyList<CardInfo> bonus)
        => HasChoice ? base.OnPlayerMulliganDone(removed, added, bonus) : Nothing();

    protected override IEnumerator OnOpponentMulliganDone(IReadOnlyList<int> cards, int changed)
    {
        if (HasChoice)
            return base.OnOpponentMulliganDone(cards, changed);
        // The work is done at the call, and the routine returned at the end is empty. Anything
        // that has to wait for a frame would need an iterator of its own.
        m_opponentCardList.AddRange(cards.Select(static c => new UnknownCardInstance(c)));
        var fight = ZepMain.FightInfo!;
        ZepMain.Playground!.Board.GetPile(FightSide.Opponent, PileType.Deck).Fill(fight.Opponent.DeckCardCount);
        if (PushCardToHand)
        {
            foreach (var card in m_opponentCardList)
                ZepMain.InstantiateCard(card, fight.Opponent, CardLocation.OpponentPile, CardLocation.OpponentHand, animate: true);
        }
        return Nothing();
    }

    protected override void OnMulliganDone()
    {
        // The script gets both hands before the base goes on, so it can set itself up for what
        // follows.
        if (!HasChoice)
            TutoManager.OnMulliganTerminated?.Invoke(Machine.OpeningHand!, m_opponentCardList);
        base.OnMulliganDone();
    }

    private static IEnumerator Nothing()
    {
        yield break;
    }
}

public sealed partial class TutoEndFightState : EndFightState
{
    protected override IEnumerator Terminate(bool transition, FightStateBehaviour? nextState)
    {
        // The base ends first, while the lesson's screens still exist; the script is released
        // after they have been unloaded.
        yield return base.Terminate(transition, nextState);
        UICreator.Instance.UnloadUI(UIMenu.TutoUI);
        UICreator.Instance.UnloadUI(UIMenu.TutoDialogUI);
        ((TutoFightStateMachine)Machine).Release();
    }
}
