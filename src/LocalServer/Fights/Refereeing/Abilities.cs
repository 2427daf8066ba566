using Corvane.Logging;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Refereeing;

/// <summary>Runs the rules that wait for a moment.</summary>
internal sealed class Abilities(Fight fight)
{
    // Abilities that set each other off would never end.
    private const int MAX_DEPTH = 12;
    private const int MAX_RUNS = 200;

    private int m_depth;
    private int m_runs;

    /// <summary>Runs what an object does at this moment; it may just have left the board.</summary>
    public void Raise(RuleMoment moment, FightObject holder, FightObject? triggerer, FightCard? played = null, int overdrawn = 0, (int Throw, CoinResult Coin) thrown = default)
    {
        if (holder.IsSilenced || holder.Card?.ActsAt(moment) != true)
            return;
        Run(moment, new(holder.Owner)
        {
            Card = holder.Card, Holder = holder, Triggerer = triggerer, PlayedCard = played, Overdrawn = overdrawn, Throw = thrown.Throw, Coin = thrown.Coin,
            Aim = moment == RuleMoment.AllyArrives && triggerer != null ? new Spot(triggerer) : null,
            Killer = moment == RuleMoment.Dies ? triggerer : null,
        });
    }

    /// <summary>Lets all objects of a player but one have their moment.</summary>
    public void RaiseAll(RuleMoment moment, FightPlayer player, FightObject? triggerer, FightCard? played = null, int overdrawn = 0, (int Throw, CoinResult Coin) thrown = default)
    {
        // Mostly there are none, and then nothing is made.
        List<FightObject>? acting = null;
        for (int i = 0; i < fight.Objects.Count; i++)
        {
            if (fight.Objects[i] is var o && o.Owner == player && o != triggerer && o.Card?.ActsAt(moment) == true)
                (acting ??= []).Add(o);
        }
        foreach (var o in acting ?? [])
        {
            if (!o.IsGone)
                Raise(moment, o, triggerer, played, overdrawn, thrown);
        }
        RunHouseRule(moment, player, triggerer, played, overdrawn, thrown);
    }

    /// <summary>What a house rule does at a moment; <see cref="RuleMoment.Played"/> is the beginning of the fight.</summary>
    public void RunHouseRule(RuleMoment moment, FightPlayer player, FightObject? triggerer = null, FightCard? played = null, int overdrawn = 0, (int Throw, CoinResult Coin) thrown = default)
    {
        if (player.HouseRule is { } card && card.ActsAt(moment))
            Run(moment, new(player)
            {
                Card = card, Triggerer = triggerer, PlayedCard = played, Overdrawn = overdrawn, Throw = thrown.Throw, Coin = thrown.Coin,
                Aim = triggerer is { IsGone: false } ? new Spot(triggerer) : null,
            });
    }

    public void Run(RuleMoment moment, Cause cause)
    {
        if (m_depth == 0)
            m_runs = 0;
        if (m_depth == MAX_DEPTH || m_runs >= MAX_RUNS)
        {
            if (m_runs < MAX_RUNS)
                Log.Warning($"The abilities of the card {cause.Card?.Data.Id} run in a circle.");
            m_runs = MAX_RUNS;
            return;
        }
        m_depth++;
        m_runs++;
        try
        {
            using (fight.Journal.For(cause))
            {
                foreach (var rule in cause.Card!.Rules.Where(r => r.When == moment))
                {
                    if (!fight.IsDecided)
                        fight.Effects.Run(rule, cause);
                }
            }
        }
        finally
        {
            m_depth--;
        }
    }
}
