/*
 * Turns a listed post into a stream of all that its options sheet needs. The stream is nested: the
 * stored post comes first, then its channel and the current user, then the facts that depend on
 * those, which `getPostRights` reduces to plain flags. When an outer value changes, `switchMap`
 * drops the inner subscriptions and starts new ones, so facts about a former channel or user don't
 * mix with current ones. `combineLatest` waits for a first value from each source, so a single
 * silent source holds back the whole menu.
 */
import { combineLatest, distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { observePostTeamId } from '@/components/post/options/observe_post_team';
import { General, Permissions } from '@/constants';
import type { PostModel } from '@/database/models/post';
import type { ThreadModel } from '@/database/models/thread';
import type { Database } from '@/database/objects/database';
import { observeChannel } from '@/database/queries/channel';
import { observeConfigBooleanValue, observeConfigIntValue, observeConfigValue } from '@/database/queries/config';
import { observeIsCRTEnabled } from '@/database/queries/crt';
import { observePost, observePostSaved } from '@/database/queries/post';
import { observeReactionsForPost } from '@/database/queries/reaction';
import { observePermissionForChannel } from '@/database/queries/role';
import { observeThreadById } from '@/database/queries/thread';
import { observeCurrentUser } from '@/database/queries/user';
import { getPostIdsForCombinedUserActivityPost, isCombinedPost } from '@/utils/post/post_list';
import { isSystemAdmin } from '@/utils/user/user';
import { getPostRights, NO_EDIT_LIMIT, type Opening, type PostFacts, type PostRights } from './post_rights';

/** A stored post, or a combined post that stands for several about people joining and leaving. */
export type ListedPost = Pick<PostModel, 'id' | 'props' | 'type'>;

export interface PostMenu {
  /** For a combined post, the last of those that it stands for. */
  post: PostModel;
  rights: PostRights;
  isSaved: boolean;
  isCRTEnabled: boolean;
  /**
   * Absent when no thread is stored for the post; the sheet then has no row for following.
   */
  thread?: ThreadModel;
  teamId: string;
}

/** Emits undefined while the post isn't stored, and when it is deleted. */
export function observePostMenu(
  database: Database,
  listed: ListedPost,
  opening: Opening,
): Observable<PostMenu | undefined> {
  // For a combined post the ids are read out of its own id and the last is taken. If there are
  // none, `at(-1)` gives undefined and the listed id is used after all.
  const lastId = isCombinedPost(listed) ? getPostIdsForCombinedUserActivityPost(listed.id).at(-1) : undefined;
  // Deletion is turned into undefined before the comparison, so further changes to a deleted post
  // emit nothing new. The comparison is by identity: the same model emitted again doesn't restart
  // the inner streams, and changes within it arrive through `post.observe()`.
  return observePost(database, lastId ?? listed.id).pipe(
    map((post) => (post?.deleteAt ? undefined : post)),
    distinctUntilChanged(),
    switchMap((post) => (post ? observeStored(database, post, opening) : of(undefined))),
  );
}

const observeStored = (database: Database, post: PostModel, opening: Opening): Observable<PostMenu> =>
  combineLatest({
    post: post.observe(),
    rights: observeFacts(database, post).pipe(map((facts) => getPostRights(facts, opening))),
    isSaved: observePostSaved(database, post.id),
    isCRTEnabled: observeIsCRTEnabled(database),
    thread: observeThreadById(database, post.id),
    teamId: observePostTeamId(database, post),
  });

const observeFacts = (database: Database, post: PostModel): Observable<PostFacts> =>
  combineLatest([observeChannel(database, post.channelId), observeCurrentUser(database)]).pipe(
    switchMap(([channel, user]) => {
      // While no user is known, the post counts as someone else's.
      const isOwn = post.userId === user?.id;
      // The setting for read-only is looked up only for a known user without the administrator's
      // role in the default channel; otherwise the answer is false at once.
      const isSubjectToReadOnly = channel?.name === General.DEFAULT_CHANNEL && user && !isSystemAdmin(user.roles);
      // A permission that can't be determined counts as refused, unless the caller asks for the
      // opposite, as is done for reactions.
      const holds = (permission: string, { whenUnknown = false }: { whenUnknown?: boolean } = {}) =>
        observePermissionForChannel(database, channel, { user, permission, defaultValue: whenUnknown });
      // Editing someone else's post takes both edit permissions, so holding only the one for
      // others' posts isn't enough. Deleting takes just one, picked by ownership. Reactions are
      // counted by distinct emoji: three people with the same one make 1.
      return combineLatest({
        post: of(post),
        isOwn: of(isOwn),
        isArchived: of(Boolean(channel?.deleteAt)),
        isReadOnly: isSubjectToReadOnly
          ? observeConfigBooleanValue(database, 'ExperimentalTownSquareIsReadOnly')
          : of(false),
        may: combineLatest({
          post: holds(Permissions.CREATE_POST),
          react: holds(Permissions.ADD_REACTION, { whenUnknown: true }),
          edit: combineLatest([holds(Permissions.EDIT_POST), holds(Permissions.EDIT_OTHERS_POSTS)]).pipe(
            map(([own, others]) => own && (isOwn || others)),
          ),
          delete: holds(isOwn ? Permissions.DELETE_POST : Permissions.DELETE_OTHERS_POSTS),
        }),
        emojiCount: observeReactionsForPost(database, post.id).pipe(
          map((reactions) => new Set(reactions.map(({ emojiName }) => emojiName)).size),
        ),
        editLimit: observeConfigIntValue(database, 'PostEditTimeLimit', NO_EDIT_LIMIT),
        allowEditPost: observeConfigValue(database, 'AllowEditPost'),
        serverVersion: observeConfigValue(database, 'Version'),
      });
    }),
  );
