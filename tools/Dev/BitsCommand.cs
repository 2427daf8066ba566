/*
 * Lets a BitTrial in a temporary folder turn the chosen bits in parallel, prints every loss and
 * returns 1 if there was one.
 */
using Corvane.Logging;

namespace Corvane.ZEP.Dev;

/// <summary>Looks whether a wrong bit in the file of accounts costs a guest anything.</summary>
internal sealed class BitsCommand : ICommand
{
    public string Name => "bits";

    public string Summary => "turns each bit of a guest's accounts that matters most, and tells what he has lost then: bits [--each 10, only every tenth]";

    public int Run(string[] arguments)
    {
        // At least 1, since the remainder below would fail with 0.
        int each = Math.Max(1, arguments.Number("--each") ?? 1), lost = 0;
        LogOutput.Writer = TextWriter.Null;
        string folder = Directory.CreateTempSubdirectory("dev-bits-").FullName;
        try
        {
            var trial = new BitTrial(folder);
            // Counts places in the list, not bit numbers: --each 10 takes the 1st, 11th and 21st.
            int[] bits = [.. trial.Bits.Where((_, i) => i % each == 0)];
            Parallel.ForEach(bits, bit =>
            {
                if (trial.Turn(bit) is not { } loss)
                    return;
                // Turns run on several threads, which share the count and the trial.
                Interlocked.Increment(ref lost);
                // Bit 19 is byte 2, bit 3.
                Console.WriteLine($"byte {bit / 8}, bit {bit % 8}: {loss}");
            });
            Console.WriteLine($"{bits.Length} bits turned, {lost} losses");
            return lost == 0 ? 0 : 1;
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }
}
