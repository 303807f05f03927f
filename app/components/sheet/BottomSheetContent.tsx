/*
 * Stacks the parts of a bottom sheet from top to bottom: title, separating line, children and
 * button. `showTitle`, `titleSeparator` and `showButton` each switch their own part, independently
 * of the others. What concerns the button is passed on to `BottomSheetButton`.
 */
import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { TITLE_SEPARATOR_MARGIN, TITLE_SEPARATOR_MARGIN_TABLET } from '@/constants/bottom_sheet';
import type { GlyphName } from '@/constants/glyphs';
import { useIsTablet } from '@/hooks/device';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { BottomSheetButton } from './BottomSheetButton';

interface Props {
  title?: string;
  /** False on a tablet, where the window's top bar shows the title. */
  showTitle: boolean;
  titleSeparator?: boolean;
  children: ReactNode;
  showButton: boolean;
  buttonText?: string;
  buttonIcon?: GlyphName;
  disableButton?: boolean;
  onPress?: () => void;
  /**
   * Prefix for the ids of the parts. With `sheet` and the button text `Add Server`, the button
   * gets `sheet.add_server.button`. The id follows the text shown, so a different wording or
   * language changes it.
   */
  testID?: string;
}

/** The content of a bottom sheet: a title, a list or other elements, and a button. */
export function BottomSheetContent({
  title,
  showTitle,
  titleSeparator,
  children,
  showButton,
  testID,
  ...props
}: Props) {
  // The default for `buttonText` lets `replaceAll` below work when a button is shown without a
  // text.
  const { buttonText = '', buttonIcon, disableButton, onPress } = props;
  const isTablet = useIsTablet();
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.content} testID={testID && `${testID}.screen`}>
      {showTitle && (
        <Text role="heading" style={styles.title} testID={`${testID}.title`}>
          {title}
        </Text>
      )}
      {titleSeparator && (
        <View
          style={[styles.line, { marginBottom: isTablet ? TITLE_SEPARATOR_MARGIN_TABLET : TITLE_SEPARATOR_MARGIN }]}
        />
      )}
      {children}
      {showButton && (
        <BottomSheetButton
          text={buttonText}
          icon={buttonIcon}
          disabled={disableButton}
          onPress={onPress}
          testID={`${testID}.${buttonText.replaceAll(' ', '_').toLowerCase()}.button`}
        />
      )}
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  content: { flex: 1 },
  title: { ...typography('Heading', 600, 'SemiBold'), color: centerChannelColor, marginBottom: 12, marginTop: 4 },
  line: { backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 1, marginHorizontal: -20 },
}));
