/*
 * Draws one channel as a pressable row with an icon, a name and, if the row has one, the name of
 * its team. The data arrives ready in a `ChannelRow`; a press only hands the channel's id to the
 * caller, which decides what happens next.
 */
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { ChannelIcon } from '@/components/channel/ChannelIcon';
import { dimsOnPress } from '@/components/press_feedback';
import { ProfileImage } from '@/components/user/ProfileImage';
import { General } from '@/constants';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { quietText } from '@/utils/theme/color';
import type { ChannelRow } from './channel_rows';

/**
 * Used for the images and for the box around them, so that names line up whichever icon is shown.
 */
const ICON_SIZE = 24;
const OWN = { id: t('channel_header.directchannel.you'), defaultMessage: '{displayName} (you)' };

/**
 * `teamName` decides both the second line and the height of the row. An absent or empty one gives
 * the low row with the name alone.
 */
export function ChannelListItem({ row, onPress }: { row: ChannelRow; onPress: (channelId: string) => void }) {
  const { id, displayName, isOwn, teamName } = row;
  const styles = getStyleSheet(useTheme());
  const { formatMessage } = useIntl();
  return (
    <Pressable onPress={() => onPress(id)} role="button" style={dimsOnPress(teamName ? styles.tallRow : styles.row)}>
      <View style={styles.icon}>
        <Icon {...row} />
      </View>
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.name}>
          {isOwn ? formatMessage(OWN, { displayName }) : displayName}
        </Text>
        {Boolean(teamName) && (
          <Text numberOfLines={1} style={styles.team}>
            {teamName}
          </Text>
        )}
      </View>
    </Pressable>
  );
}

/** Shows a person without their status: this page has no websocket, so the stored status may be old. */
function Icon({ type, shared, teammate, ...row }: ChannelRow) {
  // Only a direct message that isn't shared shows the teammate's picture, or an archive glyph if
  // that account has been deactivated. A shared one falls through to the channel icon.
  if (type === General.DM_CHANNEL && !shared) {
    return (
      <ProfileImage author={teammate} size={ICON_SIZE} source={teammate?.deleteAt ? 'archive-outline' : undefined} />
    );
  }
  const { isArchived, membersCount } = row;
  return <ChannelIcon {...{ isArchived, membersCount, shared, type }} isOnCenterBg size={ICON_SIZE} />;
}

/**
 * `as const` keeps the literal types that the style properties demand; as plain strings they
 * wouldn't fit.
 */
const row = { alignItems: 'center', flexDirection: 'row', gap: 12 } as const;

/**
 * The heights are minimums, so larger text can still stretch a row. The one with a team starts at
 * 58 to hold two lines.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  row: { ...row, minHeight: textSized(44) },
  tallRow: { ...row, minHeight: 58 },
  icon: { alignItems: 'center', height: ICON_SIZE, justifyContent: 'center', width: ICON_SIZE },
  texts: { flex: 1 },
  name: { ...typography('Body', 200), color: centerChannelColor },
  team: { ...typography('Body', 75), color: quietText(centerChannelColor) },
}));
