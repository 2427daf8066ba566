using Corvane.ZEP.Albums;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Chats;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Network;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Questing;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    public static DirectChallenge Challenge { get; } = new();

    public static QuestManager QuestManager { get; } = new();

    public static OfferingsManager OfferingsManager { get; } = new();

    /// <summary>Set when the game data is loaded, like the next one.</summary>
    public static DeckConfiguration? DeckConfiguration { get; set; }

    public static CustomisationDictionary? CustomisationDictionary { get; set; }

    /// <summary>The servers that the player can choose from.</summary>
    public static IReadOnlyList<ServerInfo> ServerList { get; set; } = [];

    /// <summary>Asks for the key of the web API. There as soon as there was a session, like the next ones.</summary>
    public static VelorManagerFrame? VelorManagerFrame { get; private set; }

    /// <summary>Sends the player's commands that concern the account.</summary>
    public static PlayerProfileSynchronizationFrame? PlayerProfileSynchroFrame { get; private set; }

    public static QuestFrame? QuestFrame { get; private set; }

    public static OfferingsFrame? OfferingsFrame { get; private set; }

    /// <summary>There is other news, since an account was loaded.</summary>
    public static event Action? OnNewsManagerChanged;

    /// <summary>The news for the account that was loaded last.</summary>
    public static NewsManager? NewsManager { get; private set; }

    public static void SetupNewsManager()
    {
        NewsManager = new();
        NewsManager.RequestNews();
        OnNewsManagerChanged?.Invoke();
    }

    /// <summary>Lets the frames of the account listen to a new session, in place of those of the last one.</summary>
    public static void AttachFramesTo(IStrell1LikeConnection connection)
    {
        VelorManagerFrame?.Dispose();
        VelorManagerFrame = new(connection);
        PlayerProfileSynchroFrame?.Dispose();
        PlayerProfileSynchroFrame = new(connection);
        QuestFrame?.Dispose();
        QuestFrame = new(connection);
        OfferingsFrame?.Dispose();
        OfferingsFrame = new(connection);
    }

    private static void ForgetFrames() => (VelorManagerFrame, PlayerProfileSynchroFrame, QuestFrame, OfferingsFrame) = (null, null, null, null);
}
