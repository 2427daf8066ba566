using com.corvane.zep.data;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Common;
using Corvane.ZEP.Profiles;
using Corvane.ZEP.Screens;

namespace Corvane.ZEP.Fights.Flow;

/// <summary>The screen that stands while a fight is sought and loaded.</summary>
public interface FightLoadingUI
{
    /// <summary>From 0 to 1.</summary>
    float LoadingProgress { set; }

    /// <summary>Whether it says that somebody is awaited, and lets the player leave.</summary>
    bool WaitHudVisible { set; }

    string SearchingText { set; }

    /// <summary>It stands and waits, so the opponent can be shown.</summary>
    bool HasFinishedOpening { get; }

    bool HasFinishedVersus { get; }
    bool HasFinishedLoading { get; }
    AnimatedMenu AnimatedMenu { get; }

    /// <summary>Shows the player alone.</summary>
    IEnumerator SetWaitInfo(PlayerProfile profile, God god, GameType gameType);

    /// <summary>Shows both.</summary>
    IEnumerator SetVersusInfo(FightInfo info);

    void Open();
}
