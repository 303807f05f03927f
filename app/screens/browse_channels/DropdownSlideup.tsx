/*
 * Lists the kinds of channels in a bottom sheet and reports the one that is pressed. Public
 * channels are offered in any case, archived and shared ones only if the caller's flags allow
 * them. The sheet doesn't hold the selection: it puts a check beside the kind it was given and
 * leaves the change to `onPress`.
 */
import { useIntl } from 'react-intl';
import { BottomSheetContent } from '@/components/sheet/BottomSheetContent';
import { SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { useIsTablet } from '@/hooks/device';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { ARCHIVED, type Kind, PUBLIC, SHARED } from './kinds';

interface Props {
  selected: Kind;
  onPress: (kind: Kind) => void;
  canShowArchivedChannels: boolean;
  sharedChannelsEnabled: boolean;
}

export const SHOW = { id: t('browse_channels.dropdownTitle'), defaultMessage: 'Show' };

/** The kinds of channels to choose from. */
export function DropdownSlideup({ selected, onPress, canShowArchivedChannels, sharedChannelsEnabled }: Props) {
  const { formatMessage } = useIntl();
  const { buttonBg } = useTheme();
  // A plain function that returns an element, not a component. It must not call hooks, since two
  // of its three calls below depend on conditions.
  const row = (kind: Kind, text: string) => (
    <SlideUpPanelItem
      onPress={() => {
        // Closing is started but not awaited, so `onPress` runs at once.
        void dismissBottomSheet();
        onPress(kind);
      }}
      rightIcon={kind === selected ? 'check' : undefined}
      rightIconStyles={{ color: buttonBg }}
      testID={`browse_channels.dropdown_slideup_item.${kind}_channels`}
      text={text}
    />
  );
  return (
    <BottomSheetContent
      showButton={false}
      showTitle={!useIsTablet()}
      testID="browse_channels.dropdown_slideup"
      title={formatMessage(SHOW)}
    >
      {row(PUBLIC, formatMessage({ id: t('browse_channels.publicChannels'), defaultMessage: 'Public Channels' }))}
      {canShowArchivedChannels &&
        row(
          ARCHIVED,
          formatMessage({ id: t('browse_channels.archivedChannels'), defaultMessage: 'Archived Channels' }),
        )}
      {sharedChannelsEnabled &&
        row(SHARED, formatMessage({ id: t('browse_channels.sharedChannels'), defaultMessage: 'Shared Channels' }))}
    </BottomSheetContent>
  );
}
