/*
 * Builds the board of one fight from its start event and a synchronized state, with no menus
 * around it. The constructor makes the stage, Load must run to its end once, then Show builds a
 * board and Clear takes it away. These steps meet in the static ZepMain: Load puts the card
 * lookup, the prefab factory and the deck configuration there, Show adds the fight, and the Place
 * methods read all of it back, so there is one board at a time. Load and Show are routines and do
 * nothing until something runs them, for which Host can serve.
 */
using System.Collections;
using System.Reflection;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Startup;
using Engine;

namespace Trials;

/// <summary>The board of a fight without the rest of the game. For tools and measurements.</summary>
internal sealed class BoardStage
{
    private readonly GameSingleton m_game;

    public BoardStage()
    {
        ClientStage.Current = new GameStage();
        m_game = new SceneObject("Game").Add<GameSingleton>();
        var camera = new SceneObject("CameraBoard").Add<Camera>();
        camera.Transform.Position = new(0, 0, -100);
        // Reflection also reaches a setter that isn't public. The name is taken by nameof, so
        // renaming the property is noticed when this is built, while a property without any setter
        // would throw here.
        typeof(GameSingleton).GetProperty(nameof(GameSingleton.CameraBoard), BindingFlags.Instance | BindingFlags.Public)!.SetValue(m_game, camera);
    }

    /// <summary>Runs routines of the stage.</summary>
    public Component Host => m_game;

    /// <summary>All that fights share; once.</summary>
    public IEnumerator Load()
    {
        // The bundle manager comes first, then the archives, then what is read out of them. Each
        // yield waits for its step, so the dictionary and the factories below find their archives
        // loaded.
        yield return AssetBundleManager.Initialize();
        foreach (string archive in new[] { AssetBundleUtility.BinBundleName, AssetBundleUtility.CardDataBundle, AssetBundleUtility.PrefabFactories, AssetBundleUtility.MatchPrefabFactories })
            yield return AssetBundleManager.LoadAssetBundle(archive, true);
        yield return m_game.TradingCardDictionary.InitializeCardAsync(AssetBundleUtility.CardDataBundle);
        // Set only after the dictionary is filled, and before the loop below, which already looks
        // up the two reserves by it. A reserve that isn't found would throw there.
        ZepMain.FindTradingCard = m_game.GetCardOfFight;
        // The game holds all pictures of cards; a fight begins with those of the reserves.
        foreach (uint reserve in new[] { FrontGameUI.PA_TRADING_CARD, FrontGameUI.SEED_TRADING_CARD })
            yield return AssetBundleManager.LoadAssetBundle(AssetBundleUtility.GetTradingCardAssetsBundleName(ZepMain.FindTradingCard(reserve)!.Name));
        // These two are read at once, without a yield, from an archive that the first loop has
        // loaded.
        ZepMain.PrefabFactory = AssetBundleManager.LoadAssetImmediate<PrefabFactory>(AssetBundleUtility.PrefabFactories, "PrefabFactory");
        ZepMain.DeckConfiguration = AssetBundleManager.LoadAssetImmediate<DeckConfiguration>(AssetBundleUtility.PrefabFactories, "Deck Config");
    }

    /// <summary>Builds the board of a fight as it stands; with the intro, if it is wished.</summary>
    public static IEnumerator Show(GameStartedEvent start, ReconnectionStateInfoEvent state, bool intro)
    {
        // The start is read as for a player who comes back, since the state that follows may be
        // from the middle of a fight.
        var info = start.ToFightInfo(isReco: true, isSpectator: false, ZepMain.DeckConfiguration);
        // The session goes into ZepMain before anything is built, because the Place methods take
        // the prefabs and the configuration of the fight from there.
        var fight = ZepMain.Fight = new FightSession(info);
        fight.Receive(state);
        fight.MatchPrefabsFactory = Find<MatchPrefabsFactory>("MatchPrefabsFactory");
        fight.OvrinDictionary = Find<OvrinDictionary>("OvrinDictionary");
        fight.BoardCellEffectDictionary = Find<BoardCellEffectDictionary>("BoardCellEffectDictionary");
        fight.FightObjectScriptDictionary = Find<FightObjectScriptDictionary>("FightObjectScriptDictionary");
        var parameters = new PlaygroundView.LoadParameters
        {
            AllyGod = info.Allied.God, AllyEnvironment = info.Environment.AllyBoardName, PlayerCustomisation = info.Allied.Customisations,
            OpponentGod = info.Opponent.God, OpponentEnvironment = info.Environment.OpponentBoardName,
            OpponentCustomisation = info.Opponent.Customisations, Background = info.Environment.BackgroundName,
        };
        // Whatever the parameters name is loaded before the playground is initialized with the
        // same parameters.
        yield return parameters.Load();
        // The second number is how many rows this fight has fewer than the largest board, so 0 for
        // a full one. It must be set up before cells and figures get their positions.
        IsoWorld.Setup(!info.PlayerIsFirst, BoardHelper.MAX_ROWS - info.FightConfig.Rows);
        var playground = fight.MatchPrefabsFactory!.PlaygroundView!.Copy();
        playground.Initialize(parameters);
        playground.Board.InitializeSpawnArea(FightSide.Allied, info.Allied.SpawnAreaSize);
        playground.Board.InitializeSpawnArea(FightSide.Opponent, info.Opponent.SpawnAreaSize);
        playground.Board.InitCellPositions();
        foreach (var side in new[] { FightSide.Allied, FightSide.Opponent })
        {
            // Piles need only a number of cards, not which ones they are.
            playground.Board.GetPile(side, PileType.Deck).Fill(info.GetFighter(side).DeckCardCount);
            playground.Board.GetPile(side, PileType.Graveyard).Fill(info.GetFighter(side).GraveyardCardCount);
        }
        yield return null;
        if (intro)
            yield return playground.PlayIntroAnimation();
        else
            playground.SkipIntroAnimation();
        // Relics in blocked rows are left out. BoardText.OfModel leaves out the same ones, so a
        // change here needs the same change there.
        foreach (var relic in fight.Board.GetOvrins().Where(o => !fight.Board.BlockedRows.Contains(o.Coords.y)))
            Place(playground.Board, relic);
        // Side by side, as a fight is built again for who comes back to it.
        List<Routine> placing =
        [
            .. fight.Board.GetAOELocations().Select(cell => playground.Run(Place(playground.Board, fight.Board.GetAoeAt(cell.Coords).Value))),
            .. fight.Board.GetSummonLocations().Select(cell => playground.Run(Place(playground.Board, fight.Board.GetSummoningAt(cell.Coords).Value))),
        ];
        // All of them are running by now, so waiting for one after the other takes as long as the
        // slowest, not as long as all together.
        foreach (var routine in placing)
            yield return routine;
    }

    /// <summary>Takes the board away while its archives can still be given back.</summary>
    public static void Clear()
    {
        // Without a playground only the fight's data is cleared. The playground is fetched first,
        // as it is reached through ZepMain, too.
        var playground = ZepMain.Playground;
        if (playground != null)
            playground.SceneObject.DestroyNow();
        ZepMain.ClearFightInfo();
    }

    private static T? Find<T>(string name) where T : EngineObject => AssetBundleManager.LoadAssetImmediate<T>(AssetBundleUtility.MatchPrefabFactories, name);

    /// <summary>
    /// Initialize starts the relic with the base life of the configuration. What the state says of
    /// life, revelation and destruction is written after it, or a damaged relic would look fresh.
    /// </summary>
    private static void Place(Board board, OvrinSynchronizedState relic)
    {
        var view = ZepMain.MatchPrefabsFactory!.OvrinPrefab.Copy();
        view.LocalIsoPosition = new(relic.Coords.x, relic.Coords.y, 0);
        view.Initialize(relic.Id, relic.Type, relic.IsMine, ZepMain.FightInfo!.FightConfig.OvrinBaseLife, damageBoost: 0);
        board.AddOvrin(view);
        view.Revealed = relic.Revealed;
        view.Life = relic.Life;
        view.IsDead = relic.IsDestroyed;
        if (relic.IsDestroyed)
            view.InstantiateDestroyedFx();
    }

    /// <summary>
    /// The model definition of the card is loaded before the view is made from it. The area begins
    /// to idle once the board knows it.
    /// </summary>
    private static IEnumerator Place(Board board, AoeSynchronizedState area)
    {
        var card = new CardInstance(area.CardInstanceId, ZepMain.FindTradingCard(area.TradingCardId)!);
        yield return card.TradingCard.CardDataAsset.LoadModelDefinition();
        var view = GameSingleton.CreateAoe(new(area.Coords.x, area.Coords.y, 0), AoePrefabType.Clip);
        view.Initialize(area.Id, area.IsMine, card);
        board.AddAoe(view);
        view.StartIdle();
    }

    /// <summary>
    /// Works as for areas, but the values of the state replace those of the card after Initialize,
    /// and the summon is faded in only when its view is ready.
    /// </summary>
    private static IEnumerator Place(Board board, SummonSynchronizedState summon)
    {
        var card = new CardInstance(summon.CardInstanceId, ZepMain.FindTradingCard(summon.TradingCardId)!);
        yield return card.TradingCard.CardDataAsset.LoadModelDefinition();
        var view = GameSingleton.CreateSummon(new(summon.Coords.x, summon.Coords.y, 0));
        view.Initialize(summon.Id, summon.IsMine, card);
        board.AddSummon(view);
        (view.Life, view.Attack, view.Armor, view.HasRange) = (summon.Life, summon.Attack, summon.Armor, summon.Range != null);
        // A failure ends the wait as well; else one summon that can't be loaded would keep Show
        // waiting forever.
        while (!view.IsInitialized && !view.InitializationHasFailed)
            yield return null;
        view.FadeIn();
        view.StartIdle();
    }
}
