/*
 * Keeps one flag for each server in a subject that is created as false on first use, so observers
 * may come before the first value is set.
 */
import { BehaviorSubject, type Observable } from 'rxjs';

/** Whether there are teams that the user could join, by server URL. */
const canJoinOthers = new Map<string, BehaviorSubject<boolean>>();

export const teamState = {
  getCanJoinOtherTeamsSubject,

  observeCanJoinOtherTeams: (serverUrl: string): Observable<boolean> =>
    getCanJoinOtherTeamsSubject(serverUrl).asObservable(),

  setCanJoinOtherTeams: (serverUrl: string, canJoin: boolean): void =>
    getCanJoinOtherTeamsSubject(serverUrl).next(canJoin),
};

export function resetTeamState(): void {
  // Drops the subjects without completing them: an earlier observer gets nothing more until it
  // observes again.
  canJoinOthers.clear();
}

function getCanJoinOtherTeamsSubject(serverUrl: string): BehaviorSubject<boolean> {
  const subject = canJoinOthers.get(serverUrl) ?? new BehaviorSubject(false);
  canJoinOthers.set(serverUrl, subject);
  return subject;
}
