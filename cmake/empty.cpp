// The source of a target that has none of its own.
