/*
 * Draws the toggle that limits the channel list to unread channels. It holds no state of its own:
 * the value comes from the database, and a press sends the opposite value to
 * `showUnreadChannelsOnly`. The button changes its look once the observed value does.
 */
import { useIntl } from 'react-intl';
import { Pressable } from 'react-native';
import { showUnreadChannelsOnly } from '@/actions/local/channel';
import { dimsOnPress } from '@/components/press_feedback';
import { observeOnlyUnreads } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/** Switches between all channels and only the unread ones. */
export const UnreadFilter = withObservables([], ({ database }) => ({ onlyUnreads: observeOnlyUnreads(database) }))(
  ({ onlyUnreads }: { onlyUnreads: boolean }) => {
    const { formatMessage } = useIntl();
    const styles = getStyleSheet(useTheme());
    const serverUrl = useServerUrl();
    // The label stays the same in both states, and `aria-pressed` tells which one it is. The
    // `testID` does change, from `off` to `on`.
    return (
      <Pressable
        role="button"
        aria-label={formatMessage({ id: t('mobile.channel_list.unreads'), defaultMessage: 'Unreads' })}
        aria-pressed={onlyUnreads}
        onPress={() => showUnreadChannelsOnly(serverUrl, { onlyUnreads: !onlyUnreads })}
        style={dimsOnPress([styles.button, onlyUnreads && styles.buttonOn])}
        testID={`channel_list.unread_filter.${onlyUnreads ? 'on' : 'off'}`}
      >
        <GlimmarkIcon name="filter-variant" size={24} style={[styles.glyph, onlyUnreads && styles.glyphOn]} />
      </Pressable>
    );
  },
);

/**
 * Switched on, the button swaps its colours: the text colour fills the background and the glyph
 * takes the sidebar's background colour. The width of 40 matches the box in `SubHeader`, which
 * would cut off a wider button.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ sidebarBg, sidebarText }) => ({
  button: {
    alignItems: 'center',
    backgroundColor: changeOpacity(sidebarText, 0.12),
    borderRadius: 8,
    height: 40,
    justifyContent: 'center',
    width: 40,
  },
  buttonOn: { backgroundColor: sidebarText },
  glyph: { color: changeOpacity(sidebarText, 0.56) },
  glyphOn: { color: changeOpacity(sidebarBg, 0.56) },
}));
