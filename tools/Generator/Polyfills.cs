namespace System.Runtime.CompilerServices;

/// <summary>Lets records compile for the framework that the compiler loads.</summary>
internal static class IsExternalInit;
