namespace Corvane.ZEP.Tutorials;

// What the scripts ask of the lessons' texts. The content's build looks for each name there, and tells which one is missing.

/// <summary>The first lesson's moments. What is played in one bears its name: the goose is the creature of that moment.</summary>
public enum FirstMoment { Match, Points, Goose, Touche, Rag, Bunny, Pie, Mission, Wickling, Trunk, Comet, Finale }

public enum SecondMoment { Match, Batnip, Prompter }

/// <summary>What the gods say in the first lesson.</summary>
public enum FirstWords
{
    Beginning, PlayCard, PlayAnotherCard, LightsOut, AHorrorRises, ThatIsAMouse, StrikesBack, StrikesAgain, MatchBurnsOut, PlaySpell, NotThatFriend, NotTheRival, NotAtFriends, NotAtThatRival, PlayPie,
    TheWayIsFree, CreatureComesBack, CreaturesQueue, GoodRow, NoRelicThere, OnlyCardboard, PrismsCome, MoreRoom, YouDecide, ChooseFriend, ChooseAgain, Win, Loose,
}

public enum SecondWords { Beginning, RelicsShow, RelicsHide, PlayCard, PlayCardForAFriend, MoreRoom, Win, Loose }

public enum ThirdWords { Beginning, RelicsHide, PrismsCome, MoreRoom, Win, Loose }

public static class LessonNames
{
    /// <summary>By lesson, from the first.</summary>
    public static IReadOnlyList<(IReadOnlyList<string> Moments, IReadOnlyList<string> Words)> All { get; } =
    [
        (Enum.GetNames<FirstMoment>(), Enum.GetNames<FirstWords>()),
        (Enum.GetNames<SecondMoment>(), Enum.GetNames<SecondWords>()),
        ([], Enum.GetNames<ThirdWords>()),
    ];

    /// <summary>What the first lesson's script does when the rival's lines say so, by "event" and its number. The others wait for none.</summary>
    public static IReadOnlyList<int> Events { get; } = [1, 3, 4, 9, 10, 11, 12, 13];

    /// <summary>Authors write "Play card" where scripts say PlayCard; null for what nobody asks for.</summary>
    public static string? Find(IReadOnlyList<string> names, string written)
        => names.FirstOrDefault(n => n.Equals(written.Replace(" ", ""), StringComparison.OrdinalIgnoreCase));
}
