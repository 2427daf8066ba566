using Corvane.ZEP.Games.ShopPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Player.PlayerPublicProtocol;

namespace Corvane.ZEP.Profiles;

/// <summary>
/// An account comes in many messages. While they come in, everybody keeps the player whom he knows; then all hear of the new one at once,
/// so that nobody shows, or decides by, half of him.
/// </summary>
public static class AccountLoading
{
    /// <summary>Seconds of silence after which the account is whole without its options, of which a server may tell at any time, or never.</summary>
    private const double SILENCE = 1.5;

    private static readonly Type[] s_whole = [typeof(ListCollectionCardsEvent), typeof(BalanceEvent), typeof(OptionEvent)];

    // What the messages say of the player himself, and what they say to those who keep the rest of his affairs.
    private static readonly List<Action> s_ofPlayer = [], s_ofOthers = [];

    // All that the link has told: some servers tell the account last, or again, and nothing else a second time.
    private static readonly List<(List<Action> Of, Action Change)> s_told = [];
    private static readonly HashSet<Type> s_heard = [];

    private static readonly HashSet<Type> s_missing = [];

    /// <summary>For these somebody has waited in vain; not every server tells them.</summary>
    private static readonly HashSet<Type> s_neverTold = [];

    private static PlayerProfile? s_player;
    private static Action? s_begin, s_then;
    private static Routine s_patience;

    /// <summary>Later messages don't move it: who waits for the player gives the link up not long after.</summary>
    private static double s_end;

    public static bool IsGoingOn => s_player != null;

    /// <summary>Others hear, one after the other, what was said to them. Until they have heard all, some of it is old.</summary>
    public static bool IsTelling { get; private set; }

    /// <param name="player">Nobody hears of him yet, unless there is nobody else.</param>
    /// <param name="begin">What comes first of all that is known of him.</param>
    /// <param name="then">Called when everybody has heard.</param>
    internal static void Begin(PlayerProfile player, Action begin, Action then)
    {
        Forget();
        if (ZepMain.PlayerProfile == null || ActionsDelaying.WhenDataLoaded.IsDelaying)
        {
            ZepMain.Take(player, begin);
            then();
            return;
        }
        (s_player, s_begin, s_then) = (player, begin, then);
        s_told.ForEach(static t => t.Of.Add(t.Change));
        s_missing.UnionWith(s_whole.Except(s_heard).Except(s_neverTold));
        s_end = Clock.Now + Patience.ANSWER;
        WaitOrEnd();
    }

    /// <summary>Changes the player, now or with all the rest.</summary>
    public static void Apply(Action change) => Apply(s_ofPlayer, change);

    /// <summary>Changes what others keep for the player, now or when they have heard of him.</summary>
    public static void ApplyAfterwards(Action change) => Apply(s_ofOthers, change);

    /// <summary>A message has been taken in; the last one that is needed ends the loading.</summary>
    internal static void Note(Type message)
    {
        s_neverTold.Remove(message);
        s_heard.Add(message);
        if (s_missing.Remove(message))
            WaitOrEnd();
    }

    /// <summary>The link is another one, and the rest won't come: it brings the account anew.</summary>
    internal static void Abandon()
    {
        Forget();
        s_told.Clear();
        s_heard.Clear();
    }

    private static void Forget()
    {
        s_patience.Stop();
        s_missing.Clear();
        s_ofPlayer.Clear();
        s_ofOthers.Clear();
        s_player = null;
        s_begin = s_then = null;
    }

    private static void Apply(List<Action> waiting, Action change)
    {
        s_told.Add((waiting, change));
        if (!IsGoingOn)
        {
            change();
            return;
        }
        waiting.Add(change);
        Wait();
    }

    private static void WaitOrEnd()
    {
        if (s_missing.Count == 0)
            End();
        else
            Wait();
    }

    private static void Wait()
    {
        s_patience.Stop();
        s_patience = GameSingleton.Instance.Run(EndLater());
    }

    private static System.Collections.IEnumerator EndLater()
    {
        bool isWhole = s_missing.SetEquals([typeof(OptionEvent)]);
        yield return Waitable.Seconds((float)Math.Max(0, isWhole ? Math.Min(SILENCE, s_end - Clock.Now) : s_end - Clock.Now));
        if (!isWhole)
        {
            EngineLog.Warning($"[AccountLoading] The account isn't whole, it lacks {string.Join(", ", s_missing.Select(static m => m.Name))}.");
            s_neverTold.UnionWith(s_missing);
            s_neverTold.Remove(typeof(OptionEvent)); // it is never waited for in vain
        }
        End();
    }

    private static void End()
    {
        var (player, begin, then) = (s_player!, s_begin!, s_then!);
        Action[] ofPlayer = [begin, .. s_ofPlayer], ofOthers = [.. s_ofOthers];
        Forget();
        if (ZepMain.PlayerProfile is { } last && last.AccountId == player.AccountId)
            (player.EditDeck, player.OnlyLooksAtDeck) = (last.EditDeck, last.OnlyLooksAtDeck);
        ZepMain.Take(player, () => Run(ofPlayer));
        IsTelling = true;
        Run(ofOthers);
        IsTelling = false;
        Run([player.TellAll, then]);
    }

    private static void Run(Action[] changes)
    {
        foreach (var change in changes)
            Errors.Catch("A change of the account", change);
    }
}
