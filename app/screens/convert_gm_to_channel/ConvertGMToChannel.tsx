/*
 * Loads what a group message's conversion needs and then shows the form for it. The view gets the
 * current user and the name display setting from the database, while useDetails fetches the common
 * teams and the members from the server. Its one state value decides what is drawn: a spinner, an
 * error with a retry, a notice that no team is shared, or the form. The form is mounted only once
 * the details are there, so it can take its initial team from them.
 */
import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { fetchGroupMessageMembersCommonTeams } from '@/actions/remote/channel';
import { fetchChannelMemberships } from '@/actions/remote/load_channels';
import { PER_PAGE_DEFAULT } from '@/client/rest/constants';
import { Loading } from '@/components/Loading';
import { ServerLoadError } from '@/components/ServerLoadError';
import { observeCurrentUserId } from '@/database/queries/system';
import { observeTeammateNameDisplay } from '@/database/queries/user';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiTeam } from '@/types/team';
import type { ApiUser } from '@/types/user';
import { displayUsername } from '@/utils/user/user';
import { ConvertGMToChannelForm } from './ConvertGMToChannelForm';
import { NoCommonTeamForm } from './NoCommonTeamForm';

interface Props {
  componentId: string;
  channelId: string;
  currentUserId: string;
  teammateNameDisplay: string;
}

/**
 * The outcome of a successful load. The teams may be empty, which is a valid answer; the users may
 * not.
 */
interface Details {
  teams: ApiTeam[];
  users: ApiUser[];
}

/** How long the loading screen stays at least, so that its text can be read. */
const MIN_LOADING_MS = 1200;

const FETCHING = { id: t('channel_info.convert_gm_to_channel.loading.footer'), defaultMessage: 'Fetching details...' };

function ConvertGMToChannelView({ componentId, channelId, currentUserId, teammateNameDisplay }: Props) {
  const { formatMessage, locale } = useIntl();
  const styles = getStyleSheet(useTheme());
  const { details, retry } = useDetails(channelId);

  // The order of the checks matters: once the two string states are ruled out, TypeScript knows
  // that details holds teams and users.
  function content() {
    if (details === 'failed') return <ServerLoadError isOnCenterBg onRetry={retry} />;
    if (details === 'loading') {
      const footer = { footerText: formatMessage(FETCHING), footerTextStyles: styles.loadingText };
      return <Loading {...footer} containerStyle={styles.loading} size="large" />;
    }
    // An empty list isn't a failure. The members simply share no team, and a retry wouldn't help,
    // so this case gets a screen of its own.
    if (!details.teams.length) return <NoCommonTeamForm componentId={componentId} />;
    // The warning addresses the user, so their own name is left out: with ann, me and bob, where
    // "me" is the current user, ann and bob remain. In a conversation without others the list is
    // empty, which the form handles.
    const others = details.users.filter(({ id }) => id !== currentUserId);
    const memberNames = others.map((user) => displayUsername(user, { locale, teammateNameDisplay }));
    return <ConvertGMToChannelForm {...{ componentId, channelId, memberNames }} commonTeams={details.teams} />;
  }
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={styles.screen}>
      {content()}
    </View>
  );
}

/** Turns a group message into a private channel, in a team to which all its members belong. */
export const ConvertGMToChannel = withObservables([], ({ database }) => ({
  currentUserId: observeCurrentUserId(database),
  teammateNameDisplay: observeTeammateNameDisplay(database),
}))(ConvertGMToChannelView);

/**
 * The state doubles as the trigger. It starts as "loading", which makes the effect fetch; the
 * result replaces it, and the effect runs again without doing anything. A retry just sets
 * "loading" once more, so the spinner returns and the same effect fetches anew.
 */
function useDetails(channelId: string) {
  const serverUrl = useServerUrl();
  const [details, setDetails] = useState<Details | 'loading' | 'failed'>('loading');
  const isLoading = details === 'loading';
  useEffect(() => {
    if (isLoading) void fetchDetails(serverUrl, channelId).then(setDetails);
  }, [serverUrl, channelId, isLoading]);
  return { details, retry: () => setDetails('loading') };
}

/** Fails unless both requests succeed: the conversion can't be undone, so the user must see whom it affects. */
async function fetchDetails(serverUrl: string, channelId: string): Promise<Details | 'failed'> {
  // The timer runs alongside the requests rather than after them. If they take 300 ms, the spinner
  // stays for 1200 ms; if they take 2000 ms, nothing is added. The timer's own result is ignored,
  // and it applies to retries too.
  const [{ teams }, { users }] = await Promise.all([
    fetchGroupMessageMembersCommonTeams(serverUrl, channelId),
    fetchChannelMemberships(serverUrl, channelId, {
      sort: 'admin',
      active: true,
      per_page: PER_PAGE_DEFAULT,
      fetchOnly: true,
    }),
    new Promise((resolve) => setTimeout(resolve, MIN_LOADING_MS)),
  ]);
  // An empty array is truthy, so having no common team passes as success, whereas missing teams
  // mean failure. No users counts as failure as well, since the form would otherwise warn without
  // naming those affected.
  return teams && users.length ? { teams, users } : 'failed';
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  screen: { backgroundColor: centerChannelBg, flex: 1 },
  loading: { alignItems: 'center', flex: 1, gap: 12, justifyContent: 'center' },
  loadingText: { ...typography('Body', 300, 'SemiBold'), color: centerChannelColor },
}));
