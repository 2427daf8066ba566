using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>Another look of a hand, by name.</summary>
public sealed partial class HandViewLayoutConfigurator
{
    [Authored] public string Name { get; private set; } = "";
    [Authored] public float Scale { get; private set; } = 0.3f;
    [Authored] public float OffsetY { get; private set; } = 80;
    [Authored] public bool Front { get; private set; }
    [Authored] public bool LeftToRight { get; private set; } = true;
    [Authored] public bool TopUp { get; private set; } = true;
    [Authored] public float DefaultMargin { get; private set; } = 110;
    [Authored] public float FoldedMargin { get; private set; } = 110;
}

/// <summary>
/// Lays cards out as a fan no wider than its rectangle: on an arc, leaning away from the middle, each in front of the one before. It keeps
/// places for cards that are on their way.
/// </summary>
public sealed partial class HandViewLayout : Component
{
    // How much nearer a card lies that is held up to be read.
    internal const float RAISED_DEPTH = -20;

    // So far beyond its place the hand may come to lie for a card under the pointer; what is beside it stays free.
    private const float SPARE = 40;

    // What may be covered of a card, in its own units, without touching its name.
    private const float NAME_MARGIN = 95;

    // So much of its neighbours looks out beside a card that is read.
    private const float PEEK = 64;

    private readonly List<CardInstanceId> m_futureCards = [];

    /// <summary>The most between the middles of two neighbours; so when folded.</summary>
    [Authored] private float m_defaultMargin = 200;
    [Authored] private float m_foldedMargin = 100;

    /// <summary>-1 for the left end, 1 for the right one.</summary>
    [Authored] private float m_alignement = 0.5f;

    /// <summary>Degrees that a card at the end of the greatest width leans.</summary>
    [Authored] private float m_maxRotation = 15;

    /// <summary>The height of the arc, and how much lower all lies.</summary>
    [Authored] private float m_maxOffsetY = 40;
    [Authored] private float m_offsetY = 80;

    /// <summary>How much lower still while folded.</summary>
    [Authored] private float m_foldedOffsetY;

    [Authored] private float m_scale = 0.66f;
    [Authored] private float m_layoutDelay;
    [Authored] private Curve m_curve = new(new(0, 0, 0, 0), new(1, 1, 0, 0));
    [Authored] private bool m_leftToRight = true;

    /// <summary>Otherwise the cards stand on their heads, at the top of the screen.</summary>
    [Authored] private bool m_topUp = true;

    [Authored] private bool m_front = true;
    [Authored] private bool m_folded = true;
    [Authored] private List<HandViewLayoutConfigurator> m_configs = [];

    private float m_maxWidth = 250;

    // How far all cards lie beside their places, so that the one under a pointer stays there.
    private float m_shift;

    private Vector2 m_currentCardSize = Vector2.One;

    // How far the others make way for the card that is read.
    private float m_way;

    [Authored] public event Action? OnFold;
    [Authored] public event Action? OnUnfold;

    public IReadOnlyList<CardView>? Cards { get; set; }

    /// <summary>The card that was under the pointer when the others moved. It stays even where these have no room to go with it.</summary>
    internal CardView? RestingCard { get; private set; }

    /// <summary>The player reads it, and the others make way.</summary>
    internal CardView? ReadCard { get; private set; }

    public bool IsShifted => m_shift != 0 || RestingCard != null;

    public Vector3 Scale => new(m_scale);
    public bool IsLeftToRight => m_leftToRight;
    public bool FrontVisible => m_front;
    public float CurrentMargin => m_folded ? m_foldedMargin : m_defaultMargin;

    public float Alignement
    {
        set => m_alignement = value;
    }

    /// <summary>Who changes it lays the hand out again.</summary>
    public bool Folded
    {
        get => m_folded;
        set
        {
            if (m_folded == value)
                return;
            m_folded = value;
            (value ? OnFold : OnUnfold)?.Invoke();
        }
    }

    private float Spacing => SlotCount > 1 ? Math.Min(m_maxWidth / (SlotCount - 1), CurrentMargin) : CurrentMargin;

    private int SlotCount => (Cards?.Count ?? 0) + m_futureCards.Count;

    public void SetMargin(float value) => m_foldedMargin = value;

    /// <param name="resting">The card under the player's pointer, around which the others make room; null for none.</param>
    public void UpdateLayout(CardView? resting = null)
    {
        (m_shift, RestingCard) = (0, null);
        if (Cards == null)
            return;
        if (resting != null && IndexOf(resting) is var at && at < Cards.Count)
        {
            float end = MathF.Max(GetPosition(0).X, GetPosition(SlotCount - 1).X), room = MathF.Max(0, m_maxWidth / 2 + SPARE - end);
            m_shift = Math.Clamp(resting.Transform.LocalPosition.X - GetPosition(at).X, -CurrentMargin, MathF.Min(CurrentMargin, room));
            RestingCard = resting;
        }
        for (int i = 0; i < Cards.Count; i++)
        {
            if (IsHere(Cards[i]))
                Place(Cards[i], i);
        }
        PutInOrder();
    }

    /// <summary>
    /// A card is held up over the others, and on both sides of it something of each of them stays in sight: they make way, and those that come
    /// after it lie over each other the other way round.
    /// </summary>
    /// <param name="card">Null when none is any more.</param>
    /// <param name="width">How wide it is then.</param>
    internal void MakeWayFor(CardView? card, float width = 0)
    {
        if (Cards == null || ReferenceEquals(card, ReadCard))
            return;
        ReadCard = card;
        m_way = card == null ? 0 : Math.Clamp((width - m_currentCardSize.X) / 2 + PEEK - Spacing, 0, SPARE);
        for (int i = 0; i < Cards.Count; i++)
        {
            if (IsHere(Cards[i]) && !Cards[i].IsFollowPosition)
                Place(Cards[i], i);
        }
        PutInOrder();
    }

    /// <summary>In the space of its rectangle.</summary>
    public Vector3 GetPosition(int slot)
    {
        int n = Math.Max(0, SlotCount - 1);
        float spacing = Spacing;
        int direction = m_leftToRight ? -1 : 1;
        float x = (spacing * n / 2 - spacing * slot) * direction + m_alignement * (m_maxWidth / 2 - spacing * n / 2);
        float y = (m_topUp ? 0 : m_currentCardSize.Y) + MathF.Cos(x / m_maxWidth * MathF.PI / 2) * m_maxOffsetY - m_offsetY - (m_folded ? m_foldedOffsetY : 0);
        return new(x + m_shift, y, slot * direction);
    }

    /// <summary>In degrees.</summary>
    public Vector3 GetRotation(Vector3 position)
        => new(0, m_front ? 0 : 180, (m_topUp ? 0 : 180) - position.X / m_maxWidth * m_maxRotation);

    /// <summary>Cards that are on their way come behind those that are there, in the order in which they were told.</summary>
    public int IndexOf(CardView card)
    {
        for (int i = 0; i < Cards?.Count; i++)
        {
            if (ReferenceEquals(Cards[i], card))
                return i;
        }
        int future = m_futureCards.IndexOf(card.CardInstanceId);
        return (Cards?.Count ?? 0) + (future < 0 ? m_futureCards.Count : future);
    }

    public void AddFutureCard(CardInstanceId card)
    {
        if (!m_futureCards.Contains(card))
            m_futureCards.Add(card);
    }

    /// <summary>Those that will come, and no others.</summary>
    public void SetFutureCards(IEnumerable<CardInstanceId> cards)
    {
        m_futureCards.Clear();
        m_futureCards.AddRange(cards);
    }

    public void RemoveFutureCard(CardInstanceId card) => m_futureCards.Remove(card);

    public void Clear() => m_futureCards.Clear();

    /// <summary>An unknown name changes nothing.</summary>
    public void ApplyConfig(string name)
    {
        var config = m_configs.Find(c => c.Name == name);
        if (config == null)
            return;
        (m_scale, m_offsetY, m_front, m_leftToRight, m_topUp) = (config.Scale, config.OffsetY, config.Front, config.LeftToRight, config.TopUp);
        (m_defaultMargin, m_foldedMargin) = (config.DefaultMargin, config.FoldedMargin);
        UpdateLayout();
    }

    protected override void WhenCreated() => Measure();

    protected override void WhenResized()
    {
        Measure();
        UpdateLayout();
    }

    private void Measure()
    {
        var factory = ZepMain.PrefabFactory;
        if (factory != null)
            m_currentCardSize = ((RectTransform)factory.CardSummonPrefab.Transform).Rect.Size * m_scale;
        m_maxWidth = Math.Max(1, ((RectTransform)Transform).Rect.Width - m_currentCardSize.X);
    }

    /// <summary>In a card's own units. A folded hand lies too low to be read, and the cards keep what they show.</summary>
    private float GetSeenWidth(int slot)
    {
        float spacing = SlotCount > 1 ? Math.Min(m_maxWidth / (SlotCount - 1), m_defaultMargin) : 0;
        return slot == Cards!.Count - 1 || spacing >= m_currentCardSize.X - NAME_MARGIN * m_scale ? float.PositiveInfinity : spacing / m_scale;
    }

    /// <summary>A dropped card stays there until the server has answered; and what flies away already belongs to the screen around the board.</summary>
    private static bool IsHere(CardView card) => card != null && !card.IsBeingPlayed && !card.IsInMovementAnimation;

    /// <summary>How many lie under it.</summary>
    private int GetRank(int slot) => ReadCard != null && IndexOf(ReadCard) is var read && read < slot && read < Cards!.Count ? 2 * read - slot : slot;

    private void PutInOrder()
    {
        int place = 0;
        foreach (var card in Cards!.Where(IsHere).OrderBy(c => (m_leftToRight ? 1 : -1) * GetRank(IndexOf(c))).ToList())
            card.Transform.Index = place++;
        if (ReadCard != null && IsHere(ReadCard))
            ReadCard.Transform.Index = int.MaxValue;
    }

    private void Place(CardView card, int slot)
    {
        bool isResting = ReferenceEquals(card, RestingCard);
        var position = GetPosition(slot);
        if (isResting)
            position.X = card.Transform.LocalPosition.X;
        else if (ReadCard != null && IndexOf(ReadCard) is var read && read < Cards!.Count)
            position.X = MathF.Min(position.X + Math.Sign(slot - read) * (m_leftToRight ? m_way : -m_way), m_maxWidth / 2 + SPARE);
        position.Z = GetRank(slot) * (m_leftToRight ? -1 : 1);
        if (m_front)
            card.SeenWidth = GetSeenWidth(slot);
        card.ZPosition = position.Z;
        Tween.CancelAll(card.SceneObject);
        var depth = position with { Z = card.IsPreviewedStayUp || isResting ? RAISED_DEPTH : position.Z };
        Tween.MoveLocal(card.Transform, depth, m_layoutDelay, m_curve);
        Tween.TurnLocal(card.Transform, GetRotation(position), m_layoutDelay, m_curve);
        Tween.Scale(card.Transform, Scale, m_layoutDelay, m_curve);
    }
}

/// <summary>Lifts a card of a hand that the player doesn't hold, as if its owner were reading it.</summary>
public sealed partial class HandViewSimulationController : Component
{
    [Authored] private float m_previewDistance = 200;
    [Authored] private float m_previewDurationIn = 0.1f;
    [Authored] private float m_previewDurationOut = 0.2f;
    [Authored] private Curve m_previewCurve = new(new(0, 0, 0, 0), new(1, 1, 0, 0));

    private CardView? m_previewedCard;

    [Authored] public event Action? OnPreviewStart;
    [Authored] public event Action? OnPreviewStop;

    public void StartCardPreview(CardView card)
    {
        if (ZepMain.FightInfo is { IsDoubleSpectator: true })
            return;
        StopCardPreview();
        Tween.CancelAll(card.Visual.SceneObject);
        Tween.MoveLocal(card.Visual, card.OriginalVisualPosition + new Vector3(0, m_previewDistance, 0), m_previewDurationIn, m_previewCurve);
        m_previewedCard = card;
        OnPreviewStart?.Invoke();
    }

    public void StopCardPreview()
    {
        if (m_previewedCard != null)
        {
            Tween.CancelAll(m_previewedCard.Visual.SceneObject);
            Tween.MoveLocal(m_previewedCard.Visual, m_previewedCard.OriginalVisualPosition, m_previewDurationOut, m_previewCurve);
            OnPreviewStop?.Invoke();
        }
        m_previewedCard = null;
    }
}
