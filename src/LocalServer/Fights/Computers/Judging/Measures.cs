namespace Corvane.ZEP.LocalServer.Fights.Computers.Judging;

/// <summary>
/// What counts as enough, much or many for several of those who choose. A number that only one class needs stands there.
/// </summary>
/// <remarks>They were found by fights of the computer against itself with others.</remarks>
internal static class Measures
{
    // What a play brings, in points of attack and life.

    /// <summary>What a play has to bring.</summary>
    public const double GAIN = 0.05;

    /// <summary>What a spell has to do.</summary>
    public const double EFFECT = 2;

    /// <summary>What makes even a scratch worth it, since somebody else wins his duel by it.</summary>
    public const double MUCH = 6;

    /// <summary>What makes up for one of his own.</summary>
    public const double MUCH_BETTER = 30;

    /// <summary>What a play may lose when points would lapse: hardly more than what the card counts for in the hand.</summary>
    public const double SPARE = -6;

    /// <summary>What a play costs for each of its points: the cheaper one of two leaves more for others.</summary>
    public const double PRICE = 0.6;

    /// <summary>What a play of a small purpose loses beside others, or one whose creature dies alone.</summary>
    public const double ASIDE = 4;

    /// <summary>The same for a play without any purpose, which also has to bring that much more.</summary>
    public const double AIMLESS = 8;

    /// <summary>The same for one that looks clumsy, even if it does little harm.</summary>
    public const double CLUMSY = 20;

    // Points, cards, creatures and steps.

    /// <summary>So many points are too many to let them lapse. A card that costs no more is cheap.</summary>
    public const int MANY = 2;

    /// <summary>So many points that lapse everybody sees. A blow that costs so much is very dear.</summary>
    public const int VERY_MANY = 4;

    /// <summary>With so many cards in the hand one more or less is nothing.</summary>
    public const int PLENTY = 7;

    /// <summary>Attack and life of a strong guard of the last true relic.</summary>
    public const int STRONG = 8;

    /// <summary>To make the guards of the last true relic no more than that much stronger isn't worth a card.</summary>
    public const int HARDLY_STRONGER = 1;

    /// <summary>Who has no more life than this hardly survives a trap.</summary>
    public const int WEAK = 4;

    /// <summary>Who has made no more steps than these has hardly left.</summary>
    public const int AT_HOME = 2;
}
