// There is one scene and one set of open archives.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
