/*
 * Draws the row above the search results: the tabs for messages and files, the file filter and the
 * team picker. It holds no state: the selected tab and filter come in as props, and presses go
 * back through the callbacks. The filter button is there just while the files tab is selected.
 */
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { FileFilterButton } from '@/components/file/results/FileFilterButton';
import { SelectButton } from '@/components/SelectButton';
import { type TabType, TabTypes } from '@/constants/search_tabs';
import { t } from '@/i18n/messages';
import { TeamPicker, type TeamPickerProps } from '@/screens/home/search/TeamPicker';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { FileFilter } from '@/utils/file/file';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  selectedTab: TabType;
  onTabSelect: (tab: TabType) => void;
  selectedFilter: FileFilter;
  onFilterChanged: (filter: FileFilter) => void;
  picker: TeamPickerProps;
}

/**
 * The order here is the order on screen. The entries hold message ids rather than finished text,
 * because the language is known only inside the component, where `formatMessage` translates them.
 */
const TABS = [
  { name: TabTypes.MESSAGES, text: { id: t('screen.search.header.messages'), defaultMessage: 'Messages' } },
  { name: TabTypes.FILES, text: { id: t('screen.search.header.files'), defaultMessage: 'Files' } },
];
const FILTER = { id: t('screen.search.results.filter.title'), defaultMessage: 'Filter by file type' };

/**
 * `filter` collects the props that aren't named here, `selectedFilter` and `onFilterChanged`, and
 * is spread onto the filter button. A prop added to `Props` would end up there too unless it is
 * taken out by name.
 */
export function Header({ selectedTab, onTabSelect, picker, ...filter }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.header}>
      <View role="tablist" style={styles.tabs}>
        {TABS.map(({ name, text }) => (
          <SelectButton
            key={name}
            text={formatMessage(text)}
            selected={name === selectedTab}
            onPress={() => onTabSelect(name)}
          />
        ))}
      </View>
      {selectedTab === TabTypes.FILES && <FileFilterButton {...filter} title={formatMessage(FILTER)} />}
      <TeamPicker {...picker} />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  header: {
    alignItems: 'center',
    borderBottomColor: changeOpacity(centerChannelColor, 0.08),
    borderBottomWidth: 1,
    flexDirection: 'row',
    gap: 12,
    paddingHorizontal: 12,
    paddingVertical: 10,
  },
  tabs: { flexDirection: 'row' },
}));
