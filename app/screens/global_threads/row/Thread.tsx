import { memo } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { fetchAndSwitchToThread } from '@/actions/remote/thread_switch';
import { getRowLabel } from '@/components/channel/channel_item_label';
import { UnsentIcon } from '@/components/channel/UnsentIcon';
import { FormattedText } from '@/components/formatted/FormattedText';
import { FriendlyDate } from '@/components/formatted/FriendlyDate';
import { MarkdownScopeContext } from '@/components/markdown/markdown_scope';
import { getMarkdownTextStyles } from '@/components/markdown/markdown_styles';
import { RemoveMarkdownView } from '@/components/markdown/plain/RemoveMarkdownView';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { Screens } from '@/constants';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { openAsBottomSheet } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity, quietText } from '@/utils/theme/color';
import { displayUsername } from '@/utils/user/user';
import { ThreadFooter } from './ThreadFooter';
import type { ThreadRow } from './thread_row';

const DELETED = { id: t('threads.deleted'), defaultMessage: 'Original Message Deleted' };
const ACTIONS = { id: t('thread.options.title'), defaultMessage: 'Thread Actions' };

interface Props {
  row: ThreadRow;
  /** Whether a reply couldn't be sent. */
  hasUnsent?: boolean;
}

export const Thread = memo(function Thread({ row, hasUnsent = false }: Props) {
  const { thread, preview, scope } = row;
  const intl = useIntl();
  const texts = [row.isDeleted ? intl.formatMessage(DELETED) : starterOf(row, intl.locale), row.channel.displayName];
  const label = getRowLabel(intl, {
    texts,
    mentionsCount: thread.unreadMentions,
    hasUnsent,
    isUnread: thread.unreadReplies > 0,
  });
  const serverUrl = useServerUrl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const open = usePreventDoubleTap(() => fetchAndSwitchToThread(serverUrl, thread.id));
  const openOptions = () =>
    openAsBottomSheet({
      closeButtonId: 'close-thread-options',
      props: { thread },
      screen: Screens.THREAD_OPTIONS,
      theme,
      title: intl.formatMessage(ACTIONS),
    });
  return (
    <Pressable
      role="article"
      aria-label={label}
      onPress={open}
      onLongPress={openOptions}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      testID={`global_threads.threads_list.thread_item.${thread.id}`}
    >
      <View style={styles.badgeColumn}>
        {hasUnsent ? <UnsentIcon /> : <UnreadMark mentions={thread.unreadMentions} replies={thread.unreadReplies} />}
      </View>
      <View style={styles.content}>
        <Heading row={row} />
        {preview !== '' && (
          <Text numberOfLines={2} style={styles.preview}>
            <MarkdownScopeContext value={scope}>
              <RemoveMarkdownView
                enableAllWords
                enableChannelLink
                enableCodeSpan
                enableEmoji
                enableHardBreak
                enableSoftBreak
                baseStyle={styles.preview}
                textStyle={getMarkdownTextStyles(theme)}
                value={preview}
              />
            </MarkdownScopeContext>
          </Text>
        )}
        <ThreadFooter row={row} />
      </View>
    </Pressable>
  );
});

function UnreadMark({ mentions, replies }: { mentions: number; replies: number }) {
  const styles = getStyleSheet(useTheme());
  if (mentions > 0) return <Text style={styles.mentions}>{mentions > 99 ? '99+' : mentions}</Text>;
  return replies > 0 && <View style={styles.dot} />;
}

const starterOf = ({ author, scope }: ThreadRow, locale: string) =>
  displayUsername(author, { locale, teammateNameDisplay: scope.teammateNameDisplay });

function Heading({ row }: { row: ThreadRow }) {
  const { thread, channel, isDeleted } = row;
  const { locale } = useIntl();
  const serverUrl = useServerUrl();
  const styles = getStyleSheet(useTheme());
  const name = starterOf(row, locale);
  const openChannel = usePreventDoubleTap(() => switchToChannelById(serverUrl, channel.id));
  return (
    <View style={styles.heading}>
      {isDeleted ? (
        <FormattedText {...DELETED} numberOfLines={1} style={styles.deleted} />
      ) : (
        <Text numberOfLines={1} style={styles.starter}>
          {name}
        </Text>
      )}
      {name !== channel.displayName && (
        <Pressable role="link" onPress={openChannel} style={dimsOnPress(styles.chip)}>
          <TouchMargin size={CHIP_MARGIN} />
          <Text numberOfLines={1} style={styles.chipText}>
            {channel.displayName}
          </Text>
        </Pressable>
      )}
      <FriendlyDate value={thread.lastReplyAt} style={styles.date} />
    </View>
  );
}

const CHIP_MARGIN = { bottom: 6, left: 6, right: 10, top: 14 };

/** Keeps so much of a text that one can read it, before what follows goes to the next line. */
const READABLE = { flexBasis: textSized(70), flexGrow: 1, flexShrink: 1, maxWidth: 'max-content' } as const;

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, ...theme }) => ({
  row: {
    borderBottomColor: changeOpacity(centerChannelColor, 0.08),
    borderBottomWidth: 1,
    flexDirection: 'row',
    paddingBottom: 6,
    paddingRight: 16,
    paddingTop: 14,
    userSelect: 'none',
  },
  pressed: { backgroundColor: changeOpacity(centerChannelColor, 0.08) },
  badgeColumn: { alignItems: 'center', minWidth: 32 },
  mentions: {
    ...typography('Body', 25, 'SemiBold'),
    backgroundColor: theme.buttonBg,
    borderRadius: 20,
    color: theme.buttonColor,
    marginTop: 3,
    minWidth: 18,
    paddingHorizontal: 3,
    paddingVertical: 1,
    textAlign: 'center',
  },
  dot: { backgroundColor: theme.sidebarTextActiveBorder, borderRadius: 4, height: 8, marginTop: 8, width: 8 },
  content: { flex: 1 },
  heading: { alignItems: 'center', columnGap: 8, flexDirection: 'row', flexWrap: 'wrap', marginBottom: 4 },
  starter: { ...typography('Body', 200, 'SemiBold'), ...READABLE, color: centerChannelColor },
  deleted: { ...typography('Body', 200), ...READABLE, color: quietText(centerChannelColor), fontStyle: 'italic' },
  chip: {
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    borderRadius: 4,
    flexShrink: 1,
    maxWidth: '50%',
    paddingHorizontal: 6,
    paddingVertical: 2,
  },
  chipText: { ...typography('Body', 25, 'SemiBold'), color: centerChannelColor, textTransform: 'uppercase' },
  date: {
    ...typography('Body', 75),
    color: quietText(centerChannelColor),
    marginLeft: 'auto',
    flexShrink: 0,
  },
  preview: { ...typography('Body', 200), color: centerChannelColor },
}));
