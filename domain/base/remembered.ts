/**
 * Memoization: works something out once for each object, and remembers it for as long as the object lives. Meant for
 * what is never changed in place: parts of the pair's state, and materials of the catalogue.
 */
export function remembered<Subject extends object, Result>(
  work: (subject: Subject) => Result,
): (subject: Subject) => Result {
  const known = new WeakMap<Subject, { result: Result }>();
  return (subject) => {
    let entry = known.get(subject);
    if (!entry) {
      entry = { result: work(subject) };
      known.set(subject, entry);
    }
    return entry.result;
  };
}
