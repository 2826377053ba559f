// A module without sources yet still has an object.
