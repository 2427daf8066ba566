using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Games.RewardPublicProtocol;
using Corvane.ZEP.Games.TutorialPublicProtocol;
using Corvane.ZEP.LocalServer.Accounts;
using Corvane.ZEP.LocalServer.Fights;
using Corvane.ZEP.LocalServer.GameServices;
using Google.Protobuf;
using static Corvane.ZEP.Games.GamesPublicProtocol.GameFinishedEvent.Types;
using static Corvane.ZEP.LocalServer.Services.Packets;

namespace Corvane.ZEP.LocalServer.Services;

/// <summary>How far newcomers have come: three lessons, each with a gift, then the first fight of their own.</summary>
public sealed class TutorialService(Realm realm) : IGameService
{
    /// <summary>For the last lesson; accounts without lessons begin with it. The client shows as many.</summary>
    public const int LAST_ZUBELS = 100, LAST_TOKENS = 1;

    public const int LESSONS = 3;

    /// <summary>For the second lesson: a packet would have to wait until the last one is over. The client shows as many.</summary>
    public const int SECOND_ZUBELS = 100;

    private static readonly Dictionary<GameType, (TutorialStep From, TutorialStep To, Reward Gift)> s_lessons = new()
    {
        [GameType.TutorialStep1] = (TutorialStep.Tuto1, TutorialStep.Tuto2, new() { GodUnlocked = { (int)God.Grask } }),
        [GameType.TutorialStep2] = (TutorialStep.Tuto2, TutorialStep.Tuto3, new() { Zubels = SECOND_ZUBELS }),
        [GameType.TutorialStep3] = (TutorialStep.Tuto3, TutorialStep.Tuto3Complete,
            new() { GodUnlocked = { (int)God.Wardel }, BoosterUUID = { PAPER, PAPER }, Zubels = LAST_ZUBELS, WheelTokens = LAST_TOKENS }),
    };

    /// <summary>Whom everybody has once the lessons are over.</summary>
    internal static IReadOnlyList<God> FirstGods { get; } = [.. s_lessons.Values.SelectMany(static l => l.Gift.GodUnlocked).Select(static g => (God)g)];

    /// <summary>What whoever begins at a later step would have by then.</summary>
    internal static IEnumerable<Reward> GiftsBefore(TutorialStep step) => s_lessons.Values.Where(l => l.To <= step).Select(static l => l.Gift);

    public void Register(GameHandlers handlers) => handlers.On<TutorialUpdateRequest>((client, request) =>
    {
        // The only step that a client reports, and only once.
        if (request.Step != (int)TutorialStep.Tuto3CompleteReward || Move(client.Account, TutorialStep.Tuto3Complete, TutorialStep.Tuto3CompleteReward) == null)
            return;
        LeaveCards(client);
    });

    public IEnumerable<(ResultHandlerType Announced, IMessage Message)> Finish(Client client, FightOutcome outcome)
    {
        TutorialStateEvent? news = null;
        if (s_lessons.TryGetValue(outcome.Type, out var lesson))
        {
            news = outcome.HasWon ? Move(client.Account, lesson.From, lesson.To) : null;
            if (news != null)
                realm.Purse.Give(client, lesson.Gift, isShown: true);
        }
        else if (!outcome.IsAbandoned)
        {
            news = Move(client.Account, TutorialStep.Tuto3CompleteReward, TutorialStep.TutoDone);
        }
        if (news != null)
            yield return (ResultHandlerType.TutorialStep, news);
    }

    /// <summary>One of each card that he has learnt with stays with him: packets would call it new.</summary>
    private void LeaveCards(Client client)
    {
        var owned = realm.Collections.Count(client.Account);
        var learnt = realm.Cards.Lessons.Values.SelectMany(static l => l.OwnDeck ?? []).Distinct().Select(c => realm.Cards.PrintingOf(c).Value);
        realm.Collections.Change(client, learnt.Where(c => c > 0 && !owned.ContainsKey(c)).Select(static c => KeyValuePair.Create(c, 1)), news: new HashSet<uint>());
    }

    /// <summary>Null when the player isn't there.</summary>
    private TutorialStateEvent? Move(Account account, TutorialStep from, TutorialStep to)
    {
        var state = realm.Accounts.Find(account);
        if (state.TutorialStep != (int)from)
            return null;
        state.TutorialStep = (int)to;
        realm.Accounts.Save(account, state);
        return new() { Step = (int)to };
    }
}
