using com.corvane.zep.data;
using Corvane.ZEP.Cards;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Boards;
using SkiaSharp;

namespace Game.Tests.CardViews;

public sealed class CardViewTests : IDisposable
{
    /// <summary>
    /// Numbers of card data, not of printings. Printing looks them up among the cards of the stage
    /// and throws when one isn't there.
    /// </summary>
    private const uint CAPLING = 3001, TOUCHE = 3009, BOMB = 3020, COMET = 3105, RESERVE = 555, BOO = 1565, RELIC = 3062, TRAP = 3067;

    /// <summary>
    /// The colours of a changed number. What counts is whether the change helps the player, not its
    /// direction: a higher cost is worse, but so are fewer movement points.
    /// </summary>
    private static readonly Colour s_worse = new(1, 0.11f, 0.11f), s_better = new(0.74f, 0.84f, 0.04f);

    private readonly Bench m_bench = new(GraphicsMode.Offscreen, 2049, 1152);
    private readonly CardStage m_stage;

    /// <summary>
    /// The bench is made by its field initialiser and so exists before the stage, which needs it to
    /// let frames pass. Deleting the preferences keeps a setting such as switched-off tooltips from
    /// reaching the next test.
    /// </summary>
    public CardViewTests()
    {
        PlayerPreferences.DeleteAll();
        m_stage = new(() => m_bench.Frames());
    }

    public void Dispose()
    {
        // The fight is static and would outlive the test, so the cards of the next one would still
        // ask it for their values.
        ZepMain.CardFight = null;
        m_bench.Dispose();
    }

    [Fact]
    public void Cards_look_the_same_from_textures_as_live()
    {
        CardStates.Show(m_stage, effects: false);
        m_bench.Frames(60);
        using var flat = Look();
        CardRttManager.Instance!.SetDisplayMode(CardRttManager.DisplayMode.None);
        m_bench.Frames(20);
        using var live = Look();

        // Adds up the differences of red, green and blue for each pixel and takes the average over
        // the picture. A pixel of 10, 20, 30 against one of 12, 20, 27 counts 2 + 0 + 3 = 5.
        double difference = flat.Pixels.Zip(live.Pixels).Average(p => Math.Abs(p.First.Red - p.Second.Red) + Math.Abs(p.First.Green - p.Second.Green) + Math.Abs(p.First.Blue - p.Second.Blue));
        Assert.InRange(difference, 0, 8); // of 765; a missing card costs more than that
        // Two empty pictures would differ by nothing and pass the check above, so the live one
        // must also have many colours.
        Assert.True(live.Pixels.Distinct().Count() > 1000);

        // Both pictures go through the same file, so the first has to be decoded before the second
        // is taken. The caller owns the bitmap and disposes it.
        static SKBitmap Look()
        {
            string file = Path.Combine(UserFolder.Path, "cards.png");
            Bench.Screenshot(file);
            return SKBitmap.Decode(file);
        }
    }

    [Fact]
    public void A_card_in_the_hand_follows_the_numbers_of_the_fight()
    {
        ZepMain.CardFight = new Fight();
        CardRttManager.Instance!.SetDisplayMode(CardRttManager.DisplayMode.None);
        var player = new Player { Points = 4 };
        var view = m_stage.Show(Printing(COMET), 0, 0, 1);
        // Taken before a player is known, so this is the cost without extras. The player's 4
        // points are enough for it, but not for one more.
        int printed = view.Ap;

        view.SetCardInstance(view.CardInstance!, player);
        view.RefreshHighlight();
        m_bench.Frames(20);
        Assert.True(view.Playable);
        Assert.Equal(1, view.HighlightAlpha);

        // It costs more than there is.
        player.ExtraCost = 1;
        // Takes the cost anew from the player, who now adds 1 to the printed one. The highlight is
        // refreshed after it, since it depends on whether the card can be paid, and needs some
        // frames to fade.
        view.RefreshActionPoints(player);
        view.RefreshHighlight();
        m_bench.Frames(20);
        Assert.Equal(printed + 1, view.Ap);
        Assert.Equal(s_worse, view.RttableDisplay!.ActionPoint!.Colour);
        Assert.False(view.Usable);
        Assert.Equal(0, view.HighlightAlpha);

        // Less than nothing is nothing, and a card that leaves can't be played.
        player.ExtraCost = -20;
        // The player answers with the printed cost minus 20. The view stops at 0 and compares with
        // the printed cost, so the number is shown as better.
        view.RefreshActionPoints(player);
        Assert.Equal(0, view.Ap);
        Assert.Equal(s_better, view.RttableDisplay.ActionPoint.Colour);
        // Playable and Usable part here: a marked card still counts as playable by the rules, but
        // the player can't use it any more.
        view.MarkForRemoval();
        Assert.True(view.Playable);
        Assert.False(view.Usable);

        // The damage of this card is 4 and opens its description. A boost of 2 makes 6 in green. A
        // boost of -9 would make -5, which stops at 0 and is shown in red.
        player.Boost = 2;
        view.RefreshDamageBoost(player);
        Assert.StartsWith("<color=#008c00ff>6", view.RttableDisplay.Description!.Value, StringComparison.Ordinal);
        player.Boost = -9;
        view.RefreshDamageBoost(player);
        Assert.StartsWith("<color=#d90000ff>0", view.RttableDisplay.Description.Value, StringComparison.Ordinal);
    }

    /// <summary>The history knows what the rival has paid for his trap.</summary>
    [Fact]
    public void The_card_for_any_trap_costs_nobody_knows_what()
    {
        ZepMain.CardFight = new Fight();
        CardRttManager.Instance!.SetDisplayMode(CardRttManager.DisplayMode.None);
        var view = m_stage.Show(Printing(TRAP), 0, 0, 1);
        Assert.Equal("?", view.RttableDisplay!.ActionPoint!.Text);
        // A player normally brings a cost with him, but for this card the question mark has to
        // stay.
        view.SetCardInstance(view.CardInstance!, new Player());
        Assert.Equal("?", view.RttableDisplay.ActionPoint.Text);
        // A cost given directly replaces the question mark, and it isn't coloured as worse.
        view.SetActionPoints(3, ZepMain.GetCardCharac(view.CardInstance!));
        Assert.Equal("3", view.RttableDisplay.ActionPoint.Text);
        Assert.NotEqual(s_worse, view.RttableDisplay.ActionPoint.Colour);
    }

    [Fact]
    public void The_card_of_a_summon_tells_how_it_stands_on_the_board()
    {
        ZepMain.CardFight = new Fight();
        CardRttManager.Instance!.SetDisplayMode(CardRttManager.DisplayMode.None);
        var card = new CardInstance(1, Printing(TOUCHE));
        var view = m_stage.Show(card.TradingCard, 0, 0, 1);
        // There is no player here. The numbers come from the summon, which has 2 movement points,
        // and the red colour shows that this is less than printed.
        view.SetCardInstance(card, null, new Summon(card));

        Assert.Equal(2, view.Mp);
        Assert.Equal(s_worse, view.RttableDisplay!.MovementPoint!.Colour);
        Assert.True(view.IsSilenced);
        Assert.Equal([SummonFamily.Grask], view.Families);
        // The summon shoots from 2 to 3. Each end of the range is compared with the printed one on
        // its own, so the 2 is red while the 3 has no colour.
        Assert.Equal("<color=#d90000ff>2</color>-3", CardViewHelper.ParseCardDescription("@range@", new CardInstance(2, Printing(3201)), null, new Summon(card)));
    }

    [Theory]
    [InlineData(CardRttManager.DisplayMode.None)]
    [InlineData(CardRttManager.DisplayMode.All)]
    public void A_card_can_be_read_without_its_picture(CardRttManager.DisplayMode mode)
    {
        LoggedErrors.Expect("'nobody'");
        CardRttManager.Instance!.SetDisplayMode(mode);
        var card = Printing(BOMB);
        // Changes the asset of the stage itself, and has to happen before Show so that the view
        // looks for a picture that isn't there.
        card.IllustrationPath.Asset = "nobody";
        var view = m_stage.Show(card, 0, 0, 1);
        m_bench.Frames(60);
        // Live, the illustration still has some sprite. From a texture, the missing picture must
        // not keep the face from being drawn.
        if (mode == CardRttManager.DisplayMode.None)
            Assert.NotNull(((Image)view.RttableDisplay!.Illustration!).Sprite);
        else
            Assert.NotNull(view.Rtt);
    }

    /// <summary>
    /// A mark lies between two @ signs, and an @ without a partner stays as it is. A mark that
    /// can't be resolved becomes nothing, which leaves the two spaces between a and b. For the dice
    /// mark, the part behind the equals sign is shown.
    /// </summary>
    [Theory]
    [InlineData("No mark", "No mark")]
    [InlineData("A lone @ stays", "A lone @ stays")]
    [InlineData("@damage@ now", "4 damage now")]
    [InlineData("a @nonsense@ b@", "a  b@")]
    [InlineData("@damage:7@!", "!")]
    [InlineData("@dice damage=1-6@", "1-6")]
    public void Marks_in_descriptions_become_numbers(string text, string expected)
        => Assert.Equal(expected, CardViewHelper.ParseCardDescription(text, new CardInstance(1, Printing(COMET)), null, null));

    [Fact]
    public void One_damage_is_singular_in_french()
    {
        // A second stage in French, from which the cards are taken. This form of
        // ParseCardDescription needs just the card data, so the printed values decide: 1 for the
        // singular, 4 for the plural.
        var french = new CardStage(() => m_bench.Frames(), "FR");
        Assert.StartsWith("1 dégât à", CardViewHelper.ParseCardDescription(french.Cards.First(c => c.CardDataAsset.Id.Value == BOO).CardDataAsset), StringComparison.Ordinal);
        Assert.StartsWith("4 dégâts à", CardViewHelper.ParseCardDescription(french.Cards.First(c => c.CardDataAsset.Id.Value == COMET).CardDataAsset), StringComparison.Ordinal);
    }

    [Fact]
    public void Waiting_cards_are_drawn_when_the_mode_changes()
    {
        var view = m_stage.Show(Printing(BOMB), 0, 0, 0.5f);
        m_bench.Frames(0);
        // The view was shown under the earlier mode. The change must not forget it: it still gets
        // its texture, and its front is fully visible.
        CardRttManager.Instance!.SetDisplayMode(CardRttManager.DisplayMode.All);
        m_bench.Frames(30);
        Assert.NotNull(view.Rtt);
        Assert.Equal(1, view.Front.Get<CanvasGroup>()!.Alpha);
    }

    [Fact]
    public void Destroyed_cards_give_their_textures_back()
    {
        var stays = m_stage.Show(Printing(BOMB), 0, 0, 0.5f);
        var goes = m_stage.Show(Printing(COMET), 0, 0, 0.5f);
        m_bench.Until(() => stays.Rtt != null && goes.Rtt != null);
        // Kept before the card is destroyed, to compare it with the texture of the next one.
        var texture = goes.Rtt;
        goes.SceneObject.Destroy();
        m_bench.Frames();
        var next = m_stage.Show(Printing(CAPLING), 0, 0, 0.5f);
        m_bench.Until(() => next.Rtt != null);
        // The same object, so the texture was given back and taken again instead of a new one
        // being made.
        Assert.Same(texture, next.Rtt);
    }

    [Fact]
    public void Faces_are_drawn_one_in_a_frame_and_share_their_textures()
    {
        // Three different printings without foil, so that three textures are in use at the same
        // time.
        var cards = m_stage.Cards.Where(c => !c.Data!.IsFoil).Take(3).ToList();
        var views = cards.ConvertAll(c => m_stage.Show(c, 0, 0, 0.5f));
        m_bench.Until(() => views.TrueForAll(v => v.Rtt != null));
        var textures = views.ConvertAll(v => v.Rtt);
        Assert.Equal(3, textures.Distinct().Count());

        // Who isn't seen gives his texture back, and the next one takes it.
        views[0].SceneObject.Active = false;
        // The texture is gone at once, without a frame in between.
        Assert.Null(views[0].Rtt);
        var next = m_stage.Show(Printing(BOMB), 0, 0, 0.5f);
        m_bench.Until(() => next.Rtt != null);
        Assert.Same(textures[0], next.Rtt);

        // Near the eye a texture would be blurred.
        next.Transform.LocalScale = new(3);
        // At three times the size the view goes back to its live face, whose texts can be read
        // again.
        m_bench.Frames(2);
        Assert.False(next.IsUsingRtt);
        Assert.Equal("Stage Bomb", next.RttableDisplay!.NameText!.Value);

        // Switching the mode takes the render images away from views that exist already, also
        // without a frame.
        CardRttManager.Instance!.SetDisplayMode(CardRttManager.DisplayMode.None);
        Assert.All(views, v => Assert.Null(v.RttRenderImage));
    }

    [Fact]
    public void Card_views_are_used_again()
    {
        LoggedErrors.Expect("not in busy list");
        var pool = new CardViewPool("pool");
        var first = pool.GetFreeItem(CardType.Spell, out bool reused);
        Assert.False(reused);
        pool.ReleaseItem(first);
        // Releasing twice is logged and does no harm: the view is handed out once more below.
        pool.ReleaseItem(first); // logs an error
        Assert.False(first.SceneObject.Active);
        Assert.Same(first, pool.GetFreeItem(CardType.Spell, out reused));
        Assert.True(reused);
        // The one view of the pool is busy again by now, so another has to be made.
        pool.GetFreeItem(CardType.Summon, out reused);
        Assert.False(reused);
        pool.ReleaseAllItem();
        Assert.Empty(pool.BusyPoolToList);
        pool.Destroy();
        m_bench.Frames();
        // The variable still holds the object. It is the engine's == that treats a destroyed one
        // as null, so Assert.Null wouldn't do here.
        Assert.True(first == null);
    }

    [Fact]
    public void The_reserve_is_spent_and_comes_back()
    {
        var card = ZepMain.PrefabFactory!.CardBonusPaPrefab.Copy(m_stage.Root);
        card.SetCardInstance(new CardInstance(-1, Printing(RESERVE)));
        m_bench.Frames();
        card.SetPaReserve(0, withFX: true);
        Assert.False(card.Playable);
        card.SetPaReserve(12, withFX: true);
        Assert.True(card.Playable);
        bool isBack = false;
        // The callback comes at the end of the coroutine. After 65 frames the picture is hidden,
        // and by the time of the callback it is back.
        card.Run(card.UsePaReserve(() => isBack = true));
        m_bench.Frames(65);
        Assert.False(card.Visual.SceneObject.Active);
        m_bench.Until(() => isBack);
        Assert.True(card.Visual.SceneObject.Active);
        // Nobody has taken the points away.
        var texts = new List<Text>();
        card.SceneObject.AllBelow(texts);
        Assert.Contains(texts, static t => t.Value == "+12");
    }

    [Fact]
    public void A_card_is_explained_unless_the_player_minds()
    {
        var view = m_stage.Show(Printing(CAPLING), 0, 0, 1);
        var column = ZepMain.TooltipFactory!.CardCapacityTooltip!.Copy(m_stage.Root);
        column.AttachToCard(view, HorizontalAlignement.AUTOMATIC, VerticalAlignement.TOP);
        Assert.Equal(["Last bow", "Draws"], Titles());
        bool isOpen = false;
        // Has to be attached before Open, or a quick opening could end unnoticed.
        column.OnOpenComplete += () => isOpen = true;
        column.Open(0.1f, 0.1f, 0.05f);
        m_bench.Until(() => isOpen, seconds: 0.5);

        // The preference counts when the column is attached, so the column has to be attached
        // again before its rows disappear.
        PlayerPreferences.CardTooltipsEnabled = false;
        column.AttachToCard(view, HorizontalAlignement.LEFT, VerticalAlignement.TOP);
        Assert.Empty(Titles());

        // Collects the rows anew at each call, so it tells what the column shows at that moment.
        // The first text below a row is its title.
        IEnumerable<string> Titles()
        {
            var rows = new List<CardCapacityUI>();
            column.SceneObject.AllBelow(rows);
            return rows.Select(r => r.SceneObject.Below<Text>()!.Value);
        }
    }

    [Fact]
    public void Hints_have_room_for_a_picture_on_every_side()
    {
        foreach (var side in Enum.GetValues<TooltipFactory.TooltipUISide>())
        {
            var hint = ZepMain.TooltipFactory!.GetIllustratedTooltip(side)!.Copy(m_stage.Root);
            var picture = new SceneObject("picture", rect: true);
            hint.SetInfo("A text", picture);
            m_bench.Frames();
            Assert.Equal("A text", hint.SceneObject.Below<Text>()!.Value);
            // The picture isn't placed directly under the hint but in a holder, hence two parents
            // up.
            Assert.Same(hint.Transform, picture.Transform.Parent!.Parent);
        }
        // The number 4 lies outside the sides tried above and gives null instead of an exception.
        Assert.True(ZepMain.TooltipFactory!.GetIllustratedTooltip((TooltipFactory.TooltipUISide)4) == null);
    }

    [Fact]
    public void Relics_have_frames_of_their_own()
    {
        var frame = CardView.GetCardFrontSprite(m_stage.Printings(RELIC)[0]);
        Assert.True(frame != null);
        // Compared with the plain front of spells that belong to no god.
        Assert.NotSame(ZepMain.DeckConfiguration!.GetSpellCardFront(God.None, foil: false)!.LoadImmediate(AssetBundleUtility.PrefabFactories), frame);
    }

    [Fact]
    public void A_card_vanishes_after_a_moment_and_comes_back()
    {
        var view = m_stage.Show(Printing(BOMB), 0, 0, 1);
        var effects = view.SceneObject.Add<CardsEffects>();
        effects.Init(view);
        var group = view.Get<CanvasGroup>()!;
        effects.CardDisappear = true;
        // The card waits before it fades: after 25 frames it is still fully visible, after 75 it
        // is gone.
        m_bench.Frames(25);
        Assert.Equal(1, group.Alpha);
        m_bench.Frames(50);
        Assert.Equal(0, group.Alpha);
        effects.Fade = false;
        m_bench.Frames(40);
        Assert.Equal(1, group.Alpha);
    }

    [Fact]
    public void Gods_card_backs_and_the_reserve_have_all_their_pictures()
    {
        var looks = ZepMain.DeckConfiguration!;
        // The name is passed as the message, so a failure tells which card back lacks a picture.
        Assert.All(looks.CardBacks, b => Assert.True(b.BackSprite != null && b.DeckTexture != null, b.Name));
        Assert.All(Enumerable.Range(0, 5), level => Assert.True(looks.GetBonusPaData(allied: true, level)!.Star != null));
        Assert.True(looks.GetBonusPaData(allied: false, 1)!.Mask != null);

        var opening = AssetBundleManager.LoadAssetBundle(AssetBundleUtility.GodsUiBundleName, true)!;
        // The assets below are loaded immediately, so their bundle has to be open first.
        m_bench.Until(() => opening.IsDone);
        var gods = AssetBundleManager.LoadAllAssetsImmediate<GodDataUI>(AssetBundleUtility.GodsUiBundleName)!;
        Assert.Equal(11, gods.Length);
        Assert.All(gods, static g => Assert.DoesNotContain(null, (EngineObject?[])[g.PreviewGod, g.DeckSelectionPreviewGod, g.DeckSelectionBorder, g.VictoryGod, g.DefeatGod,
            g.LevelUp, g.LevelUpGlow, g.CardMini, g.CardMinMobile, g.GodPreview, g.GodMedallion]));

        // A picture that is missing is told, too.
        var told = new List<Sprite?>();
        // The callback is called once for each god, with null when there is no picture. The empty
        // GodDataUI gives that null, and without its call the wait for two answers would never
        // end.
        GameSingleton.Instance.Run(gods[0].LoadGodMedallion(told.Add));
        GameSingleton.Instance.Run(new GodDataUI().LoadGodMedallion(told.Add));
        m_bench.Until(() => told.Count == 2);
        Assert.Single(told, static t => t == null);
    }

    /// <summary>
    /// Gives the first printing of a card, which is the stage's own object. Changes to it are seen
    /// by whoever uses the same stage.
    /// </summary>
    private TradingCardAsset Printing(uint id) => m_stage.Cards.First(c => c.CardDataAsset.Id.Value == id);

    private sealed class Fight : ICardFight
    {
        public DynamicCardValuesDictionary CardValues { get; } = new();
        public bool IsTutorial => false;
        public IFightLooks Looks { get; } = new MatchPrefabsFactory();
    }

    /// <summary>
    /// A player whose points, extra cost and boost are set by the test. The remaining answers
    /// always allow the card, so just the action points decide whether it can be played.
    /// </summary>
    private sealed class Player : ICardPlayer
    {
        public int Points { get; init; }
        public int ExtraCost { get; set; }
        public int Boost { get; set; }

        /// <summary>
        /// May become negative, for instance with an extra cost of -20. Stopping at 0 is left to
        /// the view.
        /// </summary>
        public int GetActionPointCostFor(ICardInstance card) => card.TradingCard.CardData!.CostAP + ExtraCost;
        public bool HasAtLeastActionPoint(int value, ICardInstance? cardInstance) => Points >= value;
        public bool CanPaySecondaryCostfor(ICardInstance card) => true;
        public bool HasRestrictionsFor(ICardInstance card) => false;
        public int GetDamageBoostFor(ICardInstance card) => Boost;
    }

    /// <summary>
    /// The values are fixed and don't depend on the card, so a difference from the printed ones
    /// shows that the view asked the summon.
    /// </summary>
    private sealed class Summon(CardInstance card) : ISummonOnBoard
    {
        public CardInstance CardInstance => card;
        public int MovementPoints => 2;
        public bool IsSilenced => true;
        public IReadOnlyList<SummonFamily> Families => [SummonFamily.Grask];
        public int Resistance => 0;
        public (int Min, int Max)? ShootingRange => (2, 3);
    }
}
