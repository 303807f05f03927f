/*
 * Turns the result of sending into one picture, one sentence and the numbers for its plural forms.
 * The cases are tried in a fixed order, and each relies on the earlier ones having been ruled out,
 * so moving one changes the verdict.
 */
import { t } from '@/i18n/messages';
import type { InviteResult } from '@/screens/invite/send_invites';
import { AlertSvgComponent, ErrorSvgComponent, SuccessSvgComponent } from './OutcomeSvgs';

/** What a person is told first about their invitations. `result` is undefined if sending has failed altogether. */
export function verdictOf(result?: InviteResult) {
  // A count of 0 takes the `other` form in English, so this speaks of "Invitations".
  if (!result) return { Picture: ErrorSvgComponent, sentence: FAILED, values: { invitationsCount: 0 } };
  const count = result.inDoubt.length;
  // One entry in doubt outweighs all others: with 5 sent and 1 in doubt, the sentence is about
  // that 1.
  if (count) return { Picture: AlertSvgComponent, sentence: IN_DOUBT, values: { count } };
  const values = { sentCount: result.sent.length, notSentCount: result.notSent.length };
  // This also catches a result whose lists are all empty, which would otherwise pass as all sent.
  if (!values.sentCount) return { Picture: ErrorSvgComponent, sentence: NONE_SENT, values };
  if (!values.notSentCount) return { Picture: SuccessSvgComponent, sentence: ALL_SENT, values, areAllSent: true };
  // Both counts are above 0 here. With 3 sent and 1 not sent it reads "An invitation was not
  // sent".
  return { Picture: AlertSvgComponent, sentence: SOME_SENT, values };
}

const FAILED = {
  id: t('invite.summary.error'),
  defaultMessage: '{invitationsCount, plural, one {Invitation} other {Invitations}} could not be sent successfully',
};
const NONE_SENT = {
  id: t('invite.summary.not_sent'),
  defaultMessage: '{notSentCount, plural, one {Invitation wasn’t} other {Invitations weren’t}} sent',
};
const ALL_SENT = {
  id: t('invite.summary.sent'),
  defaultMessage: 'Your {sentCount, plural, one {invitation has} other {invitations have}} been sent',
};
const SOME_SENT = {
  id: t('invite.summary.some_not_sent'),
  defaultMessage: '{notSentCount, plural, one {An invitation was} other {Some invitations were}} not sent',
};
const IN_DOUBT = {
  id: t('invite.summary.in_doubt'),
  defaultMessage: 'We don’t know whether {count, plural, one {the email was} other {the emails were}} sent',
};
