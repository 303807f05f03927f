/** Wraps `make` so that it runs once for each source object. What it made is kept for as long as that object lives. */
export function onceForEach<Source extends object, Made extends object>(make: (source: Source) => Made) {
  const kept = new WeakMap<Source, Made>();
  return (source: Source): Made => {
    const made = kept.get(source) ?? make(source);
    kept.set(source, made);
    return made;
  };
}
