/*
 * Connects the footer's view to the database. The item's post, if it has one, decides the author
 * and channel, with the item's own ids as a substitute; names, settings and permissions are
 * observed beside them. When `item` changes the observables are built anew, and a change in the
 * database reaches the view as new properties.
 */
import { map, of, switchMap } from 'rxjs';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import { General } from '@/constants';
import type { Database } from '@/database/objects/database';
import { observeChannel, observeCurrentChannel } from '@/database/queries/channel';
import { observeCanDownloadFiles, observeConfigBooleanValue } from '@/database/queries/config';
import { observePost } from '@/database/queries/post';
import { observeCurrentUserId } from '@/database/queries/system';
import { observeTeammateNameDisplay, observeUser } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { FooterView } from './FooterView';

/** Shows who shared the current item and where, and the buttons for downloading, sharing and so on. */
export const Footer = withObservables(['item'], ({ database, item }: { database: Database; item: GalleryItem }) => {
  // `of(undefined)` still emits once, so the streams derived from it have a value for items
  // without a post.
  const post = item.postId ? observePost(database, item.postId) : of(undefined);
  const channel = post.pipe(
    map((post) => post?.channelId || item.channelId),
    switchMap((channelId) => {
      if (channelId) return observeChannel(database, channelId);
      // The current channel is assumed only for items without a post. If there is a post but its
      // channel is unknown, the name stays empty, so that no wrong channel is shown.
      return item.postId ? of(undefined) : observeCurrentChannel(database);
    }),
  );
  return {
    postProps: post.pipe(map((post) => post?.props)),
    author: post.pipe(
      map((post) => post?.userId || item.authorId),
      switchMap((userId) => (userId ? observeUser(database, userId) : of(undefined))),
    ),
    channelName: channel.pipe(map((channel) => channel?.displayName ?? '')),
    isDirectChannel: channel.pipe(map((channel) => channel?.type === General.DM_CHANNEL)),
    currentUserId: observeCurrentUserId(database),
    teammateNameDisplay: observeTeammateNameDisplay(database),
    enablePostUsernameOverride: observeConfigBooleanValue(database, 'EnablePostUsernameOverride'),
    enablePostIconOverride: observeConfigBooleanValue(database, 'EnablePostIconOverride'),
    publicLinkEnabled: observeConfigBooleanValue(database, 'EnablePublicLink'),
    canDownloadFiles: observeCanDownloadFiles(database),
  };
})(FooterView);
