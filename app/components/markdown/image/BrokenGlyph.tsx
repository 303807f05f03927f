import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';

/** Is drawn in place of an image that can't be shown. */
export const BrokenGlyph = ({ label }: { label?: string }) => (
  <GlimmarkIcon
    name="file-image-broken-outline-large"
    size={24}
    color={useTheme().centerChannelColor}
    accessibilityLabel={label}
    testID="broken-picture"
  />
);
