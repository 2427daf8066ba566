/*
 * Shows two reserves of a player as cards: the action points put aside and the seeds. Both setters
 * play an effect if the number changes, then store the count, redraw it and refresh the highlight.
 * Spending action points changes only the figures on show; the stored count stays until
 * SetPaReserve brings another, so the view can go back to it. The star, the mask and the effects
 * of the action point card follow from the count and from whether its face shows.
 */
using Corvane.ZEP.Cards;

namespace Corvane.ZEP.CardViews;

/// <summary>The card that holds the action points that a player has put aside.</summary>
public sealed partial class CardView_BonusPa : CardView
{
    private const float GONE_SECONDS = 1, BACK_SECONDS = 0.2f;

    [Authored] private Text? m_descriptionText;
    [Authored] private Text? m_nameText;
    [Authored] private List<Text> m_paTexts = [];
    [Authored] private Image? m_backStar;
    [Authored] private Image? m_frontStar;
    [Authored] private Transform? m_fxParent;
    [Authored] private Particles? m_appearanceFx;
    [Authored] private SceneObject? m_invitation;
    [Authored] private int m_mobileOverrideFontSize = 300;

    private int m_bonusPaCount;
    private Particles? m_fxSet, m_fxUse;

    public int BonusPaCount => m_bonusPaCount;

    /// <summary>The player's own card shows its face.</summary>
    public bool IsMine => Front.ActiveInScene;

    public override bool Playable => m_bonusPaCount > 0;

    /// <summary>It blinks, since it would pay for a card.</summary>
    public bool Invites
    {
        get => m_invitation != null && m_invitation.Active;
        set
        {
            if (m_invitation != null)
                m_invitation.Active = value;
        }
    }

    /// <summary>The card has no values; only its texts are shown.</summary>
    public override void SetCardInstance(ICardInstance card, ICardPlayer? fighter = null, WithCardInstance? withCardInstance = null)
    {
        Remember(card);
        if (m_nameText != null)
            m_nameText.Value = GameSingleton.GetText(i18nTextKey.BONUS_PA);
        if (m_descriptionText != null)
            m_descriptionText.Value = GameSingleton.GetText(i18nTextKey.BONUS_PA_DESCRIPTION);
    }

    /// <summary>
    /// Needs a card that was set before; setting it again fetches both texts anew.
    /// </summary>
    public override void Translate() => SetCardInstance(CardInstance!);

    public override void SetActionPoints(int value, CardCharac cardData)
    {
        // It costs nothing.
    }

    public void SetPaReserve(int count, bool withFX)
    {
        // Compared before the count is overwritten, so that the same number set twice plays
        // nothing. m_fxSet is still the effect of the former level here, because UpdateStar picks
        // the new one further down; until a first look is found it is null and nothing plays.
        if (withFX && count != m_bonusPaCount)
            Play(m_fxSet);
        m_bonusPaCount = count;
        Write(count);
        UpdateStar();
        RefreshHighlight();
    }

    public int GetPaReserve() => m_bonusPaCount;

    /// <summary>Shows the reserve as spent.</summary>
    public void UsePaReserve(bool withFX)
    {
        // m_bonusPaCount isn't touched, so Playable and GetPaReserve go on answering with the old
        // number.
        Write(0);
        if (withFX)
            Play(m_fxUse);
    }

    /// <summary>The same as it is seen when the player spends it; the card comes back at the end.</summary>
    public IEnumerator UsePaReserve(Action? callback)
    {
        // The named argument picks the overload above, which writes 0 and plays the effect at
        // once.
        UsePaReserve(withFX: true);
        yield return Waitable.Seconds(GONE_SECONDS);
        Visual.SceneObject.Active = false;
        yield return Waitable.Seconds(BACK_SECONDS);
        Visual.SceneObject.Active = true;
        // Takes the count as it is after the 1.2 seconds: the new one if SetPaReserve ran
        // meanwhile, else the old one.
        Write(m_bonusPaCount); // a server may have refused
        LauchAppearanceFx();
        Visual.LocalPosition = default;
        Visual.LocalRotation = System.Numerics.Quaternion.Identity;
        callback?.Invoke();
    }

    public void LauchAppearanceFx() => Play(m_appearanceFx);

    /// <summary>For the opponent's small card.</summary>
    public void ChangeFont()
    {
        foreach (var text in m_paTexts)
            text.FontSize = m_mobileOverrideFontSize;
    }

    private void Write(int count)
    {
        foreach (var text in m_paTexts)
            text.Value = StringUtility.ToStringSigned(count);
    }

    /// <summary>The more there is, the richer the star.</summary>
    private void UpdateStar()
    {
        bool isMine = IsMine;
        // The player's own card has level 0 when empty, 1 for 1 to 3 points, 2 for 4 to 6, 3 for 7
        // to 9 and 4 from 10 on; 4 points give (4 + 2) / 3 = 2, and 9 give 11 / 3, cut to 3. Below
        // zero it is -1, which has no look. The opponent's card only tells nothing (0) from
        // something (1), whatever the sign.
        int level = !isMine ? Math.Min(Math.Abs(m_bonusPaCount), 1) : m_bonusPaCount switch
        {
            < 0 => -1,
            >= 10 => 4,
            _ => (m_bonusPaCount + 2) / 3,
        };
        var looks = ZepMain.DeckConfiguration;
        var data = level < 0 || looks == null ? null : looks.GetBonusPaData(isMine, level);
        // Without a look the star, the mask and both effects of the last level stay.
        if (data == null)
            return;
        var star = isMine ? m_frontStar : m_backStar;
        if (star != null)
            star.Sprite = data.Star;
        SetShape(data.Mask);
        (m_fxSet, m_fxUse) = (data.FxSet, data.FxUse);
    }

    private void Play(Particles? effect)
    {
        if (effect != null && m_fxParent != null)
            effect.Copy(m_fxParent);
    }
}

/// <summary>The card that counts a player's seeds.</summary>
public sealed partial class CardView_SeedReserve : CardView
{
    private const int GOAL = 10;

    [Authored] private Particles? m_fxSet;
    [Authored] private Particles? m_appearanceFx;
    [Authored] private List<CardCounterProgression> m_cardCounters = [];
    [Authored] private Transform? m_fxParent;

    private int m_seedCount;

    public int SeedCount => m_seedCount;

    /// <inheritdoc cref="CardView_BonusPa.IsMine"/>
    public bool IsMine => Front.ActiveInScene;

    public override void SetCardInstance(ICardInstance card, ICardPlayer? fighter = null, WithCardInstance? withCardInstance = null)
    {
        SetRttEnable(false);
        base.SetCardInstance(card, fighter, withCardInstance);
    }

    public void SetSeedReserve(int count, bool withFX)
    {
        if (withFX && count != m_seedCount)
            Play(m_fxSet);
        m_seedCount = count;
        // The counters run from 0 to GOAL. Without an effect parent they get the card's own
        // Transform, whereas Play then shows nothing.
        foreach (var counter in m_cardCounters)
            counter.SetInfo(new(count, 0, GOAL), m_fxParent == null ? Transform : m_fxParent);
        RefreshHighlight();
    }

    public int GetSeedReserve() => m_seedCount;

    public void LauchAppearanceFx() => Play(m_appearanceFx);

    /// <summary>Its figures are large enough.</summary>
    public void ChangeFont()
    {
    }

    private void Play(Particles? effect)
    {
        if (effect != null && m_fxParent != null)
            effect.Copy(m_fxParent);
    }
}
