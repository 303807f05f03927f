import { useEffect, useRef } from 'react';
import { useIntl } from 'react-intl';
import { updateChannelNotifyProps } from '@/actions/remote/channel';
import { OptionItem } from '@/components/option/OptionItem';
import type { GlyphName } from '@/constants/glyphs';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { useFollowingState } from '@/hooks/use_following_state';
import { t } from '@/i18n/messages';
import { alertErrorWithFallback } from '@/utils/alerts';
import type { CatalogueText } from '@/utils/server/client_error';

interface Props {
  channelId: string;
  displayName: string;
  /** As stored, which follows a press only when the server tells of it. */
  isOn: boolean;
}

interface Setting {
  name: 'channel_auto_follow_threads' | 'ignore_channel_mentions';
  icon: GlyphName;
  label: CatalogueText;
  failure: CatalogueText;
}

export const AutoFollowThreads = (props: Props) => <NotifySwitch {...props} {...AUTO_FOLLOW_THREADS} />;

export const IgnoreMentions = (props: Props) => <NotifySwitch {...props} {...IGNORE_MENTIONS} />;

/** Flips at once and sends what it shows. After a failure it shows what is stored. */
function NotifySwitch({ channelId, displayName, isOn, name, icon, label, failure }: Props & Setting) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const [selected, setSelected] = useFollowingState(isOn);
  const stored = useRef(isOn);
  useEffect(() => {
    stored.current = isOn;
  }, [isOn]);

  const change = usePreventDoubleTap(async (wanted: boolean) => {
    setSelected(wanted);
    const { error } = await updateChannelNotifyProps(serverUrl, channelId, { [name]: wanted ? 'on' : 'off' });
    if (!error) return;
    setSelected(stored.current);
    alertErrorWithFallback(intl, error, { fallback: failure, values: { displayName } });
  });
  return <OptionItem type="toggle" action={change} icon={icon} label={intl.formatMessage(label)} selected={selected} />;
}

const AUTO_FOLLOW_THREADS: Setting = {
  name: 'channel_auto_follow_threads',
  icon: 'message-plus-outline',
  label: { id: t('channel_info.channel_auto_follow_threads'), defaultMessage: 'Follow all threads in this channel' },
  failure: {
    id: t('channel_info.channel_auto_follow_threads_failed'),
    defaultMessage: 'An error occurred trying to auto follow all threads in channel {displayName}',
  },
};
const IGNORE_MENTIONS: Setting = {
  name: 'ignore_channel_mentions',
  icon: 'at',
  label: { id: t('channel_info.ignore_mentions'), defaultMessage: 'Ignore @channel, @here, @all' },
  failure: {
    id: t('channel_info.ignore_mentions_failed'),
    defaultMessage: 'We couldn’t change whether @channel, @here and @all are ignored in {displayName}.',
  },
};
