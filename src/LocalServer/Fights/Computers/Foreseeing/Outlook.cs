using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;

/// <summary>
/// What the computer expects of a play. Where chance or a trap decides, the worth is the mean of several fights, and dangers count if
/// any of them shows one.
/// </summary>
/// <remarks>What begins as null or far too much is set by the first of those fights, and the others take away from it.</remarks>
internal sealed class Outlook
{
    // How the fight goes.

    /// <summary>In points of attack and life.</summary>
    public double Worth { get; set; }

    /// <summary>Whether the fight is won in this turn.</summary>
    public bool IsWon { get; set; } = true;

    /// <summary>The same, or chance or a trap decides it.</summary>
    public bool MayWin { get; set; }

    /// <summary>Whether the opponent wins in one of his next two walks.</summary>
    public bool IsDefeated { get; set; }

    /// <summary>Whether he surely doesn't: a victory between them he could still prevent.</summary>
    public bool IsHeld { get; set; } = true;

    // What becomes of the rival's relics.

    /// <summary>The life that is left to those that may be true when this turn is over.</summary>
    public int ToWin { get; set; }

    /// <summary>The rows in which they are gone when this turn is over.</summary>
    public HashSet<int> Taken { get; set; } = null!;

    /// <summary>The same when the next own turn is over, in which somebody who is placed now begins to walk.</summary>
    public HashSet<int> SoonTaken { get; set; } = null!;

    // What becomes of the own true relics.

    /// <summary>What is left of them until the next turn: how many, or how much life of the last one.</summary>
    public int Kept { get; set; } = int.MaxValue;

    /// <summary>The same, if chance is kind.</summary>
    public int KeptAtBest { get; set; }

    /// <summary>How many are left if the opponent also plays the dangerous cards that he is known to hold; 0 if he holds none.</summary>
    public int KeptAtWorst { get; set; } = int.MaxValue;

    /// <summary>Whether those cards don't even strike the last one.</summary>
    public bool IsSpared { get; set; } = true;

    /// <summary>The rows of those that fall until the next turn.</summary>
    public HashSet<int> Falling { get; } = [];

    /// <summary>Those that fall, and those before which a rival stands then.</summary>
    public HashSet<int> Reached { get; } = [];

    /// <summary>Those of the reached ones that would fall before long.</summary>
    public HashSet<int> Pressed { get; } = [];

    /// <summary>Those that fall, and those that nobody guards from a rival who would get there next and break them before long.</summary>
    public HashSet<int> Open { get; } = [];

    /// <summary>Those that nobody guards from a rival who would get there one walk later.</summary>
    public HashSet<int> Sought { get; } = [];

    // Who guards the last own true relic. As long as there are several, all of it is 0, and the barriers are far too many.

    /// <summary>How strong its guards are when the opponent's turn begins.</summary>
    public int Guard { get; set; }

    /// <summary>The same when his next walk is over.</summary>
    public int GuardLeft { get; set; } = int.MaxValue;

    /// <summary>How strong those are then who may strike it, with those that he is known to hold and that strike at once.</summary>
    public int Threat { get; set; }

    /// <summary>How much stronger those guards are than these.</summary>
    public int Lead => Guard - Threat;

    /// <summary>How many of them stand before a rival who could break it at his next walk. Far too many if nobody could.</summary>
    public int Barriers { get; set; } = int.MaxValue;

    // What it does to the rival's creatures.

    /// <summary>Whether the play itself may get rid of one of them: kill him, send him home or take him over.</summary>
    public bool Fells { get; set; }

    /// <summary>
    /// Whether the play itself kills the creature at which it is aimed, or sends it home, whichever side a coin shows. A die counts as 2
    /// or 5.
    /// </summary>
    public bool FellsAim { get; set; } = true;

    /// <summary>Whether it makes one of them strike that didn't, such as one who sleeps until he is hurt.</summary>
    public bool Wakes { get; set; }

    /// <summary>Whether it gives one of them more attack, such as one who gets strength for his wounds.</summary>
    public bool Angers { get; set; }

    /// <summary>
    /// How many of them are lost by the end of the opponent's next walk. Who breaks a relic and goes home is none of them.
    /// </summary>
    public int Fallen { get; set; }

    /// <summary>The cards of those who surely are lost by then.</summary>
    public HashSet<int> Dying { get; set; } = null!;

    /// <summary>Whether this one is among them.</summary>
    public bool Loses(Summon rival) => Dying.Contains(rival.Card!.Number);

    /// <summary>The life and armour of those that are left then, and the life of the rival's relics.</summary>
    public int RivalLife { get; set; } = int.MaxValue;

    /// <summary>The same, as soon as this turn is over.</summary>
    public int RivalLifeNow { get; set; } = int.MaxValue;

    /// <summary>How many of the rival's traps are left when this turn is over.</summary>
    public int Traps { get; set; } = int.MaxValue;

    // What it costs the own side.

    /// <summary>How many own creatures are lost by the end of the opponent's next walk, if chance is kind.</summary>
    public int Losses { get; set; } = int.MaxValue;

    /// <summary>Own creatures that are killed on own areas, or that will die on thorns once the way is free.</summary>
    public int Doomed { get; set; }

    /// <summary>Own creatures that die on own areas in this very turn, or that their own side kills as it walks.</summary>
    public int Trodden { get; set; }

    /// <summary>Own creatures that the play kills in another way.</summary>
    public int Sacrificed { get; set; }

    /// <summary>Whether rivals may then arrive behind the back of a guard who hardly walks, so that a true relic stands open.</summary>
    public bool Bares { get; set; }

    /// <summary>
    /// Own creatures that stand right behind one of their side who can't get on when this turn is over, by their numbers. Only for who
    /// ends his turn at once.
    /// </summary>
    public HashSet<int> Queue { get; } = [];

    // What becomes of the creature that the play brings.

    /// <summary>The number of its card, which is another one if it has become somebody else.</summary>
    public int? Arrived { get; set; }

    /// <summary>Its attack and life as it stands there.</summary>
    public int Strength { get; set; }

    /// <summary>Where it stands before it walks: somebody may have pulled it on.</summary>
    public Cell? Place { get; set; }

    /// <summary>Whether it dies as it arrives.</summary>
    public bool IsStillborn { get; set; }

    /// <summary>Whether a trap of the rival's goes off as it arrives, under it or under others whom it sends on.</summary>
    public bool Springs { get; set; }

    /// <summary>Whether something there takes all its attack, and there is nothing to guard, or others of its side do so already.</summary>
    public bool IsTamed { get; set; }

    /// <summary>Whether it stays where it is, for good or until something wakes it.</summary>
    public bool Stays { get; set; }

    /// <summary>The own creature that would have walked on if it didn't stand in its way, be it for this turn or for good.</summary>
    public Summon? HeldUp { get; set; }

    /// <summary>Whether it is surely in the hand again when this turn is over.</summary>
    public bool IsBack { get; set; }

    /// <summary>Whether it is surely dead before the next turn.</summary>
    public bool IsThrownAway { get; set; }

    // What becomes of the own cards.

    /// <summary>Whether the play may bring at least one card to the hand, in place of its own.</summary>
    public bool IsFruitful { get; set; }

    /// <summary>How many cards it leaves in the pile.</summary>
    public int Pile { get; set; } = int.MaxValue;

    /// <summary>Cards for which the play finds no room in the hand.</summary>
    public int Burnt { get; set; }

    /// <summary>Cards that are lost by the time the next turn has begun, since the hand has no room for them.</summary>
    public int Lost { get; set; }
}
