import { BehaviorSubject, type Observable } from 'rxjs';
import { marks } from './marks';

const adding = marks();
/** Whether there are teams that the user could join, by server URL. */
const canJoinOthers = new Map<string, BehaviorSubject<boolean>>();

export const teamState = {
  startAddingToTeam: adding.add,
  finishAddingToTeam: adding.remove,
  isAddingToTeam: adding.has,

  getCanJoinOtherTeamsSubject,

  observeCanJoinOtherTeams: (serverUrl: string): Observable<boolean> =>
    getCanJoinOtherTeamsSubject(serverUrl).asObservable(),

  setCanJoinOtherTeams: (serverUrl: string, canJoin: boolean): void =>
    getCanJoinOtherTeamsSubject(serverUrl).next(canJoin),
};

export function resetTeamState(): void {
  adding.clear();
  canJoinOthers.clear();
}

function getCanJoinOtherTeamsSubject(serverUrl: string): BehaviorSubject<boolean> {
  const subject = canJoinOthers.get(serverUrl) ?? new BehaviorSubject(false);
  canJoinOthers.set(serverUrl, subject);
  return subject;
}
