/*
 * Draws a server icon with a badge on top, either as a plain view or as a button, depending on
 * `onPress`. The caller supplies the counts and may override colours and offsets; what it leaves
 * out comes from the theme or the defaults here.
 */
import { useIntl } from 'react-intl';
import { Pressable, type StyleProp, type TextStyle, View, type ViewStyle } from 'react-native';
import { MentionsBadge } from '@/components/MentionsBadge';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  hasUnreads: boolean;
  mentionCount: number;
  /** If undefined, the icon isn't a button. */
  onPress?: () => void;
  size?: number;
  iconColor?: string;
  badgeBackgroundColor?: string;
  badgeBorderColor?: string;
  badgeColor?: string;
  badgeStyle?: StyleProp<TextStyle>;
  /** Is added to `badgeStyle` if the badge is a dot. */
  unreadStyle?: StyleProp<TextStyle>;
  style?: StyleProp<ViewStyle>;
  testID?: string;
}

const TOUCH_MARGIN = { top: 20, bottom: 5, left: 40, right: 20 };

/** A server's icon with a badge for unread messages. */
export function ServerIcon({ hasUnreads, mentionCount, onPress, size = 24, style, testID, ...look }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  // Each default applies on its own. A caller that passes just `badgeStyle` still gets left 18 and
  // top -5 for the dot.
  const { badgeStyle = { left: 13, top: -8 }, unreadStyle = { left: 18, top: -5 } } = look;
  // With no mentions the badge receives -1 instead of 0, and `unreadStyle` follows `badgeStyle`,
  // so its offsets win: by default left 18 instead of 13. With 3 mentions it receives 3 and stays
  // at left 13.
  const picture = (
    <View>
      <GlimmarkIcon
        name="server-variant"
        accessibilityLabel={onPress && formatMessage({ id: t('your.servers'), defaultMessage: 'Your servers' })}
        size={size}
        color={look.iconColor ?? changeOpacity(theme.sidebarHeaderTextColor, 0.56)}
      />
      <MentionsBadge
        value={mentionCount || -1}
        visible={hasUnreads || mentionCount > 0}
        backgroundColor={look.badgeBackgroundColor}
        borderColor={look.badgeBorderColor ?? theme.sidebarTeamBarBg}
        color={look.badgeColor}
        style={[badgeStyle, !mentionCount && unreadStyle]}
        testID={testID && `${testID}.badge`}
      />
    </View>
  );
  // Here `testID` reaches the badge but not the wrapper, and the icon has no label.
  if (!onPress) return <View style={style}>{picture}</View>;
  return (
    <Pressable role="button" onPress={onPress} style={dimsOnPress(style)} testID={testID}>
      <TouchMargin size={TOUCH_MARGIN} />
      {picture}
    </Pressable>
  );
}
