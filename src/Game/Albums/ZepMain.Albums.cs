using Corvane.ZEP.Albums;
using Corvane.ZEP.Network;

namespace Corvane.ZEP;

public static partial class ZepMain
{
    public static OfferingsManager OfferingsManager { get; } = new();

    public static OfferingsFrame? OfferingsFrame => SessionFrames.Find<OfferingsFrame>();
}
