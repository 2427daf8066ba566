using Corvane.ZEP.Cards;

namespace Corvane.ZEP.CardViews;

/// <summary>How counters of one direction look.</summary>
public sealed partial class CardProgressionResources : DataAsset
{
    [Authored] public Sprite? Sprite { get; private set; }
    [Authored] public Sprite? SpriteComplete { get; private set; }

    /// <summary>Plays when a counter is shown that has moved.</summary>
    [Authored] public Particles? TriggeredFX { get; private set; }
}

/// <summary>Shows how far a card's counter has come.</summary>
public sealed partial class CardCounterProgression : Component
{
    [Authored] private Text? m_cardCount;
    [Authored] private Image? m_completionImage;
    [Authored] private CardProgressionResources? m_resoucesForUp;
    [Authored] private CardProgressionResources? m_resoucesForDown;

    /// <param name="counter">Its goal lies above or below its start.</param>
    /// <param name="fxParent">Where its effects play.</param>
    public void SetInfo(CardCounter counter, Transform fxParent)
    {
        var (current, initial, max) = counter;
        bool isUp = max > initial;
        if (m_cardCount != null)
            m_cardCount.Value = isUp ? $"{current}/{max}" : current.ToString(CultureInfo.CurrentCulture);
        var looks = isUp ? m_resoucesForUp : m_resoucesForDown;
        if (looks == null)
            return;
        if (m_completionImage != null)
        {
            m_completionImage.Sprite = (isUp ? current < max : current > max) ? looks.Sprite : looks.SpriteComplete;
            m_completionImage.SetNativeSize();
            m_completionImage.FillAmount = Math.Clamp(Progress(counter, isUp), 0, 1);
        }
        if (current != initial && looks.TriggeredFX != null)
            looks.TriggeredFX.Copy(fxParent);
    }

    private static float Progress(CardCounter counter, bool isUp)
    {
        if (isUp)
            return (float)counter.CurrentValue / counter.MaxValue;
        // Who counts down from 1 has only begun and arrived.
        return counter.InitialValue == 1 ? counter.CurrentValue <= counter.MaxValue ? 1 : 0
            : (counter.InitialValue - counter.CurrentValue) / (counter.InitialValue - 1f);
    }
}
