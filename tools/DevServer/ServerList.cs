using System.Threading.Tasks;
using Microsoft.AspNetCore.Http;

namespace DevServer;

/// <summary>The game servers for whoever asks the API. The content server has the same list as a file.</summary>
sealed class ServerList(ContentFiles content)
{
    const string FileName = "ServerList.json";

    internal Task Answer(HttpContext context)
    {
        byte[]? list = content.Read(FileName);
        IResult answer = list == null ? Results.NotFound() : Results.Bytes(list, "application/json");
        return answer.ExecuteAsync(context);
    }
}
