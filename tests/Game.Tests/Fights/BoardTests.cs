/*
 * Checks the rules of the board without a scene: columns and rows, the targets a card may have,
 * the preview of what it affects, and how places are named to the server. Each test creates a
 * FightBench, which sets up the fight that the static BoardHelper and the services of ZepMain then
 * answer for, so it must exist before they are asked. Events applied to the bench put creatures,
 * areas and blocked rows in place.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Game.Tests.Fights;

/// <summary>The board as either player sees it. That client and server offer the same targets is shown by the fights that are
/// followed.</summary>
public class BoardTests
{
    [Theory]
    [InlineData(0, 0, 9, 8, 1, 1, 5)]
    [InlineData(1, 9, 0, 1, 8, 5, 9)]
    public void Columns_are_counted_from_the_own_relics(int myIndex, int own, int other, int lastOwn, int lastOther, int from, int to)
    {
        using var fight = new FightBench(myIndex);
        Assert.Equal((own, other), (BoardHelper.GetColumn(FightSide.Allied, 0), BoardHelper.GetColumn(FightSide.Opponent, 0)));
        Assert.Equal((lastOwn, lastOther), (BoardHelper.GetInFrontOfOvrinColumn(true), BoardHelper.GetInFrontOfOvrinColumn(false)));
        // Columns 1 to 4 seen from the own relics give the bounds 1 and 5, the end being one past
        // the last column. For the second player they are columns 8 down to 5 of the board, hence
        // 5 and 9.
        Assert.Equal(new(from, to), BoardHelper.GetColumnBounds(FightSide.Allied, 1, 4));
        Assert.True(BoardHelper.IsInSide(new(own, 4), FightSide.Allied) && !BoardHelper.IsInSide(new(own, 5), FightSide.Allied));
    }

    [Fact]
    public void Blocked_rows_are_gone_round()
    {
        // With rows 3 and 4 blocked, the search that is asked with true comes from the last row
        // and finds 2, the other one starts at 0. If all five rows are blocked, row 4 is returned
        // nevertheless.
        using var fight = new FightBench();
        Assert.Equal((2, 0), (BoardHelper.GetFirstRow(true, new HashSet<int> { 3, 4 }),
            BoardHelper.GetFirstRow(false, new HashSet<int> { 3, 4 })));
        Assert.Equal((4, 0), (BoardHelper.GetFirstRow(true, new HashSet<int> { 0, 1, 2, 3, 4 }),
            BoardHelper.GetCenterRow(new HashSet<int> { 2 })));
        Assert.Equal((4, 0), (BoardHelper.GetCenterRow(FightSide.Allied, 3, null), BoardHelper.GetCenterRow(FightSide.Opponent, 3, null)));
        // From here on the bench with three rows is the one that is asked: eight columns by three
        // rows make the 24 targets.
        using var small = new FightBench(rows: 3);
        Assert.Equal((24, 5), (BoardHelper.GetCardTargets(null, 1, 8, FightSide.Allied).Count(),
            BoardHelper.GetCardTargetsForColumn(3, null).Count()));
    }

    [Fact]
    public void Second_targets_are_looked_for_around_the_first()
    {
        // The last target kind below isn't handled and logs an error, which has to be announced
        // beforehand.
        LoggedErrors.Expect("GlobalFightObject");
        using var fight = new FightBench();
        // In front of the creature at 3,2 lie columns 4, 5 and 6, and the rival at 5,2 takes the
        // middle one. Of the two areas, the one at 6,1 remains as a second target, because the
        // other lies in the first target's own cell.
        fight.Apply(fight.Summon(20, 0, 3, 2), fight.Summon(21, 1, 5, 2), fight.Area(30, 1, 3, 2, 4), fight.Area(31, 1, 6, 1, 4));
        var first = new CardTargetCell(new(3, 2));

        Assert.Equal(["4,2", "6,2"], Targets(CastTarget.EmptyCellInFrontUpTo3Away, first));
        Assert.Equal(["3,1", "3,3"], Targets(CastTarget.EmtpyAdjacentCellOnAdjacentRow, first));
        Assert.Equal(["6,1"], Targets(CastTarget.AoeTrap, first));
        // A target that depends on the first one yields an empty list when there is none, and
        // doesn't fail.
        Assert.Empty(Targets(CastTarget.EmptyCellInFrontUpTo3Away, null));
        Assert.Empty(Targets(CastTarget.GlobalFightObject, null));
        Assert.EndsWith("[CardTargetValidator] castTarget not handled: GlobalFightObject", Assert.Single(fight.Problems));

        string[] Targets(CastTarget target, CardTargetLocationPlayable? primary)
            => [.. ZepMain.CardTargetValidator.GetValidTargets(fight.Card(1, 2), target, primary).Cast<CardTargetCell>()
                .Select(c => $"{c.Coords.x},{c.Coords.y}")];
    }

    [Fact]
    public void Preview_shows_also_what_cannot_be_aimed_at()
    {
        using var fight = new FightBench();
        fight.Apply(fight.Summon(20, 1, 3, 2), fight.Event(EventType.PropertyApplied, null, 20, (int)SummonProperty.Untargetable),
            fight.Event(EventType.BlockedRow, null, 0));
        var (card, at) = (fight.Card(1, 2), new CardTargetCell(new(3, 2)));
        var preview = ZepMain.CardTargetAffectedSelector;

        Assert.Empty(ZepMain.CardTargetValidator.GetValidTargets(card, CastTarget.AnySummon, null));
        // The preview passes over the untargetable property that stops the validator, but other
        // conditions still count, as the next kind of target shows.
        Assert.Single(preview.GetAffectedTargets(card, CastTarget.AnySummon, at));
        Assert.Empty(preview.GetAffectedTargets(card, CastTarget.OpponentSummonEqual2AT, at));
        // The blocked row 0 leaves 4 of the column's 5 cells. In the row, the two relic columns
        // are left out, which makes 8 of 10.
        Assert.Equal((4, 8), (preview.GetAffectedTargets(card, CastTarget.AnyColumn, at).Count(),
            preview.GetAffectedTargets(card, CastTarget.AnyRow, at).Count()));
    }

    /// <summary>A creature that can't walk can still be moved, and one that counts its turns doesn't strike back.</summary>
    [Fact]
    public void What_a_creature_got_is_explained_as_what_it_is()
    {
        using var fight = new FightBench();
        fight.Apply(fight.Summon(20, 0, 3, 2), fight.Event(EventType.PropertyApplied, null, 20, (int)SummonProperty.NoMovementPoints),
            fight.Change(EventType.HitBoosted, null, 20, 0, 2));
        ZepMain.Fight!.CardValues.SetCounter(120, new(2, 2, 0));
        // Exactly these two are expected, in this order; the counter adds no entry of its own.
        Assert.Equal([CardCapacity.PM, CardCapacity.Vulnerability], StandingCapacities.Of(FightBench.Board.GetSummoningAt(new(3, 2)).Value));
    }

    [Fact]
    public void Places_are_told_to_the_server_by_their_kind()
    {
        using var fight = new FightBench(myIndex: 1);
        var cell = new CardTargetCell(new(3, 2));
        // The same cell becomes a row for a card that is cast on rows, and its y is the row's
        // index. Cell and row stay unequal although the cell lies in that row, so places must be
        // translated before they are compared.
        var row = ZepMain.CardTargetValidator.TranslateCardTargetForCard(cell, new SpellCardData { CastTarget = CastTarget.AnyRow })!;
        Assert.Equal(2, row.ToProto().RowIndex);
        Assert.True(!cell.Equals(row) && cell.IsRow && row.Equals(new CardTargetRow(2)));
        // Seen by the second player, the allied god comes first and is the SecondPlayerGod to the
        // server.
        Assert.Equal(["SecondPlayerGod", "FirstPlayerGod"], FightSide.AlliedOrOpponent.ToLocation().Select(g => $"{g.ToProto().LocType}"));
        Assert.False(ZepMain.CardTargetValidator.IsValid(fight.Card(1, 2), CastTarget.Cell,
            new CardTargetDeck(FightSide.Allied, PileType.Deck)));
    }
}
