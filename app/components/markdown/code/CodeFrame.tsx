import type { ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard, Pressable, Text, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { useCopySheet } from '@/components/markdown/use_copy_sheet';
import { dimsOnPress } from '@/components/press_feedback';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  /** The whole source, for copying. */
  content: string;
  /** The language's display name, or "" if it isn't known. */
  languageName: string;
  /** Opens the screen that shows the whole content, under a title. */
  openWhole: (title: string) => unknown;
  children: ReactNode;
}

/** The frame around the first lines of code or formulas. A press opens all of it, a long press offers to copy it. */
export function CodeFrame({ content, languageName, openWhole, children }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyles(useTheme());
  const title = languageName
    ? formatMessage({ id: t('mobile.routes.code'), defaultMessage: '{language} Code' }, { language: languageName })
    : formatMessage({ id: t('mobile.routes.code.noLanguage'), defaultMessage: 'Code' });
  const open = usePreventDoubleTap(() => {
    Keyboard.dismiss();
    requestAnimationFrame(() => openWhole(title));
  });
  const showCopySheet = useCopySheet();
  const offerCopy = () => showCopySheet({ closeButtonId: 'close-code-block', what: 'code', text: content });
  return (
    <Pressable
      role="button"
      aria-label={title}
      onPress={open}
      onLongPress={offerCopy}
      style={dimsOnPress(styles.frame)}
    >
      <View style={styles.preview}>{children}</View>
      {languageName !== '' && (
        <Text selectable={false} style={styles.language}>
          {languageName}
        </Text>
      )}
    </Pressable>
  );
}

/** Says below a preview how many lines are left out. */
export function MoreLines({ count }: { count: number }) {
  const { more } = getStyles(useTheme());
  if (count <= 0) return null;
  return (
    <FormattedText
      id={t('mobile.markdown.code.plusMoreLines')}
      defaultMessage="+{count, number} more {count, plural, one {line} other {lines}}"
      values={{ count }}
      selectable={false}
      style={more}
    />
  );
}

const getStyles = makeStyleSheetFromTheme((theme) => ({
  frame: {
    borderColor: changeOpacity(theme.centerChannelColor, 0.15),
    borderRadius: 3,
    borderWidth: 1,
    marginVertical: 4,
    overflow: 'hidden',
    width: '100%',
  },
  preview: { pointerEvents: 'none', width: '100%' },
  language: {
    ...typography('Body', 75),
    backgroundColor: theme.sidebarHeaderBg,
    borderBottomLeftRadius: 3,
    color: theme.sidebarHeaderTextColor,
    paddingHorizontal: 6,
    paddingVertical: 3,
    position: 'absolute',
    right: 0,
    top: 0,
  },
  more: {
    ...typography('Body', 50),
    color: changeOpacity(theme.centerChannelColor, 0.4),
    paddingHorizontal: 6,
    paddingVertical: 3,
  },
}));
