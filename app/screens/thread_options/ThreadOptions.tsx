import { useEffect } from 'react';
import { markThreadAsRead, markThreadAsUnread } from '@/actions/remote/thread_reading';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { ITEM_HEIGHT } from '@/components/option/OptionItem';
import { BaseOption } from '@/components/post/options/BaseOption';
import { CopyPermalinkOption } from '@/components/post/options/CopyPermalinkOption';
import { FollowThreadOption } from '@/components/post/options/FollowThreadOption';
import { ReplyOption } from '@/components/post/options/ReplyOption';
import { SaveOption } from '@/components/post/options/SaveOption';
import { SheetTitle } from '@/components/sheet/SheetTitle';
import { Screens } from '@/constants';
import { TITLE_HEIGHT } from '@/constants/bottom_sheet';
import type { PostModel } from '@/database/models/post';
import type { ThreadModel } from '@/database/models/thread';
import type { Database } from '@/database/objects/database';
import { observePost, observePostSaved } from '@/database/queries/post';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { showPermalink } from '@/navigation/permalink';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { bottomSheetSnapPoint } from '@/utils/device';

const bottomSheetId = Screens.THREAD_OPTIONS;
const TITLE = { id: t('global_threads.options.title'), defaultMessage: 'Thread Actions' };
const MARK_READ = { i18nId: t('global_threads.options.mark_as_read'), defaultMessage: 'Mark as Read' };
const MARK_UNREAD = { i18nId: t('mobile.post_info.mark_unread'), defaultMessage: 'Mark as Unread' };

interface Props {
  thread: ThreadModel;
  /** The first post of the thread. */
  post?: PostModel;
  isSaved: boolean;
}

function ThreadOptionsView({ thread, post, isSaved }: Props) {
  const mayCopy = !useIsCopyProtected();
  useEffect(() => {
    if (!post) void dismissBottomSheet(bottomSheetId);
  }, [post]);

  const renderContent = () =>
    post && (
      <>
        <SheetTitle {...TITLE} />
        <ReplyOption bottomSheetId={bottomSheetId} post={post} />
        <FollowThreadOption bottomSheetId={bottomSheetId} thread={thread} />
        <OpenInChannelOption threadId={thread.id} />
        <MarkAsUnreadOption thread={thread} />
        <SaveOption bottomSheetId={bottomSheetId} isSaved={isSaved} postId={thread.id} />
        {mayCopy && <CopyPermalinkOption bottomSheetId={bottomSheetId} post={post} sourceScreen={bottomSheetId} />}
      </>
    );
  return (
    <BottomSheet
      componentId={bottomSheetId}
      closeButtonId="close-thread-options"
      renderContent={renderContent}
      snapPoints={[1, TITLE_HEIGHT + bottomSheetSnapPoint(mayCopy ? 6 : 5, ITEM_HEIGHT)]}
      testID="thread_options"
    />
  );
}

export const ThreadOptions = withObservables(
  ['thread'],
  ({ database, thread }: { database: Database; thread: ThreadModel }) => ({
    post: observePost(database, thread.id),
    isSaved: observePostSaved(database, thread.id),
  }),
)(ThreadOptionsView);

function OpenInChannelOption({ threadId }: { threadId: string }) {
  const serverUrl = useServerUrl();
  const open = async () => {
    await dismissBottomSheet(bottomSheetId);
    await showPermalink(serverUrl, '', threadId);
  };
  return (
    <BaseOption
      i18nId={t('global_threads.options.open_in_channel')}
      defaultMessage="Open in Channel"
      iconName="globe"
      onPress={open}
    />
  );
}

function MarkAsUnreadOption({ thread: { id, unreadReplies } }: { thread: ThreadModel }) {
  const serverUrl = useServerUrl();
  const toggle = async () => {
    await dismissBottomSheet(bottomSheetId);
    return unreadReplies
      ? markThreadAsRead(serverUrl, id)
      : markThreadAsUnread(serverUrl, '', { threadId: id, postId: id });
  };
  return <BaseOption {...(unreadReplies ? MARK_READ : MARK_UNREAD)} iconName="mark-as-unread" onPress={toggle} />;
}
