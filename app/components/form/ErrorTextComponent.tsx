import { useIntl } from 'react-intl';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { getErrorMessage } from '@/utils/server/client_error';

interface Props {
  error: unknown;
  testID?: string;
  textStyle?: StyleProp<TextStyle>;
}

/** What a server sends could otherwise push a form's buttons out of reach. */
const MOST_LINES = 10;

/** An error message, which screen readers announce when it appears. */
export function ErrorTextComponent({ error, testID, textStyle }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <Text role="alert" numberOfLines={MOST_LINES} testID={testID} style={[styles.error, textStyle]}>
      {getErrorMessage(error, useIntl())}
    </Text>
  );
}

const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  error: {
    ...typography('Body', 75),
    color: theme.errorTextColor || '#DA4A4A',
    marginBottom: 15,
    marginTop: 15,
    textAlign: 'left',
  },
}));
