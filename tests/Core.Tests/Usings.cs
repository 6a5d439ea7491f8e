// The binding has members of these names, which tests import.
global using Assert = Xunit.Assert;
global using GC = System.GC;
