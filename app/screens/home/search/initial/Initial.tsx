/*
 * Leaves out the recent searches while all teams are chosen, because they are kept for each team,
 * and hands the other props on to `Modifiers`.
 */
import { ALL_TEAMS_ID } from '@/constants/team';
import { Modifiers, type ModifiersProps } from './Modifiers';
import { RecentSearches } from './RecentSearches';

interface Props extends ModifiersProps {
  setRecentValue: (term: string) => void;
}

/** The content of the search tab before a search. */
export const Initial = ({ setRecentValue, ...props }: Props) => (
  <>
    <Modifiers {...props} />
    {props.teamId !== ALL_TEAMS_ID && <RecentSearches teamId={props.teamId} setRecentValue={setRecentValue} />}
  </>
);
