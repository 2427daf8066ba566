// There is one scene, one window and one clock a process.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
