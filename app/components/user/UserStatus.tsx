import { General } from '@/constants';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { presenceGlyph } from './presence';

interface Props {
  size?: number;
  status?: string;
  /** The name for screen readers, if nothing else says the status. */
  label?: string;
}

/** An icon for a user's status, such as "online". */
export function UserStatus({ size = 6, status = General.OFFLINE, label }: Props) {
  const look = presenceGlyph(status, useTheme());
  return <GlimmarkIcon {...look} accessibilityLabel={label} size={size} testID={`user_status.indicator.${status}`} />;
}
