/*
 * Tests and joins texts that may be null; the separator stays between empty sides.
 */
namespace Morvek.Core;

public static class StringExtensions
{
    public static bool IsNullOrWhiteSpace(this string? text) => string.IsNullOrWhiteSpace(text);

    public static string Join(string? separator, string? left, string? right) => string.Concat(left, separator, right);
}
