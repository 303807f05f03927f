import { General } from '@/constants';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { presenceGlyph } from './presence';

interface Props {
  size?: number;
  status?: string;
  /** For screen readers, where nothing else tells the status. */
  label?: string;
}

/** Whether a user is there. */
export function UserStatus({ size = 6, status = General.OFFLINE, label }: Props) {
  const look = presenceGlyph(status, useTheme());
  return <GlimmarkIcon {...look} accessibilityLabel={label} size={size} testID={`user_status.indicator.${status}`} />;
}
