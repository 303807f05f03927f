import type { IntlShape } from 'react-intl';
import type { UserModel } from '@/database/models/user';
import { t } from '@/i18n/messages';
import { collator } from '@/utils/text/collator';
import { displayUsername } from '@/utils/user/user';
import { pluckUnique } from '@/utils/values';
import type { CallSession, CallSessions } from './records';

/** The ids of the users who are in these sessions, each once. */
export const userIds = (sessions: readonly CallSession[]): string[] => pluckUnique('userId')(sessions);

/** Whether both lists hold the same ids, in any order. */
export function idsAreEqual(some: readonly string[], others: readonly string[]): boolean {
  const known = new Set(some);
  return some.length === others.length && others.every((id) => known.has(id));
}

/** Returns copies of the sessions with their `userModel`, if the user is among `users`. */
export function fillUserModels(sessions: CallSessions, users: readonly UserModel[]): CallSessions {
  const byId = new Map(users.map((user) => [user.id, user]));
  return Object.fromEntries(
    Object.entries(sessions).map(([id, session]) => [id, { ...session, userModel: byId.get(session.userId) }]),
  );
}

export const getHandsRaised = (sessions: CallSessions): CallSession[] =>
  Object.values(sessions).filter(({ raisedHand }) => raisedHand);

/** The names of those who raise their hands, beginning with the hand that was raised first. */
export const getHandsRaisedNames = (
  sessions: readonly CallSession[],
  mySessionId: string,
  { locale, teammateNameDisplay, intl }: { locale: string; teammateNameDisplay: string; intl: IntlShape },
): string[] =>
  sessions
    .toSorted((a, b) => a.raisedHand - b.raisedHand)
    .map(({ sessionId, userModel }) =>
      sessionId === mySessionId
        ? intl.formatMessage({ id: t('mobile.calls_you_2'), defaultMessage: 'You' })
        : displayUsername(userModel, { locale, teammateNameDisplay }),
    );

/**
 * Sorts the presenter first, then raised hands from the earliest on, then people who aren't muted, then the rest.
 * Otherwise names decide.
 */
export function sortSessions(
  locale: string,
  teammateNameDisplay: string,
  { sessions = {}, presenterId }: { sessions?: CallSessions; presenterId?: string } = {},
): CallSession[] {
  const { compare } = collator(locale);
  const rankOf = ({ sessionId, raisedHand, muted }: CallSession) =>
    [sessionId === presenterId, raisedHand > 0, !muted, true].indexOf(true);
  return Object.values(sessions)
    .map((session) => ({
      session,
      rank: rankOf(session),
      name: displayUsername(session.userModel, { locale, teammateNameDisplay }),
    }))
    .sort((a, b) => a.rank - b.rank || a.session.raisedHand - b.session.raisedHand || compare(a.name, b.name))
    .map(({ session }) => session);
}
