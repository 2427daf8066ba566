/*
 * Compares the views on the board and in the hands with the synchronized model and brings the
 * views into line. Mend is the way in and runs as a coroutine: views without a living state go
 * first, then missing areas and creatures are spawned and aligned, then relics, cells, hands and
 * piles follow. A missing object comes through the usual spawn instruction, fed with an event made
 * up from its state; a wrong value is set directly. Hands and piles need FrontGameUI and are left
 * out without it.
 */
using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Fights.Scripts.Instructions;

namespace Corvane.ZEP.Fights.Executors;

/// <summary>
/// When all has been seen, the board shows what the model holds, whatever failed on the way: a script that isn't there, an effect that
/// never ended. What had to be put right is told in the log.
/// </summary>
internal static class BoardMender
{
    /// <summary>
    /// Read once, as Enum.GetValues builds a new array at each call and the loop over it runs for
    /// each creature.
    /// </summary>
    private static readonly SummonProperty[] s_properties = Enum.GetValues<SummonProperty>();

    /// <summary>
    /// Made at the first spawn and kept. It holds nothing but a name, and is there because an
    /// instruction has to run within a sequence.
    /// </summary>
    private static ScriptSequence? s_bare;

    private static BoardSynchronizedState Model => ZepMain.BoardSynchronizedState!;

    private static Board View => ZepMain.Playground!.Board;

    public static IEnumerator Mend()
    {
        if (ZepMain.Playground == null || ZepMain.BoardSynchronizedState == null || ScriptManager.Reconnection)
            yield break;
        View.ForgetDestroyed();
        // What is gone leaves before anything is spawned, so a newcomer doesn't share its cell
        // with a leftover view.
        Remove(View.Summons, View.RemoveSummon);
        Remove(View.Aoes, View.RemoveAoe);
        // The places are copied first: the loop yields while something spawns, and a collection
        // that changed meanwhile could break the enumeration.
        foreach (var place in Model.GetAOELocations().ToList())
        {
            var area = Model.GetAoeAt(place.Coords).Value;
            if (ZepMain.GetFightObject<AoeController>(area.Id) == null)
                yield return Spawn(new InstructionSpawnAoe { InstantiateFx = false }, ContextFor(area, new NewAOEEvent(area.Id, OwnerOf(area), area.Coords, Shown(area), area.CardInstanceId, 0, null, null, null)));
            // Looked up again, since the view may have been spawned just now. Put accepts null, in
            // case the spawn brought none.
            Put(ZepMain.GetFightObject<AoeController>(area.Id), area);
        }
        foreach (var place in Model.GetSummonLocations().ToList())
        {
            var summon = Model.GetSummoningAt(place.Coords).Value;
            if (ZepMain.GetFightObject<SummonController>(summon.Id) == null)
                yield return Spawn(new InstructionSpawnSummon { InstantiateFx = false }, ContextFor(summon, new NewSummonEvent(summon.Id, OwnerOf(summon), summon.Coords, summon.TradingCardId, summon.CardInstanceId, false, false, 0, null, null, null)));
            // The spawn may have failed; without a view there is nothing to align, and the next
            // creature has its turn.
            var view = ZepMain.GetFightObject<SummonController>(summon.Id);
            if (view == null)
                continue;
            Put(view, summon);
            Mend(view, summon);
        }
        // Relics are only aligned, not spawned; one without a view is passed over.
        foreach (var relic in Model.GetOvrins())
        {
            var view = ZepMain.GetFightObject<OvrinView>(relic.Id);
            if (view != null)
                Mend(view, relic);
        }
        if (View.SettleCells() is > 0 and var cells)
            Log.Warning($"[BoardMender] {cells} cells lay too high or too low, and are put right now.");
        if (ZepMain.FrontGameUI == null)
            yield break;
        MendCards(FightSide.Allied);
        MendCards(FightSide.Opponent);
    }

    private static void MendCards(FightSide side)
    {
        var (fighter, hand) = (side.GetFighter(), ZepMain.GetHandView(side));
        // Of the opponent's hand only some cards are known; there it goes by their count.
        int surplus = side == FightSide.Allied ? int.MaxValue : hand.CardCount - fighter.HandCardCount;
        // Of the own hand, whatever the model doesn't list goes. With 6 cards shown for the
        // opponent and 5 in the model, surplus is 1 and at most one unlisted card goes; a negative
        // surplus takes none.
        foreach (var card in hand.Cards.Where(c => !fighter.HandCardInstanceIds.Contains(c.CardInstanceId.Value)).Take(surplus).ToList())
            TakeAway(card);
        // One that was still flying when it was put there stands there twice.
        foreach (var card in hand.Cards.GroupBy(static c => c.CardInstanceId).SelectMany(static g => g.Skip(1)).Take(Math.Max(0, hand.CardCount - fighter.HandCardCount)).ToList())
            TakeAway(card);
        // Counted after the removals above: with 5 cards in the model and 4 shown, at most one is
        // added, and with equal counts none. A card that isn't in the deck list is made with
        // trading card 0, so it comes without a face.
        foreach (int id in fighter.HandCardInstanceIds.Where(id => !hand.Contains(new CardInstanceId(id))).Take(fighter.HandCardCount - hand.CardCount).ToList())
        {
            Log.Warning($"[BoardMender] The card {id} has come to the hand, and is shown now.");
            hand.AddCard(ZepMain.CreateHiddenCardView(fighter.GetCardFromDeck(id) ?? FightModel.MakeCardInstance(id, 0), fighter));
        }
        // The piles are filled with the model's full counts next. A difference left over from
        // CardMovedExecutor.RefreshPile would be counted again at the next card, so it is dropped
        // first.
        fighter.ClearUnseen();
        View.GetPile(side, PileType.Deck).Fill(fighter.DeckCardCount);
        View.GetPile(side, PileType.Graveyard).Fill(fighter.GraveyardCardCount);

        void TakeAway(CardView card)
        {
            Log.Warning($"[BoardMender] The card {card.CardInstanceId.Value} has left the hand, and is taken away now.");
            var gone = hand.RemoveCard(card.CardInstanceId);
            if (gone != null)
                gone.SceneObject.Destroy();
        }
    }

    /// <summary>
    /// Values that go through Set leave a line in the log; movement, resistance, silence,
    /// protection and properties are copied without one. Each logged value is compared first, so a
    /// creature that is right stays quiet.
    /// </summary>
    private static void Mend(SummonController view, SummonSynchronizedState known)
    {
        if (view.IsMine != known.IsMine)
            Set(view, "side", () => view.ChangeTeam(known.IsMine));
        // A figure whose fade was cut short, at an alpha of 0.5 for instance, is faded in; one at
        // 0.97 counts as visible.
        if (view.MovieClip.Multiplier.A < 0.95f)
            Set(view, "figure", view.FadeIn);
        if (view.Attack != known.Attack)
            Set(view, "attack", () => view.Attack = known.Attack);
        if (view.Life != known.Life)
            Set(view, "life", () => view.Life = known.Life);
        if (view.Armor != known.Armor)
            Set(view, "armour", () => view.Armor = known.Armor);
        (view.MovementPoints, view.Resistance, view.IsSilenced) = (known.Movement, known.Resistance, known.IsSilenced);
        (view.FightObjectProtected, view.FightObjectProtecting) = (known.FightObjectProtected, known.FightObjectProtecting);
        foreach (var property in s_properties)
        {
            if (view.HasProperty(property) == known.HasProperty(property))
                continue;
            if (known.HasProperty(property))
                view.SetProperty(property);
            else
                view.UnsetProperty(property);
        }
    }

    private static void Mend(OvrinView view, OvrinSynchronizedState known)
    {
        // Life and IsDead change together, and the effect of the fall is shown only if the view
        // didn't know of it yet. A fallen relic gets no further alignment, neither of life nor of
        // cloth.
        if (known.IsDestroyed && !view.IsDead)
        {
            Set(view, "fall", () => (view.Life, view.IsDead) = (0, true));
            view.InstantiateDestroyedFx();
        }
        if (known.IsDestroyed)
            return;
        if (view.Life != known.Life)
            Set(view, "life", () => view.Life = known.Life);
        if (view.Revealed != known.Revealed)
            Set(view, "cloth", () => (view.Type, view.Revealed) = (known.Type, known.Revealed));
    }

    /// <summary>Takes away what has left the board.</summary>
    private static void Remove<T>(IReadOnlyList<T> views, Action<T> remove) where T : FightObject
    {
        // Backwards, because remove may shorten the list that is being walked: once index 2 of
        // three is gone, 1 and 0 still point to the right views.
        for (int i = views.Count - 1; i >= 0; i--)
        {
            var view = views[i];
            // A state that is missing fails this pattern just as a removed one does, so both lose
            // their view.
            if (Model.Get(view.Id) is { IsRemoved: false })
                continue;
            Set(view, "end", () => remove(view));
            view.SceneObject.Destroy();
        }
    }

    private static void Put(BoardObject? view, FightObjectSynchronizedState known)
    {
        var place = new Vector3(known.Coords.x, known.Coords.y, 0);
        if (view == null || view.LocalIsoPosition == place)
            return;
        Set(view, "place", () => view.LocalIsoPosition = place);
        // Told after the view has its new position, since the cell it belongs to depends on that.
        View.UpdateContainerCell(view);
    }

    private static IEnumerator Spawn(BaseInstruction spawn, ScriptContext context)
    {
        Log.Warning($"[BoardMender] {context.Trigger!.EventType}: what came wasn't shown, and is now.");
        if (s_bare == null)
            s_bare = new() { Name = nameof(BoardMender) };
        yield return Routine.Safe(spawn.Execute(new(s_bare, context)));
    }

    /// <summary>
    /// The log comes before the change, so the line is there even if the change throws.
    /// </summary>
    private static void Set(FightObject view, string what, Action set)
    {
        Log.Warning($"[BoardMender] The {what} of #{view.Id} wasn't shown, and is now.");
        set();
    }

    private static ScriptContextTargetCell ContextFor(FightObjectSynchronizedState known, GameEvent evt) => new(evt, new(known.Coords.x, known.Coords.y, 0));

    /// <summary>
    /// The state knows only a side, while the made-up events want the index of a fighter.
    /// </summary>
    private static int OwnerOf(FightObjectSynchronizedState known) => (known.IsMine ? ZepMain.FightInfo!.Allied : ZepMain.FightInfo!.Opponent).Index;

    /// <summary>A hidden trap of the opponent lies there as any trap.</summary>
    private static uint Shown(AoeSynchronizedState area) => DisplayedCards.GetTradingCardIdToDisplay(area.IsMine ? FightSide.Allied : FightSide.Opponent, area.TradingCardId);
}
