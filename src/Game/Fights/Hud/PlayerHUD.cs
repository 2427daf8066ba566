/*
 * Shows a player's figures, cards and trophy during a fight. PlayerInfo holds the name, rank,
 * action points, pile counts and card hands, and passes each new value on to those displays that
 * the scene has. PlayerHUD wraps one PlayerInfo and adds the god, the trophy and the emotes; its
 * work per frame is to close the trophy's text after a while. LocalPlayerHUD adds the turn timer
 * and the button that ends the turn. InitSeedReserve must have made its card before
 * SetSeedReserveCount has any effect.
 */
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;

namespace Corvane.ZEP.Fights.Hud;

/// <summary>What the screen tells of one player in figures, and his cards. Any part may be missing.</summary>
public sealed partial class PlayerInfo : Component
{
    /// <summary>
    /// This is an alpha, not a colour: groups at 0.7 let through what is behind them, which is why
    /// the images in the scene take s_shade instead.
    /// </summary>
    private const float GREY = 0.7f;

    private static readonly Colour s_shade = new(0.66f, 0.62f, 0.78f);

    [Authored] private Text? m_nickname;
    [Authored] private PaCount? m_paCount;
    [Authored] private ActionPointsGauge? m_actionPointsGauge;

    [Authored] private Rank? m_rank;

    /// <summary>So much wider the name may be without a rank.</summary>
    [Authored] private float m_roomForRank;

    [Authored] private HandView m_cardsHandView;
    [Authored] private HandView? m_paReserveHandView;
    [Authored] private HandView? m_seedReserveHandView;
    [Authored] private List<CanvasGroup> m_canvasToDesaturate = [];

    /// <summary>What stands in the scene gets darker: the place must not shine through it.</summary>
    [Authored] private List<Image> m_imagesToDarken = [];

    /// <summary>Shines behind the god whose turn it is.</summary>
    [Authored] private SceneObject? m_turnLight;

    [Authored] private Text? m_deckCount;
    [Authored] private Text? m_graveyardCount;

    /// <summary>
    /// No pile holds -1 cards, so the first ShowPileCounts writes the texts even when a count is 0.
    /// </summary>
    private int m_shownDeckCount = -1, m_shownGraveyardCount = -1;

    public PaCount? PaCount => m_paCount;
    public ActionPointsGauge? ActionPointsGauge => m_actionPointsGauge;
    public HandView CardsHandView => m_cardsHandView;
    public HandView? PaReserveHandView => m_paReserveHandView;
    public HandView? SeedReserveHandView => m_seedReserveHandView;

    /// <summary>The cards that count the reserves.</summary>
    public CardView_BonusPa? PaReserveCardView { get; private set; }
    public CardView_SeedReserve? SeedReserveCardView { get; private set; }

    /// <summary>It isn't his turn.</summary>
    public bool Desaturate
    {
        set
        {
            if (m_paCount != null)
                m_paCount.SetEnable(!value);
            if (m_actionPointsGauge != null)
                m_actionPointsGauge.SetEnable(!value);
            foreach (var group in m_canvasToDesaturate)
                group.Alpha = value ? GREY : 1;
            foreach (var image in m_imagesToDarken)
                image.Colour = value ? s_shade : Colour.White;
            if (m_turnLight != null)
                m_turnLight.Active = !value;
        }
    }

    /// <summary>False while another page says who plays; his cards stay.</summary>
    public bool IsIntroduced
    {
        set
        {
            // Desaturate writes the alpha of the same groups, so whichever is set later counts.
            // After true here they are at 1, even if it isn't his turn, until Desaturate is set
            // again.
            foreach (var group in m_canvasToDesaturate)
                group.Alpha = value ? 1 : 0;
            // Hidden through a group of their own and not through Colour, so the shade that
            // Desaturate gave them is still there when they come back.
            foreach (var image in m_imagesToDarken)
                image.SceneObject.GetOrAdd<CanvasGroup>().Alpha = value ? 1 : 0;
        }
    }

    public void SetFighter(Fighter fighter, FightInfo fight, bool isOpponent)
    {
        if (m_nickname != null)
            m_nickname.Value = isOpponent ? fight.OpponentNickname : fight.Nickname;
        if (m_rank == null)
            return;
        m_rank.SetRank(fighter.Level, fighter.Ranking);
        // Ranks only mean something where they are at stake.
        bool isRanked = fight.FightConfig.GameType is GameType.RandomRanked or GameType.RandomRankedVsHiddenAi;
        m_rank.SceneObject.Active = isRanked;
        // Wrap also remembers which width the name has now, so calling this again doesn't widen it
        // twice. With a room of 40, a name 200 wide becomes 240 without a rank, stays 240 on the
        // next such call and returns to 200 with one. The scene's first Wrap must therefore match
        // its first width.
        if (m_nickname == null || isRanked == m_nickname.Wrap)
            return;
        // On one line where there is room for it.
        m_nickname.Wrap = isRanked;
        var place = (RectTransform)m_nickname.Transform;
        place.SetWidth(place.Rect.Width + (isRanked ? -m_roomForRank : m_roomForRank));
    }

    public void SetActionPoint(int count)
    {
        if (m_paCount != null)
            m_paCount.SetActionPoints(count);
        if (m_actionPointsGauge != null)
            m_actionPointsGauge.SetActionPoint(count);
    }

    public void SetAvailableActionPoint(int count)
    {
        if (m_paCount != null)
            m_paCount.SetAvailableActionPoints(count);
        if (m_actionPointsGauge != null)
            m_actionPointsGauge.SetAvailableActionPoint(count);
    }

    public void ShowPileCounts(Fighter fighter)
    {
        Show(m_deckCount, fighter.GetSeenCount(PileType.Deck), ref m_shownDeckCount);
        Show(m_graveyardCount, fighter.GetSeenCount(PileType.Graveyard), ref m_shownGraveyardCount);
    }

    public void InitPAReserve(CardView_BonusPa template, bool isMine)
    {
        // The hand is checked first, so no card is copied that has nowhere to lie. A card that
        // isn't null thus proves that the hand isn't either. Each call copies the template anew,
        // so this is for one call per player.
        var card = m_paReserveHandView == null ? null : Make(template, FrontGameUI.PA_CARD_ID, FrontGameUI.PA_TRADING_CARD);
        if (card == null)
            return;
        PaReserveCardView = card;
        card.SetPaReserve(0, withFX: false);
        if (!isMine)
            card.ChangeFont();
        m_paReserveHandView!.AddCard(card);
    }

    public void InitSeedReserve(CardView_SeedReserve template, bool isMine)
    {
        var card = m_seedReserveHandView == null ? null : Make(template, FrontGameUI.SEED_CARD_ID, FrontGameUI.SEED_TRADING_CARD);
        if (card == null)
            return;
        SeedReserveCardView = card;
        card.SetSeedReserve(0, withFX: false);
        if (!isMine)
            card.ChangeFont();
        // It takes its place and layer from the hand, where it lies only while there are seeds.
        m_seedReserveHandView!.AddCard(card);
        m_seedReserveHandView.RemoveCard(card.CardInstanceId);
        card.SceneObject.Active = false;
    }

    public void SetSeedReserveCount(int count, bool withEffect, Fighter fighter)
    {
        var (hand, card) = (m_seedReserveHandView, SeedReserveCardView);
        // An unchanged count ends here, so the effect isn't played again for it.
        if (hand == null || card == null || count == card.SeedCount)
            return;
        // The card's SeedCount is still the old count here, which tells whether the card lies in
        // the hand. From 0 to 3 it is added, from 3 to 5 only the number changes, from 5 to 0 it
        // is taken out and hidden.
        if (card.SeedCount == 0)
        {
            card.RefreshActionPoints(fighter, true);
            hand.AddCard(card);
        }
        if (count == 0)
        {
            hand.RemoveCard(card.CardInstanceId);
            card.SceneObject.Active = false;
        }
        // This comes last because the checks above compare the new count with the one the card
        // held before.
        card.SetSeedReserve(count, withEffect);
    }

    private static void Show(Text? text, int count, ref int shown)
    {
        // The caller's field keeps the number last written, so the text is only touched when it
        // changes. Without a text that field stays as it was. A count of 0 is shown as an empty
        // text.
        if (text == null || count == shown)
            return;
        shown = count;
        text.Value = count == 0 ? "" : count.ToString(CultureInfo.InvariantCulture);
    }

    /// <summary>Null when the game's records lack the card.</summary>
    private static T? Make<T>(T template, CardInstanceId id, uint card) where T : CardView
    {
        // Looked up before the template is copied, so a missing record leaves no stray copy in the
        // scene.
        var found = ZepMain.FindTradingCard(card);
        if (found == null)
            return null;
        var made = template.Copy();
        made.SetCardInstance(new CardInstance(id, found));
        return made;
    }
}

/// <summary>One player beside the board: his god, his trophy, his figures.</summary>
public partial class PlayerHUD : Component
{
    private const float DISPLAY_DURATION = 3;

    [Authored] private PlayerInfo m_playerInfos;
    [Authored] private Image? m_medallion;
    [Authored] private Image? m_trophy;
    [Authored] private Button? m_trophyButton;
    [Authored] private Text? m_trophyText;
    [Authored] private SceneObject? m_trophyTextContainer;
    [Authored] private Image m_godVisual;
    [Authored] private GodViewMobile m_godViewMobile;
    [Authored] private Transform? m_emoteTransform;

    private double m_displayTime;

    public PlayerInfo PlayerInfos => m_playerInfos;
    public Image GodVisual => m_godVisual;
    public GodViewMobile GodViewMobile => m_godViewMobile;
    public Transform? EmoteTransform => m_emoteTransform;
    public IReadOnlyList<Emote> EmoteInstances { get; private set; } = [];

    public void SetPedestal(Sprite? sprite)
    {
        // Without a sprite the medallion keeps the one it has.
        if (m_medallion != null && sprite != null)
            m_medallion.Sprite = sprite;
    }

    public void SetTrophy(Sprite sprite, string text)
    {
        // The picture decides: without it the text isn't set and the button isn't switched on.
        if (m_trophy == null)
            return;
        m_trophy.Sprite = sprite;
        m_trophy.SceneObject.Active = true;
        if (m_trophyText != null)
            m_trophyText.Value = text;
        if (m_trophyButton != null)
            m_trophyButton.Interactable = true;
    }

    public void ResetTrophy()
    {
        // The text's container is left alone here; if it is open, EachFrame closes it when its
        // time is up.
        if (m_trophy != null)
            m_trophy.SceneObject.Active = false;
        if (m_trophyButton != null)
            m_trophyButton.Interactable = false;
    }

    /// <summary>Shows what the trophy was given for, or hides it again.</summary>
    public void SwitchTrophy()
    {
        if (m_trophyTextContainer == null)
            return;
        m_trophyTextContainer.Active = !m_trophyTextContainer.Active;
        // Also set when the text is hidden, which does no harm, as EachFrame only looks at the
        // time while the text is open.
        m_displayTime = Clock.Real;
    }

    /// <param name="emotes">They come to lie at the god.</param>
    /// <param name="mirror">For the player on the right.</param>
    public void SetEmotes(IReadOnlyList<Emote> emotes, bool mirror)
    {
        const float SIZE = 60;
        foreach (var emote in emotes)
        {
            emote.Transform.SetParent(m_emoteTransform, keepWorld: false);
            emote.Transform.LocalPosition = default;
            // A negative width turns the emote to face the other way: -60 by 60 on the right, 60
            // by 60 on the left.
            emote.Transform.LocalScale = new(mirror ? -SIZE : SIZE, SIZE, 1);
            emote.SceneObject.Active = false;
        }
        EmoteInstances = emotes;
    }

    protected override void WhenCreated()
    {
        if (m_trophyButton != null)
            m_trophyButton.Click += SwitchTrophy;
        if (m_trophyTextContainer != null)
            m_trophyTextContainer.Active = false;
        // The trophy stays hidden and its button dead until SetTrophy. A SetTrophy before this
        // point would be undone here.
        ResetTrophy();
    }

    protected override void EachFrame()
    {
        // Opened at second 10, the text goes in the first frame after second 13, unless a click on
        // the trophy has hidden it sooner.
        if (m_trophyTextContainer != null && m_trophyTextContainer.Active && Clock.Real - m_displayTime > DISPLAY_DURATION)
            m_trophyTextContainer.Active = false;
    }
}

/// <summary>The player himself, who also has the time and the end of his turn.</summary>
public sealed partial class LocalPlayerHUD : PlayerHUD
{
    [Authored] private EndOfTurnButtonUI m_endOfTurnButton;
    [Authored] private TurnTimer m_turnTimer;

    public EndOfTurnButtonUI EndOfTurnButton => m_endOfTurnButton;
    public TurnTimer TurnTimer => m_turnTimer;
}
