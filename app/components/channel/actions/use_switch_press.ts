import { useIntl } from 'react-intl';
import { useServerUrl } from '@/hooks/server_context';
import { dismissBottomSheet } from '@/navigation/navigation';
import { alertFailedChange } from '@/utils/alerts';
import type { CatalogueText } from '@/utils/server/client_error';
import type { SwitchBoxProps } from './box_props';

type Toggle = (
  serverUrl: string,
  channelId: string,
  options: { showSnackBar?: boolean },
) => Promise<{ error?: unknown }>;

/** Returns the press handler of a box that turns something on or off. The sheet that may hold the box is closed first. */
export function useSwitchPress(toggle: Toggle, label: CatalogueText, { channelId, showSnackBar }: SwitchBoxProps) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  return async () => {
    await dismissBottomSheet();
    alertFailedChange(intl, await toggle(serverUrl, channelId, { showSnackBar }), label);
  };
}
