/** The functions that draw each kind of Markdown node. */
import { withoutTraps } from '@platform/react_native/traps';
import { Text, type TextProps, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import type { Theme } from '@/constants/preferences';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import type { MarkdownNode } from '@/utils/markdown/node';
import { changeOpacity } from '@/utils/theme/color';
import { AtMention } from './AtMention';
import { ChannelMention } from './ChannelMention';
import { MarkdownCodeBlock } from './code/MarkdownCodeBlock';
import { EditedIndicator } from './EditedIndicator';
import { Hashtag } from './Hashtag';
import { MarkdownImage } from './image/MarkdownImage';
import { MarkTableImage } from './image/MarkTableImage';
import { LatexCodeBlock } from './latex/LatexCodeBlock';
import { LatexInline } from './latex/LatexInline';
import { MarkdownBlockQuote } from './MarkdownBlockQuote';
import { MarkdownLink, parseLinkLiteral } from './MarkdownLink';
import { MarkdownList, MarkdownListItem } from './MarkdownList';
import type { MarkdownProps } from './markdown_props';
import type { MarkdownScope } from './markdown_scope';
import { computeTextStyle, type MarkdownTextStyles } from './markdown_styles';
import { type Context, contextInside, type Drawing, type RenderTable, renderTree } from './render_tree';
import { ScopedEmoji } from './ScopedEmoji';
import { MarkdownTable } from './table/MarkdownTable';
import type { TableContent } from './table/table_content';
import { useIsCopyProtected } from './use_copy_sheet';

/** Everything on which drawing a text depends. */
interface Setting extends MarkdownProps {
  /**
   * Falls back to an empty object, so the drawing functions can read single styles without a
   * check.
   */
  textStyles: MarkdownTextStyles;
  scope: MarkdownScope;
  styles: ReturnType<typeof getStyleSheet>;
}

/**
 * The drawing functions close over `setting`, so a table holds for just these props, this scope
 * and this theme. When one of them changes, a new table is needed.
 */
export function createRenderTable(props: MarkdownProps, scope: MarkdownScope, theme: Theme): RenderTable {
  const setting = { ...props, textStyles: props.textStyles ?? {}, scope, styles: getStyleSheet(theme) };
  return { ...words(setting), ...links(setting), ...blocks(setting), ...embeds(setting), ...notes(setting) };
}

function words(setting: Setting): RenderTable {
  const { baseTextStyle, textStyles, scope, styles } = setting;
  // Returned as a bare string, so that `renderTree` can join it with neighbouring strings into
  // one.
  const lineBreak = () => '\n';
  return {
    // Only text directly inside a link is passed through `parseLinkLiteral`. In a link with bold
    // words, their parent is the bold node, and they stay as they are.
    text: ({ node: { literal, parent }, context }) =>
      drawText(setting, scope.normalizeLinks && parent?.kind === 'link' ? parseLinkLiteral(literal) : literal, context),
    code: ({ node, context }) => (
      <Text style={styleIn(setting, context, [baseTextStyle, textStyles.code])}>{node.literal}</Text>
    ),
    htmlInline: (drawing) => asWritten(setting, drawing),
    hardBreak: lineBreak,
    softBreak: lineBreak,
    emoji: ({ node: { fields, literal }, context }) => (
      <ScopedEmoji emojiName={fields.name ?? ''} literal={literal} textStyle={styleIn(setting, context)} />
    ),
    // The box only shows a state: it is marked read-only and left out of the Tab order. Its label
    // is made of all words of the parent node, because the box has none itself.
    checkbox: ({ node: { fields, parent } }) => (
      <Text
        role="checkbox"
        aria-label={parent && wordsOf(parent)}
        aria-checked={fields.isChecked}
        aria-readonly
        style={styles.checkbox}
        tabIndex={-1}
      >
        <GlimmarkIcon
          name={fields.isChecked ? 'checkbox-marked' : 'checkbox-blank-outline'}
          size={16}
          style={styles.checkboxGlyph}
        />{' '}
      </Text>
    ),
  };
}

/**
 * A node with a literal of its own answers for itself, and its children aren't visited. Otherwise
 * the words of the children are joined in order.
 */
const wordsOf = (node: MarkdownNode): string => node.literal || node.children.map(wordsOf).join('');

function links(setting: Setting): RenderTable {
  const { isUnsafeLinksPost: isUnsafe, textStyles } = setting;
  return {
    // In a post with unsafe links, the bare destination is shown and `children` isn't called, so
    // the link's words can't hide where it leads. The empty context keeps the styles of
    // surrounding nodes away from it.
    link: ({
      node: {
        fields: { destination = '', direction },
      },
      children,
    }) =>
      isUnsafe ? (
        drawText(setting, destination, [])
      ) : (
        <MarkdownLink href={destination} direction={direction} onLinkLongPress={setting.onLinkLongPress}>
          {children()}
        </MarkdownLink>
      ),
    // Unlike channel links and hashtags, mentions stay active in a post with unsafe links. Only
    // `disableAtMentions` turns them into text.
    atMention: (drawing) => (setting.disableAtMentions ? asWritten(setting, drawing) : drawMention(setting, drawing)),
    channelLink: (drawing) =>
      setting.disableChannelLink || isUnsafe ? (
        asWritten(setting, drawing)
      ) : (
        <ChannelMention
          channelMentions={setting.channelMentions}
          channelName={drawing.node.fields.name ?? ''}
          linkStyle={textStyles.link}
          textStyle={styleIn(setting, drawing.context)}
        />
      ),
    hashtag: (drawing) =>
      setting.disableHashtags || isUnsafe ? (
        asWritten(setting, drawing)
      ) : (
        <Hashtag
          hashtag={drawing.node.fields.name ?? ''}
          linkStyle={styleIn(setting, drawing.context, [setting.baseTextStyle, textStyles.link])}
        />
      ),
  };
}

/**
 * `opaque` comes last, so it overrides an opacity that `styleIn` may have taken from the
 * surrounding nodes.
 */
function drawMention(setting: Setting, { node, context }: Drawing) {
  return (
    <AtMention
      channelId={setting.channelId}
      disableAtChannelMentionHighlight={setting.disableAtChannelMentionHighlight}
      isSearchResult={setting.isSearchResult}
      location={setting.location}
      mentionKeys={setting.mentionKeys}
      mentionName={node.fields.name ?? ''}
      mentionStyle={setting.textStyles.mention}
      onPostPress={setting.onPostPress}
      textStyle={[styleIn(setting, context), setting.styles.opaque]}
    />
  );
}

function blocks(setting: Setting): RenderTable {
  const { baseParagraphStyle, baseTextStyle, blockStyles, textStyles, styles } = setting;
  return {
    // A paragraph without children draws nothing, so it leaves no empty line. Inside a list item,
    // the grandparent is the list, and its direction decides the alignment, with `ltr` as the
    // fallback.
    paragraph: ({ node, children }) =>
      node.firstChild && (
        <Text
          style={[
            baseTextStyle,
            baseParagraphStyle,
            node.prev && blockStyles?.adjacentParagraph,
            node.parent?.kind === 'item' && styles[node.parent.parent?.fields.direction ?? 'ltr'],
          ]}
        >
          {children()}
        </Text>
      ),
    // A level of 2 reads the styles `heading2` and `heading2Text`. With `disableHeading`, only
    // bold text is left, and `styleIn` makes the matching change for the nodes inside.
    heading: ({
      node: {
        fields: { level },
      },
      children,
    }) =>
      setting.disableHeading ? (
        <Text style={styles.bold}>{children()}</Text>
      ) : (
        <Text
          role="heading"
          aria-level={level}
          style={[textStyles[`heading${level}`], textStyles[`heading${level}Text`]]}
        >
          {children()}
        </Text>
      ),
    blockQuote: ({ node, children }) =>
      !setting.disableBlockQuote && (
        <MarkdownBlockQuote direction={node.fields.direction} iconStyle={blockStyles?.quoteBlockIcon}>
          {children()}
        </MarkdownBlockQuote>
      ),
    // Whether a list is numbered depends on `start` being defined, not on it being truthy, so a
    // list that starts at 0 is numbered too.
    list: ({ node, children }) => (
      <MarkdownList
        itemCount={node.children.length}
        ordered={node.fields.start !== undefined}
        start={node.fields.start}
      >
        {children()}
      </MarkdownList>
    ),
    // The level counts the lists around the item. An item of a list within a list has the context
    // `list`, `item`, `list`, which gives level 2.
    item: ({ node, context, children }) => (
      <MarkdownListItem
        bulletStyle={baseTextStyle}
        direction={node.parent?.fields.direction}
        index={node.fields.index ?? 1}
        level={context.filter((entry) => entry === 'list').length}
      >
        {children()}
      </MarkdownListItem>
    ),
    thematicBreak: () => <View role="separator" style={blockStyles?.horizontalRule} />,
    // The HTML is shown as text. Without `trimEnd`, its final line break would add an empty line.
    htmlBlock: ({ node, context }) => drawText(setting, node.literal.trimEnd(), context),
  };
}

function embeds(setting: Setting): RenderTable {
  const { isUnsafeLinksPost: isUnsafe, scope } = setting;
  return {
    // Without `imagesMetadata` no image is drawn at all, not even its alternative text.
    image: (drawing) => setting.imagesMetadata && !isUnsafe && drawImage(setting, drawing),
    latexInline: (drawing) =>
      scope.enableInlineLatex && !isUnsafe ? (
        <Text style={styleIn(setting, drawing.context)}>
          <LatexInline content={drawing.node.fields.name ?? ''} maxMathWidth="75vw" />
        </Text>
      ) : (
        asWritten(setting, drawing)
      ),
    // Removes a single final line break, so `a\n\n` keeps one of its two. LaTeX is typeset only
    // with the setting on and links not marked unsafe; otherwise it is shown as ordinary code.
    codeBlock: ({ node: { literal, fields } }) => {
      if (setting.disableCodeBlock) return null;
      const content = literal.replace(/\n$/, '');
      if (scope.enableLatex && !isUnsafe && fields.language === 'latex') return <LatexCodeBlock content={content} />;
      return (
        <MarkdownCodeBlock content={content} language={fields.language} textStyle={setting.textStyles.codeBlock} />
      );
    },
    table: (drawing) => !setting.disableTables && <MarkdownTable {...contentOfTable(drawing)} />,
  };
}

function drawImage(setting: Setting, { node, context }: Drawing) {
  // The gallery is off by default if there is no `location`. An explicit `disableGallery` takes
  // precedence over that.
  const { imagesMetadata, location, postId, disableGallery = !location } = setting;
  const { destination: source = '', linkDestination, size } = node.fields;
  // Inside a link the picture is disabled as well, whatever the gallery setting says.
  const disabled = disableGallery || context.includes('link');
  const picture = { alt: plainText(node), disabled, imagesMetadata, location, postId, source };
  // Pictures in a table don't get the layout sizes, link destination or error style that
  // `MarkdownImage` receives.
  if (context.includes('table')) return <MarkTableImage {...picture} />;
  return (
    <MarkdownImage
      {...picture}
      errorTextStyle={[styleIn(setting, context), setting.textStyles.error]}
      isReplyPost={setting.isReplyPost}
      layoutHeight={setting.layoutHeight}
      layoutWidth={setting.layoutWidth}
      linkDestination={linkDestination}
      sourceSize={size}
    />
  );
}

/**
 * Gives the alternative text of an image, whose description is held by its child nodes.
 */
const plainText = (node: MarkdownNode): string => node.literal || node.children.map(plainText).join('');

/**
 * Describes a table without drawing it. Cells are drawn when `getCells` is called, so a preview
 * pays only for the rows and columns it shows.
 */
function contentOfTable({ node, context, table }: Drawing): TableContent {
  const rows = node.children;
  const { direction } = node.fields;
  const start = direction === 'rtl' ? 'right' : undefined;
  // The first row fixes the number of columns and the alignment of each. Further cells of a longer
  // row are dropped.
  const columns = rows[0]?.children ?? [];
  // Cells are drawn by calling `renderTree` on them directly, which skips the table and the row.
  // Their contexts must therefore be added by hand, or styles for header rows and the checks for
  // `table` would miss them.
  const aroundRows = contextInside(node, context);
  const getCells = (index: number, count: number) => {
    const row = rows[index];
    if (!row) return [];
    const aroundCells = contextInside(row, aroundRows);
    const cells = row.children;
    // With 3 columns and a `count` of 5, this gives 3 entries. If the row has just 2 cells, the
    // third entry has an alignment but no content, so the columns stay in line.
    return columns.slice(0, count).map(({ fields: { align = start } }, column) => {
      const cell = cells[column];
      return { align, content: cell && renderTree(cell, table, aroundCells) };
    });
  };
  return { direction, numColumns: columns.length, numRows: rows.length, getCells };
}

function notes({ baseTextStyle, styles }: Setting): RenderTable {
  return {
    editedIndicator: ({ node }) => <EditedIndicator followsText={Boolean(node.prev)} style={baseTextStyle} />,
    maxNodesWarning: () => (
      <FormattedText
        id={t('markdown.max_nodes.error')}
        defaultMessage="This message is too long to by shown fully on a mobile device. Please view it on desktop or contact an admin to increase this limit."
        style={[baseTextStyle, styles.warning]}
      />
    ),
  };
}

const asWritten = (setting: Setting, { node, context }: Drawing) => drawText(setting, node.literal, context);

/**
 * Returns a bare string where no style of its own is needed, and a `Text` otherwise. The
 * comparison is by identity, so it holds only if `styleIn` hands back the base style object
 * itself.
 */
function drawText(setting: Setting, literal: string, context: Context) {
  const computed = styleIn(setting, context);
  // The paragraph's own `Text` already has the base style.
  if (computed === setting.baseTextStyle && context.at(-1) === 'paragraph') return withoutTraps(literal);
  // The highlight may come from any surrounding node, not just the nearest. Placed after
  // `computed`, its background wins.
  const style = context.includes('mention_highlight') ? [computed, setting.styles.mentioned] : computed;
  const Run = context.includes('table_cell') ? CellText : Text;
  return <Run style={style}>{literal}</Run>;
}

/**
 * A component of its own, because `drawText` is a plain function called while the tree is walked
 * and can't use hooks. `selectable` follows the spread, so it overrides a passed value.
 */
const CellText = (props: TextProps) => <Text {...props} selectable={!useIsCopyProtected()} />;

/**
 * Callers may pass an array as `base` to put a further style on top of the base text style.
 */
function styleIn(setting: Setting, context: Context, base = setting.baseTextStyle) {
  const { disableHeading, textStyles } = setting;
  // With headings disabled, the context `heading2`, `link` is read as `strong`, `link`, so words
  // inside a heading are bold but don't get its size.
  const entries = disableHeading ? context.map((entry) => (entry.startsWith('heading') ? 'strong' : entry)) : context;
  return computeTextStyle(textStyles, base, entries);
}

const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  bold: { fontWeight: '600' },
  // Applies to the blank that gives the checkbox its width, also beside larger text.
  checkbox: { fontFamily: 'System', fontSize: '14px' },
  checkboxGlyph: { color: changeOpacity(theme.centerChannelColor, 0.56) },
  mentioned: { backgroundColor: theme.mentionHighlightBg },
  opaque: { opacity: 1 },
  // Beside the number or dot, also where a letter of the other direction comes first.
  ltr: { textAlign: 'left' },
  rtl: { textAlign: 'right' },
  warning: { color: theme.errorTextColor },
}));
