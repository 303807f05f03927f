/*
 * Builds lists of posts from entries named after their hour and compares them as short outlines of
 * ids and marker lines. Date lines, the line above new messages, joined rows of user activity and
 * the neighbours of each post are covered. Most cases pass their entries oldest first;
 * `selectOrderedPosts` gets them newest first.
 */
import { expect, test } from 'vitest';
import {
  getDateForDateLine,
  type ListOptions,
  preparePostList,
  selectOrderedPosts,
  selectOrderedPostsWithPrevAndNext,
} from './post_list';

const HOUR = 3_600_000;
const JOIN = 'system_join_channel';

/** A post that is named after its hour, counted from midnight of 1 January 1970 in UTC. */
const at = (hour: number, values = {}) => ({
  post: { id: `p${hour}`, createAt: hour * HOUR, userId: 'bob', type: '', deleteAt: 0, props: {}, ...values },
});
type Entry = ReturnType<typeof at>;

/**
 * Writes a list as one string, so that a case can state the expected order at a glance. `options`
 * are spread last and override the defaults, such as the zone UTC.
 */
const outline = (entries: Entry[], options: ListOptions, assemble = preparePostList) =>
  assemble(entries, { timezone: 'UTC', currentUserId: 'me', currentUsername: 'ann', showJoinLeave: true, ...options })
    .map((item) => {
      // A date line is shown by its day of the month only, which is enough as the entries span two
      // days at most.
      if (item.type === 'date') return `day${new Date(getDateForDateLine(item.value)).getUTCDate()}`;
      return item.type === 'post' ? item.value.post.id : item.value;
    })
    .join(' ');

// `lastViewedAt` is exclusive: a post at exactly that hour, such as p1, isn't new. In New York,
// five hours behind UTC, hour 25 is still 20:00 on day 1, while hour 30 is 01:00 on day 2. A row
// of joins names its posts newest first, as in "p2_p1".
test.each<[string, Entry[], ListOptions, string]>([
  ['each day has a line', [at(1), at(25), at(26)], {}, 'day1 p1 day2 p25 p26'],
  ['days are those of the user’s zone', [at(25), at(30)], { timezone: 'America/New_York' }, 'day1 p25 day2 p30'],
  [
    'one line marks what is new',
    [at(1), at(25), at(26)],
    { lastViewedAt: HOUR },
    'day1 p1 day2 start-of-new-messages p25 p26',
  ],
  [
    'own posts aren’t new',
    [at(2, { userId: 'me' }), at(3)],
    { lastViewedAt: HOUR },
    'day1 p2 start-of-new-messages p3',
  ],
  [
    'an own webhook’s are',
    [at(2, { userId: 'me', props: { from_webhook: 'true' } })],
    { lastViewedAt: HOUR },
    'day1 start-of-new-messages p2',
  ],
  [
    'hidden joins leave no line, and one’s own stays',
    [at(1, { type: JOIN, props: { username: 'bob' } }), at(25, { type: JOIN, props: { username: 'ann' } })],
    { showJoinLeave: false },
    'day2 user-activity-p25',
  ],
  ['a channel hides offers to add people', [at(1), at(2, { type: 'system_ephemeral_add_to_channel' })], {}, 'day1 p1'],
  [
    'a thread shows them, below its overview',
    [at(1), at(2, { type: 'system_ephemeral_add_to_channel' })],
    { isThreadScreen: true },
    'day1 p1 thread-overview p2',
  ],
  [
    'a deleted post and a new day end a run of joins',
    [1, 2, 3, 4, 25].map((hour) => at(hour, { type: JOIN, deleteAt: hour === 3 ? 1 : 0 })),
    {},
    'day1 user-activity-p2_p1 p3 user-activity-p4 day2 user-activity-p25',
  ],
])('%s', (_, entries, options, items) => expect(outline(entries, options)).toBe(items));

// The entries keep their order, and each date line comes before the newest post of its day.
test('a list that begins with the newest has its lines above the days too', () =>
  expect(outline([at(26), at(25), at(1)], {}, selectOrderedPosts)).toBe('day2 p26 p25 day1 p1'));

// Each group reads previous, own and next id, with "-" for none. The channel leaves out p2 itself,
// yet p1 and p3 still name it. In the thread p2 has no previous post, although the root p1 names
// it as its next.
test.each([
  ['a channel', false, '- p1 p2, p2 p3 -'],
  ['a thread', true, '- p1 p2, - p2 p3, p2 p3 -'],
])('in %s a post has hidden neighbours too, but never the root before it', (_, isThreadScreen, neighbours) => {
  const entries = [at(1), at(2, { type: 'system_ephemeral_add_to_channel' }), at(3)];
  const lines = selectOrderedPostsWithPrevAndNext(entries, { isThreadScreen, timezone: 'UTC' }).flatMap((item) => {
    if (item.type !== 'post') return [];
    const { previousPost, post, nextPost } = item.value;
    return [previousPost, post, nextPost].map((shown) => shown?.id ?? '-').join(' ');
  });
  expect(lines.join(', ')).toBe(neighbours);
});

test('the newest hundred joins share a row', () => {
  // The joins are a hundredth of an hour apart, so all 101 fall within the first hour and no new
  // day splits them.
  const joins = Array.from({ length: 101 }, (_, index) => at(index / 100, { type: JOIN }));
  // `slice(1)` drops the date line. The rows fill up from the newest end, so the oldest join is
  // left in a row of its own.
  const runs = preparePostList(joins, { showJoinLeave: true, timezone: 'UTC' }).slice(1);
  expect(runs.map((run) => run.type === 'user-activity' && run.entries.length)).toEqual([1, 100]);
});
