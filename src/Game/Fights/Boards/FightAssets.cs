using Engine;

namespace Corvane.ZEP.Fights.Boards;

/// <summary>How relics look.</summary>
public sealed partial class OvrinDictionary : DataAsset;

/// <summary>How the board's cells move.</summary>
public sealed partial class BoardCellEffectDictionary : DataAsset;
