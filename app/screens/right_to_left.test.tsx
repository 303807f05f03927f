/*
 * Checks on which side Persian text ends up by measuring the left edge of the rendered words. The
 * first two groups draw into a frame 800 wide and expect the text to begin in its left half, below
 * 400. The last test compares the places of two texts with each other. Each test has a server of
 * its own, opened before it and closed after it.
 */
import { View } from 'react-native';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { leftOf } from '@/components/testing/left_of';
import { testPostRow } from '@/components/testing/test_post_row';
import { openTestServer } from '@/components/testing/test_server';
import { UserProfileTitle } from '@/components/user/UserProfileTitle';
import type { DraftModel } from '@/database/models/draft';
import type { UserModel } from '@/database/models/user';
import { newPost, newRecord } from '@/database/testing/test_database';
import { LocaleProvider } from '@/hooks/user_locale';
import { FOREIGN_WORDS } from '@/utils/text/testing/foreign_words';
import { GroupMessage } from './channel_info/title/GroupMessage';
import { PublicPrivate } from './channel_info/title/PublicPrivate';
import { DraftPostHeader } from './global_drafts/row/DraftPostHeader';
import { AccountUserInfo } from './home/account/AccountUserInfo';
import { DraftsButton } from './home/channel_list/DraftsButton';

const { name, channel } = FOREIGN_WORDS.tehran;

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  server = await openTestServer();
});
afterEach(() => server.close());

/**
 * A function, since the cases below are listed before `beforeEach` has opened a server. The record
 * is made when the test calls `draw`.
 */
const person = () => newRecord<UserModel>(server.database, 'User', { id: 'dan', username: 'dan', firstName: name });

// Each case gives a title, a function that draws the component and the text to measure.
test.each([
  [
    'A name in a profile',
    () => <UserProfileTitle user={person()} teammateDisplayName="full_name" hideGuestTags {...NO_ADMIN} />,
    name,
  ],
  ['One’s own name', () => <AccountUserInfo user={person()} showFullName />, name],
  ['The way to the drafts', () => <DraftsButton draftsCount={2} />, 'پیش‌نویس‌ها'],
])('%s stands on the left, beside its picture', async (_, draw, text) => {
  const { getByText } = await render(
    server.frame(
      <LocaleProvider locale="fa">
        <View style={{ width: 800 }}>{draw()}</View>
      </LocaleProvider>,
    ),
  );
  // Text pushed to the right by its own direction would begin beyond 400, the middle of the frame.
  await expect.poll(() => leftOf(getByText(text, { exact: true }).element(), text)).toBeLessThan(400);
});

// There is no `LocaleProvider` around these, so the name is Persian while the words around it are
// not.
test.each([
  ['channel', PublicPrivate],
  ['group message', GroupMessage],
])('the Persian name of a %s stands on the left, as all about it in English', async (_, Title) => {
  const { getByText } = await render(
    server.frame(
      <View style={{ width: 800 }}>
        <Title channelId="c1" displayName={channel} />
      </View>,
    ),
  );
  await expect.poll(() => leftOf(getByText(channel).element(), channel)).toBeLessThan(400);
});

/**
 * The first case reads this only when its `draw` runs. By then the module has loaded, so it may be
 * declared below its use.
 */
const NO_ADMIN = { isSystemAdmin: false, isTeamAdmin: false, isChannelAdmin: false };

test('the place of a draft is read from the right', async () => {
  // The post serves only to get the settings and the scope that a row needs.
  const { settings, scope } = testPostRow(newPost(server.database, 'p1'));
  const draft = newRecord<DraftModel>(server.database, 'Draft', { id: 'd1', channelId: 'c1' });
  const priorityOffer = { priority: false, requested_ack: false, persistent_notifications: false };
  const row = { draft, channelName: channel, timezone: 'UTC', settings, priorityOffer, scope };
  const { container } = await render(
    server.frame(
      <LocaleProvider locale="fa">
        <DraftPostHeader row={row} />
      </LocaleProvider>,
    ),
  );
  // A larger left edge lies further right. If the label begins at 500 and the channel's name at
  // 420, the difference is 80, so the label comes first for someone reading from the right.
  await expect.poll(() => leftOf(container, 'در:') - leftOf(container, channel)).toBeGreaterThan(0);
});
