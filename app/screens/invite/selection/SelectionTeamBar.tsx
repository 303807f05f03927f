/*
 * Shows the team that people are invited to, with its icon, its name and the server's name, and a
 * button to share a link for joining. The button appears only if there is an invitation id.
 * Pressing it first closes the screen through `onClose` and then opens the sharing of the link.
 */
import { Platform } from '@platform/react_native/platform';
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { Button } from '@/components/Button';
import { TeamIcon } from '@/components/team/TeamIcon';
import { columnMargin } from '@/constants/view';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerDisplayName, useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { shareLink } from '@/navigation/copy_text';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity, quietText } from '@/utils/theme/color';

export interface InvitingTeam {
  teamId: string;
  teamDisplayName: string;
  teamLastIconUpdate: number;
  /** "" if the server doesn't tell this user the invitation's id. */
  teamInviteId: string;
}

/**
 * `onClose` is not used by the bar itself. It is handed on with all the other props to
 * `ShareLink`.
 */
interface Props extends InvitingTeam {
  onClose: () => Promise<void>;
}

const SHARE = { id: t('invite.shareLink'), defaultMessage: 'Share link' };
const TITLE = { id: t('invite_people_to_team.title'), defaultMessage: 'Join the {team} team' };
/**
 * Used on iOS only; elsewhere the link is shared with just the title.
 */
const MESSAGE = {
  id: t('invite_people_to_team.message'),
  defaultMessage: 'Here’s a link to collaborate and communicate with us on Tavelune.',
};

export function SelectionTeamBar(props: Props) {
  const { teamId, teamDisplayName, teamLastIconUpdate, teamInviteId } = props;
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // `useServerDisplayName` is called within the JSX, which works because no condition surrounds
  // it. `ShareLink` is a component of its own, so its hooks may depend on whether there is an id.
  return (
    <View style={styles.bar}>
      <View style={styles.icon}>
        <TeamIcon
          id={teamId}
          displayName={teamDisplayName}
          lastIconUpdate={teamLastIconUpdate}
          textColor={theme.centerChannelColor}
          backgroundColor={changeOpacity(theme.centerChannelColor, 0.16)}
          testID="invite.team_icon"
        />
      </View>
      <View style={styles.names}>
        <Text numberOfLines={1} style={styles.team}>
          {teamDisplayName}
        </Text>
        <Text numberOfLines={1} style={styles.server}>
          {useServerDisplayName()}
        </Text>
      </View>
      {teamInviteId !== '' && <ShareLink {...props} />}
    </View>
  );
}

function ShareLink({ teamDisplayName, teamInviteId, onClose }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  // The id is encoded so that it stays one parameter: "a&b" would become "a%26b" instead of
  // starting a second one.
  const url = `${useServerUrl()}/signup_user_complete/?id=${encodeURIComponent(teamInviteId)}`;
  // A quick second tap must not close the screen and share twice.
  const share = usePreventDoubleTap(async () => {
    const title = formatMessage(TITLE, { team: teamDisplayName });
    const message = Platform.OS === 'ios' ? formatMessage(MESSAGE) : undefined;
    // Sharing waits until closing is done, and doesn't happen if closing fails. The title, message
    // and link are already fixed by then, so they don't depend on this component still being
    // mounted.
    await onClose();
    await shareLink({ title, message, url });
  });
  return (
    <Button
      buttonContainerStyle={getStyleSheet(theme).share}
      emphasis="tertiary"
      iconName="export-variant"
      iconSize={18}
      onPress={share}
      size="m"
      testID="invite.share_link.button"
      text={formatMessage(SHARE)}
      theme={theme}
    />
  );
}

/**
 * The names take the width that icon and button leave. The button's limit of 55% keeps a long
 * translated label from pushing them out.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  bar: {
    alignItems: 'center',
    backgroundColor: changeOpacity(centerChannelColor, 0.04),
    flexDirection: 'row',
    gap: 12,
    paddingHorizontal: columnMargin(20),
    paddingVertical: 16,
  },
  icon: { height: 40, width: 40 },
  names: { flex: 1 },
  team: { ...typography('Body', 200, 'SemiBold'), color: centerChannelColor },
  server: { ...typography('Body', 75), color: quietText(centerChannelColor) },
  share: { maxWidth: '55%' },
}));
