namespace Corvane.ZEP.Fights.Scripts.Instructions;

// These move the gods' figures on the board. Beside it they are portraits, which react by themselves, so nothing happens here.

public sealed partial class InstructionPlayGodAnimation : InstructionPlayAnimation
{
    /// <summary>Goes on after the animation.</summary>
    [Authored] public string? LoopAnimation { get; set; }

    public override IEnumerator Execute(ScriptSequenceInstance run) => Nothing;
}

public sealed partial class InstructionPlayGodAnimationSpell : BaseInstruction
{
    public enum WaitMode { DontWait, WaitEnd, WaitLabel, WaitTime }

    [Authored] public WaitMode Wait { get; set; } = WaitMode.WaitLabel;
    [Authored] public DynamicFloat WaitTime { get; set; } = 0;

    public override IEnumerator Execute(ScriptSequenceInstance run) => Nothing;
}

public sealed partial class InstructionPlayGodAnimationOvrinDestroyed : BaseInstruction
{
    [Authored] public InstructionBaseAnimation.WaitMode Wait { get; set; }
    [Authored] public string? WaitLabel { get; set; }

    /// <summary>The one whose relic it was; else the other.</summary>
    [Authored] public bool AffectedGod { get; set; } = true;

    public override IEnumerator Execute(ScriptSequenceInstance run) => Nothing;
}
