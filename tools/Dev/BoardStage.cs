/*
 * Sets up just enough of the game to show the board of a fight. The constructor makes the game
 * object, which also hosts the routines, and its camera. Load then fetches the archives and sets
 * the card lookup and deck configuration on ZepMain; Show needs both, so it must come after. Show
 * makes a FightSession out of the start and the state, builds the playground, and puts relics,
 * areas and figures into its cells. Load and Show are routines and do their work only as they are
 * run, step by step.
 */
using System.Collections;
using System.Reflection;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.GamesPublicProtocol;
using Corvane.ZEP.Network;
using Corvane.ZEP.Startup;
using Engine;

namespace Corvane.ZEP.Dev;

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
        // Set by reflection: the compiler checks the name, but whether the property can be written
        // shows only at run time.
        typeof(GameSingleton).GetProperty(nameof(GameSingleton.CameraBoard), BindingFlags.Instance | BindingFlags.Public)!.SetValue(m_game, camera);
    }

    /// <summary>Runs routines of the stage.</summary>
    public Component Host => m_game;

    /// <summary>All that fights share; once.</summary>
    public IEnumerator Load()
    {
        yield return AssetBundleManager.Initialize();
        // One after the other, and before the lines below, which read cards and configuration out
        // of these archives.
        foreach (string archive in new[] { AssetBundleUtility.BinBundleName, AssetBundleUtility.CardDataBundle, AssetBundleUtility.PrefabFactories, AssetBundleUtility.MatchPrefabFactories })
            yield return AssetBundleManager.LoadAssetBundle(archive, true);
        yield return m_game.TradingCardDictionary.InitializeCardAsync(AssetBundleUtility.CardDataBundle);
        // Show finds the names of the figures through this.
        ZepMain.FindTradingCard = m_game.GetTradingCard;
        ZepMain.DeckConfiguration = AssetBundleManager.LoadAssetImmediate<DeckConfiguration>(AssetBundleUtility.PrefabFactories, "Deck Config");
    }

    /// <summary>Builds the board of a fight as it stands; with the intro, if it is wished.</summary>
    public static IEnumerator Show(GameStartedEvent start, ReconnectionStateInfoEvent state, bool intro)
    {
        // Treated as a return to a running fight, since the state arrives whole and not as a row
        // of events.
        var info = start.ToFightInfo(isReco: true, isSpectator: false, ZepMain.DeckConfiguration);
        var fight = ZepMain.Fight = new FightSession(info);
        // Gives the fight its board, which the loops further down read.
        fight.Receive(state);
        fight.MatchPrefabsFactory = Find<MatchPrefabsFactory>("MatchPrefabsFactory");
        fight.BoardCellEffectDictionary = Find<BoardCellEffectDictionary>("BoardCellEffectDictionary");
        var parameters = new PlaygroundView.LoadParameters
        {
            AllyGod = info.Allied.God, AllyEnvironment = info.Environment.AllyBoardName, PlayerCustomisation = info.Allied.Customisations,
            OpponentGod = info.Opponent.God, OpponentEnvironment = info.Environment.OpponentBoardName,
            OpponentCustomisation = info.Opponent.Customisations, Background = info.Environment.BackgroundName,
        };
        yield return parameters.Load();
        // The second value is how many rows the fight lacks: 0 with MAX_ROWS rows, 2 with two
        // fewer.
        IsoWorld.Setup(!info.PlayerIsFirst, BoardHelper.MAX_ROWS - info.FightConfig.Rows);
        // Works on a copy, so the prefab in the factory stays as it was loaded.
        var playground = fight.MatchPrefabsFactory!.PlaygroundView!.Copy();
        playground.Initialize(parameters);
        playground.Board.InitializeSpawnArea(FightSide.Allied, info.Allied.SpawnAreaSize);
        playground.Board.InitializeSpawnArea(FightSide.Opponent, info.Opponent.SpawnAreaSize);
        playground.Board.InitCellPositions();
        foreach (var side in new[] { FightSide.Allied, FightSide.Opponent })
        {
            // Piles show only how many cards they hold, so the counts are enough.
            playground.Board.GetPile(side, PileType.Deck).Fill(info.GetFighter(side).DeckCardCount);
            playground.Board.GetPile(side, PileType.Graveyard).Fill(info.GetFighter(side).GraveyardCardCount);
        }
        yield return null;
        // The routine waits for the intro to end, so relics, areas and figures are placed only
        // after it. A picture taken during the intro lacks them.
        if (intro)
            yield return playground.PlayIntroAnimation();
        else
            playground.SkipIntroAnimation();
        foreach (var relic in fight.Board.GetOvrins())
            Place(playground.Board, relic, RelicOf(playground.Board, relic), 0.74f);
        foreach (var cell in fight.Board.GetAOELocations())
        {
            var area = fight.Board.GetAoeAt(cell.Coords).Value;
            // Areas have both archive and clip by their type, the clip in lower case.
            yield return PlaceClip(playground.Board, area, AssetBundleUtility.GetAoeBundleName(area.Type), area.Type.ToString().ToLowerInvariant(), 1);
        }
        foreach (var cell in fight.Board.GetSummonLocations())
        {
            var summon = fight.Board.GetSummoningAt(cell.Coords).Value;
            // The state knows only the id of the card; archive and clip go by the name in the
            // card's data, so the card must be in the dictionary.
            string name = ZepMain.FindTradingCard(summon.TradingCardId)!.CardDataAsset.Name;
            yield return PlaceClip(playground.Board, summon, AssetBundleUtility.GetSummonBundleName(name), name, 0.6f);
        }
    }

    private static T? Find<T>(string name) where T : EngineObject => AssetBundleManager.LoadAssetImmediate<T>(AssetBundleUtility.MatchPrefabFactories, name);

    // What follows stands in for the figures.

    private static Sprite? RelicOf(Board board, OvrinSynchronizedState relic)
    {
        // The look comes from the environment of the relic's owner.
        var look = relic.IsMine ? board.GetAllyEnvironmentDefinition : board.GetOpponentEnvironmentDefinition;
        // A fallen relic looks the same on both sides. One that stands is asked for as revealed if
        // it is one's own or has been shown; a hidden one of the rival is asked for with false.
        return relic.IsDestroyed ? Content.Shared<Sprite>("relic-fallen") : look!.GetOvrin(relic.Type, relic.IsMine || relic.Revealed);
    }

    private static void Place(Board board, FightObjectSynchronizedState state, Sprite? sprite, float scale)
    {
        var shown = Stand(board, state, scale).Add<SpriteRenderer>();
        (shown.Sprite, shown.Order) = (sprite, 10);
    }

    /// <summary>
    /// Loads the archive first, as the clip is fetched from it at once. Without such a clip the
    /// cell stays empty and the routine goes on with the next.
    /// </summary>
    private static IEnumerator PlaceClip(Board board, FightObjectSynchronizedState state, string archive, string name, float scale)
    {
        yield return AssetBundleManager.LoadAssetBundle(archive, true);
        var asset = AssetBundleManager.LoadAssetImmediate<VectorClipAsset>(archive, name);
        if (asset == null)
            yield break;
        var clip = Stand(board, state, scale).Add<VectorClip>();
        // Areas get a lower order than the relics and figures, which share 10.
        clip.Order = state is AoeSynchronizedState ? 8 : 10;
        // One's own play "idle5" and the rival's "idle1"; a clip that lacks it, for which Find
        // gives a negative number, plays "idle".
        int idle = asset.Find(state.IsMine ? "idle5" : "idle1");
        clip.Initialise(asset, idle >= 0 ? idle : asset.Find("idle"));
        clip.Play();
    }

    /// <summary>
    /// Shared by relics and clips: an object named by its id, hung into the cell of its
    /// coordinates, which must exist on the board. A rival's figure at 0.6 gets -0.6 across and 0.6
    /// in height.
    /// </summary>
    private static SceneObject Stand(Board board, FightObjectSynchronizedState state, float scale)
    {
        var stand = new SceneObject($"{state.Id}");
        stand.Transform.SetParent(board.GetBoardCell(state.Coords)!.Transform, keepWorld: false);
        // The rival's figures look the other way.
        stand.Transform.LocalScale = new(state.IsMine ? scale : -scale, scale, scale);
        return stand;
    }
}
