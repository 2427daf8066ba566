/*
 * Shows the tooltips for things on the fight board: gods, piles, trophies, summons, areas and
 * relics. Each is made for one object; Create shows it and Release takes it away. Texts go through
 * Show and Hide of TextTooltip to one display in the front UI, which they share. Those for
 * summons, areas and relics call their base first, then add a card, a text or a guard label.
 * BodyGuardTooltip has a label of its own, which follows its figure each frame and may release
 * itself.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Tutorials;
using TooltipUISide = Corvane.ZEP.CardViews.TooltipFactory.TooltipUISide;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>A text at something of the board, if the player wants such texts.</summary>
public abstract class TextTooltip : ITooltip
{
    private string? m_text;

    /// <summary>
    /// Asked in Create only; Release goes by the text on display, so a tooltip still closes after
    /// the setting is switched off.
    /// </summary>
    protected virtual bool IsWanted => IsOn;

    /// <summary>
    /// A tutorial fight shows the texts whatever the player's setting; without a FightInfo the
    /// setting alone counts.
    /// </summary>
    internal static bool IsOn => PlayerPreferences.PlaygroundTooltipsEnabled || ZepMain.FightInfo is { FightConfig.IsTuto: true };

    public void Create()
    {
        if (!IsWanted)
            return;
        (m_text, var place, var side) = Describe();
        Show(m_text, place, side);
    }

    public void Release()
    {
        // Something else may have spoken since.
        if (ZepMain.FrontGameUI != null && ZepMain.FrontGameUI.UITooltipText == m_text)
            Hide();
    }

    internal static void Show(string text, Vector3 place, TooltipUISide side) => ZepMain.FrontGameUI!.DisplayUITooltip(text, place, side);

    internal static void Hide()
    {
        if (ZepMain.FrontGameUI != null)
            ZepMain.FrontGameUI.HideUITooltip(0);
    }

    protected abstract (string Text, Vector3 Place, TooltipUISide Side) Describe();
}

public sealed class GodTooltip(GodViewBase god) : TextTooltip
{
    protected override (string Text, Vector3 Place, TooltipUISide Side) Describe()
    {
        var fighter = god.FightSide.GetFighter();
        bool isMan = GameSingleton.Instance.GetGodData(fighter.God) is var data && data != null && data.IsMan;
        var key = (god.IsMine, isMan) switch
        {
            (true, true) => i18nTextKey.TOOLTIP_GOD_ALLIED_MAN,
            (true, false) => i18nTextKey.TOOLTIP_GOD_ALLIED_WOMAN,
            (false, true) => i18nTextKey.TOOLTIP_GOD_OPPONENT_MAN,
            (false, false) => i18nTextKey.TOOLTIP_GOD_OPPONENT_WOMAN,
        };
        // Last words kept for this side take the place of the usual text with the god's name.
        string words = TutoManager.LastWords.GetValueOrDefault(god.FightSide) ?? GameSingleton.GetText(key, i18n.DisplayedText(fighter.God));
        if (god.Is(out GodView? figure))
            return (words, figure.GetTooltipPosition(), god.IsMine ? TooltipUISide.Left : TooltipUISide.Right);
        // The portraits stand in corners: above the player's there is room, below the other one's.
        var side = god.IsMine ? TooltipUISide.Top : TooltipUISide.Bottom;
        return (words, FrontGameUI.EdgeOf(god, side), side);
    }
}

public sealed class DeckTooltip(BoardPile deck) : TextTooltip
{
    // From so few cards on it matters what happens without any.
    private const int FEW = 10;

    // How many cards there are, everybody may always know.
    protected override bool IsWanted => true;

    protected override (string Text, Vector3 Place, TooltipUISide Side) Describe()
    {
        var fight = ZepMain.FightInfo!;
        // A pile that isn't a deck is taken for a graveyard. One switch picks both text and count,
        // so that they match.
        var (key, count) = (deck.Type, deck.IsMine) switch
        {
            (PileType.Deck, true) => (i18nTextKey.DECK_ALLIED, fight.Allied.DeckCardCount),
            (PileType.Deck, false) => (i18nTextKey.DECK_OPPONENT, fight.Opponent.DeckCardCount),
            (_, true) => (i18nTextKey.TOOLTIP_GRAVEYARD_ALLIED, fight.Allied.GraveyardCardCount),
            (_, false) => (i18nTextKey.TOOLTIP_GRAVEYARD_OPPONENT, fight.Opponent.GraveyardCardCount),
        };
        string text = GameSingleton.GetText(key, count);
        // A deck with 10 cards gets the extra line, one with 11 doesn't; graveyards never do.
        if (deck.Type == PileType.Deck && count <= FEW)
            text += $"\n{GameSingleton.GetText("DECK_RUNS_OUT")}";
        // Above the other player's piles the screen ends.
        return (text, deck.Transform.Position + new Vector3(0, deck.IsMine ? 0.8f : -0.6f, 0),
            deck.IsMine ? TooltipUISide.Top : TooltipUISide.Bottom);
    }
}

public sealed class TrophyTooltip(TrophyView trophy) : TextTooltip
{
    protected override (string Text, Vector3 Place, TooltipUISide Side) Describe()
        => (trophy.GetTooltipText(), trophy.GetTooltipPosition(), TooltipUISide.Bottom);
}

/// <summary>A summon stands out, with its card beside the board, and says who guards it.</summary>
public sealed class SummonTooltip : FightObjectTooltip
{
    private readonly CardTooltip? m_cardTooltip;
    private readonly BodyGuardTooltip? m_bodyGuardTooltip;

    /// <summary>
    /// Guard and ward are looked up here, once, so the label keeps to the figures found at this
    /// moment. A summon that is guarded and also guards another shows only its own guard.
    /// </summary>
    public SummonTooltip(SummonController summon, FightObjectTooltipParameters parameters, CardTooltipParameters? cardParameters)
        : base(summon, parameters, cardParameters)
    {
        if (cardParameters != null)
            m_cardTooltip = new(cardParameters, summon, summon);
        if (summon.FightObjectProtecting is { } guard)
            m_bodyGuardTooltip = BodyGuardTooltip.Of(guard, summon);
        else if (summon.FightObjectProtected is { } ward && ZepMain.GetFightObject<BoardObject>(ward) is var guarded && guarded != null)
            m_bodyGuardTooltip = new(summon, guarded, i18nTextKey.TOOLTIP_BODYGUARD_PROTECTED);
    }

    public override void Create()
    {
        base.Create();
        m_cardTooltip?.Create();
        m_bodyGuardTooltip?.Create();
    }

    public override void Release()
    {
        base.Release();
        m_cardTooltip?.Release();
        m_bodyGuardTooltip?.Release();
    }
}

/// <summary>An area stands out, with its card; a prism says what it gives.</summary>
public sealed class AoeTooltip : FightObjectTooltip
{
    /// <summary>
    /// By trading card id. A prism whose card isn't listed gets a question mark and an error in the
    /// log, so a new prism needs an entry here.
    /// </summary>
    private static readonly Dictionary<uint, i18nTextKey> s_prisms = new()
    {
        [45] = i18nTextKey.TOOLTIP_PRISM_CARD, [190] = i18nTextKey.TOOLTIP_PRISM_PA,
        [589] = i18nTextKey.TOOLTIP_PRISM_FLEAU, [876] = i18nTextKey.TOOLTIP_PRISM_FLEAU,
    };

    // The spells that some prisms give.
    private static readonly Dictionary<uint, uint> s_gifts = new() { [876] = 1648, [589] = 1565 };

    private readonly AoeController m_aoe;
    private readonly CardTooltip? m_cardTooltip;
    private bool m_raisesReserve;

    /// <summary>
    /// An ordinary area shows its own card. A prism shows the spell it gives, if s_gifts lists one
    /// that can be found; otherwise m_cardTooltip stays null.
    /// </summary>
    public AoeTooltip(AoeController aoe, FightObjectTooltipParameters parameters, CardTooltipParameters? cardParameters) : base(aoe, parameters, cardParameters)
    {
        m_aoe = aoe;
        if (cardParameters == null)
            return;
        if (!aoe.Is(AoeType.Prism))
            m_cardTooltip = new(cardParameters, aoe, aoe);
        else if (s_gifts.TryGetValue(Card, out uint gift) && ZepMain.FindTradingCard(gift) is var card && card != null)
            m_cardTooltip = new(cardParameters, new CardInstanceHolder(new(new(0), card)), aoe);
    }

    private uint Card => m_aoe.CardInstance.TradingCard.Id.Value;

    public override void Create()
    {
        base.Create();
        if (!m_aoe.Is(AoeType.Prism))
        {
            m_cardTooltip?.Create();
            return;
        }
        // For a prism the setting silences the spell's card as well, while an ordinary area shows
        // its card regardless.
        if (!TextTooltip.IsOn)
            return;
        m_cardTooltip?.Create();
        bool isKnown = s_prisms.TryGetValue(Card, out var key);
        // Kept in a field so that Release lowers the reserve only if this tooltip raised it, even
        // when the highlight flag has changed since.
        m_raisesReserve = TutoManager.PAReserveHighlight && key == i18nTextKey.TOOLTIP_PRISM_PA;
        if (m_raisesReserve)
            ZepMain.FrontGameUI!.RaiseReserve(true);
        if (!isKnown)
            EngineLog.Error($"[AoeTooltip] Unhandled prysm TradingCardId #{Card}. Maybe Id has changed?");
        TextTooltip.Show(isKnown ? GameSingleton.GetText(key) : "?", m_aoe.GetTopBoundsPos(), TooltipUISide.Top);
    }

    public override void Release()
    {
        base.Release();
        m_cardTooltip?.Release();
        TextTooltip.Hide();
        if (m_raisesReserve && ZepMain.FrontGameUI != null)
            ZepMain.FrontGameUI.RaiseReserve(false);
        m_raisesReserve = false;
    }
}

/// <summary>A relic stands out and says what it is, and what protects it. Of the opponent's only those that have fallen or were shown are known.</summary>
public sealed class OvrinTooltip : FightObjectTooltip
{
    private readonly OvrinView m_ovrin;
    private readonly BodyGuardTooltip? m_bodyGuardTooltip;
    private readonly (bool, bool) m_known;

    public OvrinTooltip(OvrinView ovrin, FightObjectTooltipParameters parameters, CardTooltipParameters? cardParameters) : base(ovrin, parameters, cardParameters)
    {
        m_ovrin = ovrin;
        // The state at the time of pointing. If (false, false) has become (false, true) since, the
        // relic was turned round and IsOutdated is true.
        m_known = Known;
        if (ovrin.FightObjectProtecting is { } guard)
            m_bodyGuardTooltip = BodyGuardTooltip.Of(guard, ovrin);
    }

    /// <summary>The relic has been turned round or has fallen since it was pointed at.</summary>
    public bool IsOutdated => m_ovrin != null && Known != m_known;

    private (bool, bool) Known => (m_ovrin.IsDead, m_ovrin.Revealed);

    /// <summary>
    /// The first matching arm wins, so order matters: fallen comes before everything, and the
    /// tutorial before Revealed. A rival's revealed relic in a tutorial fight therefore gets the
    /// tutorial text. Outside tutorials the player's own standing relic names its type; a rival's
    /// revealed one says just whether it is fake.
    /// </summary>
    private string Text => (m_ovrin.IsDead, m_ovrin.IsMine, ZepMain.FightInfo!.FightConfig.IsTuto) switch
    {
        (true, _, _) => GameSingleton.GetText(m_ovrin.Type == OvrinType.Fake ? i18nTextKey.OVRIN_DESTROYED_FAKE : i18nTextKey.OVRIN_DESTROYED),
        (_, true, true) => GameSingleton.GetText(i18nTextKey.TUTO_OVRIN_MINE),
        (_, false, true) => GameSingleton.GetText(i18nTextKey.TUTO_OVRIN_OPPONENT),
        (_, true, _) => GameSingleton.GetText($"OVRIN_{m_ovrin.Type}"),
        _ when m_ovrin.Revealed => GameSingleton.GetText(m_ovrin.Type == OvrinType.Fake ? "OVRIN_OPPONENT_FALSE" : "OVRIN_OPPONENT_TRUE"),
        _ => GameSingleton.GetText(i18nTextKey.OVRIN_OPPONENT),
    };

    /// <summary>
    /// Read from the synchronized board state at the relic's coordinates, not from the view; with
    /// no relic there the list is empty. Each capacity makes one line of name and description.
    /// </summary>
    private IEnumerable<string> Signs => StandingCapacities.Of(ZepMain.BoardSynchronizedState!.GetOvrinAt(m_ovrin.Coords) is { HasValue: true } relic ? relic.Value.Properties : [])
        .Select(static c => $"\n{GameSingleton.GetText($"{LanguageConstants.PREFIX_ENUM_CAPACITY_NAME}{c}")}: {GameSingleton.GetText($"{LanguageConstants.PREFIX_ENUM_CAPACITY_DESC}{c}")}");

    /// <summary>The player wants to see the others of his own, and of a rival's relic its heart and whoever strikes it.</summary>
    private TooltipUISide Side => !m_ovrin.IsMine ? TooltipUISide.Right
        : ZepMain.Playground!.Board.Ovrins.Any(o => o.IsMine && o.Position.Y > m_ovrin.Position.Y) ? TooltipUISide.Left : TooltipUISide.Top;

    /// <summary>
    /// Goes with Side: a player's relic with another of his at a larger Y has its text one unit to
    /// the left at half height, his topmost one above it, a rival's to the right.
    /// </summary>
    private Vector3 Place => m_ovrin.Transform.Position + Side switch
    {
        TooltipUISide.Left => new Vector3(-1, m_ovrin.Height / 2, 0),
        TooltipUISide.Right => new(0.7f, 0, 0),
        _ => new(0, m_ovrin.Height, 0),
    };

    private string Limit => m_ovrin.HitLimit > 0 && !m_ovrin.IsDead ? "\n" + GameSingleton.GetText("OVRIN_HIT_LIMIT", m_ovrin.HitLimit) : "";

    public override void Create()
    {
        base.Create();
        if (TextTooltip.IsOn)
            TextTooltip.Show(Text + Limit + string.Concat(Signs), Place, Side);
        // Outside the condition: the guard is shown even to players who turned the texts off.
        m_bodyGuardTooltip?.Create();
    }

    public override void Release()
    {
        base.Release();
        if (TextTooltip.IsOn)
            TextTooltip.Hide();
        m_bodyGuardTooltip?.Release();
    }
}

/// <summary>A label beside the other one of two, of whom one guards the other: above them lie names and cards. It follows, and goes with either.</summary>
public sealed class BodyGuardTooltip(BoardObject hovered, BoardObject other, i18nTextKey text)
{
    // From the feet to beside the body.
    private static readonly Vector3 s_aside = new(0.9f, 0.5f, 0);

    private TooltipUI? m_tooltip;

    /// <summary>
    /// Worked out anew at each use, since both figures may move; with equal X the label goes to the
    /// right.
    /// </summary>
    private TooltipUISide Side => other.Transform.Position.X < hovered.Transform.Position.X ? TooltipUISide.Left : TooltipUISide.Right;

    /// <summary>Beside the guard of something; null when he isn't there.</summary>
    public static BodyGuardTooltip? Of(int guard, BoardObject guarded)
        => ZepMain.GetFightObject<SummonController>(guard) is var found && found != null ? new(guarded, found, i18nTextKey.TOOLTIP_BODYGUARD_PROTECTOR) : null;

    public void Create()
    {
        var template = ZepMain.TooltipFactory == null ? null : ZepMain.TooltipFactory.GetTooltip(Side);
        if (template == null)
            return;
        m_tooltip = template.Copy(ZepMain.FrontGameUI!.TooltipParent);
        m_tooltip.SetInfo(GameSingleton.GetText(text));
        m_tooltip.Open();
        m_tooltip.Run(Follow());
    }

    public void Release()
    {
        var tooltip = m_tooltip;
        // Cleared before closing: Follow stops at its next step, and a second call, from Follow or
        // the owner, finds nothing to close.
        m_tooltip = null;
        if (tooltip == null)
            return;
        // Subscribed before Close, so that the end isn't missed even if closing completes at once.
        // The local is needed because the field is already null.
        tooltip.OnCloseComplete += () => tooltip.SceneObject.Destroy();
        tooltip.Close();
    }

    private IEnumerator Follow()
    {
        // Null differs from any place, so the first round places the label; later rounds do so
        // only after a move.
        Vector3? last = null;
        while (hovered != null && other != null && m_tooltip != null)
        {
            // Mirrored for the left: (0.9, 0.5, 0) becomes (-0.9, 0.5, 0).
            var place = other.Transform.Position + s_aside * new Vector3(Side == TooltipUISide.Left ? -1 : 1, 1, 1);
            if (place != last)
                ZepMain.FrontGameUI!.PlaceTooltip((RectTransform)m_tooltip.Transform, place, Side);
            last = place;
            yield return null;
        }
        // Closes the label when one of the two figures is gone. After a Release from outside,
        // m_tooltip is already null and this does nothing.
        Release();
    }
}
