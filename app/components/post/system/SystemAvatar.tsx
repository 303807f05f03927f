import { PROFILE_PICTURE_SIZE } from '@/constants/view';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';

export const SystemAvatar = () => (
  <GlimmarkIcon name="vorlinde" size={PROFILE_PICTURE_SIZE} color={useTheme().centerChannelColor} />
);
