/*
 * Fills the rows of a ladder from server entries. The base row turns the rank into a place, looks
 * up crown and colours for it in the shared resources, and writes the columns common to both
 * ladders. The global and season rows call it first and then add their own columns. Rows can be
 * filled again at any time, so each call sets everything anew.
 */
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Leaderboard.LeaderboardPublicProtocol;

namespace Corvane.ZEP.Ladders;

/// <summary>How the first three places look, and all others.</summary>
public sealed partial class LadderPlayerResources : DataAsset
{
    [Authored] private Sprite m_crownGold, m_crownSilver, m_crownBronze;
    /// <summary>
    /// May be left empty; rows from the fourth place on then hide their crown images.
    /// </summary>
    [Authored] private Sprite? m_crownNone;
    [Authored] private Colour m_colorGold, m_colorSilver, m_colorBronze, m_colorNone;
    [Authored] private Colour m_backgroundTopThree, m_backgrundNone;

    /// <param name="pos">From 1.</param>
    public Sprite? GetCrownSprite(long pos) => pos switch { 1 => m_crownGold, 2 => m_crownSilver, 3 => m_crownBronze, _ => m_crownNone };

    /// <inheritdoc cref="GetCrownSprite"/>
    public Colour GetTextColor(long pos) => pos switch { 1 => m_colorGold, 2 => m_colorSilver, 3 => m_colorBronze, _ => m_colorNone };

    /// <inheritdoc cref="GetCrownSprite"/>
    public Colour GetBackgroundColor(long pos) => pos is >= 1 and <= 3 ? m_backgroundTopThree : m_backgrundNone;
}

/// <summary>A player's row on a ladder.</summary>
public abstract partial class LadderPlayer : Component
{
    [Authored] private Image m_background;
    [Authored] private List<Image> m_crownsImage = [];
    [Authored] private Text m_rank, m_pseudo, m_victories, m_defeats;
    [Authored] private LadderPlayerResources m_playerResources;
    [Authored] private RankPictos m_rankResources;

    protected RankPictos RankResources => m_rankResources;

    public virtual void SetInfos(LeaderboardEntryData entry)
    {
        // Ranks count from 0 and places from 1: rank 0 is place 1 and gets gold, rank 3 is place 4
        // and gets the common look.
        long place = entry.Rank + 1;
        m_background.Colour = m_playerResources.GetBackgroundColor(place);
        m_rank.Colour = m_playerResources.GetTextColor(place);
        var crown = m_playerResources.GetCrownSprite(place);
        foreach (var image in m_crownsImage)
        {
            image.Sprite = crown;
            // Also switches the image on again when a row that had no crown is reused for one that
            // has.
            image.SceneObject.Active = crown != null;
        }
        m_rank.Value = Number(place);
        m_pseudo.Value = entry.Nickname;
        m_victories.Value = Number(entry.Victory);
        m_defeats.Value = Number(entry.Defeats);
    }

    protected static string Number(long value) => value.ToString(CultureInfo.InvariantCulture);
}

/// <summary>On the ladder of all times, where the rating counts.</summary>
public sealed partial class LadderPlayerGlobal : LadderPlayer
{
    [Authored] private Text m_cote, m_matchCount;

    public override void SetInfos(LeaderboardEntryData entry)
    {
        base.SetInfos(entry);
        // A missing rating shows as 0, and the cast drops any fraction.
        m_cote.Value = Number((long)(entry.Elo ?? 0));
        m_matchCount.Value = Number(entry.Victory + entry.Defeats);
    }
}

/// <summary>On the ladder of the season, where the rank counts and, at the last one, the rating.</summary>
public sealed partial class LadderPlayerSeason : LadderPlayer
{
    /// <summary>
    /// Only at this level can the rating take the place of the points.
    /// </summary>
    private const int LAST_LEVEL = 30;

    public static readonly Colour EloColor = new(0.96484375f, 0.46484375f, 0.99609375f, 1);

    [Authored] private Text m_level, m_matchCount;
    [Authored] private Image m_levelImage;
    [Authored] private Colour m_pointsColour = Colour.White, m_eloColour = EloColor;

    public override void SetInfos(LeaderboardEntryData entry)
    {
        base.SetInfos(entry);
        int level = entry.Level ?? 0;
        m_level.Value = Number(level);
        m_levelImage.Sprite = RankResources.GetSprite(level, -1);
        // Level 30 with a rating of 1520 shows "1520 elo"; level 30 without a rating, or level 29
        // with one, shows the points.
        bool hasRating = level == LAST_LEVEL && entry.Elo != null;
        m_matchCount.Value = hasRating ? string.Create(CultureInfo.CurrentCulture, $"{(long)entry.Elo!} elo")
            : GameSingleton.GetText(i18nTextKey.LADDER_XP_WITH_AMOUNT, entry.Xp?.ToString(CultureInfo.InvariantCulture) ?? "");
        m_matchCount.Colour = hasRating ? m_eloColour : m_pointsColour;
    }
}
