/*
 * Shows the announcement as full markdown in a bottom sheet, with a button that just closes it
 * and, where the server allows it, one that also dismisses it. It gets its text and the permission
 * as props from the banner that opened it. Dismissing writes to the database, from where the
 * banner learns that it has to hide.
 */
import { lazyView } from '@platform/navigation/lazy_view';
import { useIntl } from 'react-intl';
import { ScrollView, Text, View } from 'react-native';
import { dismissAnnouncement } from '@/actions/local/system';
import { Button } from '@/components/Button';
import { getMarkdownBlockStyles, getMarkdownTextStyles } from '@/components/markdown/markdown_styles';
import { Screens } from '@/constants';
import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

/**
 * Loaded on demand like the plain variant in the strip, since the full renderer is needed only
 * once the sheet is open.
 */
const Markdown = lazyView(async () => (await import('@/components/markdown/Markdown')).Markdown);

interface Props {
  allowDismissal: boolean;
  bannerText: string;
}

/** The sheet with the whole text of the announcement. */
export function ExpandedAnnouncementBanner({ allowDismissal, bannerText }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const serverUrl = useServerUrl();
  // The heading is left out on a tablet. The banner also passes the same title to `bottomSheet`.
  const isTablet = useIsTablet();
  const { bottom } = useSafeAreaInsets();
  // The text must be stored just as it was configured, markdown included, because the banner
  // compares the stored value with the configured one. A trimmed or stripped copy wouldn't match,
  // and the strip would stay. Neither call is awaited, so the sheet doesn't wait for the write
  // before it closes.
  const dismiss = () => {
    void dismissAnnouncement(serverUrl, bannerText);
    void dismissBottomSheet();
  };
  // The padding keeps the last button above the bottom inset of the device.
  return (
    <View style={[styles.content, { paddingBottom: bottom }]}>
      {!isTablet && (
        <Text role="heading" style={styles.title}>
          {formatMessage({ id: t('mobile.announcement_banner.title'), defaultMessage: 'Announcement' })}
        </Text>
      )}
      <ScrollView style={styles.scroller}>
        <Markdown
          baseTextStyle={styles.text}
          blockStyles={getMarkdownBlockStyles(theme)}
          disableGallery
          location={Screens.BOTTOM_SHEET}
          textStyles={getMarkdownTextStyles(theme)}
          value={bannerText}
        />
      </ScrollView>
      <Button
        theme={theme}
        size="lg"
        text={formatMessage({ id: t('announcment_banner.okay'), defaultMessage: 'Okay' })}
        onPress={() => dismissBottomSheet()}
      />
      {allowDismissal && (
        <Button
          theme={theme}
          size="lg"
          emphasis="link"
          text={formatMessage({ id: t('announcment_banner.dismiss'), defaultMessage: 'Dismiss announcement' })}
          onPress={dismiss}
          buttonContainerStyle={styles.dismiss}
        />
      )}
    </View>
  );
}

/**
 * Both `content` and `scroller` have `flex: 1`, so the markdown takes the height between title and
 * buttons. A long announcement scrolls there and doesn't push the buttons out of the sheet.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  content: { flex: 1 },
  title: { ...typography('Heading', 600, 'SemiBold'), color: centerChannelColor },
  scroller: { flex: 1, marginVertical: 12 },
  text: { ...typography('Body', 100), color: centerChannelColor },
  dismiss: { marginTop: 10 },
}));
