/*
 * Offers a row of emoji for a quick reaction, followed by a button that opens the full picker.
 * Either way the sheet is dismissed first and the action runs afterwards. The exported measures
 * let the sheet reserve room for the bar, and the width of the window decides between two sizes of
 * squares and icons.
 */
import { useIntl } from 'react-intl';
import { Pressable, type PressableStateCallbackType, View } from 'react-native';
import { toggleReaction } from '@/actions/remote/reaction';
import { EmojiWrapper } from '@/components/emoji/EmojiWrapper';
import type { InSheet } from '@/components/post/options/BaseOption';
import { ADD_REACTION, openReactionPicker } from '@/components/post/reaction/open_reaction_picker';
import { useIsTablet, useTextScale, useWindowDimensions } from '@/hooks/device';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { dismissBottomSheet } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { getEmojiFirstAlias } from '@/utils/emoji/emoji';
import { changeOpacity } from '@/utils/theme/color';

interface Props extends InSheet {
  postId: string;
  /** The emoji used last come first. */
  recentReactions: readonly string[];
}

/**
 * Used for the bar's own style and for the height of the sheet, so both change together.
 */
export const REACTION_PICKER_HEIGHT = 48;
/** How much higher the sheet is because of the space around the bar. */
export const REACTION_PICKER_MARGIN = 16;

/**
 * Seven squares with six gaps of 2 need 7 * 48 + 12 = 348 points in the large size and 7 * 44 + 12
 * = 320 in the small one. A window exactly 410 wide still gets the large size.
 */
const SMALL_ICON_BREAKPOINT = 410;
const LARGE_CONTAINER_SIZE = 48;
/**
 * At a text scale of 2 an emoji is requested at 32 / 2 = 16, which the scaling brings back to 32.
 */
const LARGE_ICON_SIZE = 32;
const SMALL_CONTAINER_SIZE = 44;
const SMALL_ICON_SIZE = 28;

/**
 * The length of this list is also the number of emoji in the bar. The names must differ from each
 * other, or the bar could come out shorter.
 */
const DEFAULT_EMOJIS = ['+1', 'smiley', 'white_check_mark', 'heart', 'eyes', 'raised_hands'];

/** The emoji with which the user has reacted last, popular ones if these are few, and a button for all others. */
export function ReactionBar({ bottomSheetId, postId, recentReactions }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const serverUrl = useServerUrl();
  const isTablet = useIsTablet();
  const isSmall = useWindowDimensions().width < SMALL_ICON_BREAKPOINT;
  // Undoes the growth with the device's text size, because the squares around the emoji don't grow.
  const emojiSize = (isSmall ? SMALL_ICON_SIZE : LARGE_ICON_SIZE) / useTextScale();
  // The buttons share this one guarded callback. The action waits for the dismissal, so the picker
  // doesn't open while the sheet is still closing, and if the dismissal fails the action doesn't
  // run.
  const closeAnd = usePreventDoubleTap(async (act: () => unknown) => {
    await dismissBottomSheet(bottomSheetId);
    act();
  });
  // Later styles win: `small` replaces the size in `square`, and `pressed` replaces its
  // background.
  const square = ({ pressed }: PressableStateCallbackType) => [
    styles.square,
    isSmall && styles.small,
    pressed && styles.pressed,
  ];
  return (
    <View style={[styles.bar, isTablet && styles.onTablet]}>
      {chooseEmojis(recentReactions).map((name) => (
        <Pressable
          key={name}
          role="button"
          aria-label={`:${name}:`}
          onPress={() => closeAnd(() => toggleReaction(serverUrl, postId, name))}
          style={square}
        >
          <EmojiWrapper emojiName={name} size={emojiSize} />
        </Pressable>
      ))}
      <Pressable
        role="button"
        aria-label={intl.formatMessage(ADD_REACTION)}
        onPress={() => closeAnd(() => openReactionPicker(intl, theme, { serverUrl, postId }))}
        style={square}
      >
        <GlimmarkIcon name="emoticon-plus-outline" size={LARGE_ICON_SIZE} style={styles.glyph} />
      </Pressable>
    </View>
  );
}

/**
 * Aliases are resolved before the set is built, so two names of one emoji give one button and the
 * React keys stay unique. The set keeps the order of insertion, which puts recent emoji ahead of
 * the defaults. If the recent ones resolve to `heart` and `tada`, the result is heart, tada, +1,
 * smiley, white_check_mark, eyes: the second `heart` is dropped and `raised_hands` falls off the
 * end.
 */
function chooseEmojis(recent: readonly string[]) {
  const { length } = DEFAULT_EMOJIS;
  return [...new Set([...recent.slice(0, length).map(getEmojiFirstAlias), ...DEFAULT_EMOJIS])].slice(0, length);
}

const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => ({
  bar: {
    alignItems: 'center',
    flexDirection: 'row',
    gap: 2,
    height: REACTION_PICKER_HEIGHT,
    justifyContent: 'space-between',
    marginBottom: REACTION_PICKER_MARGIN / 2,
  },
  onTablet: { marginTop: 12 },
  square: {
    alignItems: 'center',
    backgroundColor: changeOpacity(centerChannelColor, 0.04),
    borderRadius: 4,
    flexShrink: 1,
    height: LARGE_CONTAINER_SIZE,
    justifyContent: 'center',
    overflow: 'hidden',
    width: LARGE_CONTAINER_SIZE,
  },
  small: { height: SMALL_CONTAINER_SIZE, width: SMALL_CONTAINER_SIZE },
  pressed: { backgroundColor: changeOpacity(buttonBg, 0.08) },
  glyph: { color: changeOpacity(centerChannelColor, 0.56) },
}));
