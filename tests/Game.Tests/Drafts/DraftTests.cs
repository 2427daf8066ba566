using Corvane.ZEP.Drafts;
using Corvane.ZEP.Screens;
using Game.Tests.Fights;

namespace Game.Tests.Drafts;

public sealed class DraftTests : IDisposable
{
    private DraftGame m_draft = null!;

    public void Dispose() => m_draft.Dispose();

    [Fact]
    public void AWholeRun()
    {
        m_draft = new();
        m_draft.Enter();
        var entrance = m_draft.Game.See<DraftEntranceUI>(UIMenu.Draft_EntranceUI);
        m_draft.Picture("draft-entrance");
        entrance = m_draft.Pay();
        m_draft.Picture("draft-gods-closed");
        m_draft.Click(entrance, "godChoiceButton");
        m_draft.Bench.Frames(60);
        m_draft.Picture("draft-gods-rolling");
        m_draft.Click(entrance, "godChoiceButton");
        m_draft.Game.Until(() => GameBench.Find<Engine.Button>(entrance, "godValidationButton").IsInteractable, "second");
        m_draft.Picture("draft-gods");
        m_draft.Click(entrance, "godValidationButton");
        var cards = m_draft.Game.See<DraftDeckBuildingUI>(UIMenu.Draft_DeckBuildingUI);
        m_draft.Picture("draft-cards-first");
        m_draft.PickThree(cards);
        for (int i = 0; i < 3; i++)
            m_draft.Game.Click(cards, $"card{i}");
        m_draft.Picture("draft-cards");
        m_draft.Click(cards, "validationButton");
        m_draft.Bench.Frames(60);
        var run = m_draft.PickCards(cards);
        m_draft.Picture("draft-run-new");
        m_draft.Click(run, "playButton");
        var walk = new FightWalk(m_draft.Game);
        m_draft.Game.See<Corvane.ZEP.Fights.Flow.MulliganUI>(UIMenu.MulliganUI);
        walk.ChooseHand();
        walk.GiveUp();
        m_draft.Picture("draft-fight-lost");
        walk.GoOn(null, () => FightWalk.IsOpen<DraftProgressionUI>(UIMenu.Draft_ProgressionUI));
        run = m_draft.Game.See<DraftProgressionUI>(UIMenu.Draft_ProgressionUI);
        m_draft.Picture("draft-run-back");
        m_draft.Bench.Frames(400);
        m_draft.Picture("draft-run-1");
        foreach (string fight in new[] { "won", "won", "won", "lost", "won", "won", "won", "won" })
            GameBench.Command($"draft/fight {fight}");
        m_draft.Bench.Frames(60);
        m_draft.Game.Until(() => GameBench.Has(run, "allInAllInButton"), "phase IV");
        m_draft.Bench.Frames(500);
        m_draft.Picture("draft-run-9");
        m_draft.Click(run, "allInAllInButton");
        m_draft.Game.See<DraftAllInPopup>(UIMenu.Draft_AllInPopupUI);
        m_draft.Picture("draft-all-in");
        m_draft.Bench.Key(Engine.Key.Escape);
        m_draft.Bench.Frames(60);
        m_draft.Click(run, "deckButton");
        m_draft.Picture("draft-run-deck");
        foreach (string fight in new[] { "won all-in", "won all-in", "won all-in" })
            GameBench.Command($"draft/fight {fight}");
        m_draft.Click(run, "gainsButton");
        m_draft.Game.See<DraftResultUI>(UIMenu.Draft_ResultUI);
        m_draft.Picture("draft-results-cup");
        m_draft.Bench.Frames(600);
        m_draft.Picture("draft-results");
    }

    [Fact]
    public void TheIntroductionIsSeenOnce()
    {
        m_draft = new(hasSeenIntroduction: false);
        m_draft.Enter();
        var ui = m_draft.Game.See<DraftIntroductionUI>(UIMenu.Draft_IntroductionUI);
        for (int words = 1; words <= 6; words++)
        {
            m_draft.Game.Until(() => GameBench.Find<Engine.Button>(ui, "clickZone").Interactable, $"words {words}");
            m_draft.Picture($"draft-intro-{words}");
            m_draft.Click(ui, "clickZone");
            m_draft.Bench.Frames(5);
            if (words is 3 or 4)
            {
                for (int i = 0; i < 8; i++)
                {
                    m_draft.Picture($"draft-intro-{words}-{i}");
                }
            }
        }
        m_draft.Game.See<DraftEntranceUI>(UIMenu.Draft_EntranceUI);
    }
}
