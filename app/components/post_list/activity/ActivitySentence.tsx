/*
 * Writes one sentence about people who joined or left, in a short or a full form. One or two names
 * go to `MarkdownView` as a single text from `textOf`. From three on, `LastUsers` joins a first
 * name, a pressable count and an ending, until a press sets `isExpanded` and the full text
 * replaces them.
 */
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { Text } from 'react-native';
import { FormattedMarkdownText } from '@/components/formatted/FormattedMarkdownText';
import { FormattedText } from '@/components/formatted/FormattedText';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import { getMarkdownTextStyles } from '@/components/markdown/markdown_styles';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { endOf, FIRST, type Sentence, textOf } from './sentences';

/**
 * The space at the end separates the count from the sentence's ending, because `LastUsers` adds
 * none there.
 */
const OTHERS = { id: t('last_users_message.others'), defaultMessage: '{numOthers} others ' };

interface Props {
  sentence: Sentence;
  channelId: string;
  location: string;
}

/** A sentence about people who have joined or left. It only counts three or more, until their number is pressed. */
export function ActivitySentence({ sentence, ...place }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  // Nothing sets this back to false, so an expanded sentence stays so while it is mounted.
  const [isExpanded, setExpanded] = useState(false);
  if (sentence.names.length > 2 && !isExpanded) {
    return <LastUsers {...place} sentence={sentence} onExpand={() => setExpanded(true)} />;
  }
  return (
    <MarkdownView
      {...place}
      baseTextStyle={getStyleSheet(theme).text}
      textStyles={getMarkdownTextStyles(theme)}
      value={textOf(sentence, intl)}
    />
  );
}

function LastUsers({ sentence, onExpand, ...place }: Props & { onExpand: () => void }) {
  // With four names, the first is drawn and `numOthers` is 4 - 1 = 3. `ActivitySentence` comes
  // here only with three or more names, so the count is at least 2 and the message needs no
  // singular.
  const { names, actor } = sentence;
  const intl = useIntl();
  const styles = getStyleSheet(useTheme());
  const piece = { ...place, baseTextStyle: styles.text, style: styles.text };
  return (
    <Text style={styles.text}>
      <FormattedMarkdownText {...piece} {...FIRST} values={{ firstUser: names[0] }} />{' '}
      <FormattedText
        {...OTHERS}
        role="link"
        onPress={onExpand}
        style={styles.link}
        values={{ numOthers: names.length - 1 }}
      />
      <FormattedMarkdownText {...piece} {...endOf(sentence, intl)} values={{ actor }} />
    </Text>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, linkColor }) => ({
  text: { ...typography('Body', 200), color: changeOpacity(centerChannelColor, 0.6) },
  link: { color: linkColor },
}));
