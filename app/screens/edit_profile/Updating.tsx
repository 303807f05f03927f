import { Loading } from '@/components/Loading';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/** Covers the form while it is being saved, so that it can't be changed. */
export function Updating() {
  return <Loading containerStyle={getStyleSheet(useTheme()).cover} size="large" testID="edit_profile.updating" />;
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  cover: {
    alignItems: 'center',
    backgroundColor: changeOpacity(centerChannelBg, 0.64),
    inset: 0,
    justifyContent: 'center',
    position: 'absolute',
  },
}));
