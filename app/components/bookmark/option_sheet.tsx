/*
 * Opens a bottom sheet that shows a title above rows supplied by the caller. The height is worked
 * out from the number of rows before anything is drawn, so the two have to agree.
 */
import { Platform } from '@platform/react_native/platform';
import type { ReactNode } from 'react';
import { Text } from 'react-native';
import { ITEM_HEIGHT } from '@/components/option/OptionItem';
import { BOTTOM_SHEET_ANDROID_OFFSET, TITLE_HEIGHT } from '@/constants/bottom_sheet';
import type { Theme } from '@/constants/preferences';
import { useIsTablet } from '@/hooks/device';
import { bottomSheet } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { bottomSheetSnapPoint } from '@/utils/device';

interface Sheet {
  title: string;
  closeButtonId: string;
  /**
   * Must equal the number of options in `rows`. Nothing measures them, so a wrong count gives a
   * sheet that is too low or too high.
   */
  rowCount: number;
  rows: ReactNode;
}

const MARGIN = Platform.select({ android: BOTTOM_SHEET_ANDROID_OFFSET, default: 0 });

/** Opens a sheet that is just high enough for a title and `rowCount` options. */
export const openOptionSheet = (theme: Theme, { title, closeButtonId, rowCount, rows }: Sheet) =>
  bottomSheet({
    ...{ title, closeButtonId, theme },
    snapPoints: [1, bottomSheetSnapPoint(rowCount, ITEM_HEIGHT) + TITLE_HEIGHT + MARGIN],
    // `rows` is an element that was made before the sheet opened, so drawing the content again
    // shows it with the same props.
    renderContent: () => (
      <>
        <Title text={title} />
        {rows}
      </>
    ),
  });

/** On a tablet the window's top bar already shows the title. */
function Title({ text }: { text: string }) {
  const styles = getStyleSheet(useTheme());
  // A long title is cut after two lines, because the sheet's height includes a fixed TITLE_HEIGHT
  // however long the text is.
  return useIsTablet() ? null : (
    <Text role="heading" numberOfLines={2} style={styles.title}>
      {text}
    </Text>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  title: { ...typography('Heading', 600, 'SemiBold'), color: centerChannelColor, flexShrink: 0, marginBottom: 12 },
}));
