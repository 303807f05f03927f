/*
 * Draws a channel's name, optionally with its handle, its team and the custom status of a
 * teammate. The device decides where the team goes: on a tablet it is nested in the name's text
 * and continues the same line, elsewhere it gets a line of its own below. The custom status is
 * drawn only if there is no team name, so the two never compete for room.
 */
import { type StyleProp, Text, type TextStyle, View } from 'react-native';
import { partId } from '@/components/part_id';
import { CustomStatusEmoji } from '@/components/user/CustomStatusEmoji';
import type { UserModel } from '@/database/models/user';
import { useIsTablet } from '@/hooks/device';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { setApart } from '@/utils/text/direction';
import { nonBreakingString } from '@/utils/text/non_breaking_string';
import { changeOpacity } from '@/utils/theme/color';
import { getLiveCustomStatus } from '@/utils/user/user';

interface Props {
  displayName: string;
  /** The name that follows "~" in a mention, if it is to be shown. */
  channelName?: string;
  teamDisplayName?: string;
  /** The other member of a direct message. */
  teammate?: UserModel;
  isCustomStatusEnabled?: boolean;
  isMuted?: boolean;
  /**
   * If this isn't set, the row counts as being on the sidebar and takes its greys from
   * sidebarText.
   */
  isOnCenterBg?: boolean;
  textStyles: StyleProp<TextStyle>;
  testID?: string;
}

/** The texts in a channel's row. */
export function ChannelBody({ displayName, channelName, teamDisplayName, textStyles, testID, ...props }: Props) {
  const styles = getStyleSheet(useTheme());
  const isTablet = useIsTablet();
  const team = teamDisplayName && (
    <Text
      numberOfLines={isTablet ? undefined : 1}
      style={[styles.team, props.isMuted && styles.mutedTeam, !props.isOnCenterBg && styles.onSidebar]}
      testID={partId(testID, 'team_display_name')}
    >
      {isTablet
        ? nonBreakingString(` ${setApart(teamDisplayName)}`)
        : ` ${nonBreakingString(setApart(teamDisplayName))}`}
    </Text>
  );
  // The limit of one line covers everything nested in this text. On a tablet the name, handle and
  // team are therefore cut off together, with the team going first as it comes last.
  const name = (
    <Text numberOfLines={1} style={[styles.name, textStyles]} testID={partId(testID, 'display_name')}>
      {nonBreakingString(setApart(displayName))}
      {Boolean(channelName) && (
        <Text style={[styles.handle, !props.isOnCenterBg && styles.onSidebar]}>
          {nonBreakingString(` ~${channelName}`)}
        </Text>
      )}
      {isTablet && team}
    </Text>
  );
  if (team && !isTablet) {
    return (
      <View style={styles.lines}>
        {name}
        {team}
      </View>
    );
  }
  // A fragment, so the name and the emoji become direct children of the caller's container and
  // follow its layout.
  return (
    <>
      {name}
      {!team && <CustomStatus {...props} />}
    </>
  );
}

function CustomStatus({ teammate, isCustomStatusEnabled }: Pick<Props, 'teammate' | 'isCustomStatusEnabled'>) {
  const styles = getStyleSheet(useTheme());
  const customStatus = getLiveCustomStatus(teammate);
  // Three things can hide the status: there is no live one, the feature is off, or the teammate is
  // a bot. Channels without a teammate end here too.
  if (!customStatus || !isCustomStatusEnabled || teammate?.isBot) return null;
  return <CustomStatusEmoji customStatus={customStatus} style={styles.customStatus} />;
}

/**
 * `onSidebar` comes last in the style arrays, so its colour replaces the greys made from
 * centerChannelColor. Moving it forward would put colours meant for the center background on the
 * sidebar.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, sidebarText }) => {
  const grey = changeOpacity(centerChannelColor, 0.64);
  return {
    lines: { flexShrink: 1 },
    name: { flexShrink: 1 },
    handle: { ...typography('Body', 200), color: grey },
    team: { ...typography('Body', 75), color: grey },
    mutedTeam: { color: changeOpacity(centerChannelColor, 0.32) },
    onSidebar: { color: changeOpacity(sidebarText, 0.64) },
    customStatus: { marginLeft: 4 },
  };
});
