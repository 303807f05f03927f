/*
 * Stands where the composer would be in a channel that takes no more messages, with a sentence
 * that says why and a button that leaves the channel. `deactivated` picks the sentence and changes
 * nothing else. The button works from the device's form: a tablet switches to another channel of
 * the current server, a phone goes back to its root screen.
 */
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { switchToPenultimateChannel } from '@/actions/remote/channel_switch';
import { Button } from '@/components/Button';
import { FormattedMarkdownText } from '@/components/formatted/FormattedMarkdownText';
import { partId } from '@/components/part_id';
import { useIsTablet } from '@/hooks/device';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { popToRoot } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  /** Whether this is a direct message with somebody whose account is deactivated. */
  deactivated: boolean;
  /**
   * Becomes a margin, so the space stays outside the panel and its top border. `ReadOnlyChannel`
   * uses padding instead, because it has a background to extend.
   */
  bottomInset: number;
  testID?: string;
}

/**
 * The asterisks are Markdown for bold, which is why the sentence goes through
 * `FormattedMarkdownText`.
 */
const ARCHIVED = {
  id: t('archivedChannelMessage'),
  defaultMessage: 'You are viewing an **archived channel**. New messages cannot be posted.',
};
const DEACTIVATED = {
  id: t('create_post.deactivated'),
  defaultMessage: 'You are viewing an archived channel with a deactivated user.',
};
const CLOSE = { id: t('center_panel.archived.closeChannel'), defaultMessage: 'Close Channel' };

export function Archived({ deactivated, bottomInset, testID }: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const serverUrl = useServerUrl();
  const isTablet = useIsTablet();
  // `isTablet` is read at each render, so a window that changes its form gets the matching way
  // out.
  const close = usePreventDoubleTap(() => (isTablet ? switchToPenultimateChannel(serverUrl) : popToRoot()));
  return (
    <View style={[styles.panel, { marginBottom: bottomInset }]} testID={testID}>
      <FormattedMarkdownText {...(deactivated ? DEACTIVATED : ARCHIVED)} style={styles.text} />
      <Button
        theme={theme}
        text={useIntl().formatMessage(CLOSE)}
        onPress={close}
        testID={partId(testID, 'close_channel.button')}
      />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  panel: {
    borderTopColor: changeOpacity(centerChannelColor, 0.2),
    borderTopWidth: 1,
    gap: 10,
    paddingHorizontal: 20,
    paddingVertical: 12,
  },
  text: { ...typography('Body', 100), color: centerChannelColor, textAlign: 'center' },
}));
