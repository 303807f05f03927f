/*
 * Draws its children until one of them throws, then puts a short apology in their place. The state
 * remembers the row it was last drawn with: an error sets the flag, and a row with another
 * identity clears it, so a failed post gets a new attempt once its data has changed.
 */
import { Component, type ReactNode } from 'react';
import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { logError } from '@/utils/log';
import type { PostRow } from './post_row';

interface Props {
  row: PostRow;
  children: ReactNode;
}

interface State {
  row?: PostRow;
  hasFailed: boolean;
}

/** Catches errors while a post is drawn, so that the rest of the list stays. Tries again when the post changes. */
export class PostBoundary extends Component<Props, State> {
  override state: State = { hasFailed: false };

  /**
   * React calls this before each render, also before the one that follows an error. The row is
   * then still the same object, so null keeps the flag; clearing it there would draw the throwing
   * children again.
   */
  static getDerivedStateFromProps = ({ row }: Props, state: State) =>
    row === state.row ? null : { row, hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  override componentDidCatch(error: unknown) {
    logError('A post can’t be drawn', this.props.row.post.id, error);
  }

  override render() {
    return this.state.hasFailed ? <Apology /> : this.props.children;
  }
}

const Apology = () => (
  <FormattedText
    id={t('markdown.render_error')}
    defaultMessage="An error occurred while rendering this text"
    style={getStyleSheet(useTheme()).text}
    testID="post.render_error"
  />
);

const getStyleSheet = makeStyleSheetFromTheme(({ errorTextColor }) => ({
  text: { ...typography('Body', 100), color: errorTextColor, paddingHorizontal: 16, paddingVertical: 8 },
}));
