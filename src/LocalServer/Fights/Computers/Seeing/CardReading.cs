using com.corvane.zep.data;
using Corvane.ZEP.LocalServer.Fights.Refereeing;
using Corvane.ZEP.Rules;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Seeing;

/// <summary>What anybody who reads a card knows about it, in the words of players.</summary>
internal static class CardReading
{
    // Of these most other words are made.
    extension(FightCard card)
    {
        public bool IsSpell => card.Data is SpellCardData;

        public bool IsCreature => card.Data is SummonCardData;

        public bool IsArea => card.Data is AoeCardData;

        public bool IsTrap => card.Data is AoeCardData { AoeType: AoeType.Trap };

        /// <summary>At whatever moment, and to whomever.</summary>
        public bool Mentions(RuleEffect effect)
        {
            for (int i = 0; i < card.Rules.Count; i++)
            {
                if (card.Rules[i].Do == effect)
                    return true;
            }
            return false;
        }

        /// <summary>To its target, or a creature to itself, at whatever moment. What only a failed coin does isn't counted.</summary>
        public bool Does(RuleEffect effect)
        {
            for (int i = 0; i < card.Rules.Count; i++)
            {
                if (card.Rules[i] is { On.Count: 0, Coin: not CoinResult.Failure } rule && rule.Do == effect)
                    return true;
            }
            return false;
        }

        /// <summary>To those whom its rules name: all of a side, a row, whoever stands around the target, or some by chance.</summary>
        public bool DoesToOthers(RuleEffect effect) => card.Rules.Any(r => r.Do == effect && r.On.Count > 0);

        public bool DoesAt(RuleMoment moment, RuleEffect effect)
            => card.ActsAt(moment) && card.Rules.Any(r => r.When == moment && r.Do == effect);

        /// <summary>Hurts its target, or whoever steps on it.</summary>
        public bool HasDamage => card.Data.Effects.Any(static e => e is DamageData);

        public bool IsForOwnSide => card.Data is SpellCardData { CastTarget: CastTarget.AlliedGod };
    }

    // Spells.
    extension(FightCard card)
    {
        public bool IsBlow => card.IsSpell && card.HasDamage;

        /// <summary>Also hurts whoever stands beside its target.</summary>
        public bool HasSplinters
            => card.Rules.Any(static r => r.Do == RuleEffect.Damage && r.On.Any(static f => f is CellsAroundFilterData));

        /// <summary>Hurts several at once: all who are there, a row or those around its target, perhaps also of its own side.</summary>
        public bool HurtsSeveral => card.IsSpell && card.DoesToOthers(RuleEffect.Damage);

        /// <summary>Puts its target back into the pile, from where it hardly ever returns.</summary>
        public bool Dismisses => card.IsSpell && card.Rules.Any(static r => r is { Do: RuleEffect.Recall, Value: not null, On.Count: 0 });

        /// <summary>Brings cards and strengthens nobody.</summary>
        public bool Draws
            => card.IsSpell && (card.Mentions(RuleEffect.Draw) || card.Mentions(RuleEffect.Return)) && !card.Mentions(RuleEffect.Attack);

        /// <summary>The same, but none that was dead.</summary>
        public bool DrawsFromPile => card.Draws && !card.Returns;

        /// <summary>Brings dead cards back to the hand.</summary>
        public bool Returns => card.Mentions(RuleEffect.Return);

        /// <summary>Gives strength to all of its side, whatever else it does.</summary>
        public bool Strengthens => card.IsForOwnSide && card.Mentions(RuleEffect.Attack);

        /// <summary>The same, and nobody would play it for what it hurts.</summary>
        public bool Cheers => card.Strengthens && !card.HurtsSeveral;

        /// <summary>Turns creatures of its side into greater ones.</summary>
        public bool Grows => card.IsForOwnSide && card.Mentions(RuleEffect.Transform);

        /// <summary>The more creatures of its side are there, the more it helps.</summary>
        public bool HelpsAll => card.Cheers || card.Grows || (card.IsForOwnSide && card.DoesToOthers(RuleEffect.Armor));

        /// <summary>Sends all of its side ahead.</summary>
        public bool SendsOn => card.IsSpell && card.DoesToOthers(RuleEffect.Pull);

        /// <summary>Makes its target, or all of its side, walk at once or farther.</summary>
        public bool Hurries
            => card.SendsOn || card.Does(RuleEffect.Charge) || card.Does(RuleEffect.Movement) || card.Does(RuleEffect.Pull);
    }

    // Creatures, and what stays on the board like them.
    extension(FightCard card)
    {
        /// <summary>Attack and life as it arrives.</summary>
        public int Strength
            => card.Data is SummonCardData data ? (card.Values?.Attack ?? data.Attack) + (card.Values?.Life ?? data.Life) : 0;

        /// <summary>Strikes in the turn in which it arrives.</summary>
        public bool IsSudden => card.Data is SummonCardData data && data.Properties.Contains(SummonProperty.NoSummoningSickness);

        /// <summary>Gets to a relic in the turn in which it arrives, if nobody stops it.</summary>
        public bool ComesAtOnce(FightPlayer side)
            => card.IsSudden && side.SpawnColumns + ((SummonCardData)card.Data).MovementPoint >= FightOptions.COLUMNS - 2;

        /// <summary>Never leaves the cell on which it arrives.</summary>
        public bool IsRooted => card.Data is SummonCardData data
            && (data.Properties.Contains(SummonProperty.Rooted) || data.Properties.Contains(SummonProperty.NoMovementPoints));

        /// <summary>Doesn't run off at once, so that it can guard something.</summary>
        public bool Waits => card.IsRooted || !card.IsSudden;

        /// <summary>Strikes from afar.</summary>
        public bool Shoots
            => card.Data.Effects.Any(static e => e is ShooterRangeData) || card.DoesAt(RuleMoment.TurnEnds, RuleEffect.Shoot)
                || card.Rules.Any(static r => r is { When: RuleMoment.TurnEnds, Do: RuleEffect.Damage, On.Count: > 0 });

        /// <summary>Makes those of its side who are there already strike at once as it arrives.</summary>
        public bool Rallies => card.Rules.Any(static r => r is { When: RuleMoment.Arrives, On.Count: > 0, Do: RuleEffect.Charge });

        /// <summary>Summons others as it is played.</summary>
        public bool BringsOthers => card.DoesAt(RuleMoment.Played, RuleEffect.Summon) || card.DoesAt(RuleMoment.Arrives, RuleEffect.Summon);

        /// <summary>Gains by what others do as long as it is there: by the death of rivals, or by coins and dice.</summary>
        public bool Feeds => card.IsCreature && (card.ActsAt(RuleMoment.EnemyDies) || card.ActsAt(RuleMoment.Thrown));

        /// <summary>Does something only after some turns, or for others only as long as nobody wounds it.</summary>
        public bool NeedsPeace => card.IsCreature && (card.ActsAt(RuleMoment.CounterFull)
            || card.Rules.Any(static r => r.When == RuleMoment.Always && r.If.Any(static f => f is WoundsFilterData)));

        /// <summary>Jumps somewhere else in each turn.</summary>
        public bool Leaps => card.DoesAt(RuleMoment.TurnStarts, RuleEffect.Teleport);

        public bool DrawsEachTurn => card.DoesAt(RuleMoment.TurnStarts, RuleEffect.Draw);
    }

    // Areas.
    extension(FightCard card)
    {
        /// <summary>Hurts whoever steps on it, and gives nothing for that.</summary>
        public bool IsThorny => card.Data is AoeCardData { AoeType: AoeType.Glyph } && card.HasDamage && !card.Does(RuleEffect.Attack);

        /// <summary>His own may step on it.</summary>
        public bool IsHarmless => card.IsArea && !card.IsThorny;
    }
}
