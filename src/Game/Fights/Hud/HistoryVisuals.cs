/*
 * Draws an entry of the fight's history as a picture of its author, with pictures of the targets
 * in columns beside it. HistoryVisualEvent.SetInfo comes first: it copies a HistoryVisualObject
 * for each of them and measures the widths that Show needs. Show may then be called again and
 * again to place, fold and darken the entry. A HistoryVisualObject first builds the card or relic
 * from the recorded state, then reads the recorded effects for losses, boosts and a move, with a
 * HistoryBoost for each kind of value that changed.
 */
using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Histories;
using Corvane.ZEP.Values;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>An entry of the history: its author, and beside him those whom it concerned.</summary>
public sealed partial class HistoryVisualEvent : Component
{
    private const float GAP = 14, TRIGGER_SCALE = 0.76f, TURN = 6, FOLDED = 0.75f, ASKED_FOR = 1.14f;

    // From so many on they stand on two lines.
    private const int MANY = 4;

    private static readonly Colour s_trigger = new Colour32(0xB9, 0xC7, 0xF2), s_piled = new(0.3f, 0.3f, 0.3f);

    [Authored] private HistoryVisualObject m_objectPrefab;

    /// <summary>Where the targets are.</summary>
    [Authored] private CanvasGroup m_targetsCanvas;

    /// <summary>Between author and targets.</summary>
    [Authored] private Image m_icon;
    [Authored] private Sprite? m_fightIcon;
    [Authored] private Sprite? m_baseIcon;

    /// <summary>
    /// Null until SetInfo has run, so Show and StandOut must come after it.
    /// </summary>
    private HistoryVisualObject m_author = null!;
    /// <summary>
    /// Whether the last Show put it in a pile; Show compares with it to notice the arrival.
    /// </summary>
    private bool m_isPiled;

    public float AuthorWidth { get; private set; }

    /// <summary>With all targets.</summary>
    public float TotalWidth { get; private set; }

    /// <summary>
    /// Meant for one call per copy: each call adds new pictures and takes none away.
    /// </summary>
    public void SetInfo(HistoryEvent entry)
    {
        m_author = Make(entry.Author, Transform);
        // The author's unscaled size is the measure for the whole layout.
        var slot = ((RectTransform)m_author.Transform).Rect.Size;
        Put(m_author, slot.X / 2, 0, 1);
        // After Make, so that this tint replaces the one that a fallen author has got there.
        if (entry.EventType == HistoryEvent.Type.Trigger)
            m_author.SetColor(s_trigger);

        bool isFight = entry.EventType == HistoryEvent.Type.Fight;
        int lines = entry.Targets.Count < MANY ? 1 : 2;
        // Two lines mean half size for every kind of event. On one line a fight's target is as
        // large as the author, any other 0.76 of that. A slot 100 wide gives steps of 64, 114 and
        // 90.
        float scale = lines > 1 ? 0.5f : isFight ? 1 : TRIGGER_SCALE, step = slot.X * scale + GAP;
        for (int i = 0; i < entry.Targets.Count; i++)
        {
            var target = Make(entry.Targets[i], m_targetsCanvas.Transform);
            // Even targets go up and odd ones down by a quarter of the slot's height, so that two
            // lines at half size just fill it.
            float y = lines == 1 ? 0 : (i % lines == 0 ? 1 : -1) * slot.Y / 4;
            Put(target, slot.X + GAP + step * (i / lines) + slot.X * scale / 2, y, scale);
            if (!isFight)
                target.Transform.LocalEuler = new(0, 0, -TURN);
        }
        // Rounded up, since an odd last target needs a column too: five targets on two lines make
        // (5 + 1) / 2 = 3. With a slot 100 wide the total is then 100 + 3 * 64 + 14 = 306.
        int columns = (entry.Targets.Count + lines - 1) / lines;
        (AuthorWidth, TotalWidth) = (slot.X, slot.X + (columns == 0 ? 0 : columns * step + GAP));
        m_targetsCanvas.SceneObject.Active = columns > 0;
        m_icon.SceneObject.Active = columns > 0;
        m_icon.Sprite = isFight ? m_fightIcon : m_baseIcon;
        m_icon.Transform.Parent!.SceneObject.Active = columns > 0;
        m_icon.Transform.Parent.Index = int.MaxValue;
    }

    /// <summary>The player has asked for this one.</summary>
    public void StandOut() => m_author.Transform.LocalScale = new(ASKED_FOR);

    /// <summary>Puts it somewhere in the row. True when it has just come to lie in a pile.</summary>
    /// <param name="x">Its left edge.</param>
    /// <param name="room">So much of it has room; the targets fold up behind the author in what is left.</param>
    /// <param name="depth">How deep it lies in a pile: from 0 to 1, and beyond that it can't be seen.</param>
    public bool Show(float x, float room, float depth)
    {
        SceneObject.Active = depth < 1;
        ((RectTransform)Transform).AnchoredPosition = new(x, 0);
        // The share of the targets' width that has room: with widths of 100 and 306, a room of 203
        // gives 0.5. Without targets both widths are equal, and the test avoids a division by
        // zero.
        float open = TotalWidth > AuthorWidth ? Math.Clamp((room - AuthorWidth) / (TotalWidth - AuthorWidth), 0, 1) : 0;
        m_targetsCanvas.Alpha = open;
        m_targetsCanvas.Transform.LocalScale = new(float.Lerp(0, 1, open), float.Lerp(FOLDED, 1, open), 1);
        m_icon.Transform.Parent!.SceneObject.Active = open > 0.5f;
        // Fully dark at half the depth already, well before it vanishes at 1.
        m_author.SetFadeColor(Colour.Lerp(Colour.White, s_piled, Math.Clamp(depth * 2, 0, 1)));
        // True only for the step into the pile, not while it stays there. Back at depth 0 it can
        // arrive anew.
        bool hasArrived = depth > 0 && !m_isPiled;
        m_isPiled = depth > 0;
        return hasArrived;
    }

    private static void Put(HistoryVisualObject what, float x, float y, float scale)
    {
        ((RectTransform)what.Transform).AnchoredPosition = new(x, y);
        what.Transform.LocalScale = new(scale);
    }

    private HistoryVisualObject Make(HistoryObject about, Transform parent)
    {
        var made = m_objectPrefab.Copy(parent);
        made.SetInfo(about);
        return made;
    }
}

/// <summary>A card or relic as it was then, with what happened to it.</summary>
public sealed partial class HistoryVisualObject : Component
{
    private static readonly Colour s_dead = new Colour32(0xB5, 0x8A, 0x9A), s_lostLife = new(0.3f, 0.3f, 0.45f);

    [Authored] private Image m_outline;
    [Authored] private Colour m_alliedColor;
    [Authored] private Colour m_opponentColor;
    [Authored] private RectTransform m_cardViewDummy;
    [Authored] private Image m_ovrinImage;

    /// <summary>One for each life that a relic had, in a row; dark for those that it lost.</summary>
    [Authored] private Image m_life;
    [Authored] private SceneObject m_flag;
    [Authored] private Text m_flagText;

    /// <summary>How much life and armour it lost, and that it fell.</summary>
    [Authored] private SceneObject m_damage;
    [Authored] private Text m_damageText;
    [Authored] private SceneObject m_death;

    /// <summary>One for each value that changed.</summary>
    [Authored] private HistoryBoost m_boostPrefab;

    /// <summary>It was drawn, thrown away or banished.</summary>
    [Authored] private Image m_moved;
    [Authored] private Sprite? m_drawIcon;
    [Authored] private Sprite? m_discardIcon;
    [Authored] private Sprite? m_banishIcon;

    private CardView? m_cardView;
    /// <summary>
    /// The card's own tint, kept apart so that fading can multiply it afresh each time.
    /// </summary>
    private Colour m_cardColor = Colour.White;

    // All but the card.
    private List<(Graphic What, Colour Own)> m_graphics = [];

    /// <summary>Darkens what lies in a pile.</summary>
    public void SetFadeColor(Colour colour)
    {
        if (m_cardView != null)
            m_cardView.SetColor(m_cardColor * colour);
        // Starts from the remembered colour, not the present one; otherwise repeated calls would
        // grow darker and never come back.
        foreach (var (what, own) in m_graphics)
            what.Colour = own * colour;
    }

    /// <summary>
    /// The order matters: the card must exist before it is tinted or silenced, and the flag must be
    /// settled before ShowLosses decides about the death mark.
    /// </summary>
    public void SetInfo(HistoryObject about)
    {
        m_flag.Active = false;
        m_outline.Colour = about.IsMine ? m_alliedColor : m_opponentColor;
        if (about is HistoryCardObject card)
            ShowCard(card);
        else if (about is HistoryOvrinObject relic)
            ShowRelic(relic);
        m_ovrinImage.SceneObject.Active = m_life.Transform.Parent!.SceneObject.Active = about is HistoryOvrinObject;
        ShowLosses(about);
        ShowBoosts(about);
        ShowMove(about);
        // Gathered last, when the copied lives and boosts exist and have their colours. Hidden
        // ones count too. The card's graphics are left out, as SetColor tints the card as a whole.
        var (all, ofCard) = (new List<Graphic>(), new List<Graphic>());
        SceneObject.AllBelow(all, inactive: true);
        m_cardViewDummy.SceneObject.AllBelow(ofCard, inactive: true);
        m_graphics = [.. all.Except(ofCard).Select(static g => (g, g.Colour))];
    }

    public void SetColor(Colour colour)
    {
        m_cardColor = colour;
        if (m_cardView != null)
            m_cardView.SetColor(colour);
    }

    private static int Change(ValueModif change) => change.ValueAfter - change.ValueBefore;

    private void ShowCard(HistoryCardObject about)
    {
        // Without a known asset there is no card view, which is why the other methods test for
        // null.
        var asset = ZepMain.FindTradingCard(about.TradingCardId);
        if (asset == null)
            return;
        var card = new CardInstance(new(about.CardInstanceId), asset);
        m_cardView = ZepMain.PrefabFactory!.CreateCardView(card);
        m_cardView.Transform.SetParent(m_cardViewDummy, keepWorld: false);
        // Scaled by height alone to fit the dummy; the proportions stay.
        m_cardView.Transform.LocalScale = new(m_cardViewDummy.Rect.Height / ((RectTransform)m_cardView.Transform).Rect.Height);
        m_cardView.EnableCollider(false);
        var printed = ZepMain.GetCardCharac(card);
        m_cardView.SetActionPoints(about.Cost, printed);
        if (about is not HistorySummonObject summon)
            return;
        m_cardView.SetMovementPoints(summon.Movement, printed, ((SummonCardData)asset.CardData!).HasMovement());
        m_cardView.SetLifePoints(summon.Life, printed);
        m_cardView.SetAttackPoints(summon.Attack, printed);
        m_cardView.SetSilenced(summon.Silenced);
    }

    private void ShowRelic(HistoryOvrinObject about)
    {
        // The record holds the state before the effects, so a relic revealed by this very entry is
        // shown with the type it turned out to have.
        var (type, revealed) = (about.Type, about.Revealed);
        if (about.Effects.OfType<OvrinRevealedEvent>().LastOrDefault() is { } seen)
            (type, revealed) = ((OvrinType)seen.OvrinType, true);
        var look = ZepMain.OvrinDictionary == null ? null : ZepMain.OvrinDictionary.Get(type, revealed);
        if (look != null)
            m_ovrinImage.Sprite = look.SpriteUI;
        // Changes are negative for losses: a relic with 3 lives and a loss from 3 to 1 has 3 - 2 =
        // 1 left, so one image stays white and two go dark.
        int left = about.Life + about.Effects.OfType<DamageEvent>().Sum(static e => Change(e.LifeLoss));
        // The first life uses the authored image itself, the others are copies of it; with no
        // lives it is hidden below.
        for (int i = 0; i < about.Life; i++)
            (i == 0 ? m_life : m_life.Copy(m_life.Transform.Parent)).Colour = i < left ? Colour.White : s_lostLife;
        m_life.SceneObject.Active = about.Life > 0;
        // Only for an opponent's relic that fell; the flag then stands in place of the death mark.
        m_flag.Active = !about.IsMine && about.Effects.Any(static e => e.EventType == EventType.FightObjectRemoved);
        m_flagText.Value = GameSingleton.GetText(type == OvrinType.Fake ? i18nTextKey.OVRIN_CATCH_FALSE : i18nTextKey.OVRIN_CATCH_TRUE);
    }

    private void ShowLosses(HistoryObject about)
    {
        var losses = about.Effects.OfType<DamageEvent>().ToList();
        // Life and armour in one signed sum: life from 5 to 3 and armour from 1 to 0 make -3.
        int lost = losses.Sum(static e => Change(e.LifeLoss) + Change(e.ArmorLoss));
        bool isDead = about.Effects.Any(static e => e.EventType == EventType.FightObjectRemoved);
        // Who had no life left to lose hasn't died of nothing.
        m_damage.Active = losses.Count > 0 && (lost != 0 || !isDead);
        m_damageText.Value = StringUtility.ToStringSigned(lost);
        m_death.Active = isDead && !m_flag.Active;
        if (isDead)
            SetColor(s_dead);
    }

    private void ShowBoosts(HistoryObject about)
    {
        // Several changes of one kind become one mark: attack from 2 to 3 and then from 3 to 5
        // shows +3.
        var sums = new Dictionary<EventType, int>();
        foreach (var effect in about.Effects)
        {
            int? change = effect switch
            {
                AttackGainedEvent e => Change(e.Value),
                LifeHealedEvent e => Change(e.Value),
                ArmorGainedEvent e => Change(e.Value),
                MovementPointBoostEvent e => Change(e.Value),
                ResistanceEvent e => Change(e.Modif),
                ShooterRangeEvent e => Change(e.RangeMax),
                _ => null,
            };
            // Silence has no number; it changes the card itself, over the state that ShowCard has
            // set.
            if (change is { } by)
                sums[effect.EventType] = sums.GetValueOrDefault(effect.EventType) + by;
            else if (effect.EventType == EventType.FightObjectSilenced && m_cardView != null)
                m_cardView.SetSilenced(true);
        }
        int shown = 0;
        foreach (var (type, by) in sums)
            m_boostPrefab.Copy(Transform).SetInfo(type, by, shown++);
    }

    private void ShowMove(HistoryObject about)
    {
        m_moved.Transform.Parent!.SceneObject.Active = false;
        // Only when the move is the sole effect; with anything beside it the mark stays hidden.
        if (about.Effects is not [CardMovedEvent moved])
            return;
        // The destination is seen from the player's side, but either side's hand or graveyard
        // gives the same icon. Other places give none, which hides the mark.
        m_moved.Sprite = ZepMain.FightInfo!.RelativeToMe(moved.CardLocationTo, moved.ConcernedFighter) switch
        {
            CardLocation.OwnHand or CardLocation.OpponentHand => m_drawIcon,
            CardLocation.OwnGraveyard or CardLocation.OpponentGraveyard => m_discardIcon,
            CardLocation.Nowhere => m_banishIcon,
            _ => null,
        };
        m_moved.Transform.Parent.SceneObject.Active = m_moved.Sprite != null;
        m_moved.Transform.Parent.Index = int.MaxValue;
    }
}

/// <summary>How much a value has changed.</summary>
public sealed partial class HistoryBoost : Component
{
    private const float STEP = 110;

    [Authored] private Image m_image;
    [Authored] private Text m_text;
    [Authored] private Dictionary<EventType, Sprite> m_icons = [];

    public void SetInfo(EventType type, int change, int place)
    {
        m_image.Sprite = m_icons.GetValueOrDefault(type);
        m_text.Value = StringUtility.ToStringSigned(change);
        var rect = (RectTransform)Transform;
        // Counted from where the copy lies, so call it once: place 0 stays, place 2 moves 220
        // down.
        rect.AnchoredPosition -= new Vector2(0, STEP * place);
    }
}
