import { HOME_PADDING } from '@/constants/view';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

/** The height of a channel's row and of similar rows, at the usual text size. */
export const ROW_HEIGHT = 40;
export const ROW_HEIGHT_WITH_TEAM = 58;

export const textStyle = {
  bold: typography('Body', 200, 'SemiBold'),
  regular: typography('Body', 200, 'Regular'),
};

const ACTIVE_BORDER = 5;

export const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  container: {
    alignItems: 'center',
    flexDirection: 'row',
    minHeight: textSized(ROW_HEIGHT),
    outlineOffset: -2, // inside the row, since the list would cut it off outside
  },
  withTeam: { minHeight: textSized(ROW_HEIGHT_WITH_TEAM) },
  onHome: HOME_PADDING,
  activeItem: {
    backgroundColor: changeOpacity(theme.sidebarTextActiveColor, 0.1),
    borderLeftColor: theme.sidebarTextActiveBorder,
    borderLeftWidth: ACTIVE_BORDER,
  },
  activeOnHome: { paddingLeft: HOME_PADDING.paddingLeft - ACTIVE_BORDER },

  icon: { marginRight: 12 },
  text: { color: changeOpacity(theme.sidebarText, 0.72) },
  highlight: { color: theme.sidebarUnreadText },
  textActive: { color: theme.sidebarText },
  textOnCenterBg: { color: theme.centerChannelColor },
  muted: { color: changeOpacity(theme.sidebarText, 0.32) },
  mutedOnCenterBg: { color: changeOpacity(theme.centerChannelColor, 0.32) },

  filler: { flex: 1 },
  badge: { alignSelf: 'center', borderColor: theme.sidebarBg, left: 0, marginLeft: 4, position: 'relative', top: 0 },
  badgeOnCenterBg: { backgroundColor: theme.buttonBg, borderColor: theme.centerChannelBg, color: theme.buttonColor },
  mutedBadge: { opacity: 0.32 },
  hasCall: { textAlign: 'right' },
}));
