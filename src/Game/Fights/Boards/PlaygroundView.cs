using com.corvane.zep.data;
using Corvane.ZEP.Fights.Figures;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Sounds;
using static Corvane.ZEP.Games.Common.Location.Types;
using InvalidEnumArgumentException = System.ComponentModel.InvalidEnumArgumentException;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>The scene of a fight: the board, and the place around it. Its clips call what moves the board.</summary>
public sealed partial class PlaygroundView : Component
{
    private const string INIT = "Init", LOW_QUALITY = "lowQualitySettings";

    // In drawing order, after the place, the cells and what marks them.
    private const int FIRST_MOVING = 8;

    private static readonly int s_color = Shader.Id("_Color");

    [Authored] private Board m_board;
    [Authored] private Animator m_animator;

    /// <summary>What the place is put under.</summary>
    [Authored] private Transform m_backgroundTransform;

    /// <summary>What effects in the world are put under.</summary>
    [Authored] private Transform m_instantiationTransform;

    /// <summary>How far before the board they are.</summary>
    [Authored] private float m_instantiationTransformZOffset;

    /// <summary>Covers the place until the board has been raised; its parent is only there for the intro.</summary>
    [Authored] private SpriteRenderer m_backgroundTransition;

    [Authored] private float m_backgroundShaderIntensity = 1;
    [Authored] private EvolutiveBackgroundAudioEvent? m_evolutiveBackgroundAudioEvent;

    private LoadParameters? m_loadInfo;
    private BackgroundView? m_background;
    private bool m_isGround, m_isRaised;
    private int m_fallenRelics;

    // Waves of the intro, by their names among the cell effects.
    private string m_unblockIntroAnimName = "Unblocked1 Intro", m_blockIntroAnimName = "Blocked1 Intro";
    private string m_unblockInitAnimName = "Unblocked1 Init", m_blockInitAnimName = "Blocked1 Init";

    public Board Board => m_board;
    public Transform InstantiationTransform => m_instantiationTransform;
    public BackgroundView? Background => m_background;

    private string StaticState => (PlayerPreferences.IsQualityLow ? "StaticVoid" : "Static") + GroundSuffix;

    private string GroundSuffix => m_isGround ? "_Ground" : "";

    public void Initialize(LoadParameters parameters)
    {
        m_loadInfo = parameters;
        InitializeBackground(parameters.BackgroundDefinition);
        m_board.InitializeEnvironment(parameters);
        m_board.InitializePiles(parameters);
        m_board.InitializeGodViews(parameters);
        m_instantiationTransform.Position = IsoWorld.ActiveTransform.Position + new Vector3(0, 0, m_instantiationTransformZOffset);
        m_animator.Play(INIT);
    }

    /// <summary>Raises the board out of the night, then lights up the place.</summary>
    public IEnumerator PlayIntroAnimation()
    {
        while (!m_isRaised && m_animator.State is var state && (state.Name != Animator.Hash(INIT) || state.Time < 1))
            yield return null;
        if (m_isRaised)
            yield break;
        m_animator.Play("Intro" + GroundSuffix);
        yield return Waitable.EndOfFrame;
        // A change of the quality on the way changes where it ends.
        while (m_animator.State.Name != Animator.Hash(StaticState))
            yield return null;
        EndIntro();
    }

    public void SkipIntroAnimation()
    {
        EndIntro();
        m_board.AnimationTrigger_EndBoardCellsIntroAnimation();
        m_animator.Play(StaticState);
    }

    /// <summary>The figure of a player's god; null where gods are portraits around the board.</summary>
    public GodView? GetAvatar(int playerIndex) => GetBoardGodView(playerIndex).GodView;

    public GodView? GetAvatar(bool isMine) => isMine ? m_board.AllyGodView : m_board.OpponentGodView;

    public BoardGodView GetBoardGodView(int playerIndex)
        => ZepMain.FightInfo!.GetSide(playerIndex).IsMine() ? m_board.AllyBoardGodView : m_board.OpponentBoardGodView;

    /// <summary>Where something is that a message speaks of.</summary>
    /// <exception cref="InvalidEnumArgumentException">The message names no place.</exception>
    public Vector3 GetWorldPosition(Location location) => location.LocType switch
    {
        LocationType.FirstPlayerGod => PositionOfGod(0),
        LocationType.SecondPlayerGod => PositionOfGod(1),
        LocationType.Cell => IsoWorld.IsoToWorld(new(location.Cell.X, location.Cell.Y, 0)),
        LocationType.Row => IsoWorld.IsoToWorld(new(BoardHelper.GetInFrontOfOvrinColumn(isMine: true), location.RowIndex ?? 0, 0)),
        LocationType.Column => IsoWorld.IsoToWorld(new(location.ColumnIndex ?? 0, 0, 0)),
        _ => throw new InvalidEnumArgumentException(nameof(location), (int)location.LocType, typeof(LocationType)),
    };

    /// <summary>Dims place and board but for what a card could reach; without any, all is as usual.</summary>
    public void DisplayTargetHighlights(IReadOnlyDictionary<CardTargetHighlightType, IEnumerable<CardTargetLocationPlayable>> highlights,
        Colour highlightColor, Colour disabledColor)
    {
        if (m_background != null)
            m_background.ColorModifier = highlights.Count > 0 ? disabledColor : Colour.White;
        m_board.DisplayTargetHighlights(highlights, highlightColor, disabledColor);
    }

    public void ExpandSpawnArea(Fighter fighter, int spawnAreaSize)
        => m_board.ExpandSpawnAreaSize(fighter == ZepMain.FightInfo!.Allied ? FightSide.Allied : FightSide.Opponent, spawnAreaSize);

    /// <summary>How far the fight has come, for the place to show and to be heard.</summary>
    public void SetEvolutiveBackgroundLevel(EvolutiveBackgroundLevel level)
    {
        if (m_background != null)
            m_background.SetEvolutiveBackgroundLevel(level);
        if (m_evolutiveBackgroundAudioEvent != null)
            m_evolutiveBackgroundAudioEvent.SetLevel(level);
    }

    /// <summary>Those that are still pictures are there at once.</summary>
    [Callable]
    public void AnimationTrigger_PlayGodsIntroAnimation()
    {
        if (!PlayerPreferences.LowMobile)
            m_board.AnimationTrigger_PlayGodsIntroAnimation();
    }

    [Callable] public void AnimationTrigger_EndBoardCellsIntroAnimation() => m_board.AnimationTrigger_EndBoardCellsIntroAnimation();

    /// <summary>Brings the rows to where their waves begin.</summary>
    [Callable] public void AnimationTrigger_InitBlockAnimation() => m_board.MoveRows(m_blockInitAnimName, m_unblockInitAnimName);

    [Callable] public void AnimationTrigger_StartBlockAnimation() => m_board.MoveRows(m_blockIntroAnimName, m_unblockIntroAnimName);

    protected override void WhenCreated()
    {
        ZepMain.Playground = this;
        m_animator.Set(LOW_QUALITY, PlayerPreferences.IsQualityLow);
        PlayerPreferences.OnQualitySettingsChanged += OnQualitySettingsChanged;
    }

    /// <summary>Place and music come alive with each true relic that falls, on whichever side.</summary>
    protected override void EachFrame()
    {
        int fallen = 0;
        for (int i = 0; i < m_board.Ovrins.Count; i++)
        {
            var relic = m_board.Ovrins[i];
            if (relic.IsDead && relic.Type != OvrinType.Fake)
                fallen++;
        }
        if (fallen == m_fallenRelics)
            return;
        m_fallenRelics = fallen;
        SetEvolutiveBackgroundLevel((EvolutiveBackgroundLevel)Math.Min(fallen, (int)EvolutiveBackgroundLevel.LEVEL_3));
    }

    protected override void WhenAnimated()
    {
        if (m_background != null)
            m_background.ShaderIntensity = m_backgroundShaderIntensity;
    }

    protected override void WhenDestroyed()
    {
        PlayerPreferences.OnQualitySettingsChanged -= OnQualitySettingsChanged;
        m_loadInfo?.Unload();
        if (ReferenceEquals(ZepMain.Playground, this))
            ZepMain.Playground = null;
    }

    private static Vector3 PositionOfGod(int player)
    {
        var screen = ZepMain.FrontGameUI;
        var portrait = screen == null ? null : screen.GetAvatar(player);
        return portrait == null ? Vector3.Zero : portrait.Transform.Position;
    }

    private void InitializeBackground(EnvironmentBackgroundDefinition? definition)
    {
        if (m_background != null)
            m_background.SceneObject.Destroy();
        m_background = null;
        var values = new Params();
        m_backgroundTransition.Read(values);
        values.Set(s_color, definition == null ? Colour.White : definition.BackgroundTransitionColor);
        m_backgroundTransition.Write(values);
        if (definition == null)
            return;
        if (definition.BackgroundView is var template && template != null)
        {
            m_background = template.Copy(m_backgroundTransform);
            m_background.SceneObject.Add<Backdrop>().Below = FIRST_MOVING;
            m_background.UpdateMaterialList();
            m_background.ShaderIntensity = m_backgroundShaderIntensity;
        }
        m_isGround = definition.Ground;
        (m_blockIntroAnimName, m_unblockIntroAnimName) = (definition.BlockedRowIntroAnimName, definition.UnblockedRowIntroAnimName);
        (m_blockInitAnimName, m_unblockInitAnimName) = (definition.BlockedRowInitAnimName, definition.UnblockedRowInitAnimName);
    }

    private void EndIntro()
    {
        m_isRaised = true;
        if (m_backgroundTransition != null)
            m_backgroundTransition.Transform.Parent!.SceneObject.Destroy();
    }

    private void OnQualitySettingsChanged()
    {
        m_animator.Set(LOW_QUALITY, PlayerPreferences.IsQualityLow);
        if (!PlayerPreferences.IsQualityLow)
            m_animator.Play(StaticState);
    }
}
