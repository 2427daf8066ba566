namespace Corvane.ZEP.CardViews;

/// <summary>The pictures of the ranks, by their number.</summary>
public sealed partial class RankPictos : DataAsset
{
    // From this level on the place among the best players counts.
    private const int LAST_LEVEL = 30, LISTED_PLAYERS = 100;

    [Authored] private List<Sprite> m_sprites = [];

    public static string GetRank(int rank, long ranking, bool forceRanking)
        => rank == 0 ? "-" : (IsPlace(rank, ranking, forceRanking) ? ranking + 1 : rank).ToString(CultureInfo.InvariantCulture);

    /// <summary>What follows a place, such as "th"; empty for a rank.</summary>
    public static string GetRankPositionSuffix(int rank, long ranking, bool forceRanking)
        => IsPlace(rank, ranking, forceRanking) ? GameSingleton.GetText(i18nTextKey.DYNDESC_POSITION_SUFFIX_ONLY, ranking + 1) : "";

    public static int GetPictoId(int rank, long ranking) => (rank, ranking) switch
    {
        ( < 5, _) => 0,
        ( < 10, _) => 1,
        ( < 15, _) => 2,
        ( < 20, _) => 3,
        ( < LAST_LEVEL, _) => 4,
        (_, > 2) => 6,
        (_, 1) => 8,
        (_, 2) => 7,
        (_, 0) => 9,
        _ => 5,
    };

    public Sprite? GetSprite(int rank, long ranking) => m_sprites.ElementAtOrDefault(GetPictoId(rank, ranking));

    private static bool IsPlace(int rank, long ranking, bool forceRanking) => rank >= LAST_LEVEL && (forceRanking || ranking < LISTED_PLAYERS);
}

/// <summary>The badge of a player's rank.</summary>
public sealed partial class Rank : Component
{
    [Authored] private SceneObject m_rankContainer;
    [Authored] private Text m_rankText;
    [Authored] private SceneObject m_rankingContainer;
    [Authored] private Text m_rankingText;
    [Authored] private Text m_rankingPositionSuffixText;
    [Authored] private Image m_rankImage;
    [Authored] private RankPictos m_rankPictos;

    /// <param name="rank">0 for none.</param>
    /// <param name="ranking">The place among the best, counted from 0.</param>
    /// <param name="forceRanking">Shows also a place beyond the list.</param>
    public void SetRank(int rank, long ranking, bool forceRanking = false)
    {
        string suffix = RankPictos.GetRankPositionSuffix(rank, ranking, forceRanking);
        m_rankImage.Sprite = m_rankPictos.GetSprite(rank, ranking);
        m_rankContainer.Active = suffix.Length == 0;
        m_rankingContainer.Active = suffix.Length > 0;
        m_rankText.Value = m_rankingText.Value = RankPictos.GetRank(rank, ranking, forceRanking);
        m_rankingPositionSuffixText.Value = suffix;
    }
}
