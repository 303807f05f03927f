import { PROFILE_PICTURE_SIZE } from '@/constants/view';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';

/** The picture of system messages. */
export const SystemAvatar = () => (
  <GlimmarkIcon name="vorlinde" size={PROFILE_PICTURE_SIZE} color={useTheme().centerChannelColor} />
);
