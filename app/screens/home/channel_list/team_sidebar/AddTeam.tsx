/*
 * Draws the plus button of the team sidebar and opens the screen for joining a team as a modal.
 * The title serves both as the button's label and as the heading of the modal.
 */
import { useCallback } from 'react';
import { useIntl } from 'react-intl';
import { Pressable } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { Screens } from '@/constants';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { showModal } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/**
 * Used twice, for the button in the top bar and as a property of the screen. The two must be the
 * same for the screen to recognise a press on its close button.
 */
const CLOSE_BUTTON_ID = 'close-join-team';

/** Opens the list of teams that the user can join. */
export function AddTeam() {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const title = formatMessage({ id: t('mobile.add_team.join_team'), defaultMessage: 'Join Another Team' });
  // The close button is built at each press, in the colour of the theme at that time. The callback
  // is renewed when the theme or title changes.
  const open = useCallback(() => {
    const leftButtons = [closeButton(CLOSE_BUTTON_ID, theme.sidebarHeaderTextColor)];
    void showModal(Screens.JOIN_TEAM, title, {
      passProps: { closeButtonId: CLOSE_BUTTON_ID },
      options: { topBar: { leftButtons } },
    });
  }, [theme, title]);
  return (
    <Pressable
      role="button"
      aria-label={title}
      onPress={usePreventDoubleTap(open)}
      style={dimsOnPress(styles.box)}
      testID="team_sidebar.add_team.button"
    >
      <GlimmarkIcon name="plus" size={28} style={styles.glyph} />
    </Pressable>
  );
}

/**
 * With its margins the box takes 48 + 2 * 6 = 60, as much as `TEAM_ITEM_HEIGHT` gives a team.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ sidebarText }) => ({
  box: {
    alignItems: 'center',
    alignSelf: 'center',
    backgroundColor: changeOpacity(sidebarText, 0.08),
    borderRadius: 10,
    height: 48,
    justifyContent: 'center',
    marginVertical: 6,
    width: 48,
  },
  glyph: { color: changeOpacity(sidebarText, 0.64) },
}));
