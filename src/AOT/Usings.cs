global using AssemblyID = Morvek.Base.UtilsExtensions.AssemblyID;
