import { useIntl } from 'react-intl';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { AnimatedOptionBox } from '@/components/option/AnimatedOptionBox';
import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { copyText } from '@/navigation/copy_text';
import { COPY_LINK, observeChannelPath } from './channel_link';

function CopyChannelLinkBoxView({ path, onAnimationEnd }: { path: string; onAnimationEnd?: () => void }) {
  const { formatMessage } = useIntl();
  const serverUrl = useServerUrl();
  const isProtected = useIsCopyProtected();
  const copy = () => copyText(serverUrl + path, { barType: SNACK_BAR_TYPE.LINK_COPIED, isQuiet: true });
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
