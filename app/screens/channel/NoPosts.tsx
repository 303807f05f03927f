/*
 * Asks the server for a channel's posts when none are stored, and shows a loading state, an error
 * with a retry, or the statement that there are no messages. It doesn't draw posts itself: the
 * parent observes the database and replaces this component once posts turn up there.
 */
import { useCallback, useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { fetchPosts } from '@/actions/remote/post';
import { FormattedText } from '@/components/formatted/FormattedText';
import { LoadingError } from '@/components/LoadingError';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/color';

const NONE = { id: t('channel.no_messages'), defaultMessage: 'No messages yet' };
const FAILED = { id: t('channel.load_error.title'), defaultMessage: 'Couldn’t load the messages' };
const ADVICE = { id: t('channel.load_error.message'), defaultMessage: 'Check your connection and try again.' };

/** Stands in a channel of which no post is stored. Only the server's answer tells that there are none. */
export function NoPosts({ channelId }: { channelId: string }) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const serverUrl = useServerUrl();
  // Starts as loading, so that the channel isn't called empty before the server has answered.
  const [state, setState] = useState<'loading' | 'failed' | 'empty'>('loading');

  // Stable until the server or the channel changes, which is when the effect below requests again.
  // It also serves as the retry.
  const load = useCallback(async () => {
    setState('loading');
    const { error, posts } = await fetchPosts(serverUrl, channelId);
    // If posts did arrive, the state stays at loading, which avoids a flash of the empty text
    // before the parent shows them.
    if (error) setState('failed');
    else if (!posts.length) setState('empty');
  }, [serverUrl, channelId]);
  // `void` keeps the promise from being returned, since React takes an effect's return value for
  // its cleanup function.
  useEffect(() => void load(), [load]);

  if (state !== 'empty') {
    const texts = { title: formatMessage(FAILED), message: formatMessage(ADVICE) };
    return <LoadingError {...texts} isOnCenterBg loading={state === 'loading'} onRetry={load} />;
  }
  return (
    <View style={styles.empty}>
      <GlimmarkIcon name="message-text-outline" size={48} style={styles.glyph} />
      <FormattedText {...NONE} style={styles.text} />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  empty: { alignItems: 'center', flex: 1, gap: 16, justifyContent: 'center', padding: 32 },
  glyph: { color: changeOpacity(centerChannelColor, 0.48) },
  text: { ...typography('Body', 200), color: changeOpacity(centerChannelColor, 0.72), textAlign: 'center' },
}));
