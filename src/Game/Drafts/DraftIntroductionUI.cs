/*
 * Plays a scripted talk between two gods, with a card that turns, an attack, a shattering relic
 * and a rain of tokens. The owner waits for Initialize, attaches to OnCloseRequested and calls
 * StartIntro, which opens the menu and runs Play from beginning to end. Each spoken line stops the
 * script until the click zone is pressed, while the effects between them run on fixed waits. The
 * last step closes the menu, and once that is complete OnCloseRequested tells the owner.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.CardViews.TalkingGods;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Drafts;

/// <summary>Two gods talk about the draft, which has its price. A click anywhere lets them go on.</summary>
public sealed partial class DraftIntroductionUI : AnimatedMenu
{
    [Authored] private GodDialogs m_godDialogs;
    [Authored] private Button m_clickZone;

    /// <summary>Holds the card that is talked about, which shows its back at first.</summary>
    [Authored] private SceneObject m_card;
    [Authored] private uint m_cardId;
    [Authored] private CardsEffects m_cardsEffects;

    /// <summary>How much of its turn the card makes in a second.</summary>
    [Authored] private float m_rotationSpeed = 2;
    [Authored] private Curve m_rotationCurve = new(new(0, 0), new(1, 1));
    [Authored] private Animator m_secondaryAnimator;
    [Authored] private Sprite m_ovrinSprite;
    [Authored] private SceneObject m_fxContainer;
    [Authored] private SceneObject m_duskenAtkFx, m_chipsRainFx;

    /// <summary>
    /// Set by the click zone, and cleared by AwaitClick before each wait.
    /// </summary>
    private bool m_isClicked;

    [Authored] public event Action? OnDuskenSpawn;
    [Authored] public event Action? OnDuskenAttack;
    [Authored] public event Action? OnOvrinShatter;
    [Authored] public event Action? OnTokenRain;
    [Authored] public event Action? OnYarrinAngry;
    [Authored] public event Action? OnYarrinCrying;

    public event Action? OnCloseRequested;

    public IEnumerator Initialize() => m_godDialogs.SetInfo(God.Tumbrix, God.Yarrin, GodDialogType.DEFAULT);

    public void StartIntro()
    {
        Open();
        Run(Play());
    }

    protected override void WhenStarted()
    {
        // The card stays hidden until ShowCard, and clicks count only while AwaitClick is waiting.
        m_clickZone.Interactable = m_card.Active = false;
        m_clickZone.Click += () => m_isClicked = true;
        // Raised after the closing animation rather than at its start, so the owner can unload the
        // menu without cutting it short.
        OnCloseComplete += () => OnCloseRequested?.Invoke();
        var card = GameSingleton.Instance.GetTradingCard(m_cardId);
        if (card == null)
            return;
        var view = ZepMain.PrefabFactory!.GetCardPrefab(card.CardType).Copy(m_card.Transform);
        view.SceneObject.SetLayerRecursively(SceneObject.Layer);
        view.SetCardInstance(new CardInstance(0, card));
        view.MakeInert();
        if (ZepMain.DeckConfiguration!.CardBacks.FirstOrDefault().Is(out CardBackAsset? back))
            view.SetCardBack(back);
        // The view is turned by 180 inside a holder turned by 270, together 450, the same as 90:
        // the card stands edge-on. ShowCard takes the holder down to 180, which makes 360, so the
        // card ends unturned. The two angles must be changed together.
        view.Transform.LocalEuler = new(0, 180, 0);
        m_card.Transform.LocalEuler = new(0, 270, 0);
        m_cardsEffects.Init(view);
    }

    private IEnumerator Play()
    {
        yield return Waitable.Seconds(0.5f);
        m_godDialogs.OpenLeftGod();
        m_godDialogs.OpenRightGod();
        yield return Waitable.Seconds(0.5f);
        m_secondaryAnimator.Trigger("ChipsAppear");
        yield return Waitable.Seconds(1);
        yield return Tmb(i18nTextKey.DRAFT_INTRO_1);
        yield return ShowCard();
        yield return Yarrin(i18nTextKey.DRAFT_INTRO_2);
        OnYarrinAngry?.Invoke();
        m_godDialogs.RightGod(OverlayAnim.Angry);
        yield return Waitable.Seconds(2);
        yield return Tmb(i18nTextKey.DRAFT_INTRO_3);
        yield return Fight();
        yield return Tmb(i18nTextKey.DRAFT_INTRO_4);
        yield return RainTokens();
        yield return Yarrin(i18nTextKey.DRAFT_INTRO_5);
        yield return Tmb(i18nTextKey.DRAFT_INTRO_6);
        m_godDialogs.CloseDialogs();
        Close();
    }

    /// <summary>Tumbrix speaks, on the left.</summary>
    private IEnumerator Tmb(i18nTextKey key)
    {
        m_godDialogs.LeftGod(key);
        // Not an iterator itself: the line is spoken as soon as the method is called, and the
        // returned wait begins when Play yields it.
        return AwaitClick();
    }

    private IEnumerator Yarrin(i18nTextKey key)
    {
        m_godDialogs.RightGod(key);
        return AwaitClick();
    }

    private IEnumerator AwaitClick()
    {
        // A click left from before must not skip the line that has just appeared.
        m_isClicked = false;
        m_clickZone.Interactable = true;
        while (!m_isClicked)
            yield return null;
        m_clickZone.Interactable = false;
    }

    /// <summary>It comes with its back in front, and turns.</summary>
    private IEnumerator ShowCard()
    {
        m_godDialogs.CloseTextDialogs();
        m_card.Active = m_cardsEffects.CardAppear = true;
        // The start is read once, as the loop writes the same angle and would otherwise add up its
        // own steps.
        float from = m_card.Transform.LocalEuler.Y;
        for (float progress = 0; progress < 1;)
        {
            yield return null;
            // Speed 2 finishes in half a second. The cap at 1 makes the last step land exactly on
            // the end of the curve, however long the frame was.
            progress = Math.Min(1, progress + Clock.Delta * m_rotationSpeed);
            m_card.Transform.LocalEuler = new(0, from - 90 * m_rotationCurve.At(progress), 0);
        }
        OnDuskenSpawn?.Invoke();
        yield return Waitable.Seconds(1);
    }

    private IEnumerator Fight()
    {
        m_godDialogs.CloseTextDialogs();
        yield return Waitable.Seconds(1);
        m_secondaryAnimator.Trigger("DuskenAttack");
        OnDuskenAttack?.Invoke();
        yield return Waitable.Seconds(0.2f);
        // The effect is copied and the copy switched on, which leaves the template as it was.
        m_duskenAtkFx.Copy(m_fxContainer.Transform).Active = true;
        yield return Waitable.Seconds(1);
        OnOvrinShatter?.Invoke();
        yield return ShatterRelic();
        // Only after the relic sequence has ended, so the card is still there while the relic
        // breaks.
        m_cardsEffects.CardDisappear = true;
        yield return Waitable.Seconds(1);
        OnYarrinCrying?.Invoke();
        m_godDialogs.RightGod(OverlayAnim.Cry);
        yield return Waitable.Seconds(2);
    }

    private IEnumerator ShatterRelic()
    {
        yield return UICreator.Instance.CreateUIAsync<OvrinDestroyUIMenu>(UIMenu.FightFeedback_OvrinDestroyedUI, CanvasLevel.Standard);
        var relic = UICreator.Instance.GetUI<OvrinDestroyUIMenu>(UIMenu.FightFeedback_OvrinDestroyedUI);
        // Without the relic's UI the script simply goes on with the next step.
        if (relic == null)
            yield break;
        this.AtEnd(() => UICreator.Instance.UnloadUI(relic));
        relic.SetSprite(m_ovrinSprite);
        relic.HideWords();
        yield return null;
        yield return relic.OpenCoroutine();
        // The relic may be destroyed during either wait, so it is checked again after each one.
        if (relic != null)
            yield return relic.CloseCoroutine();
        if (relic != null)
            UICreator.Instance.UnloadUI(relic);
    }

    private IEnumerator RainTokens()
    {
        m_godDialogs.CloseTextDialogs();
        m_chipsRainFx.Copy(m_fxContainer.Transform).Active = true;
        m_secondaryAnimator.Trigger("ChipsRain");
        OnTokenRain?.Invoke();
        yield return Waitable.Seconds(3);
    }
}
