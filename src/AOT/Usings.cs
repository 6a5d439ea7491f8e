// Both the platform and this library have a List, a Dictionary, a Queue and a HashSet. A plain name is the
// platform's; ours is written with its prefix, as in Fx.List<T>. Of the two classes Unsafe the plain one is ours.
global using Fx = Morvek.Collections.Generic;
global using Sys = System.Collections.Generic;
global using Random = System.Random;
global using SysUnsafe = System.Runtime.CompilerServices.Unsafe;
global using EngineLogType = Engine.LogType;
global using AssemblyID = Morvek.Base.UtilsExtensions.AssemblyID;
