import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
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
  useReconnection(() => hasFailed && onRetry());
  if (!hasFailed) return <Loading containerStyle={styles.row} />;
  return (
    <View style={styles.row}>
      <Text role="alert" style={styles.text}>
        {formatMessage(FAILED)}
      </Text>
      <Button emphasis="tertiary" onPress={onRetry} size="s" text={formatMessage(RETRY)} theme={theme} />
    </View>
  );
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
