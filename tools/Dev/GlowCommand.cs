using com.corvane.zep.data;
using Corvane.Logging;
using Corvane.ZEP.Checks;
using Corvane.ZEP.LocalServer.Fights;

namespace Corvane.ZEP.Dev;

/// <summary>Asks client and server about every card in many fights.</summary>
internal sealed class GlowCommand : ICommand
{
    public string Name => "glow";
    public string Summary => "compares what glows in the hand with what the server accepts: glow [FIGHTS, 100 unless told]";

    public int Run(string[] arguments)
    {
        int fights = arguments is [var count] && int.TryParse(count, out int wanted) ? wanted : 100;
        var set = CardSet.Read("content", []);
        var cards = new FightCards(set.Records, set.Rules);
        CardModels.Use(set.Records);
        var (seen, problems, questions) = (new HashSet<CardDataId>(), new List<string>(), 0);
        var log = LogOutput.Writer;
        LogOutput.Writer = TextWriter.Null;
        for (int seed = 0; seed < fights; seed++)
        {
            var check = new GlowCheck(cards, set.Records, (ulong)seed);
            check.Run();
            seen.UnionWith(check.Seen);
            problems.AddRange(check.Problems);
            questions += check.Questions;
        }
        LogOutput.Writer = log;
        foreach (string problem in problems.Take(40))
            Console.WriteLine(problem);
        Console.WriteLine($"Never in a hand: {string.Join(", ", set.Records.Cards.Keys.Except(seen).OrderBy(c => c.Value))}.");
        Console.WriteLine($"{fights} fights, {seen.Count} cards, {questions} questions, {problems.Count} disagreements.");
        return problems.Count == 0 ? 0 : 1;
    }
}
