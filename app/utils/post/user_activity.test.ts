import { expect, test } from 'vitest';
import { extractUserActivityData } from './user_activity';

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
  const { messageData } = extractUserActivityData(posts.toReversed());
  const shown = messageData.map(({ postType, userIds, actorId }) =>
    [postType.replace('system_', ''), userIds, ...(actorId ? ['by', actorId] : [])].join(' '),
  );
  expect(shown).toEqual(lines);
});
