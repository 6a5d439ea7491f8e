using Engine;
using Morvek.Base;

// Logs and returns, without a word to the logger that this is the end.
new HeadlessHost(new HostOptions { Profile = HostProfile.SimulatedAndroid with { Root = args[0] } }).Start();
for (int i = 0; i < 1000; i++) ULogFile.Shared.instance.Log("{0}", i);
