import { useIntl } from 'react-intl';
import { ScrollView } from 'react-native';
import type { JoinPrompt } from '@/actions/remote/permalink';
import { Button } from '@/components/Button';
import { FormattedMarkdownText } from '@/components/formatted/FormattedMarkdownText';
import { FormattedText } from '@/components/formatted/FormattedText';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { escapeMarkdown } from '@/utils/markdown/escape';
import { NOT_VIEWABLE } from '@/utils/post/not_viewable';
import { JoinIllustration } from './JoinIllustration';
import { NotViewableIllustration } from './NotViewableIllustration';
import { CardFooter } from './PermalinkCard';
import { CANCEL, OKAY, textsOfPrompt } from './texts';

interface Props {
  /** Asks whether to join the channel or team. Undefined if joining wouldn't help. */
  prompt?: JoinPrompt;
  onClose: () => void;
  onJoin: () => void;
}

export function PermalinkError({ prompt, onClose, onJoin }: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const { formatMessage } = useIntl();
  const { title, text, button } = prompt ? textsOfPrompt(prompt) : { ...NOT_VIEWABLE, button: OKAY };
  const names = {
    channelName: escapeMarkdown(prompt?.channelName ?? ''),
    teamName: escapeMarkdown(prompt?.joinedTeamName ?? ''),
  };
  return (
    <>
      <ScrollView contentContainerStyle={styles.content}>
        {prompt ? (
          <JoinIllustration theme={theme} isLocked={prompt.isPrivate} />
        ) : (
          <NotViewableIllustration theme={theme} />
        )}
        <FormattedText {...title} role="heading" style={styles.title} />
        <FormattedMarkdownText {...text} values={names} style={styles.text} />
      </ScrollView>
      <CardFooter>
        <Button theme={theme} size="lg" text={formatMessage(button)} onPress={prompt ? onJoin : onClose} />
        {prompt && (
          <Button theme={theme} size="lg" emphasis="tertiary" text={formatMessage(CANCEL)} onPress={onClose} />
        )}
      </CardFooter>
    </>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor: color }) => ({
  content: { alignItems: 'center', flexGrow: 1, justifyContent: 'center', paddingBottom: 24, paddingHorizontal: 32 },
  title: { ...typography('Heading', 400, 'SemiBold'), color, marginTop: 16, textAlign: 'center' },
  text: { ...typography('Body', 200), color, marginTop: 8, maxWidth: 480, textAlign: 'center', width: '100%' },
}));
