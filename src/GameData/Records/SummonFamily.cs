/*
 * Numbers the families of summons by which target filters such as SpecificSummonFamilyFilterData
 * choose creatures. Each number is written out, from 0 to 87 without a gap, so moving a name
 * changes no value.
 */
namespace com.corvane.zep.data;

public enum SummonFamily
{
    /// <summary>
    /// None is 0, so a filter's Family that is never set holds None.
    /// </summary>
    None = 0, Grask = 1, Yarrin = 2, Solunne = 3, Grubble = 4, Skarn = 5, Sanguel = 6, Wardel = 7, Tumbrix = 8, Tickord = 9,
    Faunrel = 10, Plurion = 11, Tanglet = 12, Fluffet = 13, Woolum = 14, Wolvek = 15, Grubling = 16, Barkhorn = 17, Hopsel = 18,
    Rat = 19, Drevvin = 20, Vampire = 21, Stonel = 22, Beetrin = 23, Chirrel = 24, Slimmet = 25, Stridel = 26, Moine = 27,
    Bonrat = 28, Carrovel = 29, Jelly = 30, Murmeek = 31, Thornel = 32, BrotherhoodOfTheFluffet = 33, Unknown = 34, Runelk = 35,
    Mewket = 36, Skullby = 37, Palmkin = 38, Grumox = 39, Finlow = 40, Glubber = 41, Rookwin = 42, Doll = 43, Houndar = 44,
    Maskov = 45, Fusken = 46, Bandit = 47, Chimelle = 48, Boo = 49, Grukk = 50, Cochon = 51, Pricklet = 52, Crapaud = 53,
    WintrelCreature = 54, Dragon = 55, Portanel = 56, Epouvantail = 57, Puddrik = 58, Squirmet = 59, Justicier = 60,
    Tentarok = 61, Buzzlet = 62, Princesse = 63, Quillhog = 64, Plante = 65, Polter = 66, Puce = 67, Requin = 68, Gullmire = 69,
    Plinket = 70, Steamer = 71, Hornack = 72, Brutlek = 73, Dwarf = 74, Loot = 75, Chest = 76, Valcrest = 77, Morbane = 78,
    /// <summary>
    /// 88 is the next free number; C# accepts a number used twice, and the two names would then
    /// compare equal.
    /// </summary>
    Trap = 79, Muzzwick = 80, Drevrager = 81, Goule = 82, Fratrie = 83, Brewlin = 84, Portonel = 85, Fan = 86, Emberblade = 87,
}
