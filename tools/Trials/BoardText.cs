/*
 * Writes the model and the shown board as two sorted lists of lines in the same words, so that
 * equal lists mean equal boards. OfModel and OfView share Summon, Relic and Owner for this, and a
 * change of wording there reaches both. For summons and areas the model's lines end in "is seen",
 * and OfView writes the same end only if the object is visible and in its place. CompareCards and
 * CompareCells work otherwise: they give a line for each difference and nothing when all agree.
 * Everything is read through ZepMain, so a fight and its playground must exist.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;

namespace Trials;

/// <summary>Puts the board into words twice, as the model holds it and as it is shown, so that the two can be compared.</summary>
internal static class BoardText
{
    /// <summary>
    /// One fixed order of properties for both sides, so that the same set gives the same text.
    /// </summary>
    private static readonly SummonProperty[] s_properties = Enum.GetValues<SummonProperty>();

    private static BoardSynchronizedState Model => ZepMain.BoardSynchronizedState!;

    private static Board View => ZepMain.Playground!.Board;

    public static List<string> OfModel()
    {
        var lines = new List<string>();
        foreach (var s in Model.GetSummonLocations().Select(l => Model.GetSummoningAt(l.Coords).Value))
        {
            lines.Add(Summon(s.Id, s.IsMine, s.Coords, s.Attack, s.Life, s.Armor, s.Movement, s.Resistance, s.IsSilenced, s.HasProperty,
                s.FightObjectProtected, s.FightObjectProtecting) + " is seen");
        }
        lines.AddRange(Model.GetAOELocations().Select(l => Model.GetAoeAt(l.Coords).Value)
            .Select(a => $"area {a.Id} of {Owner(a.IsMine)} at {a.Coords} is seen"));
        // A destroyed relic is written with 0 life and as revealed, whatever the state still
        // holds. If the view shows it with 5 life, the lines differ.
        lines.AddRange(Model.GetOvrins().Where(o => !Model.BlockedRows.Contains(o.Coords.y)).Select(o => Relic(o.Id, o.IsMine, o.Coords, o.IsDestroyed ? 0 : o.Life, o.IsDestroyed,
            o.IsDestroyed || o.Revealed, o.Type)));
        // The two sides may list their objects in different orders; sorting by plain character
        // values makes them comparable under any language.
        lines.Sort(StringComparer.Ordinal);
        return lines;
    }

    public static List<string> OfView()
    {
        var lines = new List<string>();
        foreach (var s in View.Summons)
        {
            // A summon that is less than 95 % opaque counts as unseen, for example at 0.9 in the
            // middle of a fade. Only the others are checked for their place.
            lines.Add(Summon(s.Id, s.IsMine, s.Coords, s.Attack, s.Life, s.Armor, s.MovementPoints, s.Resistance, s.IsSilenced, s.HasProperty,
                s.FightObjectProtected, s.FightObjectProtecting) + (s.MovieClip.Multiplier.A < 0.95f ? " can't be seen" : Place(s)));
        }
        lines.AddRange(View.Aoes.Select(a => $"area {a.Id} of {Owner(a.IsMine)} at {a.Coords}{Place(a)}"));
        lines.AddRange(View.Ovrins.Select(o => Relic(o.Id, o.IsMine, o.Coords, o.Life, o.IsDead, o.IsDead || o.Revealed, o.Type)));
        lines.Sort(StringComparer.Ordinal);
        return lines;
    }

    /// <summary>Hands and piles, whose pictures follow the latest that is known.</summary>
    public static IEnumerable<string> CompareCards()
    {
        foreach (var side in new[] { FightSide.Allied, FightSide.Opponent })
        {
            var fighter = ZepMain.FightInfo!.GetFighter(side);
            var hand = ZepMain.GetHandView(side);
            string seen = string.Join(' ', hand.Cards.Select(c => c.CardInstanceId.Value).Order());
            string known = string.Join(' ', fighter.HandCardInstanceIds.Order());
            // The own hand is compared card by card, in order of the ids, so 7 3 and 3 7 are the
            // same. Of the rival's hand only the number of cards is compared.
            if (side == FightSide.Allied ? seen != known : hand.CardCount != fighter.HandCardCount)
                yield return $"hand of {side}: {fighter.HandCardCount} cards ({known}), {hand.CardCount} are shown ({seen})";
            foreach (var hidden in hand.Cards.Where(c => !c.SceneObject.ActiveInScene))
                yield return $"hand of {side}: the card {hidden.CardInstanceId.Value} can't be seen";
            foreach (var (type, count) in new[] { (PileType.Deck, fighter.DeckCardCount), (PileType.Graveyard, fighter.GraveyardCardCount) })
            {
                // A pile shows 40 cards at most: for 52 cards 40 are expected, for 12 just 12.
                if (View.GetPile(side, type).Count != Math.Min(count, 40))
                    yield return $"{type} of {side}: {count} cards, {View.GetPile(side, type).Count} are shown";
            }
        }
    }

    /// <summary>Cells rest at one height, except under traps and under those who strike relics.</summary>
    public static IEnumerable<string> CompareCells()
    {
        for (int x = 1; x < BoardHelper.COLUMNS - 1; x++)
        {
            // Goes up the column until there is no cell, so the number of rows needn't be known.
            // The outermost columns are left out.
            for (int y = 0; View.GetBoardCell(new Coords(x, y)) is { } cell; y++)
            {
                bool isSpecial = View.Aoes.Any(a => a.Parent == cell && a.Is(AoeType.Trap))
                    || View.Summons.Any(s => s.Parent == cell && x == BoardHelper.GetInFrontOfOvrinColumn(s.IsMine));
                // The two sides are equal in both wrong cases: a special cell that rests at 0, and
                // a usual one that doesn't, say at 0.20. Blocked rows aren't judged.
                if (!Model.BlockedRows.Contains(y) && isSpecial == MathF.Abs(cell.BaseHeight) < 0.01f)
                    yield return $"cell {x},{y} rests at {cell.BaseHeight:0.00}";
            }
        }
    }

    private static string Owner(bool isMine) => isMine ? "mine" : "the rival";

    /// <summary>
    /// The position must match exactly, so a figure on its way at 2.5 is reported. It must also
    /// hang below its own cell and be active.
    /// </summary>
    private static string Place(BoardObject o)
    {
        var place = o.LocalIsoPosition;
        bool isThere = place.X == o.Coords.x && place.Y == o.Coords.y && o.Parent == View.GetBoardCell(o.Coords) && o.SceneObject.ActiveInScene;
        return isThere ? " is seen" : $" is beside its cell: {place}";
    }

    /// <summary>
    /// A missing guard or guarded one is null and leaves its place in the text empty, on both sides
    /// alike.
    /// </summary>
    private static string Summon(int id, bool isMine, Coords at, int attack, int life, int armor, int movement, int resistance, bool isSilenced,
        Func<SummonProperty, bool> has, int? guarded, int? guard)
        => $"summon {id} of {Owner(isMine)} at {at}: {attack} attack, {life} life, {armor} armour, {movement} steps, {resistance} resistance"
            + $"{(isSilenced ? ", silenced" : "")}, {string.Join(' ', s_properties.Where(has))}, guards {guarded}, guarded by {guard}";

    /// <summary>
    /// The type is written only for a revealed relic, so a view that holds another type for a
    /// hidden one makes no difference.
    /// </summary>
    private static string Relic(int id, bool isMine, Coords at, int life, bool isGone, bool isRevealed, OvrinType type)
        => $"relic {id} of {Owner(isMine)} at {at}: {life} life{(isGone ? ", gone" : "")}{(isRevealed ? $", revealed as {type}" : "")}";
}
