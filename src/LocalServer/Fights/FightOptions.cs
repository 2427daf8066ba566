using com.corvane.zep.data;

namespace Corvane.ZEP.LocalServer.Fights;

/// <summary>The numbers of a fight. The ordinary ones stand here; a test or a mode of play sets others.</summary>
public sealed record FightOptions
{
    /// <summary>On any board the relics stand in the first and the last column.</summary>
    public const int COLUMNS = 10;

    public int Rows { get; init; } = 5;

    /// <summary>Where the fight takes place; null for the home of who begins.</summary>
    public string? Background { get; init; }

    public IReadOnlyList<int> BlockedRows { get; init; } = [];
    public int RelicLife { get; init; } = 5;
    public int MaxSpawnColumns { get; init; } = 4;
    public int HandLimit { get; init; } = 10;
    public int OpeningHand { get; init; } = 5;

    /// <summary>Cards that the second player gets on top of his opening hand.</summary>
    public int BonusCards { get; init; } = 1;

    /// <summary>Reserve points that the second player begins with. Without them who begins wins 59 fights of 100.</summary>
    public int BonusReserve { get; init; } = 2;

    public int MaxActionPoints { get; init; } = 10;
    /// <summary>Cards that go back into the pile can keep a fight going for ever. After so many turns of both it is a draw.</summary>
    public int MaxTurns { get; init; } = 60;

    public int MaxSeeds { get; init; } = 10;

    /// <summary>The cards of the prisms, shuffled over the rows; both sides get the same.</summary>
    public IReadOnlyList<CardDataId> Prisms { get; init; } = [190, 190, 45, 45, 589];

    /// <summary>The decks are drawn from top to bottom as they were given, and what goes back into them goes to the bottom.</summary>
    public bool DecksInOrder { get; init; }

    /// <summary>The relics of each player by row, in place of chance.</summary>
    public IReadOnlyList<IReadOnlyList<OvrinType>?>? Relics { get; init; }

    /// <summary>The types of the second player's relics in the order in which they are first hit, whichever they are; null as they stand.</summary>
    public IReadOnlyList<OvrinType>? RelicsAsHit { get; init; }

    /// <summary>
    /// The second player's true relics were shown in rows where the first one's are false, and changed places then: at least one is found in another row.
    /// </summary>
    public bool RelicsMoved { get; init; }

    /// <summary>The first player is the one given first, in place of chance.</summary>
    public bool PlayersInOrder { get; init; }

    /// <summary>
    /// The numbers of the first player's cards begin with the first, then the second player's, then those that a fight makes. They
    /// lie above all that objects on the board can reach, since clients tell a card from a relic by its number alone.
    /// </summary>
    public IReadOnlyList<int> FirstCardNumbers { get; init; } = [1_000_001, 1_000_101, 1_000_201];

    /// <summary>Null for no limit.</summary>
    public TimeSpan? TurnTime { get; init; } = TimeSpan.FromSeconds(60);

    public TimeSpan MulliganTime { get; init; } = TimeSpan.FromSeconds(45);

    /// <summary>How long before the end of a turn or of the mulligan a player is warned.</summary>
    public TimeSpan WarningTime { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>How long a client may take to get ready.</summary>
    public TimeSpan ReadyTime { get; init; } = TimeSpan.FromSeconds(60);

    /// <summary>Who stays away that long has lost.</summary>
    public TimeSpan AbsenceTime { get; init; } = TimeSpan.FromSeconds(120);

    /// <summary>The computer also plays for the people, who only look on.</summary>
    public bool PlaysForPeople { get; init; }

    /// <summary>What the computer player waits before each of its plays; null for each one's own pace.</summary>
    public TimeSpan? ThinkingTime { get; init; }

    /// <summary>So long a player who looks for another waits before he meets the computer.</summary>
    public TimeSpan SearchTime { get; init; } = TimeSpan.FromSeconds(5);

    /// <summary>So long a player who is dared to a fight may take to say yes or no.</summary>
    public TimeSpan AnswerTime { get; init; } = TimeSpan.FromSeconds(60);

    /// <summary>So long both may take to choose their decks once they agree.</summary>
    public TimeSpan DeckTime { get; init; } = TimeSpan.FromMinutes(3);
}
