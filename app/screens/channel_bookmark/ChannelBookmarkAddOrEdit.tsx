import { useState } from 'react';
import { useIntl } from 'react-intl';
import { ScrollView, View } from 'react-native';
import { addRecentReaction } from '@/actions/local/reaction';
import { Button } from '@/components/Button';
import { DELETE_BOOKMARK } from '@/components/bookmark/deletion';
import type { BookmarkEditorProps } from '@/components/bookmark/open_editor';
import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';
import { useAndroidHardwareBackHandler, useNavButtonPressed, useTopBarAction } from '@/hooks/navigation';
import { useServerUrl } from '@/hooks/server_context';
import { useUnsavedEntry } from '@/hooks/use_unsaved_entry';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissModal } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { ApiChannelBookmark } from '@/types/bookmark';
import { BookmarkDetail } from './BookmarkDetail';
import { BookmarkFile } from './BookmarkFile';
import { BookmarkLink } from './BookmarkLink';
import { canSave, formAsOpened, formWithFile, formWithLink } from './bookmark_form';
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
  const [form, setForm] = useState(formAsOpened(opened));
  useUnsavedEntry(form);
  const { record } = form;
  const close = () => dismissModal({ componentId });
  const { isBusy, save, askAndDelete } = useBookmarkRequests(record, close);

  useSaveButton(componentId, !isBusy && canSave(form, opened.bookmark), save);
  useNavButtonPressed(closeButtonId, componentId, close, []);
  useAndroidHardwareBackHandler(componentId, close);

  const change = (values: Partial<ApiChannelBookmark>) =>
    setForm((last) => ({ ...last, record: last.record && { ...last.record, ...values } }));

  function setEmoji(emoji: string) {
    change({ emoji });
    if (emoji) void addRecentReaction(serverUrl, [emoji]);
  }

  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={[styles.screen, { paddingBottom: bottom, paddingLeft: left, paddingRight: right }]}
    >
      <ScrollView contentContainerStyle={[styles.form, useIsTablet() && styles.wideForm]}>
        {opened.type === 'link' ? (
          <BookmarkLink
            disabled={isBusy}
            initialUrl={opened.bookmark?.link_url}
            resetBookmark={() => setForm({ ...formAsOpened(opened), isBehind: true })}
            setBookmark={(link) => setForm(formWithLink(opened, link))}
          />
        ) : (
          <BookmarkFile
            channelId={opened.channelId}
            close={opened.bookmark ? undefined : close}
            disabled={isBusy}
            initialFile={opened.file}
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

function useSaveButton(componentId: string, enabled: boolean, onPress: () => void) {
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
