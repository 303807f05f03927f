/*
 * Checks the wording of failure alerts, the answers that question alerts pass on, and the status
 * read from a slash command. Alerts raised by the tested code land in `alertQueue`, where a test
 * reads the first one and then dismisses or answers it. The tests share that queue, so it is reset
 * after each of them.
 */
import { ConnectionError } from '@platform/http/connection_error';
import { alertQueue, type PendingAlert } from '@platform/react_native/alert';
import { afterEach, expect, test } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import * as alerts from './alerts';
import { getStatusFromSlashCommand } from './integration/slash_command';

const intl = getIntlShape('en');

afterEach(alertQueue.reset);

// Only the first error has words worth showing. A lost connection, an error with a catalogue text,
// an empty message, a `TypeError` and no error at all lead to the fallback, with "Ann" filled in
// for `{name}`.
test.each([
  [new Error('The channel is full.'), 'The channel is full.'],
  [new ConnectionError('connection', 'The connection was lost'), 'Ann could not be added.'],
  [{ message: 'Invalid', intl: { id: 'mobile.request.invalid_response' }, details: {} }, 'Ann could not be added.'],
  [{ message: 'Response with status code 502', intl: { id: 'mobile.request.refused' } }, 'Ann could not be added.'],
  [new Error(''), 'Ann could not be added.'],
  [new TypeError('null is no object'), 'Ann could not be added.'],
  [undefined, 'Ann could not be added.'],
])('the alert for %o says "%s"', (error, message) => {
  alerts.alertErrorWithFallback(intl, error, {
    title: { id: 'y', defaultMessage: 'Add members' },
    fallback: { id: 'x', defaultMessage: '{name} could not be added.' },
    values: { name: 'Ann' },
  });
  expect(alertQueue.first()).toMatchObject({ title: 'Add members', message });
});

type Answer = () => void;

test.each([
  ['Attachment failure', (yes: Answer, no: Answer) => alerts.alertAttachmentFail(intl, yes, no)],
  [
    'Confirm sending notifications to entire channel',
    (onConfirm: Answer, onCancel: Answer) => alerts.alertChannelWideMention(intl, 'Sure?', { onConfirm, onCancel }),
  ],
])('"%s" is answered no, also by going back, or yes', (title, ask) => {
  const answers: string[] = [];
  const askAndAnswer = (answer: (alert: PendingAlert) => void) => {
    ask(
      () => answers.push('yes'),
      () => answers.push('no'),
    );
    const alert = alertQueue.first();
    expect(alert?.title).toBe(title);
    if (alert) answer(alert);
  };
  // Going back counts as a refusal, the first button refuses and the second accepts, which gives
  // no, no, yes.
  askAndAnswer(alertQueue.dismiss);
  askAndAnswer((alert) => alertQueue.answer(alert, alert.buttons[0] ?? {}));
  askAndAnswer((alert) => alertQueue.answer(alert, alert.buttons[1] ?? {}));
  expect(answers).toEqual(['no', 'no', 'yes']);
});

// The command must match as a whole word and in lower case: "/away for lunch" sets "away", but
// "/awayx" and "/Away" set nothing.
test.each([
  ['/away for lunch', 'away'],
  ['/dnd', 'dnd'],
  ['/Away', ''],
  ['/awayx', ''],
  ['/', ''],
])('%s sets the status "%s"', (message, status) => expect(getStatusFromSlashCommand(message)).toBe(status));
