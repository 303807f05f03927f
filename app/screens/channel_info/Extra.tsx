/*
 * Draws the descriptive part of the channel info: a custom status, the header as Markdown, and a
 * note on the channel's creation. Each part is observed separately and left out if its value is
 * missing, so the block may shrink to an empty view. The wrapper turns missing records into
 * neutral values, such as an empty header or a creation time of 0, and the view tests for those.
 */
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { combineLatest, map, of, switchMap } from 'rxjs';
import { EmojiWrapper } from '@/components/emoji/EmojiWrapper';
import { FormattedText } from '@/components/formatted/FormattedText';
import { Markdown } from '@/components/markdown/Markdown';
import { getMarkdownBlockStyles, getMarkdownTextStyles } from '@/components/markdown/markdown_styles';
import { useCopySheet } from '@/components/markdown/use_copy_sheet';
import { CustomStatusExpiry } from '@/components/user/CustomStatusExpiry';
import { General, Screens } from '@/constants';
import type { UserModel } from '@/database/models/user';
import { observeChannel, observeChannelInfo } from '@/database/queries/channel';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeTeammateNameDisplay, observeTimezone, observeUser } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { UserCustomStatus } from '@/types/user';
import { quietText } from '@/utils/theme/color';
import { formatDate } from '@/utils/time/time_text';
import { displayUsername, getLiveCustomStatus } from '@/utils/user/user';
import { observeTeammate } from './observe_teammate';

interface Props {
  channelId: string;
  /**
   * Undefined if the server has custom statuses switched off, or if no live status is found for
   * the teammate.
   */
  customStatus?: UserCustomStatus;
  /**
   * Empty if the channel has no header or its info isn't in the store yet.
   */
  header: string;
  /** 0 in a direct message, where it isn't shown. */
  createdAt: number;
  /**
   * Looked up by the channel's creatorId, and looked up again if the channel changes. Undefined
   * for a channel without a creator or a user who isn't stored.
   */
  creator?: UserModel;
  teammateNameDisplay: string;
  timezone: string;
}

function ExtraView({ channelId, customStatus, header, createdAt, creator, teammateNameDisplay, timezone }: Props) {
  const intl = useIntl();
  const styles = getStyleSheet(useTheme());
  // With the fallback name turned off, an unknown creator isn't given a substitute name. An empty
  // result selects CREATED_ON, so the note reads 'Created on' and the date instead of naming
  // nobody.
  const user = displayUsername(creator, { locale: intl.locale, teammateNameDisplay, useFallbackUsername: false });
  // React Native can't draw bare text or numbers inside a View. The header is therefore turned
  // into a boolean and the time compared with 0: an empty header or a time of 0 gives false, which
  // draws nothing, where the raw value could break the render.
  return (
    <View style={styles.extra}>
      {customStatus && <CustomStatus {...customStatus} />}
      {Boolean(header) && <Header channelId={channelId} header={header} />}
      {createdAt > 0 && (
        <FormattedText
          {...(user ? CREATED_BY : CREATED_ON)}
          style={styles.note}
          values={{ user, date: formatDate(intl, createdAt, { timezone }) }}
        />
      )}
    </View>
  );
}

/** The other user's custom status, the channel's header, and who created the channel and when. */
export const Extra = withObservables(['channelId'], ({ database, channelId }) => ({
  customStatus: combineLatest([
    observeTeammate(database, channelId),
    observeConfigBooleanValue(database, 'EnableCustomUserStatuses'),
  ]).pipe(map(([user, isOn]) => (isOn ? getLiveCustomStatus(user) : undefined))),
  header: observeChannelInfo(database, channelId).pipe(map((info) => info?.header ?? '')),
  createdAt: observeChannel(database, channelId).pipe(
    map((channel) => (!channel || channel.type === General.DM_CHANNEL ? 0 : channel.createAt)),
  ),
  creator: observeChannel(database, channelId).pipe(
    switchMap((channel) => (channel?.creatorId ? observeUser(database, channel.creatorId) : of(undefined))),
  ),
  teammateNameDisplay: observeTeammateNameDisplay(database),
  timezone: observeTimezone(database),
}))(ExtraView);

function CustomStatus({ emoji, text, duration, expires_at }: UserCustomStatus) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // A status may have just an emoji or just a text, and each is drawn by itself. With neither, the
  // label 'Custom status:' would stand alone, so the whole part is dropped.
  if (!emoji && !text) return null;
  // The expiry needs both a duration and an end time. The conditional with null, rather than &&,
  // keeps an empty string from being drawn as bare text in the View.
  return (
    <View style={styles.item}>
      <FormattedText {...CUSTOM_STATUS} style={styles.note} />
      <View style={styles.status}>
        {emoji ? <EmojiWrapper emojiName={emoji} size={24} /> : null}
        {Boolean(text) && <Text style={[styles.text, styles.statusText]}>{text}</Text>}
        {duration && expires_at ? (
          <CustomStatusExpiry
            showPrefix
            showTimeCompulsory={false}
            showToday
            textStyles={[styles.note, styles.expiry]}
            theme={theme}
            time={expires_at}
          />
        ) : null}
      </View>
    </View>
  );
}

/**
 * Renders the header with block quotes, code blocks, galleries, headings and tables disabled,
 * which keeps it to simple running text.
 */
function Header({ channelId, header }: Pick<Props, 'channelId' | 'header'>) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const openCopySheet = useCopySheet();
  // Serves two gestures. A long press on a link passes that link, and one elsewhere on the header
  // passes none; the full header text is handed over in both cases.
  const offerCopy = (link?: string) =>
    openCopySheet({
      closeButtonId: 'close-markdown-link',
      confirmOn: Screens.CHANNEL_INFO,
      link,
      text: header,
      what: 'header',
    });
  // The long press is wrapped in a function without arguments on purpose: passed directly,
  // offerCopy would receive the press event as its link.
  return (
    <View style={styles.item}>
      <FormattedText {...HEADER} style={styles.note} />
      <Pressable onLongPress={() => offerCopy()} style={({ pressed }) => pressed && styles.pressed}>
        <Markdown
          baseTextStyle={styles.text}
          blockStyles={getMarkdownBlockStyles(theme)}
          channelId={channelId}
          disableBlockQuote
          disableCodeBlock
          disableGallery
          disableHeading
          disableTables
          imagesMetadata={IMAGES_METADATA}
          layoutHeight={48}
          layoutWidth={100}
          location={Screens.CHANNEL_INFO}
          onLinkLongPress={offerCopy}
          textStyles={getMarkdownTextStyles(theme)}
          value={header}
        />
      </Pressable>
    </View>
  );
}

/** The server sends no metadata for images in headers, and images without metadata aren't drawn. Any size will do. */
const IMAGES_METADATA = { header: { width: 1, height: 1 } };

const CUSTOM_STATUS = { id: t('channel_info.custom_status'), defaultMessage: 'Custom status:' };
const HEADER = { id: t('channel_info.header'), defaultMessage: 'Header:' };
/**
 * Takes the same values as CREATED_ON, which simply has no place for the user.
 */
const CREATED_BY = { id: t('channel_intro.createdBy'), defaultMessage: 'Created by {user} on {date}' };
const CREATED_ON = { id: t('channel_intro.createdOn'), defaultMessage: 'Created on {date}' };

/**
 * In the status row only the text may shrink: a long one gives way, while the expiry beside it
 * keeps its full width.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  extra: { gap: 16, marginBottom: 8, marginTop: 16 },
  item: { gap: 8 },
  note: { ...typography('Body', 75), color: quietText(centerChannelColor) },
  text: { ...typography('Body', 200), color: centerChannelColor },
  status: { alignItems: 'center', flexDirection: 'row', gap: 8 },
  statusText: { flexShrink: 1 },
  expiry: { flexShrink: 0 },
  pressed: { opacity: 0.8 },
}));
