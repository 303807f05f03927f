import { Text } from 'react-native';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

export const LATEX_ERROR = { id: t('markdown.latex.error'), defaultMessage: 'Latex render error' };

export const FormulaError = ({ text }: { text: string }) => <Text style={getStyles(useTheme()).error}>{text}</Text>;

const getStyles = makeStyleSheetFromTheme((theme) => ({
  error: { ...typography('Body', 100), color: theme.errorTextColor, fontStyle: 'italic' },
}));
