import { combineLatest, distinctUntilChanged, map, type Observable, shareReplay } from 'rxjs';
import type { PostRow } from '@/components/post/post_row';
import { observePostRows } from '@/components/post/rows/observe_rows';
import { Preferences } from '@/constants';
import type { Database } from '@/database/objects/database';
import { queryAdvanceSettingsPreferences } from '@/database/queries/preference';
import { shared } from '@/database/queries/shared';
import { getAdvanceSettingPreferenceAsBool } from '@/utils/user/preference';
import { PostWindow, type WindowContent } from './paging/post_window';

export interface ChannelHistory {
  postWindow: PostWindow;
  content: WindowContent;
  /** The rows of the window's posts. While new ones are being read, those of the previous posts. */
  rows: readonly PostRow[];
  shouldShowJoinLeaveMessages: boolean;
}

/** Observes what a channel's list shows. Subscribers share one stream, so reading can start before the list exists. */
export const observeChannelHistory = (database: Database, channelId: string): Observable<ChannelHistory> =>
  shared(database, `history ${channelId}`, () => {
    const postWindow = new PostWindow(channelId);
    const content = postWindow.observe(database).pipe(shareReplay({ bufferSize: 1, refCount: true }));
    return combineLatest({
      content,
      rows: observePostRows(database, content.pipe(map(({ posts }) => posts))),
      shouldShowJoinLeaveMessages: observeShowJoinLeave(database),
    }).pipe(map((history) => ({ ...history, postWindow })));
  });

const observeShowJoinLeave = (database: Database) =>
  queryAdvanceSettingsPreferences(database, Preferences.ADVANCED_FILTER_JOIN_LEAVE)
    .observeWithColumns(['value'])
    .pipe(
      map((found) =>
        getAdvanceSettingPreferenceAsBool(found, Preferences.ADVANCED_FILTER_JOIN_LEAVE, { defaultValue: true }),
      ),
      distinctUntilChanged(),
    );
