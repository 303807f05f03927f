/*
 * Draws one selected item as a rounded chip and reports a press of its cross by the item's id. It
 * holds no list itself: the parent must drop the item, after which the chip fades out. The
 * exported sizes let a parent work out the height of rows of chips.
 */
import type { ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, type StyleProp, Text, View, type ViewStyle } from 'react-native';
import { partId } from '@/components/part_id';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { useWindowDimensions } from '@/hooks/device';
import { useFadingExit } from '@/hooks/use_fading_exit';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { nonBreakingString } from '@/utils/text/non_breaking_string';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  id: string;
  text: string;
  /** Is drawn before the text. */
  extra?: ReactNode;
  onRemove: (id: string) => void;
  containerStyle?: StyleProp<ViewStyle>;
  testID?: string;
}

export const USER_CHIP_HEIGHT = 32;
export const USER_CHIP_BOTTOM_MARGIN = 8;
const FADE_MS = 100;
/**
 * Around the cross of 18 this makes an area of 45 × 40. The 40 equals a chip of 32 with its margin
 * of 8, so the areas of two rows meet without overlapping.
 */
const REMOVE_MARGIN = { bottom: 11, left: 12, right: 15, top: 11 };

/** A chip for a selected item, with a button that removes it. */
export function SelectedChip({ id, text, extra, onRemove, containerStyle, testID }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  // A long name is cut off at 70% of the window, for example 273 of 390, which leaves room for the
  // picture and the cross.
  const maxWidth = useWindowDimensions().width * 0.7;
  // Needs the outermost view, so that picture, text and cross fade together.
  const chip = useFadingExit(FADE_MS);
  // Is joined with the text below, as in "Remove: person 2", because several equal crosses would
  // sound alike to a screen reader.
  const remove = formatMessage({ id: t('mobile.manage_members.remove'), defaultMessage: 'Remove' });
  return (
    <View ref={chip} style={[styles.chip, containerStyle]} testID={testID}>
      {extra}
      <Text numberOfLines={1} style={[styles.text, { maxWidth }]} testID={partId(testID, 'display_name')}>
        {nonBreakingString(text)}
      </Text>
      <Pressable
        role="button"
        aria-label={`${remove}: ${text}`}
        onPress={() => onRemove(id)}
        style={dimsOnPress(styles.remove)}
        testID={partId(testID, 'remove.button')}
      >
        <TouchMargin size={REMOVE_MARGIN} />
        <GlimmarkIcon name="close-circle" size={18} style={styles.cross} />
      </Pressable>
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  chip: {
    alignItems: 'center',
    animationDuration: `${FADE_MS}ms`,
    animationKeyframes: { from: { opacity: 0 }, to: { opacity: 1 } },
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    borderRadius: 16,
    flexDirection: 'row',
    maxWidth: '100%',
    minHeight: USER_CHIP_HEIGHT,
    marginBottom: USER_CHIP_BOTTOM_MARGIN,
    marginRight: 8,
    paddingHorizontal: 7,
  },
  text: { ...typography('Body', 100, 'SemiBold'), color: centerChannelColor, flexShrink: 1, marginLeft: 8 },
  remove: { marginLeft: 7 },
  cross: { color: changeOpacity(centerChannelColor, 0.32) },
}));
