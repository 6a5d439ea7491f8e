/*
 * Tests reading and writing of comma-separated tables. CsvFile handles whole tables, while
 * CsvFileReader fills one row object from a stream or a single line. The two differ on empty
 * lines: a loaded table keeps them as rows without cells, and the row reader passes over them.
 */
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;

namespace Morvek.Base.Tests;

public class CsvTests
{
    /// <summary>
    /// Joins cells with a bar and rows with a slash, so empty cells and empty rows stay visible.
    /// </summary>
    static string Join(IEnumerable<IEnumerable<string?>> table) => string.Join('/', table.Select(row => string.Join('|', row)));

    [Theory]
    [InlineData("a,b\nc,d\n", "a|b/c|d")]
    [InlineData("a,b\r\n\r\nc", "a|b//c")]
    [InlineData("a,b,", "a|b|")]
    [InlineData("a,b,\n", "a|b|")]
    [InlineData("\"x,\"\"y\"\"\nz\"w,1", "x,\"y\"\nzw|1")]
    [InlineData("\"open", "open")]
    [InlineData("a\n", "a")]
    [InlineData("日,é", "日|é")]
    public void Tables_are_read_with_quotes_and_lines_in_cells(string text, string expected) =>
        Assert.Equal(expected, Join(CsvFile.Load(new MemoryStream(Encoding.UTF8.GetBytes(text)))));

    [Fact]
    public void What_is_saved_is_read_back()
    {
        string file = Path.GetTempFileName();
        List<List<string?>?> table = [["a,b", "say \"x\"", null], null, ["two\nlines", "日"]];
        CsvFile.Save(file, table, withBOM: true);
        // The null cell comes back as an empty one and the null row isn't written. The byte order
        // mark makes the text readable as UTF-8 although utf8 is false.
        Assert.Equal("a,b|say \"x\"|/two\nlines|日", Join(CsvFile.Load(file, utf8: false)));
        CsvFile.Save(file, table, escapeNewline: true);
        // The line break is saved as a backslash and an n, and loading doesn't turn it back.
        Assert.Equal("two\\nlines", CsvFile.Load(file)[1][0]);
        File.Delete(file);
    }

    [Fact]
    public void Lines_fill_a_row_that_is_used_again()
    {
        var row = new CsvRow();
        Assert.True(CsvFileReader.ReadRow("\"a\"\"b\",,c", row));
        Assert.Equal(["a\"b", "", "c"], row);
        Assert.True(CsvFileReader.ReadRow("d,", row));
        Assert.Equal(["d", ""], row);
        // An empty line is refused and leaves the former cells in the row, so the result has to be
        // checked before the row is used.
        Assert.False(CsvFileReader.ReadRow("", row));
        Assert.Equal(["d", ""], row);
        Assert.True(CsvFileReader.ReadRow("\"e\"", row));
        Assert.Equal(["e"], row);
    }

    [Fact]
    public void Empty_lines_do_not_end_a_table()
    {
        using var reader = new CsvFileReader(new MemoryStream("a,b\n\n\r\nc,d\n\n"u8.ToArray()));
        var row = new CsvRow();
        string read = "";
        while (reader.ReadRow(row)) read += string.Join('-', row) + ' ';
        Assert.Equal("a-b c-d ", read);
    }
}
