import { DEFAULT_LOCALE } from '@/i18n/locale';
import { collator } from './text/collator';

/** A team from the server or from the store. */
type Team = { id: string; name: string } & ({ display_name: string } | { displayName: string });

export function sortTeamsWithLocale(locale: string) {
  const { compare } = collator(locale);
  return (one: Team, other: Team) => {
    const [name, otherName] = [displayName(one), displayName(other)];
    return name === otherName ? compare(one.name, other.name) : compare(name, otherName);
  };
}

/** Sorts the teams by `teamsOrder`, the user's list of ids with commas between them, and the remaining ones by name. */
export function sortTeamsByUserPreference<T extends Team>(
  teams: readonly (T | null | undefined)[],
  locale: string,
  teamsOrder = '',
): T[] {
  const ids = teamsOrder.split(',').filter(Boolean);
  const position = (team: T) => ids.indexOf(team.id);
  const present = teams.filter((team) => team !== null && team !== undefined);
  const ordered = present.filter((team) => position(team) >= 0).sort((one, other) => position(one) - position(other));
  const others = present.filter((team) => position(team) < 0).sort(sortTeamsWithLocale(locale));
  return [...ordered, ...others];
}

/** The team to open first: the one that the server calls its primary team, else the first in the user's order. */
export function selectDefaultTeam<T extends Team>(
  teams: readonly T[],
  {
    locale = DEFAULT_LOCALE,
    teamsOrder = '',
    primaryTeamName = '',
  }: { locale?: string; teamsOrder?: string; primaryTeamName?: string } = {},
): T | undefined {
  const primary = primaryTeamName.toLowerCase();
  return (
    (primary ? teams.find(({ name }) => name.toLowerCase() === primary) : undefined) ??
    sortTeamsByUserPreference(teams, locale, teamsOrder)[0]
  );
}

const displayName = (team: Team) => ('display_name' in team ? team.display_name : team.displayName);
