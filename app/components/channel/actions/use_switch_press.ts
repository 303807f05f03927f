import { useIntl } from 'react-intl';
import { useServerUrl } from '@/hooks/server_context';
import { dismissBottomSheet } from '@/navigation/navigation';
import { alertFailedChange } from '@/utils/alerts';
import type { SwitchBoxProps } from './box_props';

type Toggle = (
  serverUrl: string,
  channelId: string,
  options: { showSnackBar?: boolean },
) => Promise<{ error?: unknown }>;

/** The press on a box that switches. A box in a sheet is gone when the answer comes, so there a failure is told. */
export function useSwitchPress(toggle: Toggle, { channelId, showSnackBar }: SwitchBoxProps) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  return async () => {
    await dismissBottomSheet();
    const result = await toggle(serverUrl, channelId, { showSnackBar });
    if (showSnackBar) alertFailedChange(intl, result);
    return result;
  };
}
