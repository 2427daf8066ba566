namespace Corvane.ZEP.Fights.Figures;

// What scripts and events ask of the things on the board, whatever they are.

public interface WithLife : IComponent
{
    int Life { get; set; }

    /// <summary>Counts to the new number.</summary>
    IEnumerator AnimateLife(int value);
}

public interface WithArmor : IComponent
{
    int Armor { get; set; }
    IEnumerator AnimateArmor(int value);
}

public interface WithAttack : IComponent
{
    int Attack { get; set; }
    IEnumerator AnimateAttack(int value);
}

public interface WithDamageBoost : IComponent
{
    int DamageBoost { get; set; }
}

public interface WithResistance : IComponent
{
    int Resistance { get; set; }
}

public interface WithColorModifier : IComponent
{
    Colour ColorModifier { get; set; }
}
