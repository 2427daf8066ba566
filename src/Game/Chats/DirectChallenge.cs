namespace Corvane.ZEP.Chats;

/// <summary>Fights between friends that one asks the other for; so far only whether the player may ask.</summary>
public sealed class DirectChallenge
{
    public bool Active { get; set; }
}
