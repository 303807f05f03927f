import { useIntl } from 'react-intl';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { OptionItem } from '@/components/option/OptionItem';
import { SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { Screens } from '@/constants';
import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { copyText } from '@/navigation/copy_text';
import { COPY_LINK, observeChannelPath } from './channel_link';

function CopyChannelLinkOptionView({ path, showAsLabel }: { path: string; showAsLabel?: boolean }) {
  const text = useIntl().formatMessage(COPY_LINK);
  const serverUrl = useServerUrl();
  const isProtected = useIsCopyProtected();
  const copy = () =>
    copyText(serverUrl + path, {
      barType: SNACK_BAR_TYPE.LINK_COPIED,
      sheet: Screens.BOTTOM_SHEET,
      sourceScreen: Screens.CHANNEL_INFO,
    });
  if (isProtected) return null;
  return showAsLabel ? (
    <SlideUpPanelItem leftIcon="link-variant" onPress={copy} text={text} />
  ) : (
    <OptionItem type="default" action={copy} icon="link-variant" label={text} />
  );
}

/** Copies a link to the channel. It is a box, or with `showAsLabel` a row of a sheet. */
export const CopyChannelLinkOption = withObservables(['channelId'], ({ database, channelId }) => ({
  path: observeChannelPath(database, channelId),
}))(CopyChannelLinkOptionView);
