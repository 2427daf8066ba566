/*
 * Lays cards out in a grid on a loaded CardStage, each in another state, to be looked at together.
 * Show does it from top to bottom through its local functions, which share one running place, so
 * the order of the calls decides where each card lies. ZepMain's factories must have been filled
 * by the stage before.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Engine;

namespace Trials;

/// <summary>All that can be said of a card, side by side.</summary>
internal static class CardStates
{
    /// <summary>
    /// Numbers of cards, not of printings; Printing throws if the content lacks one of them in the
    /// wanted kind.
    /// </summary>
    private const uint CAPLING = 3001, BATNIP = 3002, RESERVE = 555, SEED = 1187, MOSSBACK = 4004, BOMB = 3020, LIGHTHOUSE = 3033;

    private static readonly Colour s_off = new Colour32(0x77, 0x70, 0x9A);

    /// <param name="stage">Where they lie.</param>
    /// <param name="effects">Also what happens to cards, which never looks the same twice.</param>
    internal static void Show(CardStage stage, bool effects)
    {
        var fight = new SomeFight();
        // Set before the first card is made, so that a fight is there for each of them.
        ZepMain.CardFight = fight;
        int place = 0;
        Next(CAPLING);
        Next(CAPLING, foil: true);
        Next(LIGHTHOUSE);
        Next(LIGHTHOUSE, foil: true);
        Add(Next(MOSSBACK), "CardNew");
        var locked = Next(MOSSBACK);
        locked.SetColor(s_off);
        Add(locked, "CardLocked");
        Next(BOMB).SetColor(s_off);
        Next(BOMB).Highlight(true);

        var changed = Next(MOSSBACK);
        var printed = new CardCharac((SummonCardData)changed.TradingCard!.CardData!);
        changed.SetActionPoints(printed.CostAP + 1, printed);
        changed.SetLifePoints(printed.Life + 2, printed);
        changed.SetAttackPoints(1234, printed);
        changed.SetSilenced(true);
        // The key is the number of the printing, which CardStage.Show also uses as the instance
        // id. The counter is set before that card is made.
        fight.CardValues.SetCounter((int)Printing(BATNIP).Id.Value, new(3, 0, 5));
        Next(BATNIP);
        var hidden = Next(BOMB);
        hidden.SetCardInstance(new UnknownCardInstance(1));
        hidden.SetCardBack(ZepMain.DeckConfiguration!.GetCardBack(God.Thornel)!);
        var reserve = Place(ZepMain.PrefabFactory!.CardBonusPaPrefab.Copy(stage.Root));
        reserve.SetCardInstance(new CardInstance(-1, Printing(RESERVE)));
        reserve.SetPaReserve(4, withFX: false);
        var seeds = Place(ZepMain.PrefabFactory.CardSeedReservePrefab.Copy(stage.Root));
        seeds.SetCardInstance(new CardInstance(-2, Printing(SEED)));
        seeds.SetSeedReserve(3, withFX: false);
        var explained = Next(CAPLING);
        ZepMain.TooltipFactory!.CardCapacityTooltip!.Copy(stage.Root).AttachToCard(explained, HorizontalAlignement.RIGHT, VerticalAlignement.BOTTOM);

        // The explained card has place 13, so this skips 14 and 15, the rest of its row to the
        // right, and goes on at 16 in a new row.
        place += 2;
        var small = Next(BATNIP);
        small.IsSmall = true;
        // Comes after Next, which has already set the usual scale of 0.66.
        small.Transform.LocalScale = new(0.5f);
        if (!effects)
            return;
        With(Next(MOSSBACK), e => e.CardMouseOver = true);
        With(Next(MOSSBACK), e => e.Tint = true);
        With(Next(MOSSBACK), e => e.CardCrafting = true);

        CardView Next(uint id, bool foil = false) => Place(stage.Show(Printing(id, foil), 0, 0, 1));

        TradingCardAsset Printing(uint id, bool foil = false) => stage.Cards.First(c => c.CardDataAsset.Id.Value == id && c.Data!.IsFoil == foil);

        T Place<T>(T card) where T : CardView
        {
            card.Transform.LocalScale = new(0.66f);
            // Eight in a row: place 13 is column 5 of row 1, so x is 5 * 338 - 1183 = 507 and y is
            // 500 - 500 = 0.
            card.Transform.LocalPosition = new(place % 8 * 338 - 1183, 500 - place / 8 * 500, 0);
            place++;
            return card;
        }
    }

    /// <summary>
    /// Stands in for a fight, with only what ICardFight asks for.
    /// </summary>
    private sealed class SomeFight : ICardFight
    {
        public DynamicCardValuesDictionary CardValues { get; } = new();
        public bool IsTutorial => false;
        public IFightLooks Looks { get; } = new MatchPrefabsFactory();
    }

    /// <summary>
    /// Each card gets its own copy of the effects, bound to it by Init before one of them is
    /// switched on.
    /// </summary>
    private static void With(CardView card, Action<CardsEffects> change)
    {
        var effects = Content.Shared<SceneObject>("CardEffects")!.Copy(card.Transform).Get<CardsEffects>()!;
        effects.Init(card);
        change(effects);
    }

    /// <summary>
    /// The mark hangs below the card's visual and so follows its place and scale.
    /// </summary>
    private static void Add(CardView card, string mark) => Content.Shared<SceneObject>(mark)!.Copy(card.Visual);
}
