import type { ChannelModel } from '@/database/models/channel';
import type { UserModel } from '@/database/models/user';
import type { ApiChannel } from '@/types/channel';
import { sortChannelsByDisplayName } from '@/utils/channel/channel';
import { collator } from '@/utils/text/collator';
import { displayUsername } from '@/utils/user/user';
import { type Found, MAX_RESULTS } from './found';

/** Leads to the threads. */
export const THREADS = 'thread';

/** A channel that the server knows, which the user may not be in, is one as the server sends it. */
export type Row = typeof THREADS | ChannelModel | UserModel | ApiChannel;

interface View {
  term: string;
  /** What the threads are called, while there are any. */
  threads?: string;
  /** Those that the user is in. */
  teamIds: ReadonlySet<string>;
  locale: string;
  teammateNameDisplay: string;
}

/** One more than is searched for: nobody takes it for the end. */
const MAX_ROWS = MAX_RESULTS + 1;

/** The best matches first. A group is only asked for while those before it don't fill the list. */
export function resultRows(found: Found, fromServer: readonly ApiChannel[], view: View): Row[] {
  const { locale } = view;
  const wanted = view.term.toLowerCase();
  const offered = sortOffered(fromServer, view);
  const byName = (a: ChannelModel | ApiChannel, b: ChannelModel | ApiChannel) =>
    sortChannelsByDisplayName(locale, a, b);

  const rows: Row[] = view.threads?.toLowerCase().startsWith(wanted) ? [THREADS] : [];
  rows.push(...found.channelsMatchStart);
  const groups: (() => Row[])[] = [
    () => found.channelsMatch,
    () => found.usersMatchStart,
    () => found.archivedChannels.toSorted(byName),
    () => offered.startWith.toSorted((a, b) => a.last_post_at - b.last_post_at),
    () => [...found.usersMatch, ...offered.matches].toSorted(byAnyName(view)).slice(0, MAX_ROWS),
    () => offered.archived.toSorted(byName),
  ];
  for (const group of groups) if (rows.length < MAX_RESULTS) rows.push(...group());
  return withoutRepeated(rows).slice(0, MAX_ROWS);
}

function withoutRepeated(rows: readonly Row[]): Row[] {
  const keys = new Set<string>();
  return rows.filter((row) => !keys.has(keyOf(row)) && keys.add(keyOf(row)));
}

export const keyOf = (row: Row): string => (row === THREADS ? row : row.id);

/** Those of the server that may still be offered: they are from an earlier term, perhaps. */
function sortOffered(channels: readonly ApiChannel[], { term, teamIds }: View) {
  const wanted = term.toLowerCase();
  const nameOf = ({ display_name }: ApiChannel) => display_name.toLowerCase();
  const matching = channels.filter((channel) => teamIds.has(channel.team_id) && nameOf(channel).includes(wanted));
  const open = matching.filter(({ delete_at }) => !delete_at);
  return {
    archived: matching.filter(({ delete_at }) => delete_at),
    startWith: open.filter((channel) => nameOf(channel).startsWith(wanted)),
    matches: open.filter((channel) => !nameOf(channel).startsWith(wanted)),
  };
}

function byAnyName({ locale, teammateNameDisplay }: View) {
  const { compare } = collator(locale);
  const nameOf = (row: UserModel | ApiChannel) =>
    ('display_name' in row ? row.display_name : displayUsername(row, { locale, teammateNameDisplay })).toLowerCase();
  return (a: UserModel | ApiChannel, b: UserModel | ApiChannel) => compare(nameOf(a), nameOf(b));
}
