export const slicesOf = <T>(list: readonly T[], size: number): T[][] =>
  Array.from({ length: Math.ceil(list.length / size) }, (_, i) => list.slice(i * size, (i + 1) * size));

/** For lists too long for one request: sends a request for each slice at the same time, and joins the answers. */
export const askInSlices = async <T, Answer>(
  list: readonly T[],
  size: number,
  ask: (slice: T[]) => Promise<Answer[]>,
): Promise<Answer[]> => (await Promise.all(slicesOf(list, size).map(ask))).flat();
