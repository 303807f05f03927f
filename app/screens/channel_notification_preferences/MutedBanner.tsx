/*
 * A banner that tells the user the channel is muted and offers a button to unmute it. It stays
 * mounted in both states and merely switches between two styles, so that the browser can animate
 * the change. The button calls toggleMuteChannel, and the banner folds only when the parent passes
 * the new isMuted.
 */
import type { CSSProperties } from 'react';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { toggleMuteChannel } from '@/actions/remote/channel';
import { Button } from '@/components/Button';
import { FormattedText } from '@/components/formatted/FormattedText';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

/** Says that the channel is muted. When it is unmuted, the banner folds up. */
export function MutedBanner({ channelId, isMuted }: { channelId: string; isMuted: boolean }) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const serverUrl = useServerUrl();
  // The action toggles, so a second call from a quick double tap could mute the channel again; the
  // guard is there for that.
  const unmute = usePreventDoubleTap(() => toggleMuteChannel(serverUrl, channelId));
  // A div is used for the grid styles and the inert attribute. While folded, inert keeps the
  // button out of reach of focus and clicks, although it is still in the tree.
  return (
    <div inert={!isMuted} style={isMuted ? FOLD : FOLDED}>
      <View style={styles.row}>
        <View style={styles.banner}>
          <View style={styles.titleLine}>
            <GlimmarkIcon name="bell-off-outline" size={24} color={theme.linkColor} />
            <FormattedText {...TITLE} style={styles.title} />
          </View>
          <FormattedText {...EXPLANATION} style={styles.text} />
          <Button
            buttonContainerStyle={styles.button}
            iconName="bell-outline"
            iconSize={18}
            onPress={unmute}
            text={formatMessage(UNMUTE)}
            theme={theme}
          />
        </View>
      </View>
    </div>
  );
}

const TITLE = { id: t('channel_notification_preferences.muted_title'), defaultMessage: 'This channel is muted' };
const EXPLANATION = {
  id: t('channel_notification_preferences.muted_content'),
  defaultMessage:
    'You can change the notification settings, but you will not receive notifications until the channel is unmuted.',
};
const UNMUTE = { id: t('channel_notification_preferences.unmute_content'), defaultMessage: 'Unmute channel' };

/** A grid's row can fold up from any height. */
const FOLD: CSSProperties = {
  display: 'grid',
  gridTemplateRows: '1fr',
  transformOrigin: 'top',
  transition: 'grid-template-rows 300ms, opacity 300ms, transform 300ms, visibility 300ms',
};
/**
 * Built on FOLD so that the transition applies in both directions. Going from 1fr to 0fr shrinks
 * the row without knowing the height of the texts. Since visibility is part of the transition, the
 * banner stays visible while it folds and is hidden at the end.
 */
const FOLDED: CSSProperties = {
  ...FOLD,
  gridTemplateRows: '0fr',
  opacity: 0,
  transform: 'rotateX(90deg)',
  visibility: 'hidden',
};

/**
 * The row clips the banner while the grid is lower than its content. The margins sit on the banner
 * inside the row and not on the row itself, as they would otherwise keep the folded grid from
 * reaching a height of 0.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, sidebarTextActiveBorder }) => ({
  row: { overflow: 'hidden' },
  banner: {
    backgroundColor: changeOpacity(sidebarTextActiveBorder, 0.16),
    borderRadius: 4,
    gap: 12,
    marginHorizontal: 20,
    marginVertical: 12,
    padding: 16,
  },
  titleLine: { alignItems: 'center', flexDirection: 'row', gap: 10 },
  title: { ...typography('Heading', 200), color: centerChannelColor, flexShrink: 1 },
  text: { ...typography('Body', 200), color: centerChannelColor },
  button: { alignSelf: 'flex-start', maxWidth: '100%', minWidth: '55%' },
}));
