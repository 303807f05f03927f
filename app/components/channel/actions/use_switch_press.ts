import { useIntl } from 'react-intl';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { alertErrorWithFallback } from '@/utils/alerts';
import type { SwitchBoxProps } from './box_props';

type Toggle = (serverUrl: string, channelId: string, showSnackBar?: boolean) => Promise<{ error?: unknown }>;

/** The press on a box that switches. A box in a sheet is gone when the answer comes, so there a failure is told. */
export function useSwitchPress(toggle: Toggle, { channelId, showSnackBar }: SwitchBoxProps) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  return async () => {
    await dismissBottomSheet();
    const { error } = await toggle(serverUrl, channelId, showSnackBar);
    if (error && showSnackBar) alertErrorWithFallback(intl, error, FAILED);
    return { error };
  };
}

const FAILED = {
  id: t('channel_info.change_failed'),
  defaultMessage: 'We couldn’t save this change. Please check your connection and try again.',
};
