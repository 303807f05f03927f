import { combineLatest } from 'rxjs';
import { observeCanDeleteBookmarks, observeCanEditBookmarks } from '@/database/queries/bookmark';
import {
  observeCanDownloadFiles,
  observeCanUploadFiles,
  observeConfigBooleanValue,
  observeConfigValue,
} from '@/database/queries/config';
import { observeCurrentUserId } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { ChannelBookmarksView } from './ChannelBookmarksView';
import { observeBookmarksWithFiles } from './observe_bookmarks';

/** The links and files that are bookmarked in a channel, in a row that scrolls. */
export const ChannelBookmarks = withObservables(['channelId'], ({ database, channelId }) => ({
  bookmarks: observeBookmarksWithFiles(database, channelId),
  rights: combineLatest({
    canDeleteBookmarks: observeCanDeleteBookmarks(database, channelId),
    canDownloadFiles: observeCanDownloadFiles(database),
    canEditBookmarks: observeCanEditBookmarks(database, channelId),
    publicLinkEnabled: observeConfigBooleanValue(database, 'EnablePublicLink'),
  }),
  canUploadFiles: observeCanUploadFiles(database),
  currentUserId: observeCurrentUserId(database),
  siteURL: observeConfigValue(database, 'SiteURL'),
}))(ChannelBookmarksView);
