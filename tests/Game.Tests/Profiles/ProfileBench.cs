/*
 * Sets up the game's static state around a small set of cards and customisations, and plays the
 * connection to the server. The constructor writes the content, builds it, loads the dictionaries
 * from it and attaches the client's frames to this object. From then on Receive hands messages to
 * the processors the client has registered, and Write collects in Sent what the client answers.
 * Profile, deck configuration and customisations live in static members of ZepMain, so Dispose has
 * to clear them before the next test.
 */
using com.corvane.zep.data;
using Corvane.Connection;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Games.CommonMessages;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;
using Corvane.ZEP.Profiles;
using Game.Tests.CardViews;
using Google.Protobuf;

namespace Game.Tests.Profiles;

/// <summary>A signed-in player, a few cards and customisations, and a server that says what a test tells it to say.</summary>
internal sealed class ProfileBench : IStrell1LikeConnection, IDisposable
{
    public const uint SUMMON = 1, SPELL = 2, GRASK_ONLY = 3;

    private const string CARDS = "data/cards", CUSTOMS = "data/customisations";

    private readonly CardContent m_content = new();
    private readonly List<MessageProcessor<IMessage>> m_processors = [];

    public ProfileBench()
    {
        // The profile is static, so one left by an earlier test would pass for a player who has
        // signed in.
        ZepMain.PlayerProfile = null;
        AddCard(new SummonCardData { Id = SUMMON, VersionModifications = [new() { VersionId = 4, Recyclable = true }] });
        AddCard(new SpellCardData { Id = SPELL });
        AddCard(new SpellCardData { Id = GRASK_ONLY, GodType = God.Grask });
        // Both refer to card 3: the evolutive card as its level 0, the variant as its one member.
        // That card has to be among those added above.
        m_content.Add("evolutiveCards/1", new EvolutiveCardData(1) { Levels = [new(0, GRASK_ONLY)] }, CARDS, """<EvolutiveCardAsset uuid="1"/>""");
        m_content.Add("cardVariants/1", new CardVariantData(1) { CardIds = [GRASK_ONLY] }, CARDS, """<CardVariantAsset uuid="1"/>""");
        AddCustomisations();
        // Build comes after the last Add and before FillDictionaries, which loads from what has
        // been built.
        m_content.Build("data/bin", CARDS, CUSTOMS);
        FillDictionaries();
        ActionsDelaying.WhenDataLoaded.StopDelaying();
        PlayerPreferences.FromServer(new());
        // Comes last, so that the frames find the dictionaries filled when they start to listen
        // here.
        ZepMain.AttachFramesTo(this);
    }

    /// <summary>
    /// The interface asks for these events, but nothing here raises them, so the subscribers are
    /// dropped.
    /// </summary>
    event Action<IConnectionError>? IConnection<MessageAndServiceId, IMessage>.OnOpenConnectionFailed { add { } remove { } }

    event Action? IConnection<MessageAndServiceId, IMessage>.OnConnectionOpened { add { } remove { } }

    event Action? IStrell1LikeConnection.OnInactivity { add { } remove { } }

    public event Action<IDisconnectionInfo>? OnConnectionClosed;

    /// <summary>What the client has sent, each with its service.</summary>
    public List<(IMessage Message, string Service)> Sent { get; } = [];

    /// <summary>
    /// Stays Connected even after LoseLink, which does no more than raise the event.
    /// </summary>
    public Status Status => Status.Connected;

    string IStrell1LikeConnection.Scheme => "";

    LoginFrame? IStrell1LikeConnection.LoginFrame { get; set; }

    public static PlayerProfile Player => ZepMain.PlayerProfile!;

    public static PlayerProfileSynchronizationFrame Frame => ZepMain.PlayerProfileSynchroFrame!;

    /// <summary>
    /// Fills in only what the caller has left out, and does so in the object that was passed. A
    /// test that cares about the name or the rank sets it and leaves the rest.
    /// </summary>
    public void SignIn(PlayerAccountLoadedEvent? account = null)
    {
        account ??= new();
        account.NickName ??= new() { Nickname = "Ann", Tag = "0007" };
        account.SeasonRank ??= new();
        Receive(account);
    }

    /// <summary>The server says something, and the client has the time to take it in.</summary>
    public void Receive(params IMessage[] messages)
    {
        // The processors are copied for each message, because one of them may register or
        // unregister another while it runs, and changing the list during the loop would throw. The
        // frames after each message let the client finish its work before the next one arrives.
        foreach (var message in messages)
        {
            // The newest first, as on a real connection.
            foreach (var processor in Enumerable.Reverse(m_processors).ToList())
                processor(message);
            m_content.Bench.Frames(4);
        }
    }

    /// <summary>Lets time pass, in a few frames.</summary>
    public void Pass(double seconds) => m_content.Bench.Frames(4, seconds / 4);

    /// <summary>
    /// The processors stay registered, so a test can go on with Receive afterwards, as if a new
    /// link were there.
    /// </summary>
    public void LoseLink() => OnConnectionClosed?.Invoke(new NetworkDisconnectionInfo());

    public void Write(IMessage message, ServiceId serviceId) => Sent.Add((message, serviceId.Id));

    public void Write(MessageAndServiceId message) => Write(message.Message, message.ServiceId);

    public void Register(MessageProcessor<IMessage> processor) => m_processors.Add(processor);

    public void Unregister(MessageProcessor<IMessage> processor) => m_processors.Remove(processor);

    public void OfferAgain()
    {
    }

    /// <summary>
    /// A client that opens or closes the connection by itself fails the test here instead of going
    /// on unnoticed.
    /// </summary>
    void IConnection<MessageAndServiceId, IMessage>.Connect(string host, int port, bool useSsl) => throw new NotSupportedException();

    void IConnection<MessageAndServiceId, IMessage>.Disconnect() => throw new NotSupportedException();

    void IStrell1LikeConnection.ManualDisconnect() => throw new NotSupportedException();

    void IStrell1LikeConnection.Close() => throw new NotSupportedException();

    int? IStrell1LikeConnection.GetLastPingDuration() => null;

    public void Dispose()
    {
        (ZepMain.PlayerProfile, ZepMain.DeckConfiguration, ZepMain.CustomisationDictionary) = (null, null, null);
        m_content.Dispose();
    }

    private void AddCard(CardData card)
    {
        // The card and its trading card share one id, so a test can use the same constant for
        // both.
        m_content.Add($"cards/{card.Id}", card, CARDS, $"""<CardDataAsset uuid="{card.Id}"/>""");
        m_content.Add($"tradingCards/{card.Id}", new TradingCard(card.Id.Value, card.Id, isMain: true, isFoil: false), CARDS,
            $"""<TradingCardAsset uuid="{card.Id}" cardDataAsset="{card.Id}"/>""");
    }

    /// <summary>One for each slot is there from the start: pedestal 1, trophy 2, lines 11 to 16, emotes 21 to 24. Trophies 3 and 4 are to be won.</summary>
    private void AddCustomisations()
    {
        var all = new List<(uint Id, CustomisationType Type, AbstractUnlockData Unlock)>
        {
            (1, CustomisationType.Pedestal, new UnlockedByDefault()), (2, CustomisationType.Trophy, new UnlockedByDefault()),
            (3, CustomisationType.Trophy, new UnlockWithQuestData()), (4, CustomisationType.Trophy, new UnlockWithQuestData()),
        };
        // The ids follow from the values of the enumeration, with a gap between lines and emotes:
        // 1 + 10 = 11 up to 6 + 10 = 16, then 7 + 14 = 21 up to 10 + 14 = 24. The entry is also
        // the default position, so each chat slot has one customisation of its own.
        foreach (var entry in Enum.GetValues<FastChatEntry>())
        {
            bool isLine = entry < FastChatEntry.EMOTE_1;
            all.Add(((uint)entry + (isLine ? 10u : 14u), isLine ? CustomisationType.ChatDialog : CustomisationType.ChatEmote,
                new ChatUnlockedByDefault { DefaultPosition = entry }));
        }
        foreach (var (id, type, unlock) in all)
        {
            m_content.Add($"customisation/{id}", new CustomisationData { Id = id, Type = type, Unlock = unlock }, CUSTOMS,
                $"""<{type}Customisation uuid="{id}"/>""");
        }
        // The dictionary names its members by id, so it is written from the same list as the
        // files: "1 2 3 4 11 12" and so on.
        m_content.Write($"archives/{CUSTOMS}/Assets/CustomisationDictionary.xml",
            $"""<CustomisationDictionary custoDictionary="{string.Join(' ', all.Select(c => c.Id))}"/>""");
    }

    private void FillDictionaries()
    {
        var game = GameSingleton.Instance;
        var loading = game.Run(game.TradingCardDictionary.InitializeCardAsync(CARDS));
        // The loading is a coroutine and gets on only while frames pass.
        m_content.Bench.Until(() => !loading.Running);
        // A failure shows up here, not later as a card that can't be found. The evolutive cards
        // come second, as they refer to cards that must be known by then.
        Assert.True(!game.TradingCardDictionary.InitializationFailed && game.EvolutiveCardDictionary.Initialize(CARDS));
        ZepMain.DeckConfiguration = new()
        {
            Data = new() { MaxCardPerDeck = 6, MaxInfiniteCards = 3, MaxInfiniteCardVersions = 3, MaxCardOccurences = new(3, 3, 3, 3, 3) },
        };
        // The catalogue is made from both card dictionaries and belongs to the deck configuration,
        // so all three must be ready.
        game.VersionDictionary.Init(ZepMain.DeckConfiguration.MakeCatalogue(game.TradingCardDictionary, game.EvolutiveCardDictionary, [], []));
        ZepMain.CustomisationDictionary = AssetBundleManager.LoadAssetImmediate<CustomisationDictionary>(CUSTOMS, "CustomisationDictionary")!;
        Assert.True(ZepMain.CustomisationDictionary.LoadData());
    }
}
