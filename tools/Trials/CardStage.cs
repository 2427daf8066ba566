using System.Collections;
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Network;
using Corvane.ZEP.Startup;
using Engine;

namespace Trials;

/// <summary>All cards of the built content and what shows them, without the rest of the game. For tools, tests and measurements.</summary>
internal sealed class CardStage
{
    private const int PICTURE_ARCHIVES = 10;

    private readonly GameSingleton m_game;

    /// <param name="frame">Runs a frame; there are many while the cards are loaded.</param>
    /// <param name="language">Its code.</param>
    /// <param name="textures">Cards are drawn from textures, as in the game; else they are drawn live.</param>
    public CardStage(Action frame, string language = "EN", bool textures = true)
    {
        ClientStage.Current = new GameStage();
        m_game = new SceneObject("Game").Add<GameSingleton>();
        if (textures)
            m_game.SceneObject.Add<CardRttManager>();
        var camera = new SceneObject("CameraUI").Add<Camera>();
        camera.Transform.Position = new(0, 0, -100);
        camera.ClearColour = new Colour32(0x1B, 0x1A, 0x33);
        var canvas = new SceneObject("Canvas", rect: true).Add<Canvas>();
        canvas.Kind = CanvasKind.Screen;
        Root = canvas.Transform;
        m_game.ChangeLanguage(language);
        var loading = m_game.Run(Load(language));
        while (loading.Running)
            frame();
        if (ZepMain.PrefabFactory == null)
            throw new InvalidOperationException("The cards can't be loaded; the log says why.");
    }

    /// <summary>Where cards can be placed, in units of the screen.</summary>
    public Transform Root { get; }

    /// <summary>Every printing that can be seen in a collection, in the order of the numbers.</summary>
    public IReadOnlyList<TradingCardAsset> Cards => [.. m_game.TradingCardDictionary.Where(c => c.CardDataAsset.IsSpellOrSummonOrAoe).OrderBy(c => c.CardDataAsset.Id.Value).ThenBy(c => c.Id.Value)];

    /// <summary>All printings of a card, by its own number or that of one of them; also of relics.</summary>
    public IReadOnlyList<TradingCardAsset> Printings(uint id) => [.. m_game.TradingCardDictionary.Where(c => c.Id.Value == id || c.CardDataAsset.Id.Value == id)];

    public CardView Show(TradingCardAsset card, float x, float y, float scale)
    {
        var view = ZepMain.PrefabFactory!.GetCardPrefab(card.CardType == CardType.Ovrin ? CardType.Spell : card.CardType).Copy(Root);
        view.Transform.LocalPosition = new(x, y, 0);
        view.Transform.LocalScale = new(scale);
        view.SetCardInstance(new CardInstance((int)card.Id.Value, card));
        return view;
    }

    private IEnumerator Load(string language)
    {
        yield return AssetBundleManager.Initialize();
        var archives = Enumerable.Range(0, PICTURE_ARCHIVES).Select(i => $"cards/{i}")
            .Concat([AssetBundleUtility.BinBundleName, AssetBundleUtility.CardDataBundle, AssetBundleUtility.PrefabFactories]);
        foreach (string archive in archives)
            yield return AssetBundleManager.LoadAssetBundle(archive, true);
        yield return m_game.LoadMainLanguage(language);
        yield return m_game.TradingCardDictionary.InitializeCardAsync(AssetBundleUtility.CardDataBundle);
        yield return m_game.EvolutiveCardDictionary.InitializeAsync(AssetBundleUtility.CardDataBundle);
        ZepMain.DeckConfiguration = AssetBundleManager.LoadAssetImmediate<DeckConfiguration>(AssetBundleUtility.PrefabFactories, "Deck Config");
        ZepMain.TooltipFactory = AssetBundleManager.LoadAssetImmediate<TooltipFactory>(AssetBundleUtility.PrefabFactories, "TooltipFactory");
        ZepMain.PrefabFactory = AssetBundleManager.LoadAssetImmediate<PrefabFactory>(AssetBundleUtility.PrefabFactories, "PrefabFactory");
    }
}
