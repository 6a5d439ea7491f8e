using System;
using System.IO;
using DevServer;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.DependencyInjection;

if (args is not [var package, var folder, "--port" or "--socket", var text] || !ushort.TryParse(text, out ushort number))
{
    Console.Error.WriteLine("""
        Stands in for the servers of the game: content files, server list, beacons, uploaded logs.

        DevServer <base.apk> <data folder> --port N      on a port of this machine, until it is stopped
        DevServer <base.apk> <data folder> --socket N    on a listening socket that it inherits, until its input ends
        """);
    return 2;
}
bool isOwned = args[2] == "--socket";

var builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions());
builder.WebHost.UseKestrelCore().ConfigureKestrel(options =>
{
    options.Limits.MaxRequestBodySize = Beacons.LargestBody;
    if (isOwned) options.ListenHandle(number);
    else options.ListenLocalhost(number);
});
builder.Services.AddRoutingCore();

using var log = new RequestLog(Path.Combine(folder, "requests.log"));
var content = new ContentFiles(package);
var app = builder.Build();
app.Use(log.Write);
app.MapPost("/gather/dot", Beacons.Take);
app.MapPost("/getServerList", new ServerList(content).Answer);
app.MapPost("/Trailspire/api/log/up", new Uploads(Path.Combine(folder, "uploads")).Take);
app.MapMethods("/{**path}", [HttpMethods.Get, HttpMethods.Head], content.Send);

if (!isOwned)
{
    await app.RunAsync();
    return 0;
}
await app.StartAsync();
// The system closes the other end however the owner dies. Signals to a terminal reach both, and the owner may still have something to send.
await Console.OpenStandardInput().CopyToAsync(Stream.Null);
return 0;
