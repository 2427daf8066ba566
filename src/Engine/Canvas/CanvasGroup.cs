namespace Engine;

/// <summary>Fades, and opens or closes to the pointer, everything below; groups further down take part unless they ignore it.</summary>
public sealed partial class CanvasGroup : Component
{
    // Another number when any group comes, goes or moves: then each looks for its outer one anew.
    private static int s_tree = 1;

    private float m_alpha = 1;
    private bool m_interactable = true, m_blocksPointer = true, m_ignoreParents;
    private CanvasGroup? m_outer;
    private int m_outerOf;

    [Authored]
    public float Alpha
    {
        get => m_alpha;
        set => m_alpha = Math.Clamp(value, 0, 1);
    }

    /// <summary>Whether controls below react.</summary>
    [Authored]
    public bool Interactable
    {
        get => m_interactable;
        set => m_interactable = value;
    }

    /// <summary>Whether anything below is hit at all.</summary>
    [Authored]
    public bool BlocksPointer
    {
        get => m_blocksPointer;
        set => m_blocksPointer = value;
    }

    [Authored]
    public bool IgnoreParents
    {
        get => m_ignoreParents;
        set => m_ignoreParents = value;
    }

    /// <summary>The values that count here, with those of the groups above.</summary>
    public float TotalAlpha => Outer is { } outer ? m_alpha * outer.TotalAlpha : m_alpha;

    public bool TotalInteractable => m_interactable && Outer is not { TotalInteractable: false };

    public bool TotalBlocksPointer => m_blocksPointer && Outer is not { TotalBlocksPointer: false };

    private CanvasGroup? Outer
    {
        get
        {
            if (m_ignoreParents)
                return null;
            if (m_outerOf != s_tree)
            {
                m_outer = Transform.Parent is { } parent ? Over(parent.Owner!) : null;
                m_outerOf = s_tree;
            }
            return m_outer;
        }
    }

    /// <summary>The nearest working group here or above; null when none has a say.</summary>
    public static CanvasGroup? Over(SceneObject o)
    {
        for (var at = o.Transform; at is { }; at = at.Parent)
        {
            foreach (var component in at.Owner!.Components)
            {
                if (component is CanvasGroup { Working: true } group)
                    return group;
            }
        }
        return null;
    }

    protected internal override void WhenEnabled() => Changed();

    protected internal override void WhenDisabled() => Changed();

    protected internal override void WhenParentChanged() => s_tree++;

    private void Changed()
    {
        s_tree++;
        Canvas.MarkOrder(this);
    }
}
