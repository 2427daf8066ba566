using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    // The same object may hold several locks.
    private static readonly List<SceneObject> s_boardInputDisableBy = new(2);

    /// <summary>What of the current fight stands on the screen; null outside fights, like what is read from it.</summary>
    public static FightStage? FightStage => CardFight as FightStage;

    /// <summary>The screen around the board; there during a fight.</summary>
    public static FrontGameUI? FrontGameUI => FightStage?.FrontGameUI;

    /// <summary>The board's view; fills itself in when created, and out when destroyed.</summary>
    public static PlaygroundView? Playground { get; set; }

    /// <summary>Explains what the pointer rests on; there as long as the board is.</summary>
    public static MatchTooltipFactory? MatchTooltipFactory { get; set; }

    /// <summary>There from the first quick chat on.</summary>
    public static FastChat? FastChat { get; set; }

    public static MatchPrefabsFactory? MatchPrefabsFactory => FightStage?.MatchPrefabsFactory;
    public static OvrinDictionary? OvrinDictionary => FightStage?.OvrinDictionary;
    public static BoardCellEffectDictionary? BoardCellEffectDictionary => FightStage?.BoardCellEffectDictionary;
    public static CardAnimationMovementDictionnary? CardMovementDictionnary => FightStage?.CardMovementDictionnary;

    /// <summary>The board takes no input while this is above 0.</summary>
    public static int DisableBoardInputCount => s_boardInputDisableBy.Count;

    public static bool BoardInputDisableByContains(SceneObject by) => s_boardInputDisableBy.Contains(by);

    /// <summary>Locks the board's input for an object, or gives one of its locks back.</summary>
    public static void DisableBoardInput(bool disable, SceneObject by)
    {
        if (disable)
            s_boardInputDisableBy.Add(by);
        else
            s_boardInputDisableBy.Remove(by);
        var (screen, playground) = (FrontGameUI, Playground);
        if (screen != null)
            screen.BlockRaycasts = DisableBoardInputCount == 0;
        if (playground != null)
            playground.Board.UpdateInputsState();
    }

    public static HandView GetHandView(FightSide side)
        => side.IsMine() ? FrontGameUI!.PlayerHandView : FrontGameUI!.OpponentHandView;

    public static HandView GetHandView(int playerIndex) => GetHandView(FightInfo!.GetSide(playerIndex));

    public static HandView? GetSeedHandView(FightSide side)
        => side.IsMine() ? FrontGameUI!.PlayerHandViewReserveSeed : FrontGameUI!.OpponentHandViewReserveSeed;

    /// <summary>Shows a card that comes into the player's hand; without the way there, it lies there at once.</summary>
    public static void InstantiateCardInOwnHand(ICardInstance card, bool animate)
        => InstantiateCard(card, FightInfo!.Allied, CardLocation.Nowhere, CardLocation.OwnHand, animate);

    public static void InstantiateCardInOpponentHand(UnknownCardInstance card, bool animate)
        => InstantiateCard(card, FightInfo!.Opponent, CardLocation.Nowhere, CardLocation.OpponentHand, animate);

    /// <summary>Makes a card's view and lets it come from one place to another.</summary>
    public static void InstantiateCard(ICardInstance card, Fighter fighter, CardLocation from, CardLocation to, bool animate)
    {
        var view = CreateHiddenCardView(card, fighter);
        var way = new CardAnimationParameter(view, from, to) { DoAnimation = animate };
        way.Compute();
        FrontGameUI!.CardAnimationController.StartMoveCard(way);
    }

    /// <summary>A card with its owner's back, which nobody sees before it goes somewhere.</summary>
    public static CardView CreateHiddenCardView(ICardInstance card, Fighter fighter)
    {
        var view = PrefabFactory!.CreateCardView(card, fighter);
        view.SceneObject.Active = false;
        // On its way there is no time to fade in.
        view.RttFadeDuration = 0;
        if (fighter.Customisations.CardBack is var back && back != null)
            view.SetCardBack(back);
        return view;
    }

    /// <summary>What stands on the board under a number, as it is shown now.</summary>
    public static T? GetFightObject<T>(int id) where T : class => Playground != null ? Playground.Board.GetFightObject(id) as T : null;

    public static T? GetFighter<T>(int id) where T : class => FightInfo?.GetFighter(id) as T;

    public static T? GetObjectWithId<T>(int id) where T : class => GetFightObject<T>(id).Is(out T? found) ? found : GetFighter<T>(id);
}
