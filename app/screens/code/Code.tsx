import { useEffect } from 'react';
import { useIntl } from 'react-intl';
import type { StyleProp, TextStyle } from 'react-native';
import { ContentScreen } from '@/components/markdown/ContentScreen';
import { Highlighter } from '@/components/markdown/code/Highlighter';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import { useNavButtonPressed } from '@/hooks/navigation';
import { t } from '@/i18n/messages';
import { copyText } from '@/navigation/copy_text';
import { setButtons } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { getImageSourceSync } from '@/utils/theme/icon_font';

const COPY = 'copy-code';

interface Props {
  componentId: string;
  code: string;
  /** A key of `CODE_LANGUAGES`, or "". */
  language: string;
  textStyle?: StyleProp<TextStyle>;
}

/** All lines of a block of code. */
export function Code({ componentId, code, language, textStyle }: Props) {
  const mayCopy = !useIsCopyProtected();
  const color = useTheme().sidebarHeaderTextColor;
  const label = useIntl().formatMessage({ id: t('mobile.markdown.code.copy_code'), defaultMessage: 'Copy Code' });
  useEffect(() => {
    const icon = getImageSourceSync('content-copy', 24, color);
    setButtons(componentId, { rightButtons: mayCopy ? [{ id: COPY, icon, accessibilityLabel: label }] : [] });
  }, [componentId, color, label, mayCopy]);
  useNavButtonPressed(COPY, componentId, {
    callback: () => code && copyText(code, { barType: SNACK_BAR_TYPE.CODE_COPIED, sourceScreen: componentId }),
    values: [code],
  });
  return (
    <ContentScreen componentId={componentId}>
      <Highlighter code={code} language={language} textStyle={textStyle} selectable={mayCopy} scrolls />
    </ContentScreen>
  );
}
