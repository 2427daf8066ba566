using Corvane.ZEP.Screens.Drawing;

namespace Corvane.ZEP.Fights.Figures;

/// <summary>A square for each life that a relic began with; only seen once it is wounded, and then it tells how badly.</summary>
public sealed partial class OvrinLifeView : Component
{
    [Authored] private TintedSpriteRenderer m_background = null!;
    [Authored] private List<TintedSpriteRenderer> m_lifeSquares = [];

    private int m_life = 5, m_baseLife = 5;

    // Of the squares, as they were drawn.
    private float[]? m_places;

    public int Life
    {
        get => m_life;
        set
        {
            if (m_life == value)
                return;
            m_life = value;
            RefreshVisibility(Visible);
        }
    }

    public bool Visible => m_life != m_baseLife;

    public int BaseLife
    {
        get => m_baseLife;
        set
        {
            m_baseLife = m_life = value;
            RefreshVisibility(false);
        }
    }

    public Colour ColorModifier
    {
        get => m_background.ColorModifier;
        set
        {
            m_background.ColorModifier = value;
            m_lifeSquares.ForEach(s => s.ColorModifier = value);
        }
    }

    public void RefreshVisibility(bool visible)
    {
        m_background.Enabled = visible;
        // Of a relic with more lives than squares each stands for several, and the first blow already takes one.
        int lit = m_baseLife <= m_lifeSquares.Count ? m_life : Math.Max(Math.Sign(m_life), m_life * m_lifeSquares.Count / m_baseLife);
        for (int i = 0; i < m_lifeSquares.Count; i++)
            m_lifeSquares[i].SceneObject.Active = visible && lit > i;
    }

    /// <param name="target">The life to count to.</param>
    /// <param name="delay">Seconds for each.</param>
    public IEnumerator AnimateLife(int target, float delay)
    {
        if (target == m_life)
            yield break;
        if (!Visible && target != m_baseLife)
        {
            RefreshVisibility(true);
            yield return Waitable.Seconds(delay);
        }
        while (m_life != target)
        {
            m_life += Math.Sign(target - m_life);
            RefreshVisibility(true);
            yield return Waitable.Seconds(delay);
        }
        RefreshVisibility(Visible);
    }

    public void SetSortingLayerId(int layer)
    {
        m_background.SortingLayerID = layer;
        m_lifeSquares.ForEach(s => s.SortingLayerID = layer);
    }

    public void Reload(Sprite? background, Sprite? square)
    {
        m_background.Sprite = background;
        m_lifeSquares.ForEach(s => s.Sprite = square);
        if (background != null && m_lifeSquares.Count > 1)
            Fit(background.Bounds.Size.X);
    }

    /// <summary>Leaves no empty places for lives that the relic never had.</summary>
    private void Fit(float width)
    {
        m_places ??= [.. m_lifeSquares.Select(s => s.Transform.LocalPosition.X)];
        float missing = Math.Clamp(m_lifeSquares.Count - m_baseLife, 0, m_lifeSquares.Count - 1) * (m_places[1] - m_places[0]);
        m_background.Transform.LocalScale = m_background.Transform.LocalScale with { X = 1 - missing / width };
        for (int i = 0; i < m_places.Length; i++)
            m_lifeSquares[i].Transform.LocalPosition = m_lifeSquares[i].Transform.LocalPosition with { X = m_places[i] + missing / 2 };
    }
}
