/*
 * Answers a console command with the name of the active scene and one line per thing, read from
 * the World component on the object that SampleRules.Enter names "World"; without one the answer
 * is empty.
 */
using System.Globalization;
using System.Linq;
using Engine;

namespace PlumeGame;

/// <summary>Tells where things are in a place, for whoever has the console.</summary>
public static class PlaceConsole
{
    [ConsoleMethod("place", "Tells the place, and where in it the hero, the way out, the acorns and the lanterns are")]
    public static string Tell()
    {
        if (GameObject.Find("World")?.GetComponent<World>() is not { } world) return "";
        string[] things =
        [
            Write("hero", world.HeroPlace), Write("way", world.WayPlace),
            .. world.Acorns.Places.Select(static at => Write("acorn", at)), .. world.Lanterns.Select(static lantern => Write("lantern", lantern.position)),
        ];
        return $"{SceneManager.GetActiveScene().name}\n{string.Join('\n', things)}";
    }

    /// <summary>
    /// Height is left out, and the invariant culture keeps the decimal point on every system: "hero
    /// 1.50 -3.25".
    /// </summary>
    static string Write(string name, Vector3 at) => string.Create(CultureInfo.InvariantCulture, $"{name} {at.x:0.00} {at.z:0.00}");
}
