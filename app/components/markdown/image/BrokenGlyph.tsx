import { AnotherTry } from '@/components/picture/AnotherTry';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';

/** Is drawn in place of an image that can't be shown. */
export const BrokenGlyph = ({ label, onReconnection }: { label?: string; onReconnection: () => void }) => (
  <>
    <GlimmarkIcon
      name="file-image-broken-outline-large"
      size={24}
      color={useTheme().centerChannelColor}
      accessibilityLabel={label}
      testID="broken-picture"
    />
    <AnotherTry onReconnection={onReconnection} />
  </>
);
