import { toSearchTerms } from '@/utils/text/latinise';

/**
 * Asks a server for a typed term in each spelling that names may have there. Resolves to the records of all answers,
 * each once.
 */
export async function askForTerm<T extends { id: string }>(
  typed: string,
  ask: (term: string) => Promise<T[] | undefined>,
): Promise<T[]> {
  return withoutRepeated(await Promise.all(toSearchTerms(typed).map(ask)));
}

export function withoutRepeated<T extends { id: string }>(answers: readonly (readonly T[] | undefined)[]): T[] {
  const records = answers.flatMap((answer) => answer ?? []);
  return [...new Map(records.map((record) => [record.id, record])).values()];
}
