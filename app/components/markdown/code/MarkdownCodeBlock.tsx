import type { StyleProp, TextStyle } from 'react-native';
import { Screens } from '@/constants';
import { getHighlightLanguageFromNameOrAlias, getHighlightLanguageName } from '@/utils/markdown/code_languages';
import { CodeFrame, MoreLines } from './CodeFrame';
import { Highlighter } from './Highlighter';

const PREVIEW_LINES = 4;

interface Props {
  /** Without its last line break. */
  content: string;
  /** As the fence has it. */
  language?: string;
  textStyle?: StyleProp<TextStyle>;
}

/** The first lines of a block of code. */
export function MarkdownCodeBlock({ content, language: written = '', textStyle }: Props) {
  const language = getHighlightLanguageFromNameOrAlias(written);
  const lines = content.split('\n');
  return (
    <CodeFrame
      content={content}
      languageName={getHighlightLanguageName(language)}
      screen={Screens.CODE}
      screenProps={{ code: content, language, textStyle }}
    >
      <Highlighter code={lines.slice(0, PREVIEW_LINES).join('\n')} language={language} textStyle={textStyle} />
      <MoreLines count={lines.length - PREVIEW_LINES} />
    </CodeFrame>
  );
}
