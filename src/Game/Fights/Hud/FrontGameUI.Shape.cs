using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Hud;

// How the screen fits windows of other shapes.
public sealed partial class FrontGameUI
{
    private const float WIDTH = 2732, HEIGHT = 1536;

    private static readonly (FightSide Side, PileType Type, CardKeyLocation Place)[] s_piles =
    [
        (FightSide.Allied, PileType.Deck, CardKeyLocation.OwnPile), (FightSide.Allied, PileType.Graveyard, CardKeyLocation.OwnGraveyard),
        (FightSide.Opponent, PileType.Deck, CardKeyLocation.OpponentPile), (FightSide.Opponent, PileType.Graveyard, CardKeyLocation.OpponentGraveyard),
    ];

    private Vector2 m_fitted;
    private PlaygroundView? m_fittedPlayground;
    private float m_smaller = 1;

    /// <summary>The board keeps its size in a narrow window. What lies around it gets smaller, and the piles stay where it tells their numbers.</summary>
    private void Fit()
    {
        var window = new Vector2(Displays.Width, Displays.Height);
        if (window == m_fitted && ZepMain.Playground == m_fittedPlayground)
            return;
        float smaller = Math.Min(1, window.X / window.Y * HEIGHT / WIDTH), before = ZepMain.Playground == m_fittedPlayground ? m_smaller : 1;
        (m_fitted, m_fittedPlayground, m_smaller) = (window, ZepMain.Playground, smaller);
        Get<Canvas>()!.Reference = new(WIDTH, HEIGHT / smaller);
        if (m_fittedPlayground != null)
            Run(FitPiles(m_fittedPlayground.Board, smaller / before));
    }

    private IEnumerator FitPiles(Board board, float scale)
    {
        // The canvas takes its new shape when it is next drawn.
        yield return null;
        yield return null;
        foreach (var (side, type, place) in s_piles)
        {
            var pile = board.GetPile(side, type).Transform;
            var at = m_cardAnimationController.GetReferenceLocation(place).Position;
            pile.Position = pile.Position with { X = at.X, Y = at.Y };
            pile.LocalScale *= new Vector3(scale, scale, 1);
        }
    }
}
