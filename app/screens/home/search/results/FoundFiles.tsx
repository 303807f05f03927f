/*
 * Supplies `FileResults` with what it needs from the database, and subscribes anew when
 * `fileChannelIds` changes. Channels are watched by `display_name`, so a renamed channel shows its
 * new name, and are cut down to plain objects with an id and a name. The remaining props pass
 * through.
 */
import { map } from 'rxjs';
import { FileResults } from '@/components/file/results/FileResults';
import type { Database } from '@/database/objects/database';
import { queryChannelsById } from '@/database/queries/channel';
import { observeCanDownloadFiles, observeConfigBooleanValue } from '@/database/queries/config';
import { observeClock } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';

export const FoundFiles = withObservables(
  ['fileChannelIds'],
  ({ database, fileChannelIds }: { database: Database; fileChannelIds: readonly string[] }) => ({
    fileChannels: queryChannelsById(database, fileChannelIds)
      .observeWithColumns(['display_name'])
      .pipe(map((channels) => channels.map(({ id, displayName }) => ({ id, displayName })))),
    clock: observeClock(database),
    canDownloadFiles: observeCanDownloadFiles(database),
    publicLinkEnabled: observeConfigBooleanValue(database, 'EnablePublicLink'),
  }),
)(FileResults);
