/*
 * Draws the multiline field in which a post is edited. Text and caret are both controlled: they
 * come from the parent, and what the user does goes back through the two callbacks. If a change
 * event carries no selection, the end of the text is reported as the caret.
 */
import { PasteInput } from '@platform/react_native/PasteInput';
import { useCaretInSight } from '@platform/react_native/use_caret_in_sight';
import type { RefObject } from 'react';
import { useIntl } from 'react-intl';
import type { TextInputInstance } from 'react-native';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { t } from '@/i18n/messages';
import { getKeyboardAppearanceFromTheme, makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  ref: RefObject<TextInputInstance | null>;
  /**
   * The field shows this value, so the parent has to store what `onChangeText` reports or the
   * typing is undone.
   */
  message: string;
  /**
   * Also removes the small top margin, as an error line then stands above the field.
   */
  hasError: boolean;
  /** The caret moves there whenever a new object is passed. */
  caret: { start: number; end: number };
  onChangeText: (text: string) => void;
  /** Called with the end of the selection. */
  onTextSelectionChange: (position: number) => void;
}

/** A text field that fills the remaining room. */
export function EditPostInput({ ref, message, hasError, caret, onChangeText, onTextSelectionChange }: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // Serves as the accessible name too, which remains once there is text and the placeholder is
  // gone.
  const placeholder = useIntl().formatMessage({ id: t('edit_post.editPost'), defaultMessage: 'Edit the post...' });
  const isProtected = useIsCopyProtected();
  useCaretInSight(ref);
  return (
    <PasteInput
      ref={ref}
      aria-invalid={hasError}
      aria-label={placeholder}
      disableCopyPaste={isProtected}
      keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
      multiline
      // When the user pastes, or a keyboard composes a character, the caret moves without `onSelectionChange`.
      onChange={({ nativeEvent: { selection, text } }) => onTextSelectionChange(selection?.end ?? text.length)}
      onChangeText={onChangeText}
      onSelectionChange={({ nativeEvent }) => onTextSelectionChange(nativeEvent.selection.end)}
      placeholder={placeholder}
      placeholderTextColor={changeOpacity(theme.centerChannelColor, 0.5)}
      selection={caret}
      style={[styles.input, !hasError && styles.first]}
      value={message}
    />
  );
}

/**
 * `minHeight: 0` lets the field shrink below the height of its content, so that a long text leaves
 * room for the suggestions below it.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  input: {
    ...typography('Body', 200),
    backgroundColor: centerChannelBg,
    color: centerChannelColor,
    flex: 1,
    minHeight: 0,
    outlineStyle: 'none',
    padding: 15,
  },
  first: { marginTop: 2 },
}));
