import type { ApiUser } from '@/types/user';
import { toSearchTerm, toSearchTerms } from '@/utils/text/latinise';
import { filterProfilesMatchingTerm } from '@/utils/user/user';

type Ask<T> = (term: string) => Promise<T[] | undefined>;

/**
 * Asks a server for a typed term in each spelling that names may have there. Resolves to the records of all answers,
 * each once.
 */
export const askForTerm = <T extends { id: string }>(typed: string, ask: Ask<T>): Promise<T[]> =>
  askForEach(toSearchTerms(typed), ask);

let newestName = '';

/**
 * Asks a server for people by a typed name. Servers compare the first and the last name one by one: if they know nobody
 * called 최지훈, as Koreans write a full name, they are asked for 최 지훈 and 최지 훈. That is left out when somebody has
 * typed on and another name is searched.
 */
export async function askForPeople(typed: string, ask: Ask<ApiUser>): Promise<ApiUser[]> {
  newestName = typed;
  const found = await askForTerm(typed, ask);
  if (found.length || newestName !== typed) return found;
  return filterProfilesMatchingTerm(await askForEach(withBlank(toSearchTerm(typed).trim()), ask), typed);
}

/** What may be an East Asian's full name. A longer text is none, and would lead to many requests. */
const FULL_NAME = /^[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}ー가-힣]{2,8}$/u;

/** The name with a blank at each place where the first or the last name may end. */
function withBlank(name: string): string[] {
  const letters = FULL_NAME.test(name) ? [...name] : [];
  return letters.slice(1).map((_, at) => letters.toSpliced(at + 1, 0, ' ').join(''));
}

async function askForEach<T extends { id: string }>(terms: readonly string[], ask: Ask<T>): Promise<T[]> {
  const records = (await Promise.all(terms.map(ask))).flatMap((answer) => answer ?? []);
  return [...new Map(records.map((record) => [record.id, record])).values()];
}
