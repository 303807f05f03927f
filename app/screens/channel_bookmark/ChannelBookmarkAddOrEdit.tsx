/*
 * Holds the form in which a channel's bookmark is added, changed or deleted, and connects its
 * fields to the Save button and the requests. Everything the user enters ends up in `form`; the
 * functions of `bookmark_form` work out the next form, whether it can be saved and which part is
 * unsaved. That part is kept under a name, so that an editor closed from outside can resume.
 * Leaving through the editor's own `close` discards it first.
 */
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { ScrollView, View } from 'react-native';
import { addRecentReaction } from '@/actions/local/reaction';
import { Button } from '@/components/Button';
import { DELETE_BOOKMARK } from '@/components/bookmark/deletion';
import type { BookmarkEditorProps } from '@/components/bookmark/open_editor';
import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';
import { useTopBarAction } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { useModalClosing } from '@/hooks/use_modal_closing';
import { useUnsavedForm, useValuesLeftBehind } from '@/hooks/use_unsaved_form';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissModal } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { ApiChannelBookmark } from '@/types/bookmark';
import { BookmarkDetail } from './BookmarkDetail';
import { BookmarkFile } from './BookmarkFile';
import { BookmarkLink } from './BookmarkLink';
import {
  canSave,
  formAsOpened,
  formLeftBehind,
  formWithFile,
  formWithLink,
  formWithTyped,
  unsavedPart,
} from './bookmark_form';
import { useBookmarkRequests } from './use_bookmark_requests';

interface Props extends BookmarkEditorProps {
  componentId: string;
  closeButtonId: string;
}

const SAVE_BUTTON = 'edit-bookmark';
const SAVE = { id: t('channel_bookmark.edit.save_button'), defaultMessage: 'Save' };

/** Adds a link or a file to a channel's bookmarks, or changes or deletes one of them. */
export function ChannelBookmarkAddOrEdit({ componentId, closeButtonId, ...opened }: Props) {
  const { formatMessage } = useIntl();
  const serverUrl = useServerUrl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const { bottom, left, right } = useSafeAreaInsets();
  // An existing bookmark is kept under its id, a new one under its type and channel, as in
  // `bookmark link c1`. A half-made link and a half-made file for one channel thus don't overwrite
  // each other.
  const name = `bookmark ${opened.bookmark?.id ?? `${opened.type} ${opened.channelId}`}`;
  const leftBehind = useValuesLeftBehind(name);
  // Runs only on mount. Values left behind win over the opened bookmark; if they give no form, the
  // editor starts from what it was opened with.
  const [form, setForm] = useState(() => formLeftBehind(opened, leftBehind) ?? formAsOpened(opened));
  const { record } = form;
  const unsaved = useUnsavedForm(componentId, name, unsavedPart(form, opened.bookmark));
  // Discarding has to precede dismissal, or the values would come back the next time this bookmark
  // is opened.
  const close = () => {
    unsaved.discard();
    return dismissModal({ componentId });
  };
  const { isBusy, save, askAndDelete } = useBookmarkRequests({ before: opened.bookmark, record }, unsaved, close);

  // Save is also off while a request is running, so one form isn't sent twice.
  useSaveButton(componentId, save, { enabled: !isBusy && canSave(form, opened.bookmark) });
  useModalClosing({ componentId, closeButtonId }, close);

  // Builds on the last form instead of the rendered one, so that an upload or link check ending at
  // the same moment isn't overwritten. Without a record there is nothing to change, and it stays
  // undefined.
  const change = (values: Partial<ApiChannelBookmark>) =>
    setForm((last) => ({ ...last, record: last.record && { ...last.record, ...values } }));

  // An empty string means the icon of the file or site. It is stored like an emoji, but isn't
  // added to the recent ones.
  function setEmoji(emoji: string) {
    change({ emoji });
    if (emoji) void addRecentReaction(serverUrl, [emoji]);
  }

  // The type the editor was opened with decides between link and file, and the icon and title
  // appear once there is a record. Cancelling the first file dialog closes the editor only when
  // adding; an existing bookmark stays open. An upload marks the form as behind, while for a link
  // the same mark asks for a check on mount.
  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={[styles.screen, { paddingBottom: bottom, paddingLeft: left, paddingRight: right }]}
    >
      <ScrollView contentContainerStyle={[styles.form, useIsTablet() && styles.wideForm]}>
        {opened.type === 'link' ? (
          <BookmarkLink
            disabled={isBusy}
            initialUrl={form.typed ?? record?.link_url}
            isUnchecked={form.isBehind}
            onType={(typed) => setForm(formWithTyped(opened, typed))}
            setBookmark={(link) => setForm(formWithLink(opened, link))}
          />
        ) : (
          <BookmarkFile
            channelId={opened.channelId}
            close={opened.bookmark ? undefined : close}
            disabled={isBusy}
            initialFile={form.file}
            onUploadStart={() => setForm((last) => ({ ...last, isBehind: true }))}
            setBookmark={(file) => setForm((last) => formWithFile(opened, last, file))}
          />
        )}
        {record && (
          <BookmarkDetail
            disabled={isBusy}
            emoji={record.emoji}
            file={form.file}
            imageUrl={record.image_url}
            title={record.display_name}
            setBookmarkDisplayName={(display_name) => change({ display_name })}
            setBookmarkEmoji={setEmoji}
          />
        )}
        {opened.canDeleteBookmarks && (
          <Button
            theme={theme}
            buttonType="destructive"
            emphasis="tertiary"
            iconName="trash-can-outline"
            iconSize={18}
            text={formatMessage(DELETE_BOOKMARK)}
            disabled={isBusy}
            onPress={askAndDelete}
            buttonContainerStyle={styles.delete}
          />
        )}
      </ScrollView>
    </View>
  );
}

/**
 * Puts Save into the top bar of the given screen, outside the form's own view, which is why its
 * state has to be passed along as `enabled`.
 */
function useSaveButton(componentId: string, onPress: () => void, { enabled }: { enabled: boolean }) {
  const text = useIntl().formatMessage(SAVE);
  useTopBarAction(componentId, {
    id: SAVE_BUTTON,
    testID: 'channel_bookmark.edit.save_button',
    text,
    enabled,
    onPress,
  });
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  screen: { backgroundColor: centerChannelBg, flex: 1 },
  form: { gap: 24, paddingBottom: 16, paddingHorizontal: 20, paddingTop: 32 },
  wideForm: { paddingHorizontal: 42 },
  delete: { marginTop: 8 },
}));
