using Corvane.ZEP.LocalServer.Fights.Computers.Foreseeing;
using Corvane.ZEP.LocalServer.Fights.Computers.Ideas;
using Corvane.ZEP.LocalServer.Fights.Computers.Seeing;
using Corvane.ZEP.LocalServer.Fights.Refereeing;

namespace Corvane.ZEP.LocalServer.Fights.Computers.Judging;

/// <summary>One play beside ending the turn at once, in the words that objections to it are made of.</summary>
/// <param name="player">Whose play it is.</param>
/// <param name="judge">What he thinks of all plays.</param>
internal abstract class Objections(Fight fight, FightPlayer player, Judge judge, Judged play)
{
    // So much life a blow has to take that fells nobody.
    private const int WOUNDS = 5;

    protected Fight Fight => fight;
    protected FightPlayer Player => player;
    protected Judge Judge => judge;
    protected Sight Sight => judge.Sight;
    protected Foresight Foresight => judge.Foresight;

    protected Judged Play => play;
    protected Idea Idea => play.Idea;
    protected FightCard Card => play.Card;
    protected bool IsSpell => play.Card.IsSpell;
    protected int Cost => fight.Costs.Of(play.Card);

    /// <summary>What it brings, beside ending the turn at once.</summary>
    protected double Gain => play.Gain;

    /// <summary>What comes of the play.</summary>
    protected Outlook Outlook => play.Outlook;

    /// <summary>What comes of ending the turn at once.</summary>
    protected Outlook Idle => judge.Idle;

    protected List<Summon> Own => judge.Sight.Own;
    protected List<Summon> Rivals => judge.Sight.Rivals;

    /// <summary>The own true relics are better off by it.</summary>
    protected bool IsSafer => judge.IsSafer(play);

    /// <summary>One of them is even saved, or the fight.</summary>
    protected bool SavesRelic => judge.CountSaved(Outlook) > judge.CountSaved(Idle);

    /// <summary>A rival relic that may be true breaks at once.</summary>
    protected bool BreaksRelic => judge.BreaksRelic(Outlook);

    /// <summary>One of those loses life.</summary>
    protected bool HurtsRelic => Outlook.ToWin < Idle.ToWin;

    /// <summary>More rivals die by the end of their next walk.</summary>
    protected bool FellsMore => Outlook.Fallen > Idle.Fallen;

    /// <summary>Fewer of his own die by then.</summary>
    protected bool SparesOwn => Outlook.Losses < Idle.Losses;

    /// <summary>So little is no reason to play a card: the rival's creatures and relics are hardly hurt.</summary>
    protected bool IsMereWound => Idle.RivalLife - Outlook.RivalLife < WOUNDS;

    /// <summary>Dies by the end of his next walk whatever is played.</summary>
    protected bool DiesAnyway(Summon rival) => Idle.Loses(rival);
}
