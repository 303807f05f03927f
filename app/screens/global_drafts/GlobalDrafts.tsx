/*
 * Gives the drafts list its frame and title. The current team is observed in the database, and its
 * id goes to both the frame and the list, so both follow when the user switches teams while the
 * screen is open.
 */
import { useIntl } from 'react-intl';
import { TeamScreen } from '@/components/team/TeamScreen';
import { Screens } from '@/constants';
import { observeCurrentTeamId } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { GlobalDraftsList } from './GlobalDraftsList';

function GlobalDraftsView({ componentId, teamId }: { componentId: string; teamId: string }) {
  const title = useIntl().formatMessage({ id: t('drafts'), defaultMessage: 'Drafts' });
  return (
    <TeamScreen {...{ componentId, teamId, title }} name={Screens.GLOBAL_DRAFTS}>
      <GlobalDraftsList teamId={teamId} />
    </TeamScreen>
  );
}

/** The user's drafts in the current team, and in direct and group messages. */
export const GlobalDrafts = withObservables([], ({ database }) => ({
  teamId: observeCurrentTeamId(database),
}))(GlobalDraftsView);
