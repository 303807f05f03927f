/*
 * Two toggle rows for a channel's notify props, both drawn by one shared component that differs
 * only in the Setting spread into it. A press sends the new value through wish, and the row keeps
 * no state of its own: it shows whatever isOn its parent passes.
 */
import { useIntl } from 'react-intl';
import { wish } from '@/actions/wish/wish';
import { OptionItem } from '@/components/option/OptionItem';
import type { GlyphName } from '@/constants/glyphs';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import type { CatalogueText } from '@/utils/server/client_error';

interface Props {
  channelId: string;
  displayName: string;
  isOn: boolean;
}

/**
 * The fixed part of a switch. The name doubles as the key that is written to the notify props, so
 * it must be the stored key exactly.
 */
interface Setting {
  name: 'channel_auto_follow_threads' | 'ignore_channel_mentions';
  icon: GlyphName;
  label: CatalogueText;
  failure: CatalogueText;
}

export const AutoFollowThreads = (props: Props) => <NotifySwitch {...props} {...AUTO_FOLLOW_THREADS} />;

export const IgnoreMentions = (props: Props) => <NotifySwitch {...props} {...IGNORE_MENTIONS} />;

function NotifySwitch({ channelId, displayName, isOn, name, icon, label, failure }: Props & Setting) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // Turning on IgnoreMentions sends { ignore_channel_mentions: 'on' }, and turning it off sends
  // 'off'. The display name is added to the failure here because its text has a {displayName}
  // placeholder that the constants can't fill. The promise is deliberately not awaited.
  const change = (wanted: boolean) => {
    const value = { [name]: wanted ? 'on' : 'off' };
    const explained = { ...failure, values: { displayName } };
    void wish(serverUrl, { kind: 'channel_notify_props', subject: channelId, value, about: label, failure: explained });
  };
  return <OptionItem type="toggle" action={change} icon={icon} label={intl.formatMessage(label)} selected={isOn} />;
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
