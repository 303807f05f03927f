import { memo, useRef } from 'react';
import { Text, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { logError } from '@/utils/log';
import { withinDrawingCost } from '@/utils/markdown/drawing_cost';
import { highlightMentions, highlightSearchPatterns, highlightWithoutNotification } from '@/utils/markdown/highlights';
import { limitFormulas } from '@/utils/markdown/latex';
import { type MarkdownNode, soleText } from '@/utils/markdown/node';
import { parseMarkdown } from '@/utils/markdown/parse';
import {
  addDirections,
  addEditedIndicator,
  addListItemIndices,
  combineTextNodes,
  keepAutolinks,
  keepHashtags,
  limitMentions,
  limitNodes,
  parseTaskLists,
  pullOutImages,
} from '@/utils/markdown/passes';
import type { MarkdownProps } from './markdown_props';
import { useMarkdownScope } from './markdown_scope';
import { createRenderTable } from './render_table';
import { renderTree } from './render_tree';

const PARSE_ERROR = { id: t('markdown.parse_error'), defaultMessage: 'An error occurred while parsing this text' };
const RENDER_ERROR = { id: t('markdown.render_error'), defaultMessage: 'An error occurred while rendering this text' };

/** Draws a text with Markdown. What it mentions must be in `MarkdownScopeContext`, which `Markdown` provides. */
export const MarkdownView = memo(function MarkdownView(props: MarkdownProps) {
  const theme = useTheme();
  const scope = useMarkdownScope();
  const hasLogged = useRef(false);
  const styles = getStyleSheet(theme);

  let document: MarkdownNode | undefined;
  try {
    document = prepareDocument(props, scope.maxNodes);
    const { firstChild, lastChild } = document;
    if (firstChild?.kind === 'paragraph' && firstChild === lastChild) {
      // Most texts are a single paragraph, which is drawn without a `View` around it.
      const baseParagraphStyle = [styles.text, props.baseParagraphStyle];
      const words = soleText(document)?.literal;
      if (words) return <Text style={[props.baseTextStyle, baseParagraphStyle]}>{words}</Text>;
      return renderTree(firstChild, createRenderTable({ ...props, baseParagraphStyle }, scope, theme));
    }
    return <View style={styles.text}>{renderTree(document, createRenderTable(props, scope, theme))}</View>;
  } catch (error) {
    if (!hasLogged.current) logError(`An error occurred while ${document ? 'rendering' : 'parsing'} Markdown`, error);
    hasLogged.current = true;
    return <FormattedText {...(document ? RENDER_ERROR : PARSE_ERROR)} style={styles.error} />;
  }
});

function prepareDocument(props: MarkdownProps, maxNodes: number) {
  const { autolinkedUrlSchemes, highlightKeys, mentionKeys, searchPatterns } = props;
  const source = String(props.value ?? '');
  const document = parseMarkdown(source).copy();
  if (!soleText(document)) {
    if (autolinkedUrlSchemes) keepAutolinks(document, autolinkedUrlSchemes);
    keepHashtags(document, props.minimumHashtagLength ?? 3);
    limitFormulas(document);
    limitMentions(document);
    combineTextNodes(document);
    addListItemIndices(document);
    pullOutImages(document);
    parseTaskLists(document);
    addDirections(document);
  }
  if (mentionKeys) highlightMentions(document, mentionKeys);
  if (highlightKeys) highlightWithoutNotification(document, highlightKeys);
  if (searchPatterns) highlightSearchPatterns(document, searchPatterns);
  const drawn = withinDrawingCost(limitNodes(document, maxNodes), source, props.maxCost);
  return props.isEdited ? addEditedIndicator(drawn) : drawn;
}

const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  text: { flexShrink: 1, userSelect: 'none' },
  error: { ...typography('Body', 100), color: theme.errorTextColor },
}));
