/*
 * Shows a graveyard's cards in a pile under a title for its side, where SetInfo sets pile, side
 * and title together and later changes go straight to the pile, card by card.
 */
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>The cards of one side's graveyard.</summary>
public sealed partial class GraveyardUI : AnimatedMenu
{
    [Authored] private Text m_title;
    [Authored] private Text m_emptyText;
    [Authored] private Button m_background;
    [Authored] private PilePreview m_pile;

    public event Action? OnBackgroundClick;

    public FightSide FightSide { get; private set; }

    public void SetInfo(IReadOnlyList<ICardInstance> cards, FightSide side)
    {
        FightSide = side;
        // Anything but Allied gets the opponent's title.
        m_title.Value = GameSingleton.GetText(side == FightSide.Allied ? i18nTextKey.GRAVEYARD_ALLIED : i18nTextKey.GRAVEYARD_OPPONENT);
        m_pile.SetCards(cards);
        ShowWhetherEmpty();
    }

    public void AddCard(ICardInstance card)
    {
        m_pile.AddCard(card);
        ShowWhetherEmpty();
    }

    public void InsertCard(ICardInstance card, int index)
    {
        m_pile.InsertCard(card, index);
        ShowWhetherEmpty();
    }

    public void RemoveCard(CardInstanceId card)
    {
        m_pile.RemoveCard(card);
        ShowWhetherEmpty();
    }

    protected override void WhenStarted()
    {
        base.WhenStarted();
        // The event is read at each click, so handlers added after this still get called.
        m_background.Click += () => OnBackgroundClick?.Invoke();
    }

    /// <summary>
    /// Reads the pile's own count, so it must run after the pile has changed; at 0 the text
    /// replaces the pile, from 1 on the pile shows.
    /// </summary>
    private void ShowWhetherEmpty()
    {
        m_pile.SceneObject.Active = m_pile.ElementCount > 0;
        m_emptyText.SceneObject.Active = m_pile.ElementCount == 0;
    }
}
