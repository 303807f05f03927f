import { fetchArchivedChannels, fetchChannels, fetchSharedChannels } from '@/actions/remote/load_channels';
import type { ApiChannel } from '@/types/channel';

export const PUBLIC = 'public';
export const ARCHIVED = 'archived';
export const SHARED = 'shared';

/** What the list shows of a team's channels. */
export type Kind = typeof PUBLIC | typeof ARCHIVED | typeof SHARED;

type IdsOfJoined = ReadonlySet<string>;

/** `isOffered` is for the pages, which hold channels of the kind alone. */
export const KINDS = {
  [PUBLIC]: { fetchPage: fetchChannels, isOffered: isNew },
  [ARCHIVED]: { fetchPage: fetchArchivedChannels, isOffered: () => true },
  [SHARED]: { fetchPage: fetchSharedChannels, isOffered: isNew },
};

function isNew({ id }: ApiChannel, joined: IdsOfJoined) {
  return !joined.has(id);
}

/** For a search, which finds all kinds. */
export const filterChannelsByType = (channels: readonly ApiChannel[], joined: IdsOfJoined, kind: Kind) =>
  channels.filter((channel) =>
    kind === ARCHIVED
      ? channel.delete_at
      : !channel.delete_at && Boolean(channel.shared) === (kind === SHARED) && isNew(channel, joined),
  );
