// Both the platform and this library have a List, a Dictionary, a Queue and a HashSet. A plain name is the
// platform's; ours is written with its prefix, as in Fx.List<T>.
global using Fx = Morvek.Collections.Generic;
global using Random = System.Random;
