import { Fragment } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, ScrollView, View } from 'react-native';
import { Badge } from '@/components/Badge';
import { ITEM_HEIGHT, OptionItem } from '@/components/option/OptionItem';
import { dimsOnPress } from '@/components/press_feedback';
import { BottomSheetContent } from '@/components/sheet/BottomSheetContent';
import { TouchMargin } from '@/components/TouchMargin';
import { TITLE_HEIGHT, TITLE_SEPARATOR_MARGIN } from '@/constants/bottom_sheet';
import { useIsTablet } from '@/hooks/device';
import { t } from '@/i18n/messages';
import { bottomSheet, dismissBottomSheet } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { bottomSheetSnapPoint } from '@/utils/device';
import { type FileFilter, FileFilters } from '@/utils/file/file';
import { changeOpacity } from '@/utils/theme/color';

export const FilterData = {
  ALL: { id: t('screen.search.results.filter.all_file_types'), defaultMessage: 'All file types' },
  DOCUMENTS: { id: t('screen.search.results.filter.documents'), defaultMessage: 'Documents' },
  SPREADSHEETS: { id: t('screen.search.results.filter.spreadsheets'), defaultMessage: 'Spreadsheets' },
  PRESENTATIONS: { id: t('screen.search.results.filter.presentations'), defaultMessage: 'Presentations' },
  CODE: { id: t('screen.search.results.filter.code'), defaultMessage: 'Code' },
  IMAGES: { id: t('screen.search.results.filter.images'), defaultMessage: 'Images' },
  AUDIO: { id: t('screen.search.results.filter.audio'), defaultMessage: 'Audio' },
  VIDEOS: { id: t('screen.search.results.filter.videos'), defaultMessage: 'Videos' },
};

const FILTERS = Object.values(FileFilters);
export const NUMBER_FILTER_ITEMS = FILTERS.length;
export const FILTER_ITEM_HEIGHT = ITEM_HEIGHT;
export const DIVIDERS_HEIGHT = NUMBER_FILTER_ITEMS - 1;
const SHEET_HEIGHT =
  bottomSheetSnapPoint(NUMBER_FILTER_ITEMS, FILTER_ITEM_HEIGHT) +
  DIVIDERS_HEIGHT +
  TITLE_HEIGHT +
  TITLE_SEPARATOR_MARGIN;

interface Props {
  /** The title of the sheet and the name of the button, which also says what is chosen. */
  title: string;
  selectedFilter: FileFilter;
  /** Isn't called if the user chooses the same filter again. */
  onFilterChanged: (filter: FileFilter) => void;
}

/** Opens a sheet in which to choose a type of file. A dot shows that one is chosen. */
export function FileFilterButton({ title, selectedFilter, onFilterChanged }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const isOn = selectedFilter !== FileFilters.ALL;
  const label = isOn ? `${title}: ${formatMessage(FilterData[selectedFilter])}` : title;
  const open = () =>
    bottomSheet({
      closeButtonId: 'close-search-filters',
      renderContent: () => <File_filter initialFilter={selectedFilter} setFilter={onFilterChanged} title={title} />,
      snapPoints: [1, SHEET_HEIGHT],
      theme,
      title,
    });
  return (
    <Pressable role="button" aria-label={label} onPress={open} style={dimsOnPress()}>
      <TouchMargin size={10} />
      <GlimmarkIcon name="filter-variant" size={24} style={styles.glyph} />
      <Badge value={-1} visible={isOn} backgroundColor={theme.buttonBg} style={styles.dot} />
    </Pressable>
  );
}

interface FilterProps {
  initialFilter: FileFilter;
  /** Isn't called with `initialFilter`. */
  setFilter: (filter: FileFilter) => void;
  title: string;
}

/** The content of the sheet. */
export function File_filter({ initialFilter, setFilter, title }: FilterProps) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  function choose(filter: FileFilter) {
    if (filter !== initialFilter) setFilter(filter);
    void dismissBottomSheet();
  }
  return (
    <BottomSheetContent showButton={false} showTitle={!useIsTablet()} title={title}>
      <ScrollView>
        {FILTERS.map((filter, index) => (
          <Fragment key={filter}>
            {index > 0 && <View style={styles.divider} />}
            <OptionItem
              type="select"
              label={formatMessage(FilterData[filter])}
              selected={filter === initialFilter}
              action={() => choose(filter)}
            />
          </Fragment>
        ))}
      </ScrollView>
    </BottomSheetContent>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  glyph: { color: changeOpacity(centerChannelColor, 0.56) },
  dot: { left: 16, top: -2 },
  divider: { backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 1 },
}));
