/*
 * Takes a counter's direction from its bounds: from 0 to 3 it ends at 3 or above, from 3 to 0 at 0
 * or below.
 */
using Corvane.ZEP.Cards;

namespace Corvane.ZEP.Fights.Model;

public static class CardCounterExtensions
{
    extension(CardCounter counter)
    {
        public bool IsDirectionUp => counter.InitialValue < counter.MaxValue;

        public bool Terminated
            => counter.IsDirectionUp ? counter.CurrentValue >= counter.MaxValue : counter.CurrentValue <= counter.MaxValue;

        public CardCounter WithValue(int value) => counter with { CurrentValue = value };
    }
}
