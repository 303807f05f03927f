/*
 * Assembles the composer from its parts and connects them. The text travels as a `DraftText`
 * object that the parts read for themselves, while files, priority and settings come as props. The
 * hooks turn these into one send handler, which the field and the button share, and into the
 * conditions that block sending. One ref to the field lets the uploads and the quick actions reach
 * it.
 */
import { keepsFocus } from '@platform/react_native/keeps_focus';
import { Platform } from '@platform/react_native/platform';
import { useRef } from 'react';
import { type TextInputInstance, View } from 'react-native';
import { updateDraftPriority } from '@/actions/local/draft';
import { partId } from '@/components/part_id';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { DraftPlace } from '@/types/draft';
import { offeredPriority } from '@/utils/post/post';
import { fieldFrame } from '@/utils/theme/color';
import { DraftInputHeader } from './DraftInputHeader';
import { type DraftText, useDraftText } from './draft_text';
import { EmptyField, PostInput } from './input/PostInput';
import type { ComposerSettings, DraftExtras } from './observe_composer';
import { QUICK_ACTION_SIZE } from './quick_action/QuickAction';
import { QuickActions } from './quick_action/QuickActions';
import { getPersistentNotificationProps } from './send/priority';
import { SendButton } from './send/SendButton';
import { useHandleSendMessage } from './send/use_handle_send_message';
import { Uploads } from './upload/Uploads';
import { useDraftFiles } from './upload/use_draft_files';

/**
 * `DraftExtras` brings the files and the chosen priority, which are stored with the draft.
 * `canShowPostPriority` says whether this composer deals with priority at all.
 */
interface Props extends DraftExtras {
  place: DraftPlace;
  text: DraftText;
  settings: ComposerSettings;
  canShowPostPriority?: boolean;
  testID?: string;
}

/** The composer's frame with the text field, files and buttons. */
export function DraftInput({ place, text, files, chosenPriority, settings, canShowPostPriority, testID }: Props) {
  const { serverUrl, channelId, rootId } = place;
  const { canUploadFiles, currentUserId, channelType, maxMessageLength, priorityOffer } = settings;
  const styles = getStyleSheet(useTheme());
  const inputRef = useRef<TextInputInstance>(null);
  // `isSendingHeld` goes into `draft` below, so that a message can wait for files that are still
  // being attached.
  const { attaching, isSendingHeld, uploadFileError } = useDraftFiles({ channelId, rootId, files, canUploadFiles });
  const draft = { channelId, rootId, text, files, maxMessageLength, isSendingHeld };
  const { handleSendMessage, canSend } = useHandleSendMessage(draft);
  // Reduces the stored choice to what the server offers at present. The choice itself isn't
  // changed, so it shows again when the server offers it again.
  const postPriority = offeredPriority(canShowPostPriority ? chosenPriority : undefined, priorityOffer);
  // Takes only the error out of the text instead of handing the text down as a prop. The buttons
  // needn't be drawn again for each keystroke, which a test of `PostDraft` checks.
  const noMentionsError = useDraftText(
    text,
    ({ value }) => getPersistentNotificationProps({ value, channelType, postPriority }).noMentionsError,
  );

  // The button is also disabled if persistent notifications are chosen but nobody is mentioned.
  // `focus` uses `?.` because the ref is null while the field isn't mounted.
  return (
    <View style={styles.frame} testID={testID}>
      <View style={styles.draft}>
        <DraftInputHeader postPriority={postPriority} noMentionsError={noMentionsError} />
        <PostInput
          {...{ place, text, settings, inputRef, attaching }}
          sendMessage={handleSendMessage}
          testID={partId(testID, 'post.input')}
        />
        <Uploads {...{ currentUserId, files, uploadFileError, channelId, rootId }} field={inputRef} />
      </View>
      <View style={styles.actions} {...keepsFocus}>
        <QuickActions
          {...{ text, attaching, canUploadFiles, postPriority }}
          fileCount={files.length}
          maxFileCount={settings.maxFileCount}
          offersPriority={Boolean(canShowPostPriority) && priorityOffer.priority}
          updatePostPriority={(priority) => void updateDraftPriority({ serverUrl, channelId, rootId }, priority)}
          focus={() => inputRef.current?.focus()}
          testID={partId(testID, 'quick_actions')}
        />
        <SendButton
          disabled={!canSend || noMentionsError}
          sendMessage={handleSendMessage}
          testID={partId(testID, 'send_action')}
        />
      </View>
    </View>
  );
}

/** As high as the frame of a draft with one line of text and no files. */
export function EmptyFrame() {
  // Shares the styles of the real frame, and its row of actions is empty but keeps its minimum
  // height. A change to the height of `DraftInput` has to be made here too, or the posts jump when
  // the draft arrives.
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.frame}>
      <EmptyField />
      <View style={styles.actions} />
    </View>
  );
}

/**
 * Where height is short, the part with the text and files shrinks and scrolls, so that the buttons
 * below stay in view. The frame has no bottom border, because the width for that side overrides
 * the general one.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  frame: {
    backgroundColor: centerChannelBg,
    borderBottomWidth: 0,
    borderColor: fieldFrame(centerChannelColor, 0.2),
    borderTopLeftRadius: 12,
    borderTopRightRadius: 12,
    borderWidth: 1,
    flexShrink: 1,
    paddingBottom: Platform.select({ ios: 1, default: 2 }),
  },
  draft: { flexShrink: 1, overflow: 'auto' },
  actions: {
    alignItems: 'center',
    flexDirection: 'row',
    justifyContent: 'space-between',
    minHeight: QUICK_ACTION_SIZE,
  },
}));
