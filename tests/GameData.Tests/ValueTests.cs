/*
 * Coordinates compare by value, add axis by axis and know their neighbours; a Guid survives the
 * trip through two 64-bit halves and back.
 */
using Corvane.ZEP.Values;

namespace GameData.Tests;

public class ValueTests
{
    [Fact]
    public void Cells_are_compared_by_value()
    {
        var cell = new Coords(2, 3);
        Assert.True(cell == new Coords(2, 3) && cell != new Coords(3, 2) && cell != null && (Coords?)null == null);
        Assert.Single(new HashSet<Coords> { cell, cell.Copy() });
        Assert.Equal("x: 4, y: -3", (new Coords(1, 2) + new Coords(3, -5)).ToString());
    }

    /// <summary>
    /// One step along one axis counts; the diagonal (3, 4), the cell itself and (2, 5), two steps
    /// off, do not.
    /// </summary>
    [Theory]
    [InlineData(2, 4, true)]
    [InlineData(1, 3, true)]
    [InlineData(3, 4, false)]
    [InlineData(2, 3, false)]
    [InlineData(2, 5, false)]
    public void Neighbours_share_a_side(int x, int y, bool adjacent) => Assert.Equal(adjacent, new Coords(2, 3).IsAdjacent(new(x, y)));

    [Fact]
    public void A_guid_travels_as_the_two_halves_of_its_text()
    {
        var guid = Guid.Parse("0f8fad5b-d9cb-469f-a165-70867728950e");
        var uuid = guid.ToUuid();
        // Each half is sixteen hex digits in printed order, unlike Guid.ToByteArray, which swaps
        // bytes within the first three groups.
        Assert.Equal((0x0f8fad5bd9cb469ful, 0xa16570867728950eul), (uuid.HighBits, uuid.LowBits));
        Assert.Equal(guid, uuid.ToGuid());
        Assert.Equal(Guid.Empty, GuidExtensions.ToGuid(null));
    }
}
