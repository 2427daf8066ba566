/*
 * Takes a fight from the versus screen to a filled board in two states. PrepareFightState runs
 * LoadAssets beside ShowLoadingUI, and only then lets LoadFight build the scene out of what
 * LoadAssets left in m_place, m_tooltips and ZepMain.Fight. Afterwards it sets IsLoaded and either
 * reports Loading to the server or goes over to the state that rebuilds a running fight. Terminate
 * closes the loading screen and opens the UI around the board. PreparePlaygroundFightState fills
 * the piles before the intro plays.
 */
using Corvane.ZEP.Bars;
using Corvane.ZEP.Core.Archives;
using Corvane.ZEP.Fights.Boards;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Flights;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Fights.Scripts;
using Corvane.ZEP.Screens;
using Corvane.ZEP.Sounds;
using static Corvane.ZEP.Games.GamesInitPublicProtocol.PlayerReadyCmd.Types;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>Loads all that a fight needs and tells the server when it is there.</summary>
public partial class PrepareFightState : FightStateBehaviour
{
    // So long both players are seen before the loading begins.
    private const float VERSUS_SECONDS = 0.5f;

    // How much of the bar the assets fill, and in how many steps.
    private const float ASSETS_SHARE = 0.6f;
    /// <summary>
    /// One step for the bundle, seven for the calls of Load, one for the place and one for the
    /// sounds: 1 + 7 + 1 + 1 = 10. A further asset in LoadAssets must raise this number, or the bar
    /// runs past its share.
    /// </summary>
    private const int ASSETS_STEPS = 10;

    private FrontGameUI? m_frontGameUI;
    private FightLoadingUI? m_loadingUI;
    /// <summary>
    /// Held only from LoadAssets until the board's Initialize has taken it over. If the state ends
    /// in between, Terminate gives it back; after the handover it must be null, or the board would
    /// lose what it uses.
    /// </summary>
    private PlaygroundView.LoadParameters? m_place;
    private SceneObject? m_tooltips;
    private Routine m_assets;
    private int m_assetsDone;

    /// <summary>
    /// FightFrame.WhenLoaded polls this before it deals with hands or relics. It turns true even
    /// when the fight is ending, so that nobody waits for it in vain.
    /// </summary>
    public bool IsLoaded { get; private set; }

    public override IEnumerator Enter() => OrLeave(Prepare());

    protected override IEnumerator Terminate(bool transition, FightStateBehaviour? nextState)
    {
        UICreator.Instance.UnloadUI(UIMenu.UniverseBackgroundUI); // the board stands there now
        m_place?.GiveBack();
        m_place = null;
        // The field is emptied before the closing begins, so a late Progress no longer touches a
        // screen that is going away.
        var loading = m_loadingUI?.AnimatedMenu;
        m_loadingUI = null;
        yield return CloseUI(loading, transition);
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
        {
            topUI.GameMenuInteractable = true;
            topUI.GameMenu.SetState(ZepMain.FightInfo!.FightConfig.IsTuto ? GameMenuUI.State.TutoFight : GameMenuUI.State.Fight);
        }
        MemoryManager.InMatch = true;
        if (m_frontGameUI != null)
            m_frontGameUI.Open();
    }

    private IEnumerator Prepare()
    {
        var topUI = UICreator.Instance.TopUI;
        if (topUI != null)
            topUI.GameMenuInteractable = false;
        Texture.AreSpared = true; // what is seen from now on needn't be as sharp in menus
        // That takes a while, in which the player meets his rival.
        m_assets = Run(Routine.Safe(LoadAssets()));
        yield return ShowLoadingUI(ZepMain.FightInfo!);
        while (m_assets.Running)
        {
            // With 5 of 10 steps done the bar stands at 0.6 * 5 / 10 = 0.3; LoadFight goes on from
            // 0.7.
            Progress(ASSETS_SHARE * m_assetsDone / ASSETS_STEPS);
            yield return null;
        }
        if (!Machine.IsEnding)
            yield return LoadFight();
        while (m_loadingUI is { HasFinishedLoading: false } && !Machine.IsEnding)
            yield return null;
        IsLoaded = true;
        // It may have ended meanwhile.
        if (Machine.IsEnding || ZepMain.Fight!.EndFight != null)
            yield break;
        // A player who comes back reports Loading later, from the state that rebuilds the fight,
        // and only if the server's message still says StartingState.
        if (ZepMain.FightInfo!.IsReco)
            Machine.GotoOnce<PrepareToLoadRunningGameFightState>();
        else
            TellReady(PhaseDone.Loading);
    }

    /// <summary>Whoever has just found an opponent looks at it already.</summary>
    private IEnumerator ShowLoadingUI(FightInfo info)
    {
        yield return CreateLoadingUI(made => m_loadingUI = made);
        if (m_loadingUI is not { } ui)
            yield break;
        if (!ui.AnimatedMenu.IsOpen)
        {
            ui.WaitHudVisible = false;
            yield return ui.SetWaitInfo(ZepMain.PlayerProfile!, info.Allied.God, info.FightConfig.GameType);
            ui.Open();
        }
        // SetVersusInfo moves the animator away from the state that HasFinishedOpening looks for,
        // so the opening has to be over first.
        while (!ui.HasFinishedOpening && !Machine.IsEnding)
            yield return null;
        if (Machine.IsEnding)
            yield break;
        ui.LoadingProgress = 0;
        yield return ui.SetVersusInfo(info);
        while (!ui.HasFinishedVersus && !Machine.IsEnding)
            yield return null;
        if (!Machine.IsEnding)
            yield return Waitable.Seconds(VERSUS_SECONDS);
    }

    /// <summary>What is seen while the fight loads; null when it can't be had.</summary>
    protected virtual IEnumerator CreateLoadingUI(Action<FightLoadingUI?> made)
    {
        yield return UICreator.Instance.CreateUIAsync<WaitOpponentVersusUI>(UIMenu.WaitOpponentVersusUI, CanvasLevel.Standard, gameObjectActive: false);
        var ui = UICreator.Instance.GetUI<WaitOpponentVersusUI>(UIMenu.WaitOpponentVersusUI);
        // The engine may overload ==, while the pattern in ShowLoadingUI and the comparison of
        // interfaces in Progress see only the bare reference. A screen that equals null is
        // therefore turned into a real null.
        made(ui == null ? null : ui);
    }

    private void Progress(float done)
    {
        if (m_loadingUI != null)
            m_loadingUI.LoadingProgress = done;
    }

    /// <summary>All that can be had without showing anything.</summary>
    private IEnumerator LoadAssets()
    {
        var fight = ZepMain.Fight!;
        yield return AssetBundleManager.LoadAssetBundle(AssetBundleUtility.MatchPrefabFactories);
        m_assetsDone++;
        yield return Load<SceneObject>("MatchTooltipFactory", found => m_tooltips = found);
        yield return Load<MatchPrefabsFactory>("MatchPrefabsFactory", found => fight.MatchPrefabsFactory = found);
        yield return Load<OvrinDictionary>("OvrinDictionary", found => fight.OvrinDictionary = found);
        yield return Load<CardScriptDictionary>("CardScriptDictionary", found => fight.CardScriptDictionary = found);
        yield return Load<FightObjectScriptDictionary>("FightObjectScriptDictionary", found => fight.FightObjectScriptDictionary = found);
        yield return Load<BoardCellEffectDictionary>("BoardCellEffectDictionary", found => fight.BoardCellEffectDictionary = found);
        yield return Load<CardAnimationMovementDictionnary>("MovementsConfig", found => fight.CardMovementDictionnary = found);

        var info = fight.Info;
        // Kept in the field before it is loaded, so that Terminate can give it back even if the
        // loading is cut short.
        m_place = new()
        {
            AllyGod = info.Allied.God, AllyEnvironment = info.Environment.AllyBoardName, PlayerCustomisation = info.Allied.Customisations,
            OpponentGod = info.Opponent.God, OpponentEnvironment = info.Environment.OpponentBoardName,
            OpponentCustomisation = info.Opponent.Customisations, Background = info.Environment.BackgroundName,
        };
        yield return m_place.Load();
        m_assetsDone++;
        // Comes after m_place.Load(), because LoadSounds reads BackgroundDefinition, which isn't
        // among the values set above.
        yield return LoadSounds(info, m_place);
        m_assetsDone++;
    }

    /// <summary>Builds the scene behind the screen that shows both players.</summary>
    protected virtual IEnumerator LoadFight()
    {
        var fight = ZepMain.Fight!;
        yield return UICreator.Instance.CreateUIAsync<FrontGameUI>(UIMenu.FrontGameUI, CanvasLevel.Board);
        m_frontGameUI = UICreator.Instance.GetUI<FrontGameUI>(UIMenu.FrontGameUI);
        if (m_frontGameUI == null)
            throw new InvalidOperationException("Nobody can play without the screen around the board.");
        var game = GameSingleton.Instance;
        game.CameraBoard!.SceneObject.Active = true;
        game.CameraUI!.Clear = Clear.Depth;

        var info = fight.Info;
        var parameters = m_place!;
        Progress(0.7f);
        fight.FrontGameUI = m_frontGameUI;
        // The handler looks for the frame when it is called, not now; without a frame nothing
        // happens.
        var machine = Machine;
        m_frontGameUI.OnStopWatching += () => machine.FightFrame?.StopWatching();
        m_frontGameUI.SetInfo(info, parameters);
        yield return null;

        // The second value is the number of rows the board lacks: 0 when it has MAX_ROWS, 2 when
        // it has two fewer.
        IsoWorld.Setup(!info.PlayerIsFirst, BoardHelper.MAX_ROWS - info.FightConfig.Rows);
        var playground = fight.MatchPrefabsFactory!.PlaygroundView!.Copy();
        playground.Initialize(parameters);
        m_place = null; // it is the board's now
        playground.Board.InitializeSpawnArea(FightSide.Allied, info.Allied.SpawnAreaSize);
        playground.Board.InitializeSpawnArea(FightSide.Opponent, info.Opponent.SpawnAreaSize);
        playground.Board.InitCellPositions();
        Progress(0.85f);
        // One frame passes so that the new length of the bar can be drawn before the work goes on.
        yield return null;
        if (m_tooltips != null)
            m_tooltips.Copy(null);
        if (ZepMain.AudioManager is var audio && audio != null)
            audio.UnloadBanks(AudioConfiguration.Category.Menu);
        Progress(1);
    }

    private IEnumerator Load<T>(string name, Action<T?> found) where T : EngineObject
    {
        var loading = AssetBundleManager.LoadAsset<T>(AssetBundleUtility.MatchPrefabFactories, name);
        yield return loading;
        // When there is no loading, found gets null and the step counts all the same, so the bar
        // still reaches its share.
        found(loading?.GetAsset<T>());
        m_assetsDone++;
    }

    /// <summary>The sounds of the fight, of both gods and of the place. Those of the menus are still heard.</summary>
    private static IEnumerator LoadSounds(FightInfo info, PlaygroundView.LoadParameters parameters)
    {
        var audio = ZepMain.AudioManager;
        if (audio == null || !audio.Initialized)
            yield break;
        yield return audio.LoadBanks(AudioConfiguration.Category.Fight);
        foreach (var god in new[] { info.Allied.God, info.Opponent.God }.Distinct().Where(static g => g != default && Enum.IsDefined(g)))
            yield return audio.LoadBank(AudioConfiguration.Category.God, $"god_{god.ToString().ToLowerInvariant()}");
        var background = parameters.BackgroundDefinition;
        if (background != null && background.AudioBankName.Length > 0)
            yield return audio.LoadBank(AudioConfiguration.Category.Environment, background.AudioBankName);
    }
}

/// <summary>Fills the piles and raises the board.</summary>
public partial class PreparePlaygroundFightState : FightStateBehaviour
{
    public override IEnumerator Enter()
    {
        var fight = ZepMain.Fight!;
        foreach (var side in new[] { FightSide.Allied, FightSide.Opponent })
        {
            var fighter = fight.Info.GetFighter(side);
            ZepMain.Playground!.Board.GetPile(side, PileType.Deck).Fill(fighter.DeckCardCount);
            ZepMain.Playground!.Board.GetPile(side, PileType.Graveyard).Fill(fighter.GraveyardCardCount);
        }
        yield return PlayIntro();
    }

    /// <summary>
    /// Stands apart from Enter so that a derived state can change the intro and keep the filling of
    /// the piles.
    /// </summary>
    protected virtual IEnumerator PlayIntro() => ZepMain.Playground!.PlayIntroAnimation();
}
