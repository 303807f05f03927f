/** Makes something once for each object that it depends on, and keeps it for as long as that object lives. */
export function onceForEach<Source extends object, Made extends object>(make: (source: Source) => Made) {
  const kept = new WeakMap<Source, Made>();
  return (source: Source): Made => {
    const made = kept.get(source) ?? make(source);
    kept.set(source, made);
    return made;
  };
}
