/*
 * Lays out the screen for editing a post: error lines, the field, and suggestions below it.
 * `usePostEdit` owns the text and the stage of saving, while this view adds the caret, the focus
 * and the room that the keyboard leaves. Typed text goes to `change` and comes back as `text` for
 * both the field and the suggestions. While the stage is "busy" a loading indicator replaces the
 * field, so after a failure a new field is mounted and needs its caret and focus again.
 */
import { useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard, StyleSheet, type TextInputInstance, View, type ViewInstance } from 'react-native';
import { Autocomplete } from '@/components/autocomplete/Autocomplete';
import { Loading } from '@/components/Loading';
import { useTextScale } from '@/hooks/device';
import { useKeyboardOverlap } from '@/hooks/keyboard';
import { useTopBarAction } from '@/hooks/navigation';
import { useModalClosing } from '@/hooks/use_modal_closing';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissModal } from '@/navigation/navigation';
import { EditPostInput } from './EditPostInput';
import { PostError } from './PostError';
import { DELETED, type Editable, usePostEdit } from './use_post_edit';

interface Props extends Editable {
  closeButtonId: string;
}

const SAVE_BUTTON_ID = 'edit-post';
/** Milliseconds after which the animation that opens the screen is over. */
const FOCUS_DELAY_MS = 320;
const AUTOCOMPLETE_MARGIN = 8;
/**
 * Has to equal the `padding` in the styles of `EditPostInput`, because the room for suggestions is
 * worked out from it.
 */
const FIELD_PADDING = 15;
const LINE_HEIGHT = 24;

const FAILED = {
  id: t('mobile.edit_post.error'),
  defaultMessage: 'There was a problem editing this message. Please try again.',
};
const TOO_LONG = {
  id: t('mobile.message_length.message_split_left'),
  defaultMessage: 'Message exceeds the character limit',
};

export function EditPostView({ closeButtonId, ...editable }: Props) {
  const { componentId, post, maxPostSize, hasFilesAttached } = editable;
  const { formatMessage } = useIntl();
  const close = () => {
    Keyboard.dismiss();
    void dismissModal({ componentId });
  };
  const { text, stage, reason, length, isTooLong, isDeleted, canSave, change, save, discard } = usePostEdit(
    editable,
    close,
  );
  // Discards first, so that a text the user gave up isn't offered again when the post is next
  // edited. Closing by the button takes this path as well.
  const cancel = () => {
    discard();
    close();
  };
  useModalClosing({ componentId, closeButtonId }, cancel);

  const input = useFocus(stage === 'failed');
  // Follows the caret as the field reports it, and tells the suggestions which word is being
  // typed. `caret` works the other way: it tells the field where to go, and stays as it is while
  // the user types.
  const [cursorPosition, setCursorPosition] = useState(text.length);
  const [caret, setCaret] = useState({ start: text.length, end: text.length });
  const keepCaretAndSave = () => {
    const field = input.current;
    // After a failure, one types on there. `cursorPosition` may lag: nothing tells of a caret that was dragged.
    const at = field instanceof HTMLTextAreaElement ? field.selectionEnd : cursorPosition;
    // An empty text may lead to a cancelled deletion, which brings the original back. If "Hello"
    // was opened with the caret at 5 and then cleared, the caret stays at 5, the end of the
    // restored text, and not at 0.
    if (text) setCaret({ start: at, end: at });
    void save();
  };
  useSaveButton(componentId, keepCaretAndSave, { enabled: canSave });
  // Takes over a suggestion. The text and both positions change together, as the field has to move
  // its caret to `at` and the next suggestions depend on it.
  const complete = (completed: string, at: number) => {
    change(completed);
    setCursorPosition(at);
    setCaret({ start: at, end: at });
  };

  const area = useRef<ViewInstance>(null);
  // Zero until the first layout; after that the full height of the screen, including the part
  // under the keyboard.
  const [height, setHeight] = useState(0);
  const overlap = useKeyboardOverlap(area, height);
  // Kept free for the field when suggestions are sized: 15 + 24 = 39 at text scale 1, and 63 at
  // scale 2. With a height of 600 and an overlap of 250, suggestions get 311 at scale 1.
  const oneLine = FIELD_PADDING + LINE_HEIGHT * useTextScale();
  return (
    <View
      ref={area}
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      style={[styles.screen, { paddingBottom: overlap }]}
      testID="edit_post.screen"
    >
      {stage === 'busy' ? (
        <Loading containerStyle={styles.loading} size="large" />
      ) : (
        <>
          {(isDeleted || stage === 'failed') && <PostError errorLine={formatMessage(isDeleted ? DELETED : FAILED)} />}
          {!isDeleted && reason && <PostError errorLine={reason} />}
          {isTooLong && <PostError errorLine={formatMessage(TOO_LONG)} errorExtra={`${length} / ${maxPostSize}`} />}
          <EditPostInput
            ref={input}
            caret={caret}
            hasError={isDeleted || stage === 'failed' || isTooLong}
            message={text}
            onChangeText={change}
            onTextSelectionChange={setCursorPosition}
          />
          <Autocomplete
            availableSpace={height - overlap - oneLine}
            channelId={post.channelId}
            containerStyle={styles.suggestions}
            cursorPosition={cursorPosition}
            hasFilesAttached={hasFilesAttached}
            position={AUTOCOMPLETE_MARGIN}
            rootId={post.rootId}
            updateValue={complete}
            value={text}
          />
        </>
      )}
    </View>
  );
}

function useSaveButton(componentId: string, onPress: () => void, { enabled }: { enabled: boolean }) {
  const text = useIntl().formatMessage({ id: t('edit_post.save'), defaultMessage: 'Save' });
  useTopBarAction(componentId, { id: SAVE_BUTTON_ID, testID: 'edit_post.save.button', text, enabled, onPress });
}

/** The ref of a field that gets the focus when the screen has opened, and after a failure. */
function useFocus(hasFailed: boolean) {
  const input = useRef<TextInputInstance>(null);
  useEffect(() => {
    // The ref is read when the timer fires, and may be null by then if the field has given way to
    // the loading indicator.
    const timer = setTimeout(() => input.current?.focus(), FOCUS_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  // Saving again passes through "busy", which turns `hasFailed` off and on, so a second failure
  // gives the focus as well. The effect runs after the new field is mounted, when the ref is
  // already set.
  useEffect(() => {
    if (hasFailed) input.current?.focus();
  }, [hasFailed]);
  return input;
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  // Below the field and not over it, where they would hide what is typed.
  suggestions: { left: 0, marginHorizontal: AUTOCOMPLETE_MARGIN, position: 'relative', right: 0 },
  loading: { alignItems: 'center', flex: 1, justifyContent: 'center' },
});
