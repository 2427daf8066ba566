/*
 * Plays into a fight up to the player's turn and then uses the chat: its choices, the bubbles on
 * both sides, emotes and muting. Clicks go through FightPointer, and the results are read from the
 * chat window and the fighters' displays. What the rival says comes either from the computer, as
 * its answer to the player, or from Tell, which runs the event's executor in the client without
 * the server. Bubbles and emotes end by themselves, so tests wait for their end before the next
 * step.
 */
using com.corvane.zep.data;
using Corvane.ZEP.CardViews;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Hud;
using Corvane.ZEP.Fights.Model;
using Corvane.ZEP.Games.Events;
using EventType = Corvane.ZEP.Games.Events.GameEventData.Types.EventType;
using static Trials.FightPointer;

namespace Game.Tests.Fights;

/// <summary>What players say to each other in a ranked fight. The computer that takes part in it answers.</summary>
public sealed class QuickChatTests : IDisposable
{
    /// <summary>
    /// Five minutes for a turn keep it the player's turn through the long waits of these tests.
    /// </summary>
    private readonly GameBench m_game = FightPointer.Open(new() { ThinkingTime = TimeSpan.FromMilliseconds(20), TurnTime = TimeSpan.FromMinutes(5) });
    private readonly FightPointer m_pointer;

    public QuickChatTests()
    {
        m_pointer = new(m_game);
        m_game.SignIn();
        var player = new FightWalk(m_game);
        player.LeaveMainMenu();
        player.Play(Moment.Turn);
        m_game.Until(() => Chat != null && IsMyTurn, "the chat");
        m_game.Bench.Frames(90);
    }

    /// <summary>
    /// Looked up anew at each use and null while the window isn't there, which the constructor
    /// relies on when it waits for it.
    /// </summary>
    private static FastChatUI? Chat => UICreator.Instance.GetUI<FastChatUI>(UIMenu.FastChatUI);

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Escape_closes_the_choices_and_then_opens_the_menu()
    {
        OpenChoices();
        // The first press closes the choices and leaves the menu shut, the second opens the menu.
        // The button that opens the choices is visible after both.
        foreach (bool isMenuOpen in new[] { false, true })
        {
            m_game.Bench.Key(Key.Escape);
            m_game.Bench.Frames(30);
            Assert.Equal((true, isMenuOpen), (GameBench.Has(Chat!, "openButton"), UICreator.Instance.TopUI!.GameMenu.IsOpen));
        }
    }

    /// <summary>A friend's newer game may have one.</summary>
    [Fact]
    public void An_emote_that_is_not_known_here_leaves_the_others_as_they_are()
    {
        var all = Screen.OpponentHud.EmoteInstances;
        // Leaves out the emote of entry 0. Entry 1 must still play what was second before; if the
        // others moved up, the wrong emote would run.
        Screen.OpponentHud.SetEmotes([.. all.Skip(1)], mirror: true);
        Assert.Null(Screen.PlayEmoteAnimation(false, 0));
        GameSingleton.Instance.Run(Screen.PlayEmoteAnimation(false, 1)!);
        Assert.True(all[1].IsPlaying);
    }

    [Fact]
    public void Lines_and_emotes_are_said_answered_and_muted()
    {
        OpenChoices();
        var lines = Enumerable.Range(1, 6).Select(i => GameBench.Find<RectTransform>(Chat!, $"line{i}").SceneObject.Below<Text>()!.Value).ToList();
        Assert.All(lines, line => Assert.NotEmpty(line));
        m_pointer.Click(GameBench.Find<RectTransform>(Chat!, "line1"));
        m_game.Until(() => Says("myBubble") == lines[0], "the player's words");
        Assert.NotEmpty(SoundSystem.Playing(GetVoice(ZepMain.FightInfo!.Allied, FastChatEntry.TEXT_1)));
        // The rival answers with the same entry, but in the line that his own customisation has
        // for it.
        string answer = GetLine(ZepMain.FightInfo!.Opponent, FastChatEntry.TEXT_1);
        m_game.Until(() => Says("opponentBubble") == answer, "the rival's answer");
        Assert.NotEmpty(SoundSystem.Playing(GetVoice(ZepMain.FightInfo.Opponent, FastChatEntry.TEXT_1)));
        m_game.Bench.Frames(10);
        OpenChoices();
        m_pointer.Picture("chat");

        m_pointer.Click(GameBench.Find<RectTransform>(Chat!, "emote2"));
        // The buttons count from one and the instances from zero, so "emote2" plays instance 1.
        m_game.Until(() => Screen.PlayerHud.EmoteInstances[1].IsPlaying, "the player's laugh");
        m_game.Bench.Frames(30);
        m_pointer.Picture("emote");
        m_game.Until(() => !Screen.PlayerHud.EmoteInstances[1].IsPlaying, "its end");

        // Whoever silences the rival hears nothing more, and hears him again when he wants to.
        m_game.Until(() => Says("opponentBubble") == null, "silence");
        // Two lines are told in a row, and he is muted while the first is in the bubble. The first
        // may run to its end, but the second, which is waiting, must not follow.
        Mute(() =>
        {
            Tell(EventType.RunDialog, 202);
            Tell(EventType.RunDialog, 203);
            m_game.Until(() => Says("opponentBubble") != null, "the first of two lines");
        });
        m_pointer.Picture("mute");
        m_game.Until(() => Says("opponentBubble") == null, "its end");
        m_game.Bench.Frames(30);
        Assert.Null(Says("opponentBubble"));
        Tell(EventType.RunDialog, 202);
        m_game.Bench.Frames(60);
        Assert.Null(Says("opponentBubble"));
        // The same button lifts the silence again, so the next line is shown.
        Mute();
        Tell(EventType.RunDialog, 202);
        m_game.Until(() => Says("opponentBubble") != null, "a computer's words");
        Tell(EventType.RunEmote, (int)FastChatEntry.EMOTE_4);
        m_game.Until(() => Screen.OpponentHud.EmoteInstances[3].IsPlaying, "a computer's feelings");
        m_game.Bench.Frames(30);
        m_pointer.Picture("rival");
    }

    private static string GetLine(Fighter who, FastChatEntry entry) => LineOf(who, entry).GetDisplayText();

    /// <summary>How his god says it.</summary>
    private static string GetVoice(Fighter who, FastChatEntry entry) => GameSingleton.Instance.GetGodData(who.God)!.GetEmotionSound(LineOf(who, entry).GetEmotion())!;

    /// <summary>
    /// Fails when a fighter has nothing for the entry or something other than a dialogue line, so
    /// the callers needn't check.
    /// </summary>
    private static ChatDialogCustomisation LineOf(Fighter who, FastChatEntry entry)
        => Assert.IsType<ChatDialogCustomisation>(who.Customisations.GetFastChatCustom(entry));

    /// <summary>Null when the bubble isn't there.</summary>
    private static string? Says(string bubble)
        => GameBench.Has(Chat!, bubble) && GameBench.Find<FastChatMessageUI>(Chat!, bubble) is var said && said.IsShowing ? said.Text : null;

    /// <summary>
    /// Int1 says who speaks, here the rival by his index, and Int2 what he says. The executor that
    /// is found for the event is started directly and runs on through later frames, hence the waits
    /// after most calls.
    /// </summary>
    private static void Tell(EventType type, int what)
    {
        var e = new GameEventData { EventType = type, Id = 1_000_000 + (uint)what, Int1 = ZepMain.FightInfo!.Opponent.Index, Int2 = what };
        GameSingleton.Instance.Run(GameEventLogic.GetExecutor(e.ToGameEvent())!.Execute(e.ToGameEvent(), null));
    }

    private void OpenChoices()
    {
        m_pointer.Click(GameBench.Find<RectTransform>(Chat!, "openButton"));
        m_game.Bench.Frames(30);
    }

    /// <summary>
    /// Switches between muted and heard. The click on the rival's god brings up the button, and the
    /// given action runs between that and the click on it, that is, just before the change takes
    /// effect.
    /// </summary>
    private void Mute(Action? before = null)
    {
        m_pointer.Click(Screen.OpponentHud.GodViewMobile);
        m_game.Bench.Frames(30);
        before?.Invoke();
        m_pointer.Click(GameBench.Find<RectTransform>(Chat!, "muteOpponentButton"));
        m_game.Bench.Frames(60);
    }
}
