import type { StyleProp, TextStyle } from 'react-native';
import type { MentionKey } from '@/database/models/user';
import type { ApiPostImage } from '@/types/post';
import type { SearchPattern } from '@/utils/markdown/search_patterns';
import type { ChannelMentions } from './channel_mentions';
import type { MarkdownBlockStyles, MarkdownTextStyles } from './markdown_styles';

/** A text is drawn again when one of them is another object: keep styles, keys and patterns. */
export interface MarkdownProps {
  value?: string;
  textStyles?: MarkdownTextStyles;
  blockStyles?: MarkdownBlockStyles;
  /** Under every text. */
  baseTextStyle?: StyleProp<TextStyle>;
  baseParagraphStyle?: StyleProp<TextStyle>;

  /** The screen that shows the text. */
  location?: string;
  channelId?: string;
  postId?: string;
  channelMentions?: ChannelMentions;
  /** By their addresses. Without it no image is drawn. */
  imagesMetadata?: Readonly<Record<string, ApiPostImage>>;
  isEdited?: boolean;
  isReplyPost?: boolean;
  isSearchResult?: boolean;
  /** Links, channel links, hashtags and formulas are drawn as text, images not at all. */
  isUnsafeLinksPost?: boolean;
  /** The room that images have. */
  layoutWidth?: number;
  layoutHeight?: number;

  mentionKeys?: readonly MentionKey[];
  highlightKeys?: readonly MentionKey[];
  searchPatterns?: readonly SearchPattern[];
  minimumHashtagLength?: number;
  /** The schemes whose bare addresses become links; all, when absent. */
  autolinkedUrlSchemes?: readonly string[];

  /** For a press on a mention in a search result. */
  onPostPress?: () => void;
  /** In place of the sheet that offers to copy the address. */
  onLinkLongPress?: (href: string) => void;

  disableAtMentions?: boolean;
  disableAtChannelMentionHighlight?: boolean;
  disableBlockQuote?: boolean;
  disableChannelLink?: boolean;
  disableCodeBlock?: boolean;
  /** When absent, images open the gallery wherever there is a `location`. */
  disableGallery?: boolean;
  disableHashtags?: boolean;
  /** Headings are bold, and no larger than other text. */
  disableHeading?: boolean;
  disableTables?: boolean;
}
