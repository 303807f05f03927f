import type { StyleProp, TextStyle } from 'react-native';
import type { MentionKey } from '@/database/models/user';
import type { PostImageMetadata } from '@/types/post';
import type { SearchPattern } from '@/utils/markdown/search_patterns';
import type { ChannelMentions } from './channel_mentions';
import type { MarkdownBlockStyles, MarkdownTextStyles } from './markdown_styles';

/** Always pass the same objects for styles, keys and patterns, since a new one renders the text again. */
export interface MarkdownProps {
  value?: string;
  textStyles?: MarkdownTextStyles;
  blockStyles?: MarkdownBlockStyles;
  /** The style that all other text styles are added to. */
  baseTextStyle?: StyleProp<TextStyle>;
  baseParagraphStyle?: StyleProp<TextStyle>;

  /** The name of the screen that shows the text. */
  location?: string;
  channelId?: string;
  postId?: string;
  channelMentions?: ChannelMentions;
  /** The images' sizes by their addresses. Without it, no images are drawn. */
  imagesMetadata?: Readonly<Record<string, PostImageMetadata>>;
  isEdited?: boolean;
  isReplyPost?: boolean;
  isSearchResult?: boolean;
  /** If true, links, channel links, hashtags and formulas are drawn as plain text, and images aren't drawn. */
  isUnsafeLinksPost?: boolean;
  /** A text that costs more to draw is shown without formatting. By default that of a message. */
  maxCost?: number;
  /** The space for images. */
  layoutWidth?: number;
  layoutHeight?: number;

  mentionKeys?: readonly MentionKey[];
  highlightKeys?: readonly MentionKey[];
  searchPatterns?: readonly SearchPattern[];
  minimumHashtagLength?: number;
  /** Only addresses with these schemes become links when they are written without Markdown. By default all do. */
  autolinkedUrlSchemes?: readonly string[];

  /** Is called when a mention in a search result is pressed. */
  onPostPress?: () => void;
  /** Replaces the sheet that offers to copy the address. */
  onLinkLongPress?: (href: string) => void;

  disableAtMentions?: boolean;
  disableAtChannelMentionHighlight?: boolean;
  disableBlockQuote?: boolean;
  disableChannelLink?: boolean;
  disableCodeBlock?: boolean;
  /** By default, images open the gallery if there is a `location`. */
  disableGallery?: boolean;
  disableHashtags?: boolean;
  /** Whether to draw headings in bold, but not larger than other text. */
  disableHeading?: boolean;
  disableTables?: boolean;
}
