using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;

namespace Corvane.ZEP.LocalServer;

/// <summary>Where and how the servers run. A port of 0 takes any that is free.</summary>
public sealed record ServerOptions
{
    /// <summary>Where accounts are kept; without it they last as long as the server.</summary>
    public string? DataFolder { get; init; }

    /// <summary>Where the last good copy of them lies, in case that folder is lost; without it beside them.</summary>
    public string? CopyFolder { get; init; }

    /// <summary>Articles to publish; without it there is no news.</summary>
    public string? NewsFolder { get; init; }

    /// <summary>Quests of events that clients have to fetch; without it there are none.</summary>
    public string? EventsFolder { get; init; }

    /// <summary>The feast for which clients dress up; see <see cref="WebApi.Feasts"/>.</summary>
    public string? CurrentEvent { get; init; }

    /// <summary>Decides all that is left to chance.</summary>
    public int Seed { get; init; } = Environment.TickCount;

    /// <summary>The other servers then take the ports after it, so that clients find the way back to a server that was started anew.</summary>
    public int AddressPort { get; init; }

    public int GamePort { get; init; }
    public int ChatPort { get; init; }
    public int WebApiPort { get; init; }

    public Misbehaviour Misbehaviour { get; init; } = new();

    /// <summary>The nickname or the login of who may use all commands.</summary>
    public string? Administrator { get; init; }

    /// <summary>New players begin with two gods and two packets, as after the lessons, and fight for the other gods. Without it they have all gods.</summary>
    public bool HasGodsToWin { get; init; }

    /// <summary>
    /// Players begin with the lessons, and only then have what <see cref="HasGodsToWin"/> says. Further accounts of who plays on this machine
    /// itself go without.
    /// </summary>
    public bool HasLessons { get; init; }

    /// <summary>Whoever is younger needs a parent's consent for an account of his own. 0 where nobody writes to parents.</summary>
    public int FullAge { get; init; } = 16;

    /// <summary>Where the lessons begin, for whoever wants to try a later one.</summary>
    public TutorialStep FirstLesson { get; init; } = TutorialStep.Tuto1;

    /// <summary>All time of the servers: the day, how long a turn lasts, what they wait before they answer.</summary>
    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>What players fight with; without it nobody can.</summary>
    public FightCards? Cards { get; init; }

    public FightOptions Fights { get; init; } = new();

    /// <summary>Computer players have a word in the chat, and would like to be friends.</summary>
    public bool HasNeighbours { get; init; }

    /// <summary>Services beside the usual ones.</summary>
    public IReadOnlyList<IGameService> MoreServices { get; init; } = [];
}
