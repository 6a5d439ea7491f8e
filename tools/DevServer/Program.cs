/*
 * Serves HTTP through a chain of middleware and routes, and the game protocol on a second
 * listening socket, in one process. With --port it binds both sockets itself and runs until it is
 * stopped; with --sockets it takes over two inherited ones and ends once its input has closed and
 * Games.WaitForLast has returned. The package is read before anything listens, so a damaged one
 * ends the program with 1; wrong arguments give 2.
 */
using System;
using System.IO;
using System.Net;
using System.Net.Sockets;
using System.Threading;
using DevServer;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.DependencyInjection;

int first = 0, second = 0;
bool isOwned = args is [_, _, "--sockets", var web, var game] && int.TryParse(web, out first) && int.TryParse(game, out second);
// Port 0 is refused because the game server's port is counted from this one: --port 8000 puts it
// on 8001.
if (!isOwned && !(args is [_, _, "--port", var port] && ushort.TryParse(port, out ushort number) && (first = number) > 0))
{
    Console.Error.WriteLine("""
        Stands in for the servers of the game: content files, server list, accounts, game server, text check, beacons, uploaded logs.

        DevServer <base.apk> <data folder> --port N         on port N of this machine, the game server on the one above it, until it is stopped
        DevServer <base.apk> <data folder> --sockets N M    on two listening sockets that it inherits, until its input ends and no game holds the file "games"
        """);
    return 2;
}
string folder = args[1];
Directory.CreateDirectory(folder);

var builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions());
builder.WebHost.UseKestrelCore().ConfigureKestrel(options =>
{
    // Holds for each request whose handler sets no limit of its own, as Uploads.Take does.
    options.Limits.MaxRequestBodySize = Beacons.LargestBody;
    if (isOwned) options.ListenHandle((ulong)first);
    else options.ListenLocalhost(first);
});
builder.Services.AddRoutingCore();

using var log = new RequestLog(Path.Combine(folder, "requests.log"));
var content = new ContentFiles(args[0]);
if (Settings.TryRead(content) is not { } settings) return 1;
var accounts = new Accounts(folder);
var games = new GameServer(new Players(folder), accounts, Convert.FromHexString(settings.Find("net", "receive_key")), log);

var app = builder.Build();
// Stands first, so that it wraps all that follows and can turn its exceptions into a status.
app.Use(log.Write);
app.UseWebSockets();
app.MapWhen(static context => context.WebSockets.IsWebSocketRequest, branch => branch.Run(games.Accept));
app.MapPost("/signin", accounts.SignIn);
app.MapPost("/signup", accounts.SignUp);
app.MapPost("/names", accounts.List);
app.MapPost("/v5/text/check", new TextCheck(settings.Find("text_check", "secretKey")).Answer);
app.MapPost("/gather/dot", Beacons.Take);
app.MapPost("/getServerList", new ServerList(content).Answer);
app.MapPost("/Trailspire/api/log/up", new Uploads(Path.Combine(folder, "uploads"), settings.Find("log_upload", "key")).Take);
// The least specific pattern: the fixed addresses above win for POST, while a GET of any path
// comes here.
app.MapMethods("/{**path}", [HttpMethods.Get, HttpMethods.Head], content.Send);

using var end = new CancellationTokenSource();
using Socket listener = isOwned ? new Socket(new SafeSocketHandle(second, true)) : new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
// An inherited socket listens already; binding it again would fail.
if (!isOwned)
{
    listener.Bind(new IPEndPoint(IPAddress.Loopback, first + 1));
    listener.Listen();
}
_ = games.Listen(listener, end.Token);

if (!isOwned)
{
    await app.RunAsync();
    return 0;
}
await app.StartAsync();
// The input ends with the game that started this server, however that dies. Signals are no sign: a terminal sends them to both, and the game may
// still have something to send.
await Console.OpenStandardInput().CopyToAsync(Stream.Null);
// While this file is open, no other game can begin to use this server.
using FileStream? alone = await Games.WaitForLast(folder);
// Stops the game listener while the file "games" is still held.
end.Cancel();
return 0;
