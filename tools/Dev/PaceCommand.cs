/*
 * Measures where the time goes between two turns of the player. Run plays fights through a
 * FightWalk, while WaitWatch, a component in the same game, looks at each frame. The watch adds
 * the frame's time to a part named after the turn's state and the events being shown, and closes
 * the wait when the player's turn comes again. After the last fight Tell prints medians of the
 * waits and the average share of each part.
 */
using System.Globalization;
using Corvane.Logging;
using Corvane.ZEP.Fights.Executors;
using Corvane.ZEP.Fights.GameEvents;
using Corvane.ZEP.Fights.Model;
using Engine;

namespace Corvane.ZEP.Dev;

/// <summary>Plays fights by clicks against the first rivals and tells what the player waits for between two of his turns.</summary>
internal sealed partial class PaceCommand : ICommand
{
    public string Name => "pace";

    public string Summary => "tells what the time between two own turns goes to: pace [FIGHTS, 5 unless told] [--rank 1] [--turns 8, of each fight]";

    public int Run(string[] arguments)
    {
        LogOutput.Writer = TextWriter.Null;
        UserFolder.Path = Directory.CreateTempSubdirectory("dev-pace-").FullName;
        if (new ContentCommand().Run([]) != 0)
            return 1;
        using var game = new GameBench(GraphicsMode.None, cards: true, administrator: "Mirabel");
        game.SignIn();
        var player = new FightWalk(game);
        player.LeaveMainMenu();
        if (arguments.Number("--rank", 1, 30) is { } rank)
            GameBench.Command($"player/seasonRank {rank}");
        var watch = new SceneObject("Watch").Add<WaitWatch>();
        for (int i = 0; i < arguments.Count(5); i++)
        {
            player.Play(Moment.Turn);
            player.PlayOut(arguments.Number("--turns", 1) ?? 8);
            // A fight that outlasts the wanted turns is given up, so that the next one can begin.
            if (!FightPointer.IsOver)
                player.GiveUp();
            // No own turn follows the end of a fight. The open wait would otherwise run on into
            // the next fight and be counted there.
            watch.Drop();
            player.GoOn();
        }
        watch.Tell();
        return 0;
    }

    /// <summary>What is seen, or waited for, in each frame from the end of the player's turn to the next one.</summary>
    private sealed partial class WaitWatch : Component
    {
        /// <summary>
        /// One entry for each finished wait: its whole length, the length without the player's own
        /// movement, and the cards counted during it.
        /// </summary>
        private readonly List<(double All, double Rival, int Cards)> m_waits = [];
        /// <summary>
        /// m_current holds the seconds of the open wait by part, m_parts the sums over the finished
        /// ones. A dropped wait therefore leaves no trace in the result.
        /// </summary>
        private readonly Dictionary<string, double> m_parts = [], m_current = [];
        private string m_shown = "";
        private int m_cards;

        public void Drop()
        {
            m_current.Clear();
            m_cards = 0;
        }

        public void Tell()
        {
            Say($"{m_waits.Count} waits: median {Median(m_waits.Select(static w => w.All)):0.0} s, of which from the beginning of the rival's turn {Median(m_waits.Select(static w => w.Rival)):0.0} s");
            foreach (var group in m_waits.GroupBy(static w => w.Cards).OrderBy(static g => g.Key))
                Say($"  {group.Key} cards of the rival, {group.Count(),3} times: {Median(group.Select(static w => w.All)):0.0} s, {Median(group.Select(static w => w.Rival)):0.0} s; longest {group.Max(static w => w.All):0.0} s");
            // These are averages over all waits, unlike the medians above. Parts below 0.03 s are
            // left out, so the lines may add up to less than the whole.
            Say($"Seconds a turn:");
            foreach (var (part, seconds) in m_parts.OrderBy(static p => p.Key, StringComparer.Ordinal).Where(p => p.Value / m_waits.Count >= 0.03))
                Say($"  {seconds / m_waits.Count,5:0.00} {part}");
        }

        /// <summary>
        /// Taken back in WhenDisabled, or the executor would go on calling a watch that is no
        /// longer in use.
        /// </summary>
        protected override void WhenEnabled() => GameEventLogicExecutor.Current.OnGroup += Note;

        protected override void WhenDisabled() => GameEventLogicExecutor.Current.OnGroup -= Note;

        protected override void EachFrame()
        {
            if (ZepMain.FightInfo is not { } fight || FightPointer.IsOver)
                return;
            // The first frame of an own turn closes the wait. In the following ones m_current is
            // empty, so nothing is counted twice.
            if (FightPointer.IsMyTurn)
            {
                if (m_current.Count > 0)
                {
                    // With 1.5 s in MyMovement and 4 s in other states this adds 5.5 and 4.
                    m_waits.Add((m_current.Values.Sum(), m_current.Where(static p => !p.Key.StartsWith("MyMovement", StringComparison.Ordinal)).Sum(static p => p.Value), m_cards));
                    foreach (var (name, seconds) in m_current)
                        m_parts[name] = m_parts.GetValueOrDefault(name) + seconds;
                }
                Drop();
                return;
            }
            // His own cards hold him up, too, but he has asked for them.
            if (m_current.Count == 0 && fight.TurnState != FightInfo.FightTurnState.MyMovement)
                return;
            // A wait begins only in the state MyMovement, but from then on each state until the
            // next own turn counts. Frames in which no events are being shown go to "nothing".
            string part = $"{fight.TurnState}: {(GameEventLogicExecutor.IsExecuting ? m_shown : "nothing")}";
            // Real seconds, whatever speed the game's clock is set to.
            m_current[part] = m_current.GetValueOrDefault(part) + Clock.DeltaUnscaled;
        }

        private void Note(IReadOnlyList<GameEvent> group)
        {
            // The first event that isn't one of these three names the group. If there is no other,
            // the first of all does, and an empty group gives an empty name.
            m_shown = $"{(group.FirstOrDefault(static e => e is not (CardPlayedEvent or EffectStoppedEvent or MovementPhaseStartedEvent)) ?? group.FirstOrDefault())?.EventType}";
            m_cards += group.Count(static e => e is CardToBePlayedEvent);
        }

        private static double Median(IEnumerable<double> values)
        {
            // For an even number this takes the upper of the two middle values: 1, 2, 3, 4 gives
            // 3. Without values it is 0.
            var sorted = values.Order().ToList();
            return sorted.Count == 0 ? 0 : sorted[sorted.Count / 2];
        }

        /// <summary>
        /// Takes the text unformatted, so that numbers get a decimal point in whatever language the
        /// system runs.
        /// </summary>
        private static void Say(FormattableString text) => Console.WriteLine(text.ToString(CultureInfo.InvariantCulture));
    }
}
