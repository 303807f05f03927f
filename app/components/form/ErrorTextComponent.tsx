import { useIntl } from 'react-intl';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { getErrorMessage } from '@/utils/server/client_error';

interface Props {
  error: unknown;
  /** For a form that doesn't scroll: what a server sends could push its buttons out of reach. */
  numberOfLines?: number;
  testID?: string;
  textStyle?: StyleProp<TextStyle>;
}

/** An error message, which screen readers announce when it appears. */
export function ErrorTextComponent({ error, numberOfLines, testID, textStyle }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <Text role="alert" numberOfLines={numberOfLines} testID={testID} style={[styles.error, textStyle]}>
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
