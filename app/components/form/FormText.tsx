/*
 * Passes a form's text to `Markdown` with the block and text styles of the current theme. The
 * caller chooses the base style and three of the switches.
 */
import type { TextStyle } from 'react-native';
import { Markdown } from '@/components/markdown/Markdown';
import type { MarkdownProps } from '@/components/markdown/markdown_props';
import { getMarkdownBlockStyles, getMarkdownTextStyles } from '@/components/markdown/markdown_styles';
import { useTheme } from '@/theme/theme_context';

/**
 * The settings that aren't listed here are fixed below, after the spread, so they hold for every
 * text in a form.
 */
interface Props extends Pick<MarkdownProps, 'disableChannelLink' | 'disableGallery' | 'disableHashtags'> {
  value: string;
  style: TextStyle;
}

/** Draws Markdown in a form. Mentions are plain text. */
export function FormText({ style, ...props }: Props) {
  const theme = useTheme();
  return (
    <Markdown
      {...props}
      baseTextStyle={style}
      blockStyles={getMarkdownBlockStyles(theme)}
      disableAtMentions
      location=""
      textStyles={getMarkdownTextStyles(theme)}
    />
  );
}
