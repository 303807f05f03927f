import { useRef } from 'react';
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
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const row = useRef<ViewInstance>(null);
  const retry = () => {
    if (row.current instanceof HTMLElement && row.current.querySelector(':focus-visible')) handFocusOn(row.current);
    onRetry();
  };
  useReconnection(() => hasFailed && retry());
  if (!hasFailed) return <Loading containerStyle={styles.row} />;
  return (
    <View ref={row} style={styles.row}>
      <Text role="alert" style={styles.text}>
        {formatMessage(FAILED)}
      </Text>
      <Button emphasis="tertiary" onPress={retry} size="s" text={formatMessage(RETRY)} theme={theme} />
    </View>
  );
}

/** The button goes with the next try. Whoever was there by keys goes on from the message beside it, which stays. */
function handFocusOn(row: HTMLElement) {
  let around = row.parentElement;
  while (around && !around.querySelector('article')) around = around.parentElement;
  const messages = [...(around?.querySelectorAll('article') ?? [])];
  const isBelow = (message: Element) => row.compareDocumentPosition(message) === Node.DOCUMENT_POSITION_FOLLOWING;
  (messages.find(isBelow) ?? messages.at(-1))?.focus({ preventScroll: true });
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
