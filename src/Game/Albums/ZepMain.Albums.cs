/*
 * Gives access to the one album, which lives as long as the program, and to its frame, looked up
 * anew at each call.
 */
using Corvane.ZEP.Albums;
using Corvane.ZEP.Network;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    public static OfferingsManager OfferingsManager { get; } = new();

    /// <summary>Null until the game's data is loaded.</summary>
    public static OfferingsFactory? OfferingsFactory { get; set; }

    public static OfferingsFrame? OfferingsFrame => SessionFrames.Find<OfferingsFrame>();
}
