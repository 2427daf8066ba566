using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.Model;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>What is shown while the pointer rests on something.</summary>
public interface ITooltip
{
    void Create();
    void Release();
}

/// <summary>How cards of the board come and go beside it.</summary>
public sealed partial class CardTooltipParameters : DataAsset
{
    [Authored] public float FadeDuration { get; private set; } = 0.25f;
    [Authored] public Curve Curve { get; private set; } = new(new(0, 0, 0, 0), new(1, 1, 0, 0));
}

/// <summary>A card that fades in and out. It lies in the sky and hides nothing of the board. It takes no pointer.</summary>
internal sealed class ShownCard
{
    private readonly CardTooltipParameters m_parameters;
    private readonly CanvasGroup m_group;
    private readonly Transform m_place;

    public ShownCard(CardTooltipParameters parameters, CardView view)
    {
        (m_parameters, View) = (parameters, view);
        var screen = ZepMain.FrontGameUI!;
        m_place = screen.CardAnimationController.GetReferenceLocation(CardKeyLocation.OpponentShow);
        view.SceneObject.SetLayerRecursively(screen.CardAnimationController.GetLayer(CardKeyLocation.ScreenCenter));
        view.Transform.SetParent(screen.TooltipParent, keepWorld: false);
        Enlarge(1);
        view.EnableCollider(false);
        m_group = view.SceneObject.GetOrAdd<CanvasGroup>();
        (m_group.Interactable, m_group.BlocksPointer, m_group.Alpha) = (false, false, 0);
        view.SceneObject.Active = true;
    }

    public CardView View { get; }

    /// <summary>It grows out of the corner of the screen, and a card that is short keeps to that as well.</summary>
    public void Enlarge(float times)
    {
        if (View == null)
            return;
        var size = View.Visual.Rect.Size * m_place.LocalScale.X * (times - 1);
        float lower = (View.Visual.Rect.Height - View.Shape.Height) * m_place.LocalScale.Y * times;
        View.Transform.Position = m_place.Position;
        View.Transform.LocalPosition += new Vector3(size.X / 2, lower - size.Y / 2, 0);
        View.Transform.LocalScale = m_place.LocalScale * new Vector3(times, times, 1);
    }

    public IEnumerator FadeIn() => Fade(1, m_parameters.Curve);

    /// <summary>The card is gone afterwards.</summary>
    public IEnumerator FadeOut()
    {
        yield return Fade(0, null);
        if (View != null)
            View.SceneObject.Destroy();
    }

    private IEnumerator Fade(float alpha, Curve? curve)
    {
        if (View == null || m_group.Alpha == alpha)
            yield break;
        Tween.CancelAll(View.SceneObject);
        int tween = Tween.Fade(m_group, alpha, m_parameters.FadeDuration, new TweenOptions { Curve = curve });
        while (Tween.Running(tween))
            yield return null;
    }
}

/// <summary>The card of something on the board, with what its words mean.</summary>
public sealed class CardTooltip(CardTooltipParameters parameters, WithCardInstance card, FightObject about) : ITooltip
{
    private const float DELAY = 0.8f, ROW_SECONDS = 0.2f, ROW_STEP = 0.05f;

    private ShownCard? m_shown;

    public void Create()
    {
        var fighter = about.IsMine ? ZepMain.FightInfo!.Allied : ZepMain.FightInfo!.Opponent;
        m_shown = new(parameters, ZepMain.PrefabFactory!.CreateCardView(card, fighter));
        var summon = about.Is(out SummonController? creature) ? creature : null;
        List<CardCapacity> standing = summon == null ? [] : [.. CapacitiesOf(summon)];
        if (standing.Contains(CardCapacity.PM))
            m_shown.View.SetMovementPoints(0, ZepMain.GetCardCharac(m_shown.View.CardInstance!), hasMovement: true);
        Explain(m_shown.View, standing, summon == null ? [] : StandingCapacities.MomentOf(summon.Capacities.Types), summon == null ? [] : [.. NotesOf(summon)]);
        GameSingleton.Instance.Run(m_shown.FadeIn());
    }

    public void Release()
    {
        if (m_shown != null && GameSingleton.HasInstance)
            GameSingleton.Instance.Run(m_shown.FadeOut());
        m_shown = null;
    }

    private static IEnumerable<CardCapacity> CapacitiesOf(SummonController summon)
        => ZepMain.BoardSynchronizedState!.GetSummoningAt(summon.Coords) is { IsEmpty: false } found ? StandingCapacities.Of(found.Value) : [];

    private static IEnumerable<CreatureNote> NotesOf(SummonController summon)
    {
        var state = ZepMain.BoardSynchronizedState!.GetSummoningAt(summon.Coords) is { IsEmpty: false } found ? found.Value : null;
        // The words of the card that did it tell for how long.
        if (state is { HeldBy: { } by } && state.HasProperty(SummonProperty.NoMovementPoints) && ZepMain.FindTradingCard(by) is var holder && holder != null)
            yield return new(GameSingleton.GetText("TOOLTIP_HELD_BY", holder.CardDataAsset.DisplayName),
                CardViewHelper.ParseCardDescription(holder.CardDataAsset.DisplayDescription, new CardInstance(0, holder), null, null), CardCapacity.PM);
        // Other cards only speak of one.
        if (state?.HasProperty(SummonProperty.Aegrin) == true)
            yield return new(GameSingleton.GetText("TOOLTIP_WARDED"), GameSingleton.GetText($"{LanguageConstants.PREFIX_ENUM_CAPACITY_DESC}{CardCapacity.Aegrin}"), CardCapacity.Aegrin);
        if (state is { MovementPoison: > 0 and var poison })
            yield return new(GameSingleton.GetText("TOOLTIP_POISON"), GameSingleton.GetText("TOOLTIP_POISON_DESC", poison), CardCapacity.PV);
        if (summon.HasSummoningSickness)
            yield return new(GameSingleton.GetText("TOOLTIP_ASLEEP"), GameSingleton.GetText("TOOLTIP_ASLEEP_DESC"), CardCapacity.Stunned);
        // The pointer finds the creature, and never what it stands on.
        if (ZepMain.Playground!.Board.GetAoeAt(summon.Coords) is { IsEmpty: false, Value: var area })
        {
            var asset = area.CardInstance.TradingCard.CardDataAsset;
            yield return new(GameSingleton.GetText(area.IsMine ? "TOOLTIP_ON_OWN_AREA" : "TOOLTIP_ON_RIVAL_AREA", asset.DisplayName),
                CardViewHelper.ParseCardDescription(asset.DisplayDescription, area.CardInstance, area.FightSide.GetFighter(), area), CardCapacity.Glyph);
        }
    }

    /// <param name="view">The card.</param>
    /// <param name="standing">What has been added to what the card says.</param>
    /// <param name="signs">The moment of which the sign beside the creature tells.</param>
    /// <param name="notes">What else is the matter with it.</param>
    private void Explain(CardView view, List<CardCapacity> standing, IReadOnlyList<CardCapacity?> signs, IReadOnlyList<CreatureNote> notes)
    {
        var asset = view.TradingCard!.CardDataAsset;
        var template = ZepMain.TooltipFactory == null ? null : ZepMain.TooltipFactory.CardCapacityTooltip;
        List<CardCapacity> capacities = [.. asset.Capacities.Union(standing).Where(c => !signs.Contains(c))];
        capacities.RemoveAll(c => c is CardCapacity.PM or CardCapacity.Aegrin && notes.Any(n => n.Picture == c));
        if (template == null || (capacities.Count == 0 && signs.Count == 0 && notes.Count == 0 && asset.LinkedCardCapacityDico.Count == 0))
            return;
        var rows = template.Copy(view.Visual);
        rows.AttachToCard(view, HorizontalAlignement.RIGHT, VerticalAlignement.TOP, capacities, signs: signs, notes: notes);
        KeepClear(view, rows);
        // What the card itself doesn't say comes with it.
        rows.Open(notes.Count > 0 || standing.Except(asset.Capacities).Any() ? 0 : DELAY, ROW_SECONDS, ROW_STEP);
    }

    /// <summary>The rows lie in the sky. In a lesson a god may speak there at any time: then they lie below him, beyond the player's relics, the cells before these, and whom they are about.</summary>
    private void KeepClear(CardView view, CardCapacitiesTooltipUI rows)
    {
        // In units of the scene.
        const float HEAD = 1, WIDTH = 3.8f, HALF = 1, BEFORE = 3, BUBBLE = 2.4f;
        var relics = ZepMain.Playground!.Board.Ovrins.Where(static o => o.IsMine).Select(static o => o.Position).ToList();
        if (ZepMain.FightInfo is not { FightConfig.IsTuto: true })
        {
            rows.Spread(relics.Select(static r => r.Y + HEAD).DefaultIfEmpty().Max());
            return;
        }
        float corner = view.Visual.ToWorld(new(view.Visual.Rect.Max, 0)).X, left = relics.Select(static r => r.X + BEFORE).Append(corner).Max();
        if (about.Position.X + HALF > left && about.Position.X - HALF < left + WIDTH)
            left = about.Position.X + HALF;
        rows.Transform.Position += new Vector3(left - corner, -BUBBLE, 0);
        rows.MoveIntoScreen();
    }
}

/// <summary>A card that is being played.</summary>
public sealed class CardPreviewTooltip(CardTooltipParameters parameters, CardInstance card)
{
    private ShownCard? m_shown;

    public void Create(Fighter fighter) => m_shown = new(parameters, ZepMain.PrefabFactory!.CreateCardView(card, fighter));

    /// <param name="times">How large it is.</param>
    /// <param name="isShort">It lies in the sky and hides none of the player's relics.</param>
    public void Enlarge(float times, bool isShort)
    {
        if (m_shown!.View != null)
            m_shown.View.IsShort = isShort;
        m_shown.Enlarge(times);
    }

    public IEnumerator FadeIn() => m_shown!.FadeIn();

    public IEnumerator FadeOut() => m_shown!.FadeOut();
}
