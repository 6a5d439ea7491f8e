using System.Threading.Tasks;
using Microsoft.AspNetCore.Http;

namespace DevServer;

/// <summary>Answers the API that lists the game servers, with the file that the content server offers too.</summary>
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
