/*
 * Turns the fight on the screen into a list of text lines, read from live scene objects and
 * changing none of them. OfScreen starts with the lines of BoardText and appends its own in a
 * fixed order: board objects, cells, piles, trophies, hands, screen texts, turn state and
 * reserves. The private helpers each word one piece, such as a card, the signs on an object or the
 * path to a text.
 */
using System.Globalization;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Effects;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens.Drawing;
using Corvane.ZEP.Values;
using Engine;

namespace Trials;

/// <summary>Puts all that a player sees of a fight into words: the board with its numbers and signs, the cards, the counters.</summary>
internal static class FightText
{
    private static readonly (FightSide Side, PileType Type)[] s_piles =
        [(FightSide.Allied, PileType.Deck), (FightSide.Allied, PileType.Graveyard), (FightSide.Opponent, PileType.Deck), (FightSide.Opponent, PileType.Graveyard)];

    /// <summary>
    /// Needs a running fight: without a playground, a front screen or fight info it throws instead
    /// of giving fewer lines.
    /// </summary>
    public static List<string> OfScreen()
    {
        var (board, screen) = (ZepMain.Playground!.Board, ZepMain.FrontGameUI!);
        var lines = new List<string>(BoardText.OfView());
        // Families are sorted, so their order in the model doesn't change the line; a creature
        // without a lasting effect has nothing after "marked".
        lines.AddRange(board.Summons.Select(s => $"creature {s.Id}{(s.HasSummoningSickness ? " is new," : "")}{(s.HasRange ? " shoots," : "")} of {Join(s.Families.Order())}, "
            + $"{s.DamageBoost} more damage, tinted {s.ColorModifier}, marked {s.AttachedPersistentFx?.Effect}, {Signs(s)}"));
        lines.AddRange(board.Aoes.Select(a => $"area {a.Id}: {Signs(a)}"));
        lines.AddRange(board.Ovrins.Select(r => $"relic {r.Id}{(r.IsWounded ? " is wounded," : "")} limit {r.HitLimit}, tinted {r.ColorModifier}, {Signs(r)}"));
        for (int x = 0; x < BoardHelper.COLUMNS; x++)
        {
            // A column ends at the first row without a cell, so columns may differ in length. The
            // invariant culture keeps the decimal point the same on each machine: 0.5 is written
            // 0.50.
            for (int y = 0; board.GetBoardCell(new Coords(x, y)) is { } cell; y++)
                lines.Add(string.Create(CultureInfo.InvariantCulture, $"cell {x},{y} at {cell.TargetHeight:0.00}, {NameOf(cell.Renderer.Sprite)}"));
        }
        lines.AddRange(s_piles.Select(p => $"{p.Type} of {p.Side}: {board.GetPile(p.Side, p.Type).Count} cards"));
        // Trophies are found by the start of their name in the whole scene; if those objects are
        // renamed, their lines vanish without an error.
        lines.AddRange(Scene.All<TintedSpriteRenderer>().Where(static r => r.Name.StartsWith("RelicTrophy", StringComparison.Ordinal))
            .Select(static r => $"trophy in {NameOf(r.Transform.Parent)}: {NameOf(r.Sprite)}"));
        lines.Add($"own hand: {Join(screen.PlayerHandView.Cards.Select(Describe))}");
        lines.Add($"rival's hand: {Join(screen.OpponentHandView.Cards.Select(static c => c.CardInstanceId.Value))}");
        var texts = new List<Text>();
        screen.SceneObject.AllBelow(texts);
        // Texts on cards and in the chat are left out, and so are empty ones.
        lines.AddRange(texts.Where(static t => t.Value.Length > 0 && t.SceneObject.Above<CardView>(inactive: true) == null
            && t.SceneObject.Above<FastChatUI>(inactive: true) == null).Select(t => $"{PathOf(t, screen)}: {t.Value}"));
        lines.Add($"{ZepMain.FightInfo!.TurnState}, {FightWalk.Phase}, turn is {(screen.AlliedTurn ? "mine" : "the rival's")}, button {screen.EndOfTurnButton.SceneObject.ActiveInScene} "
            + $"{screen.EndOfTurnButton.Interactable} {screen.EndOfTurnButton.IsWaitingForClick}");
        lines.Add($"reserves {screen.GetPaReserve(FightSide.Allied)} {screen.GetPaReserve(FightSide.Opponent)}, seeds {screen.GetSeedReserve(FightSide.Allied)} {screen.GetSeedReserve(FightSide.Opponent)}");
        return lines;
    }

    /// <summary>
    /// Most flags show when true, but "unpaid" shows when the secondary cost can't be paid. Card 7
    /// with 3, 2, 4 and 5, affordable and usable, begins "7:3/2/4/5 paid usable".
    /// </summary>
    private static string Describe(CardView card)
        => $"{card.CardInstanceId.Value}:{card.Ap}/{card.At}/{card.Mp}/{card.Hp}{(card.EnoughActionPoints ? " paid" : "")}{(card.CanPaySecondaryCost ? "" : " unpaid")}{(card.IsCastRestricted ? " restricted" : "")}{(card.Usable ? " usable" : "")}{(card.HasTarget ? " has a target" : "")} '{card.Description}'";

    /// <summary>The numbers on something, with their colours, and all that hangs on it.</summary>
    private static string Signs(BoardObject o)
    {
        var (numbers, signs, effects) = (new List<SpriteTextRenderer>(), new List<SummonCapacity>(), new List<FightObjectFx>());
        o.SceneObject.AllBelow(numbers);
        o.SceneObject.AllBelow(signs);
        o.SceneObject.AllBelow(effects);
        // Sorting makes the text independent of the order in which the objects hang in the scene.
        // Signs already invalidated are skipped.
        return $"numbers {Join(numbers.Where(static n => n.Text.Length > 0).Select(static n => $"{n.Text}{n.Color}").Order())}, "
            + $"signs {Join(signs.Where(static s => !s.Invalidated).Select(static s => s.Name).Order())}, effects {Join(effects.Select(static e => e.Name).Order())}";
    }

    private static string NameOf(EngineObject? o) => o == null ? "nothing" : o.Name;

    /// <summary>
    /// Climbs from the component to just below the given ancestor: a Label in a Timer on the screen
    /// gives "Timer/Label". If the ancestor is never met, the path runs up to the root.
    /// </summary>
    private static string PathOf(Component what, Component above)
    {
        string path = what.Name;
        for (var at = what.Transform.Parent; at != null && at != above.Transform; at = at.Parent)
            path = $"{at.Name}/{path}";
        return path;
    }

    private static string Join<T>(IEnumerable<T> items) => string.Join(' ', items);
}
