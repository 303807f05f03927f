/*
 * Pins down how posts about joins and leaves are summed up, and which values pass as such a
 * summary. The first table turns each message of the summary into one line of text, so that a row
 * shows both the order and the grouping. The second spoils one field at a time of a summary that
 * was really extracted.
 */
import { expect, test } from 'vitest';
import { extractUserActivityData, isUserActivityProp } from './user_activity';

const post = (type: string, userId: string, props = {}) => ({
  id: type,
  type: `system_${type}`,
  userId,
  props,
  channelId: 'c',
  createAt: 1,
});
const dan = { addedUserId: 'dan' };
const removed = { removedUserId: 'dan' };

// A person's newest post is held back to the end only if an earlier one has a later place in
// ACTIVITY_TYPES. In the first row, remove_from_channel ranks after add_to_channel, so the
// addition moves behind it. In the second, the newest post already has the highest rank, so both
// departures merge into one line.
test.each([
  [
    'removed and added again',
    [post('remove_from_channel', 'ann', removed), post('add_to_channel', 'ann', dan)],
    ['remove_from_channel dan by ann', 'add_to_channel dan by ann'],
  ],
  [
    'gone and back, gone again',
    [post('leave_channel', 'dan'), post('join_channel', 'dan'), post('leave_channel', 'dan')],
    ['join_channel dan', 'leave_channel dan'],
  ],
  [
    'come and gone, beside another who came later',
    [post('join_channel', 'dan'), post('leave_channel', 'dan'), post('join_channel', 'eve')],
    ['join_channel eve,dan', 'leave_channel dan'],
  ],
  ['removed from the team by somebody else', [post('remove_from_team', 'ann', removed)], ['remove_from_team dan']],
])('of somebody who was %s the last thing stands last', (_, posts, lines) => {
  // Rows are written oldest first, but the function needs newest first. That is also why eve
  // stands before dan.
  const { messageData } = extractUserActivityData(posts.toReversed());
  const shown = messageData.map(({ postType, userIds, actorId }) =>
    [postType.replace('system_', ''), userIds, ...(actorId ? ['by', actorId] : [])].join(' '),
  );
  expect(shown).toEqual(lines);
});

test.each([
  [{}, true],
  [{ allUsernames: undefined }, false],
  [{ messageData: [{ postType: 'system_join_team', userIds: [1] }] }, false],
  [{ messageData: [{ postType: 'system_join_team', userIds: [], actorId: null }] }, false],
])('an activity with %j can be read: %s', (fields, expected) => {
  // The addition yields a message with an actor, the join one without, so the unchanged row covers
  // both shapes. A null actor fails, as only undefined gets the default.
  const activity = extractUserActivityData([post('add_to_team', 'ann', dan), post('join_team', 'eve')]);
  expect(isUserActivityProp({ ...activity, ...fields })).toBe(expected);
});
