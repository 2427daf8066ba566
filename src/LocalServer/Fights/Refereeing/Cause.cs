using Corvane.ZEP.Games.Events;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>What an effect can reach: a player or an object, which has its cell, or a cell alone.</summary>
internal readonly record struct Spot(Piece? Piece, Cell? Cell)
{
    public Spot(FightObject o) : this(o, o.Cell)
    {
    }

    public Spot(Cell cell) : this(null, cell)
    {
    }

    public Spot(FightPlayer player) : this(player, null)
    {
    }

    public Spot In(Fight imagined) => new(Piece.In(imagined), Cell);
}

/// <summary>On whose behalf an effect runs, and what it knows of how it came to that.</summary>
internal sealed record Cause(FightPlayer Owner)
{
    public FightCard? Card { get; init; }

    /// <summary>The summon or area that has the effect; none for a spell.</summary>
    public FightObject? Holder { get; init; }

    /// <summary>Where the card was aimed at.</summary>
    public Spot? Aim { get; init; }
    public Spot? SecondAim { get; init; }

    /// <summary>What set the effect off.</summary>
    public FightObject? Triggerer { get; init; }
    public FightObject? Killer { get; init; }

    /// <summary>The card that was just played.</summary>
    public FightCard? PlayedCard { get; init; }

    /// <summary>The card that events name, where it isn't the effect's own: the gift of a prism bears the name of who takes it.</summary>
    public FightCard? Receiver { get; init; }

    public int Overdrawn { get; init; }

    public CoinResult Coin { get; set; }
    public int Throw { get; set; }

    /// <summary>The event under which the effects of a failed throw go.</summary>
    public GameEventData? Failure { get; set; }

    public FightCard? NamedCard => Receiver ?? Card;

    /// <summary>Who deals the damage of the effect.</summary>
    public int Source => Holder?.Number ?? Owner.Number;

    /// <summary>From where "adjacent" and "the same row" are meant.</summary>
    public Spot? Reference => Aim ?? (Holder != null ? new Spot(Holder) : null);

    public Cause In(Fight imagined) => this with
    {
        Owner = Owner.In(imagined), Card = Card.In(imagined), Holder = Holder.In(imagined), Aim = Aim?.In(imagined), SecondAim = SecondAim?.In(imagined),
        Triggerer = Triggerer.In(imagined), Killer = Killer.In(imagined), PlayedCard = PlayedCard.In(imagined), Receiver = Receiver.In(imagined),
    };
}
