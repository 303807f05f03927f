import { Clipboard } from '@platform/media/clipboard';
import { useIntl } from 'react-intl';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { AnimatedOptionBox } from '@/components/option/AnimatedOptionBox';
import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { showSnackBar } from '@/navigation/snack_bar';
import { COPY_LINK, observeChannelPath } from './channel_link';

function CopyChannelLinkBoxView({ path, onAnimationEnd }: { path: string; onAnimationEnd?: () => void }) {
  const { formatMessage } = useIntl();
  const serverUrl = useServerUrl();
  const isProtected = useIsCopyProtected();
  async function copy() {
    const [{ status }] = await Promise.allSettled([Clipboard.setString(serverUrl + path)]);
    if (status === 'rejected') void showSnackBar({ barType: SNACK_BAR_TYPE.LINK_COPY_FAILED });
    return status === 'fulfilled';
  }
  if (isProtected) return null;
  return (
    <AnimatedOptionBox
      iconName="link-variant"
      text={formatMessage(COPY_LINK)}
      animatedIconName="check"
      animatedText={formatMessage({ id: t('channel_info.copied'), defaultMessage: 'Copied' })}
      onPress={copy}
      onAnimationEnd={onAnimationEnd}
    />
  );
}

export const CopyChannelLinkBox = withObservables(['channelId'], ({ database, channelId }) => ({
  path: observeChannelPath(database, channelId),
}))(CopyChannelLinkBoxView);
