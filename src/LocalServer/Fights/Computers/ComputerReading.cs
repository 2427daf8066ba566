using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers;

/// <summary>What anybody who reads a card knows about it, in the words of players.</summary>
internal static class ComputerReading
{
    // Any blow would do for who has no more life than this.
    private const int SCRAPS = 2;

    extension(FightCard card)
    {
        /// <summary>To its target, and not only when a coin fails.</summary>
        public bool Does(RuleEffect effect) => card.Rules.Any(r => r.Do == effect && r.On.Count == 0 && r.Coin != CoinResult.Failure);

        /// <summary>A spell that brings cards and strengthens nobody.</summary>
        public bool Draws
            => card.Data is SpellCardData && card.Rules.Any(static r => r.Do is RuleEffect.Draw or RuleEffect.Return) && card.Rules.All(static r => r.Do != RuleEffect.Attack);

        /// <summary>The same, but none that was dead.</summary>
        public bool DrawsFromPile => card.Draws && !card.Returns;

        /// <summary>Brings dead cards back to the hand.</summary>
        public bool Returns => card.Rules.Any(static r => r.Do == RuleEffect.Return);

        /// <summary>A spell that strengthens all of its side, whatever else it does.</summary>
        public bool Strengthens => card.Data is SpellCardData { CastTarget: CastTarget.AlliedGod } && card.Rules.Any(static r => r.Do == RuleEffect.Attack);

        /// <summary>The same, but one that also hurts everybody may be played for that alone.</summary>
        public bool Cheers => card.Strengthens && !card.HurtsAll;

        /// <summary>A spell that makes others greater ones.</summary>
        public bool Grows => card.Data is SpellCardData { CastTarget: CastTarget.AlliedGod } && card.Rules.Any(static r => r.Do == RuleEffect.Transform);

        /// <summary>A spell that helps all of its side who are there by then.</summary>
        public bool HelpsAll => card.Cheers || card.Grows
            || (card.Data is SpellCardData { CastTarget: CastTarget.AlliedGod } && card.Rules.Any(static r => r is { Do: RuleEffect.Armor, On.Count: > 0 }));

        /// <summary>A creature that gains by what others do as long as it is there: by the death of rivals, or by coins and dice.</summary>
        public bool Feeds => card.Data is SummonCardData && card.Rules.Any(static r => r.When is RuleMoment.EnemyDies or RuleMoment.Thrown);

        /// <summary>Hurts everybody who is there, perhaps also its own side.</summary>
        public bool HurtsAll => card.Data is SpellCardData && card.Rules.Any(static r => r is { Do: RuleEffect.Damage, On.Count: > 0 });

        /// <summary>A spell that sends all of its side ahead.</summary>
        public bool SendsOn => card.Data is SpellCardData && card.Rules.Any(static r => r is { Do: RuleEffect.Pull, On.Count: > 0 });

        /// <summary>Makes its target, or all of its side, walk at once or farther.</summary>
        public bool Hurries => card.SendsOn || card.Does(RuleEffect.Charge) || card.Does(RuleEffect.Movement) || card.Does(RuleEffect.Pull);

        /// <summary>Strikes from afar.</summary>
        public bool Shoots
            => card.Data.Effects.Any(static e => e is ShooterRangeData) || card.Rules.Any(static r => r is { When: RuleMoment.TurnEnds, Do: RuleEffect.Shoot } or { When: RuleMoment.TurnEnds, Do: RuleEffect.Damage, On.Count: > 0 });

        /// <summary>Also hurts whoever stands beside its target.</summary>
        public bool HasSplinters => card.Rules.Any(static r => r.Do == RuleEffect.Damage && r.On.Any(static f => f is CellsAroundFilterData));

        /// <summary>Makes those who are there already strike at once as it arrives.</summary>
        public bool Rallies => card.Rules.Any(static r => r is { When: RuleMoment.Arrives, On.Count: > 0, Do: RuleEffect.Charge });

        /// <summary>Summons others as it is played.</summary>
        public bool BringsOthers => card.Rules.Any(static r => r is { When: RuleMoment.Played or RuleMoment.Arrives, Do: RuleEffect.Summon });

        /// <summary>Does something only after some turns, or for others only as long as nobody wounds it.</summary>
        public bool NeedsPeace => card.Data is SummonCardData
            && card.Rules.Any(static r => r.When == RuleMoment.CounterFull || (r.When == RuleMoment.Always && r.If.Any(static f => f is WoundsFilterData)));

        /// <summary>A creature that leaps somewhere else in each turn.</summary>
        public bool Leaps => card.Rules.Any(static r => r is { When: RuleMoment.TurnStarts, Do: RuleEffect.Teleport });

        /// <summary>A creature that strikes in the turn in which it arrives.</summary>
        public bool IsSudden => card.Data is SummonCardData data && data.Properties.Contains(SummonProperty.NoSummoningSickness);

        /// <summary>Gets to a relic in the turn in which it arrives, if nobody stops it.</summary>
        public bool ComesAtOnce(FightPlayer side)
            => card.IsSudden && side.SpawnColumns + ((SummonCardData)card.Data).MovementPoint >= FightOptions.COLUMNS - 2;

        /// <summary>A creature that doesn't run off at once, so that it can guard something.</summary>
        public bool Waits => card.IsRooted || !card.IsSudden;

        public bool IsRooted => card.Data is SummonCardData { Properties: var p } && (p.Contains(SummonProperty.Rooted) || p.Contains(SummonProperty.NoMovementPoints));

        /// <summary>Hurts whoever steps on it, for nothing.</summary>
        public bool IsThorny => card.Data is AoeCardData { AoeType: AoeType.Glyph } && card.Data.Effects.Any(static e => e is DamageData) && !card.Does(RuleEffect.Attack);

        public bool DrawsEachTurn => card.Rules.Any(static r => r is { When: RuleMoment.TurnStarts, Do: RuleEffect.Draw });

        /// <summary>Attack and life as it arrives.</summary>
        public int Strength => card.Data is SummonCardData data ? (card.Values?.Attack ?? data.Attack) + (card.Values?.Life ?? data.Life) : 0;

        /// <summary>An area on which his own may step.</summary>
        public bool IsHarmless => card.Data is AoeCardData && !card.IsThorny;

        public bool IsBlow => card.Data is SpellCardData && card.Data.Effects.Any(static e => e is DamageData);

        public bool Dismisses => card.Data is SpellCardData && card.Rules.Any(static r => r is { Do: RuleEffect.Recall, Value: not null, On.Count: 0 });
    }

    extension(Summon s)
    {
        /// <summary>Whoever is behind it waits for many turns.</summary>
        public bool IsSlow => s.Sits || s.Movement <= 1;

        /// <summary>For good: who is only held for a while comes later.</summary>
        public bool Sits => !s.Walks && (s.Card!.IsRooted || s.Has(SummonProperty.Statue));
    }

    extension(FightObject? o)
    {
        public bool IsThorny => o is Area a && a.Card!.IsThorny;
    }

    extension(Piece? target)
    {
        public bool HardlyLives => target is Summon { Life: var life, Armor: var armor } && life + armor <= SCRAPS;
    }
}
