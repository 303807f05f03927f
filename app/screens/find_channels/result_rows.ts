import type { ChannelModel } from '@/database/models/channel';
import type { UserModel } from '@/database/models/user';
import type { ApiChannel } from '@/types/channel';
import { sortChannelsByDisplayName } from '@/utils/channel/channel';
import { collator } from '@/utils/text/collator';
import { searchForm } from '@/utils/text/latinise';
import { displayUsername } from '@/utils/user/user';
import { type Found, MAX_RESULTS } from './found';

/** The row that opens the list of threads. */
export const THREADS = 'thread';

/** Channels from the server, of which the user may not be a member, are `ApiChannel`s. */
export type Row = typeof THREADS | ChannelModel | UserModel | ApiChannel;

interface View {
  term: string;
  /** The text of the row for threads, if threads are on. */
  threads?: string;
  /** The teams that the user belongs to. */
  teamIds: ReadonlySet<string>;
  currentTeamId: string;
  /** Whether the server lets people view archived channels. */
  showsArchived: boolean;
  locale: string;
  teammateNameDisplay: string;
}

/** One more than `MAX_RESULTS`, so that a full list doesn't look as if it were complete. */
const MAX_ROWS = MAX_RESULTS + 1;

/** So many rows are kept for people, and for channels of teams, however much else matches. */
const ROWS_FOR_EACH = 5;

/** Puts the best matches first. A group of results is only added if those before it don't fill the list. */
export function resultRows(stored: Found, fromServer: readonly ApiChannel[], view: View): Row[] {
  const { locale } = view;
  const live = stored.channelsNamed.filter(({ deleteAt }) => !deleteAt);
  const found = view.showsArchived ? stored : { ...stored, channelsNamed: live, archivedChannels: [] };
  const wanted = searchForm(view.term);
  const offered = sortOffered(fromServer, view);
  const byName = (a: ChannelModel | ApiChannel, b: ChannelModel | ApiChannel) =>
    sortChannelsByDisplayName(locale, a, b);

  const rows: Row[] = withoutRepeated([
    ...(view.threads && searchForm(view.threads).startsWith(wanted) ? ([THREADS] as const) : []),
    ...ownTeamFirst(live, view),
    ...ownTeamFirst(found.channelsMatchStart, view),
  ]);
  // Archived channels and those to join are never missed, but don't come first: Enter opens that row, or joins it.
  const isNamed = (channel: ApiChannel) => searchForm(channel.display_name) === wanted;
  const namesakes = withoutRepeated([
    ...found.channelsNamed,
    ...[...offered.startWith, ...offered.archived].filter(isNamed),
  ])
    .filter((row) => !rows.includes(row))
    .slice(0, ROWS_FOR_EACH);
  const groups: (() => Row[])[] = [
    () => [...ownTeamFirst(found.channelsMatch, view)],
    () => found.usersMatchStart,
    () => found.archivedChannels.toSorted(byName),
    () => offered.startWith.toSorted(sortByLastPostAt),
    () => [...found.usersMatch, ...offered.matches].toSorted(sortByUserOrChannel(view)).slice(0, MAX_ROWS),
    () => offered.archived.toSorted(byName),
  ];
  for (const group of groups) if (rows.length < MAX_RESULTS) rows.push(...group());
  return cut(withoutRepeated(rows), found, namesakes);
}

/** The channel with the oldest last post comes first. */
export const sortByLastPostAt = (a: Pick<ApiChannel, 'last_post_at'>, b: Pick<ApiChannel, 'last_post_at'>): number =>
  a.last_post_at - b.last_post_at;

/** Compares people and channels by their names. */
export function sortByUserOrChannel({ locale, teammateNameDisplay }: Pick<View, 'locale' | 'teammateNameDisplay'>) {
  const { compare } = collator(locale);
  const nameOf = (row: UserModel | ApiChannel) =>
    'display_name' in row ? row.display_name : displayUsername(row, { locale, teammateNameDisplay });
  return (a: UserModel | ApiChannel, b: UserModel | ApiChannel) => compare(nameOf(a), nameOf(b));
}

/** Each team has a "Town Square". Of channels with the same name, that of the current team moves to the first place. */
function ownTeamFirst(channels: readonly ChannelModel[], { currentTeamId }: View): Iterable<ChannelModel> {
  const isOwn = ({ teamId }: ChannelModel) => teamId === currentTeamId;
  const own = new Map(channels.filter(isOwn).map((channel) => [channel.displayName, channel]));
  const withOwn = (channel: ChannelModel) =>
    isOwn(channel) ? channel : [own.get(channel.displayName) ?? channel, channel];
  return new Set(channels.flatMap(withOwn));
}

/** Drops the last rows of a long list, but neither `namesakes` nor the best people and the best channels of teams. */
function cut(rows: Row[], { usersMatchStart, usersMatch }: Found, namesakes: readonly Row[]): Row[] {
  const people = withoutRepeated([...usersMatchStart, ...usersMatch]).slice(0, ROWS_FOR_EACH);
  const channels = rows.filter((row) => row !== THREADS && 'teamId' in row && row.teamId).slice(0, ROWS_FOR_EACH);
  const kept = new Set([...channels, ...people, ...namesakes]);
  let room = MAX_ROWS - kept.size;
  return withoutRepeated([...rows, ...people, ...namesakes]).filter((row) => kept.has(row) || room-- > 0);
}

function withoutRepeated(rows: readonly Row[]): Row[] {
  const keys = new Set<string>();
  return rows.filter((row) => !keys.has(keyOf(row)) && keys.add(keyOf(row)));
}

export const keyOf = (row: Row): string => (row === THREADS ? row : row.id);

/** The server's channels that match the current term. They may be the results of an earlier one. */
function sortOffered(channels: readonly ApiChannel[], { term, teamIds, showsArchived }: View) {
  const wanted = searchForm(term);
  const placeIn = new Map(channels.map((channel) => [channel, searchForm(channel.display_name).indexOf(wanted)]));
  const matching = channels.filter((channel) => teamIds.has(channel.team_id) && placeIn.get(channel) !== -1);
  const open = matching.filter(({ delete_at }) => !delete_at);
  return {
    archived: matching.filter(({ delete_at }) => delete_at && showsArchived),
    startWith: open.filter((channel) => placeIn.get(channel) === 0),
    matches: open.filter((channel) => placeIn.get(channel) !== 0),
  };
}
