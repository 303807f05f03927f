import { useIntl } from 'react-intl';
import { Pressable, Text } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { ITEM_HEIGHT } from '@/components/sheet/SlideUpPanelItem';
import { TITLE_HEIGHT } from '@/constants/bottom_sheet';
import { columnMargin } from '@/constants/view';
import { t } from '@/i18n/messages';
import { bottomSheet } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { bottomSheetSnapPoint } from '@/utils/device';
import { DropdownSlideup, SHOW } from './DropdownSlideup';
import { ARCHIVED, type Kind, PUBLIC, SHARED } from './kinds';

interface Props {
  typeOfChannels: Kind;
  onPress: (kind: Kind) => void;
  canShowArchivedChannels: boolean;
  sharedChannelsEnabled: boolean;
}

const TEXTS = {
  [PUBLIC]: { id: t('browse_channels.showPublicChannels'), defaultMessage: 'Show: Public Channels' },
  [ARCHIVED]: { id: t('browse_channels.showArchivedChannels'), defaultMessage: 'Show: Archived Channels' },
  [SHARED]: { id: t('browse_channels.showSharedChannels'), defaultMessage: 'Show: Shared Channels' },
};

/** Shows which kind of channels is listed. A press opens the sheet with the other kinds. */
export function ChannelDropdown({ typeOfChannels, ...props }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const open = () => {
    const rows = 1 + Number(props.canShowArchivedChannels) + Number(props.sharedChannelsEnabled);
    void bottomSheet({
      closeButtonId: 'close',
      renderContent: () => <DropdownSlideup {...props} selected={typeOfChannels} />,
      snapPoints: [1, bottomSheetSnapPoint(rows, ITEM_HEIGHT) + TITLE_HEIGHT],
      theme,
      title: formatMessage(SHOW),
    });
  };
  return (
    <Pressable
      role="button"
      onPress={open}
      style={dimsOnPress(styles.line)}
      testID={`browse_channels.channel_dropdown.${typeOfChannels}`}
    >
      <Text style={styles.text} testID="browse_channels.channel_dropdown.text">
        {formatMessage(TEXTS[typeOfChannels])}
        {'  '}
        <GlimmarkIcon name="menu-down" size={18} />
      </Text>
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  line: {
    alignSelf: 'flex-start',
    marginHorizontal: columnMargin(0),
    paddingBottom: 4,
    paddingHorizontal: 20,
    paddingTop: 12,
  },
  text: { ...typography('Body', 100, 'SemiBold'), color: centerChannelColor, lineHeight: 20 },
}));
