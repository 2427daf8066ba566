/*
 * Walks through shop, booster, collection, deck and customisation pages and looks on each for
 * texts that don't follow a change of language. The single test opens the pages in a fixed order,
 * since most are reached by a button of the one before. On each, CheckTexts switches to Russian,
 * gathers the texts that still hold Latin words, and switches back to English.
 */
using System.Text.RegularExpressions;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Collections;
using Corvane.ZEP.Customisations;
using Corvane.ZEP.Matchmaking;
using Corvane.ZEP.Menus;
using Corvane.ZEP.Screens.Widgets;
using Corvane.ZEP.Shops;
using Game.Tests.Shops;

namespace Game.Tests.Collections;

/// <summary>The options open over these pages, too, so that the language may change under them.</summary>
public sealed partial class OpenPagesTests : IDisposable
{
    private readonly ShopGame m_shop = new(new() { BoosterUUID = { 1, 2 }, Zubels = 900 });

    private GameBench Game => m_shop.Game;

    public void Dispose() => m_shop.Dispose();

    [Fact]
    public void Nothing_stays_in_the_language_of_before()
    {
        Press("shopButton");
        Game.See<BoosterUI>(UIMenu.Shop_ShopBoosterPurchaseUI);
        CheckTexts("packets");
        foreach (string tab in new[] { "packsButton", "customisationsButton", "zubelsButton" })
        {
            Press(tab);
            Game.See<ShopArticleListUI>(UIMenu.Shop_ShopArticlesListUI);
            CheckTexts(tab);
        }
        m_shop.Bench.Key(Key.Escape);
        Game.See<MainMenuUI>(UIMenu.MainMenuUI);
        Press("boosterButton");
        Game.See<OpenBoosterUI>(UIMenu.Shop_ShopOpenBoostersUI);
        CheckTexts("opening");
        m_shop.Bench.Key(Key.Escape);
        Game.See<MainMenuUI>(UIMenu.MainMenuUI);

        Press("collectionButton");
        Game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        CheckTexts("collection");
        Game.Click(Game.See<CollectionMenuUI>(UIMenu.CollectionMenuUI).GetDeckButtonTransform());
        var decks = Game.See<MatchmakingUI>(UIMenu.MatchmakingUI);
        CheckTexts("decks");
        Game.Click(decks, "custoButton");
        var custo = Game.See<CustoUI>(UIMenu.CustoUI);
        CheckTexts("looks");
        Game.Click(custo, "dialogToggle");
        m_shop.Bench.Frames(60);
        CheckTexts("lines");
        m_shop.Bench.Key(Key.Escape);
        Game.Click(Game.See<MatchmakingUI>(UIMenu.MatchmakingUI), "createButton");
        var page = Game.See<CardCollectionUI_Mobile>(UIMenu.CardCollectionUI);
        // The first card of the current page is taken below, so the list must have its page size
        // before.
        Game.Until(() => page.CardList.CardPerPage > 0);
        Game.Click(page.CardList.CurrentPage[0].CardDummy);
        CheckTexts("a deck");
    }

    [GeneratedRegex("[A-Za-z]{3,}")]
    private static partial Regex LatinWord { get; }

    private void Press(string button) => Game.Click(Scene.All<RectTransform>().First(b => b.Name == button));

    private void CheckTexts(string page)
    {
        Change("RU");
        var hints = Scene.All<UITooltip>().ToList();
        // Hints are put on display so that their texts are looked at with the others; they are
        // hidden again after the check.
        hints.ForEach(static h => h.Display(true));
        // The model of all cards still wears the last one that was drawn.
        var drawn = new List<Text>();
        CardRttManager.Instance!.SceneObject.AllBelow(drawn, inactive: true);
        // Russian is written in Cyrillic, so three Latin letters in a row betray a text left over.
        // Tags go first, because their names are Latin as well.
        var left = Scene.All<Text>().Except(drawn).Select(static t => t.Value)
            .Where(static t => LatinWord.IsMatch(Regex.Replace(t, "<.*?>", "")) && !t.StartsWith("Pip", StringComparison.Ordinal));
        string texts = string.Join(" | ", left.Distinct());
        Assert.True(texts.Length == 0, $"{page}: {texts}");
        hints.ForEach(static h => h.Display(false));
        // The next page has to be opened in English, or the switch to Russian would change nothing
        // there and prove nothing.
        Change("EN");
    }

    private void Change(string language)
    {
        GameSingleton.Instance.ChangeLanguage(language);
        // The new code alone isn't enough: the texts on the page get another 40 frames to follow.
        Game.Until(() => GameSingleton.Instance.Language!.Code == language);
        m_shop.Bench.Frames(40);
    }
}
