using com.corvane.zep.data;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Versions;

namespace Corvane.ZEP.Fights.Model;

/// <summary>One fight: who fights, on which board, and whose turn it is.</summary>
public sealed class FightInfo(Fighter allied, OpponentFighter opponent, FightInfo.EnvironmentInfo environment,
    FightInfo.Config fightConfig, bool isReco, bool isSpectator)
{
    public enum FightTurnState { None, MyTurn, MyMovement, OpponentTurn, OpponentMovement }

    /// <summary>The local player.</summary>
    public Fighter Allied { get; } = allied;
    public OpponentFighter Opponent { get; } = opponent;
    public Config FightConfig { get; } = fightConfig;
    public EnvironmentInfo Environment { get; } = environment;

    /// <summary>The client came back to a running fight.</summary>
    public bool IsReco { get; } = isReco;

    public bool IsSpectator { get; } = isSpectator;

    /// <summary>A spectator who sees both hands.</summary>
    public bool IsDoubleSpectator { get; set; }

    /// <summary>Whoever is watched keeps his cards and relics to himself.</summary>
    public bool IsAlliedHidden { get; set; }

    public FightTurnState TurnState { get; set; }

    /// <summary>The player with the lower index begins, and his relics stand in column 0.</summary>
    public bool PlayerIsFirst => Allied.Index < Opponent.Index;

    public bool IsMyTurn => TurnState is FightTurnState.MyTurn or FightTurnState.MyMovement;

    /// <summary>Fights of two computers can only be watched. One of a newer kind counts as a fight between people.</summary>
    public bool OpponentIsIA => FightConfig.GameType is var type && (type == GameType.IaVsIa || (type != default && Enum.IsDefined(type) && type.UseIA()));
    public bool OpponentIsHiddenIA => FightConfig.GameType.IsHiddenIA();

    public string Nickname => FightConfig.IsTuto ? i18n.DisplayedFullNameText(Allied.God) : Allied.Nickname.Nickname;

    public string OpponentNickname => FightConfig.GameType switch
    {
        GameType.VersusIa or (>= GameType.UnlockTumbrix and <= GameType.UnlockYarrin) => GameSingleton.GetText("FIGHT_IA_NICKNAME"),
        GameType.TutorialStep1 or GameType.TutorialStep2 or GameType.TutorialStep3 => i18n.DisplayedFullNameText(Opponent.God),
        GameType.DungeonRoom => i18n.DisplayedText(Opponent.God),
        _ => Opponent.Nickname.Nickname,
    };

    /// <exception cref="ArgumentOutOfRangeException">Neither fighter has that index.</exception>
    public FightSide GetSide(int index) => index == Allied.Index ? FightSide.Allied : index == Opponent.Index ? FightSide.Opponent
        : throw new ArgumentOutOfRangeException(nameof(index));

    public Fighter? GetFighter(int index) => index == Allied.Index ? Allied : index == Opponent.Index ? Opponent : null;

    public Fighter GetFighter(FightSide side) => side switch
    {
        FightSide.Allied => Allied,
        FightSide.Opponent => Opponent,
        _ => throw new ArgumentException("Illegal FightSide value", nameof(side)),
    };

    /// <summary>The server tells places as the concerned fighter sees them; this gives them as the local player does.</summary>
    public CardLocation RelativeToMe(int location, int concernedFighter)
    {
        var place = (CardLocation)location;
        if (GetSide(concernedFighter).IsMine() || place is < CardLocation.OwnHand or > CardLocation.OpponentGraveyard)
            return place;
        return place <= CardLocation.OwnGraveyard ? place + 3 : place - 3;
    }

    /// <summary>What kind of fight it is.</summary>
    public sealed class Config(GameType gameType, int columns, int rows, int ovrinBaseLife, IEnumerable<uint> blockedRows)
    {
        public static Config Default => new(GameType.VersusIa, BoardHelper.COLUMNS, BoardHelper.MAX_ROWS, 5, []);

        public GameType GameType { get; } = gameType;
        public int Columns { get; } = columns;
        public int Rows { get; } = rows;
        public int OvrinBaseLife { get; } = ovrinBaseLife;
        public IReadOnlySet<int> BlockedRows { get; } = blockedRows.Select(r => (int)r).ToHashSet();
        public bool IsTuto => GameType is GameType.TutorialStep1 or GameType.TutorialStep2 or GameType.TutorialStep3;
    }

    /// <summary>The scenery.</summary>
    public sealed record EnvironmentInfo(string AllyBoardName, string OpponentBoardName, string BackgroundName);
}

/// <summary>What the screens after a fight want to know of it.</summary>
public sealed class MatchSummary
{
    public God UsedGod { get; set; }
    public EndFight EndFight { get; set; }
}
