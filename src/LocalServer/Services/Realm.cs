using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>What a service may want of the server around it. Only to be used on the server's thread.</summary>
public sealed class Realm
{
    // The computer's clock may be set, and a sleeping computer counts no time.
    private static readonly TimeSpan s_look = TimeSpan.FromMinutes(1);

    private readonly Lazy<CardCatalogue> m_catalogue;
    private readonly string? m_administrator;

    internal Realm(ServerLoop loop, AccountStore store, ServerOptions options)
    {
        (Loop, Store, Cards, Clock) = (loop, store, options.Cards ?? FightCards.None, options.Clock);
        Chance = new(options.Seed);
        m_administrator = options.Administrator;
        HasGodsToWin = options.HasGodsToWin;
        HasLessons = options.HasLessons;
        FirstLesson = options.FirstLesson;
        FullAge = options.FullAge;
        // The records may still be read while the server starts.
        m_catalogue = new(() => new(Records));
        Accounts = new(this);
        Collections = new(this);
        Purse = new(this);
        Quests = new(this);
        Seasons = new(this);
        Ladder = new(this);
        Cups = new(this);
        Compensation = new(this);
    }

    public ServerLoop Loop { get; }

    public AccountStore Store { get; }

    public AccountService Accounts { get; }

    public CardCollections Collections { get; }

    /// <summary>The only one who changes what players own.</summary>
    public Purse Purse { get; }

    public QuestService Quests { get; }

    public ResidentSeasons Seasons { get; }

    public LadderService Ladder { get; }

    public TournamentService Cups { get; }

    public Compensation Compensation { get; }

    /// <summary>Decides all that is left to chance.</summary>
    public Random Chance { get; }

    public TimeProvider Clock { get; }

    /// <inheritdoc cref="ServerOptions.HasGodsToWin"/>
    public bool HasGodsToWin { get; }

    /// <inheritdoc cref="ServerOptions.HasLessons"/>
    public bool HasLessons { get; }

    /// <inheritdoc cref="ServerOptions.FirstLesson"/>
    public TutorialStep FirstLesson { get; }

    /// <inheritdoc cref="ServerOptions.FullAge"/>
    public int FullAge { get; }

    public DateTime Now => Clock.GetUtcNow().UtcDateTime;

    /// <summary>The game's records. Who asks first waits until they have been read, so don't ask while the server is made.</summary>
    public GameRecords Records => Cards.Records;

    /// <summary>What the rules of decks and collections ask.</summary>
    public CardCatalogue Catalogue => m_catalogue.Value;

    public FightCards Cards { get; }

    /// <summary>All who are signed in.</summary>
    public IReadOnlyCollection<Client> Online => Clients;

    internal HashSet<Client> Clients { get; } = [];

    internal IReadOnlyList<IGameService> Services { get; set; } = [];

    /// <summary>Null for who isn't signed in.</summary>
    public Client? FindClient(Account account) => Clients.FirstOrDefault(c => c.Account.Id == account.Id);

    /// <summary>Whether a player may use the commands for makers and operators. Who takes the name of one who is there as his login isn't him.</summary>
    public bool IsAdministrator(Account account)
        => m_administrator != null && (string.Equals(account.Nickname, m_administrator, StringComparison.OrdinalIgnoreCase)
            || (string.Equals(account.Login, m_administrator, StringComparison.OrdinalIgnoreCase) && Store.FindByNickname(m_administrator) == null));

    /// <summary>Looks for a new day now and then, and as soon as it begins.</summary>
    internal void WatchDays(Action look) => Loop.Post(() => Await(look));

    private void Await(Action look)
    {
        var left = Now.Date.AddDays(1) - Now;
        Loop.After(left < s_look ? left : s_look, () =>
        {
            Await(look);
            look();
        });
    }
}
