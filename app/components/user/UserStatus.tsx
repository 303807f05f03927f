import { General } from '@/constants';
import type { GlyphName } from '@/constants/glyphs';
import type { Theme } from '@/constants/preferences';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/color';

interface Props {
  size?: number;
  status?: string;
  /** For screen readers, where nothing else tells the status. */
  label?: string;
}

/** Whether a user is there. */
export function UserStatus({ size = 6, status = General.OFFLINE, label }: Props) {
  const look = getLook(status, useTheme());
  return <GlimmarkIcon {...look} accessibilityLabel={label} size={size} testID={`user_status.indicator.${status}`} />;
}

function getLook(status: string, theme: Theme): { name: GlyphName; color: string } {
  if (status === General.AWAY) return { name: 'clock', color: theme.awayIndicator };
  if (status === General.DND) return { name: 'minus-circle', color: theme.dndIndicator };
  if (status === General.ONLINE) return { name: 'check-circle', color: theme.onlineIndicator };
  return { name: 'circle-outline', color: changeOpacity('#B8B8B8', 0.64) };
}
