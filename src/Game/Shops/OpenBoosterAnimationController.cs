/*
 * Keeps one pile for each kind of packet the player has, and leads one packet at a time from its
 * pile over the altar to the burst. A drag, a double click, the altar or the keyboard creates the
 * packet, FinishDrag lays it down, and touches or autoOpen lead to OpenBooster, which raises
 * OnBoosterOpen. The cards come from outside: the listener answers with OnContentCardReceived, and
 * calls Finish when the opening is over or given up. m_currentState decides which input counts,
 * and m_boosterSacrifice is the packet under way. Finish brings the state back to IDLE, without
 * which no further packet can be taken.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Screens.Widgets;

namespace Corvane.ZEP.Shops;

/// <summary>The piles of packets and the altar. One packet at a time is taken to it and tickled until it opens.</summary>
public sealed partial class OpenBoosterAnimationController : Component
{
    /// <summary>
    /// The order of the values counts, as OpenBoosterUI compares them: star i is lit when the state
    /// is above DROP + i, so CLICK_2 (4) lights stars 0 and 1 but not 2.
    /// </summary>
    public enum OpenBoosterState
    {
        IDLE = 0,
        DRAG = 1,
        DROP = 2,
        CLICK_1 = 3,
        CLICK_2 = 4,
        CLICK_3 = 5,
    }

    private const float DOUBLE_CLICK = 0.5f, TAKEN_FROM = 0.5f, TAKEN = 1.2f, ON_ALTAR = 0.8f;

    // From so many piles on the list is scrolled.
    private const int SCROLLED = 4;

    private readonly List<BoosterPile> m_piles = [];

    [Authored] private RectTransform m_altarTransform;
    [Authored] private RectTransform m_boosterPileContainer;
    [Authored] private ScrollView m_boosterScrollRect;
    [Authored] private Particles m_splosion;

    private OpenBoosterState m_currentState;
    private BoosterAnimationController? m_boosterSacrifice;
    private RectTransform? m_draggingPlane;
    /// <summary>
    /// Finish leaves it as it is, so OnAltarClick can look for another packet of the kind taken
    /// last.
    /// </summary>
    private BoosterId m_currentBoosterId;
    private double m_lastSacrificeClick = double.MinValue, m_lastPileClick = double.MinValue;

    [Authored] public event Action? BoosterBeginDragSound;
    [Authored] public event Action? BoosterCancelDragSound;
    [Authored] public event Action? BoosterDropSound;
    [Authored] public event Action? BoosterClickSound;
    [Authored] public event Action? SacrificeClick1Sound;
    [Authored] public event Action? SacrificeClick2Sound;
    [Authored] public event Action? SacrificeExplosionSound;

    public event Action<OpenBoosterState>? OnStateChange;
    public event Action<BoosterId>? OnBoosterOpen;
    public event Action? OnExploding;

    public OpenBoosterState State
    {
        get => m_currentState;
        set
        {
            // Stored before anyone is told, so a listener that reads State gets the new value.
            // Setting the same value tells them all again.
            m_currentState = value;
            foreach (var pile in m_piles)
                pile.OnOpenBoosterStateChange(value);
            if (m_boosterSacrifice != null)
                m_boosterSacrifice.OnOpenBoosterStateChange(value);
            OnStateChange?.Invoke(value);
        }
    }

    public bool HasPiles => m_piles.Count > 0;

    public RectTransform GetBoosterPileContainer() => m_boosterPileContainer;

    /// <summary>Takes over how many packets the player has.</summary>
    public void UpdateBoosterCount()
    {
        var boosters = ZepMain.PlayerProfile!.Boosters;
        foreach (var (id, count) in boosters.Where(b => b.Value > 0 && !m_piles.Exists(p => p.BoosterId == b.Key)))
            AddPile(id, (uint)count);
        // Highest type first, so m_piles[^1], which the keyboard takes, is a pile of the lowest
        // type.
        m_piles.Sort((a, b) => TypeOf(b).CompareTo(TypeOf(a)));
        // Goes through a copy, since piles are removed from the list on the way.
        foreach (var pile in m_piles.ToArray())
        {
            int count = boosters.GetValueOrDefault(pile.BoosterId);
            if (count > 0)
            {
                pile.SetQuantity((uint)count);
                continue;
            }
            m_piles.Remove(pile);
            pile.SceneObject.Destroy();
        }
        for (int i = 0; i < m_piles.Count; i++)
            m_piles[i].Transform.Index = i;
        m_boosterScrollRect.Upright = m_piles.Count >= SCROLLED;
    }

    /// <summary>The player presses the packet on the altar. It opens at the third touch, or at two quick ones.</summary>
    public void OnSacrificeClick()
    {
        if (m_currentState is OpenBoosterState.IDLE or OpenBoosterState.DRAG or OpenBoosterState.CLICK_3)
            return;
        // Measured before the time is overwritten. Touches at 0, 1 and 2 s go CLICK_1, CLICK_2,
        // CLICK_3; touches at 0 and 0.3 s go CLICK_1, CLICK_3. In DROP haste makes no difference.
        bool isQuick = Clock.IsSoonAfter(m_lastSacrificeClick, DOUBLE_CLICK);
        m_lastSacrificeClick = Clock.Real;
        switch (m_currentState)
        {
            case OpenBoosterState.DROP:
                State = OpenBoosterState.CLICK_1;
                SacrificeClick1Sound?.Invoke();
                break;
            case OpenBoosterState.CLICK_1 when !isQuick:
                State = OpenBoosterState.CLICK_2;
                SacrificeClick2Sound?.Invoke();
                break;
            default:
                OpenBooster();
                break;
        }
    }

    /// <summary>By the keyboard: the last packet of the list goes to the altar by itself and opens.</summary>
    public void ForceDragOpenBooster()
    {
        if (m_piles.Count > 0)
            Serve(m_piles[^1]);
    }

    /// <summary>
    /// Takes a packet without a pointer: it starts at its pile, grows for 0.2 s, flies for 0.15 s
    /// and then opens. DRAG is set at once, so nothing else can be taken during these 0.35 s.
    /// </summary>
    private void Serve(BoosterPile pile)
    {
        if (m_boosterSacrifice != null || m_currentState != OpenBoosterState.IDLE || !CreateBooster(pile))
            return;
        m_boosterSacrifice!.Transform.Position = pile.Transform.Position;
        BoosterClickSound?.Invoke();
        State = OpenBoosterState.DRAG;
        Run(Wait(0.2f, () => FinishDrag(0.15f, autoOpen: true)));
    }

    /// <summary>The cards are there: the packet bursts, and gives way to them.</summary>
    public void OnContentCardReceived()
    {
        StopAll(); // a late answer meets the next packet on its way, which mustn't be opened as well
        Run(Explode());
    }

    /// <summary>The opening is over, or was given up: nothing lies on the altar any more.</summary>
    public void Finish()
    {
        // Comes first, as a pending Wait would still call FinishDrag for a packet that is gone.
        StopAll();
        DestroySacrifice();
        foreach (var pile in m_piles)
            pile.ShowBooster(true);
        State = OpenBoosterState.IDLE;
    }

    public void OnClick(BoosterPile pile, PointerEvent e)
    {
        if (m_currentState == OpenBoosterState.IDLE && Clock.IsSoonAfter(m_lastPileClick, DOUBLE_CLICK))
            Run(OpenByItself(pile, e));
        m_lastPileClick = Clock.Real;
        BoosterClickSound?.Invoke();
    }

    public void OnBeginDrag(BoosterPile pile, PointerEvent e)
    {
        if (m_currentState != OpenBoosterState.IDLE || !CreateBooster(pile))
            return;
        SetDraggedPosition(e);
        State = OpenBoosterState.DRAG;
        BoosterBeginDragSound?.Invoke();
    }

    public void OnDrag(BoosterPile pile, PointerEvent e)
    {
        if (m_currentState == OpenBoosterState.DRAG && m_boosterSacrifice != null)
            SetDraggedPosition(e);
    }

    /// <summary>
    /// The pointer decides, not the packet's outline: within the altar's rectangle the packet lands
    /// in 0.3 s and waits for touches, elsewhere it goes back to its pile.
    /// </summary>
    public void OnEndDrag(BoosterPile pile, PointerEvent e)
    {
        if (m_currentState != OpenBoosterState.DRAG || m_boosterSacrifice == null)
            return;
        if (m_altarTransform.Rect.Contains(m_altarTransform.FromScreen(e.Position)))
            FinishDrag(0.3f, autoOpen: false);
        else
            CancelDrag(pile);
    }

    /// <summary>A component of an object, or of the nearest above it.</summary>
    public static T? FindInParents<T>(SceneObject? o) where T : Component => o == null ? null : o.Get<T>() is var own && own != null ? own : o.Above<T>();

    protected override void WhenCreated()
    {
        m_splosion.Stop();
        m_altarTransform.SceneObject.GetOrAdd<EventListener>().OnPointerClick += _ => OnAltarClick();
    }

    /// <summary>The next packet of the same kind comes by itself, so that many are opened at one place.</summary>
    private void OnAltarClick()
    {
        if (m_currentState != OpenBoosterState.IDLE)
            OnSacrificeClick();
        else if (m_piles.Count > 0)
            Serve(m_piles.Find(p => p.BoosterId == m_currentBoosterId) is var pile && pile != null ? pile : m_piles[^1]);
    }

    private static BoosterAsset? Find(BoosterId id) => GameSingleton.Instance.GetBooster(id);

    /// <summary>
    /// Find can't give null here, since AddPile makes a pile only for an id that it knows.
    /// </summary>
    private static BoosterType TypeOf(BoosterPile pile) => Find(pile.BoosterId)!.Type;

    private static IEnumerator Wait(float seconds, Action then)
    {
        yield return Waitable.Seconds(seconds);
        then();
    }

    /// <summary>
    /// A kind that can't be shown is logged and gets no pile; the others go on, and the next
    /// UpdateBoosterCount tries it again.
    /// </summary>
    private void AddPile(BoosterId id, uint count)
    {
        var booster = Find(id);
        var factory = BoostersFactory.Current;
        var made = booster == null || factory == null ? null : factory.GetBoosterPile();
        if (made == null || !made.Get<BoosterPile>().Is(out BoosterPile? pile))
        {
            EngineLog.Error($"[OpenBoosterAnimationController] The booster {id} can't be shown.");
            return;
        }
        made.Transform.SetParent(m_boosterPileContainer, keepWorld: false);
        made.Transform.LocalPosition = Vector3.Zero;
        made.Transform.LocalScale = Vector3.One;
        pile.Init(booster!, count);
        pile.OnClick += OnClick;
        pile.OnBeginDrag += OnBeginDrag;
        pile.OnDrag += OnDrag;
        pile.OnEndDrag += OnEndDrag;
        // The State setter reaches only piles in the list, so one that comes in the middle of an
        // opening has to be told here.
        pile.OnOpenBoosterStateChange(m_currentState);
        m_piles.Add(pile);
    }

    /// <summary>Takes a packet off its pile; how many are left is only known when the server says so.</summary>
    private bool CreateBooster(BoosterPile pile)
    {
        var canvas = FindInParents<Canvas>(SceneObject);
        var booster = Find(pile.BoosterId);
        m_boosterSacrifice = canvas == null || booster == null ? null : BoosterPile.Create(booster, canvas.Transform);
        if (m_boosterSacrifice == null)
            return false;
        m_draggingPlane = (RectTransform)canvas!.Transform;
        m_boosterSacrifice.OnClick += OnSacrificeClick;
        m_boosterSacrifice.Sacrifice = true;
        m_currentBoosterId = pile.BoosterId;
        m_boosterSacrifice.Transform.LocalScale = new(TAKEN_FROM);
        Tween.Scale(m_boosterSacrifice.Transform, new(TAKEN), 0.2f, new() { Ease = Ease.OutBack });
        // The only packet of the pile has just been taken, so the pile shows none until Finish.
        if (pile.Quantity == 1)
            pile.ShowBooster(false);
        return true;
    }

    /// <summary>
    /// Goes from the screen to a point of the canvas plane with depth 0, and from there to the
    /// world; the packet takes the plane's rotation, so it lies flat in it.
    /// </summary>
    private void SetDraggedPosition(PointerEvent e)
    {
        var place = m_boosterSacrifice!.Transform;
        place.Position = m_draggingPlane!.ToWorld(new(m_draggingPlane.FromScreen(e.Position), 0));
        place.Rotation = m_draggingPlane.Rotation;
    }

    /// <summary>
    /// State stays DRAG for the 0.1 s of the way back, so no other packet can be taken before
    /// Finish destroys this one.
    /// </summary>
    private void CancelDrag(BoosterPile pile)
    {
        var place = m_boosterSacrifice!.Transform;
        Tween.CancelAll(place.SceneObject);
        Tween.Scale(place, new(TAKEN_FROM), 0.1f, new() { Ease = Ease.OutBack });
        Tween.Move(place, pile == null ? place.Position : pile.Transform.Position, 0.1f);
        BoosterCancelDragSound?.Invoke();
        Run(Wait(0.1f, Finish));
    }

    /// <summary>
    /// Needs a packet in m_boosterSacrifice. State stays DRAG during the flight, so touches count
    /// only from DROP on; with autoOpen, DROP is followed at once by CLICK_3, without CLICK_1 and
    /// CLICK_2.
    /// </summary>
    private void FinishDrag(float duration, bool autoOpen)
    {
        var place = m_boosterSacrifice!.Transform;
        Tween.CancelAll(place.SceneObject);
        // Keeps its place in the world, so the flight begins where the packet is and ends at local
        // zero of the altar.
        place.SetParent(m_altarTransform, keepWorld: true);
        Tween.MoveLocal(place, Vector3.Zero, duration, new() { Ease = Ease.InOutCubic });
        Tween.Scale(place, new(ON_ALTAR), duration, new() { Ease = Ease.OutBack });
        BoosterDropSound?.Invoke();
        Run(Wait(duration, () =>
        {
            State = OpenBoosterState.DROP;
            if (autoOpen)
                OpenBooster();
        }));
    }

    /// <summary>
    /// Like Serve, but the packet appears at the pointer and takes 0.2 + 0.5 = 0.7 s until it
    /// opens.
    /// </summary>
    private IEnumerator OpenByItself(BoosterPile pile, PointerEvent e)
    {
        if (m_currentState != OpenBoosterState.IDLE || !CreateBooster(pile))
            yield break;
        SetDraggedPosition(e);
        State = OpenBoosterState.DRAG;
        yield return Waitable.Seconds(0.2f);
        FinishDrag(0.5f, autoOpen: true);
    }

    /// <summary>Once for each packet: the state lets no second touch come through.</summary>
    private void OpenBooster()
    {
        State = OpenBoosterState.CLICK_3;
        OnBoosterOpen?.Invoke(m_currentBoosterId);
    }

    /// <summary>
    /// Sound first, burst after 0.6 s. The packet is gone before OnExploding, at which
    /// OpenBoosterUI shows the cards; the state stays CLICK_3 until Finish.
    /// </summary>
    private IEnumerator Explode()
    {
        SacrificeExplosionSound?.Invoke();
        yield return Waitable.Seconds(0.6f);
        m_splosion.Stop();
        m_splosion.Play();
        DestroySacrifice();
        OnExploding?.Invoke();
    }

    private void DestroySacrifice()
    {
        if (m_boosterSacrifice != null)
            m_boosterSacrifice.SceneObject.Destroy();
        // Null marks the altar as free: Serve, OnDrag and OnEndDrag ask for it, and a second call
        // here does nothing.
        m_boosterSacrifice = null;
    }
}
