using System.Collections.Generic;

namespace Morvek.Base;

public class CsvRow : List<string?>
{
    public const string Separators = "\",\n";

    /// <summary>The line that the row was last read from.</summary>
    public string? LineText { get; set; }
}
