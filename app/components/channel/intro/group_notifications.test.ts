/*
 * Checks which setting wins when user and channel differ, by the last part of the message id.
 */
import { expect, test } from 'vitest';
import { getGMIntroMessageSpecificPart } from './group_notifications';

// An empty push level counts as unset, so the user's 'none' applies in the third row.
test.each([
  [undefined, undefined, 'all'],
  [{ push: 'mention' }, { push: 'default' }, 'all'],
  [{ push: 'none' }, { push: '' }, 'none'],
  [{ push: 'none' }, { push: 'all' }, 'all'],
  [{ push: 'all' }, { push: 'mention' }, 'mention'],
  [{ push: 'all' }, { push: 'all', mark_unread: 'mention' }, 'muted'],
])('a user with %j hears of a group with %j: %s', (user, channel, level) =>
  expect(getGMIntroMessageSpecificPart(user, channel).id).toBe(`intro.group_message.${level}`),
);
