/*
 * Opens a bottom sheet with one row per acknowledgement, each with a relative time at its end. It
 * is started from a press, where hooks can’t be called, so the caller passes in the translations
 * and the theme. The map’s keys give the rows and their order, and their number decides how tall
 * the sheet opens.
 */
import { getWindowDimensions } from '@platform/device/window_dimensions';
import type { IntlShape } from 'react-intl';
import { FormattedRelativeTime } from '@/components/formatted/FormattedRelativeTime';
import { FormattedText } from '@/components/formatted/FormattedText';
import { UsersByIdList } from '@/components/user_list/UsersByIdList';
import { TITLE_HEIGHT } from '@/constants/bottom_sheet';
import type { Theme } from '@/constants/preferences';
import { t } from '@/i18n/messages';
import { bottomSheet } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { typography } from '@/theme/typography';
import { bottomSheetSnapPoint, isTablet } from '@/utils/device';
import { changeOpacity } from '@/utils/theme/color';

interface Acknowledgers {
  /** The times of the acknowledgements by user id. */
  times: ReadonlyMap<string, number>;
  channelId: string;
  location: string;
}

/**
 * The button that opens the sheet uses this text too, as the start of its accessible name.
 */
export const ACKNOWLEDGEMENTS = { id: t('mobile.acknowledgements.header'), defaultMessage: 'Acknowledgements' };

/**
 * The row style and the snap points both use this height; if they differed, the sheet would no
 * longer fit its rows.
 */
const USER_ROW_HEIGHT = 60;
/** With more rows, the sheet can be expanded. */
const MOST_ROWS = 5;

/** Opens a list of those who have acknowledged a post, with the times. */
export function openAcknowledgers({ formatMessage }: IntlShape, theme: Theme, { times, ...place }: Acknowledgers) {
  const styles = getStyleSheet(theme);
  const userIds = [...times.keys()];
  const getRowLook = (userId: string) => ({
    size: 40,
    containerStyle: styles.row,
    FooterComponent: <FormattedRelativeTime value={times.get(userId) ?? 0} style={styles.time} />,
  });
  return bottomSheet({
    closeButtonId: 'close-ack-users-list',
    // A tablet gets no heading inside the content; the title below is passed on every device.
    renderContent: () => (
      <>
        {!isTablet() && <FormattedText {...ACKNOWLEDGEMENTS} role="heading" style={styles.heading} />}
        <UsersByIdList {...place} getRowLook={getRowLook} userIds={userIds} />
      </>
    ),
    snapPoints: getSnapPoints(userIds.length),
    theme,
    title: formatMessage(ACKNOWLEDGEMENTS),
  });
}

/**
 * In a window 800 high, the limit is 640. Three people whose rows and title stay below it give a
 * sheet of just that height. Eight people give the height for five rows and then 80% to expand to.
 * If the height reaches 640, it is dropped, or 80% would follow a point at least as high.
 */
function getSnapPoints(count: number) {
  const highest = 0.8 * getWindowDimensions().height;
  const height = bottomSheetSnapPoint(Math.min(count, MOST_ROWS), USER_ROW_HEIGHT) + TITLE_HEIGHT;
  if (height >= highest) return [1, '80%'];
  return count > MOST_ROWS ? [1, height, '80%'] : [1, height];
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  heading: { ...typography('Heading', 600, 'SemiBold'), color: centerChannelColor, marginBottom: 12 },
  row: { minHeight: USER_ROW_HEIGHT },
  time: { ...typography('Body', 75), color: changeOpacity(centerChannelColor, 0.64) },
}));
