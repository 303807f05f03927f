/*
 * Shows the server and the channel that a share goes to, as rows that open the lists for choosing
 * another. The names come from observed queries, so the rows follow a change of the chosen ids as
 * well as a change of the records. If the server has no channels to offer, an error takes the
 * place of the channel's row. The server's row can also be used by itself.
 */
import { useIntl } from 'react-intl';
import { Pressable, Text } from 'react-native';
import { combineLatest, map } from 'rxjs';
import { dimsOnPress } from '@/components/press_feedback';
import type { Database } from '@/database/objects/database';
import { observeServerHasChannels } from '@/database/queries/app/channel_presence';
import { observeServerDisplayName } from '@/database/queries/app/servers';
import { observeChannel } from '@/database/queries/channel';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { observeShownTeamNames } from '@/share_extension/channels/channel_rows';
import { ErrorLabel } from '@/share_extension/ErrorLabel';
import { SIDE_MARGIN } from '@/share_extension/layout';
import { openPicker } from '@/share_extension/routes';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity, quietText } from '@/utils/theme/color';

const SERVER = { id: t('share_extension.server_label'), defaultMessage: 'Server' };
const CHANNEL = { id: t('share_extension.channel_label'), defaultMessage: 'Channel' };
const NO_CHANNELS = {
  id: t('share_extension.channel_error'),
  defaultMessage:
    'You are not a member of a team on the selected server. Select another server or open Tavelune to join a team.',
};

/** Where the share goes. Each row opens its list. */
export const Options = withObservables(['serverUrl', 'channelId'], ({ database, serverUrl, channelId }) => ({
  serverDisplayName: observeServerDisplayName(serverUrl),
  channelDisplayName: observeChannelName(database, channelId),
  hasChannels: observeServerHasChannels(serverUrl),
}))(OptionsView);

/**
 * `combineLatest` gives its first value once both the channel and the team names have arrived.
 * After that, a change of either one builds the name again.
 */
const observeChannelName = (database: Database, channelId: string) =>
  combineLatest([observeChannel(database, channelId), observeShownTeamNames(database)]).pipe(
    map(([channel, teamNames]) => {
      // While no channel is found the value is empty, and the row shows its label alone.
      if (!channel) return '';
      const teamName = teamNames.get(channel.teamId);
      // A channel "Events" whose team is in the map as "Harbour" becomes "Events (Harbour)". One
      // whose team isn't in the map, such as a direct channel without a team, keeps its bare name.
      return teamName ? `${channel.displayName} (${teamName})` : channel.displayName;
    }),
  );

interface Props {
  serverDisplayName: string;
  channelDisplayName: string;
  hasChannels: boolean;
}

/**
 * The server's row stays in both cases, since choosing another server is one of the two ways out
 * that the error text names. Without channels there is no row that could open an empty list.
 */
function OptionsView({ serverDisplayName, channelDisplayName, hasChannels }: Props) {
  const styles = getStyleSheet(useTheme());
  const { formatMessage } = useIntl();
  return (
    <>
      <ServerOption name={serverDisplayName} />
      {hasChannels ? (
        <Option label={formatMessage(CHANNEL)} onPress={() => openPicker('Channels')} value={channelDisplayName} />
      ) : (
        <ErrorLabel style={styles.error} text={formatMessage(NO_CHANNELS)} />
      )}
    </>
  );
}

/**
 * Needs no database or channel, only a name, so it can be shown where `Options` can't be.
 */
export function ServerOption({ name }: { name: string }) {
  return <Option label={useIntl().formatMessage(SERVER)} onPress={() => openPicker('Servers')} value={name} />;
}

/**
 * The value takes the width that the label and the chevron leave, and is cut to one line there, so
 * a long channel name doesn't make the row higher.
 */
function Option({ label, value, onPress }: { label: string; value: string; onPress: () => void }) {
  const styles = getStyleSheet(useTheme());
  return (
    <Pressable onPress={onPress} role="button" style={dimsOnPress(styles.row)}>
      <Text style={styles.label}>{label}</Text>
      <Text numberOfLines={1} style={styles.value}>
        {value}
      </Text>
      <GlimmarkIcon name="chevron-right" size={24} style={styles.chevron} />
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  row: { alignItems: 'center', flexDirection: 'row', marginHorizontal: SIDE_MARGIN, minHeight: textSized(48) },
  label: { ...typography('Body', 200), color: centerChannelColor, marginRight: 16 },
  value: { ...typography('Body', 100), color: quietText(centerChannelColor), flex: 1, textAlign: 'right' },
  chevron: { color: changeOpacity(centerChannelColor, 0.32), marginLeft: 4 },
  error: { marginBottom: 16 },
}));
