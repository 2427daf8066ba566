using Engine;

namespace Corvane.ZEP.Fights.Flights;

/// <summary>How cards fly from place to place.</summary>
public sealed partial class CardAnimationMovementDictionnary : DataAsset;
