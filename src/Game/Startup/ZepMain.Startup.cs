/*
 * Ties what lives per session or per fight to the features that own it. The connection code calls
 * AttachFramesTo, which passes the factories in s_frames to SessionFrames.Renew, so a new session
 * frame needs just a new entry there. The profile frame also carries SetupNewsManager as its
 * AccountLoaded callback, which is how news gets requested for a loaded account. FightModes maps a
 * game type to callbacks, the first of which leads back from a fight.
 */
using Corvane.ZEP.Albums;
using Corvane.ZEP.Drafts;
using Corvane.ZEP.Dungeons;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Frames;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Ladders;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Questing;
using Corvane.ZEP.Shops;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    /// <summary>The frames that live as long as a session, a line each.</summary>
    private static readonly Func<IStrell1LikeConnection, ZepMessageFrame>[] s_frames =
    [
        static connection => new VelorManagerFrame(connection),
        static connection => new PlayerProfileSynchronizationFrame(connection) { AccountLoaded = SetupNewsManager },
        static connection => new VelorShopManagerFrame(connection),
        static connection => new QuestFrame(connection),
        static connection => new OfferingsFrame(connection),
        static connection => new LeaderboardManagerFrame(connection),
        static connection => new ChallengeFrame(connection),
        static connection => new SpectatorFrame(connection),
    ];

    /// <summary>What features add to fights of their own, a line each.</summary>
    internal static readonly Dictionary<GameType, FightMode> FightModes = new()
    {
        [GameType.Friendly] = new(MainMenuState.ReturnFromFight),
        [GameType.Draft] = new(static machine => machine.Goto<DraftState>()),
        [GameType.DungeonRoom] = new(DungeonState.ReturnFromFight) { Begin = DungeonState.FindRoom, ShowChests = DungeonState.ShowChests },
    };

    /// <summary>
    /// Passes factories rather than finished frames, since a frame takes its connection in the
    /// constructor and can't be built before there is one.
    /// </summary>
    public static void AttachFramesTo(IStrell1LikeConnection connection) => SessionFrames.Renew(connection, s_frames);

    /// <summary>Lets go of a run that has ended.</summary>
    internal static void Reset()
    {
        ForgetPlayer();
        SessionFrames.Reset();
        ClearFightInfo();
    }
}
