import { fetchArchivedChannels, fetchChannels, fetchSharedChannels } from '@/actions/remote/load_channels';
import type { ApiChannel } from '@/types/channel';

export const PUBLIC = 'public';
export const ARCHIVED = 'archived';
export const SHARED = 'shared';

/** The kinds of channels that the list can show. */
export type Kind = typeof PUBLIC | typeof ARCHIVED | typeof SHARED;

type IdsOfJoined = ReadonlySet<string>;

/** `isOffered` filters the fetched pages, which only contain channels of that kind. */
export const KINDS = {
  [PUBLIC]: { fetchPage: fetchChannels, isOffered: isNew },
  [ARCHIVED]: { fetchPage: fetchArchivedChannels, isOffered: () => true },
  [SHARED]: { fetchPage: fetchSharedChannels, isOffered: isNew },
};

function isNew({ id }: ApiChannel, joined: IdsOfJoined) {
  return !joined.has(id);
}

/** The channels that the user isn't in. @public */
export const filterJoinedChannels = (channels: readonly ApiChannel[], joined: IdsOfJoined) =>
  channels.filter((channel) => isNew(channel, joined));

/** Filters the results of a search, which contain channels of all kinds. */
export const filterChannelsByType = (channels: readonly ApiChannel[], joined: IdsOfJoined, kind: Kind) =>
  channels.filter((channel) =>
    kind === ARCHIVED
      ? channel.delete_at
      : !channel.delete_at && Boolean(channel.shared) === (kind === SHARED) && isNew(channel, joined),
  );
