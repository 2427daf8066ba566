using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Values;
using TooltipUISide = Corvane.ZEP.CardViews.TooltipFactory.TooltipUISide;

namespace Corvane.ZEP.Tutorials;

/// <summary>All routines of a lesson's script run here, so that they end together.</summary>
public sealed partial class TutoExecutorRoutineHost : Component;

/// <summary>The script of a lesson. The server plays the fight; this explains it, and keeps the player from what would confuse him.</summary>
public abstract class TutoExecutor
{
    // Of a relic that is shuffled: how its hops go.
    private const float EACH_THIRD_LATER = 0.1f, EACH_HOP_LATER = 0.05f, SHORT_HOP = 0.2f, LONGEST_HOP = 0.5f;

    // So long nothing goes on in a turn that the player can't end.
    private const float STANDSTILL = 5;

    /// <summary>The rival's true relics, as the lessons set them up: what the player is shown is what he finds.</summary>
    public static readonly IReadOnlyList<OvrinType> TrueRelics = [OvrinType.Ochre, OvrinType.Turquoise];

    private TooltipRoutine? m_hasCardToPlayTooltip;
    private TutoExecutorRoutineHost? m_tutoExecutorBehaviour;
    private bool m_firstTimeApReserve = true;

    /// <summary>Where relics belong that stand elsewhere until they are shuffled, by their numbers.</summary>
    private readonly Dictionary<int, Vector3> m_homes = [];

    protected TutoData TutoData { get; private set; } = null!;

    protected static Fights.Hud.FrontGameUI Hud => ZepMain.FrontGameUI!;

    /// <summary>The fight's events still have something to show.</summary>
    protected static bool HasPendingEvents => GameEventLogicExecutor.HasPendingEvents;

    public virtual IEnumerator Initialize()
    {
        m_tutoExecutorBehaviour = new SceneObject(nameof(TutoExecutor)).Add<TutoExecutorRoutineHost>();
        StartRoutine(WakeButton());
        yield break;
    }

    /// <summary>The fight was loaded anew in its midst. All that the lesson brings by and by is there, so that the player can always go on.</summary>
    public virtual void Resume()
    {
        Hud.ShowBonusPa = Hud.ShowGraveyards = Hud.ShowHistoryButtons = Hud.ShowTurnFeedback = Hud.ShowPA = Hud.ShowTurnButton = true;
        TutoManager.ActiveEndTurnButton = true;
    }

    public virtual void Dispose()
    {
        if (m_tutoExecutorBehaviour == null)
        {
            EngineLog.Error("[TutoExecutor] dispose called before init, this should no happend");
            return;
        }
        m_tutoExecutorBehaviour.StopAll();
        m_tutoExecutorBehaviour.SceneObject.Destroy();
        m_tutoExecutorBehaviour = null;
        TutoManager.Release();
    }

    /// <summary>A turn can be ended when all has come of which the lesson tells. Some servers play it otherwise, and it never comes.</summary>
    private static IEnumerator WakeButton()
    {
        for (double since = Clock.Now; ;)
        {
            yield return null;
            if (!StandsStill())
                since = Clock.Now;
            else if (Clock.Now > since + STANDSTILL)
            {
                Hud.ShowTurnButton = TutoManager.ActiveEndTurnButton = true;
                Hud.SetPlayCardEnable(true);
                Hud.EndOfTurnButton.SetActive(true);
            }
        }
    }

    /// <summary>Who reads or chooses takes his time.</summary>
    private static bool StandsStill()
        => ZepMain.Fight is { EndFight: null, Info.TurnState: FightInfo.FightTurnState.MyTurn } && ZepMain.FrontGameUI is var hud && hud != null && hud.AlliedTurn
            && !hud.EndOfTurnButton.Interactable && !hud.IsEndSent && !(hud.PlayerHandView.IsDragEnabled && HasPlayableCardsInHand()) && SecondaryTargetSelector.Current == null
            && !GameEventLogicExecutor.IsExecuting && !TutoManager.IsInDialog && !TutoManager.IsMissionShown && !TutoManager.Ui.Blocker.SceneObject.Active;

    protected IEnumerator LoadData(string name)
    {
        string archive = AssetBundleUtility.TutoDataBundleName;
        yield return AssetBundleManager.LoadAssetBundle(archive);
        var loading = AssetBundleManager.LoadAsset<TutoData>(archive, name);
        yield return loading;
        var data = loading?.GetAsset<TutoData>();
        TutoData = data != null ? data : throw new FileNotFoundException($"There is no {name} in {archive}.");
        AssetBundleManager.UnloadAssetBundle(archive, unloadAllLoadedObjects: false, unloadDependencies: true);
    }

    /// <summary>None where there is no lesson any more.</summary>
    protected Routine StartRoutine(IEnumerator steps)
    {
        if (m_tutoExecutorBehaviour != null)
            return m_tutoExecutorBehaviour.Run(steps);
        EngineLog.Error("[TutoExecutor] no behaviour to launch coroutine");
        return default;
    }

    /// <summary>Runs a dialog that only this lesson has.</summary>
    protected IEnumerator Say(Enum words) => new DialogRoutine().Execute(TutoData.Find(words), background: false, isComment: false, disableDragging: true);

    /// <summary>What a god announces happens while his words are there.</summary>
    /// <param name="words">Words that don't wait for a click.</param>
    /// <param name="lead">Seconds in which he reads up to where it is announced.</param>
    /// <param name="deed">The words go when it is done.</param>
    protected IEnumerator Announce(Enum words, float lead, IEnumerator deed)
    {
        var dialog = new DialogRoutine();
        yield return dialog.Execute(TutoData.Find(words), background: false, isComment: false, disableDragging: true);
        yield return Pause(lead);
        yield return deed;
        dialog.Stop();
    }

    /// <summary>Whether the turn may end; otherwise the player is told that he can still play a card.</summary>
    protected bool CheckEndTurn()
    {
        if (!HasPlayableCardsInHand())
            return true;
        m_hasCardToPlayTooltip ??= new();
        if (!m_hasCardToPlayTooltip.IsRunning)
        {
            var place = FrontGameUI.EdgeOf(Hud.EndOfTurnButton, TooltipUISide.Left);
            StartRoutine(m_hasCardToPlayTooltip.Execute(GameSingleton.GetText(i18nTextKey.TUTO_PLAY_AGAIN), place, TooltipUISide.Left, TutoManager.TOOLTIP_DURATION, true));
        }
        return false;
    }

    /// <summary>With his first saved point the player hears how it is spent.</summary>
    protected IEnumerator ExplainReserve(APReserveModifiedEvent evt)
    {
        if (!m_firstTimeApReserve || !IsMine(evt.FightObject) || evt.Value.ValueAfter != 1)
            yield break;
        m_firstTimeApReserve = false;
        // The fight would only write it on the card when this has been read.
        ZepMain.FightInfo!.Allied.UpdateActionPointReserveUI(evt.Value.ValueAfter);
        yield return Pause(0.5f);
        var card = Hud.AlliedInfo.PaReserveCardView;
        if (card != null)
            yield return new TooltipRoutine().Execute(GameSingleton.GetText(i18nTextKey.TOOLTIP_RESERVE_BUTTON_PA), card.Transform.Position + new Vector3(1, 0, 0),
                TooltipUISide.Right, TutoManager.TOOLTIP_DURATION, true);
    }

    protected static bool HasPlayableCardsInHand() => Hud.PlayerHandView.Cards.Any(static c => c.IsBeingPlayed || IsPlayable(c));

    protected static bool IsPlayable(CardView view) => view.CardInstance is { HasTradingCard: true } card && IsCardPlayable(ZepMain.FightInfo!.Allied, card);

    protected static bool IsCardPlayable(Fighter fighter, ICardInstance card)
        => fighter.IsCardPlayable(card, true) && ZepMain.CardTargetValidator.GetValidTargets(card, card.TradingCard.CardData!.CastTarget, null).Any();

    /// <summary>Deals the cards that were held back.</summary>
    protected static void PushMulliganCardsToHands(IEnumerable<ICardInstance> own, IEnumerable<UnknownCardInstance> opponent)
    {
        var fight = ZepMain.FightInfo!;
        foreach (var card in opponent)
            ZepMain.InstantiateCard(card, fight.Opponent, CardLocation.OpponentPile, CardLocation.OpponentHand, animate: true);
        foreach (var card in own)
            ZepMain.InstantiateCard(card, fight.Allied, CardLocation.OwnPile, CardLocation.OwnHand, animate: true);
    }

    protected void PutHandOnCard(CardInstanceId card) => StartRoutine(new HandOnCardRoutine().Execute(card));

    protected void PutHandOnSummon(SummonController summon) => StartRoutine(new HandOnTargetRoutine().Execute(summon));

    /// <summary>The execution of the fight knows that nothing hangs.</summary>
    protected static IEnumerator Pause(float seconds)
    {
        for (double end = Clock.Now + seconds; Clock.Now < end;)
        {
            TutoManager.Wait();
            yield return null;
        }
    }

    /// <summary>So that the player sees what the rival does.</summary>
    protected static IEnumerator PauseForRival(int fighter)
    {
        if (!IsMine(fighter))
            yield return Pause(0.6f);
    }

    /// <summary>The same for a card. What a creature's has to show comes after this.</summary>
    protected static IEnumerator PauseForRival(CardToBePlayedEvent evt)
    {
        if (ZepMain.FindCardData(evt.TradingCardId) is not SummonCardData)
            yield return PauseForRival(evt.ConcernedFighter);
    }

    protected static bool IsMine(int fighter) => ZepMain.FightInfo!.GetSide(fighter).IsMine();

    /// <summary>What the later lessons explain under the pointer.</summary>
    protected static void SetTooltips()
    {
        var tooltips = ZepMain.MatchTooltipFactory;
        if (tooltips == null)
            return;
        tooltips.ShowAoeTooltips = tooltips.ShowSummonCardTooltips = tooltips.ShowSummonMovementTooltips = true;
        tooltips.ShowDeckTooltips = tooltips.ShowTrophyTooltips = tooltips.ShowOvrinTooltips = false;
    }

    /// <summary>Says over the last point how many have come.</summary>
    protected static IEnumerator ShowTooltipAp(int count)
    {
        yield return new TooltipRoutine().Execute(GameSingleton.GetText(i18nTextKey.TUTO_02_PA_TURN_INFO, count), PlaceOfPoint(count), TooltipUISide.Top, 1.2f, false);
        yield return Waitable.Seconds(1.5f);
    }

    /// <summary>Counted from 1; without a gauge it is where the number stands.</summary>
    protected static Vector3 PlaceOfPoint(int number)
    {
        var (gauge, count) = (Hud.AlliedInfo.ActionPointsGauge, Hud.AlliedInfo.PaCount);
        if (gauge != null && gauge.Transform.Count > 0)
            return gauge.Transform[Math.Clamp(number, 1, gauge.Transform.Count) - 1].Position + new Vector3(0, 0.5f, 0);
        return count == null ? default : count.Transform.Position;
    }

    protected static (List<OvrinView> Rival, List<OvrinView> Own) SplitRelics()
    {
        var all = ZepMain.Playground!.Board.Ovrins.OrderBy(static o => o.Coords.y).ToLookup(static o => o.IsMine);
        return ([.. all[false]], [.. all[true]]);
    }

    /// <summary>The player's true relics come in the places of false ones, so that they have really moved when they have been shuffled.</summary>
    protected IEnumerator StandElsewhere()
    {
        var own = ZepMain.Fight!.Board.GetOvrins().Where(static o => o.IsMine).OrderBy(static _ => Chance.Between(0f, 1f)).ToLookup(static o => o.Type == OvrinType.Fake);
        foreach (var (one, other) in own[false].Zip(own[true]))
        {
            StartRoutine(Stand(one.Id, one.Coords, other.Coords));
            StartRoutine(Stand(other.Id, other.Coords, one.Coords));
        }
        yield break;

        IEnumerator Stand(int id, Coords home, Coords place)
        {
            OvrinView? relic;
            while ((relic = ZepMain.GetFightObject<OvrinView>(id)) == null)
                yield return null;
            m_homes[id] = relic.Position; // its own place, which it has only now
            relic.Transform.Position += IsoWorld.IsoToWorld(new(place.x, place.y, 0)) - IsoWorld.IsoToWorld(new(home.x, home.y, 0));
        }
    }

    /// <summary>Shows the rival's true relics opposite the player's false ones: the server sees to it that one of them is found elsewhere.</summary>
    protected static List<OvrinType> ChooseShownRelics(IReadOnlyList<OvrinView> rival, IReadOnlyList<OvrinView> own)
    {
        int falseOnes = own.Count(static o => o.Type == OvrinType.Fake), trueOnes = own.Count - falseOnes;
        if (rival.Count != own.Count || trueOnes > falseOnes)
            return GetRandomOvrinList(trueOnes, rival.Count);
        var types = new Queue<OvrinType>(GetRandomOvrinList(trueOnes, falseOnes));
        return [.. own.Select(o => o.Type == OvrinType.Fake ? types.Dequeue() : OvrinType.Fake)];
    }

    /// <summary>Turns relics round, one after the other.</summary>
    protected IEnumerator RevealOvrin(IReadOnlyList<OvrinView> relics, IReadOnlyList<OvrinType> types)
    {
        for (int i = 0; i < relics.Count; i++)
        {
            var turning = StartRoutine(OvrinRevealedExecutor.RevealOvrin(relics[i], types[i]));
            yield return i == relics.Count - 1 ? turning : Waitable.Seconds(0.3f);
        }
    }

    private static IEnumerator HideOvrin(IEnumerable<OvrinView> relics)
    {
        foreach (var relic in relics)
        {
            relic.Revealed = false;
            relic.StartAnim("hidden", loop: false);
            yield return Waitable.Seconds(0.2f);
            relic.Type = OvrinType.Fake;
        }
    }

    /// <summary>The rival's relics first and for longer: nobody shall miss that they change places.</summary>
    protected IEnumerator HideAndShuffle(IReadOnlyList<OvrinView> rival, IReadOnlyList<OvrinView> own)
    {
        yield return HideOvrin(rival);
        yield return ShuffleOvrin(rival, 2);
        yield return ShuffleOvrin(own, 1);
    }

    /// <summary>Lets relics hop over each other until nobody knows which is which. Each comes back to its own place.</summary>
    private IEnumerator ShuffleOvrin(IReadOnlyList<OvrinView> relics, int rounds)
    {
        TutoManager.Ui.PlayShuffleOvrinSound();
        var places = relics.Select(r => m_homes.GetValueOrDefault(r.Id, r.Transform.Position)).ToList();
        int n = relics.Count;
        float delay = 0;
        for (int i = 0; i < n; i++)
        {
            delay = i % 3 * EACH_THIRD_LATER;
            int at = i;
            for (int hop = 1; hop <= n * rounds; hop++)
            {
                int next = ((i % 2 == 0 ? i + hop : i - hop) + n * rounds) % n;
                int way = Math.Abs(at - next);
                float seconds = way < 2 ? SHORT_HOP : Math.Min(0.1f * way + 0.2f, LONGEST_HOP);
                Hop(relics[i], hop == 1 ? relics[i].Transform.Position : places[at], places[next], seconds, delay);
                delay += hop % 3 * EACH_HOP_LATER + seconds;
                at = next;
            }
        }
        yield return Pause(delay);
        TutoManager.Ui.StopShuffleOvrinSound();
    }

    /// <summary>Some of the kinds that the rival really has, in places that mean nothing.</summary>
    protected static List<OvrinType> GetRandomOvrinList(int nbTrue, int nbTot)
    {
        var types = TrueRelics.Take(nbTrue)
            .Concat(Enumerable.Repeat(OvrinType.Fake, nbTot - nbTrue));
        return [.. types.OrderBy(static _ => Chance.Between(0f, 1f))];
    }

    private static void Hop(OvrinView relic, Vector3 from, Vector3 to, float seconds, float delay)
    {
        Tween.Value(relic.SceneObject, 0, 1, seconds, t =>
        {
            // A curve that leaves and arrives from above.
            float u = 1 - t;
            relic.Transform.Position = u * u * u * from + 3 * u * u * t * (from + Vector3.UnitY) + 3 * u * t * t * (to + Vector3.UnitY) + t * t * t * to;
        }, new TweenOptions { Delay = delay });
    }
}
