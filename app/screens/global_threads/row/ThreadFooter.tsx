import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { REPLIES } from '@/components/post/thread/Footer';
import { UserAvatarsStackView } from '@/components/user/UserAvatarsStackView';
import { Screens } from '@/constants';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { quietText } from '@/utils/theme/color';
import type { ThreadRow } from './thread_row';

const NEW_REPLIES = {
  id: t('threads.newReplies'),
  defaultMessage: '{count} new {count, plural, one {reply} other {replies}}',
};

export function ThreadFooter({ row: { thread, channel, participants } }: { row: ThreadRow }) {
  const { unreadReplies, replyCount } = thread;
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.footer}>
      {participants.length > 0 && (
        <UserAvatarsStackView
          channelId={channel.id}
          location={Screens.GLOBAL_THREADS}
          style={styles.avatars}
          users={participants}
        />
      )}
      {unreadReplies > 0 ? (
        <FormattedText {...NEW_REPLIES} style={styles.unread} values={{ count: unreadReplies }} />
      ) : (
        replyCount > 0 && <FormattedText {...REPLIES} style={styles.count} values={{ count: replyCount }} />
      )}
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, sidebarTextActiveBorder }) => ({
  footer: { alignItems: 'center', flexDirection: 'row', gap: 12, minHeight: 40 },
  avatars: { alignSelf: 'center', paddingVertical: 8 },
  unread: { ...typography('Heading', 75), color: sidebarTextActiveBorder },
  count: { ...typography('Heading', 75), color: quietText(centerChannelColor) },
}));
