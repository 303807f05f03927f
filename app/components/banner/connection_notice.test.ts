/*
 * Plays sequences of connection changes, app switches and pauses against `ConnectionNotice` and
 * compares the states that it reports. `statesOf` runs one sequence on fake timers, so a pause of
 * 9000 ms takes no real time. The `hidden` of the beginning is missing from the expected lists,
 * because the class reports a state only when it enters one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ConnectionNotice, type NoticeState } from './connection_notice';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

type Step = 'connected' | 'connecting' | 'not_connected' | 'front' | 'back' | number;

/** Applies the steps one by one. The first is the connection at the start; a number lets so many milliseconds pass. */
function statesOf([first, ...steps]: readonly Step[], { isPatient = false } = {}): NoticeState[] {
  const states: NoticeState[] = [];
  // TypeScript infers a type predicate from this expression, which is what lets `first` and `step`
  // be passed on as connections below.
  const isConnection = (step: Step | undefined) =>
    step === 'connected' || step === 'connecting' || step === 'not_connected';
  if (!isConnection(first)) throw new Error('It begins with a connection');
  const notice = new ConnectionNotice(first, (state) => states.push(state), { isActive: true, isPatient });
  for (const step of steps) {
    if (typeof step === 'number') vi.advanceTimersByTime(step);
    else if (isConnection(step)) notice.setConnection(step);
    else notice.setActive(step === 'front');
  }
  notice.end();
  // If `end` left the timer of `waiting` or `restored` running, it would fire here and add a state
  // to the result.
  vi.runAllTimers();
  return states;
}

// The limits are tried from both sides: after 2999 ms a connection still comes in time, after 3000
// ms the loss has been shown. The second loss arrives 1 ms before `restored` would end, and the
// 9000 ms after it add nothing because `shown` has no time limit.
test.each<[string, Step[], NoticeState[]]>([
  ['a start with a connection says nothing', ['connected', 9000], []],
  ['a connection within 3 s says nothing', ['not_connected', 2999, 'connected', 9000], ['waiting', 'hidden']],
  ['a slower one is told of', ['not_connected', 3000], ['waiting', 'shown']],
  ['one that is being made is told of at once', ['connecting', 'not_connected'], ['shown']],
  [
    'a loss shows at once, the return for 1 s',
    ['connected', 'not_connected', 'connecting', 'connected', 1000],
    ['shown', 'restored', 'hidden'],
  ],
  [
    'a second loss takes the place of the return',
    ['connected', 'not_connected', 'connected', 999, 'not_connected', 9000],
    ['shown', 'restored', 'shown'],
  ],
  [
    'an app that is left says nothing, nor for 3 s after its return',
    ['connected', 'not_connected', 'back', 9000, 'front', 2999, 'connected', 9000],
    ['shown', 'hidden', 'waiting', 'hidden'],
  ],
  [
    'what is lost and still missing after the return is told of',
    ['connected', 'back', 'not_connected', 9000, 'front', 3000],
    ['waiting', 'shown'],
  ],
])('%s', (_, steps, states) => expect(statesOf(steps)).toEqual(states));

// In the table the same start without `isPatient` reports `shown` at once.
test('a screen that a start may open gives the connection some time', () => {
  expect(statesOf(['connecting', 2999, 'connected', 9000], { isPatient: true })).toEqual(['waiting', 'hidden']);
});
