using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Decks;

/// <summary>The whole card beside a row of a deck, with what explains it. It never stands in the pointer's way.</summary>
public sealed partial class DeckCardPreview : Component
{
    private const string POOL = "DeckCardPreviewPool_cardview";

    /// <summary>The card stays inside of it.</summary>
    [Authored] private RectTransform m_screenLimit;
    [Authored] private Transform m_cardScaleDummy;
    [Authored] private CanvasGroup m_canvasGroup;

    private CardViewPool? m_cardViewPool;
    private CardView? m_currentCardView;
    private CardCapacitiesTooltipUI? m_cardCapacityTooltip;

    /// <summary>The card that is seen, or is about to be.</summary>
    public CardView? CurrentCardView => m_currentCardView;

    /// <param name="card">The card; one that is shown already gives way at once.</param>
    /// <param name="position">Where its middle shall be in the world.</param>
    /// <param name="delay">Seconds.</param>
    /// <param name="duration">Of the fade.</param>
    public void ShowPreview(TradingCardAsset card, Vector3 position, float delay, float duration)
    {
        Tween.CancelAll(m_canvasGroup.SceneObject);
        if (m_currentCardView != null)
        {
            Release();
            (delay, duration) = (0, 0);
        }
        m_cardViewPool ??= new(POOL);
        var view = m_currentCardView = m_cardViewPool.GetFreeItem(card.CardType, out _);
        view.Transform.SetParent(m_cardScaleDummy, keepWorld: false);
        view.SceneObject.SetLayerRecursively(SceneObject.Layer);
        view.Transform.LocalScale = Vector3.One;
        view.SceneObject.Active = true;
        view.SetCardInstance(new CardInstance(0, card));
        view.MakeInert();
        view.RttFadeDuration = 0;
        Place(view, position);

        m_canvasGroup.Alpha = 0;
        Tween.Value(m_canvasGroup.SceneObject, 0, 1, duration, a => m_canvasGroup.Alpha = a, new() { Delay = delay });
        if (m_cardCapacityTooltip == null)
        {
            var template = ZepMain.TooltipFactory == null ? null : ZepMain.TooltipFactory.CardCapacityTooltip;
            if (template == null)
                return;
            m_cardCapacityTooltip = template.Copy(Transform);
        }
        m_cardCapacityTooltip.AttachToCard(view, HorizontalAlignement.LEFT, VerticalAlignement.MIDDLE_CLIPPED);
        m_cardCapacityTooltip.Open(delay, duration, 0);
    }

    public void HidePreview(float delay, float duration)
    {
        if (m_currentCardView == null)
            return;
        Tween.CancelAll(m_canvasGroup.SceneObject);
        if (m_cardCapacityTooltip != null)
            m_cardCapacityTooltip.Close(delay, duration);
        if (delay + duration == 0)
            Release();
        else
            Tween.Value(m_canvasGroup.SceneObject, m_canvasGroup.Alpha, 0, duration, a => m_canvasGroup.Alpha = a, new() { Delay = delay, Done = Release });
    }

    protected override void WhenDestroyed() => m_cardViewPool?.Destroy();

    private void Place(CardView view, Vector3 position)
    {
        var centre = view.Visual.VectorToWorld(new(view.Visual.Rect.Centre, 0));
        view.Transform.Position = new(position.X - centre.X, position.Y - centre.Y, view.Transform.Position.Z);
        Span<Vector3> card = stackalloc Vector3[4], limit = stackalloc Vector3[4];
        view.Visual.WorldCorners(card);
        m_screenLimit.WorldCorners(limit);
        view.Transform.Position += new Vector3(Shift(card[0].X, card[2].X, limit[0].X, limit[2].X), Shift(card[0].Y, card[2].Y, limit[0].Y, limit[2].Y), 0);

        static float Shift(float low, float high, float lowest, float highest) => low < lowest ? lowest - low : high > highest ? highest - high : 0;
    }

    private void Release()
    {
        if (m_currentCardView == null)
        {
            EngineLog.Error("[DeckCardPreview] currentCardView is null during release, this should not happend");
            return;
        }
        if (m_cardCapacityTooltip != null)
            m_cardCapacityTooltip.Transform.SetParent(Transform, keepWorld: false);
        m_cardViewPool!.ReleaseItem(m_currentCardView);
        m_currentCardView = null;
    }
}
