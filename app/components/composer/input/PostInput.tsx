import { useHardwareKeyboardEvents } from '@platform/device/hardware_keys';
import { keepFiles } from '@platform/media/pickers';
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { PasteInput } from '@platform/react_native/PasteInput';
import { useCaretInSight } from '@platform/react_native/use_caret_in_sight';
import { type RefObject, useEffect, useState } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { Alert, Text, type TextInputChangeEvent, type TextInputInstance } from 'react-native';
import { type DraftText, useDraftText } from '@/components/composer/draft_text';
import type { ComposerSettings } from '@/components/composer/observe_composer';
import { commandRemover, isCommandRunning } from '@/components/composer/running_commands';
import type { FileAdder } from '@/components/composer/upload/use_draft_files';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { Events, Screens } from '@/constants';
import { useIsTablet } from '@/hooks/device';
import { useFocusAfterEnter } from '@/hooks/use_focus_after_enter';
import { t } from '@/i18n/messages';
import { getKeyboardAppearanceFromTheme, makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import type { DraftPlace } from '@/types/draft';
import { orNoSpace } from '@/utils/alerts';
import { DeviceEvents } from '@/utils/device_events';
import { extractFileInfo } from '@/utils/file/file';
import { cacheFolderOf } from '@/utils/file/file_cache';
import { changeOpacity } from '@/utils/theme/color';
import { useFieldFocus } from './use_field_focus';
import { useKeptFocus } from './use_kept_focus';
import { useLengthAlert } from './use_length_alert';
import { useSaving } from './use_saving';
import { useTypingReport } from './use_typing_report';

interface Props {
  place: DraftPlace;
  text: DraftText;
  settings: ComposerSettings;
  inputRef: RefObject<TextInputInstance | null>;
  attaching: FileAdder;
  sendMessage: () => void;
  testID?: string;
}

const IN_CHANNEL = { id: t('create_post.write'), defaultMessage: 'Write to {channelDisplayName}' };
const IN_THREAD = { id: t('create_post.thread_reply'), defaultMessage: 'Reply to this thread...' };

export function PostInput({ place, text, settings, inputRef, attaching, sendMessage, testID }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const isTablet = useIsTablet();
  const isProtected = useIsCopyProtected();
  const [firstValue] = useState(text.state.value);
  const caret = useDraftText(text, (state) => state.caret);
  const focusHandlers = useFieldFocus(text, inputRef, useSaving(place, text));
  const checkLength = useLengthAlert(settings.maxMessageLength);
  const reportTyping = useTypingReport(place, settings);
  useEnterKey(inputRef, () => !mustWait(place, text) && sendMessage());
  useFocusAfterEnter(inputRef);
  useKeptFocus(place, text, inputRef);
  useCaretInSight(inputRef);
  useTextFromCode(text, inputRef);
  useTextFromElsewhere(text, inputRef, place.rootId ? Screens.THREAD : Screens.CHANNEL);

  function onChange({ nativeEvent: { text: typed, selection } }: TextInputChangeEvent) {
    text.type(typed, selection?.end ?? typed.length);
    checkLength(typed);
    if (typed) reportTyping();
  }

  const onPaste = (files: File[]) =>
    attaching.holdSending(async () => {
      const { kept, failures } = await keepFiles(files, cacheFolderOf(place.serverUrl));
      if (failures.length) showPasteFilesErrorDialog(intl, failures);
      await attaching.addFiles(await extractFileInfo(kept));
    });

  const { channelDisplayName } = settings;
  const placeholder = intl.formatMessage(place.rootId ? IN_THREAD : IN_CHANNEL, { channelDisplayName });
  return (
    <PasteInput
      ref={inputRef}
      {...{ placeholder, onChange, onPaste, testID }}
      {...focusHandlers}
      aria-label={placeholder}
      onFocus={() => {
        focusHandlers.onFocus();
        checkLength(text.state.value); // the server may have lowered its limit since the text was typed
      }}
      dataSet={{ hint: 'line' }}
      defaultValue={firstValue}
      disableCopyPaste={isProtected}
      keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
      multiline
      onSelectionChange={({ nativeEvent }) => text.updateCursorPosition(nativeEvent.selection.end)}
      placeholderTextColor={changeOpacity(theme.centerChannelColor, 0.5)}
      selection={caret}
      style={[styles.input, isTablet && styles.onTablet]}
    />
  );
}

/** As high as the field with one line of text, for every text size. */
export function EmptyField() {
  return <Text style={getStyleSheet(useTheme()).input}>{'\u00a0'}</Text>;
}

/**
 * Sends the message when Enter is pressed. All open composers receive the key, so only the one with the focus acts.
 * Shift+Enter adds a line, and so does Enter if `send` returns false.
 */
function useEnterKey(inputRef: Props['inputRef'], send: () => unknown) {
  const isInFront = useIsInFront();
  useHardwareKeyboardEvents({
    onEnterPressed: () => Boolean(inputRef.current?.isFocused()) && isInFront() && send(),
  });
}

/** Whether something was typed beside a command that is running. It can't be sent before that has ended. */
const mustWait = (place: DraftPlace, text: DraftText) =>
  isCommandRunning(place) && commandRemover(place)(text.state.value).trim() !== '';

/** Shows what code has put into the draft. What the user types is in the field already, so that a key renders nothing. */
function useTextFromCode(text: DraftText, inputRef: Props['inputRef']) {
  useEffect(() => {
    const field = inputRef.current; // kept, since the reference is empty while another screen covers this one
    const show = () => {
      const { value } = text.state;
      if (field instanceof HTMLTextAreaElement && field.value !== value) field.value = value;
    };
    show();
    return text.subscribe(show);
  }, [text, inputRef]);
}

/** Adds texts that other screens send to the composer, such as a mention from a profile. */
function useTextFromElsewhere(text: DraftText, inputRef: Props['inputRef'], screen: string) {
  useEffect(() => {
    const take = (sent: { location: string; text: string }) => {
      if (sent.location !== screen) return;
      text.appendWord(`${sent.text} `);
      inputRef.current?.focus();
    };
    const subscription = DeviceEvents.addListener(Events.SEND_TO_POST_DRAFT, take);
    return () => subscription.remove();
  }, [text, inputRef, screen]);
}

export function showPasteFilesErrorDialog({ formatMessage }: IntlShape, failures: readonly unknown[]) {
  const title = { id: t('mobile.files_paste.error_title'), defaultMessage: 'Paste failed' };
  const description = {
    id: t('mobile.files_paste.error_description'),
    defaultMessage: 'An error occurred while pasting the file(s). Please try again.',
  };
  const dismiss = { id: t('mobile.files_paste.error_dismiss'), defaultMessage: 'Dismiss' };
  Alert.alert(formatMessage(title), formatMessage(orNoSpace(description, failures)), [
    { text: formatMessage(dismiss) },
  ]);
}

/** The height of the field with one line of text. It doesn't get lower than this. */
const ONE_LINE = `calc(${textSized(20)} + 10px)` as const;

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  input: {
    ...typography('Body', 100),
    color: centerChannelColor,
    fontSize: 15,
    lineHeight: 20,
    marginTop: 4,
    flexShrink: 1,
    maxHeight: 88,
    minHeight: ONE_LINE,
    outlineStyle: 'none',
    paddingBottom: 2,
    paddingHorizontal: 12,
    paddingTop: 6,
  },
  onTablet: { maxHeight: 150 },
}));
