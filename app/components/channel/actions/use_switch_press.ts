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

/**
 * Returns the press handler of a box that turns something on or off. With `showSnackBar` the box is in a sheet, which
 * is closed first, so a failure is shown in an alert.
 */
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
