import type { StyleProp, TextStyle } from 'react-native';
import { Screens } from '@/constants';
import { goToScreen } from '@/navigation/navigation';
import { getHighlightLanguageFromNameOrAlias, getHighlightLanguageName } from '@/utils/markdown/code_languages';
import { CodeFrame, MoreLines } from './CodeFrame';
import { Highlighter } from './Highlighter';

const PREVIEW_LINES = 4;

interface Props {
  /** The code without its last line break. */
  content: string;
  /** The language as it was written after the "```". */
  language?: string;
  textStyle?: StyleProp<TextStyle>;
}

/** Draws the first lines of a code block. */
export function MarkdownCodeBlock({ content, language: written = '', textStyle }: Props) {
  const language = getHighlightLanguageFromNameOrAlias(written);
  const lines = content.split('\n');
  return (
    <CodeFrame
      content={content}
      languageName={getHighlightLanguageName(language)}
      openWhole={(title) => goToScreen(Screens.CODE, title, { passProps: { code: content, language, textStyle } })}
    >
      <Highlighter code={lines.slice(0, PREVIEW_LINES).join('\n')} language={language} textStyle={textStyle} />
      <MoreLines count={lines.length - PREVIEW_LINES} />
    </CodeFrame>
  );
}
