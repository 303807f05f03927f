/*
 * Shows the followed threads of the current team and remembers which tab was chosen. The team is
 * followed as it changes, but the stored tab is read once, as a starting value. From then on the
 * component's state leads, and each choice is also written to the database.
 */
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { take } from 'rxjs';
import { setGlobalThreadsTab } from '@/actions/local/system';
import { TeamScreen } from '@/components/team/TeamScreen';
import { Screens } from '@/constants';
import { type GlobalThreadsTab, observeCurrentTeamId, observeGlobalThreadsTab } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { ThreadsList } from './ThreadsList';

interface Props {
  componentId: string;
  teamId: string;
  globalThreadsTab: GlobalThreadsTab;
}

function GlobalThreadsView({ componentId, teamId, globalThreadsTab }: Props) {
  const title = useIntl().formatMessage({ id: t('threads'), defaultMessage: 'Threads' });
  const serverUrl = useServerUrl();
  const [tab, setTab] = useState(globalThreadsTab);

  // The state is set first and the write isn't awaited, so the list changes without waiting for
  // the database.
  function chooseTab(chosen: GlobalThreadsTab) {
    setTab(chosen);
    void setGlobalThreadsTab(serverUrl, chosen);
  }

  return (
    <TeamScreen {...{ componentId, teamId, title }} name={Screens.GLOBAL_THREADS}>
      <ThreadsList teamId={teamId} tab={tab} setTab={chooseTab} />
    </TeamScreen>
  );
}

/** The threads that the user follows in the current team. */
export const GlobalThreads = withObservables([], ({ database }) => ({
  teamId: observeCurrentTeamId(database),
  globalThreadsTab: observeGlobalThreadsTab(database).pipe(take(1)),
}))(GlobalThreadsView);
