namespace Corvane.ZEP.Dev;

/// <summary>One of the makers' tools.</summary>
internal interface ICommand
{
    string Name { get; }

    /// <summary>What it does, in a line.</summary>
    string Summary { get; }

    /// <summary>Gives the program's exit code.</summary>
    int Run(string[] arguments);
}
