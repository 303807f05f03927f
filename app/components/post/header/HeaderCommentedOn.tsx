import { useIntl } from 'react-intl';
import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

/** Says whose thread a reply belongs to. */
export function HeaderCommentedOn({ name }: { name: string }) {
  const { locale } = useIntl();
  const possessive = name.endsWith('s') ? "'" : "'s";
  return (
    <FormattedText
      id={t('post_body.commentedOn')}
      defaultMessage="Commented on {name}{apostrophe} message: "
      values={{ name, apostrophe: /^en/.test(locale) ? possessive : '' }}
      style={getStyleSheet(useTheme()).text}
      testID="post_header.commented_on"
    />
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  text: { ...typography('Body', 100), color: changeOpacity(centerChannelColor, 0.65), marginBottom: 3 },
}));
