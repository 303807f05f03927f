/*
 * Draws a pressable box whose label, icon and colours follow from whether it is destructive,
 * active or being pressed. The box doesn't keep the active state itself: a press just calls
 * `onPress`, and the look changes when the owner passes another `isActive`. `contentOf` chooses
 * the words and the icon, while the styles are chosen during drawing, because they also depend on
 * the press.
 */
import { Pressable, type StyleProp, Text, type ViewStyle } from 'react-native';
import { partId } from '@/components/part_id';
import type { GlyphName } from '@/constants/glyphs';
import { useOneRequest } from '@/hooks/use_one_request';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity, colouredText } from '@/utils/theme/color';

interface Props {
  text: string;
  iconName: GlyphName;
  /** `useOneRequest` drops further presses. */
  onPress: () => unknown;
  isActive?: boolean;
  activeText?: string;
  activeIconName?: GlyphName;
  isDestructive?: boolean;
  destructiveText?: string;
  destructiveIconName?: GlyphName;
  containerStyle?: StyleProp<ViewStyle>;
  testID?: string;
}

/**
 * A least height, not a fixed one: a longer label may make the box higher.
 */
export const OPTIONS_HEIGHT = 62;

/** A box with an icon and a short label that can be pressed. */
export function OptionBox({ onPress, isActive = false, containerStyle, testID, ...look }: Props) {
  const styles = getStyleSheet(useTheme());
  const { isDestructive = false } = look;
  const { text, icon } = contentOf(look, { isActive });

  const requests = useOneRequest();
  // Later styles win. So `containerStyle` can replace the plain background, but the backgrounds
  // for active and pressed replace that of `containerStyle`.
  const boxStyle = (pressed: boolean) => {
    const [plain, on, down] = isDestructive
      ? [styles.destructive, styles.destructiveActive, styles.destructivePressed]
      : [styles.plain, styles.active, styles.pressed];
    return [styles.box, plain, containerStyle, isActive && on, pressed && down];
  };
  return (
    <Pressable
      role="button"
      onPress={() => requests.run(onPress)}
      style={({ pressed }) => boxStyle(pressed)}
      testID={testID}
    >
      {({ pressed }) => {
        // A destructive box keeps its text colour in every state, and just its background tells
        // whether it is active or pressed.
        const color = isDestructive
          ? styles.destructiveText
          : pressed || isActive
            ? styles.activeText
            : styles.plainText;
        return (
          <>
            <GlimmarkIcon name={icon} size={24} style={color} />
            <Text numberOfLines={3} style={[styles.text, color]} testID={partId(testID, 'label')}>
              {text}
            </Text>
          </>
        );
      }}
    </Pressable>
  );
}

type Look = Omit<Props, 'onPress' | 'isActive' | 'containerStyle' | 'testID'>;

/**
 * Destructive goes before active, and active before plain. An absent or empty text falls through
 * to the next: a box that is both destructive and active, with the `activeText` "Muted" and no
 * `destructiveText`, shows "Muted". Text and icon are chosen apart, so one may fall back without
 * the other.
 */
function contentOf(look: Look, { isActive }: { isActive: boolean }) {
  return {
    text: (look.isDestructive && look.destructiveText) || (isActive && look.activeText) || look.text,
    icon: (look.isDestructive && look.destructiveIconName) || (isActive && look.activeIconName) || look.iconName,
  };
}

/**
 * From plain to active to pressed the opacity doubles, 0.04, 0.08, 0.16, for both kinds of box.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor, dndIndicator }) => ({
  box: {
    alignItems: 'center',
    borderRadius: 4,
    flex: 1,
    minHeight: textSized(OPTIONS_HEIGHT),
    minWidth: textSized(60),
    paddingTop: textSized(8), // not centred: icons stand at one height, also where a label fills two lines
  },
  plain: { backgroundColor: changeOpacity(centerChannelColor, 0.04) },
  active: { backgroundColor: changeOpacity(buttonBg, 0.08) },
  pressed: { backgroundColor: changeOpacity(buttonBg, 0.16) },
  destructive: { backgroundColor: changeOpacity(dndIndicator, 0.04) },
  destructiveActive: { backgroundColor: changeOpacity(dndIndicator, 0.08) },
  destructivePressed: { backgroundColor: changeOpacity(dndIndicator, 0.16) },
  text: {
    ...typography('Body', 50, 'SemiBold'),
    hyphens: 'auto',
    lineHeight: 13,
    paddingBottom: 3, // for letters that reach below their line, as in Persian
    paddingHorizontal: 1,
    textAlign: 'center',
    width: '100%',
  },
  plainText: { color: changeOpacity(centerChannelColor, 0.56) },
  activeText: { color: buttonBg },
  destructiveText: { color: colouredText(dndIndicator, centerChannelColor) },
}));
