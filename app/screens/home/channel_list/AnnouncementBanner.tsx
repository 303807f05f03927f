/*
 * Shows the server's announcement as a strip of one line above the channel list, and opens a sheet
 * with the whole text when pressed. Text, colours and switches come from the server's
 * configuration in the database. Dismissing stores the text itself and not a flag, so the strip
 * stays away until the configured text differs from the stored one or dismissal is forbidden. Both
 * the cross in the strip and the button in the sheet dismiss through `dismissAnnouncement`, and
 * the observed database value then hides the strip.
 */
import { lazyView } from '@platform/navigation/lazy_view';
import { useIntl } from 'react-intl';
import { Pressable, StyleSheet, Text } from 'react-native';
import { combineLatest, distinctUntilChanged, map } from 'rxjs';
import { dismissAnnouncement } from '@/actions/local/system';
import { BannerStrip } from '@/components/banner/BannerStrip';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { observeConfigBooleanValue, observeConfigValue } from '@/database/queries/config';
import { observeLastDismissedAnnouncement } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { bottomSheet } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { bottomSheetSnapPoint } from '@/utils/device';
import { changeOpacity } from '@/utils/theme/color';
import { safeParseJSON } from '@/utils/values';
import { ExpandedAnnouncementBanner } from './ExpandedAnnouncementBanner';

/**
 * The dynamic import keeps the markdown code out of this module's static imports. The component is
 * rendered only for an enabled banner that has a text.
 */
const RemoveMarkdown = lazyView(
  async () => (await import('@/components/markdown/plain/RemoveMarkdown')).RemoveMarkdown,
);

interface Props {
  bannerEnabled: boolean;
  /** In markdown. */
  bannerText?: string;
  bannerColor?: string;
  bannerTextColor?: string;
  allowDismissal: boolean;
  /**
   * Already false where dismissal isn't allowed, so the view needn't look at `allowDismissal`
   * again to decide whether the strip is visible.
   */
  bannerDismissed: boolean;
}

/** More characters than the strip has room for. */
const LINE_LENGTH = 1000;
/**
 * The sheet's content is 286 high, and 286 + 58 = 344 when it also has the button to dismiss.
 */
const SHEET_HEIGHT = 286;
const DISMISS_HEIGHT = 58;

function AnnouncementBannerView({ bannerText = '', bannerColor, allowDismissal, ...props }: Props) {
  const { formatMessage } = useIntl();
  // The text colour is chosen in this order: the configured one, black on a configured background,
  // the sidebar's text colour. A banner with only `bannerColor` set therefore gets `#000`.
  const theme = useTheme();
  // Without a colour of its own, the banner has the sidebar's colour, on which black text may be unreadable.
  const textColor = props.bannerTextColor || (bannerColor ? '#000' : theme.sidebarText);
  const serverUrl = useServerUrl();

  // The sheet gets the full markdown, not the slice that the strip shows. It keeps the values from
  // the moment of the press, so its button dismisses the text that was open even if the
  // configuration changes meanwhile.
  const open = () =>
    bottomSheet({
      closeButtonId: 'announcement-close',
      title: formatMessage({ id: t('mobile.announcement_banner.title'), defaultMessage: 'Announcement' }),
      renderContent: () => <ExpandedAnnouncementBanner allowDismissal={allowDismissal} bannerText={bannerText} />,
      snapPoints: [1, bottomSheetSnapPoint(1, SHEET_HEIGHT + (allowDismissal ? DISMISS_HEIGHT : 0))],
      theme,
    });
  return (
    <BannerStrip
      isVisible={props.bannerEnabled && !props.bannerDismissed && bannerText !== ''}
      color={bannerColor}
      testID="announcement_banner"
    >
      <Pressable role="button" onPress={open} style={dimsOnPress(styles.button)}>
        <Text numberOfLines={1} style={[styles.text, { color: textColor }]}>
          <GlimmarkIcon name="information-outline" size={18} color={textColor} />
          {'  '}
          {props.bannerEnabled && bannerText !== '' && <RemoveMarkdown value={bannerText.slice(0, LINE_LENGTH)} />}
        </Text>
      </Pressable>
      {allowDismissal && (
        <Pressable
          role="button"
          aria-label={formatMessage({ id: t('announcment_banner.dismiss'), defaultMessage: 'Dismiss announcement' })}
          onPress={() => dismissAnnouncement(serverUrl, bannerText)}
          style={dimsOnPress()}
          testID="announcement_banner.dismiss.button"
        >
          <TouchMargin size={12} />
          <GlimmarkIcon name="close" size={18} color={changeOpacity(textColor, 0.56)} />
        </Pressable>
      )}
    </BannerStrip>
  );
}

/** The announcement that the server's administrators show to everybody. */
export const AnnouncementBanner = withObservables([], ({ database }) => {
  // Used twice, as a prop and in the comparison below, so that both follow the same setting.
  const bannerText = observeConfigValue(database, 'BannerText');
  const allowDismissal = observeConfigBooleanValue(database, 'AllowBannerDismissal');
  // `combineLatest` emits only once the text, the switch and the stored dismissal have all
  // arrived. For the text `2025`, the stored value comes back as the number 2025, `safeParseJSON`
  // turns the configured text into the same number, and both serialize to `2025`. Comparing the
  // text directly with the stored value would set a string against a number and never match.
  return {
    bannerEnabled: observeConfigBooleanValue(database, 'EnableBanner'),
    bannerText,
    bannerColor: observeConfigValue(database, 'BannerColor'),
    bannerTextColor: observeConfigValue(database, 'BannerTextColor'),
    allowDismissal,
    bannerDismissed: combineLatest([bannerText, allowDismissal, observeLastDismissedAnnouncement(database)]).pipe(
      map(([text = '', isAllowed, dismissed]) => isAllowed && isSameText(text, dismissed)),
      distinctUntilChanged(),
    ),
  };
})(AnnouncementBannerView);

/** `observeLastDismissedAnnouncement` parses what is stored, so digits, for example, come back as a number. */
const isSameText = (text: string, stored: unknown) => JSON.stringify(safeParseJSON(text)) === JSON.stringify(stored);

const styles = StyleSheet.create({
  button: { flex: 1, justifyContent: 'center', height: '100%' },
  text: { ...typography('Body', 100, 'SemiBold'), textAlign: 'center' },
});
