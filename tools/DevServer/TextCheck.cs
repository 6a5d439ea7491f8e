/*
 * Checks the signature of a posted form, then searches its text for refused words, and answers
 * both outcomes as JSON. The verdict stands in the body's code and action; the HTTP status is not
 * changed, even for a wrong signature.
 */
using System;
using System.Linq;
using System.Security.Cryptography;
using System.Text;
using System.Threading.Tasks;
using Microsoft.AspNetCore.Http;

namespace DevServer;

/// <summary>Says whether a text may be shown to others. The question is signed with a key that the game's settings hold too.</summary>
sealed class TextCheck(string secretKey)
{
    const int Passes = 0, Deletes = 2, WrongSignature = 410;

    static readonly string[] s_refused = ["casino", "jackpot", "赌场"];

    /// <summary>
    /// Finds a word inside longer ones too, in either case: "Casinos" is refused.
    /// </summary>
    internal static bool Refuses(string text) => s_refused.Any(word => text.Contains(word, StringComparison.OrdinalIgnoreCase));

    internal async Task Answer(HttpContext context)
    {
        IFormCollection form = context.Request.HasFormContentType ? await context.Request.ReadFormAsync() : FormCollection.Empty;
        // Sender and server must join the fields in the same order, whatever order they came in:
        // b=2 and a=1 give "a1b2", and the key follows.
        var signedFields = form.Where(static field => field.Key != "signature").OrderBy(static field => field.Key, StringComparer.Ordinal);
        string signed = string.Concat(signedFields.Select(static field => field.Key + field.Value));
        string signature = Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(signed + secretKey)));
        if (form["signature"] != signature)
        {
            await context.Response.WriteAsJsonAsync(new { code = WrongSignature, msg = "signature" });
            return;
        }
        var antispam = new { action = Refuses(form["content"].ToString()) ? Deletes : Passes, taskId = $"{Guid.NewGuid():n}" };
        await context.Response.WriteAsJsonAsync(new { code = 200, msg = "ok", result = new { antispam } });
    }
}
