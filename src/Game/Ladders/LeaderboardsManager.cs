using com.corvane.zep.data;
using Corvane.ZEP.Leaderboard.LeaderboardPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Google.Protobuf;

namespace Corvane.ZEP.Ladders;

/// <summary>Asks for the ladders of the game and passes the answers on.</summary>
public sealed class LeaderboardsManager
{
    public LeaderboardsManager() => RequestLeaderboardInfo();

    public event Action<LeaderboardTypes, IReadOnlyList<LeaderboardEntryData>>? OnLeaderBoardEntries;

    /// <summary>Without an entry the player isn't on that ladder.</summary>
    public event Action<LeaderboardTypes, LeaderboardEntryData?>? OnLeaderBoardPersonalEntry;

    /// <summary>0 until the server has told, like what it takes to be on a ladder.</summary>
    public int SeasonNumber { get; private set; }

    /// <summary>For the ladder of the season.</summary>
    public int MinimumLevel { get; private set; }

    /// <summary>For the ladder of all times.</summary>
    public int MinimumMatchInLifetime { get; private set; }

    /// <summary>Which season it is, and what it takes to be on a ladder.</summary>
    public void RequestLeaderboardInfo() => Ask(new LeaderboardInfoCmd());

    public void RequestLeaderboardEntries(LeaderboardTypes type) => Ask(new GetLeaderboardEntriesCmd { LeaderboardType = (int)type });

    public void OnLeaderboardsInfos(LeaderboardInfoEvent message)
        => (SeasonNumber, MinimumLevel, MinimumMatchInLifetime) = (message.SeasonNumber, message.MinimumLevelInSeasonal, message.MinimumMatchesInLifetime);

    public void OnLeaderboardEntries(LeaderboardEntriesEvent message) => OnLeaderBoardEntries?.Invoke((LeaderboardTypes)message.LeaderboardType, message.Entries);

    public void OnLeaderboardPersonalEntry(LeaderboardPersonalEntryEvent message)
        => OnLeaderBoardPersonalEntry?.Invoke((LeaderboardTypes)message.LeaderboardType, message.Entry);

    private static void Ask(IMessage question)
    {
        if (ZepMain.Connection != null)
            ZepMain.Connection.Write(question, ZepServerConnection.PLAYER_SERVICE_ID);
    }
}

/// <summary>Takes in what the server tells of the ladders.</summary>
public sealed class LeaderboardManagerFrame : ZepMessageFrame
{
    public LeaderboardManagerFrame(IStrell1LikeConnection connection) : base(connection)
    {
        Take<LeaderboardInfoEvent>(static (ladders, message) => ladders.OnLeaderboardsInfos(message));
        Take<SeasonUpdatedEvent>(static (ladders, _) => ladders.RequestLeaderboardInfo());
        Take<LeaderboardEntriesEvent>(static (ladders, message) => ladders.OnLeaderboardEntries(message));
        Take<LeaderboardPersonalEntryEvent>(static (ladders, message) => ladders.OnLeaderboardPersonalEntry(message));

        void Take<T>(Action<LeaderboardsManager, T> pass) where T : class, IMessage, new() => WhenReceive<T>(message => AccountLoading.ApplyAfterwards(() => ActionsDelaying.WhenDataLoaded.Execute(() =>
        {
            if (ZepMain.PlayerProfile is { } player)
                pass(player.LeaderboardsManager, message);
        })));
    }
}
