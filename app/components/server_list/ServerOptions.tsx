/*
 * Draws the three coloured actions behind a server's row: edit, remove, and either log out or log
 * in. The handlers come from the row, and this code just decides which to offer and how each moves
 * in. Sizes, the total width and the distances of the movement all derive from the same two
 * constants, so they stay consistent when one changes.
 */
import { comesInFrom } from '@platform/react_native/SwipeRow';
import { useIntl } from 'react-intl';
import { Pressable, StyleSheet, Text, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import type { GlyphName } from '@/constants/glyphs';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  isSignedIn: boolean;
  onEdit: () => void;
  onRemove: () => void;
  onLogout: () => void;
  onLogin: () => void;
}

const OPTION_SIZE = 72;
const MARGIN = 12;
/**
 * Comes to 12 + 3 * 72 = 228. The row passes it on as the width of its actions, so it must match
 * what is laid out here, and a fourth action would need a larger factor.
 */
export const OPTIONS_WIDTH = MARGIN + 3 * OPTION_SIZE;

/**
 * Holds just ids and defaults, as the translation depends on the user's language and happens when
 * an option renders.
 */
const texts = {
  edit: { id: t('servers.edit'), defaultMessage: 'Edit' },
  remove: { id: t('servers.remove'), defaultMessage: 'Remove' },
  logout: { id: t('servers.logout'), defaultMessage: 'Log out' },
  login: { id: t('servers.login'), defaultMessage: 'Log in' },
};

/** The actions that a swipe shows. */
export function ServerOptions({ isSignedIn, onEdit, onRemove, onLogout, onLogin }: Props) {
  // The last place is filled in both cases, with logging out or logging in, so the width is the
  // same for signed-in and signed-out servers.
  const theme = useTheme();
  const color = changeOpacity(theme.centerChannelColor, 0.48);
  return (
    <View style={styles.options}>
      <Option place={0} text={texts.edit} icon="pencil-outline" color={color} onPress={onEdit} />
      <Option place={1} text={texts.remove} icon="trash-can-outline" color={theme.dndIndicator} onPress={onRemove} />
      {isSignedIn ? (
        <Option place={2} text={texts.logout} icon="logout-variant" color="#f58b00" onPress={onLogout} />
      ) : (
        <Option
          place={2}
          text={texts.login}
          icon="exit-to-app"
          color={theme.sidebarTextActiveBorder}
          onPress={onLogin}
        />
      )}
    </View>
  );
}

interface OptionProps {
  /** The place counted from the left. */
  place: 0 | 1 | 2;
  /**
   * Accepts nothing but an entry of `texts`.
   */
  text: (typeof texts)[keyof typeof texts];
  icon: GlyphName;
  color: string;
  onPress: () => void;
}

/**
 * The outer view carries the colour, corners and movement, and the inner button just dims on a
 * press. The distance for each place runs from its left edge to the end of the row: 216 for place
 * 0, 144 for place 1 and 72 for place 2.
 */
function Option({ place, text, icon, color, onPress }: OptionProps) {
  const { formatMessage } = useIntl();
  const { buttonColor } = useTheme();
  return (
    <View style={[{ backgroundColor: color }, places[place]]}>
      <Pressable role="button" onPress={onPress} style={dimsOnPress(styles.option)}>
        <GlimmarkIcon name={icon} size={24} color={buttonColor} />
        <Text numberOfLines={1} style={[styles.label, { color: buttonColor }]}>
          {formatMessage(text)}
        </Text>
      </Pressable>
    </View>
  );
}

/**
 * The left margin separates the first action from the row and is already counted in OPTIONS_WIDTH.
 */
const styles = StyleSheet.create({
  options: { flexDirection: 'row', marginLeft: MARGIN },
  option: { alignItems: 'center', height: OPTION_SIZE, justifyContent: 'center', width: OPTION_SIZE },
  label: typography('Body', 75, 'SemiBold'),
});

/** Each action moves in from the end of the row. */
const places = [
  { ...comesInFrom(3 * OPTION_SIZE), borderBottomLeftRadius: 8, borderTopLeftRadius: 8 },
  comesInFrom(2 * OPTION_SIZE),
  { ...comesInFrom(OPTION_SIZE), borderBottomRightRadius: 8, borderTopRightRadius: 8 },
] as const;
