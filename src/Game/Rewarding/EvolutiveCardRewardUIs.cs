/*
 * Shows the experience that evolutive cards have gained, on a page for one card or on a page that
 * lists several. Each page hands its modifications to EvolutiveCardElementView.Init, which stores
 * the old and new experience, lays out the forms and draws the state before the gain. When the
 * page opens, Play runs a tween from 0 to 1 through SetAnimationPercentage, which derives level,
 * bar, texts and locks from the interpolated experience. Init therefore has to come before the
 * page opens.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.EvolutiveCards;

namespace Corvane.ZEP.Rewarding;

/// <summary>What an evolutive card has learned: a bar that fills, and its forms, of which it gains one now and then.</summary>
public sealed partial class EvolutiveCardElementView : Component
{
    private static readonly Colour s_locked = new(0.467f, 0.439f, 0.604f);

    /// <summary>The places of the forms, the first one first, and what lies over those that are locked.</summary>
    [Authored] private List<RectTransform> m_cards = [];
    [Authored] private List<SceneObject> m_chains = [];

    [Authored] private Text? m_cardName, m_currentLevelText, m_nextLevelText, m_gainedXpText, m_xpText;
    [Authored] private RectTransform? m_progressBarImage;

    /// <summary>Rides on the end of the bar.</summary>
    [Authored] private RectTransform? m_gain;

    /// <summary>Lies behind the form that was played.</summary>
    [Authored] private RectTransform? m_highlight;
    [Authored] private float m_playedCardScaleRatio = 1.2f, m_otherCardScaleRatio = 1, m_playSeconds = 1.2f;

    /// <summary>
    /// Level is the index in the card's levels at which the form first appears. Chains is null for
    /// the first form, which is never locked.
    /// </summary>
    private readonly List<(CardView View, SceneObject? Chains, int Level)> m_forms = [];
    private int m_previousXp, m_currentXp;
    /// <summary>
    /// False during the first drawing in Init, so that forms unlocked long ago make no sound.
    /// </summary>
    private bool m_isReady;

    [Authored] public event Action? OnUnlockSound;

    public event Action? OnPlayAnimationEnd;

    /// <summary>
    /// Meant for one call per view: MakeForms multiplies the scale of the places and appends to
    /// m_forms, so a second call would add to the first.
    /// </summary>
    public void Init(EvolutiveCardModification modification, EvolutiveCardsModifications modifications)
    {
        (m_previousXp, m_currentXp) = (modification.PreviousXp, modification.Card.Xp);
        Write(m_cardName, i18n.DisplayedName(modification.Card.Id));
        Write(m_gainedXpText, GameSingleton.GetText(i18nTextKey.REWARD_XP_GAIN, m_currentXp - m_previousXp));
        if (modification.Card.Data is { } data)
            MakeForms(data, modifications);
        // Comes after MakeForms, so that the locks are drawn too, and before m_isReady, so that
        // they are drawn silently.
        SetAnimationPercentage(0);
        m_isReady = true;
        // Out of the way of the gain, which stops on the bar.
        if (m_gain != null && m_xpText != null)
            m_xpText.Align = ProgressAt(m_currentXp) < 0.5f ? Align.MiddleRight : Align.MiddleLeft;
    }

    /// <summary>Learns before the player's eyes.</summary>
    public void Play() => Tween.Value(SceneObject, 0, 1, m_playSeconds, SetAnimationPercentage, new() { Ease = Ease.InOutCubic, Done = () => OnPlayAnimationEnd?.Invoke() });

    /// <param name="percentage">From 0 to 1.</param>
    public void SetAnimationPercentage(float percentage)
    {
        // The level follows from the interpolated experience, so one gain may cross several levels
        // and the bar starts anew at each. Fractions are cut off: from 10 to 25 at 0.5 gives 17.5,
        // shown as 17.
        int xp = (int)(m_previousXp + (m_currentXp - m_previousXp) * percentage), level = EvolutiveCardsHelper.GetLevelAtXp(xp);
        // A negative threshold marks that no level follows; the next level and the experience text
        // are then left blank.
        int to = EvolutiveCardsHelper.GetXpForLevel(level + 1);
        bool isHighest = to < 0;
        Write(m_currentLevelText, Level(level));
        Write(m_nextLevelText, isHighest ? "" : Level(level + 1));
        Write(m_xpText, isHighest ? "" : string.Create(CultureInfo.InvariantCulture, $"{xp}/{to}"));
        SetProgressPercentage(ProgressAt(xp));
        foreach (var (view, chains, unlockLevel) in m_forms)
            ShowLock(view, chains, level < unlockLevel);
    }

    /// <summary>The share of its level; the highest has none.</summary>
    private static float ProgressAt(int xp)
    {
        // With thresholds 100 and 200, an experience of 150 gives 50 / 100 = 0.5. The cast to
        // float keeps the division from being cut down to 0.
        int level = EvolutiveCardsHelper.GetLevelAtXp(xp), from = EvolutiveCardsHelper.GetXpForLevel(level), to = EvolutiveCardsHelper.GetXpForLevel(level + 1);
        return to < 0 ? 0 : (xp - from) / (float)(to - from);
    }

    /// <summary>
    /// Levels count from 0 in the data and from 1 on the screen.
    /// </summary>
    private static string Level(int level) => GameSingleton.GetText(i18nTextKey.REWARD_LEVEL_SHORT, level + 1);

    /// <summary>
    /// Finds the distinct forms, lays them into the authored places and sets off the one that was
    /// played.
    /// </summary>
    private void MakeForms(EvolutiveCardData data, EvolutiveCardsModifications modifications)
    {
        var forms = new List<(TradingCardId Card, int Level)>();
        for (int i = 0; i < data.Levels.Count; i++)
        {
            // Neighbouring levels with the same card are one form, kept with its first level:
            // cards A, A, B, B give A at 0 and B at 2. A card that can't be found is left out.
            if ((i == 0 || data.Levels[i].RelatedCardId != data.Levels[i - 1].RelatedCardId)
                && GameSingleton.Instance.GetMainTradingCard(data.Levels[i].RelatedCardId) is var card && card != null)
                forms.Add((card.Id, i));
        }
        // FindIndex gives -1 when none of the forms was played; the first one is then set off
        // instead.
        int played = Math.Max(0, forms.FindIndex(f => modifications.HasPlayedCard(f.Card)));
        for (int i = 0; i < m_cards.Count; i++)
        {
            // A place without a form, or whose card could not be laid, is hidden and gets no entry
            // in m_forms.
            var view = i < forms.Count ? RewardCards.Lay(forms[i].Card, m_cards[i]) : null;
            m_cards[i].SceneObject.Active = view != null;
            if (view == null)
                continue;
            m_cards[i].LocalScale *= i == played ? m_playedCardScaleRatio : m_otherCardScaleRatio;
            // The first form has no chains, so the list is shifted by one: the form at place 2
            // takes m_chains[1]. A missing entry leaves that form without a lock.
            m_forms.Add((view, i == 0 ? null : m_chains.ElementAtOrDefault(i - 1), forms[i].Level));
        }
        // Moved last among its siblings, so that the enlarged form isn't covered by its
        // neighbours.
        m_cards[played].Index = m_cards.Count;
        if (m_highlight == null)
            return;
        m_highlight.SetParent(m_cards[played], keepWorld: false);
        // First child of the place, thus behind the card that was laid there before.
        m_highlight.Index = 0;
    }

    /// <summary>
    /// The chains' own active state remembers whether the form was locked at the previous step.
    /// </summary>
    private void ShowLock(CardView view, SceneObject? chains, bool isLocked)
    {
        if (chains == null)
            return;
        // Must be asked before the state is overwritten below; thus the sound comes once, at the
        // step where the lock falls, and not at each step after it.
        if (m_isReady && chains.Active && !isLocked)
            OnUnlockSound?.Invoke();
        chains.Active = isLocked;
        view.SetColor(isLocked ? s_locked : Colour.White);
    }

    private void SetProgressPercentage(float progress)
    {
        if (m_progressBarImage != null)
        {
            // The bar is filled by moving its right anchor, so its width follows its parent's; at
            // 0 it is hidden altogether.
            m_progressBarImage.AnchorMax = m_progressBarImage.AnchorMax with { X = progress };
            m_progressBarImage.SceneObject.Active = progress > 0;
        }
        // Both anchors move together, so the gain keeps its size while it rides along.
        if (m_gain != null)
            m_gain.AnchorMin = m_gain.AnchorMax = m_gain.AnchorMin with { X = progress };
    }

    private static void Write(Text? text, string value)
    {
        if (text != null)
            text.Value = value;
    }
}

/// <summary>One card has learned something.</summary>
public sealed partial class SingleEvolutiveCardRewardUI : AbstractRewardUI
{
    [Authored] private EvolutiveCardElementView m_evolutiveCardView;
    [Authored] private Text m_title;

    /// <summary>Says that cards grow, to whom it is new.</summary>
    [Authored] private SceneObject m_hint;

    [Authored] public event Action? OnFirstCardVisibleSound;

    /// <summary>
    /// Needs at least one modification, as First throws on an empty set; only the first one is
    /// shown.
    /// </summary>
    public void SetEvolutiveCard(EvolutiveCardsModifications modifications)
    {
        var first = modifications.First();
        m_evolutiveCardView.Init(first, modifications);
        // A card that was still at level 0 before the gain counts as new to the player.
        m_hint.Active = first.PreviousLevel == 0;
        m_title.Value = first.IsNewLevel ? GameSingleton.GetText(i18nTextKey.REWARD_EVOLUTIVE_CARD_LEVEL_GAIN_TITLE, i18n.DisplayedName(first.Card.Id), first.Card.Level + 1)
            : GameSingleton.GetText(i18nTextKey.REWARD_EVOLUTIVE_CARD_XP_GAIN_TITLE, i18n.DisplayedName(first.Card.Id));
    }

    [Callable]
    public void OnFirstCardVisible() => OnFirstCardVisibleSound?.Invoke();

    protected override void WhenOpened() => m_evolutiveCardView.Play();
}

/// <summary>Several have, and tell it one after another.</summary>
public sealed partial class MultipleEvolutiveCardRewardUI : AbstractRewardUI
{
    [Authored] private EvolutiveCardElementView m_elementTemplate;
    [Authored] private SceneObject m_layoutContainer;
    [Authored] private float m_playInterval = 0.5f;
    [Authored] private Text m_title;

    /// <summary>Says that cards grow, to whom it is new.</summary>
    [Authored] private SceneObject m_hint;

    private readonly List<EvolutiveCardElementView> m_elements = [];

    [Authored] public event Action? OnFirstCardVisibleSound;

    public void SetEvolutiveCard(EvolutiveCardsModifications modifications)
    {
        foreach (var modification in modifications)
        {
            var element = m_elementTemplate.Copy(m_layoutContainer.Transform);
            element.SceneObject.Active = true;
            // Gets the whole set as well, because the played form is looked up across all
            // modifications.
            element.Init(modification, modifications);
            m_elements.Add(element);
        }
        // One card that was already beyond level 0 is enough to leave the hint out.
        m_hint.Active = modifications.All(static m => m.PreviousLevel == 0);
        m_title.Value = GameSingleton.GetText(i18nTextKey.REWARD_EVOLUTIVE_CARD_XP_GAIN_TITLE_GENERIC);
    }

    [Callable]
    public void OnFirstCardVisible() => OnFirstCardVisibleSound?.Invoke();

    protected override void WhenOpened() => Run(PlayXp());

    /// <summary>
    /// Doesn't wait for an element to finish: with the default 0.5 seconds between starts and 1.2
    /// seconds of play, the third begins while the first is still filling.
    /// </summary>
    private IEnumerator PlayXp()
    {
        foreach (var element in m_elements)
        {
            element.Play();
            yield return Waitable.Seconds(m_playInterval);
        }
    }
}
