namespace Engine;

public enum RuntimePlatform { OSXPlayer = 1, WindowsPlayer = 2, IPhonePlayer = 8, Android = 11, LinuxPlayer = 13, WebGLPlayer = 17 }

public enum NetworkReachability { NotReachable = 0, ReachableViaCarrierDataNetwork = 1, ReachableViaLocalAreaNetwork = 2 }

public enum ThreadPriority { Low = 0, BelowNormal = 1, Normal = 2, High = 4 }

public enum LogType { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 }

public enum LogOption { None = 0, NoStacktrace = 1 }
