import { useLayoutEffect, useRef } from 'react';
import { useIntl } from 'react-intl';
import { Text, View, type ViewInstance } from 'react-native';
import { Button } from '@/components/Button';
import { Loading } from '@/components/Loading';
import { useReconnection } from '@/hooks/use_reconnection';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { quietText } from '@/utils/theme/color';

const FAILED = { id: t('post_list.load_error'), defaultMessage: 'Couldn’t load the messages' };
const RETRY = { id: t('post_list.load_error.retry'), defaultMessage: 'Retry' };

/**
 * Is drawn where older posts are missing, as a spinner or an error. Both have the same height. After a failure it tries
 * again by itself when the server is connected again.
 */
export function OlderPosts({ hasFailed, onRetry }: { hasFailed: boolean; onRetry: () => void }) {
  const styles = getStyleSheet(useTheme());
  useReconnection(() => hasFailed && onRetry());
  return hasFailed ? <Failure onRetry={onRetry} /> : <Loading containerStyle={styles.row} />;
}

function Failure({ onRetry }: { onRetry: () => void }) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const row = useRef<ViewInstance>(null);
  useLayoutEffect(() => {
    const { current } = row;
    return () => {
      if (current instanceof HTMLElement) handOnFocus(current);
    };
  }, []);
  return (
    <View ref={row} style={styles.row}>
      <Text role="alert" style={styles.text}>
        {formatMessage(FAILED)}
      </Text>
      <Button emphasis="tertiary" onPress={onRetry} size="s" text={formatMessage(RETRY)} theme={theme} />
    </View>
  );
}

/**
 * The button goes with the next try, which the list may begin by itself. Whoever was there by keys goes on from the message
 * beside it, which stays.
 */
function handOnFocus(row: HTMLElement) {
  const next = row.querySelector(':focus-visible') && messageBeside(row);
  queueMicrotask(() => next?.focus({ preventScroll: true })); // React drops "focus" events while it changes the page
}

function messageBeside(row: HTMLElement) {
  let around = row.parentElement;
  while (around && !around.querySelector('article')) around = around.parentElement;
  const messages = [...(around?.querySelectorAll('article') ?? [])];
  const isBelow = (message: Element) => row.compareDocumentPosition(message) === Node.DOCUMENT_POSITION_FOLLOWING;
  return messages.find(isBelow) ?? messages.at(-1);
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  row: {
    alignItems: 'center',
    flexDirection: 'row',
    gap: 12,
    justifyContent: 'center',
    minHeight: 64,
    paddingHorizontal: 16,
  },
  text: { ...typography('Body', 100), color: quietText(centerChannelColor), flexShrink: 1 },
}));
