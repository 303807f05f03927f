/*
 * Checks which notify props are sent for a stored state and a change, including that nothing is
 * sent when the choice stays the same.
 */
import { expect, test } from 'vitest';
import { choiceOf, propsToSave } from './choice';

const DEFAULTS = { level: 'mention', threadReplies: true };

// A row holds the title, stored props, change, CRT flag and expected result, where undefined means
// nothing to save.
test.each([
  ['nothing is saved without a change', {}, {}, false, undefined],
  ['another level is saved', { push: 'default' }, { level: 'all' }, false, { push: 'all' }],
  ['the default level is saved as such', { push: 'all' }, { level: 'mention' }, false, { push: 'default' }],
  ['stored replies aren’t saved again', { push: 'none', push_threads: 'mention' }, {}, true, undefined],
  ['replies follow the default', { push_threads: 'default' }, {}, true, { push: 'default', push_threads: 'all' }],
])('%s', (_name, stored, change, isCRTEnabled, saved) =>
  expect(
    propsToSave({ ...choiceOf(stored, DEFAULTS), ...change }, stored, { defaults: DEFAULTS, isCRTEnabled }),
  ).toEqual(saved),
);
