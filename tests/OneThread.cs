// The engine belongs to one thread: all tests of a project, also after an await, run on it.
[assembly: Xunit.v3.Parallelization(MaxThreads = 1, Algorithm = Xunit.Sdk.ParallelAlgorithm.Aggressive)]
